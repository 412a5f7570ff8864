// geCurve.h
//
// The curves that are not straight: circular and elliptical arcs, helices, chains of curves and splines.
#pragma once

#include <memory>
#include <vector>

#include "geCurveBase.h"
#include "vxArray.h"

// Base class of circular and elliptical arcs: C(t) = centre + a cos(t) major + b sin(t) minor, from the start angle
// counter-clockwise about the normal to the end angle, at most one turn. The end angle is read modulo full turns; equal
// angles mean the whole turn. `transformBy` accepts only matrices that keep circles circular.
class VxGeArcEnt3d : public VxGeCurve3d
{
public:
  ~VxGeArcEnt3d() override;

  VxGePoint3d center() const { return m_centre; }
  VxGeVector3d normal() const { return m_major.crossProduct(m_minor); }
  double startAng() const { return m_start + m_phase; }
  double endAng() const { return m_end + m_phase; }
  void setAngles(double start, double end);

  bool isValid() const override;
  bool getInterval(VxGeInterval& interval) const override;
  int evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const override;
  void getSpans(VxArray<double>& bounds) const override;
  double paramAtExtreme(const VxGeVector3d& direction) const override;
  bool isLinear(VxGeLine3d& line, const VxGeTol& tol = VxGeContext::gTol) const override;
  bool isPlanar(VxGePlane& plane, const VxGeTol& tol = VxGeContext::gTol) const override;
  bool transformBy(const VxGeMatrix3d& matrix) override;
  VxGeCurve3d* affineImage(const VxGeMatrix3d& matrix) const override;
  VxGeCurve3d* subCurve(double from, double to) const override;

protected:
  VxGeArcEnt3d() = default;
  VxGeArcEnt3d(const VxGeArcEnt3d&) = default;
  VxGeArcEnt3d& operator=(const VxGeArcEnt3d&) = default;

  friend struct VxGeCurveNumbers;   // packs the members below

  // Moves t by full turns into the interval. False if the arc does not cover this angle.
  bool bringInside(double& t) const;

  VxGePoint3d m_centre;
  VxGeVector3d m_major{1, 0, 0};   // unit
  VxGeVector3d m_minor{0, 1, 0};   // unit, perpendicular to the major axis
  double m_majorRadius = 1.0;
  double m_minorRadius = 1.0;
  double m_start = 0.0;
  double m_end = 6.283185307179586;
  double m_phase = 0.0;   // added to a parameter to get its angle; 0 unless an ellipse was reversed
};

class VxGeCircArc3d : public VxGeArcEnt3d
{
public:
  VxGeCircArc3d() = default;   // the unit circle
  // The angles count from `normal.perpVector()`, as those of an arc in a drawing do.
  VxGeCircArc3d(const VxGePoint3d& centre, const VxGeVector3d& normal, double radius);
  VxGeCircArc3d(const VxGePoint3d& centre, const VxGeVector3d& normal, const VxGeVector3d& refVec, double radius,
                double startAng, double endAng);
  ~VxGeCircArc3d() override;

  // Makes the arc from p through q to r. If the points lie on a line, it returns false and the arc is invalid.
  bool set(const VxGePoint3d& p, const VxGePoint3d& q, const VxGePoint3d& r);
  // Makes the fillet between two coplanar lines or arcs. t1 and t2 are the parameters at which the curves were picked.
  // The fillet nearest to the picks is chosen, and t1 and t2 become the parameters at which it touches the curves. It
  // may touch a line beyond its end, which the caller then extends, but not an arc.
  void set(const VxGeCurve3d& curve1, const VxGeCurve3d& curve2, double radius, double& t1, double& t2, bool& ok);

  double radius() const { return m_majorRadius; }
  VxGeVector3d refVec() const { return m_major; }

  VxGeCircArc3d* copy() const override;
  VxGe::EntityId type() const override { return VxGe::kCircArc3d; }
  void reverseParam() override;

protected:
  double lengthBetween(double from, double to, double tol) const override;
  double nearestParam(const VxGePoint3d& point) const override;
  bool hasSameShape(const VxGeCurve3d& curve, const VxGeTol& tol) const override;
};

