// Fillets between two curves. The centre of a fillet is at the distance of its radius from both curves, so it is where
// their offsets by that distance intersect.
#include "geCurve.h"
#include "geEntities.h"
#include "linesAndCircles.h"

using vxge::LineOrCircle;

namespace {
// Returns the plane in which both curves lie: that of an arc, or the one that two lines span. False if there is none.
bool commonPlane(const VxGeCurve3d& curve1, const VxGeCurve3d& curve2, VxGePlane& plane)
{
  VxGeLine3d line1, line2;
  const bool straight = curve1.isLinear(line1) && curve2.isLinear(line2);
  if (straight)
    plane.set(line1.pointOnLine(), line1.direction(), line2.direction());
  else
    (curve1.type() == VxGe::kCircArc3d ? curve1 : curve2).isPlanar(plane);
  const auto liesIn = [&](const VxGeCurve3d& curve) {
    VxGeLine3d line;
    VxGePlane own;
    if (curve.isLinear(line))
      return plane.isOn(line.pointOnLine()) && line.direction().isPerpendicularTo(plane.normal());
    return curve.isPlanar(own) && own.isCoplanarTo(plane);
  };
  return liesIn(curve1) && liesIn(curve2);
}

// Returns the point where a circle around `centre` touches the line or circle.
VxGePoint2d touchingPoint(const LineOrCircle& basis, const VxGePoint2d& centre, double radius)
{
  if (!basis.isCircle())
    return basis.point + basis.along * (centre - basis.point).dotProduct(basis.along);
  const VxGeVector2d outward = centre - basis.point;
  const double distance = outward.length();
  // A larger circle that encloses this one touches it on the far side.
  const bool encloses = radius > basis.radius && distance < radius;
  return basis.point + outward * ((encloses ? -basis.radius : basis.radius) / distance);
}
}   // namespace

void VxGeCircArc3d::set(const VxGeCurve3d& curve1, const VxGeCurve3d& curve2, double radius, double& t1, double& t2,
                        bool& ok)
{
  ok = false;
  VxGePlane plane;
  if (!vxge::isLineOrArc(curve1) || !vxge::isLineOrArc(curve2) || !curve1.isValid() || !curve2.isValid() ||
      !(radius > VxGeContext::gTol.equalPoint()) || !std::isfinite(radius) || !commonPlane(curve1, curve2, plane))
    return;

  const vxge::PlaneCoordinates coordinates(plane);
  const VxGeCurve3d* curves[2] = {&curve1, &curve2};
  const LineOrCircle bases[2] = {vxge::lineOrCircleOf(curve1, coordinates), vxge::lineOrCircleOf(curve2, coordinates)};
  const VxGePoint3d picks[2] = {curve1.evalPoint(t1), curve2.evalPoint(t2)};

  VxGeCircArc3d fillet;
  double touched[2] = {t1, t2};
  double least = INFINITY;
  for (const double side1 : {radius, -radius})
  {
    for (const double side2 : {radius, -radius})
    {
      VxGePoint2d centres[2];
      const int count = vxge::intersect(bases[0].offsetBy(side1), bases[1].offsetBy(side2), 0.0, centres);
      for (int i = 0; i < count; ++i)
      {
        VxGePoint3d touch[2];
        double params[2];
        double away = 0.0;
        for (int k = 0; k < 2; ++k)
        {
          touch[k] = coordinates.toSpace(touchingPoint(bases[k], centres[i], radius));
          if (bases[k].isCircle())
          {
            const VxGePoint3d onCurve = curves[k]->closestPointTo(touch[k], &params[k]);
            if (!onCurve.isEqualTo(touch[k], VxGeTol(1e-9 * bases[k].radius + 1e-10)))
              away = INFINITY;
          }
          else
          {
            VxGePoint3d start;
            VxGeVector3d along;
            curves[k]->evaluate(0.0, start, &along, 1);
            params[k] = (touch[k] - start).dotProduct(along) / along.lengthSqrd();
          }
          away += touch[k].distanceTo(picks[k]);
        }
        const VxGePoint3d centre = coordinates.toSpace(centres[i]);
        const VxGeVector3d from = touch[0] - centre, to = touch[1] - centre;
        const double angle = from.angleTo(to);
        if (!(away < least) || !(angle * radius > VxGeContext::gTol.equalPoint()))
          continue;
        // Make the shorter arc from the first curve to the second.
        const VxGeVector3d normal = from.isParallelTo(to) ? plane.normal() : from.crossProduct(to);
        fillet = VxGeCircArc3d(centre, normal, from, radius, 0.0, angle);
        touched[0] = params[0];
        touched[1] = params[1];
        least = away;
      }
    }
  }
  if (!std::isfinite(least))
    return;
  *this = fillet;
  t1 = touched[0];
  t2 = touched[1];
  ok = true;
}
