// nurb.h
//
// What stands behind a spline curve: the engine's curve, never changed after it was made, so copies share it and
// several threads may read it. Whoever edits a spline edits a copy of the engine's curve and puts a new one behind it.
#pragma once

#include <Geom_BSplineCurve.hxx>
#include <Standard_Failure.hxx>

#include "geCurve.h"

struct VxGeNurbCurve3d::Spline
{
  explicit Spline(const Handle(Geom_BSplineCurve) & engineCurve);

  // The parameter inside the interval: beyond the end of a closed curve its start follows, any other curve stops.
  double bringInside(double t) const
  {
    if (!(t > first))   // also for what is no number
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

// Runs what works with the engine, whose failures must not leave the library: they give the fallback.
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

// Null for unusable data. The number of knots tells the form; see VxGeNurbCurve3d.
SplinePtr makeSpline(int degree, const VxGeKnotVector& knots, const VxGePoint3dArray& points,
                     const VxArray<double>& weights);

// The diagonal of the control points' box: how large the curve is, as far as tolerances care.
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
