// geCurveBase.h
//
// The base class of curves. A curve is a path through space over an interval of its parameter. Lines and rays may be
// unbounded: where the interval has an infinite bound there is no end point.
//
// A shape must know how to copy and transform itself, its interval, its points (`evaluate`), how to run backwards
// and its image under any matrix. All else has an answer here that works by sampling the spans of the curve; a shape
// that knows a formula overrides it. Curves that are returned by pointer are new and belong to the caller.
#pragma once

#include "geEntity.h"

class VxGeBoundBlock3d;
class VxGeCompositeCurve3d;
class VxGeLine3d;

class VxGeCurve3d : public VxGeEntity3d
{
public:
  ~VxGeCurve3d() override;

  VxGeCurve3d* copy() const override = 0;
  // False for a curve made from unusable data. It has no points, and every question gets false or nothing.
  virtual bool isValid() const;

  // ---- parameter and points ----

  virtual bool getInterval(VxGeInterval& interval) const = 0;
  bool hasStartPoint(VxGePoint3d& point) const;   // false where the curve has no end
  bool hasEndPoint(VxGePoint3d& point) const;

  // A closed curve takes parameters up to one length beyond its end. At a joint the derivatives are those of the
  // piece that follows. There may be fewer derivatives than asked for, where the shape has no more.
  VxGePoint3d evalPoint(double t) const;
  VxGePoint3d evalPoint(double t, int count, VxArray<VxGeVector3d>& derivatives) const;
  // The same for inner loops: the caller provides room for `count` derivatives. Returns how many were written.
  virtual int evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const = 0;
  // Parameters, ascending from bound to bound, between which the curve is smooth and bends little enough that a few
  // samples show its course. Empty for a curve without end.
  virtual void getSpans(VxArray<double>& bounds) const;

  // Exactly `count` points in equal steps of the parameter, the first and last on the ends.
  bool getSamplePoints(int count, VxGePoint3dArray& points) const;

  double length(double from, double to, double tol = VxGeContext::gTol.equalPoint()) const;

  // ---- places on the curve ----

  // The nearest of all points; the smaller parameter when several are equally near.
  VxGePoint3d closestPointTo(const VxGePoint3d& point, double* t = nullptr) const;
  // The parameter of the nearest point. A point within the tolerance of an end gives exactly that end's parameter,
  // the start's where both fit.
  double paramOf(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const;
  bool isOn(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const override;
  // The parameter of the point farthest along a direction, the smallest on a tie.
  virtual double paramAtExtreme(const VxGeVector3d& direction) const;
  virtual VxGeBoundBlock3d boundBlock() const;   // touches the curve on all six sides

  // ---- shape ----

  bool isClosed(const VxGeTol& tol = VxGeContext::gTol) const;   // the ends meet under this tolerance
  // Whether the curve runs straight from its start to its end. A straight curve is planar too: some plane through it.
  virtual bool isLinear(VxGeLine3d& line, const VxGeTol& tol = VxGeContext::gTol) const;
  virtual bool isPlanar(VxGePlane& plane, const VxGeTol& tol = VxGeContext::gTol) const;
  // True if both are curves of the same kind that run through the same points in the same direction. How a shape stores
  // its axes does not matter.
  bool isEqualTo(const VxGeCurve3d& curve, const VxGeTol& tol = VxGeContext::gTol) const;

  // ---- changed and derived curves ----

  // Runs the curve backwards over the same interval: what was at t is then at lower + upper - t.
  virtual void reverseParam() = 0;
  // The image under any matrix, also one that flattens or shears. Where `transformBy` would have succeeded the shape
  // stays; otherwise an arc becomes an ellipse or a segment, say. Null when there is no image.
  virtual VxGeCurve3d* affineImage(const VxGeMatrix3d& matrix) const = 0;
  // The piece between two parameters; its points keep theirs where the shape allows. Null for an empty range.
  virtual VxGeCurve3d* subCurve(double from, double to) const = 0;
  // The pieces as curves of their own. False for a curve that has none: then it is its own single piece.
  virtual bool explode(VxArray<VxGeCurve3d*>& pieces) const;
  // This curve followed by the next as one composite, each keeping its pieces. Null unless the next one starts where
  // this one ends.
  VxGeCompositeCurve3d* joinWith(const VxGeCurve3d& next, const VxGeTol& tol = VxGeContext::gTol) const;

protected:
  VxGeCurve3d() = default;
  VxGeCurve3d(const VxGeCurve3d&) = default;
  VxGeCurve3d& operator=(const VxGeCurve3d&) = default;

  // Cuts a range to the interval; false when nothing is left of it.
  bool clampRange(double& from, double& to) const;

  // The work behind `length`, `closestPointTo` and `paramOf`. Called only for valid curves and with usable numbers.
  virtual double lengthBetween(double from, double to, double tol) const;   // from <= to
  virtual double nearestParam(const VxGePoint3d& point) const;
  // Called by isEqualTo once points at equal fractions of both curves agree. False if the curves differ all the same.
  // The other curve is of the same kind.
  virtual bool hasSameShape(const VxGeCurve3d& curve, const VxGeTol& tol) const;
};
