/*
 * Answers questions about where a body lies and where it meets another by going through its
 * triangles. The inside test and the section area add up signed shares, so they need a closed body
 * whose triangles are all oriented alike; the other queries take each triangle, or pair of
 * triangles, for itself. Nothing is cached, and a moved body is a new object.
 */
#include "facets.h"

#include <algorithm>
#include <map>

double Facets::distanceTo(const VxGePoint3d& point) const
{
  double nearest = INFINITY;
  for (const Triangle& triangle : m_triangles)
    nearest = std::min(nearest, distanceOf(triangle, point));
  return nearest;
}

bool Facets::surrounds(const VxGePoint3d& point) const
{
  double angle = 0;
  for (const Triangle& triangle : m_triangles)
    angle += angleOf(triangle, point);
  // Signed solid angles of a closed body add up to 4 pi around a point inside and to 0 around one
  // outside, so the limit lies half way and rounding does not matter.
  return angle > 2 * M_PI;
}

// Adds up the outline of the section: each triangle that the plane cuts adds a segment, whose direction follows from
// the triangle's orientation.
double Facets::sectionArea(const VxGePlane& plane) const
{
  const VxGePoint3d from = plane.pointOnPlane();
  const VxGeVector3d up = plane.normal();
  double twice = 0;
  for (const Triangle& triangle : m_triangles)
  {
    VxGeVector3d down, rise;
    for (size_t i = 0; i < 3; ++i)
    {
      const VxGePoint3d &start = triangle[i], &end = triangle[(i + 1) % 3];
      const double height = (start - from).dotProduct(up), next = (end - from).dotProduct(up);
      // Height 0 counts as below, so a cut triangle has exactly two crossing sides, one going down
      // and one rising, even if a corner lies on the plane. With heights 3 and -1 the cut lies 3/4
      // along the side.
      if ((height > 0) != (next > 0))
        (height > 0 ? down : rise) = start + (end - start) * (height / (height - next)) - from;
    }
    twice += rise.crossProduct(down).dotProduct(up);
  }
  return std::abs(twice) / 2;
}

namespace {

VxDbExtents boxOf(const Triangle& triangle)
{
  VxDbExtents box;
  for (const VxGePoint3d& corner : triangle)
    box.addPoint(corner);
  return box;
}

bool meet(const VxDbExtents& one, const VxDbExtents& other)
{
  const VxGeVector3d above = one.maxPoint() - other.minPoint(), below = other.maxPoint() - one.minPoint();
  return std::min({above.x, above.y, above.z, below.x, below.y, below.z}) >= 0;
}

struct Stretch
{
  double first = -INFINITY, last = INFINITY;
};

// Shortens a stretch of a line in the triangle's plane to the part inside the triangle.
void trim(Stretch& stretch, const Triangle& triangle, const VxGePoint3d& from, const VxGeVector3d& along)
{
  for (size_t i = 0; i < 3; ++i)
  {
    const VxGeVector3d inwards = normalOf(triangle).crossProduct(triangle[(i + 1) % 3] - triangle[i]);
    // A point at t along the line is on the inner side of this edge if t * rise >= below, so the
    // sign of rise tells which end is cut. A parallel line outside the edge empties the stretch,
    // and later edges cannot widen it again.
    const double below = (triangle[i] - from).dotProduct(inwards), rise = along.dotProduct(inwards);
    if (rise > 0)
      stretch.first = std::max(stretch.first, below / rise);
    else if (rise < 0)
      stretch.last = std::min(stretch.last, below / rise);
    else if (below > 0)
      stretch.last = stretch.first;
  }
}

double crossingOf(const Triangle& one, const Triangle& other)
{
  const VxGeVector3d up = normalOf(one).normal(), across = normalOf(other).normal(), along = up.crossProduct(across);
  constexpr double kParallel = 1e-6;
  // Planes that are nearly parallel have no usable common line, so even overlapping triangles in
  // one plane add nothing.
  if (along.length() < kParallel)
    return 0;
  const VxGeVector3d way = along.normal(), aside = way.crossProduct(up);
  const VxGePoint3d from = one[0] + aside * ((other[0] - one[0]).dotProduct(across) / aside.dotProduct(across));
  Stretch stretch;
  trim(stretch, one, from, way);
  trim(stretch, other, from, way);
  return std::max(0., stretch.last - stretch.first);
}

}   // namespace

