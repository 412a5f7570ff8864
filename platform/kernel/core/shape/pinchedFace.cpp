#include "pinchedFace.h"

#include "../tolerances.h"
#include "seamAside.h"
#include "shapes.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// A part of the border as it runs, with the face to its left.
struct Border
{
  TopoDS_Edge edge;
  Handle(Geom2d_Curve) path;
  double from = 0, to = 0;

  gp_Pnt2d start() const { return path->Value(from); }
  gp_Pnt2d end() const { return path->Value(to); }
};

std::vector<Border> bordersOf(const std::vector<TopoDS_Shape>& pieces, const TopTools_MapOfShape& between)
{
  std::vector<Border> borders;
  for (const TopoDS_Shape& piece : pieces)
  {
    const TopoDS_Face face = TopoDS::Face(piece.Oriented(TopAbs_FORWARD));
    for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
      if (!between.Contains(walk.Current()))
      {
        Border border{TopoDS::Edge(walk.Current()), {}};
        border.path = BRep_Tool::CurveOnSurface(border.edge, face, border.from, border.to);
        if (border.path.IsNull())
          return {};
        if (border.edge.Orientation() == TopAbs_REVERSED)
          std::swap(border.from, border.to);
        borders.push_back(border);
      }
  }
  return borders;
}

// The angles of corners at which the border passes twice.
std::vector<double> narrowPlaces(const std::vector<Border>& borders)
{
  std::vector<double> angles;
  TopTools_DataMapOfShapeInteger passes;
  for (const Border& border : borders)
  {
    const TopoDS_Vertex corner = TopExp::FirstVertex(border.edge, true);
    if (int* const known = passes.ChangeSeek(corner); !known)
      passes.Bind(corner, 1);
    else if (++*known == 2)
      angles.push_back(border.start().X());
  }
  return angles;
}

// The borders on a surface that begins at this angle.
std::vector<Border> seenFrom(double angle, std::vector<Border> borders)
{
  constexpr double kTurn = 2 * M_PI;
  for (Border& border : borders)
  {
    const double middle = border.path->Value((border.from + border.to) / 2).X();
    double place = std::remainder(middle - angle, kTurn);
    if (std::abs(place) < kSamePlace)   // along the seam
      place = border.end().Y() > border.start().Y() ? kTurn : 0;
    else if (place < 0)
      place += kTurn;
    border.path = Handle(Geom2d_Curve)::DownCast(border.path->Translated(gp_Vec2d(place - middle, 0)));
  }
  return borders;
}

// Loops of borders that go on where the one before has ended, also by the parameters of the surface. None when one does not
// close.
std::vector<TopoDS_Wire> loopsOf(std::vector<Border> borders)
{
  const BRep_Builder builder;
  const auto meet = [](const gp_Pnt2d& one, const gp_Pnt2d& other) {
    constexpr double kNear = 1e-3;   // another round is far more, what curves miss each other by far less
    return one.Distance(other) < kNear;
  };
  std::vector<TopoDS_Wire> loops;
  while (!borders.empty())
  {
    TopoDS_Wire loop;
    builder.MakeWire(loop);
    const gp_Pnt2d start = borders.front().start();
    gp_Pnt2d here = start;
    TopoDS_Vertex corner = TopExp::FirstVertex(borders.front().edge, true);
    do
    {
      const auto next = std::find_if(borders.begin(), borders.end(), [&](const Border& border) {
        return TopExp::FirstVertex(border.edge, true).IsSame(corner) && meet(border.start(), here);
      });
      if (next == borders.end())
        return {};
      builder.Add(loop, next->edge);
      here = next->end();
      corner = TopExp::LastVertex(next->edge, true);
      borders.erase(next);
    } while (!meet(here, start));
    loop.Closed(true);
    loops.push_back(loop);
  }
  return loops;
}

}   // namespace

TopoDS_Shape wholeWhenPinched(const std::vector<TopoDS_Shape>& pieces, const TopTools_MapOfShape& between)
{
  const TopoDS_Face first = TopoDS::Face(pieces[0]);
  const auto turning = {GeomAbs_Cylinder, GeomAbs_Cone, GeomAbs_Torus, GeomAbs_SurfaceOfRevolution};
  if (std::find(turning.begin(), turning.end(), BRepAdaptor_Surface(first, false).GetType()) == turning.end())
    return {};
  const BRep_Builder builder;
  const std::vector<Border> borders = bordersOf(pieces, between);
  for (const double angle : narrowPlaces(borders))
  {
    const std::vector<Border> there = seenFrom(angle, borders);
    const std::vector<TopoDS_Wire> loops = loopsOf(there);
    if (loops.empty())
      continue;
    TopoDS_Face whole;
    builder.MakeFace(whole, withSeamAt(BRep_Tool::Surface(first), angle), BRep_Tool::Tolerance(first));
    for (const Border& border : there)
      builder.UpdateEdge(border.edge, border.path, whole, BRep_Tool::Tolerance(border.edge));
    for (const TopoDS_Wire& loop : loops)
      builder.Add(whole, loop);
    return whole;
  }
  return {};
}

}   // namespace kel
