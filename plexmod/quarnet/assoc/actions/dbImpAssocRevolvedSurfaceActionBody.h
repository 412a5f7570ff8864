// dbImpAssocRevolvedSurfaceActionBody.h
//
// The implementation class of the action behind a revolved surface. Without a usable profile or axis it leaves the surface as it
// is, and reports no error.
#pragma once

#include "assoc/dbImpAssocLegacySurfaceActionBody.h"
#include "dbAssocRevolvedSurfaceActionBody.h"

class VxDbImpAssocRevolvedSurfaceActionBody : public VxDbImpAssocLegacySurfaceActionBody
{
public:
  using VxDbImpAssocLegacySurfaceActionBody::VxDbImpAssocLegacySurfaceActionBody;

  Velt::ErrorStatus setSurfaceAndInputOptions(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                              const VxDbPathRef& axis, bool flipAxis);
  Velt::ErrorStatus getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities) override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

private:
  // Null if the path refers to no entity any more.
  std::unique_ptr<VxDbEntity> axisEntity() const;
  bool findAxis(const VxDbEntity& curve, VxGePoint3d& point, VxGeVector3d& axis) const;

  bool m_flipAxis = false;
};
