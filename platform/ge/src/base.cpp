/*
 * Compares, measures, turns and projects points and vectors within tolerances, and keeps a list of
 * knots. Directions pass through normal(), which returns the zero vector for input that is too
 * short or not finite, so the tests for parallel and perpendicular vectors then answer false.
 * Point methods reduce to vector methods or to a signed distance from a plane, and rotations go
 * through a matrix.
 */
#include "geBase.h"

#include <algorithm>

#include "geMatrix.h"
#include "gePlane.h"
#include "tolerance.h"

// Constant initialisation, because other libraries read these values while they are loaded.
VxGeTol VxGeContext::gTol;
double VxGeKnotVector::globalKnotTolerance = 1e-9;
const VxGeVector3d VxGeVector3d::kIdentity{};
const VxGeVector3d VxGeVector3d::kXAxis{1, 0, 0};
const VxGeVector3d VxGeVector3d::kYAxis{0, 1, 0};
const VxGeVector3d VxGeVector3d::kZAxis{0, 0, 1};
const VxGePoint3d VxGePoint3d::kOrigin{};

namespace {
constexpr double kTwoPi = 6.283185307179586;

// Converts an angle from atan2 to one from 0 to below a full turn.
double kFullTurn(double angle)
{
  if (angle < 0)
    angle += kTwoPi;
  // A tiny negative angle such as -1e-20 rounds to exactly a full turn in the addition, so it
  // becomes 0 to keep the upper end excluded.
  return angle >= kTwoPi ? 0.0 : angle;
}
}   // namespace

VxGeKnotVector::VxGeKnotVector(int count, const double* knots, double tol) : m_tol(tol)
{
  if (knots && count > 0)
    m_knots.assign(knots, knots + count);
}

int VxGeKnotVector::multiplicityAt(int i) const
{
  return i >= 0 && i < length() ? multiplicityOf((*this)[i]) : 0;
}

int VxGeKnotVector::multiplicityOf(double value) const
{
  return static_cast<int>(
    std::count_if(m_knots.begin(), m_knots.end(), [&](double knot) { return std::fabs(knot - value) <= m_tol; }));
}

void VxGeKnotVector::insertAt(int i, double knot)
{
  // An index equal to length() appends. The order is not checked, so the caller must pick a place
  // that keeps the knots ascending.
  if (i >= 0 && i <= length())
    m_knots.insert(m_knots.begin() + i, knot);
}

void VxGeKnotVector::insert(double knot)
{
  auto place = m_knots.end();
  // The search runs from the end, so a new knot goes behind equal ones: 1 inserted into 0, 1, 1, 2
  // gets index 3.
  while (place != m_knots.begin() && *(place - 1) > knot)
    --place;
  m_knots.insert(place, knot);
}

VxGeVector3d VxGeVector3d::normal(const VxGeTol& tol) const
{
  // Scale the vector first, so that the squares of its components neither overflow nor become zero.
  const double size = std::max({std::fabs(x), std::fabs(y), std::fabs(z)});
  if (!(size > 0) || !std::isfinite(size))
    return {};
  const VxGeVector3d scaled = *this / size;
  const double length = scaled.length();
  // The tolerance applies to the true length, not the scaled one. (3e200, 4e200, 0) is scaled to
  // (0.75, 1, 0) with length 1.25 and gives (0.6, 0.8, 0).
  return length * size > tol.equalVector() ? scaled / length : VxGeVector3d();
}

bool VxGeVector3d::isEqualTo(const VxGeVector3d& v, const VxGeTol& tol) const
{
  // The tolerance is absolute up to length 1 and grows with the longer vector beyond that.
  return (*this - v).length() <= tol.equalVector() * std::max({1.0, length(), v.length()});
}

bool VxGeVector3d::isParallelTo(const VxGeVector3d& v, const VxGeTol& tol) const
{
  const VxGeVector3d a = normal(tol), b = v.normal(tol);
  // For unit vectors this length is the sine of the angle, so opposite directions count as
  // parallel, too.
  return a.lengthSqrd() > 0 && b.lengthSqrd() > 0 && a.crossProduct(b).length() <= tol.equalVector();
}

