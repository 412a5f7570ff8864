// geEntity.h
//
// What everything with a shape has in common: points, planes, boxes, surfaces and curves. Entities copy by value;
// whoever gets a pointer from `copy()` deletes it. A const operation writes nothing, so several threads may ask the
// same entity. One made from unusable data answers false or nothing to every question.
#pragma once

#include "geBase.h"

namespace VxGe {
// The kind of an entity. Callers know some by their numbers, so those stay: 11, 23 and 39.
enum EntityId {
  kEntity3d = 0,
  kPointEnt3d = 1,
  kBoundBlock3d = 2,
  kSurface = 3,
  kPlanarEnt = 4,
  kPlane = 5,
  kFaceSurface = 6,
  kCurve3d = 7,
  kLinearEnt3d = 8,
  kLine3d = 9,
  kRay3d = 10,
  kCircArc3d = 11,
  kEllipArc3d = 12,
  kHelix = 13,
  kCompositeCurve3d = 14,
  kLineSeg3d = 23,
  kSplineEnt3d = 39,   // also the NURBS curve, the only spline there is
};
}   // namespace VxGe

class VxGeEntity3d
{
public:
  virtual ~VxGeEntity3d();

  virtual VxGeEntity3d* copy() const = 0;
  virtual VxGe::EntityId type() const = 0;
  // Whether the entity is of the kind or derives from it.
  bool isKindOf(VxGe::EntityId kind) const;

  // False, and unchanged, when the entity cannot stay what it is under this matrix.
  virtual bool transformBy(const VxGeMatrix3d& matrix) = 0;
  virtual bool isOn(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const = 0;

protected:
  VxGeEntity3d() = default;
  VxGeEntity3d(const VxGeEntity3d&) = default;
  VxGeEntity3d& operator=(const VxGeEntity3d&) = default;
};
