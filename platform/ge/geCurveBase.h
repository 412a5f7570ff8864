// geCurveBase.h
//
// The base class of curves. A curve is a path through space over an interval of its parameter. Lines and rays may be
// unbounded: where the interval has an infinite bound there is no end point.
//
// Derived classes must implement the pure virtual functions. All others have a default implementation that samples the
// spans of the curve; a class that knows a formula overrides it. Curves that are returned by pointer are new and belong
// to the caller.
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
  // False for a curve made from unusable data. It has no points, and all other functions return false or nothing.
  virtual bool isValid() const;

  // ---- parameter and points ----

  virtual bool getInterval(VxGeInterval& interval) const = 0;
  bool hasStartPoint(VxGePoint3d& point) const;   // false where the curve has no end
  bool hasEndPoint(VxGePoint3d& point) const;

  // On a closed curve t may lie up to one period beyond the end. At a joint the derivatives are those of the piece that
  // follows. There may be fewer derivatives than asked for, if the curve has no more.
  VxGePoint3d evalPoint(double t) const;
  VxGePoint3d evalPoint(double t, int count, VxArray<VxGeVector3d>& derivatives) const;
  // Like evalPoint, but without allocations: the caller provides room for `count` derivatives. Returns how many were
  // written.
  virtual int evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const = 0;
  // Returns ascending parameters, including both bounds of the interval, that divide the curve into smooth spans with
  // so little curvature that a few samples describe them. Empty for an unbounded curve.
  virtual void getSpans(VxArray<double>& bounds) const;

  // Exactly `count` points in equal steps of the parameter, the first and last on the ends.
  bool getSamplePoints(int count, VxGePoint3dArray& points) const;

  double length(double from, double to, double tol = VxGeContext::gTol.equalPoint()) const;

  // ---- points on the curve ----

  // Returns the nearest point of the curve. If several are equally near, the one with the smallest parameter.
  VxGePoint3d closestPointTo(const VxGePoint3d& point, double* t = nullptr) const;
  // The parameter of the nearest point. A point within the tolerance of an end gives exactly the parameter of that end,
  // or of the start if both ends are that near.
  double paramOf(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const;
  bool isOn(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const override;
  // The parameter of the point farthest along a direction, the smallest on a tie.
  virtual double paramAtExtreme(const VxGeVector3d& direction) const;
  virtual VxGeBoundBlock3d boundBlock() const;   // the smallest box around the curve

  // ---- shape ----

  bool isClosed(const VxGeTol& tol = VxGeContext::gTol) const;   // the ends meet under this tolerance
  // True if the curve is straight, or lies in a plane. For a straight curve this is any plane through it.
  virtual bool isLinear(VxGeLine3d& line, const VxGeTol& tol = VxGeContext::gTol) const;
  virtual bool isPlanar(VxGePlane& plane, const VxGeTol& tol = VxGeContext::gTol) const;
  // True if both are curves of the same kind that run through the same points in the same direction. How a shape stores
  // its axes does not matter.
  bool isEqualTo(const VxGeCurve3d& curve, const VxGeTol& tol = VxGeContext::gTol) const;

  // ---- changed and derived curves ----

  // Runs the curve backwards over the same interval: what was at t is then at lower + upper - t.
  virtual void reverseParam() = 0;
  // Returns the image under any matrix, also one that flattens or shears. If necessary it is a curve of another kind:
  // an arc may become an ellipse or a segment. Null if nothing is left of the curve.
  virtual VxGeCurve3d* affineImage(const VxGeMatrix3d& matrix) const = 0;
  // Returns the part between two parameters. Its points keep their parameters if this kind of curve allows it. Null for
  // an empty range.
  virtual VxGeCurve3d* subCurve(double from, double to) const = 0;
  // Appends the pieces of a composite curve as new curves. False for any other curve.
  virtual bool explode(VxArray<VxGeCurve3d*>& pieces) const;
  // Returns this curve followed by the next as one composite; composite curves contribute their pieces. Null unless the
  // next one starts where this one ends.
  VxGeCompositeCurve3d* joinWith(const VxGeCurve3d& next, const VxGeTol& tol = VxGeContext::gTol) const;

protected:
  VxGeCurve3d() = default;
  VxGeCurve3d(const VxGeCurve3d&) = default;
  VxGeCurve3d& operator=(const VxGeCurve3d&) = default;

  // Cuts a range to the interval; false when nothing is left of it.
  bool clampRange(double& from, double& to) const;

  // Implement `length`, `closestPointTo` and `paramOf`. Called only for valid curves and usable numbers.
  virtual double lengthBetween(double from, double to, double tol) const;   // from <= to
  virtual double nearestParam(const VxGePoint3d& point) const;
  // Called by isEqualTo once points at equal fractions of both curves agree. False if the curves differ all the same.
  // The other curve is of the same kind.
  virtual bool hasSameShape(const VxGeCurve3d& curve, const VxGeTol& tol) const;
};
