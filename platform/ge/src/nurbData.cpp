// Makes the engine's curve from the data of a spline, and turns open curves into periodic ones.
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>

#include "geEntities.h"
#include "geOcct.h"
#include "nurb.h"
#include "tolerance.h"

namespace vxge {
namespace {
// Every span depends on degree + 1 control points. On a short periodic curve one control point may count twice among
// these; the engine gives wrong results if more than one does.
int fewestPoles(int degree, bool periodic)
{
  return periodic ? std::max(degree, 2) : degree + 1;
}

bool allFinite(const VxGePoint3dArray& points)
{
  return std::all_of(points.begin(), points.end(), [](const VxGePoint3d& p) {
    return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z);
  });
}

// Groups the knots into distinct values and their multiplicities. Knots closer than the tolerance, or too close for the
// engine, count as equal. False if the knots are unusable.
bool groupKnots(const VxGeKnotVector& knots, std::vector<double>& values, std::vector<int>& counts)
{
  const double range = knots.endParam() - knots.startParam();
  const double largest = std::max(std::fabs(knots.startParam()), std::fabs(knots.endParam()));
  if (!(range > 0.0) || !std::isfinite(range))
    return false;
  const double same = std::max(std::min(knots.tolerance(), 1e-9 * range), 1e-15 * largest);
  for (int i = 0; i < knots.length(); ++i)
  {
    const double knot = knots[i];
    if (!std::isfinite(knot) || (i > 0 && knot < knots[i - 1]))
      return false;
    if (i > 0 && knot - values.back() <= same)
    {
      ++counts.back();
      continue;
    }
    values.push_back(knot);
    counts.push_back(1);
  }
  return values.size() >= 2;
}
}   // namespace

double sizeOf(const Geom_BSplineCurve& curve)
{
  VxGeBoundBlock3d block;
  for (int i = 1; i <= curve.NbPoles(); ++i)
    block.extend(fromGp(curve.Pole(i)));
  VxGePoint3d low, high;
  block.getMinMaxPoints(low, high);
  return low.distanceTo(high);
}

Handle(Geom_BSplineCurve) copyOf(const Handle(Geom_BSplineCurve) & curve)
{
  return Handle(Geom_BSplineCurve)::DownCast(curve->Copy());
}

void clampEnds(const Handle(Geom_BSplineCurve) & curve)
{
  if (curve->Multiplicity(1) != curve->Degree() + 1 || curve->Multiplicity(curve->NbKnots()) != curve->Degree() + 1)
    curve->Segment(curve->FirstParameter(), curve->LastParameter(), 0.0);
}

bool makePeriodic(const Handle(Geom_BSplineCurve) & curve)
{
  if (curve->IsPeriodic())
    return true;
  clampEnds(curve);
  const int last = curve->NbPoles();
  const double size = sizeOf(*curve);
  const VxGePoint3d start = fromGp(curve->Pole(1));
  if (last < 3 || !start.isEqualTo(fromGp(curve->Pole(last)), VxGeTol(shapeTolerance(1e-10, size))) ||
      std::fabs(curve->Weight(1) - curve->Weight(last)) > 1e-12 * curve->Weight(1))
    return false;
  curve->SetPole(last, curve->Pole(1));
  curve->SetPeriodic();
  // The knot at the joint is still repeated, which allows a kink there. Reduce its multiplicity as far as the shape of
  // the curve permits, so that editing a control point later makes no kink.
  for (int multiplicity = curve->Multiplicity(1) - 1; multiplicity >= 1; --multiplicity)
    if (curve->NbPoles() <= fewestPoles(curve->Degree(), true) ||
        !curve->RemoveKnot(1, multiplicity, 1e-13 * (size + largestCoordinate(start))))
      break;
  return true;
}

SplinePtr makeSpline(int degree, const VxGeKnotVector& knots, const VxGePoint3dArray& points,
                     const VxArray<double>& weights)
{
  const int n = points.length();
  const bool periodic = knots.length() == n + 1;
  std::vector<double> values;
  std::vector<int> counts;
  if (degree < 1 || degree > Geom_BSplineCurve::MaxDegree() || n < fewestPoles(degree, periodic) ||
      !allFinite(points) || (!periodic && knots.length() != n + degree + 1) || !groupKnots(knots, values, counts))
    return nullptr;
  if (!weights.isEmpty() && (weights.length() != n || !std::all_of(weights.begin(), weights.end(), [](double w) {
                               return w > 0.0 && std::isfinite(w);
                             })))
    return nullptr;
  if (periodic)
  {
    if (counts.back() != 1)
      return nullptr;
    counts.back() = counts.front();   // the last knot is the first one a period later, so it is repeated as often
  }
  const int most = periodic ? degree : degree + 1;
  for (size_t i = 0; i < counts.size(); ++i)
    if (counts[i] > (i == 0 || i + 1 == counts.size() ? most : degree))
      return nullptr;

  TColgp_Array1OfPnt poles(1, n);
  TColStd_Array1OfReal poleWeights(1, n);
  for (int i = 0; i < n; ++i)
  {
    poles.SetValue(i + 1, toGp(points[i]));
    poleWeights.SetValue(i + 1, weights.isEmpty() ? 1.0 : weights[i]);
  }
  const TColStd_Array1OfReal knotValues(values.front(), 1, static_cast<int>(values.size()));
  const TColStd_Array1OfInteger multiplicities(counts.front(), 1, static_cast<int>(counts.size()));
  return guarded<SplinePtr>(nullptr, [&]() -> SplinePtr {
    const Handle(Geom_BSplineCurve) curve =
      new Geom_BSplineCurve(poles, poleWeights, knotValues, multiplicities, degree, periodic);
    if (!(curve->FirstParameter() < curve->LastParameter()))   // the whole range lies outside the usable knots
      return nullptr;
    if (!periodic)
      clampEnds(curve);
    return std::make_shared<VxGeNurbCurve3d::Spline>(curve);
  });
}
}   // namespace vxge
