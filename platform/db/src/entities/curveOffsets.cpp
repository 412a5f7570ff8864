// Offsets of curves. Those of lines and arcs are exact. Those of ellipses and splines are approximated by splines.

#include "dbImpCurve.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "geUtil.h"
#include "wires.h"

#include <algorithm>

namespace {
// A point of the offset curve and the derivative there. `bend` is the speed of the offset curve relative to the curve
// itself. Where it is 0 or negative, the offset curve would stop or run backwards.
struct Beside
{
  VxGePoint3d point;
  VxGeVector3d derivative;
  double bend = 0.0;
};

// Steps from the curve along tangent x normal, which is the right side seen from the tip of the
// normal, and gets the derivative without a second evaluation. On a counter-clockwise circle of
// radius 2, `turn` is 0.5: distance 1 leads outwards to radius 3 with bend 1.5, and distance -3
// gives bend -0.5, past the center. False if the point has no direction.
bool placeBeside(const VxGeCurve3d& curve, double t, const VxGeVector3d& normal, double distance, Beside& beside)
{
  VxGeVector3d d[2];
  // A zero first derivative gives no tangent, and its length is a divisor below.
  if (curve.evaluate(t, beside.point, d, 2) < 2 || d[0].isZeroLength())
    return false;
  const double speed = d[0].length();
  // Curvature, positive to the left.
  const double turn = normal.dotProduct(d[0].crossProduct(d[1])) / (speed * speed * speed);
  beside.point += d[0].crossProduct(normal) * (distance / speed);
  beside.bend = 1.0 + distance * turn;
  beside.derivative = d[0] * beside.bend;
  return true;
}

// Samples the offset with 4, 8, 16 and so on steps per span until a spline through the samples is
// close enough. Null if the offset does not exist everywhere on the curve, or if the limit of
// points is reached first.
std::unique_ptr<VxGeCurve3d> fitBeside(const VxGeCurve3d& curve, const VxGeVector3d& normal, double distance)
{
  constexpr int kMostPoints = 20000;
  constexpr double kCloseness = 1e-7;   // of the curve's size
  VxArray<double> bounds;
  curve.getSpans(bounds);
  if (bounds.length() < 2)
    return nullptr;
  VxGePoint3d low, high;
  curve.boundBlock().getMinMaxPoints(low, high);
  // Grows with the drawing's scale: a box diagonal of 90 and a distance of 10 allow 0.00001.
  const double allowed = kCloseness * (high.distanceTo(low) + std::fabs(distance));

  // With 3 spans the last attempt has 4096 steps, since 8192 would need more than 20000 points.
  for (int steps = 4; steps * (bounds.length() - 1) < kMostPoints; steps *= 2)
  {
    VxGeFitData fit;
    // The fit takes over the curve's own parameters, so that both can be compared at the same t
    // further down.
    fit.knotParam = VxGe::kCustomParameterization;
    fit.hasTangents = true;
    Beside beside;
    for (int i = 0; i + 1 < bounds.length(); ++i)
      for (int k = 0; k < steps || (k == steps && i + 2 == bounds.length()); ++k)
      {
        // `k` reaches `steps` in the last span alone, so a bound shared by two spans is sampled
        // once: 2 spans of 4 steps give 9 points. The last parameter is read from the bounds, so
        // rounding cannot shift the end.
        const double t = k == steps ? bounds[i + 1] : bounds[i] + (bounds[i + 1] - bounds[i]) * k / steps;
        // More samples cannot mend a place where the offset stops or folds back, so the search
        // ends here.
        if (!placeBeside(curve, t, normal, distance, beside) || beside.bend <= 0.0)
          return nullptr;
        if (fit.points.isEmpty())
          fit.startTangent = beside.derivative;
        fit.points.append(beside.point);
        fit.params.append(t);
      }
    // `beside` still holds the last sample, which lies at the upper end of the curve.
    fit.endTangent = beside.derivative;

    auto fitted = std::make_unique<VxGeNurbCurve3d>(fit);
    bool isClose = fitted->isValid();
    for (int i = 0; i + 1 < fit.params.length() && isClose; ++i)
    {
      // The samples went into the fit and say little about its error, so it is measured halfway
      // between them.
      const double t = 0.5 * (fit.params[i] + fit.params[i + 1]);
      isClose =
        placeBeside(curve, t, normal, distance, beside) && fitted->evalPoint(t).distanceTo(beside.point) <= allowed;
    }
    if (isClose)
    {
      fitted->purgeFitData();
      return fitted;
    }
  }
  return nullptr;
}

// The speed or curvature of a spline may jump at a knot, which a smooth offset curve cannot follow. So the pieces
// between such knots are approximated one by one.
std::unique_ptr<VxGeCurve3d> fitBesideAll(const VxGeCurve3d& curve, const VxGeVector3d& normal, double distance)
{
  // Null for other curves. They get an empty knot vector, so the loop below never touches
  // `spline`.
  const auto* spline = dynamic_cast<const VxGeNurbCurve3d*>(&curve);
  VxGeInterval range;
  curve.getInterval(range);
  VxArray<double> cuts;
  cuts.append(range.lowerBound());
  const VxGeKnotVector knots = spline ? spline->knots() : VxGeKnotVector();
  // At a knot of multiplicity m, a spline of degree p is sure of p - m continuous derivatives.
  // From p - 1 on, the second one may jump, in a cubic at a double knot. Comparing with the last
  // cut skips repeated knots and those at the lower end.
  for (int i = 0; i < knots.length(); ++i)
    if (knots[i] > cuts.last() && knots[i] < range.upperBound() && knots.multiplicityAt(i) >= spline->degree() - 1)
      cuts.append(knots[i]);
  cuts.append(range.upperBound());
  if (cuts.length() == 2)
    return fitBeside(curve, normal, distance);

  VxArray<VxGeCurve3d*> pieces;
  for (int i = 0; i + 1 < cuts.length(); ++i)
  {
    const std::unique_ptr<VxGeCurve3d> stretch(curve.subCurve(cuts[i], cuts[i + 1]));
    if (auto beside = stretch ? fitBeside(*stretch, normal, distance) : nullptr)
      pieces.append(beside.release());
  }
  // A stretch without an offset leaves the count short, and then there is no result instead of a
  // curve with a gap.
  const auto chain = vxdbChainOf(pieces);
  return chain->count() == cuts.length() - 1 ? std::make_unique<VxGeNurbCurve3d>(*chain) : nullptr;
}

bool isTrack(const VxGeCurve3d& curve)
{
  return curve.isKindOf(VxGe::kLineSeg3d) || curve.isKindOf(VxGe::kCircArc3d);
}
}   // namespace

