// loftInputs.h
//
// What lofted surfaces and solids keep of how they were made: copies of the sections, of guides or a path, and the options.
// A network of curves has one family as its sections and the other as its guides.
#pragma once

#include "convert/ownEntity.h"
#include "dbImpLoftOptions.h"
#include "vxArray.h"

struct LoftInputs
{
  VxArray<OwnEntity> sections, guides;
  OwnEntity path;
  VxDbImpLoftOptions options;

  // Copies of the profiles' entities.
  Velt::ErrorStatus take(const VxArray<VxDbLoftProfileData*>& newSections,
                         const VxArray<VxDbLoftProfileData*>& newGuides, const VxDbLoftProfileData* newPath);
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);

  // Null for a place where there is none.
  static VxDbEntity* entityAt(const VxArray<OwnEntity>& profiles, int index)
  {
    return index >= 0 && index < profiles.length() ? profiles[index].get() : nullptr;
  }
};
