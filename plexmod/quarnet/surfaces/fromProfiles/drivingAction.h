// drivingAction.h
//
// The action that makes a surface of a drawing out of profiles, as the surface sees it. It has the surface's sizes as values
// of its own, and knows the profiles as they are now; the surface keeps copies. The implementation of such an action's body
// derives from ProfileDriver beside its own base.
#pragma once

#include "veltStatus.h"
#include "vxArray.h"

#include <memory>

class VxDb3dProfile;
class VxDb3dProfileData;
class VxDbEntity;
class VxDbObject;

class ProfileDriver
{
public:
  virtual bool isFullyAssociative() const = 0;
  virtual Velt::ErrorStatus getReferenceEntities(VxArray<VxDb3dProfileData*>& profiles) const = 0;   // the caller's

protected:
  ~ProfileDriver() = default;
};

bool followsItsProfiles(const VxDbObject& surface);   // in every respect
// The first of the action's inputs, or the second; null without an action.
std::unique_ptr<VxDb3dProfileData> drivingProfile(const VxDbObject& surface, int place);
// The same for callers, who own it; without an action that of the entity which the surface keeps, null for none.
VxDb3dProfile* newProfile(const VxDbObject& surface, int place, const VxDbEntity* kept);

// The surface has another size now: the action that makes it must have it too, or would take it back. An expression goes
// unless it gives just this value.
void tellDrivingAction(VxDbObject& surface, const wchar_t* valueName, double value);