// Chains of lines and arcs go to offsetChain, unbounded lines are shifted as a whole, and the rest
// is fitted. On success one new entity is appended to `curves`; on an error the array stays as it
// was.
Velt::ErrorStatus VxDbImpCurve::getOffsetCurves(double distance, VxDbVoidPtrArray& curves) const
{
  auto curve = geometry();
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  if (const Velt::ErrorStatus status = const_cast<VxDbImpCurve*>(this)->getPlane(plane, planarity))
    return status;
  if (!std::isfinite(distance))
    return Velt::InvalidInput;

  std::unique_ptr<VxGeCurve3d> moved;
  VxGeNurbCurve3d* spline = dynamic_cast<VxGeNurbCurve3d*>(curve.get());
  VxArray<double> kinks;
  if (spline && spline->degree() == 1)
  {
    // A spline of degree 1 is a polyline. As a chain of segments it takes the exact way below,
    // which copes with its corners.
    VxGePoint3dArray corners;
    for (int i = 0; i < spline->numControlPoints(); ++i)
      corners.append(spline->controlPointAt(i));
    // Repeating the first corner closes the ring: 3 control points give 3 segments.
    if (spline->isPeriodic())
      corners.append(spline->controlPointAt(0));
    // This destroys the object that `spline` points to, so `spline` must not be used from here on.
    curve = std::make_unique<VxGeCompositeCurve3d>(corners);
  }
  else if (spline && spline->getParamsOfG1Discontinuity(kinks))
    return Velt::NotApplicable;

  const auto pieces = vxdbPiecesOf(*curve);
  if (std::all_of(pieces.begin(), pieces.end(), [](const VxGeCurve3d* piece) { return isTrack(*piece); }))
  {
    VxArray<VxGeCurve3d*> chain, offset;
    for (const VxGeCurve3d* piece : pieces)
      chain.append(piece->copy());
    if (!VxGeUtil::offsetChain(*vxdbChainOf(chain), plane.normal(), distance, offset))
      return Velt::Degenerate;
    auto row = vxdbChainOf(offset);
    if (row->count() == 0)
      return Velt::Degenerate;
    if (curve->isKindOf(VxGe::kCompositeCurve3d))
      moved = std::move(row);
    else
      moved.reset(row->at(0)->copy());
  }
  else if (curve->isKindOf(VxGe::kLinearEnt3d))
  {
    // Segments were handled above, so this line has an end missing and cannot be sampled from
    // bound to bound. It moves to the same side as in placeBeside.
    const VxGeVector3d aside =
      static_cast<const VxGeLinearEnt3d&>(*curve).direction().crossProduct(plane.normal()) * distance;
    moved.reset(curve->affineImage(VxGeMatrix3d::translation(aside)));
  }
  else
    moved = fitBesideAll(*curve, plane.normal(), distance);

  VxDbCurve* made = moved ? makeLike(*moved) : nullptr;
  if (!made)
    return Velt::Degenerate;   // the curve has no offset at this distance
  curves.append(made);
  return Velt::Ok;
}
