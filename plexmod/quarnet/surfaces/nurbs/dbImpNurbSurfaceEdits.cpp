// Edits of a NURBS surface. The kernel makes a new body for each edit, which replaces the old one only if the edit succeeds.

#include "dbImpNurbSurface.h"

#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "dbOpen.h"
#include "geUtil.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "kernel/kernelRuntime.h"

#include <algorithm>
#include <cmath>

using Velt::ErrorStatus;
using VxModeler::Topo::VxKelSplineFace;
namespace SurfUtils = VxModeler::SurfUtils;
using RestoreAction = VxDbAssocRestoreEntityStateActionBody;

// Sets the body that an edit has made. Fails if the body is null because the kernel could not make it.
ErrorStatus VxDbImpNurbSurface::installEdit(BODY* body)
{
  // What the SurfUtils calls below return is not looked at, so a body that is still null here is
  // how their failure reaches the caller.
  if (!body)
    return Velt::KernelFailure;
  // The old body stays in place until this call, so faces read from it can be used up to here and
  // not after.
  return finishShapeChange(setDoubleSidedBody(KelOwner<BODY>(body)));
}

// Returns the face from which an edit starts. If actions trim the surface, this is the face before the trims, because the actions
// trim the edited face again.
FACE* VxDbImpNurbSurface::editedFace()
{
  const VxDbObjectPointer<RestoreAction> first(isResident() ? RestoreAction::getFromEntityIfFirst(objectId())
                                                            : VxDbObjectId());
  const VxDbObjectPointer<VxDbNurbSurface> before(first ? first->backupEntity() : VxDbObjectId());
  return before ? before->imp()->splineFace() : splineFace();
}

// --- all data at once

ErrorStatus VxDbImpNurbSurface::setNurbsData(int uDegree, int vDegree, bool rational, int uCount, int vCount,
                                             const Points& points, const Numbers& weights, const VxGeKnotVector& uKnots,
                                             const VxGeKnotVector& vKnots)
{
  if (!kernelReady())
    return Velt::KernelFailure;
  FACE* made = nullptr;
  if (const ErrorStatus status = VxModeler::VxApp::createNurbsSurface(uDegree, vDegree, rational, uCount, vCount,
                                                                      points, weights, uKnots, vKnots, made))
    return status;
  KelOwner<FACE> face(made);
  BODY* body = nullptr;
  if (const ErrorStatus status = VxModeler::VxApp::createBodyFromFaces(body, &made, 1, true, true))
    return status;
  if (const ErrorStatus status = installEdit(body))
    return status;
  // A clamped direction has count + degree + 1 knots, a periodic one count + 1. For degree 3 and 7
  // control points that is 11 against 8.
  const bool isPeriodic = uCount == uKnots.length() - 1 || vCount == vKnots.length() - 1;
  return isPeriodic ? markNewPeriodicForm() : Velt::Ok;
}

// --- control points

ErrorStatus VxDbImpNurbSurface::checkControlPointIndex(FACE* entity, int u, int v)
{
  if (!entity)
    return Velt::KernelFailure;
  const VxKelSplineFace face(entity);
  const bool isThere =
    u >= 0 && v >= 0 && u < face.getNumberOfControlPointsInU() && v < face.getNumberOfControlPointsInV();
  return isThere ? Velt::Ok : Velt::InvalidInput;
}

ErrorStatus VxDbImpNurbSurface::setControlPoints(int uCount, int vCount, const Points& points)
{
  FACE* const face = editedFace();
  if (!face)
    return Velt::KernelFailure;
  const VxKelSplineFace spline(face);
  if (uCount != spline.getNumberOfControlPointsInU() || vCount != spline.getNumberOfControlPointsInV() ||
      points.length() != uCount * vCount)
    return Velt::InvalidInput;
  BODY* body = nullptr;
  SurfUtils::nurbsSurfaceSetControlPoints(face, uCount, vCount, points, body, !returnsClamped());
  return installEdit(body);
}

ErrorStatus VxDbImpNurbSurface::setControlPointAt(int u, int v, const VxGePoint3d& point)
{
  FACE* const face = editedFace();
  if (const ErrorStatus status = checkControlPointIndex(face, u, v))
    return status;
  VxGePoint3d before;
  double weight = 0;
  // The kernel sets position and weight in one call, so the present weight is read here and handed
  // back with the new point.
  if (!VxKelSplineFace(face).getControlPoint(u, v, false, before, weight))
    return Velt::KernelFailure;
  // One test covers all three coordinates: a NaN or an infinity in one of them makes the sum NaN
  // or infinite. Finite coordinates whose sum overflows are refused too.
  if (!std::isfinite(point.x + point.y + point.z))
    return Velt::InvalidInput;
  if (point.isEqualTo(before))
    return Velt::Ok;
  BODY* body = nullptr;
  SurfUtils::nurbsSurfaceSetControlPointAndWeight(face, u, v, point, weight, body, !returnsClamped());
  return installEdit(body);
}

