// impPoint.h
//
// The implementation of everything that is one point: point entities, and the vertices of polylines and meshes when
// they are handed out as entities.
#pragma once

#include "dbImpFieldsEntity.h"

// Serves both as the full implementation of a point and as a base: a derived class adds its own
// values and extends listFields, calling this one first.
class VxDbImpPoint : public VxDbImpFieldsEntity
{
public:
  explicit VxDbImpPoint(VxDbEntity* self) : VxDbImpFieldsEntity(self) {}

  // Points to a member, so it is never null and stays valid as long as this object. The functions
  // made by VXDB_EXTRUSION rely on that.
  VxDbExtrusion* extrusion() override { return &upright; }
  Velt::ErrorStatus geomExtents(VxDbExtents& extents) override;
  bool worldDraw(VxGiWorldDraw* draw) override;
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                  Int64 thisMarker, Int64 otherMarker) override;
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, const VxGePlane& projectionPlane,
                                  VxGePoint3dArray& points, Int64 thisMarker, Int64 otherMarker) override;
  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion) override;

  VxGePoint3d position;
  VxDbExtrusion upright;
  double ecsRotation = 0.0;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override;
  // Offers a single grip that stands for the whole point, which is why moveGrip has no separate
  // grip to move and answers NotApplicable.
  void getGrips(VxArray<Grip>& grips) const override { grips.append({position, GripRole::whole}); }
  Velt::ErrorStatus moveGrip(int, const VxGeVector3d&) override { return Velt::NotApplicable; }
};
