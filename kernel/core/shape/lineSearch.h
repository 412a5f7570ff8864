// Intersections of straight lines with surfaces other than planes, cylinders, cones, spheres and tori.
//
// Extruded and revolved surfaces are searched by their outlines (outlineSearch.h). On others, the engine approximates a whole face
// by one mesh. For a long spring, this is so far from the surface that almost every part of it has to be examined. Here each span
// of the surface has a bounding box of its own, so a line costs only as much as the spans near it. Splines are searched exactly
// (spanSearch.h), other surfaces by a mesh for each span.
#pragma once

#include "outlineSearch.h"
#include "spanSearch.h"

#include <Bnd_Box.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

class IntCurveSurface_ThePolyhedronOfHInter;

namespace kel {

struct Box
{
  gp_XYZ low, high;

  explicit Box(const Bnd_Box& box) : low(box.CornerMin().XYZ()), high(box.CornerMax().XYZ()) {}

  bool meets(const Box& other) const
  {
    for (int i = 1; i <= 3; ++i)
      if (low.Coord(i) > other.high.Coord(i) || high.Coord(i) < other.low.Coord(i))
        return false;
    return true;
  }

  // Returns the range of the line's parameter within the box. False if the line misses it.
  bool meets(const gp_Lin& line, double& from, double& to) const
  {
    from = -1e100;
    to = 1e100;
    for (int i = 1; i <= 3; ++i)
    {
      const double start = line.Location().Coord(i), step = line.Direction().Coord(i);
      const double a = (low.Coord(i) - start) / step, b = (high.Coord(i) - start) / step;
      from = std::max(from, std::min(a, b));
      to = std::min(to, std::max(a, b));
    }
    return from <= to;
  }
  bool meets(const gp_Lin& line) const
  {
    double from, to;
    return meets(line, from, to);
  }
};

class LineSearch
{
public:
  explicit LineSearch(const TopoDS_Face& face);

  // Returns the intersections within the parameter range of the face. Its loops are ignored.
  std::vector<LineIntersection> intersectionsWith(const gp_Lin& line);

private:
  struct Patch
  {
    double u0, u1, v0, v1;
    Box box;
    std::shared_ptr<SpanSearch> span;      // for a spline surface; created when a line comes near, as are the next two
    Handle(GeomAdaptor_Surface) surface;   // for any other surface, with its mesh
    std::shared_ptr<IntCurveSurface_ThePolyhedronOfHInter> mesh;
  };
  void createPatches();
  void search(Patch&, const gp_Lin&, double from, double to, std::vector<LineIntersection>&) const;

  Handle(Geom_Surface) m_surface;
  std::vector<double> m_us, m_vs;   // where spans meet
  std::optional<OutlineSearch> m_outline;
  std::vector<Patch> m_patches;
};

}   // namespace kel
