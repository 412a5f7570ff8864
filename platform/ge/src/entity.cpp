/*
 * Answers whether an entity is of a kind by climbing from its own type through a table of base
 * kinds, for example from kPlane over kPlanarEnt and kSurface to kEntity3d.
 */
#include "geEntity.h"

namespace {
VxGe::EntityId baseOf(VxGe::EntityId kind)
{
  switch (kind)
  {
  case VxGe::kPlane: return VxGe::kPlanarEnt;
  case VxGe::kPlanarEnt:
  case VxGe::kFaceSurface: return VxGe::kSurface;
  case VxGe::kLine3d:
  case VxGe::kRay3d:
  case VxGe::kLineSeg3d: return VxGe::kLinearEnt3d;
  case VxGe::kLinearEnt3d:
  case VxGe::kCircArc3d:
  case VxGe::kEllipArc3d:
  case VxGe::kHelix:
  case VxGe::kCompositeCurve3d:
  case VxGe::kSplineEnt3d: return VxGe::kCurve3d;
  // Every chain must end here, or the loop in isKindOf would not stop.
  default: return VxGe::kEntity3d;
  }
}
}   // namespace

VxGeEntity3d::~VxGeEntity3d() = default;

bool VxGeEntity3d::isKindOf(VxGe::EntityId kind) const
{
  for (VxGe::EntityId own = type(); own != VxGe::kEntity3d; own = baseOf(own))
  {
    if (own == kind)
      return true;
  }
  return kind == VxGe::kEntity3d;
}
