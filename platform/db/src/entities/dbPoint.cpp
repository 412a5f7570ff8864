/*
 * Implements the point entity: a position, an extrusion that can stretch it into an upright line,
 * and a rotation within the plane of its normal. The entity class only forwards to VxDbImpPoint,
 * which holds the data and does the drawing, snapping, filing and transforming. The rotation is
 * relative to a vector derived from the normal, so both have to be updated together when the point
 * is transformed.
 */
#include "dbCurves.h"
#include "dbFields.h"
#include "fieldAccess.h"
#include "geMatrix.h"
#include "giDraw.h"
#include "impPoint.h"
#include "wires.h"

namespace {
VxDbImpPoint& impOf(const VxDbPoint* point)
{
  return *static_cast<VxDbImpPoint*>(point->imp());
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbPoint, VxDbImpPoint)

VxDbPoint::VxDbPoint()
{
  makeImp<VxDbImpPoint>(this);
}

VxDbPoint::VxDbPoint(const VxGePoint3d& position) : VxDbPoint()
{
  impOf(this).position = position;
}

VXDB_FIELD(VxDbPoint, VxGePoint3d, position, setPosition, position)
VXDB_FIELD(VxDbPoint, double, ecsRotation, setEcsRotation, ecsRotation)
VXDB_EXTRUSION(VxDbPoint)

Velt::ErrorStatus VxDbImpPoint::geomExtents(VxDbExtents& extents)
{
  extents = VxDbExtents();
  extents.addPoint(position);
  // The second point covers the thickness; where the height is zero it adds nothing to the box.
  extents.addPoint(position + upright.height());
  return Velt::Ok;
}

bool VxDbImpPoint::worldDraw(VxGiWorldDraw* draw)
{
  VxDbImpEntity::worldDraw(draw);
  // Without thickness only the first of the two ends is drawn, as a point.
  const VxGePoint3d ends[] = {position, position + upright.height()};
  if (upright.thickness == 0.0)
    draw->geometry().points(1, ends);
  else
    draw->geometry().polyline(2, ends);
  return true;
}

// A point has no intersections, which is no error.
Velt::ErrorStatus VxDbImpPoint::intersectWith(const VxDbEntity* other, VxDb::Intersect, VxGePoint3dArray&, Int64, Int64)
{
  return other ? Velt::Ok : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbImpPoint::intersectWith(const VxDbEntity* other, VxDb::Intersect, const VxGePlane&,
                                              VxGePoint3dArray&, Int64, Int64)
{
  return other ? Velt::Ok : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbImpPoint::getOsnapPoints(int mode, Int64, const VxGePoint3d&, const VxGePoint3d&,
                                               const VxGeMatrix3d&, VxGePoint3dArray& points, VxArray<int>&,
                                               const VxGeMatrix3d& insertion)
{
  // The point is its own nearest point, so the pick position does not matter.
  if (mode == VxDbSnap::kNode || mode == VxDbSnap::kNearest)
    points.append(insertion * position);
  return Velt::Ok;
}

void VxDbImpPoint::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbPoint");
  fields.value(10, position);
  upright.listFields(fields);
  fields.value(50, ecsRotation);
}

Velt::ErrorStatus VxDbImpPoint::applyMatrix(const VxGeMatrix3d& matrix)
{
  // The rotated axis must be taken before upright changes, as the angle counts from the old
  // normal's perpendicular vector. It is then laid into the new plane and measured again: a
  // quarter turn about the normal takes a rotation of 0 to pi/2. If the axis ends up along the new
  // normal, no angle is left and 0 is used.
  const VxGeVector3d x = matrix * upright.normal.perpVector().rotateBy(ecsRotation, upright.normal);
  position.transformBy(matrix);
  upright.applyMatrix(matrix);
  const VxGeVector3d flat = x.orthoProject(upright.normal);
  ecsRotation = flat.isZeroLength() ? 0.0 : upright.normal.perpVector().angleTo(flat, upright.normal);
  return Velt::Ok;
}
