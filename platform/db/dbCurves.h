// dbCurves.h
//
// Entities that are one curve. All of them have the same functions for parameters, points and distances, and can be
// cut, extended, offset and projected. The results are new entities that belong to the caller.
//
// Parameters: distance along a line, ray or endless line; angle on arcs, circles and ellipses (about the normal, from
// normal.perpVector(), and from the major axis of an ellipse); the number of the vertex, with a fraction for what lies
// between two, on polylines; the spline's own on splines.
//
// Sides: a positive offset is to the right of the curve's direction when seen against its normal, so circles grow.
#pragma once

#include "dbEntity.h"
#include "gePlane.h"

class VxDbImpCurve;
class VxDbSpline;
class VxGeCurve3d;

class VxDbCurve : public VxDbEntity
{
  VXDB_CLASS(VxDbCurve)
public:
  VxDbImpCurve* impCurve() const;

  // Velt::NotApplicable where the curve has no end.
  Velt::ErrorStatus getStartParam(double& param) const;
  Velt::ErrorStatus getEndParam(double& param) const;
  Velt::ErrorStatus getStartPoint(VxGePoint3d& point) const;
  Velt::ErrorStatus getEndPoint(VxGePoint3d& point) const;

  // Velt::InvalidInput for a parameter or a point that is not on the curve. getParamAtPoint still returns the parameter
  // of the nearest point then.
  Velt::ErrorStatus getPointAtParam(double param, VxGePoint3d& point) const;
  Velt::ErrorStatus getParamAtPoint(const VxGePoint3d& point, double& param) const;
  Velt::ErrorStatus getFirstDeriv(double param, VxGeVector3d& derivative) const;
  Velt::ErrorStatus getFirstDeriv(const VxGePoint3d& point, VxGeVector3d& derivative) const;
  Velt::ErrorStatus getSecondDeriv(double param, VxGeVector3d& derivative) const;
  Velt::ErrorStatus getSecondDeriv(const VxGePoint3d& point, VxGeVector3d& derivative) const;
  // Returns the length along the curve from its start, or from the base point of a ray or endless line.
  Velt::ErrorStatus getDistAtParam(double param, double& distance) const;
  Velt::ErrorStatus getClosestPointTo(const VxGePoint3d& point, VxGePoint3d& closest) const;

  bool isClosed() const;
  bool isPeriodic() const;

  Velt::ErrorStatus getOffsetCurves(double distance, VxDbVoidPtrArray& curves) const;
  // Returns the pieces between the cuts, in the order of the curve. A full circle or ellipse is not cut at its start.
  Velt::ErrorStatus getSplitCurves(const VxArray<double>& params, VxDbVoidPtrArray& curves) const;
  Velt::ErrorStatus getSplitCurves(const VxGePoint3dArray& points, VxDbVoidPtrArray& curves) const;
  // Extends the curve to a parameter beyond one of its ends.
  Velt::ErrorStatus extend(double param);
  virtual Velt::ErrorStatus reverseCurve();

  Velt::ErrorStatus getSpline(VxDbSpline*& spline) const;   // the same shape as a spline
  Velt::ErrorStatus getOrthoProjectedCurve(const VxGePlane& plane, VxDbCurve*& curve) const;
  // Returns the curve as new geometry of the type that dbConvert.h lists.
  Velt::ErrorStatus getGelibCurve(VxGeCurve3d*& curve, const VxGeTol& tol = VxGeContext::gTol) const;

protected:
  VxDbCurve() = default;
  explicit VxDbCurve(VxDbSystemInternals* none) : VxDbEntity(none) {}
};

class VxDbLine : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDbLine)
public:
  VxDbLine();
  VxDbLine(const VxGePoint3d& start, const VxGePoint3d& end);

  VxGePoint3d startPoint() const;
  Velt::ErrorStatus setStartPoint(const VxGePoint3d& point);
  VxGePoint3d endPoint() const;
  Velt::ErrorStatus setEndPoint(const VxGePoint3d& point);
  double thickness() const;
  Velt::ErrorStatus setThickness(double thickness);
  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
};

