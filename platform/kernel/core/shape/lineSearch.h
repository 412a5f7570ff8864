// Where straight lines pass a surface that has no formula.
//
// On extruded and revolved surfaces its outline tells. On others the engine spreads one net over a whole face, however long
// that is. On a spring the net then lies far from the surface, and nearly every piece of it has to be looked at. Here each span
// of the surface has a box of its own, so that a line costs as much as the spans it comes near. Splines are searched exactly
// (spanSearch.h), other surfaces by a net for each span.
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
    for (int i = 1; i <= 3; i++)
      if (low.Coord(i) > other.high.Coord(i) || high.Coord(i) < other.low.Coord(i))
        return false;
    return true;
  }

  // Between which lengths the line is inside; false when it never is.
  bool meets(const gp_Lin& line, double& from, double& to) const
  {
    from = -1e100;
    to = 1e100;
    for (int i = 1; i <= 3; i++)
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

  // Within the range of the face's parameters; its loops do not count.
  std::vector<LinePlace> along(const gp_Lin& line);

private:
  struct Patch
  {
    double u0, u1, v0, v1;
    Box box;
    std::shared_ptr<SpanSearch> span;      // of a spline. All is made when a line comes near.
    Handle(GeomAdaptor_Surface) surface;   // or of another surface, with its net
    std::shared_ptr<IntCurveSurface_ThePolyhedronOfHInter> net;
  };
  void spreadNets();
  void search(Patch&, const gp_Lin&, double from, double to, std::vector<LinePlace>&) const;

  Handle(Geom_Surface) m_surface;
  std::vector<double> m_us, m_vs;   // where spans meet
  std::optional<OutlineSearch> m_outline;
  std::vector<Patch> m_patches;
};

}   // namespace kel
