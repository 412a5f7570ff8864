// dbImpAssocLegacySurfaceActionBody.h
//
// The base of the actions behind surfaces that store their profiles: extruded, revolved, swept and lofted ones.
#pragma once

#include "dbImpAssocPathBasedSurfaceActionBody.h"
#include "surfaces/fromProfiles/drivingAction.h"

#include <vector>

class VxDbImpAssocLegacySurfaceActionBody : public VxDbImpAssocPathBasedSurfaceActionBody, public ProfileDrivingAction
{
public:
  using VxDbImpAssocPathBasedSurfaceActionBody::VxDbImpAssocPathBasedSurfaceActionBody;

  bool isFullyAssociative() const override { return !isSemiAssociative(); }
  // Return the present inputs as new objects that belong to the caller.
  Velt::ErrorStatus getReferenceEntities(VxArray<VxDb3dProfileData*>& profiles) const override;
  Velt::ErrorStatus getReferenceEntities(VxArray<VxDbEntity*>& entities) const;
  // Returns copies of the profiles that the surface stores. They belong to the caller.
  virtual Velt::ErrorStatus getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities) = 0;

protected:
  // Creates the surface again. If it was mirrored, so were its profiles, because a surface that is mirrored alone loses
  // its action. In this case, the surface is created unmirrored and then mirrored.
  template<class Shape, class Create>
  Velt::ErrorStatus createAnew(Shape& shape, const std::vector<VxDbEntity*>& profiles, const Create& create) const
  {
    if (shape.transform().det() < 0 && !hasTransformAfterInitialCreation())
      return shape.rebuildUnmirrored(shape.transform(), profiles, create);
    const Velt::ErrorStatus status = create(VxGeMatrix3d::kIdentity);
    return status ? status : transformEntityAfterInitialCreation(shape.publicSelf());
  }
};
