/*
 * Reads profiles from the action that creates a surface and writes changed sizes into it. The
 * readers use OpenedDrivingAction, which is false if there is no action or it lacks the interface;
 * newProfile then falls back to the surface's copy.
 */
#include "drivingAction.h"

#include "geUtil.h"
#include "openedDrivingAction.h"
#include "surfaces/profiles/db3dProfile.h"

#include <utility>

bool followsItsProfiles(const VxDbObject& surface)
{
  const OpenedDrivingAction<ProfileDrivingAction> action(&surface);
  return action && action->isFullyAssociative();
}

std::unique_ptr<VxDb3dProfileData> drivingProfile(const VxDbObject& surface, int index)
{
  VxArray<VxDb3dProfileData*> profiles;
  std::unique_ptr<VxDb3dProfileData> found;
  if (const OpenedDrivingAction<ProfileDrivingAction> action(&surface); action)
    action->getReferenceEntities(profiles);
  // Takes over every pointer in the array. Index 1 of two profiles deletes the first and returns
  // the second.
  for (int i = 0; i < profiles.length(); ++i)
    if (i == index)
      found.reset(profiles[i]);
    else
      delete profiles[i];
  return found;
}

VxDb3dProfile* newProfile(const VxDbObject& surface, int index, const VxDbEntity* kept)
{
  // With a null `kept` the action is not even opened, and the result is null.
  std::unique_ptr<VxDb3dProfileData> driving = kept ? drivingProfile(surface, index) : nullptr;
  if (!driving)
    return kept ? new VxDb3dProfile(kept) : nullptr;
  auto* const profile = new VxDb3dProfile;
  driving.release()->assignTo(profile);
  return profile;
}

void setDrivingValue(VxDbObject& surface, const wchar_t* valueName, double value)
{
  double present = 0;
  VxString expression, evaluatorId;
  // An equal value is not written, because writing would replace its expression with an empty one.
  if (surface.database() &&
      !VxDbAssocActionBodyUtils::getCreationActionDoubleParam(&surface, valueName, present, expression, evaluatorId) &&
      !fuzzeq(present, value))
    VxDbAssocActionBodyUtils::setCreationActionDoubleParam(&surface, valueName, value, VxString(), VxString());
}
