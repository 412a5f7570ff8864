// dbSpline.h
//
// A spline curve as an entity. It is defined by its control points; one of type 0 also has fit points, which lie on
// the curve and can be moved instead. Other entities derive from it and compute its curve from data of their own.
//
// The five edits at the end of VxDbSpline need the modelling kernel. They return Velt::NotApplicable until a service
// for them is registered (dbAdaptors.h).
#pragma once

#include "dbCurves.h"
#include "geCurve.h"

class VxDbImpSpline;
namespace VxModeler {
namespace CurveUtils {
enum class ExtensionType;
}
}   // namespace VxModeler

class VxDbSpline : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDbSpline)
public:
  enum Type : int { kFitPoints = 0, kControlPoints = 1 };

  VxDbSpline();   // without a curve
  explicit VxDbSpline(const VxGeNurbCurve3d& curve);
  // The weights are used only for a rational spline. `closed` and the tolerances have no effect.
  VxDbSpline(int degree, bool rational, bool closed, bool periodic, const VxGePoint3dArray& controlPoints,
             const VxGeKnotVector& knots, const VxArray<double>& weights, double controlPointTol = 0.0,
             double knotTol = VxGeKnotVector::globalKnotTolerance);
  // Through the points.
  explicit VxDbSpline(const VxGePoint3dArray& fitPoints, int order = 4, double fitTolerance = 0.0);
  VxDbSpline(const VxGePoint3dArray& fitPoints, const VxGeVector3d& startTangent, const VxGeVector3d& endTangent,
             int order = 4, double fitTolerance = 0.0);

  VxDbImpSpline* impSpline() const;

  bool isValid() const;   // has a curve
  int type() const;
  Velt::ErrorStatus setType(int type);   // the curve stays as it is
  int degree() const;
  bool isRational() const;

  int numControlPoints() const;
  Velt::ErrorStatus getControlPointAt(int index, VxGePoint3d& point) const;
  Velt::ErrorStatus setControlPointAt(int index, const VxGePoint3d& point);   // removes the fit points

  int numFitPoints() const;
  Velt::ErrorStatus getFitPointAt(int index, VxGePoint3d& point) const;
  Velt::ErrorStatus setFitPointAt(int index, const VxGePoint3d& point);
  bool getFitData(VxGeFitData& data) const;   // false without fit points
  Velt::ErrorStatus setFitData(const VxGeFitData& data, int degree = 3);

  Velt::ErrorStatus makePeriodic();   // closed splines only
  Velt::ErrorStatus makeNonPeriodic();

  // --- through the modelling kernel

  Velt::ErrorStatus setPeriodicFit(const VxGePoint3dArray& points, int degree, double fitTolerance,
                                   int knotParameterization);
  Velt::ErrorStatus rebuild(int degree, const VxGeKnotVector& knots);
  Velt::ErrorStatus editPoint(double param, const VxGePoint3d& point, const VxGeVector3d* tangent);
  Velt::ErrorStatus extendByLength(double length, int end, VxModeler::CurveUtils::ExtensionType type, bool flag);
  Velt::ErrorStatus extendToBoundaries(const VxArray<VxDbEntity*>& boundaries, const VxGePlane* plane,
                                       VxModeler::CurveUtils::ExtensionType type, bool first, bool second);

protected:
  explicit VxDbSpline(VxDbSystemInternals* none) : VxDbCurve(none) {}
};
