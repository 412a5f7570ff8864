#include "withMovedSeam.h"

#include "../tolerances.h"
#include "pcurves.h"
#include "shapes.h"
#include "surfaceSeams.h"

#include <BOPTools_AlgoTools2D.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// New start values for the parameters of a surface. In a direction without one, the seam stays.
struct Begin
{
  std::optional<double> u, v;
};

double middleOf(const TopoDS_Edge& edge)
{
  double first = 0, last = 0;
  BRep_Tool::Range(edge, first, last);
  return (first + last) / 2;
}

// Returns by how much u changes from the surface of a piece to that of the ground, whose seam was moved to `begin`. Nothing if
// these are not the same surface.
std::optional<double> turnOf(const TopoDS_Edge& edge, const TopoDS_Shape& piece, const TopoDS_Face& ground,
                             double begin)
{
  const Handle(Geom2d_Curve) pcurve = pcurveOf(edge, piece);
  // A degenerate edge is a single point, whose projection has no definite u. Its pcurve tells the shift.
  if (const BRepAdaptor_Surface free(ground, false); free.GetType() > GeomAbs_Torus || BRep_Tool::Degenerated(edge))
  {
    const double start = free.FirstUParameter(), round = free.LastUParameter() - start;
    return start - begin - round * std::floor((pcurve->Value(middleOf(edge)).X() - begin) / round);
  }
  const BRepAdaptor_Surface old(TopoDS::Face(piece), false);
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(ground);
  ShapeAnalysis_Surface places(surface);
  double first = 0, last = 0, turn = 0;
  BRep_Tool::Range(edge, first, last);
  for (const double share : {0.5, 0.2, 0.9})
  {
    const gp_Pnt2d here = pcurve->Value(first + (last - first) * share),
                   there = places.ValueOfUV(old.Value(here.X(), here.Y()), Precision::Confusion());
    gp_Vec2d shift(here, there);
    if (share == 0.5)
      turn = shift.X();
    shift.SetX(std::remainder(shift.X() - turn, 2 * M_PI));
    if (surface->IsVPeriodic())
      shift.SetY(std::remainder(shift.Y(), surface->VPeriod()));
    if (std::abs(shift.X()) > kRounding || std::abs(shift.Y()) > kRounding * (1 + std::abs(here.Y())))
      return {};
  }
  return turn;
}

// Gives an edge its pcurve on the surface with the new seam; two if the edge is a seam that stays. False if it is not the same
// surface.
bool takeOver(const TopoDS_Edge& edge, const TopoDS_Shape& piece, const TopoDS_Face& ground, const Begin& begin)
{
  const Handle(Geom2d_Curve) pcurve = pcurveOf(edge, piece);
  if (pcurve.IsNull())
    return false;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(ground);
  gp_Vec2d shift;
  if (begin.u)
  {
    const std::optional<double> turn = turnOf(edge, piece, ground, *begin.u);
    if (!turn)
      return false;
    shift.SetX(*turn);
  }
  if (begin.v)
  {
    double left = 0, right = 0, low = 0, high = 0;
    surface->Bounds(left, right, low, high);
    shift.SetY((low - high) * std::floor((pcurve->Value(middleOf(edge)).Y() - *begin.v) / (high - low)));
  }
  const auto moved = [&](const TopoDS_Shape& side) {
    return Handle(Geom2d_Curve)::DownCast(pcurveOf(side, piece)->Translated(shift));
  };
  if (BRep_Tool::IsClosed(edge, TopoDS::Face(piece)))
    BRep_Builder().UpdateEdge(edge, moved(edge.Oriented(TopAbs_FORWARD)), moved(edge.Oriented(TopAbs_REVERSED)),
                              surface, {}, BRep_Tool::Tolerance(edge));
  else
    BRep_Builder().UpdateEdge(edge, moved(edge), surface, {}, BRep_Tool::Tolerance(edge));
  if (double first = 0, last = 0; BRep_Tool::Degenerated(edge))
  {
    BRep_Tool::Range(edge, TopoDS::Face(piece), first, last);
    BRep_Builder().Range(edge, surface, {}, first, last);
  }
  return true;
}

// Returns the seams at which the tube of a torus closes.
TopTools_MapOfShape seamsOfTube(const std::vector<TopoDS_Shape>& pieces, const TopTools_MapOfShape& seams)
{
  TopTools_MapOfShape found;
  if (!ClosedDirections(BRep_Tool::Surface(TopoDS::Face(pieces[0]))).v)
    return found;
  for (const TopoDS_Shape& piece : pieces)
    for (const TopoDS_Shape& edge : entitiesOf(piece, TopAbs_EDGE))
      if (const Handle(Geom2d_Curve) pcurve = seams.Contains(edge) ? pcurveOf(edge, piece) : nullptr; !pcurve.IsNull())
      {
        double first = 0, last = 0;
        BRep_Tool::Range(TopoDS::Edge(edge), first, last);
        const gp_Vec2d step(pcurve->Value(first), pcurve->Value(last));
        if (std::abs(step.Y()) < std::abs(step.X()))
          found.Add(edge);
      }
  return found;
}

