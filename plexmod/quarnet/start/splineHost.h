// splineHost.h
//
// The edits of splines that need the modelling kernel, for the host's own spline entity. Each turns the curve into a
// wire, has that edited and gives the spline the new curve; a spline whose edit fails keeps what it has.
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
  // Up to the first boundary on the way of either end. Ok without any boundary.
  Velt::ErrorStatus extendToBoundaries(VxDbSpline* spline, const VxArray<VxDbEntity*>& boundaries,
                                       const VxGePlane* plane, VxModeler::CurveUtils::ExtensionType type, bool first,
                                       bool second) override;
};
