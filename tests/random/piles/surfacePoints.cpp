/*
 * Meshes faces once and answers questions about their surface from the stored triangles alone. The
 * constructor fills one flat list, in which m_firstOf marks where each face begins. Sampling reads
 * the range of one face, while distance and side take the whole list.
 */
#include "surfacePoints.h"

#include "geOcct.h"
#include "mesh/meshing.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace kel::test {
BodySurface::BodySurface(const std::vector<TopoDS_Shape>& faces)
{
  const ShapeMesh mesh(faces, {kDeviation, 0.2});
  for (const FaceFacets& facets : mesh.faces)
  {
    m_firstOf.push_back(m_triangles.size());
    for (const std::array<int, 3>& triangle : facets.triangles)
    {
      const auto corner = [&](size_t k) { return fromGp(mesh.points[size_t(facets.points[size_t(triangle[k])])]); };
      const Triangle placed = {corner(0), corner(1), corner(2)};
      // Triangles almost without area are dropped, because samples() scales the normal to length
      // 1.
      if (normalOf(placed).lengthSqrd() > 1e-20)
        m_triangles.push_back(placed);
    }
  }
  // Closes the last range: faces with 2 and 3 triangles give 0, 2, 5.
  m_firstOf.push_back(m_triangles.size());
}

std::vector<SurfacePoint> BodySurface::samples(size_t face, int count, std::mt19937& random) const
{
  double area = 0;
  for (size_t i = m_firstOf[face]; i < m_firstOf[face + 1]; ++i)
    area += normalOf(m_triangles[i]).length();
  std::uniform_real_distribution<double> share(0, 1);
  std::vector<SurfacePoint> points;
  for (int number = 0; number < count && area > 0; ++number)
  {
    double left = share(random) * area;
    size_t i = m_firstOf[face];
    // Larger triangles are chosen more often, in proportion to area. Stopping at the last one
    // keeps rounding from leaving the face.
    for (; i + 1 < m_firstOf[face + 1] && left > normalOf(m_triangles[i]).length(); ++i)
      left -= normalOf(m_triangles[i]).length();
    const Triangle& corners = m_triangles[i];
    // Without the root, points would crowd towards corner 0.
    const double a = std::sqrt(share(random)), b = share(random);
    const VxGePoint3d place =
      corners[0] + (corners[1] - corners[0]) * (a * (1 - b)) + (corners[2] - corners[0]) * (a * b);
    points.push_back({toGp(place), toGp(normalOf(corners).normal())});
  }
  return points;
}

double BodySurface::distanceTo(const gp_Pnt& point) const
{
  double nearest = std::numeric_limits<double>::max();
  for (const Triangle& triangle : m_triangles)
    nearest = std::min(nearest, distanceOf(triangle, fromGp(point)));
  return nearest;
}

bool BodySurface::surrounds(const gp_Pnt& point) const
{
  double angle = 0;
  for (const Triangle& triangle : m_triangles)
    angle += angleOf(triangle, fromGp(point));
  // The sum is about 4 pi inside and 0 outside, so the limit lies halfway.
  return angle > 2 * M_PI;
}

}   // namespace kel::test