// Runs counter-clockwise about its normal from the start to the end angle.
class VxDbArc : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDbArc)
public:
  VxDbArc();
  VxDbArc(const VxGePoint3d& center, double radius, double startAngle, double endAngle);
  VxDbArc(const VxGePoint3d& center, const VxGeVector3d& normal, double radius, double startAngle, double endAngle);

  VxGePoint3d center() const;
  Velt::ErrorStatus setCenter(const VxGePoint3d& center);
  double radius() const;
  Velt::ErrorStatus setRadius(double radius);
  double startAngle() const;
  Velt::ErrorStatus setStartAngle(double angle);
  double endAngle() const;
  Velt::ErrorStatus setEndAngle(double angle);
  double thickness() const;
  Velt::ErrorStatus setThickness(double thickness);
  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
};

class VxDbCircle : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDbCircle)
public:
  VxDbCircle();
  VxDbCircle(const VxGePoint3d& center, const VxGeVector3d& normal, double radius);

  VxGePoint3d center() const;
  Velt::ErrorStatus setCenter(const VxGePoint3d& center);
  double radius() const;
  Velt::ErrorStatus setRadius(double radius);
  double thickness() const;
  Velt::ErrorStatus setThickness(double thickness);
  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
};

// A whole ellipse or an arc of one. The angles are eccentric angles, not angles as measured at the centre.
class VxDbEllipse : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDbEllipse)
public:
  VxDbEllipse();
  VxDbEllipse(const VxGePoint3d& center, const VxGeVector3d& unitNormal, const VxGeVector3d& majorAxis,
              double radiusRatio, double startAngle = 0.0, double endAngle = 6.283185307179586);

  // The major axis has the length of the major radius; the ratio is that of the minor radius to it, at most 1.
  Velt::ErrorStatus set(const VxGePoint3d& center, const VxGeVector3d& unitNormal, const VxGeVector3d& majorAxis,
                        double radiusRatio, double startAngle = 0.0, double endAngle = 6.283185307179586);
  VxGePoint3d center() const;
  Velt::ErrorStatus setCenter(const VxGePoint3d& center);
  VxGeVector3d normal() const;
  VxGeVector3d majorAxis() const;
  VxGeVector3d minorAxis() const;
  double majorRadius() const;
  double minorRadius() const;
  double radiusRatio() const;
  double startAngle() const;
  Velt::ErrorStatus setStartAngle(double angle);
  double endAngle() const;
  Velt::ErrorStatus setEndAngle(double angle);
};

// Starts at the base point and has no end.
class VxDbRay : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDbRay)
public:
  VxDbRay();
  VxGePoint3d basePoint() const;
  Velt::ErrorStatus setBasePoint(const VxGePoint3d& point);
  VxGeVector3d unitDir() const;
  Velt::ErrorStatus setUnitDir(const VxGeVector3d& direction);
};

// A construction line, without end on both sides.
class VxDbXline : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDbXline)
public:
  VxDbXline();
  VxGePoint3d basePoint() const;
  Velt::ErrorStatus setBasePoint(const VxGePoint3d& point);
  VxGeVector3d unitDir() const;
  Velt::ErrorStatus setUnitDir(const VxGeVector3d& direction);
};

class VxDbPoint : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbPoint)
public:
  VxDbPoint();
  explicit VxDbPoint(const VxGePoint3d& position);

  VxGePoint3d position() const;
  Velt::ErrorStatus setPosition(const VxGePoint3d& position);
  double thickness() const;
  Velt::ErrorStatus setThickness(double thickness);
  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
  double ecsRotation() const;   // of the x axis of the point's symbol
  Velt::ErrorStatus setEcsRotation(double angle);
};
