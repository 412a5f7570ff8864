/*
 * Projects points onto the screen and derives from them how far a grip was dragged.
 * gripDragScaleFactor puts base, grip and target through worldToViewportPoint and compares lengths
 * there, so perspective is accounted for. The functions without a view argument ask the host for
 * its current viewport and have an answer for the case that there is none.
 */
#include "gripView.h"

#include "giViewport.h"
#include "hostHelpers.h"

#include <algorithm>

VxGePoint3d worldToViewportPoint(const VxGiViewport& view, const VxGePoint3d& point)
{
  // Nearest position in front of the eye, relative to the distance of the eye.
  constexpr double kInFrontOfEye = 0.99999999999999;
  VxGePoint3d seen = view.viewTransform() * point;
  // Points level with the eye or behind it would get a huge or negative scale, so they stay
  // without perspective.
  if (!view.isPerspective() || seen.z > kInFrontOfEye * view.eyeDistance())
    return seen;
  const double toEye = view.eyeDistance() - seen.z;
  // With a lens factor of 10 and a point 5 before the eye the scale is 2, and x = 3 becomes 6. The
  // test for 0 covers an eye distance of 0.
  const double scale = view.lensFactor() / (toEye == 0.0 ? 1.0 : toEye);
  seen.x *= scale;
  seen.y *= scale;
  seen.z = view.targetDepth() + (seen.z - view.targetDepth()) * scale;
  return seen;
}

bool isSeenFromEdge(const VxGeVector3d& normal, const VxGiViewport& view)
{
  // The limit is 2 degrees: a normal at 89 degrees to the view direction is 1 degree off a right
  // angle, so the plane counts as seen from its edge.
  return std::fabs(normal.angleTo(view.viewDir()) - M_PI / 2) < kUnseenAngle;
}

bool isSeenFromEnd(const VxGeVector3d& direction, const VxGiViewport& view)
{
  const double angle = direction.angleTo(view.viewDir());
  // A line has no sense of direction, so 179 degrees counts as 1.
  return std::min(angle, M_PI - angle) < kUnseenAngle;
}

std::optional<VxGePoint3d> eyeOfPerspective()
{
  const VxGiViewport* const view = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  if (!view || !view->isPerspective())
    return {};
  return view->target() + view->viewDir() * view->eyeDistance();
}

VxGeVector3d sightThrough(const VxGePoint3d& pick, const VxGeMatrix3d& view)
{
  const std::optional<VxGePoint3d> eye = eyeOfPerspective();
  // The third row of the matrix is the direction that becomes z in the view.
  return eye ? pick - *eye : VxGeVector3d(view(2, 0), view(2, 1), view(2, 2));
}

Velt::ErrorStatus gripDragScaleFactor(const VxGePoint3d& base, const VxGePoint3d& grip, const VxGeVector3d& offset,
                                      double& factor, bool allowNegative, bool allowZero)
{
  constexpr double kNothing = 1e-6;
  const VxGiViewport* const view = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  if (!view)
    return Velt::InvalidInput;
  const auto fromBase = [&, seenBase = worldToViewportPoint(*view, base)](const VxGePoint3d& point) {
    const VxGeVector3d seen = worldToViewportPoint(*view, point) - seenBase;
    // Depth is dropped, as only movement across the screen counts.
    return VxGeVector3d(seen.x, seen.y, 0.0);
  };
  const VxGeVector3d before = fromBase(grip);
  if (before.isZeroLength())
    return Velt::InvalidInput;
  // Only the part of the drag along the line from base to grip counts. With the grip at (4, 0)
  // from the base and the target at (6, 3), this is 6 and the factor 6 / 4 = 1.5.
  const double dragged = fromBase(grip + offset).dotProduct(before.normal());
  // The tolerance applies to the length on the screen, not to the factor.
  if ((!allowZero && std::fabs(dragged) < kNothing) || (!allowNegative && dragged < 0.0))
    return Velt::InvalidInput;
  factor = dragged / before.length();
  return Velt::Ok;
}
