// The public spline.

#include "dbAdaptors.h"
#include "dbImpSpline.h"

VXDB_DEFINE_CLASS_WITH_IMP(VxDbSpline, VxDbImpSpline)

VxDbSpline::VxDbSpline()
{
  makeImp<VxDbImpSpline>(this);
}

// Stores a copy, so the caller's curve may go away afterwards. An invalid curve is not stored, and
// the spline stays as the default constructor left it.
VxDbSpline::VxDbSpline(const VxGeNurbCurve3d& curve) : VxDbSpline()
{
  if (curve.isValid())
    impSpline()->setCurvePtr(curve.copy(), true);
}

// Builds a temporary curve and lets the constructor above copy it. The weights are used only when
// rational is true; the unnamed bool and the two unnamed numbers at the end have no effect.
VxDbSpline::VxDbSpline(int degree, bool rational, bool, bool periodic, const VxGePoint3dArray& controlPoints,
                       const VxGeKnotVector& knots, const VxArray<double>& weights, double, double)
  : VxDbSpline(rational ? VxGeNurbCurve3d(degree, knots, controlPoints, weights, periodic)
                        : VxGeNurbCurve3d(degree, knots, controlPoints, periodic))
{}

// The two default vectors go through the zero-length test in the constructor below, which decides
// whether tangents count.
VxDbSpline::VxDbSpline(const VxGePoint3dArray& fitPoints, int order, double fitTolerance)
  : VxDbSpline(fitPoints, VxGeVector3d(), VxGeVector3d(), order, fitTolerance)
{}

VxDbSpline::VxDbSpline(const VxGePoint3dArray& fitPoints, const VxGeVector3d& startTangent,
                       const VxGeVector3d& endTangent, int order, double fitTolerance)
  : VxDbSpline()
{
  VxGeFitData fit;
  fit.points = fitPoints;
  fit.fitTol = fitTolerance;
  fit.startTangent = startTangent;
  fit.endTangent = endTangent;
  // One tangent of non-zero length is enough to switch tangents on, and the other is then passed
  // along even if it is zero.
  fit.hasTangents = !startTangent.isZeroLength() || !endTangent.isZeroLength();
  // The order is one more than the degree, so order 4 asks for a cubic. A constructor cannot
  // return the status; isValid() shows afterwards whether there is a curve.
  setFitData(fit, order - 1);
}

VxDbImpSpline* VxDbSpline::impSpline() const
{
  return static_cast<VxDbImpSpline*>(imp());
}

// Tests only that a curve is present, not whether that curve is itself valid.
bool VxDbSpline::isValid() const
{
  return impSpline()->curve();
}

int VxDbSpline::type() const
{
  return impSpline()->type();
}

Velt::ErrorStatus VxDbSpline::setType(int type)
{
  return impSpline()->setType(type);
}

// Returns 0 when there is no curve, so 0 must not be taken for the degree of a real one.
int VxDbSpline::degree() const
{
  const VxGeNurbCurve3d* curve = impSpline()->curve();
  return curve ? curve->degree() : 0;
}

bool VxDbSpline::isRational() const
{
  const VxGeNurbCurve3d* curve = impSpline()->curve();
  return curve && curve->isRational();
}

// --- control points

int VxDbSpline::numControlPoints() const
{
  const VxGeNurbCurve3d* curve = impSpline()->curve();
  return curve ? curve->numControlPoints() : 0;
}