// An elliptical arc. Its parameter is the eccentric angle, shifted by a constant if the ellipse was reversed. The angle
// counts from the "major" axis, which need not be the longer one.
class VxGeEllipArc3d : public VxGeArcEnt3d
{
public:
  VxGeEllipArc3d() = default;
  VxGeEllipArc3d(const VxGePoint3d& centre, const VxGeVector3d& majorAxis, const VxGeVector3d& minorAxis,
                 double majorRadius, double minorRadius, double startAng = 0.0, double endAng = 6.283185307179586);
  ~VxGeEllipArc3d() override;

  VxGeVector3d majorAxis() const { return m_major; }
  VxGeVector3d minorAxis() const { return m_minor; }
  double majorRadius() const { return m_majorRadius; }
  double minorRadius() const { return m_minorRadius; }

  VxGeEllipArc3d* copy() const override;
  VxGe::EntityId type() const override { return VxGe::kEllipArc3d; }
  void reverseParam() override;
};

// A helix, or a spiral when it has no height: for t from 0 to 1, with the angle w = 2 pi turns t,
//   C(t) = axis point + t height axis + r(t) (cos(w) x + sin(w) y),
// where r grows evenly from the base to the top radius. Every one of height, turns and radii may be 0.
class VxGeHelix : public VxGeCurve3d
{
public:
  VxGeHelix() = default;   // empty and invalid
  ~VxGeHelix() override;

  // The x direction of the formula points from the axis point to the start point, and their distance is the base
  // radius. If they coincide, x is `axis.perpVector()`. The sense of rotation is that seen with the axis pointing to
  // the viewer.
  bool set(const VxGePoint3d& axisPoint, const VxGeVector3d& axis, const VxGePoint3d& startPoint, double topRadius,
           double height, double turns, bool counterClockwise);
  // Restricts the helix to a part, whose points keep their parameters.
  bool setInterval(const VxGeInterval& interval);
  double turns() const;   // within the interval

  VxGeHelix* copy() const override;
  VxGe::EntityId type() const override { return VxGe::kHelix; }
  bool isValid() const override { return m_valid; }
  bool getInterval(VxGeInterval& interval) const override;
  int evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const override;
  void getSpans(VxArray<double>& bounds) const override;
  bool isLinear(VxGeLine3d& line, const VxGeTol& tol = VxGeContext::gTol) const override;
  bool isPlanar(VxGePlane& plane, const VxGeTol& tol = VxGeContext::gTol) const override;
  bool transformBy(const VxGeMatrix3d& matrix) override;
  void reverseParam() override;
  VxGeCurve3d* affineImage(const VxGeMatrix3d& matrix) const override;   // a spline if the image is no helix
  VxGeCurve3d* subCurve(double from, double to) const override;

protected:
  double lengthBetween(double from, double to, double tol) const override;

private:
  friend class VxGeNurbCurve3d;   // approximates it
  friend struct VxGeCurveNumbers;

  double radiusAt(double t) const { return m_radius + t * m_radiusGrowth; }

  VxGePoint3d m_origin;
  VxGeVector3d m_rise;   // the whole height along the axis
  VxGeVector3d m_x{1, 0, 0};
  VxGeVector3d m_y{0, 1, 0};
  double m_radius = 0.0;   // at t = 0
  double m_radiusGrowth = 0.0;
  double m_angle = 0.0;   // the total angle, never negative: the direction of m_y gives the sense of rotation
  double m_lower = 0.0;
  double m_upper = 1.0;
  bool m_valid = false;
};

// A chain of curves, each of which starts where the one before ended. Every piece takes a share of the parameter range
// that equals its length. Scaling the chain does not change its parameters. It may be empty.
class VxGeCompositeCurve3d : public VxGeCurve3d
{
public:
  VxGeCompositeCurve3d();
  // The chain takes ownership of the pieces whose flag is 1, and copies all others.
  VxGeCompositeCurve3d(const VxArray<VxGeCurve3d*>& curves, const VxArray<int>& flags);
  explicit VxGeCompositeCurve3d(const VxGePoint3dArray& points);   // segments from point to point
  ~VxGeCompositeCurve3d() override;

