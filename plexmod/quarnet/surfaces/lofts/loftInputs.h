// loftInputs.h
//
// What lofted surfaces and solids keep of how they were made: copies of the sections, of guides or a path, and the options.
// A network of curves has one family as its sections and the other as its guides.
#pragma once

#include "convert/ownEntity.h"
#include "surfaces/fromProfiles/profileGrips.h"
#include "surfaces/options/dbImpLoftOptions.h"
#include "vxArray.h"

struct LoftInputs
{
  VxArray<OwnEntity> sections, guides;
  OwnEntity path;
  VxDbImpLoftOptions options;

  // Stores copies of the entities in these profiles.
  Velt::ErrorStatus take(const VxArray<VxDbLoftProfileData*>& newSections,
                         const VxArray<VxDbLoftProfileData*>& newGuides, const VxDbLoftProfileData* newPath);
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);

  // --- grips (loftGrips.cpp): the points of the sections and the path. A loft has no sizes to drag. With guides it can
  // only be moved as a whole. The guides of a network have grips like its sections.

  Velt::ErrorStatus getGrips(const GripView& view, GripRecords& grips) const;
  Velt::ErrorStatus getNetworkGrips(GripRecords& grips) const;
  Velt::ErrorStatus getGripSystem(const ProfileGrip& grip, Frame& frame) const;
  Velt::ErrorStatus moveGrips(const GripDrag& drag);
  Velt::ErrorStatus moveNetworkGrips(const GripDrag& drag);
  Velt::ErrorStatus setGripValue(const ProfileGrip&, double) { return Velt::NotApplicable; }
  double gripValue(const ProfileGrip&) const { return 0; }

  // Null if the index is out of range.
  static VxDbEntity* entityAt(const VxArray<OwnEntity>& profiles, int index)
  {
    return index >= 0 && index < profiles.length() ? profiles[index].get() : nullptr;
  }
};
