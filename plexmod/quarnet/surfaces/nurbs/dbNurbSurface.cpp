/*
 * Answers the public calls on a NURBS surface and keeps no state of its own. Reading or changing
 * control points, weights and knots goes straight to the implementation object, which makes the
 * edits. Simple properties are instead asked of the kernel face: ask gets it from the
 * implementation, wraps it in a view and stores the answer, or returns KernelFailure if there is
 * no face. Counts of control points and knots follow the clamped or periodic form that callers are
 * to get. The evaluations with separate derivatives are built on the one that fills an array.
 */
#include "dbNurbSurface.h"

#include "dbImpNurbSurface.h"
#include "kelSurf.h"
#include "kelTopo.h"

using Velt::ErrorStatus;
using VxModeler::Topo::VxKelFace;
using VxModeler::Topo::VxKelSplineFace;
using Points = VxDbNurbSurface::Points;
using Numbers = VxDbNurbSurface::Numbers;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbNurbSurface, VxDbImpNurbSurface)

VxDbNurbSurface::VxDbNurbSurface(int uDegree, int vDegree, bool rational, int uCount, int vCount, const Points& points,
                                 const Numbers& weights, const VxGeKnotVector& uKnots, const VxGeKnotVector& vKnots)
  : VxDbNurbSurface()
{
  set(uDegree, vDegree, rational, uCount, vCount, points, weights, uKnots, vKnots);
}

// --- functions that only call the implementation

QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::get(int& uDegree, int& vDegree, bool& rational, int& uCount, int& vCount,
                                                 Points& points, Numbers& weights, VxGeKnotVector& uKnots,
                                                 VxGeKnotVector& vKnots) const,
                getNurbsData(uDegree, vDegree, rational, uCount, vCount, points, weights, uKnots, vKnots))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::set(int uDegree, int vDegree, bool rational, int uCount, int vCount,
                                                 const Points& points, const Numbers& weights,
                                                 const VxGeKnotVector& uKnots, const VxGeKnotVector& vKnots),
                setNurbsData(uDegree, vDegree, rational, uCount, vCount, points, weights, uKnots, vKnots))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::getControlPoints(int& uCount, int& vCount, Points& points) const,
                getControlPoints(uCount, vCount, points, imp()->returnsClamped()))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::setControlPoints(int uCount, int vCount, const Points& points),
                setControlPoints(uCount, vCount, points))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::getControlPointAt(int u, int v, VxGePoint3d& point) const,
                getControlPointAt(u, v, point, imp()->returnsClamped()))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::setControlPointAt(int u, int v, const VxGePoint3d& point),
                setControlPointAt(u, v, point))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::getWeight(int u, int v, double& weight) const, getWeight(u, v, weight))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::setWeight(int u, int v, double weight), setWeight(u, v, weight))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::getUKnots(VxGeKnotVector& knots) const,
                getKnots(VxDbImpNurbSurface::U, knots))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::getVKnots(VxGeKnotVector& knots) const,
                getKnots(VxDbImpNurbSurface::V, knots))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::evaluate(double u, double v, int order, VxGePoint3d& point,
                                                      VxArray<VxGeVector3d>& derivatives) const,
                evaluate(u, v, order, point, derivatives))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::getIsolineAtU(double u, VxArray<VxDbCurve*>& curves) const,
                getIsolines(VxDbImpNurbSurface::U, u, curves))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::getIsolineAtV(double v, VxArray<VxDbCurve*>& curves) const,
                getIsolines(VxDbImpNurbSurface::V, v, curves))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::InsertKnotAtU(double u), insertKnot(VxDbImpNurbSurface::U, u))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::InsertKnotAtV(double v), insertKnot(VxDbImpNurbSurface::V, v))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::InsertControlPointsAtU(double u, const Points& points,
                                                                    const Numbers& weights),
                insertControlPoints(VxDbImpNurbSurface::U, u, points, weights))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::InsertControlPointsAtV(double v, const Points& points,
                                                                    const Numbers& weights),
                insertControlPoints(VxDbImpNurbSurface::V, v, points, weights))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::RemoveControlPointsAtU(int index),
                removeControlPoints(VxDbImpNurbSurface::U, index))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::RemoveControlPointsAtV(int index),
                removeControlPoints(VxDbImpNurbSurface::V, index))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::rebuild(int uDegree, int vDegree, int uCount, int vCount,
                                                     bool restoreFirst),
                rebuild(uDegree, vDegree, uCount, vCount, restoreFirst))