  int count() const { return static_cast<int>(m_pieces.size()); }
  const VxGeCurve3d* at(int i) const;   // null for a wrong index; lives until the chain changes
  double localToGlobal(int i, double t) const;
  double globalToLocal(double t, int& i) const;   // at a joint, i is the piece that follows

  VxGeCompositeCurve3d* copy() const override;
  VxGe::EntityId type() const override { return VxGe::kCompositeCurve3d; }
  bool isValid() const override { return !m_pieces.empty(); }
  bool getInterval(VxGeInterval& interval) const override;
  int evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const override;
  void getSpans(VxArray<double>& bounds) const override;
  double paramAtExtreme(const VxGeVector3d& direction) const override;
  VxGeBoundBlock3d boundBlock() const override;
  bool isLinear(VxGeLine3d& line, const VxGeTol& tol = VxGeContext::gTol) const override;
  bool isPlanar(VxGePlane& plane, const VxGeTol& tol = VxGeContext::gTol) const override;
  bool transformBy(const VxGeMatrix3d& matrix) override;
  void reverseParam() override;
  VxGeCurve3d* affineImage(const VxGeMatrix3d& matrix) const override;
  VxGeCurve3d* subCurve(double from, double to) const override;
  bool explode(VxArray<VxGeCurve3d*>& pieces) const override;

protected:
  double lengthBetween(double from, double to, double tol) const override;
  double nearestParam(const VxGePoint3d& point) const override;
  bool hasSameShape(const VxGeCurve3d& curve, const VxGeTol& tol) const override;

private:
  friend struct VxGeCurveNumbers;
  using Piece = std::shared_ptr<const VxGeCurve3d>;   // never changed, so copies of the chain share it

  void setPieces(std::vector<Piece> pieces);

  std::vector<Piece> m_pieces;
  std::vector<double> m_bounds;   // parameters at the start, the joints and the end
};

namespace VxGe {
// How parameters are spaced over fit points. The numbers are saved in files, so they must not change.
enum KnotParameterization : int {
  kChord = 0,
  kSqrtChord = 1,
  kUniform = 2,
  kCustomParameterization = 15,   // the parameters are given with the points
};
}   // namespace VxGe

// The points that a spline interpolates. A periodic curve lists each point once, but has one parameter more than
// points: the last one belongs to the first point, a period later.
struct VxGeFitData
{
  VxGePoint3dArray points;
  VxArray<double> params;   // used only with kCustomParameterization
  bool hasTangents = false;
  VxGeVector3d startTangent;   // zero if none is given; the length counts only with kCustomParameterization
  VxGeVector3d endTangent;
  double fitTol = 0.0;   // saved but not used: the curve always passes through the points
  VxGe::KnotParameterization knotParam = VxGe::kChord;
  bool periodic = false;
};

// A spline that may remember its fit points. They only describe the curve: adding or dropping them never changes it.
// Moving a control point or changing the periodic form drops them.
class VxGeSplineEnt3d : public VxGeCurve3d
{
public:
  ~VxGeSplineEnt3d() override;
  VxGe::EntityId type() const override { return VxGe::kSplineEnt3d; }

  bool hasFitData() const { return m_fitData != nullptr; }
  bool getFitData(VxGeFitData& data) const;
  // Restores what getFitData returned for this curve, as when reading a file. Neither checks nor fits anything.
  void setFitData(const VxGeFitData& data) { m_fitData = std::make_shared<const VxGeFitData>(data); }
  void purgeFitData() { m_fitData.reset(); }
  // Makes the fit data from the curve's points at its distinct knots, or midway between these for a periodic curve of
  // even degree.
  virtual bool buildFitData(VxGe::KnotParameterization knotParam) = 0;

protected:
  VxGeSplineEnt3d() = default;
  VxGeSplineEnt3d(const VxGeSplineEnt3d&) = default;
  VxGeSplineEnt3d& operator=(const VxGeSplineEnt3d&) = default;

