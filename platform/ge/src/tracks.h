// tracks.h
//
// Endless lines and whole circles in a plane, and where they meet: the formulas behind intersections of lines and
// arcs, fillets and offsets. Which part of a track a curve really covers is the caller's business.
#pragma once

#include "geBase.h"
#include "gePlane.h"

class VxGeCurve3d;

namespace vxge {
class Sheet;

struct Track
{
  VxGePoint2d point;      // any point of the line, the centre of the circle
  VxGeVector2d along;     // unit vector of the line
  double radius = -1.0;   // of the circle

  bool isCircle() const { return radius >= 0; }
  // Returns the offset of this track: a line moved to its right, a circle with a larger radius. If the radius becomes
  // negative, its absolute value is used.
  Track movedBy(double distance) const;
};

// Only lines, rays, segments and circular arcs have one.
bool hasTrack(const VxGeCurve3d& curve);
Track trackOf(const VxGeCurve3d& curve, const Sheet& sheet);

// Fills in the common points and answers how many there are: none for equal tracks. Tracks that touch, or miss each
// other by no more than the reach, have one.
int meet(const Track& a, const Track& b, double reach, VxGePoint2d points[2]);

// Coordinates on a plane and back. The origin is the plane's point, so nothing is lost far from the world's.
class Sheet
{
public:
  explicit Sheet(const VxGePlane& plane) { plane.getCoordSystem(m_origin, m_x, m_y); }

  VxGeVector2d flat(const VxGeVector3d& v) const { return {v.dotProduct(m_x), v.dotProduct(m_y)}; }
  VxGePoint2d flat(const VxGePoint3d& p) const { return VxGePoint2d() + flat(p - m_origin); }
  VxGeVector3d lift(const VxGeVector2d& v) const { return m_x * v.x + m_y * v.y; }
  VxGePoint3d lift(const VxGePoint2d& p) const { return m_origin + lift(p - VxGePoint2d()); }

private:
  VxGePoint3d m_origin;
  VxGeVector3d m_x;
  VxGeVector3d m_y;
};
}   // namespace vxge