QUARNET_FORWARD(ErrorStatus VxDbNurbSurface::modifyPositionAndTangent(double u, double v, const VxGePoint3d& point,
                                                                      const VxGeVector3d* uDerivative,
                                                                      const VxGeVector3d* vDerivative),
                modifyPositionAndTangent(u, v, point, uDerivative, vDerivative))

// --- properties of the face

namespace {

// Returns what `question` finds out about the surface's face. KernelFailure if the body is not a single spline face. Kernel
// functions are called within lambdas, because the kernel may not be loaded yet when their addresses would be needed.
template<class View, class Answer, class Question>
ErrorStatus ask(const VxDbNurbSurface& surface, Answer& answer, Question question)
{
  // The face is fetched anew for each question, since an edit replaces the body it belongs to. If
  // there is none, answer keeps the value it had.
  FACE* const face = surface.imp()->splineFace();
  if (!face)
    return Velt::KernelFailure;
  answer = question(View(face));
  return Velt::Ok;
}

}   // namespace

// Contains the return, so it has to be the last statement of a function. The lambda captures by
// reference, which lets a question use the arguments of that function. The question is appended to
// the lambda's parameter: degreeU() becomes face.degreeU().
#define ASK(View, answer, question) return ask<View>(*this, answer, [&](const View& face) { return face.question; })

// The count must match the array that getControlPoints returns. A periodic direction of degree 3
// with 7 rows and single knots has 7 in its own form and 10 when clamped.
ErrorStatus VxDbNurbSurface::getNumberOfControlPointsInU(int& count) const
{
  ASK(VxKelSplineFace, count, getNumberOfControlPointsInU(imp()->returnsClamped()));
}
ErrorStatus VxDbNurbSurface::getNumberOfControlPointsInV(int& count) const
{
  ASK(VxKelSplineFace, count, getNumberOfControlPointsInV(imp()->returnsClamped()));
}
// Depends on the form too: the 7 rows above go with 8 knots, and the 10 clamped ones with 10 + 3 +
// 1 = 14.
ErrorStatus VxDbNurbSurface::getNumberOfKnotsInU(int& count) const
{
  ASK(VxKelSplineFace, count, getNumberOfKnotsInU(imp()->returnsClamped()));
}
ErrorStatus VxDbNurbSurface::getNumberOfKnotsInV(int& count) const
{
  ASK(VxKelSplineFace, count, getNumberOfKnotsInV(imp()->returnsClamped()));
}
// Takes no form, because clamping only repeats the end knots, and a repeated knot adds no span.
ErrorStatus VxDbNurbSurface::getNumberOfSpansInU(int& count) const
{
  ASK(VxKelSplineFace, count, getNumberSpansInU());
}
ErrorStatus VxDbNurbSurface::getNumberOfSpansInV(int& count) const
{
  ASK(VxKelSplineFace, count, getNumberSpansInV());
}
ErrorStatus VxDbNurbSurface::getDegreeInU(int& degree) const
{
  ASK(VxKelSplineFace, degree, degreeU());
}
ErrorStatus VxDbNurbSurface::getDegreeInV(int& degree) const
{
  ASK(VxKelSplineFace, degree, degreeV());
}
// Asks the plain face and not the spline view. Closed means that the two ends meet; it does not
// imply the smooth join of a periodic direction, so this can be true where isPeriodicInU is false.
ErrorStatus VxDbNurbSurface::isClosedInU(bool& isClosed) const
{
  ASK(VxKelFace, isClosed, isClosedInU());
}
ErrorStatus VxDbNurbSurface::isClosedInV(bool& isClosed) const
{
  ASK(VxKelFace, isClosed, isClosedInV());
}
// Tells about the surface itself, so it can be true although the caller gets clamped arrays.
ErrorStatus VxDbNurbSurface::isPeriodicInU(bool& isPeriodic) const
{
  ASK(VxKelSplineFace, isPeriodic, isPeriodicU());
}
ErrorStatus VxDbNurbSurface::isPeriodicInV(bool& isPeriodic) const
{
  ASK(VxKelSplineFace, isPeriodic, isPeriodicV());
}
ErrorStatus VxDbNurbSurface::getPeriodInU(double& period) const
{
  ASK(VxKelSplineFace, period, paramPeriodU());
}
ErrorStatus VxDbNurbSurface::getPeriodInV(double& period) const
{
  ASK(VxKelSplineFace, period, paramPeriodV());
}
// The argument hides the method of the same name, but the macro writes the question after face, so
// there it still means the view's method.
ErrorStatus VxDbNurbSurface::isRational(bool& isRational) const
{
  ASK(VxKelSplineFace, isRational, isRational());
}

