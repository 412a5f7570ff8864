/*
 * Copies, deletes, transforms and tests the raw-pointer lists that hold the sections, guides and
 * path of a loft. A copy gets its own profile objects and entities, so either set can be cleared
 * without touching the other. A null profile stays null in the copy, which keeps the positions in
 * the lists.
 */
#include "loftProfileSet.h"

#include "dbCurves.h"
#include "dbLoftProfileData.h"

#include <algorithm>

namespace {

VxDbLoftProfileData* ownCopyOf(const VxDbLoftProfileData* profile)
{
  if (!profile)
    return nullptr;
  auto* const copy = new VxDbLoftProfileData(*profile);
  copy->setEntity(makeProfileEntityCopy(profile->entity()), false);
  return copy;
}

void appendCopies(LoftProfiles& profiles, const LoftProfiles& source)
{
  for (const VxDbLoftProfileData* profile : source)
    profiles.append(ownCopyOf(profile));
}

void clear(LoftProfiles& profiles)
{
  for (const VxDbLoftProfileData* profile : profiles)
    delete profile;
  profiles.removeAll();
}

}   // namespace

void clearLoftProfileArrays(LoftProfiles& sections, LoftProfiles& guides, VxDbLoftProfileData*& path)
{
  clear(sections);
  clear(guides);
  delete path;
  // Set to null so that a second call, such as the one from the destructor, does not delete it
  // again.
  path = nullptr;
}

void copyLoftProfileArrays(const LoftProfiles& sections, const LoftProfiles& guides, const VxDbLoftProfileData* path,
                           LoftProfiles& newSections, LoftProfiles& newGuides, VxDbLoftProfileData*& newPath)
{
  // The new lists must be other objects than the source lists, as their profiles are deleted
  // before the copying begins.
  clearLoftProfileArrays(newSections, newGuides, newPath);
  appendCopies(newSections, sections);
  appendCopies(newGuides, guides);
  newPath = ownCopyOf(path);
}

Velt::ErrorStatus LoftProfileSet::transformBy(const VxGeMatrix3d& matrix)
{
  // Holds the same pointers as the set, so the loop below changes the entities of the set itself.
  LoftProfiles all = sections;
  for (VxDbLoftProfileData* profile : guides)
    all.append(profile);
  if (path)
    all.append(path);
  Velt::ErrorStatus status = Velt::Ok;
  // Stops at the first failure; the entities before it stay transformed.
  for (int i = 0; i < all.length() && !status; ++i)
    status = all[i]->entity() ? all[i]->entity()->transformBy(matrix) : Velt::InvalidInput;
  return status;
}

bool hasEdgeOrPointProfile(const LoftProfiles& sections, const LoftProfiles& guides, const VxDbLoftProfileData* path)
{
  const auto isEdge = [](const VxDbLoftProfileData* profile) { return profile && profile->isEdge(); };
  const auto isPoint = [](const VxDbLoftProfileData* profile) { return profile && VxDbPoint::cast(profile->entity()); };
  // Points are looked for among the sections alone; a guide or path that is a point does not
  // count.
  return std::any_of(sections.begin(), sections.end(), isEdge) || std::any_of(guides.begin(), guides.end(), isEdge) ||
         isEdge(path) || std::any_of(sections.begin(), sections.end(), isPoint);
}
