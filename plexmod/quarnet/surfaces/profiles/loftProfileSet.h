// loftProfileSet.h
//
// Lists of profiles for the sections, guides and path of a loft. The owner of the lists also owns the profiles.
#pragma once

#include "veltStatus.h"
#include "vxArray.h"

class VxDbLoftProfileData;
class VxGeMatrix3d;

using LoftProfiles = VxArray<VxDbLoftProfileData*>;

void clearLoftProfileArrays(LoftProfiles& sections, LoftProfiles& guides, VxDbLoftProfileData*& path);
// Copies the profiles with their entities. Deletes the former contents of the new lists first.
void copyLoftProfileArrays(const LoftProfiles& sections, const LoftProfiles& guides, const VxDbLoftProfileData* path,
                           LoftProfiles& newSections, LoftProfiles& newGuides, VxDbLoftProfileData*& newPath);

struct LoftProfileSet
{
  LoftProfileSet() = default;
  ~LoftProfileSet() { clearLoftProfileArrays(sections, guides, path); }
  LoftProfileSet(const LoftProfileSet&) = delete;
  LoftProfileSet& operator=(const LoftProfileSet&) = delete;

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);   // transforms the entities of all profiles

  LoftProfiles sections, guides;
  VxDbLoftProfileData* path = nullptr;
};

// True if one of the profiles is an edge of a body, or one of the sections is a point. Only an action can keep a surface up
// to date with these.
bool hasEdgeOrPointProfile(const LoftProfiles& sections, const LoftProfiles& guides, const VxDbLoftProfileData* path);
