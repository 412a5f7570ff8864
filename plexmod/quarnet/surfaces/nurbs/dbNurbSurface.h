// dbNurbSurface.h
//
// A surface of a single spline face, whose degrees, control points, weights and knots can be read and changed.
//
// Indices of control points start from 0 in both directions; arrays run along v first. A direction with one knot more than control
// points is periodic: its last knot is the first one a period later. Older callers do not know periodic surfaces. They get them
// clamped, with more control points and knots than the surface itself has; vxdbSetPeriodicNurbSurfaceVersion sets which form is
// returned. Indices in edits are always those of the surface itself.
//
// Functions fail with KernelFailure if the body is not a single spline face. A trimmed face keeps its trim through every
// edit, and a failed edit changes nothing.
#pragma once

#include "surfaces/dbSurface.h"

class VxDbCurve;
class VxDbImpNurbSurface;
class VxGeKnotVector;

class QUARNET_API VxDbNurbSurface : public VxDbSurface
{
  QUARNET_CLASS_WITH_IMP(VxDbNurbSurface, VxDbSurface, VxDbImpNurbSurface)
  QUARNET_CLASS_ID(0x9602AB48, 0x22FF, 0x4D75, {0x89, 0x90, 0x97, 0xF8, 0xAB, 0xA9, 0x25, 0xA3})
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  using ErrorStatus = Velt::ErrorStatus;
  using Points = VxArray<VxGePoint3d>;
  using Numbers = VxArray<double>;

  // Calls `set`. If that fails, the new surface is empty.
  VxDbNurbSurface(int uDegree, int vDegree, bool rational, int uCount, int vCount, const Points& points,
                  const Numbers& weights, const VxGeKnotVector& uKnots, const VxGeKnotVector& vKnots);

  // --- all data at once. `weights` is empty unless the surface is rational.

  ErrorStatus get(int& uDegree, int& vDegree, bool& rational, int& uCount, int& vCount, Points& points,
                  Numbers& weights, VxGeKnotVector& uKnots, VxGeKnotVector& vKnots) const;
  ErrorStatus set(int uDegree, int vDegree, bool rational, int uCount, int vCount, const Points& points,
                  const Numbers& weights, const VxGeKnotVector& uKnots, const VxGeKnotVector& vKnots);

  // --- control points and weights

  ErrorStatus getControlPoints(int& uCount, int& vCount, Points& points) const;
  ErrorStatus setControlPoints(int uCount, int vCount, const Points& points);
  ErrorStatus getControlPointAt(int u, int v, VxGePoint3d& point) const;
  ErrorStatus setControlPointAt(int u, int v, const VxGePoint3d& point);
  ErrorStatus getNumberOfControlPointsInU(int& count) const;
  ErrorStatus getNumberOfControlPointsInV(int& count) const;
  ErrorStatus getWeight(int u, int v, double& weight) const;
  ErrorStatus setWeight(int u, int v, double weight);

  // --- knots

  ErrorStatus getUKnots(VxGeKnotVector& knots) const;
  ErrorStatus getVKnots(VxGeKnotVector& knots) const;
  ErrorStatus getNumberOfKnotsInU(int& count) const;
  ErrorStatus getNumberOfKnotsInV(int& count) const;
  ErrorStatus getNumberOfSpansInU(int& count) const;
  ErrorStatus getNumberOfSpansInV(int& count) const;

  // --- points of the surface

  ErrorStatus evaluate(double u, double v, VxGePoint3d& point) const;
  ErrorStatus evaluate(double u, double v, VxGePoint3d& point, VxGeVector3d& uDerivative,
                       VxGeVector3d& vDerivative) const;
  ErrorStatus evaluate(double u, double v, VxGePoint3d& point, VxGeVector3d& uDerivative, VxGeVector3d& vDerivative,
                       VxGeVector3d& uuDerivative, VxGeVector3d& uvDerivative, VxGeVector3d& vvDerivative) const;
  // The derivatives come in the order of the function above, up to the second ones.
  ErrorStatus evaluate(double u, double v, int order, VxGePoint3d& point, VxArray<VxGeVector3d>& derivatives) const;
  ErrorStatus getNormal(double u, double v, VxGeVector3d& normal) const;
  ErrorStatus getParameterOfPoint(const VxGePoint3d& point, double& u, double& v) const;
  ErrorStatus isPointOnSurface(const VxGePoint3d& point, bool& isOn) const;
  ErrorStatus getIsolineAtU(double u, VxArray<VxDbCurve*>& curves) const;   // appends new curves, owned by the caller
  ErrorStatus getIsolineAtV(double v, VxArray<VxDbCurve*>& curves) const;

  // --- what kind of surface it is

  ErrorStatus getDegreeInU(int& degree) const;
  ErrorStatus getDegreeInV(int& degree) const;
  ErrorStatus isClosedInU(bool& isClosed) const;
  ErrorStatus isClosedInV(bool& isClosed) const;
  ErrorStatus isPeriodicInU(bool& isPeriodic) const;
  ErrorStatus isPeriodicInV(bool& isPeriodic) const;
  ErrorStatus getPeriodInU(double& period) const;   // 0 when it is not periodic
  ErrorStatus getPeriodInV(double& period) const;
  ErrorStatus isRational(bool& isRational) const;
  using VxDbSurface::isPlanar;
  ErrorStatus isPlanar(bool& isPlanar, VxGePoint3d& point, VxGeVector3d& normal) const;

  // --- edits

  ErrorStatus InsertKnotAtU(double u);   // does not change the shape
  ErrorStatus InsertKnotAtV(double v);
  // Inserts a row of control points at a parameter; the row runs in the other direction. SizeOutOfRange beyond the knots.
  ErrorStatus InsertControlPointsAtU(double u, const Points& points, const Numbers& weights);
  ErrorStatus InsertControlPointsAtV(double v, const Points& points, const Numbers& weights);
  ErrorStatus RemoveControlPointsAtU(int index);
  ErrorStatus RemoveControlPointsAtV(int index);
  // Makes a surface of about the same shape with evenly spaced knots. With restoreFirst it starts from the shape that the
  // surface had before actions trimmed it.
  ErrorStatus rebuild(int uDegree, int vDegree, int uCount, int vCount, bool restoreFirst);
  // Moves the point at these parameters, and sets those derivatives there that are not null.
  ErrorStatus modifyPositionAndTangent(double u, double v, const VxGePoint3d& point, const VxGeVector3d* uDerivative,
                                       const VxGeVector3d* vDerivative);
};

// Sets how callers get periodic surfaces. 0: always clamped; 1: clamped, unless the surface is marked for the newer form;
// 2, the default: always periodic. False for any other number.
QUARNET_API bool vxdbSetPeriodicNurbSurfaceVersion(int version);
