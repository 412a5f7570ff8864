// wires.h
//
// Questions about curves that every entity made of them is asked: what they look like, where they meet, what to snap
// to. The curves come from the entities; nothing here knows a database.
#pragma once

#include "dbTypes.h"
#include "geCurve.h"

#include <memory>

class VxGeMatrix3d;

// The matrix that flattens space onto a plane, along its normal.
VxGeMatrix3d vxdbFlattening(const VxGePlane& plane);

// The pieces of a chain, or the curve itself. They live as long as the curve.
VxArray<const VxGeCurve3d*> vxdbPiecesOf(const VxGeCurve3d& curve);

// A chain of new curves, which it takes.
std::unique_ptr<VxGeCompositeCurve3d> vxdbChainOf(const VxArray<VxGeCurve3d*>& pieces);

// Points whose polyline looks like the curve. Curves without end give none.
void vxdbAppendOutline(const VxGeCurve3d& curve, VxGePoint3dArray& points);

// Where the two meet. With a plane, where they seem to meet when seen along its normal; the points are the first
// curve's. Points that are already there are not added again.
void vxdbMeet(const VxGeCurve3d& own, const VxGeCurve3d& other, const VxGePlane* plane, VxGePoint3dArray& points);

struct VxDbSnap
{
  enum Mode { kEnd = 1, kMiddle = 2, kCenter = 3, kNode = 4, kQuadrant = 5, kPerpendicular = 8, kTangent = 9, kNearest = 10 };

  int          mode = 0;
  VxGePoint3d  pick;
  VxGePoint3d  last;
  VxGeVector3d viewDir;
};
// All points of the curve that the mode offers. A chain offers those of its pieces, but only one nearest point.
void vxdbSnapTo(const VxGeCurve3d& curve, const VxDbSnap& snap, VxGePoint3dArray& points);
