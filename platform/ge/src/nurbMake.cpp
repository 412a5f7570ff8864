// Splines made from other curves.
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>

#include "geEntities.h"
#include "geOcct.h"
#include "nurb.h"
#include "tolerance.h"

namespace {
using vxge::SplinePtr;

SplinePtr straight(const VxGePoint3d& start, const VxGePoint3d& end, double from, double to)
{
  VxGeKnotVector knots;
  for (const double knot : {from, from, to, to})
    knots.append(knot);
  VxGePoint3dArray points;
  points.append(start);
  points.append(end);
  return vxge::makeSpline(1, knots, points, VxArray<double>());
}

// Every span of at most a quarter turn becomes a rational quadratic: its middle control point is where the end tangents
// meet, with the cosine of half the angle as its weight. This holds for circles and ellipses.
SplinePtr fromArc(const VxGeArcEnt3d& arc)
{
  VxArray<double> bounds;
  arc.getSpans(bounds);
  VxGeKnotVector knots;
  VxGePoint3dArray points;
  VxArray<double> weights;
  knots.append(bounds[0]);
  for (int i = 0; i + 1 < bounds.length(); ++i)
  {
    const double cosine = std::cos(0.5 * (bounds[i + 1] - bounds[i]));
    const VxGePoint3d middle = arc.evalPoint(0.5 * (bounds[i] + bounds[i + 1]));
    points.append(arc.evalPoint(bounds[i]));
    points.append(arc.center() + (middle - arc.center()) / cosine);
    weights.append(1.0);
    weights.append(cosine);
    knots.append(bounds[i]);
    knots.append(bounds[i]);
  }
  points.append(arc.isClosed() ? points[0] : arc.evalPoint(bounds.last()));
  weights.append(1.0);
  for (int i = 0; i < 3; ++i)
    knots.append(bounds.last());
  return vxge::makeSpline(2, knots, points, weights);
}

// Interpolates points at equal angles by a cubic spline. If h is the angle between neighbouring points, the error is at
// most 5/384 h^4 (r + 4 |dr/dangle|), which gives the step.
SplinePtr fromHelix(const VxGeHelix& helix, double radius, double growthPerRadian, double tol)
{
  constexpr double kTurn = 6.283185307179586;
  constexpr double kMostSpans = 1e6;
  VxGeInterval interval;
  helix.getInterval(interval);
  const double angle = kTurn * helix.turns();
  tol = std::max(tol, 1e-10 * radius);   // a finer tolerance would only fit rounding errors
  const double step = std::min(kTurn / 12.0, std::pow(tol * 384.0 / (5.0 * (radius + 4.0 * growthPerRadian)), 0.25));
  const double spans = std::max(3.0, std::ceil(angle / step - 1e-9));
  if (!(spans <= kMostSpans))
    return nullptr;
  const int count = static_cast<int>(spans);
  std::vector<VxGePoint3d> points;
  std::vector<double> params;
  for (int i = 0; i <= count; ++i)
  {
    params.push_back(i == count ? interval.upperBound() : interval.lowerBound() + interval.length() * i / count);
    points.push_back(helix.evalPoint(params.back()));
  }
  VxGePoint3d point;
  VxGeVector3d startTangent, endTangent;
  helix.evaluate(params.front(), point, &startTangent, 1);
  helix.evaluate(params.back(), point, &endTangent, 1);
  return vxge::interpolateCubic(points, params, startTangent, endTangent);
}

// One spline for the whole chain. The pieces are brought to the same degree and set one behind the other; a joint is
// a knot repeated `degree` times, so every piece stays exactly what it was.
SplinePtr fromChain(const VxGeCompositeCurve3d& chain, double tol)
{
  std::vector<Handle(Geom_BSplineCurve)> pieces;
  std::vector<double> bounds;
  int degree = 1;
  for (int i = 0; i < chain.count(); ++i)
  {
    VxGeInterval own;
    chain.at(i)->getInterval(own);
    const double from = chain.localToGlobal(i, own.lowerBound());
    const double to = chain.localToGlobal(i, own.upperBound());
    if (!(from < to))   // a piece without length has no share of the parameter
      continue;
    VxGeNurbCurve3d piece(*chain.at(i), tol);
    if (!piece.makeNonPeriodic())
      return nullptr;
    pieces.push_back(vxge::copyOf(piece.spline()->curve));
    if (bounds.empty())
      bounds.push_back(from);
    bounds.push_back(to);
    degree = std::max(degree, piece.degree());
  }
  if (pieces.empty())
    return nullptr;

  VxGeKnotVector knots(0.0);
  VxGePoint3dArray points;
  VxArray<double> weights;
  knots.append(bounds.front());
  for (size_t i = 0; i < pieces.size(); ++i)
  {
    const Geom_BSplineCurve& piece = *pieces[i];
    pieces[i]->IncreaseDegree(degree);
    // All weights of a piece may be multiplied by one factor. Choose it so that the weights agree at the joint.
    const double factor = i == 0 ? 1.0 : weights.last() / piece.Weight(1);
    for (int k = i == 0 ? 1 : 2; k <= piece.NbPoles(); ++k)
    {
      points.append(fromGp(piece.Pole(k)));
      weights.append(piece.Weight(k) * factor);
    }
    const double first = piece.FirstParameter();
    const double scale = (bounds[i + 1] - bounds[i]) / (piece.LastParameter() - first);
    for (int k = 1; k < piece.NbKnots(); ++k)
      for (int m = k == 1 ? degree : piece.Multiplicity(k); m > 0; --m)
        knots.append(k == 1 ? bounds[i] : bounds[i] + (piece.Knot(k) - first) * scale);
  }
  for (int m = 0; m <= degree; ++m)
    knots.append(bounds.back());
  return vxge::makeSpline(degree, knots, points, weights);
}
}   // namespace

VxGeNurbCurve3d::VxGeNurbCurve3d(const VxGeCurve3d& curve, double tol)
{
  VxGeInterval interval;
  if (!curve.getInterval(interval) || !interval.isBounded())
    return;
  const double from = interval.lowerBound();
  const double to = interval.upperBound();
  m_spline = vxge::guarded<SplinePtr>(nullptr, [&]() -> SplinePtr {
    VxGeLine3d line;
    switch (curve.type())
    {
    case VxGe::kSplineEnt3d: *this = static_cast<const VxGeNurbCurve3d&>(curve); return m_spline;
    case VxGe::kCircArc3d:
    case VxGe::kEllipArc3d: return fromArc(static_cast<const VxGeArcEnt3d&>(curve));
    case VxGe::kCompositeCurve3d: return fromChain(static_cast<const VxGeCompositeCurve3d&>(curve), tol);
    case VxGe::kHelix: {
      const auto& helix = static_cast<const VxGeHelix&>(curve);
      const double radius = std::max(helix.radiusAt(from), helix.radiusAt(to));
      if (helix.m_angle > 0.0 && radius > 0.0)
        return fromHelix(helix, radius, std::fabs(helix.m_radiusGrowth / helix.m_angle), tol);
      break;
    }
    default: break;
    }
    // All other curves are straight, or a single point.
    return straight(curve.evalPoint(from), curve.evalPoint(to), from, to);
  });
}
