// geBase.h
//
// The value types of geometry: points, vectors, tolerances, parameter intervals and knot vectors. Points and vectors
// are plain records of doubles without virtual functions, so they can be copied and saved as raw memory.
//
// Operations named by a verb (`normalize`, `transformBy`, `mirror`) change the object and return it; those named by
// their result (`normal`, `orthoProject`, `project`) leave it alone. Vectors are compared relative to their lengths,
// points by their distance. A zero vector is neither parallel nor perpendicular to anything.
#pragma once

#include <cmath>
#include <vector>

#include "vxArray.h"

class VxGeMatrix3d;
class VxGePlane;
class VxGeVector3d;

// The largest distance between two points, and between the directions of two vectors, at which they still count as
// equal. The default values do not depend on the global tolerance.
class VxGeTol
{
public:
  constexpr VxGeTol() = default;
  constexpr explicit VxGeTol(double equalPoint, double equalVector = 1e-10)
    : m_equalPoint(equalPoint), m_equalVector(equalVector)
  {}

  constexpr double equalPoint() const { return m_equalPoint; }
  constexpr double equalVector() const { return m_equalVector; }
  void setEqualPoint(double value) { m_equalPoint = value; }
  void setEqualVector(double value) { m_equalVector = value; }

private:
  double m_equalPoint = 1e-10;
  double m_equalVector = 1e-10;
};

// The default tolerance of all tests. It is initialised before any code runs, so other libraries can read it while they
// are loaded.
struct VxGeContext
{
  static VxGeTol gTol;
};

// A closed parameter range. If it is constructed from a tolerance alone, both bounds are infinite.
class VxGeInterval
{
public:
  explicit VxGeInterval(double tol = 1e-12) : m_tol(tol) {}
  VxGeInterval(double lower, double upper, double tol = 1e-12) : m_lower(lower), m_upper(upper), m_tol(tol) {}

  double lowerBound() const { return m_lower; }
  double upperBound() const { return m_upper; }
  double length() const { return m_upper - m_lower; }
  double tolerance() const { return m_tol; }
  bool isBoundedBelow() const { return std::isfinite(m_lower); }
  bool isBoundedAbove() const { return std::isfinite(m_upper); }
  bool isBounded() const { return isBoundedBelow() && isBoundedAbove(); }
  // The tolerance widens both ends.
  bool contains(double value) const { return value >= m_lower - m_tol && value <= m_upper + m_tol; }

private:
  double m_lower = -INFINITY;
  double m_upper = INFINITY;
  double m_tol = 1e-12;
};

// The knots of a spline, as they are saved. Writing through [] neither sorts nor merges them; the constructor of a
// curve checks whether they are usable.
class VxGeKnotVector
{
public:
  static double globalKnotTolerance;

  explicit VxGeKnotVector(double tol = globalKnotTolerance) : m_tol(tol) {}
  VxGeKnotVector(int count, const double* knots, double tol = globalKnotTolerance);

  int length() const { return static_cast<int>(m_knots.size()); }
  double& operator[](int i) { return m_knots[static_cast<size_t>(i)]; }
  double operator[](int i) const { return m_knots[static_cast<size_t>(i)]; }
  const double* asArrayPtr() const { return m_knots.data(); }
  double tolerance() const { return m_tol; }

  // First and last knot; 0 when there is none.
  double startParam() const { return m_knots.empty() ? 0.0 : m_knots.front(); }
  double endParam() const { return m_knots.empty() ? 0.0 : m_knots.back(); }
  // How many knots equal knot i, or a value, within the tolerance; 0 when there is no such knot.
  int multiplicityAt(int i) const;
  int multiplicityOf(double value) const;

  void append(double knot) { m_knots.push_back(knot); }
  // Inserts before knot i, which may be one past the last. Does nothing for any other index.
  void insertAt(int i, double knot);
  // Inserts the knot in ascending order, behind equal ones.
  void insert(double knot);

private:
  std::vector<double> m_knots;
  double m_tol = 1e-9;
};

