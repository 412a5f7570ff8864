// Points on and beside the surface of a body, computed from its facets without the modelling engine: how far they lie from it, and
// on which side. With them, the result of an edit is checked at many places.
#pragma once

#include "triangles.h"

#include <TopoDS_Shape.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <random>
#include <vector>

namespace kel::test {

struct SurfacePoint
{
  gp_Pnt point;
  gp_Vec normal;   // out of the body
};

class BodySurface
{
public:
  static constexpr double kDeviation = 0.005;   // largest distance between triangles and faces

  explicit BodySurface(const std::vector<TopoDS_Shape>& faces);

  std::vector<SurfacePoint> samples(size_t face, int count, std::mt19937& random) const;   // evenly spread
  double distanceTo(const gp_Pnt& point) const;
  bool surrounds(const gp_Pnt& point) const;   // for closed bodies

private:
  std::vector<Triangle> m_triangles;
  std::vector<size_t> m_firstOf;   // index of the first triangle of each face, and the number of all triangles
};

}   // namespace kel::test