ErrorStatus VxDbImpNurbSurface::setWeight(int u, int v, double weight)
{
  constexpr double kSmallest = 1e-7;
  FACE* const face = editedFace();
  if (const ErrorStatus status = checkControlPointIndex(face, u, v))
    return status;
  VxGePoint3d point;
  double before = 0;
  if (!VxKelSplineFace(face).getControlPoint(u, v, false, point, before))
    return Velt::KernelFailure;
  // Compares the change and not the weight itself: going from 1 to 1.00000005 changes it by 5e-8,
  // which counts as done without an edit.
  if (std::abs(weight - before) <= kSmallest)
    return Velt::Ok;
  BODY* body = nullptr;
  SurfUtils::nurbsSurfaceSetControlPointAndWeight(face, u, v, point, weight, body, !returnsClamped());
  return installEdit(body);
}

// --- knots and rows

namespace {

VxGeKnotVector knotsOf(const FACE* face, VxDbImpNurbSurface::Direction direction)
{
  VxModeler::Geom::VxNurbsSurfaceData data;
  // False asks for the surface's own knots. rowsBeside tells a periodic direction by its count + 1
  // knots, which clamped ones would hide.
  VxKelSplineFace(face).getNurbsData(data, false);
  const VxArray<double>& knots = direction == VxDbImpNurbSurface::U ? data.uKnots : data.vKnots;
  return VxGeKnotVector(knots.length(), knots.asArrayPtr());
}

// Returns the parameter at which each row of a periodic direction has most effect: the median of the `degree` knots that
// shape it. For the first row, the last of these is the last knot at the start parameter.
VxArray<double> paramsOfPeriodicRows(const VxGeKnotVector& knots, int degree, int count)
{
  const double period = knots.endParam() - knots.startParam();
  const auto knotAt = [&](int i) {
    // Rounds down for negative i too, so that the index falls within 0 to count - 1. With 5 rows
    // and a period of 5, i = -1 gives knot 4 less 5, and i = 7 gives knot 2 plus 5.
    const int turns = (i < 0 ? i - count + 1 : i) / count;
    return knots[i - turns * count] + turns * period;
  };
  const int first = knots.multiplicityAt(0) - degree;
  VxArray<double> params;
  // Odd degrees take the middle knot twice, even ones the mean of the two middle knots. For degree
  // 3 and knots 0 to 5, first is -2 and the parameters run from -1 to 7, past both ends of the
  // range.
  for (int row = 0; row <= count + degree; ++row)   // the first rows follow again after the last one
    params.append((knotAt(row + first + (degree - 1) / 2) + knotAt(row + first + degree / 2)) / 2);
  return params;
}

}   // namespace

// Finds the two rows whose parameters enclose param, and how far it lies from the lower to the
// higher one. More than count + 1 knots mean a clamped direction.
VxDbImpNurbSurface::RowsBeside VxDbImpNurbSurface::rowsBeside(const VxGeKnotVector& knots, int degree, int count,
                                                              double param)
{
  VxArray<double> params;
  if (knots.length() > count + 1)
    vxgeiGetBlossomAverage(knots, degree, params);
  else
  {
    // With 5 rows of degree 3 and knots 0 to 5, parameter 0 is looked up as 5. Row 6 lies there,
    // which is row 1 again a period later.
    params = paramsOfPeriodicRows(knots, degree, count);
    // The indices of rows at the start continue after the last row.
    if (param <= knots.startParam() + knots.tolerance())
      param = knots.endParam();
  }
  RowsBeside rows;
  vxgeiGetContainingIntervalIndices(params, param, rows.low, rows.high);
  // Equal parameters would divide by zero; then, and when both indices are the same, share keeps
  // its initial value. For 2.25 between rows at 2 and 3 it is 0.25.
  if (rows.high == rows.low + 1 && params[rows.high] > params[rows.low])
    rows.share = std::clamp((param - params[rows.low]) / (params[rows.high] - params[rows.low]), 0.0, 1.0);
  return rows;
}

ErrorStatus VxDbImpNurbSurface::insertKnot(Direction direction, double param)
{
  FACE* const face = editedFace();
  if (!face)
    return Velt::KernelFailure;
  const VxKelSplineFace spline(face);
  if ((direction == U ? spline.degreeU() : spline.degreeV()) < 1)
    return Velt::InvalidInput;
  BODY* body = nullptr;
  direction == U ? SurfUtils::nurbsSurfaceInsertKnotAtU(face, param, 1, body)
                 : SurfUtils::nurbsSurfaceInsertKnotAtV(face, param, 1, body);
  return installEdit(body);
}

