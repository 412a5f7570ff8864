// loftProfileSet.h
//
// Sections, guides and path of a loft as lists of profiles that belong to whoever holds the lists.
#pragma once

#include "veltStatus.h"
#include "vxArray.h"

class VxDbLoftProfileData;
class VxGeMatrix3d;

using LoftProfiles = VxArray<VxDbLoftProfileData*>;

void clearLoftProfileArrays(LoftProfiles& sections, LoftProfiles& guides, VxDbLoftProfileData*& path);
// Each with an entity of its own. What the target held is deleted first.
void copyLoftProfileArrays(const LoftProfiles& sections, const LoftProfiles& guides, const VxDbLoftProfileData* path,
                           LoftProfiles& newSections, LoftProfiles& newGuides, VxDbLoftProfileData*& newPath);

struct LoftProfileSet
{
  LoftProfileSet() = default;
  ~LoftProfileSet() { clearLoftProfileArrays(sections, guides, path); }
  LoftProfileSet(const LoftProfileSet&) = delete;
  LoftProfileSet& operator=(const LoftProfileSet&) = delete;

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);   // their entities

  LoftProfiles sections, guides;
  VxDbLoftProfileData* path = nullptr;
};

// True if one of the profiles is an edge of a body, or one of the sections is a point. Only an action can keep a surface up
// to date with these.
bool hasEdgeOrPointProfile(const LoftProfiles& sections, const LoftProfiles& guides, const VxDbLoftProfileData* path);
