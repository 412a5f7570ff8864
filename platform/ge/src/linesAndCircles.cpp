/*
 * Computes the common points of endless lines and whole circles in plane coordinates. Curves are
 * first reduced to a LineOrCircle, where a negative radius marks a line; intersect then picks the
 * formula for the pair. Comparisons use the reach, so near misses count as a touch with one point.
 */
#include "linesAndCircles.h"

#include <algorithm>

#include "geCurve.h"
#include "geEntities.h"

namespace vxge {
namespace {
VxGeVector2d turned(const VxGeVector2d& v)
{
  return {-v.y, v.x};
}

int lineWithLine(const LineOrCircle& a, const LineOrCircle& b, VxGePoint2d points[2])
{
  const double sine = a.along.dotProduct(turned(b.along));
  // Both directions are unit vectors, so this limits the sine of the angle between them. The
  // negation also refuses values that are not numbers.
  if (!(std::fabs(sine) > 1e-14))
    return 0;
  points[0] = a.point + a.along * ((b.point - a.point).dotProduct(turned(b.along)) / sine);
  return 1;
}

int lineWithCircle(const LineOrCircle& line, const LineOrCircle& circle, double reach, VxGePoint2d points[2])
{
  const VxGePoint2d foot = line.point + line.along * (circle.point - line.point).dotProduct(line.along);
  const double distance = (foot - circle.point).length();
  if (!(distance <= circle.radius + reach))
    return 0;
  points[0] = foot;
  if (distance >= circle.radius - reach)
    return 1;
  // The factored form loses less precision than a difference of squares when the line nearly
  // touches. Radius 5 and distance 3 give sqrt(2 * 8) = 4. The points come in the order of the
  // line's direction.
  const double half = std::sqrt((circle.radius - distance) * (circle.radius + distance));
  points[0] = foot - line.along * half;
  points[1] = foot + line.along * half;
  return 2;
}

int circleWithCircle(const LineOrCircle& a, const LineOrCircle& b, double reach, VxGePoint2d points[2])
{
  const VxGeVector2d between = b.point - a.point;
  const double distance = between.length();
  const double difference = std::fabs(a.radius - b.radius);
  if (!(distance > reach) || distance > a.radius + b.radius + reach || distance < difference - reach)
    return 0;
  const VxGeVector2d axis = between / distance;
  if (distance >= a.radius + b.radius - reach || distance <= difference + reach)
  {
    // If a lies inside b, they touch on the side away from b's centre: radii 2 and 5 at distance 3
    // meet at -2 along the axis.
    const bool insideB = distance < b.radius && a.radius < b.radius;
    points[0] = a.point + axis * (insideB ? -a.radius : a.radius);
    return 1;
  }
  // Radii 4 and 3 at distance 5 give along = 3.2 and aside = 2.4. The first point lies right of
  // the axis from a to b, so swapping the circles swaps the points.
  const double along = 0.5 * (distance + (a.radius - b.radius) * (a.radius + b.radius) / distance);
  const double aside = std::sqrt(std::max(0.0, (a.radius - along) * (a.radius + along)));
  points[0] = a.point + axis * along - turned(axis) * aside;
  points[1] = a.point + axis * along + turned(axis) * aside;
  return 2;
}
}   // namespace

LineOrCircle LineOrCircle::offsetBy(double distance) const
{
  LineOrCircle moved = *this;
  if (isCircle())
    moved.radius = std::fabs(radius + distance);
  else
    moved.point = point - turned(along) * distance;
  return moved;
}

bool isLineOrArc(const VxGeCurve3d& curve)
{
  return curve.isKindOf(VxGe::kLinearEnt3d) || curve.type() == VxGe::kCircArc3d;
}

// The curve must satisfy isLineOrArc, because the casts are unchecked, and must lie parallel to
// the plane: the arc's radius is taken over unprojected.
LineOrCircle lineOrCircleOf(const VxGeCurve3d& curve, const PlaneCoordinates& coordinates)
{
  if (curve.type() == VxGe::kCircArc3d)
  {
    const auto& arc = static_cast<const VxGeCircArc3d&>(curve);
    return {coordinates.toPlane(arc.center()), {}, arc.radius()};
  }
  const auto& line = static_cast<const VxGeLinearEnt3d&>(curve);
  const VxGeVector2d along = coordinates.toPlane(line.direction());
  return {coordinates.toPlane(line.pointOnLine()), along / along.length()};
}

int intersect(const LineOrCircle& a, const LineOrCircle& b, double reach, VxGePoint2d points[2])
{
  if (!a.isCircle() && !b.isCircle())
    return lineWithLine(a, b, points);
  if (a.isCircle() && b.isCircle())
    return circleWithCircle(a, b, reach, points);
  return a.isCircle() ? lineWithCircle(b, a, reach, points) : lineWithCircle(a, b, reach, points);
}
}   // namespace vxge
