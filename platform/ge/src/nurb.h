// nurb.h
//
// The engine's curve that a VxGeNurbCurve3d holds. It never changes after it was made, so copies of the spline share it
// and several threads may read it. To edit a spline, change a copy of the engine's curve and replace the old one by it.
#pragma once

#include <Geom_BSplineCurve.hxx>
#include <Standard_Failure.hxx>

#include "geCurve.h"

struct VxGeNurbCurve3d::Spline
{
  explicit Spline(const Handle(Geom_BSplineCurve) & engineCurve);

  // Moves a parameter into the interval. Beyond the end a closed curve continues from its start; all other parameters
  // are clamped.
  double bringInside(double t) const
  {
    if (!(t > first))   // also if t is not a number
      return first;
    if (t > last)
      return closed && t <= last + (last - first) ? t - (last - first) : last;
    return t;
  }

  Handle(Geom_BSplineCurve) curve;
  double first = 0.0;
  double last = 0.0;
  bool closed = false;
};

namespace vxge {
using SplinePtr = std::shared_ptr<const VxGeNurbCurve3d::Spline>;

// Runs code that uses the engine. Returns the fallback if the engine throws, because its exceptions must not leave the
// library.
template<class Result, class Work>
Result guarded(Result fallback, const Work& work)
{
  try
  {
    return work();
  }
  catch (const Standard_Failure&)
  {
    return fallback;
  }
}

// Null if the data are unusable. The number of knots tells whether the curve is periodic; see VxGeNurbCurve3d.
SplinePtr makeSpline(int degree, const VxGeKnotVector& knots, const VxGePoint3dArray& points,
                     const VxArray<double>& weights);

// Returns the size of the curve, for tolerances: the diagonal of the box around its control points.
double sizeOf(const Geom_BSplineCurve& curve);

Handle(Geom_BSplineCurve) copyOf(const Handle(Geom_BSplineCurve) & curve);
// Repeats the outer knots so that the curve starts and ends in its outer control points.
void clampEnds(const Handle(Geom_BSplineCurve) & curve);
// False if the curve cannot become periodic.
bool makePeriodic(const Handle(Geom_BSplineCurve) & curve);

// Interpolates points at rising parameters, with the derivatives at both ends: a cubic spline with its knots at the
// parameters. Null if these data determine no curve.
SplinePtr interpolateCubic(const std::vector<VxGePoint3d>& points, const std::vector<double>& params,
                           const VxGeVector3d& startTangent, const VxGeVector3d& endTangent);
}   // namespace vxge
