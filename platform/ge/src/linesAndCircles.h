// linesAndCircles.h
//
// Intersects endless lines and whole circles in a plane. Intersections of lines and arcs, fillets and offsets use these
// formulas. The caller checks which part of the line or circle a curve really covers.
#pragma once

#include "geBase.h"
#include "gePlane.h"

class VxGeCurve3d;

namespace vxge {
class PlaneCoordinates;

struct LineOrCircle
{
  VxGePoint2d point;      // any point of the line, the centre of the circle
  VxGeVector2d along;     // unit vector of the line
  double radius = -1.0;   // of the circle

  bool isCircle() const { return radius >= 0; }
  // Returns the offset of this curve: a line moved to its right, a circle with a larger radius. If the radius becomes
  // negative, its absolute value is used.
  LineOrCircle offsetBy(double distance) const;
};

// True for lines, rays, segments and circular arcs. lineOrCircleOf returns the line or circle on which such a curve
// lies.
bool isLineOrArc(const VxGeCurve3d& curve);
LineOrCircle lineOrCircleOf(const VxGeCurve3d& curve, const PlaneCoordinates& coordinates);

// Returns the common points, and their number: none for equal curves. Curves that touch, or miss each other by no more
// than the reach, have one.
int intersect(const LineOrCircle& a, const LineOrCircle& b, double reach, VxGePoint2d points[2]);

// Converts between space and coordinates on a plane. Their origin is the plane's point, so they are exact even far from
// the world's origin.
class PlaneCoordinates
{
public:
  explicit PlaneCoordinates(const VxGePlane& plane) { plane.getCoordSystem(m_origin, m_x, m_y); }

  VxGeVector2d toPlane(const VxGeVector3d& v) const { return {v.dotProduct(m_x), v.dotProduct(m_y)}; }
  VxGePoint2d toPlane(const VxGePoint3d& p) const { return VxGePoint2d() + toPlane(p - m_origin); }
  VxGeVector3d toSpace(const VxGeVector2d& v) const { return m_x * v.x + m_y * v.y; }
  VxGePoint3d toSpace(const VxGePoint2d& p) const { return m_origin + toSpace(p - VxGePoint2d()); }

private:
  VxGePoint3d m_origin;
  VxGeVector3d m_x;
  VxGeVector3d m_y;
};
}   // namespace vxge
