/*
 * Turns faces into triangles once and then answers from these alone: random points on a face, the
 * distance of a point from the skin, and whether the skin surrounds it. The constructor stores the
 * triangles face by face with the index where each face begins. Sampling needs these bounds, while
 * the other two questions go over all triangles.
 */
#include "skinPoints.h"

#include "mesh/meshing.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace kel::test {
namespace {

// The nearest point of the triangle lies within it, on a side or at a corner.
double squareDistance(const std::array<gp_Pnt, 3>& corners, const gp_Vec& normal, const gp_Pnt& point)
{
  bool isWithin = true;
  double nearest = std::numeric_limits<double>::max();
  for (size_t i = 0; i < 3; i++)
  {
    const gp_Vec side(corners[i], corners[(i + 1) % 3]), way(corners[i], point);
    // The corners run counterclockwise about the normal, so a point over the triangle lies to the
    // left of all three sides.
    isWithin &= normal.Dot(side.Crossed(way)) >= 0;
    const double length = side.SquareMagnitude();
    const double along = length > 0 ? std::clamp(way.Dot(side) / length, 0., 1.) : 0;
    nearest = std::min(nearest, (way - side * along).SquareMagnitude());
  }
  const double height = gp_Vec(corners[0], point).Dot(normal);
  // The normal is not of unit length, so the square is divided by its own. With corners (0,0,0),
  // (2,0,0), (0,2,0) and the point (0.5,0.5,3), the normal is (0,0,4), the height 12, and 144 / 16
  // gives 9.
  return isWithin ? height * height / normal.SquareMagnitude() : nearest;
}

}   // namespace

Skin::Skin(const std::vector<TopoDS_Shape>& faces)
{
  const ShapeMesh mesh(faces, {kStray, 0.2});
  for (const FaceFacets& facets : mesh.faces)
  {
    m_firstOf.push_back(m_triangles.size());
    for (const std::array<int, 3>& triangle : facets.triangles)
    {
      const auto corner = [&](size_t k) { return mesh.points[size_t(facets.points[size_t(triangle[k])])]; };
      const std::array<gp_Pnt, 3> corners = {corner(0), corner(1), corner(2)};
      const gp_Vec normal = gp_Vec(corners[0], corners[1]).Crossed(gp_Vec(corners[0], corners[2]));
      // Slivers are dropped, because later steps divide by the length of the normal.
      if (normal.SquareMagnitude() > 1e-20)
        m_triangles.push_back({corners, normal});
    }
  }
  // The closing entry lets the last face find its end like the others.
  m_firstOf.push_back(m_triangles.size());
}

// A normal is twice as long as its triangle is large, so its length serves as the weight. A face
// without triangles gives no points.
std::vector<SkinPoint> Skin::samples(size_t face, int count, std::mt19937& random) const
{
  double area = 0;
  for (size_t i = m_firstOf[face]; i < m_firstOf[face + 1]; i++)
    area += m_triangles[i].normal.Magnitude();
  std::uniform_real_distribution<double> share(0, 1);
  std::vector<SkinPoint> points;
  for (int number = 0; number < count && area > 0; number++)
  {
    double left = share(random) * area;
    size_t i = m_firstOf[face];
    // The last triangle is never passed, even if rounding leaves a remainder.
    for (; i + 1 < m_firstOf[face + 1] && left > m_triangles[i].normal.Magnitude(); i++)
      left -= m_triangles[i].normal.Magnitude();
    const auto& [corners, normal] = m_triangles[i];
    // Without the root the points would crowd at the first corner.
    const double a = std::sqrt(share(random)), b = share(random);
    const gp_Vec way = gp_Vec(corners[0], corners[1]) * (a * (1 - b)) + gp_Vec(corners[0], corners[2]) * (a * b);
    points.push_back({corners[0].Translated(way), normal.Normalized()});
  }
  return points;
}

double Skin::distanceTo(const gp_Pnt& point) const
{
  double nearest = std::numeric_limits<double>::max();
  for (const Triangle& triangle : m_triangles)
    nearest = std::min(nearest, squareDistance(triangle.corners, triangle.normal, point));
  return std::sqrt(nearest);
}

// All that a point within sees of the skin fills the whole sphere around it.
bool Skin::surrounds(const gp_Pnt& point) const
{
  double angle = 0;
  for (const Triangle& triangle : m_triangles)
  {
    const gp_Vec a(point, triangle.corners[0]), b(point, triangle.corners[1]), c(point, triangle.corners[2]);
    const double la = a.Magnitude(), lb = b.Magnitude(), lc = c.Magnitude();
    // Adds the signed solid angle of the triangle: positive if its normal points away from the
    // point, negative otherwise.
    angle += 2 * std::atan2(a.Dot(b.Crossed(c)), la * lb * lc + a.Dot(b) * lc + b.Dot(c) * la + c.Dot(a) * lb);
  }
  // The sum is 4 pi inside and 0 outside, so half of that tells them apart despite rounding.
  return angle > 2 * M_PI;
}

}   // namespace kel::test
