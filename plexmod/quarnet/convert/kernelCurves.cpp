/*
 * Computes fillets and closed spline fits, and converts kernel splines to geometry library curves.
 * A fillet is first tried in the geometry library, and the kernel is used only if that finds no
 * arc and the caller allows it. Both spline functions read the kernel's definition through
 * SplineData and build a new curve from it.
 */
#include "kernelCurves.h"

#include "kelSurf.h"
#include "kernel/kelOwner.h"
#include "kernel/kernelRuntime.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

BODY* wireOf(const VxGeCurve3d& curve)
{
  return VxModeler::Create::wireFromVxGeCurve(curve, false, true, true, true);
}

VxGeCurve3d* asSpline(const VxGeCircArc3d& arc)
{
  return new VxGeNurbCurve3d(arc, VxGeContext::gTol.equalPoint());
}

struct SplineData
{
  int degree = 0;
  bool rational = false, periodic = false;
  VxArray<VxGePoint3d> points;
  VxGeKnotVector knots;
  VxArray<double> weights;

  bool readFrom(const ENTITY* spline)
  {
    return VxModeler::CurveUtils::getSplineDefnData(spline, degree, rational, periodic, points, knots, weights);
  }
};

// Scales the knots so that their range is the sum of the square roots of the distances between consecutive points.
// False if that sum or the present range is zero.
bool spaceBySqrtChord(VxGeKnotVector& knots, const VxArray<VxGePoint3d>& points)
{
  double total = 0;
  // Points 4 and then 9 apart give 2 + 3 = 5, so knots 0, 0.5, 1 become 0, 2.5, 5.
  for (int i = 1; i < points.length(); ++i)
    total += std::sqrt(points[i - 1].distanceTo(points[i]));
  const double start = knots.startParam(), range = std::abs(knots.endParam() - start);
  if (total == 0 || range == 0)
    return false;
  // The start stays fixed and only distances from it are scaled, so repeated knots remain equal
  // and the order is kept.
  for (int i = 1; i < knots.length(); ++i)
    knots[i] = start + (knots[i] - start) * total / range;
  return true;
}

}   // namespace

int filletTwoCurves(const VxGeCurve3d* curve1, double pick1, const VxGeCurve3d* curve2, double pick2,
                    const VxGeVector3d& normal, double radius, VxGeCurve3d*& fillet, double& param1, double& param2,
                    bool& splineFallback)
{
  fillet = nullptr;
  param1 = pick1;
  param2 = pick2;
  if (!curve1 || !curve2)
    return splineFallback ? 3 : 0;

  VxGeCircArc3d arc;
  bool found = false;
  arc.set(*curve1, *curve2, radius, param1, param2, found);
  if (found)
  {
    fillet = asSpline(arc);
    splineFallback = false;
    return 1;
  }
  if (!splineFallback)
    return 0;

  // From here on the flag is a result: it stays false unless the kernel makes the fillet.
  splineFallback = false;
  if (!kernelReady())
    return 0;
  const KelOwner<ENTITY> wire1(wireOf(*curve1)), wire2(wireOf(*curve2));
  VxGeCircArc3d* made = nullptr;
  // The kernel gets the original picks, not param1 and param2, which the attempt above was also
  // given to change.
  splineFallback =
    wire1 && wire2 &&
    VxModeler::CurveUtils::filletSplines(static_cast<BODY*>(wire1.get()), pick1, static_cast<BODY*>(wire2.get()), pick2,
                                         normal, radius, made, param1, param2);
  // The kernel's arc is only an intermediate: it is converted to a spline and deleted on return.
  const std::unique_ptr<VxGeCircArc3d> owned(made);
  if (made)
    fillet = asSpline(*made);
  return splineFallback;
}

ErrorStatus fitPeriodicSpline(const VxArray<VxGePoint3d>& points, int degree, double fitTolerance,
                              VxGe::KnotParameterization knotParam, VxGeNurbCurve3d*& curve)
{
  constexpr ErrorStatus kFailed = Velt::KernelFailure;
  curve = nullptr;
  if (points.length() < 3)
    return Velt::InvalidInput;
  if (!kernelReady())
    return kFailed;
  BODY* body = nullptr;
  if (!VxModeler::CurveUtils::splineFitPeriodic(points, degree, fitTolerance, knotParam, body, true, true, true))
    return kFailed;
  const KelOwner<ENTITY> owned(body);
  SplineData data;
  // Only square root spacing needs the knots rescaled; with other parameterizations they are used
  // as the kernel returns them.
  if (!data.readFrom(body) || (knotParam == VxGe::kSqrtChord && !spaceBySqrtChord(data.knots, points)))
    return kFailed;
  // Held by a smart pointer until both checks have passed, so `curve` is still null on each
  // failure.
  auto made = std::make_unique<VxGeNurbCurve3d>(degree, data.knots, data.points, true);
  if (!made->isValid() || !made->makePeriodic())
    return kFailed;
  made->buildFitData(knotParam);
  curve = made.release();
  return Velt::Ok;
}

VxGeNurbCurve3d* nurbCurveFromKelSpline(const ENTITY* spline)
{
  SplineData data;
  if (!spline || !data.readFrom(spline))
    return nullptr;
  // A single weight of zero or less drops all weights: 1, 0.5, 1 gives a rational curve, but 1, 0,
  // 1 gives one built from degree, knots and points alone.
  const bool weighted =
    data.rational && std::all_of(data.weights.begin(), data.weights.end(), [](double w) { return w > 0; });
  return weighted ? new VxGeNurbCurve3d(data.degree, data.knots, data.points, data.weights, data.periodic)
                  : new VxGeNurbCurve3d(data.degree, data.knots, data.points, data.periodic);
}