Velt::ErrorStatus VxDbSpline::getControlPointAt(int index, VxGePoint3d& point) const
{
  // Without a curve the count is 0 and every index is refused, which is why the curve can be used
  // below without a null test.
  if (index < 0 || index >= numControlPoints())
    return Velt::OutOfRange;
  point = impSpline()->curve()->controlPointAt(index);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbSpline::setControlPointAt(int index, const VxGePoint3d& point)
{
  return impSpline()->setControlPointAt(index, point);
}

// --- fit points

int VxDbSpline::numFitPoints() const
{
  // Fetches the complete fit data just to count the points, and getFitPointAt does so again for
  // each point. To read many points, call getFitData once.
  VxGeFitData fit;
  return getFitData(fit) ? fit.points.length() : 0;
}

Velt::ErrorStatus VxDbSpline::getFitPointAt(int index, VxGePoint3d& point) const
{
  VxGeFitData fit;
  // The fit data must be fetched first, because the range test reads the length of the list that
  // the call fills.
  if (!getFitData(fit) || index < 0 || index >= fit.points.length())
    return Velt::OutOfRange;
  point = fit.points[index];
  return Velt::Ok;
}

// Replaces one point in a local copy of the fit data and hands all of it back with the present
// degree. Tolerance and tangents go back as they were read. A spline without fit data gives
// OutOfRange for every index.
Velt::ErrorStatus VxDbSpline::setFitPointAt(int index, const VxGePoint3d& point)
{
  VxGeFitData fit;
  if (!getFitData(fit) || index < 0 || index >= fit.points.length())
    return Velt::OutOfRange;
  fit.points[index] = point;
  return setFitData(fit, degree());
}

// False both for a spline without a curve and for a curve that reports no fit data.
bool VxDbSpline::getFitData(VxGeFitData& data) const
{
  const VxGeNurbCurve3d* curve = impSpline()->curve();
  return curve && curve->getFitData(data);
}

Velt::ErrorStatus VxDbSpline::setFitData(const VxGeFitData& data, int degree)
{
  return impSpline()->setFitData(data, degree);
}

Velt::ErrorStatus VxDbSpline::makePeriodic()
{
  return impSpline()->makePeriodic();
}

Velt::ErrorStatus VxDbSpline::makeNonPeriodic()
{
  return impSpline()->makeNonPeriodic();
}

// --- edits through the kernel

namespace {
// Begins the change here, because the service replaces the curve without asking for write access.
template<class Edit>
Velt::ErrorStatus editByService(VxDbSpline* spline, const Edit& edit)
{
  // The host is looked up before the change begins, so a spline is left untouched when no host is
  // available.
  IVxDbSplineHost* host = VxDbSplineServices::host();
  if (!host)
    return Velt::NotApplicable;
  // Must come before the edit, while the spline still has its old curve.
  spline->impSpline()->beginChange();
  return edit(*host);
}
}   // namespace

Velt::ErrorStatus VxDbSpline::setPeriodicFit(const VxGePoint3dArray& points, int degree, double fitTolerance,
                                             int knotParameterization)
{
  // The lambda captures the arguments by reference. That holds because editByService runs it
  // before returning and does not keep it; the other edits below rely on the same thing.
  return editByService(this, [&](IVxDbSplineHost& host) {
    return host.setPeriodicFit(this, points, degree, fitTolerance, knotParameterization);
  });
}

Velt::ErrorStatus VxDbSpline::rebuild(int degree, const VxGeKnotVector& knots)
{
  return editByService(this, [&](IVxDbSplineHost& host) { return host.rebuild(this, degree, knots); });
}

Velt::ErrorStatus VxDbSpline::editPoint(double param, const VxGePoint3d& point, const VxGeVector3d* tangent)
{
  return editByService(this, [&](IVxDbSplineHost& host) { return host.editPoint(this, param, point, tangent); });
}

Velt::ErrorStatus VxDbSpline::extendByLength(double length, int end, VxModeler::CurveUtils::ExtensionType type,
                                             bool flag)
{
  return editByService(this, [&](IVxDbSplineHost& host) { return host.extendByLength(this, length, end, type, flag); });
}

Velt::ErrorStatus VxDbSpline::extendToBoundaries(const VxArray<VxDbEntity*>& boundaries, const VxGePlane* plane,
                                                 VxModeler::CurveUtils::ExtensionType type, bool first, bool second)
{
  return editByService(
    this, [&](IVxDbSplineHost& host) { return host.extendToBoundaries(this, boundaries, plane, type, first, second); });
}
