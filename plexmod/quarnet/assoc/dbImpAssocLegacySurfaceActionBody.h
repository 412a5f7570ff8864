// dbImpAssocLegacySurfaceActionBody.h
//
// What the actions behind surfaces have in common that keep their profiles: extruded, revolved, swept and lofted ones.
#pragma once

#include "dbImpAssocPathBasedSurfaceActionBody.h"
#include "surfaces/fromProfiles/drivingAction.h"

#include <vector>

class VxDbImpAssocLegacySurfaceActionBody : public VxDbImpAssocPathBasedSurfaceActionBody, public ProfileDriver
{
public:
  using VxDbImpAssocPathBasedSurfaceActionBody::VxDbImpAssocPathBasedSurfaceActionBody;

  bool isFullyAssociative() const override { return !isSemiAssociative(); }
  // What the inputs are now. New ones, the caller's.
  Velt::ErrorStatus getReferenceEntities(VxArray<VxDb3dProfileData*>& profiles) const override;
  Velt::ErrorStatus getReferenceEntities(VxArray<VxDbEntity*>& entities) const;
  // What the surface keeps of them. New ones, the caller's.
  virtual Velt::ErrorStatus getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities) = 0;

protected:
  // A surface that stands in a mirror stands there together with its profiles: alone it would have lost the action.
  template<class Shape, class Create>
  Velt::ErrorStatus createAnew(Shape& shape, const std::vector<VxDbEntity*>& profiles, const Create& create) const
  {
    if (shape.transform().det() < 0 && !hasTransformAfterInitialCreation())
      return shape.createInFrontOf(shape.transform(), profiles, create);
    const Velt::ErrorStatus status = create(VxGeMatrix3d::kIdentity);
    return status ? status : transformEntityAfterInitialCreation(shape.publicSelf());
  }
};
