// geEntity.h
//
// The base class of points, planes, boxes, surfaces and curves. `copy()` returns a new object that the caller deletes.
// Const functions change nothing, so several threads may use the same entity. If an entity was made from unusable data,
// its functions return false or nothing.
#pragma once

#include "geBase.h"

namespace VxGe {
// The kind of an entity. Callers use the numbers 11, 23 and 39 directly, so these must not change.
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
  kSplineEnt3d = 39,   // also the type of VxGeNurbCurve3d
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

  // Returns false and changes nothing if the result would not be of the same kind, as for an arc that is scaled
  // unevenly.
  virtual bool transformBy(const VxGeMatrix3d& matrix) = 0;
  virtual bool isOn(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const = 0;

protected:
  VxGeEntity3d() = default;
  VxGeEntity3d(const VxGeEntity3d&) = default;
  VxGeEntity3d& operator=(const VxGeEntity3d&) = default;
};