// The comma of the question stands within parentheses, so the macro takes it as one argument. The
// point and the normal are filled through pointers, and stay as they were if there is no face.
ErrorStatus VxDbNurbSurface::isPlanar(bool& isPlanar, VxGePoint3d& point, VxGeVector3d& normal) const
{
  ASK(VxKelFace, isPlanar, isPlanar(&point, &normal));
}

ErrorStatus VxDbNurbSurface::isPointOnSurface(const VxGePoint3d& point, bool& isOn) const
{
  ASK(VxKelFace, isOn, contains(point));
}

#undef ASK

ErrorStatus VxDbNurbSurface::getNormal(double u, double v, VxGeVector3d& normal) const
{
  // A missing face and a failed evaluation give the same KernelFailure here. The face is tested
  // first, so that no view is made from null.
  FACE* const face = imp()->splineFace();
  return face && VxKelFace(face).evalNormal(u, v, normal) ? Velt::Ok : Velt::KernelFailure;
}

ErrorStatus VxDbNurbSurface::getParameterOfPoint(const VxGePoint3d& point, double& u, double& v) const
{
  // Here the two failures differ: KernelFailure without a face, InvalidInput if the face finds no
  // parameters for the point.
  FACE* const face = imp()->splineFace();
  if (!face)
    return Velt::KernelFailure;
  return VxKelFace(face).paramOf(point, u, v) ? Velt::Ok : Velt::InvalidInput;
}

ErrorStatus VxDbNurbSurface::evaluate(double u, double v, VxGePoint3d& point) const
{
  FACE* const face = imp()->splineFace();
  if (!face)
    return Velt::KernelFailure;
  // The kernel reports failure by a negative number, so 0 counts as success.
  return VxKelFace(face).evaluate(u, v, point) < 0 ? Velt::InvalidInput : Velt::Ok;
}

ErrorStatus VxDbNurbSurface::evaluate(double u, double v, VxGePoint3d& point, VxGeVector3d& uDerivative,
                                      VxGeVector3d& vDerivative) const
{
  VxArray<VxGeVector3d> derivatives;
  // The int and the array select the overload that goes to the implementation, so this does not
  // call itself. Order 1 yields the u derivative and then the v one; both arguments are left alone
  // if it fails.
  if (const ErrorStatus status = evaluate(u, v, 1, point, derivatives))
    return status;
  uDerivative = derivatives[0];
  vDerivative = derivatives[1];
  return Velt::Ok;
}

ErrorStatus VxDbNurbSurface::evaluate(double u, double v, VxGePoint3d& point, VxGeVector3d& uDerivative,
                                      VxGeVector3d& vDerivative, VxGeVector3d& uuDerivative, VxGeVector3d& uvDerivative,
                                      VxGeVector3d& vvDerivative) const
{
  VxArray<VxGeVector3d> derivatives;
  if (const ErrorStatus status = evaluate(u, v, 2, point, derivatives))
    return status;
  // Order 2 yields two first and three second derivatives, hence 5. This list must keep the order
  // in which the array is filled: u, v, uu, uv, vv.
  VxGeVector3d* const wanted[] = {&uDerivative, &vDerivative, &uuDerivative, &uvDerivative, &vvDerivative};
  for (int i = 0; i < 5; ++i)
    *wanted[i] = derivatives[i];
  return Velt::Ok;
}
