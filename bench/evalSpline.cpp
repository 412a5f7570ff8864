// Time to evaluate a point on a spline through VxGeNurbCurve3d, relative to the engine's own call.
#include "limits.h"
#include "timing.h"

#include <algorithm>

#include <Geom_BSplineCurve.hxx>

#include "geCurve.h"
#include "geOcct.h"

namespace {
template<class Evaluate>
double millisecondsFor(const Evaluate& evaluate)
{
  constexpr int kPoints = 2'000'000;
  double sum = 0.0;
  const double spent = milliseconds([&] {
    for (int i = 0; i < kPoints; ++i)
      // Points all over the curve, as object snaps and tessellation request them.
      sum += evaluate((i * 7919LL % kPoints) / double(kPoints));
  });
  if (sum == 0.5)   // the sum must not be optimised away
    std::puts("");
  return spent;
}
}   // namespace

int main()
{
  VxGePoint3dArray points;
  VxArray<double> weights;
  VxGeKnotVector knots;
  constexpr int kPoints = 24;
  for (int i = 0; i < kPoints; ++i)
  {
    points.append(VxGePoint3d(i, i % 3, i % 5));
    weights.append(1.0 + i % 2);
  }
  for (int i = 0; i < kPoints + 4; ++i)
    knots.append(std::clamp((i - 3) / double(kPoints - 3), 0.0, 1.0));

  for (const bool rational : {false, true})
  {
    const VxGeNurbCurve3d ours(3, knots, points, rational ? weights : VxArray<double>());
    double first = 0.0, last = 0.0;
    const Handle(Geom_Curve) bare = toGeom(ours, first, last);
    double best = 1e9, bestBare = 1e9;
    for (int round = 0; round < 5; ++round)   // in turns, so that a busy machine slows both
    {
      best = std::min(best, millisecondsFor([&](double t) { return ours.evalPoint(t).x; }));
      bestBare = std::min(bestBare, millisecondsFor([&](double t) {
                            gp_Pnt point;
                            bare->D0(t, point);
                            return point.X();
                          }));
    }
    expectAtMost(1.5, rational ? "rational spline against the engine's call" : "plain spline against the engine's call",
                 best / bestBare);
  }
  return brokenLimits;
}
