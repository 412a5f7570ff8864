// dbImpAssocLegacySurfaceActionBody.h
//
// What the actions behind surfaces have in common that keep their profiles: extruded, revolved, swept and lofted ones.
#pragma once

#include "dbImpAssocPathBasedSurfaceActionBody.h"
#include "surfaces/fromProfiles/drivingAction.h"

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
};