  std::shared_ptr<const VxGeFitData> m_fitData;
};

// A spline curve of degree 1 to 25, rational when its weights differ.
//
// n control points take n + degree + 1 knots, the outer ones repeated degree + 1 times so that the first and last
// control point are the curve's ends. A periodic curve takes n + 1 knots: one period, with the last knot listed once.
// Its control points 0 to `degree` shape the span that follows the first knot.
class VxGeNurbCurve3d : public VxGeSplineEnt3d
{
public:
  VxGeNurbCurve3d();   // invalid
  // The number of knots tells whether the data are those of a periodic curve. `periodic` makes any closed curve
  // periodic. If the outer knots of other curves are not repeated, they are replaced by repeated ones without changing
  // the curve.
  VxGeNurbCurve3d(int degree, const VxGeKnotVector& knots, const VxGePoint3dArray& points, bool periodic = false);
  VxGeNurbCurve3d(int degree, const VxGeKnotVector& knots, const VxGePoint3dArray& points,
                  const VxArray<double>& weights, bool periodic = false);
  // Converts a curve over its whole interval: a helix to within the tolerance, all others exactly.
  explicit VxGeNurbCurve3d(const VxGeCurve3d& curve, double tol = VxGeContext::gTol.equalPoint());
  // Interpolates the points, which the curve keeps as its fit data.
  explicit VxGeNurbCurve3d(const VxGeFitData& fitData, int degree = 3);
  ~VxGeNurbCurve3d() override;

  int degree() const;
  VxGeKnotVector knots() const;
  int numControlPoints() const;
  VxGePoint3d controlPointAt(int i) const;
  bool setControlPointAt(int i, const VxGePoint3d& point);
  bool isRational() const;
  VxArray<double> weights() const;   // empty unless rational

  // makePeriodic and makeNonPeriodic keep the shape and the parameters. Only a closed curve can become periodic.
  bool isPeriodic() const;
  bool makePeriodic();
  bool makeNonPeriodic();

  // Return the parameters at which the derivative jumps (C1), or only those at which its direction does (G1). False if
  // there are none. Repeated knots alone do not count: an exact arc has them and is smooth.
  bool getParamsOfC1Discontinuity(VxArray<double>& params, const VxGeTol& tol = VxGeContext::gTol) const;
  bool getParamsOfG1Discontinuity(VxArray<double>& params, const VxGeTol& tol = VxGeContext::gTol) const;

  bool buildFitData(VxGe::KnotParameterization knotParam) override;

  VxGeNurbCurve3d* copy() const override;
  bool isValid() const override { return m_spline != nullptr; }
  bool getInterval(VxGeInterval& interval) const override;
  int evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const override;
  void getSpans(VxArray<double>& bounds) const override;
  double paramAtExtreme(const VxGeVector3d& direction) const override;
  bool isLinear(VxGeLine3d& line, const VxGeTol& tol = VxGeContext::gTol) const override;
  bool isPlanar(VxGePlane& plane, const VxGeTol& tol = VxGeContext::gTol) const override;
  bool transformBy(const VxGeMatrix3d& matrix) override;
  void reverseParam() override;
  VxGeCurve3d* affineImage(const VxGeMatrix3d& matrix) const override;
  VxGeCurve3d* subCurve(double from, double to) const override;

  // For internal use: the engine's curve that this one holds. It is never changed after it was made.
  struct Spline;
  const Spline* spline() const { return m_spline.get(); }
  explicit VxGeNurbCurve3d(std::shared_ptr<const Spline> spline);

protected:
  double nearestParam(const VxGePoint3d& point) const override;

private:
  std::shared_ptr<const Spline> m_spline;
};

// Converts curves to numbers and back, for objects that save a constant curve among their own data. Fit points are not
// kept.
class VxGeIO
{
public:
  static bool pack(const VxGeCurve3d& curve, VxArray<double>& numbers);
  // Null if the numbers are no packed curve or are damaged.
  static VxGeCurve3d* unpack(const VxArray<double>& numbers);
};
