/*
 * Reads where each edge starts and ends in the surface's parameters, then chains edges into loops
 * until none is left, and puts the loops on an empty copy of the ground. One missing curve or
 * successor gives up the whole face.
 */
#include "pinchedFace.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>
#include <utility>

namespace kel {

namespace {

// A part of the border as it runs.
struct Border
{
  TopoDS_Edge edge;
  gp_Pnt2d start, end;
};

bool areNear(const gp_Pnt2d& one, const gp_Pnt2d& other)
{
  constexpr double kNear = 1e-3;   // another round is far more, what curves miss each other by far less
  return one.Distance(other) < kNear;
}

}   // namespace

TopoDS_Shape enclosedByPlaces(const TopoDS_Face& ground, const std::vector<TopoDS_Shape>& given)
{
  std::vector<Border> borders;
  for (const TopoDS_Shape& edge : given)
  {
    double from = 0, to = 0;
    const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge), ground, from, to);
    if (path.IsNull())
      return {};
    // The curve runs as the forward edge does, so a reversed one starts at its end.
    if (edge.Orientation() == TopAbs_REVERSED)
      std::swap(from, to);
    borders.push_back({TopoDS::Edge(edge), path->Value(from), path->Value(to)});
  }
  const BRep_Builder builder;
  TopoDS_Shape whole = ground.EmptyCopied();
  while (!borders.empty())
  {
    TopoDS_Wire loop;
    builder.MakeWire(loop);
    const gp_Pnt2d start = borders.front().start;
    gp_Pnt2d here = start;
    TopoDS_Vertex corner = TopExp::FirstVertex(borders.front().edge, true);
    do
    {
      const auto next = std::find_if(borders.begin(), borders.end(), [&](const Border& border) {
        // The corner alone would not do: on a closed surface it may lie at u = 0 and again at 2π,
        // and only the place tells which edge goes on.
        return TopExp::FirstVertex(border.edge, true).IsSame(corner) && areNear(border.start, here);
      });
      if (next == borders.end())
        return {};
      builder.Add(loop, next->edge);
      here = next->end;
      corner = TopExp::LastVertex(next->edge, true);
      // Only now, since `next` is still read above. Each round takes one edge, so the loop must
      // end.
      borders.erase(next);
    } while (!areNear(here, start));
    loop.Closed(true);
    builder.Add(whole, loop);
  }
  return whole;
}

}   // namespace kel
