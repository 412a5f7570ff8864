// dbImpWireEntity.h
//
// The implementation of an entity that consists of curves in space: lines and polylines, but also faces and meshes,
// which show their edges. A derived class returns its wires; extents, drawing, snaps and intersections are implemented
// here for all of them.
#pragma once

#include "dbImpFieldsEntity.h"
#include "geCurveBase.h"

#include <memory>
#include <vector>

using VxDbWires = std::vector<std::unique_ptr<VxGeCurve3d>>;   // none is null

class VxDbImpWireEntity : public VxDbImpFieldsEntity
{
public:
  explicit VxDbImpWireEntity(VxDbEntity* self) : VxDbImpFieldsEntity(self) {}

  // Extended wires continue beyond their ends as far as their shape allows. A marker picks the wires of one part.
  virtual VxDbWires wires(bool extended = false, Int64 marker = 0) const = 0;

  Velt::ErrorStatus geomExtents(VxDbExtents& extents) override;
  bool worldDraw(VxGiWorldDraw* draw) override;

  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                  Int64 thisMarker, Int64 otherMarker) final;
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, const VxGePlane& projectionPlane,
                                  VxGePoint3dArray& points, Int64 thisMarker, Int64 otherMarker) final;
  // The common work of both. With a plane, returns the points at which the two seem to meet when seen along its normal;
  // these points lie on this entity.
  virtual Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                          const VxGePlane* projectionPlane, Int64 thisMarker, Int64 otherMarker);

  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion) override;

protected:
  // Draws a wire, and also its copy at the other end of the extrusion if the entity has a thickness. Marker -1: that of
  // the whole entity.
  void drawWire(VxGiWorldDraw* draw, const VxGeCurve3d& wire, Int64 marker = -1);
};
