/*
 * Finds the action that created a surface and exchanges profiles and sizes with it. The functions
 * that read profiles open the action body through OpenDriver, where a missing body and one that is
 * no ProfileDriver both give null. newProfile prefers the action's profile to the surface's own
 * copy, while tellDrivingAction writes a size back.
 */
#include "drivingAction.h"

#include "assocActionBody.h"
#include "dbOpen.h"
#include "geUtil.h"
#include "profiles/db3dProfile.h"

#include <utility>

namespace {

class OpenDriver
{
public:
  explicit OpenDriver(const VxDbObject& surface)
    : m_body(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(&surface, true, false)),
      m_driver(m_body ? dynamic_cast<const ProfileDriver*>(m_body->imp()) : nullptr)
  {}
  const ProfileDriver* get() const { return m_driver; }

private:
  // Must stay declared before m_driver, which is initialised from it and points to what this
  // object holds open.
  VxDbObjectPointer<VxDbAssocActionBody> m_body;
  const ProfileDriver* m_driver;
};

}   // namespace

bool followsItsProfiles(const VxDbObject& surface)
{
  const OpenDriver driver(surface);
  return driver.get() && driver.get()->isFullyAssociative();
}

std::unique_ptr<VxDb3dProfileData> drivingProfile(const VxDbObject& surface, int place)
{
  VxArray<VxDb3dProfileData*> profiles;
  std::unique_ptr<VxDb3dProfileData> found;
  if (const OpenDriver driver(surface); driver.get())
    driver.get()->getReferenceEntities(profiles);
  // The pointers in the array are owned here: the one at `place` is kept, the others are deleted.
  // With two profiles and place 2, both go and the result is null.
  for (int i = 0; i < profiles.length(); ++i)
    if (i == place)
      found.reset(profiles[i]);
    else
      delete profiles[i];
  return found;
}

VxDb3dProfile* newProfile(const VxDbObject& surface, int place, const VxDbEntity* kept)
{
  std::unique_ptr<VxDb3dProfileData> driving = kept ? drivingProfile(surface, place) : nullptr;
  if (!driving)
    return kept ? new VxDb3dProfile(kept) : nullptr;
  auto* const profile = new VxDb3dProfile;
  driving.release()->assignTo(profile);
  return profile;
}

void tellDrivingAction(VxDbObject& surface, const wchar_t* valueName, double value)
{
  double present = 0;
  VxString expression, evaluatorId;
  // A status of zero means success, so a value that the action does not have is never written.
  if (surface.database() &&
      !VxDbAssocActionBodyUtils::getCreationActionDoubleParam(&surface, valueName, present, expression, evaluatorId) &&
      !fuzzeq(present, value))
    VxDbAssocActionBodyUtils::setCreationActionDoubleParam(&surface, valueName, value, VxString(), VxString());
}
