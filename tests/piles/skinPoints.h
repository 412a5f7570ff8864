// Points on and beside the skin of a body, without the modelling engine: how far they lie from it, and on which side. With
// them an edit can be held against what its distance says, at many places at once.
#pragma once

#include "triangles.h"

#include <TopoDS_Shape.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <random>
#include <vector>

namespace kel::test {

struct SkinPoint
{
  gp_Pnt point;
  gp_Vec normal;   // out of the body
};

class Skin
{
public:
  static constexpr double kStray = 0.005;   // at most between triangles and faces

  explicit Skin(const std::vector<TopoDS_Shape>& faces);

  std::vector<SkinPoint> samples(size_t face, int count, std::mt19937& random) const;   // evenly spread
  double distanceTo(const gp_Pnt& point) const;
  bool surrounds(const gp_Pnt& point) const;   // for closed skins

private:
  std::vector<Triangle> m_triangles;
  std::vector<size_t> m_firstOf;   // of each face, and the end
};

}   // namespace kel::test