// Returns the new seams of a face that goes all around a torus in both directions, each in both orientations.
std::vector<TopoDS_Shape> beginningsOf(const TopoDS_Face& ground, const gp_Pnt2d& place)
{
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(ground);
  double left = 0, right = 0, low = 0, high = 0;
  surface->Bounds(left, right, low, high);
  const double begin = surface->IsVPeriodic() ? place.Y() : low;
  TopoDS_Vertex corner;
  BRep_Builder().MakeVertex(corner, surface->Value(left, begin), Precision::Confusion());
  const TopoDS_Edge alongU = makeSeam(ground, true, begin, {left, corner}, {right, corner}),
                    alongV = makeSeam(ground, false, left, {begin, corner}, {begin + high - low, corner});
  return {alongU, alongU.Reversed(), alongV, alongV.Reversed()};
}

// Joins the two degenerate edges that an apex or pole had on both sides of a seam.
void joinDegenerateEdges(WithMovedSeam& aside)
{
  const auto degenerate =
    std::stable_partition(aside.borders.begin(), aside.borders.end(),
                          [](const TopoDS_Shape& edge) { return !BRep_Tool::Degenerated(TopoDS::Edge(edge)); });
  if (aside.borders.end() - degenerate != 2 ||
      !TopExp::FirstVertex(TopoDS::Edge(degenerate[0])).IsSame(TopExp::FirstVertex(TopoDS::Edge(degenerate[1]))))
    return;
  double start = HUGE_VAL, end = -HUGE_VAL, height = 0;
  for (const int i : {0, 1})
  {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) pcurve =
      BRep_Tool::CurveOnSurface(TopoDS::Edge(degenerate[i]), aside.ground, first, last);
    for (const double at : {first, last})
    {
      start = std::min(start, pcurve->Value(at).X());
      end = std::max(end, pcurve->Value(at).X());
    }
    height = pcurve->Value(first).Y();
  }
  const TopoDS_Vertex corner = TopExp::FirstVertex(TopoDS::Edge(degenerate[0]));
  degenerate[0] = makeDegenerateEdge(aside.ground, corner, height, start, end).Oriented(degenerate[0].Orientation());
  aside.borders.pop_back();
}

}   // namespace

std::optional<WithMovedSeam> withMovedSeam(const std::vector<TopoDS_Shape>& pieces, const TopTools_MapOfShape& seams)
{
  const TopoDS_Face& first = TopoDS::Face(pieces[0]);
  const TopTools_MapOfShape ofTube = seamsOfTube(pieces, seams);
  std::vector<TopoDS_Shape> uses;   // the edges of all pieces, oriented as these use them
  for (const TopoDS_Shape& piece : pieces)
    for (TopExp_Explorer edge(piece.Oriented(TopAbs_FORWARD), TopAbs_EDGE); edge.More(); edge.Next())
      uses.push_back(edge.Current());

  const Handle(Geom_Surface) old = BRep_Tool::Surface(first);
  Begin begin;
  std::optional<gp_Pnt2d> corner;   // common start of both seams, if both are new
  if (goAroundInUAndV(pieces, old))
  {
    corner = placeBesideOpenings(pieces, seams);
    if (!corner)
      return {};
    begin = {corner->X(), corner->Y()};
  }
  else if (std::any_of(uses.begin(), uses.end(),
                       [&](const auto& edge) { return seams.Contains(edge) && !ofTube.Contains(edge); }))
    begin.u = uncoveredU(pieces, old);
  if (!corner && !ofTube.IsEmpty())
    begin.v = uncoveredV(pieces, old);
  if (!begin.u && !begin.v)
    return {};
  Handle(Geom_Surface) surface = begin.u ? withSeamAtU(old, *begin.u) : old;
  if (begin.v && !surface.IsNull())
    surface = withSeamAtV(surface, *begin.v);
  if (surface.IsNull())
    return {};

  WithMovedSeam aside;
  BRep_Builder().MakeFace(aside.ground, surface, BRep_Tool::Tolerance(first));
  std::copy_if(uses.begin(), uses.end(), std::back_inserter(aside.borders), [&](const TopoDS_Shape& edge) {
    return !seams.Contains(edge) || !(ofTube.Contains(edge) ? begin.v : begin.u);
  });
  const auto isPassedTwice = [&](const TopoDS_Shape& edge) {
    return std::count_if(uses.begin(), uses.end(), [&](const auto& use) { return use.IsSame(edge); }) > 1;
  };
  const TopTools_MapOfShape staying = mapOf(aside.borders);
  for (const TopoDS_Shape& piece : pieces)
    for (TopExp_Explorer walk(piece.Oriented(TopAbs_FORWARD), TopAbs_EDGE); walk.More(); walk.Next())
    {
      const TopoDS_Edge& edge = TopoDS::Edge(walk.Current());
      const bool hasPlace = BRep_Tool::IsClosed(edge, TopoDS::Face(piece)) || !isPassedTwice(edge);
      if (staying.Contains(edge) && !(hasPlace && takeOver(edge, piece, aside.ground, begin)))
        BOPTools_AlgoTools2D::BuildPCurveForEdgeOnFace(edge, aside.ground);
    }
  joinDegenerateEdges(aside);
  if (corner)
    for (const TopoDS_Shape& line : beginningsOf(aside.ground, *corner))
      aside.borders.push_back(line);
  return aside;
}

}   // namespace kel