bool VxGeVector3d::isCodirectionalTo(const VxGeVector3d& v, const VxGeTol& tol) const
{
  return isParallelTo(v, tol) && dotProduct(v) > 0;
}

bool VxGeVector3d::isPerpendicularTo(const VxGeVector3d& v, const VxGeTol& tol) const
{
  const VxGeVector3d a = normal(tol), b = v.normal(tol);
  return a.lengthSqrd() > 0 && b.lengthSqrd() > 0 && std::fabs(a.dotProduct(b)) <= tol.equalVector();
}

double VxGeVector3d::angleTo(const VxGeVector3d& v) const
{
  // The arc cosine would lose half the digits near 0 and pi.
  return std::atan2(crossProduct(v).length(), dotProduct(v));
}

double VxGeVector3d::angleTo(const VxGeVector3d& v, const VxGeVector3d& reference) const
{
  const double angle = angleTo(v);
  // Seen with the reference pointing to the viewer, the angle runs counter-clockwise: from X to -Y
  // about Z it is 3/2 pi, not pi/2.
  return crossProduct(v).dotProduct(reference) < 0 ? kFullTurn(-angle) : angle;
}

double VxGeVector3d::angleOnPlane(const VxGePlane& plane) const
{
  VxGePoint3d origin;
  VxGeVector3d axis1, axis2;
  plane.getCoordSystem(origin, axis1, axis2);
  return kFullTurn(std::atan2(dotProduct(axis2), dotProduct(axis1)));
}

VxGeVector3d VxGeVector3d::perpVector() const
{
  const VxGeVector3d n = normal();
  // Near Z the cross product with Z would almost vanish, so Y takes its place. This is the
  // arbitrary axis rule of DXF; another limit would turn the axes of flat entities.
  const bool nearZ = std::fabs(n.x) < 1.0 / 64 && std::fabs(n.y) < 1.0 / 64;
  return (nearZ ? kYAxis : kZAxis).crossProduct(n).normal();
}

VxGeVector3d& VxGeVector3d::transformBy(const VxGeMatrix3d& matrix)
{
  return *this = matrix * *this;
}

VxGeVector3d& VxGeVector3d::rotateBy(double angle, const VxGeVector3d& axis)
{
  return transformBy(VxGeMatrix3d::rotation(angle, axis));
}

VxGeVector3d& VxGeVector3d::mirror(const VxGeVector3d& planeNormal)
{
  const VxGeVector3d n = planeNormal.normal();
  return *this -= n * (2 * dotProduct(n));
}

VxGeVector3d VxGeVector3d::orthoProject(const VxGeVector3d& planeNormal) const
{
  const VxGeVector3d n = planeNormal.normal();
  return *this - n * dotProduct(n);
}

bool VxGePoint3d::isEqualTo(const VxGePoint3d& p, const VxGeTol& tol) const
{
  // Taking the larger tolerance makes the result the same when the two points are swapped.
  return distanceTo(p) <= std::max(vxge::pointTolerance(tol, *this), vxge::pointTolerance(tol, p));
}

VxGePoint3d& VxGePoint3d::transformBy(const VxGeMatrix3d& matrix)
{
  return *this = matrix * *this;
}

VxGePoint3d& VxGePoint3d::rotateBy(double angle, const VxGeVector3d& axis, const VxGePoint3d& centre)
{
  return *this = centre + (*this - centre).rotateBy(angle, axis);
}

VxGePoint3d& VxGePoint3d::mirror(const VxGePlane& plane)
{
  return *this -= plane.normal() * (2 * plane.signedDistanceTo(*this));
}

VxGePoint3d VxGePoint3d::orthoProject(const VxGePlane& plane) const
{
  return *this - plane.normal() * plane.signedDistanceTo(*this);
}

VxGePoint3d VxGePoint3d::project(const VxGePlane& plane, const VxGeVector3d& direction) const
{
  if (direction.isZeroLength() || plane.normal().isZeroLength() || direction.isPerpendicularTo(plane.normal()))
    return *this;
  // The direction need not have unit length. For height 6 over the plane and direction (0, 0, -2),
  // the factor is 6 / -2 = -3, so the point moves by (0, 0, -6).
  return *this - direction * (plane.signedDistanceTo(*this) / direction.dotProduct(plane.normal()));
}
