// wires.h
//
// Functions on curves for all entities that consist of them: how to draw them, where they meet, what to snap to.
// Nothing here knows a database.
#pragma once

#include "dbTypes.h"
#include "geCurve.h"

#include <memory>

class VxGeMatrix3d;
class VxDb3dPolyline;

// The matrix that flattens space onto a plane, along its normal.
VxGeMatrix3d vxdbProjectionOnto(const VxGePlane& plane);

// Returns the pieces of a chain, or the curve itself. They belong to the curve.
VxArray<const VxGeCurve3d*> vxdbPiecesOf(const VxGeCurve3d& curve);

// The 3D polyline of a chain of segments; null for any other curve.
std::unique_ptr<VxDb3dPolyline> vxdbPolylineOfSegments(const VxGeCurve3d& chain);

// Makes a chain of new curves and takes ownership of them.
std::unique_ptr<VxGeCompositeCurve3d> vxdbChainOf(const VxArray<VxGeCurve3d*>& pieces);

// Appends points whose polyline approximates the curve. Nothing for a curve without end.
void vxdbAppendOutline(const VxGeCurve3d& curve, VxGePoint3dArray& points);

// Returns a number by which points can be sorted: similar for points close together, and for hardly any others. A
// coordinate would not do, because drawings are full of points with the same x.
inline double vxdbSortKey(const VxGePoint3d& point)
{
  return point.x * 0.5773 + point.y * 0.3271 + point.z * 0.7481;
}
constexpr double kSortKeyTolerance = 1e-6;   // by how much the numbers of equal points may differ

// Keeps only the first of several points at the same position.
void vxdbRemoveDuplicates(VxGePoint3dArray& points);

// Appends the points at which two curves intersect. With a plane, appends those at which they seem to meet when seen
// along its normal; these points lie on the first curve. Some may be repeated.
void vxdbIntersectCurves(const VxGeCurve3d& own, const VxGeCurve3d& other, const VxGePlane* plane,
                         VxGePoint3dArray& points);

struct VxDbSnap
{
  enum Mode {
    kEnd = 1,
    kMiddle = 2,
    kCenter = 3,
    kNode = 4,
    kQuadrant = 5,
    kPerpendicular = 8,
    kTangent = 9,
    kNearest = 10
  };

  int mode = 0;
  VxGePoint3d pick;
  VxGePoint3d last;
  VxGeVector3d viewDir;
};
// All points of the curve that the mode offers; some may come twice. A chain offers those of its pieces, but only one
// nearest point.
void vxdbSnapTo(const VxGeCurve3d& curve, const VxDbSnap& snap, VxGePoint3dArray& points);