struct VxGeVector2d
{
  double x = 0.0;
  double y = 0.0;

  constexpr VxGeVector2d() = default;
  constexpr VxGeVector2d(double xx, double yy) : x(xx), y(yy) {}

  constexpr VxGeVector2d operator+(const VxGeVector2d& v) const { return {x + v.x, y + v.y}; }
  constexpr VxGeVector2d operator-(const VxGeVector2d& v) const { return {x - v.x, y - v.y}; }
  constexpr VxGeVector2d operator-() const { return {-x, -y}; }
  constexpr VxGeVector2d operator*(double s) const { return {x * s, y * s}; }
  constexpr VxGeVector2d operator/(double s) const { return {x / s, y / s}; }
  constexpr double dotProduct(const VxGeVector2d& v) const { return x * v.x + y * v.y; }
  double length() const { return std::sqrt(x * x + y * y); }
};
constexpr VxGeVector2d operator*(double s, const VxGeVector2d& v)
{
  return v * s;
}

struct VxGePoint2d
{
  double x = 0.0;
  double y = 0.0;

  constexpr VxGePoint2d() = default;
  constexpr VxGePoint2d(double xx, double yy) : x(xx), y(yy) {}

  constexpr VxGePoint2d operator+(const VxGeVector2d& v) const { return {x + v.x, y + v.y}; }
  constexpr VxGePoint2d operator-(const VxGeVector2d& v) const { return {x - v.x, y - v.y}; }
  constexpr VxGeVector2d operator-(const VxGePoint2d& p) const { return {x - p.x, y - p.y}; }
  double distanceTo(const VxGePoint2d& p) const { return (*this - p).length(); }
};

class VxGeVector3d
{
public:
  static const VxGeVector3d kIdentity;   // the zero vector
  static const VxGeVector3d kXAxis;
  static const VxGeVector3d kYAxis;
  static const VxGeVector3d kZAxis;

  double x = 0.0;
  double y = 0.0;
  double z = 0.0;

  constexpr VxGeVector3d() = default;
  constexpr VxGeVector3d(double xx, double yy, double zz) : x(xx), y(yy), z(zz) {}
  VxGeVector3d& set(double xx, double yy, double zz) { return *this = VxGeVector3d(xx, yy, zz); }