double Facets::crossingLength(const Facets& other) const
{
  // Sort the triangles of the other body by their smallest x, so that each triangle of this body is compared only with
  // those near it.
  std::multimap<double, std::pair<VxDbExtents, const Triangle*>> theirs;
  double widest = 0, length = 0;
  for (const Triangle& triangle : other.m_triangles)
  {
    const VxDbExtents box = boxOf(triangle);
    theirs.emplace(box.minPoint().x, std::pair(box, &triangle));
    widest = std::max(widest, box.maxPoint().x - box.minPoint().x);
  }
  for (const Triangle& triangle : m_triangles)
  {
    const VxDbExtents box = boxOf(triangle);
    const auto end = theirs.upper_bound(box.maxPoint().x);
    // A triangle that begins up to widest before this box may still reach it: for a box from x = 5
    // and widest = 2, the search starts at 3.
    for (auto near = theirs.lower_bound(box.minPoint().x - widest); near != end; ++near)
      if (const auto& [otherBox, otherTriangle] = near->second; meet(box, otherBox))
        length += crossingOf(triangle, *otherTriangle);
  }
  return length;
}

Facets Facets::moved(const VxGeVector3d& way) const
{
  Facets there = *this;
  for (Triangle& triangle : there.m_triangles)
    for (VxGePoint3d& corner : triangle)
      corner = corner + way;
  return there;
}

VxDbExtents Facets::extents() const
{
  VxDbExtents extents;
  for (const Triangle& triangle : m_triangles)
    extents.addExt(boxOf(triangle));
  return extents;
}

std::vector<double> Facets::heightsAt(double x, double y) const
{
  std::vector<double> heights;
  for (const auto& [a, b, c] : m_triangles)
  {
    const auto besides = [&](const VxGePoint3d& from, const VxGePoint3d& to) {
      return (to.x - from.x) * (y - from.y) - (to.y - from.y) * (x - from.x);
    };
    const double toA = besides(b, c), toB = besides(c, a), toC = besides(a, b), all = toA + toB + toC;
    // Dividing by the sum cancels the triangle's orientation. Upright triangles have the sum 0 and
    // are skipped. A line through a shared edge yields a height for both triangles.
    if (all != 0 && toA / all >= 0 && toB / all >= 0 && toC / all >= 0)
      heights.push_back((a.z * toA + b.z * toB + c.z * toC) / all);
  }
  return heights;
}

std::vector<Facets::Spot> Facets::spots(int count) const
{
  double area = 0, passed = 0;
  for (const Triangle& triangle : m_triangles)
    area += normalOf(triangle).length();
  std::vector<Spot> spots;
  for (const Triangle& triangle : m_triangles)
  {
    const VxGeVector3d normal = normalOf(triangle);
    passed += normal.length();
    // Spot k is due once (k + 0.5) / count of the area has been passed. With count 10, a first
    // triangle holding a quarter of the area gets spots 0 and 1.
    while (int(spots.size()) < count && (double(spots.size()) + 0.5) * area < passed * count)
    {
      // The square root keeps spots from crowding at the first corner. Both weights together make
      // a, which is below 1, so the spot stays inside the triangle.
      const double number = double(spots.size()), a = std::sqrt(std::fmod(0.37 + 0.618034 * number, 1)),
                   b = std::fmod(0.21 + 0.754878 * number, 1);
      const VxGeVector3d way = (triangle[1] - triangle[0]) * (a * (1 - b)) + (triangle[2] - triangle[0]) * (a * b);
      spots.push_back({triangle[0] + way, normal.normal()});
    }
  }
  return spots;
}
