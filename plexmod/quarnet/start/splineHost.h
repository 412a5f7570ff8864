// splineHost.h
//
// Edits the host's splines where that needs the modelling kernel. Each function converts the curve to a wire, edits the
// wire and gives the spline the resulting curve. If the edit fails, the spline keeps its curve.
#pragma once

#include "dbAdaptors.h"

class VxDbSplineHost final : public IVxDbSplineHost
{
public:
  static VxDbSplineHost& instance();

  Velt::ErrorStatus setPeriodicFit(VxDbSpline* spline, const VxArray<VxGePoint3d>& points, int degree,
                                   double fitTolerance, int knotParameterization) override;
  Velt::ErrorStatus rebuild(VxDbSpline* spline, int degree, const VxGeKnotVector& knots) override;
  Velt::ErrorStatus editPoint(VxDbSpline* spline, double param, const VxGePoint3d& point,
                              const VxGeVector3d* tangent) override;
  Velt::ErrorStatus extendByLength(VxDbSpline* spline, double length, int end,
                                   VxModeler::CurveUtils::ExtensionType type, bool flag) override;
  // Extends each end that reaches a boundary, up to the first one it meets. Ok if there is no boundary.
  Velt::ErrorStatus extendToBoundaries(VxDbSpline* spline, const VxArray<VxDbEntity*>& boundaries,
                                       const VxGePlane* plane, VxModeler::CurveUtils::ExtensionType type, bool first,
                                       bool second) override;
};
