// drivingAction.h
//
// The interface through which a surface in a drawing uses the action that makes it from profiles. The action holds the sizes of the
// surface as values of its own and refers to the profiles in the drawing; the surface only stores copies. Implementations of such
// action bodies derive from ProfileDrivingAction in addition to their own base class.
#pragma once

#include "veltStatus.h"
#include "vxArray.h"

#include <memory>

class VxDb3dProfile;
class VxDb3dProfileData;
class VxDbEntity;
class VxDbObject;

class ProfileDrivingAction
{
public:
  virtual bool isFullyAssociative() const = 0;
  // Owned by the caller.
  virtual Velt::ErrorStatus getReferenceEntities(VxArray<VxDb3dProfileData*>& profiles) const = 0;

protected:
  ~ProfileDrivingAction() = default;
};

bool followsItsProfiles(const VxDbObject& surface);   // true if its action is fully associative
// Returns the first (index 0) or second (1) input profile of the action that makes the surface. Null without an action.
std::unique_ptr<VxDb3dProfileData> drivingProfile(const VxDbObject& surface, int index);
// Returns the same profile as a new public object, which the caller owns. Without an action the profile is made from `kept`, the
// surface's own copy; null if that is null.
VxDb3dProfile* newProfile(const VxDbObject& surface, int index, const VxDbEntity* kept);

// Sets a size in the action that makes the surface after the surface itself has changed it. Otherwise the action would
// restore the old size. Removes an expression behind the value, unless it already gives the new size.
void setDrivingValue(VxDbObject& surface, const wchar_t* valueName, double value);