ErrorStatus VxDbImpNurbSurface::insertControlPoints(Direction direction, double param, const Points& points,
                                                    const Numbers& weights)
{
  FACE* const face = editedFace();
  if (!face)
    return Velt::KernelFailure;
  const VxKelSplineFace spline(face);
  const bool inU = direction == U;
  const VxGeKnotVector knots = knotsOf(face, direction);
  // Written as a negated test so that NaN, for which both comparisons are false, is refused as
  // well.
  if (!(param >= knots.startParam() && param <= knots.endParam()))
    return Velt::SizeOutOfRange;
  // The row crosses the direction it is inserted in: on a net of 4 by 3, a row at a u parameter
  // has 3 points.
  if (points.length() != (inU ? spline.getNumberOfControlPointsInV() : spline.getNumberOfControlPointsInU()))
    return Velt::InvalidInput;
  const int degree = inU ? spline.degreeU() : spline.degreeV();
  // Clamped end knots already have multiplicity degree + 1, so no row can be inserted at the very
  // ends of a clamped direction.
  if (knots.multiplicityOf(param) >= degree)
    return Velt::KernelFailure;

  // A rational surface needs a weight for each new point. A list of any other length, an empty one
  // included, is replaced by weights of 1 and is not an error.
  Numbers used = weights;
  if (spline.isRational() && weights.length() != points.length())
  {
    used.removeAll();
    for (int i = 0; i < points.length(); ++i)
      used.append(1.0);
  }
  const int count = inU ? spline.getNumberOfControlPointsInU() : spline.getNumberOfControlPointsInV();
  // In a periodic direction this can be count or more, since the rows of the start are counted on
  // after the last one.
  const int index = rowsBeside(knots, degree, count, param).high;
  BODY* body = nullptr;
  inU ? SurfUtils::nurbsSurfaceInsertControlPointsAtU(face, index, param, points, used, body, true)
      : SurfUtils::nurbsSurfaceInsertControlPointsAtV(face, index, param, points, used, body, true);
  return installEdit(body);
}

ErrorStatus VxDbImpNurbSurface::removeControlPoints(Direction direction, int index)
{
  FACE* const face = editedFace();
  if (!face)
    return Velt::KernelFailure;
  BODY* body = nullptr;
  direction == U ? SurfUtils::nurbsSurfaceRemoveControlPointsAtU(face, index, body, true)
                 : SurfUtils::nurbsSurfaceRemoveControlPointsAtV(face, index, body, true);
  return installEdit(body);
}

// --- the whole shape

namespace {

// Returns evenly spaced knots with full multiplicity at both ends.
VxGeKnotVector evenKnots(double start, double end, int degree, int count)
{
  // For 0 to 1, degree 3 and count 6 this gives 10 knots: four times 0, then 1/3 and 2/3, then
  // four times 1. If count equals degree, the fraction is not worked out, so nothing is divided by
  // zero.
  VxGeKnotVector knots;
  for (int i = 0; i < count + degree + 1; ++i)
    knots.append(i <= degree ? start : i < count ? start + (end - start) * (i - degree) / (count - degree) : end);
  return knots;
}

}   // namespace

// If the surface closes smoothly, the kernel makes it periodic. It then has `degree` fewer rows of control points, so these are
// added beforehand.
ErrorStatus VxDbImpNurbSurface::rebuild(int uDegree, int vDegree, int uCount, int vCount, bool restoreFirst)
{
  if (uDegree < 1 || vDegree < 1 || uDegree > uCount || vDegree > vCount)
    return Velt::InvalidInput;
  FACE* const face = restoreFirst ? editedFace() : splineFace();
  if (!face)
    return Velt::KernelFailure;
  const VxKelSplineFace spline(face);
  // Read before the edit, because installEdit may replace the body that this face belongs to,
  // while the answers are needed after it.
  const bool closesInU = spline.closesSmoothlyU(), closesInV = spline.closesSmoothlyV();
  const VxGeKnotVector u = knotsOf(face, U), v = knotsOf(face, V);
  BODY* body = nullptr;
  // If 8 rows of degree 3 are wanted in a closing direction, knots for 11 rows are passed, and the
  // periodic form drops 3 rows again.
  SurfUtils::nurbsSurfaceRebuild(
    face, uDegree, vDegree, evenKnots(u.startParam(), u.endParam(), uDegree, uCount + (closesInU ? uDegree : 0)),
    evenKnots(v.startParam(), v.endParam(), vDegree, vCount + (closesInV ? vDegree : 0)), body);
  const ErrorStatus status = installEdit(body);
  return !status && (closesInU || closesInV) ? markNewPeriodicForm() : status;
}

ErrorStatus VxDbImpNurbSurface::modifyPositionAndTangent(double u, double v, const VxGePoint3d& point,
                                                         const VxGeVector3d* alongU, const VxGeVector3d* alongV)
{
  FACE* const face = editedFace();
  if (!face)
    return Velt::KernelFailure;
  BODY* body = nullptr;
  // This call has a status of its own, which goes back to the caller before the body is looked at.
  const ErrorStatus status = VxModeler::VxApp::nurbsSurfaceEditPoint(face, u, v, point, alongU, alongV, body);
  return status ? status : installEdit(body);
}