  double& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
  constexpr double operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }

  constexpr VxGeVector3d operator+(const VxGeVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr VxGeVector3d operator-(const VxGeVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
  constexpr VxGeVector3d operator-() const { return {-x, -y, -z}; }
  constexpr VxGeVector3d operator*(double s) const { return {x * s, y * s, z * s}; }
  constexpr VxGeVector3d operator/(double s) const { return {x / s, y / s, z / s}; }
  VxGeVector3d& operator+=(const VxGeVector3d& v) { return *this = *this + v; }
  VxGeVector3d& operator-=(const VxGeVector3d& v) { return *this = *this - v; }
  VxGeVector3d& operator*=(double s) { return *this = *this * s; }
  VxGeVector3d& operator/=(double s) { return *this = *this / s; }
  VxGeVector3d& negate() { return *this = -*this; }

  constexpr double dotProduct(const VxGeVector3d& v) const { return x * v.x + y * v.y + z * v.z; }
  constexpr VxGeVector3d crossProduct(const VxGeVector3d& v) const
  {
    return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
  }
  constexpr double lengthSqrd() const { return dotProduct(*this); }
  double length() const { return std::sqrt(lengthSqrd()); }

  // Returns the unit vector, or exactly zero if this vector is no longer than the tolerance. Callers detect collinear
  // points by that.
  VxGeVector3d normal(const VxGeTol& tol = VxGeContext::gTol) const;
  VxGeVector3d& normalize(const VxGeTol& tol = VxGeContext::gTol) { return *this = normal(tol); }

  bool isEqualTo(const VxGeVector3d& v, const VxGeTol& tol = VxGeContext::gTol) const;
  bool operator==(const VxGeVector3d& v) const { return isEqualTo(v); }
  bool operator!=(const VxGeVector3d& v) const { return !isEqualTo(v); }
  bool isZeroLength(const VxGeTol& tol = VxGeContext::gTol) const { return length() <= tol.equalVector(); }
  // True for opposite directions, too.
  bool isParallelTo(const VxGeVector3d& v, const VxGeTol& tol = VxGeContext::gTol) const;
  bool isCodirectionalTo(const VxGeVector3d& v, const VxGeTol& tol = VxGeContext::gTol) const;
  bool isPerpendicularTo(const VxGeVector3d& v, const VxGeTol& tol = VxGeContext::gTol) const;

  // The angle between the vectors, from 0 to pi.
  double angleTo(const VxGeVector3d& v) const;
  // The angle counter-clockwise from this vector to v, with the reference pointing to the viewer, from 0 to below 2 pi.
  double angleTo(const VxGeVector3d& v, const VxGeVector3d& reference) const;
  // The angle from the plane's first axis to the projection of this vector, from 0 to below 2 pi.
  double angleOnPlane(const VxGePlane& plane) const;

  // Returns a unit vector perpendicular to this one, always chosen by the same rule (for the Z axis it is the X axis).
  // The x axes of entity coordinate systems, planes and arcs are found by it, so stored angles depend on it. Zero for a
  // zero vector.
  VxGeVector3d perpVector() const;

  VxGeVector3d& transformBy(const VxGeMatrix3d& matrix);   // without the translation
  VxGeVector3d& rotateBy(double angle, const VxGeVector3d& axis);
  VxGeVector3d& mirror(const VxGeVector3d& planeNormal);
  VxGeVector3d orthoProject(const VxGeVector3d& planeNormal) const;
};
constexpr VxGeVector3d operator*(double s, const VxGeVector3d& v)
{
  return v * s;
}

class VxGePoint3d
{
public:
  static const VxGePoint3d kOrigin;

  double x = 0.0;
  double y = 0.0;
  double z = 0.0;

  constexpr VxGePoint3d() = default;
  constexpr VxGePoint3d(double xx, double yy, double zz) : x(xx), y(yy), z(zz) {}
  VxGePoint3d& set(double xx, double yy, double zz) { return *this = VxGePoint3d(xx, yy, zz); }

  double& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
  constexpr double operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }

  constexpr VxGePoint3d operator+(const VxGeVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr VxGePoint3d operator-(const VxGeVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
  constexpr VxGeVector3d operator-(const VxGePoint3d& p) const { return {x - p.x, y - p.y, z - p.z}; }
  VxGePoint3d& operator+=(const VxGeVector3d& v) { return *this = *this + v; }
  VxGePoint3d& operator-=(const VxGeVector3d& v) { return *this = *this - v; }
  constexpr VxGeVector3d asVector() const { return {x, y, z}; }

  double distanceTo(const VxGePoint3d& p) const { return (*this - p).length(); }
  // Far from the origin the tolerance grows, because large coordinates are rounded more coarsely.
  bool isEqualTo(const VxGePoint3d& p, const VxGeTol& tol = VxGeContext::gTol) const;
  bool operator==(const VxGePoint3d& p) const { return isEqualTo(p); }
  bool operator!=(const VxGePoint3d& p) const { return !isEqualTo(p); }

  VxGePoint3d& transformBy(const VxGeMatrix3d& matrix);   // in long loops `matrix * point` is faster
  VxGePoint3d& rotateBy(double angle, const VxGeVector3d& axis, const VxGePoint3d& centre = kOrigin);
  VxGePoint3d& mirror(const VxGePlane& plane);
  VxGePoint3d orthoProject(const VxGePlane& plane) const;
  // Projects along a direction. Returns the point itself if the direction is parallel to the plane.
  VxGePoint3d project(const VxGePlane& plane, const VxGeVector3d& direction) const;
};

using VxGePoint3dArray = VxArray<VxGePoint3d>;
