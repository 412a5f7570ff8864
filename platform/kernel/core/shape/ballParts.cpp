#include "ballParts.h"

#include "../tolerances.h"
#include "edgeOnSurface.h"
#include "shapes.h"

#include <BOPTools_AlgoTools2D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace kel {

namespace {

using Shapes = std::vector<TopoDS_Shape>;

// A ball whose seam and poles keep clear of borders on it. Null where there is no way between them.
Handle(Geom_Surface) withSeamClearOf(const gp_Sphere& ball, const std::vector<TopoDS_Shape>& borders)
{
  constexpr int kPlaces = 24, kTurns = 6;
  constexpr double kLeast = 0.02;   // radians
  const gp_XYZ middle = ball.Location().XYZ();
  std::vector<std::vector<gp_XYZ>> lines;
  for (const TopoDS_Shape& border : borders)
  {
    const BRepAdaptor_Curve curve(TopoDS::Edge(border));
    const double first = curve.FirstParameter(), last = curve.LastParameter();
    lines.emplace_back();
    for (int i = 0; i <= kPlaces; i++)
      lines.back().push_back((curve.Value(first + (last - first) * i / kPlaces).XYZ() - middle).Normalized());
  }
  // How far the borders keep from half a circle that leads from pole to pole by way of `out`.
  const auto clearOf = [&](const gp_Dir& out, const gp_Dir& pole) {
    const gp_XYZ across = out.XYZ().Crossed(pole.XYZ());
    double nearest = M_PI;
    for (const std::vector<gp_XYZ>& line : lines)
      for (size_t i = 0; i < line.size(); i++)
      {
        const double aside = line[i].Dot(across), ahead = line[i].Dot(out.XYZ()), up = line[i].Dot(pole.XYZ());
        nearest = std::min(nearest, ahead > 0 ? std::asin(std::min(1., std::abs(aside)))
                                              : std::acos(std::min(1., std::abs(up))));
        if (i > 0 && aside * line[i - 1].Dot(across) <= 0 && ahead + line[i - 1].Dot(out.XYZ()) > 0)
          return 0.;
      }
    return nearest;
  };
  const gp_Ax3& axes = ball.Position();
  const double hand = axes.Direct() ? 1 : -1;   // a mirrored body has the other
  double best = kLeast;
  std::optional<gp_Ax3> turned;
  for (const double x : {-1., 0., 1.})
    for (const double y : {-1., 0., 1.})
      for (const double z : {-1., 0., 1.})
      {
        if (x == 0 && y == 0 && z == 0)
          continue;
        const gp_Dir out(axes.XDirection().XYZ() * x + axes.YDirection().XYZ() * y + axes.Direction().XYZ() * z);
        const gp_Dir side = out.XYZ().Crossed((x == 0 && y == 0 ? axes.XDirection() : axes.Direction()).XYZ()) * hand;
        for (int i = 0; i < kTurns; i++)
        {
          const gp_Dir pole = side.Rotated(gp_Ax1(ball.Location(), out), hand * M_PI * i / kTurns);
          // Of several that are as good the first: it is the same wherever the ball stands.
          if (const double clear = clearOf(out, pole); clear > best + kSamePlace)
          {
            best = clear;
            turned = gp_Ax3(ball.Location(), pole, out);
          }
        }
      }
  if (!turned)
    return {};
  if (hand < 0)
    turned->YReverse();
  return new Geom_SphericalSurface(*turned, ball.Radius());
}

// False when one has no place there.
bool layOnBall(const Shapes& borders, const TopoDS_Face& ground)
{
  for (const TopoDS_Shape& border : borders)
  {
    const TopoDS_Edge& edge = TopoDS::Edge(border);
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    Handle(Geom2d_Curve) line = curveOn(BRep_Tool::Surface(ground), curve, first, last);
    if (line.IsNull())
      return false;
    BOPTools_AlgoTools2D::AdjustPCurveOnFace(ground, first, last, line, line);
    BRep_Builder().UpdateEdge(edge, line, ground, std::max(BRep_Tool::Tolerance(edge), kSamePlace));
  }
  return true;
}

// A loop that begins at the seam may reach over it and come back. So each border lies where the one before has ended.
void unrollFrom(const TopoDS_Vertex& corner, gp_Pnt2d place, Shapes borders, const TopoDS_Face& ground)
{
  TopoDS_Vertex here = corner;
  const auto startsHere = [&](const TopoDS_Shape& border) {
    return TopExp::FirstVertex(TopoDS::Edge(border), true).IsSame(here);
  };
  while (true)
  {
    const auto next = std::find_if(borders.begin(), borders.end(), startsHere);
    if (next == borders.end())
      return;
    const TopoDS_Edge edge = TopoDS::Edge(*next);
    borders.erase(next);
    double from = 0, to = 0;
    const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(edge, ground, from, to);
    if (edge.Orientation() == TopAbs_REVERSED)
      std::swap(from, to);
    const gp_Vec2d rounds = roundsBetween(BRep_Tool::Surface(ground), path->Value(from), place);
    BRep_Builder().UpdateEdge(edge, Handle(Geom2d_Curve)::DownCast(path->Translated(rounds)), ground,
                              BRep_Tool::Tolerance(edge));
    place = path->Value(to).Translated(rounds);
    here = TopExp::LastVertex(edge, true);
  }
}

// Up to the pole that the borders go around; null where they surely go around none.
gp_Vec poleWithin(const gp_Sphere& ball, const Shapes& borders)
{
  std::vector<std::pair<gp_Vec, gp_Vec>> steps;
  for (const TopoDS_Shape& border : borders)
  {
    constexpr int kSteps = 24;
    const BRepAdaptor_Curve curve(TopoDS::Edge(border));
    const double first = curve.FirstParameter(), step = (curve.LastParameter() - first) / kSteps;
    for (int i = 0; i < kSteps; i++)
    {
      gp_Vec from(ball.Location(), curve.Value(first + i * step)),
        to(ball.Location(), curve.Value(first + (i + 1) * step));
      if ((border.Orientation() == TopAbs_REVERSED) == ball.Position().Direct())
        std::swap(from, to);
      steps.emplace_back(from, to);
    }
  }
  gp_Vec up;
  for (const auto& [from, to] : steps)
    up += from.Crossed(to);
  if (up.Magnitude() < kSamePlace * ball.Area())
    return {};
  const gp_Vec axis = up.Normalized();
  double turn = 0, largest = 0;
  for (const auto& [from, to] : steps)
  {
    const double angle = std::atan2(from.Crossed(to).Dot(axis), from.Dot(to) - from.Dot(axis) * to.Dot(axis));
    turn += angle;
    largest = std::max(largest, std::abs(angle));
  }
  // Who goes around one pole alone makes a whole turn. Large steps may have passed a pole on the wrong side.
  return largest < 1 && std::abs(turn) < 1 ? gp_Vec() : up;
}

// With a seam that leads from a corner to a pole in the middle.
TopoDS_Shape wholeAroundPole(const gp_Sphere& ball, const gp_Vec& up, Shapes borders, const TopoDS_Vertex& corner,
                             const Enclose& enclosedOn)
{
  const gp_Pnt centre = ball.Location(), place = BRep_Tool::Pnt(corner);
  if (up.IsParallel({centre, place}, kSmoothAngle))
    return {};
  gp_Ax3 axes(centre, up, gp_Vec(centre, place));
  if (!ball.Position().Direct())
    axes.YReverse();
  const Handle(Geom_SphericalSurface) surface = new Geom_SphericalSurface(axes, ball.Radius());
  const TopoDS_Face ground = BRepBuilderAPI_MakeFace(surface, Precision::Confusion());
  if (!layOnBall(borders, ground))
    return {};
  const double height = M_PI_2 - gp_Vec(centre, place).Angle(up);
  unrollFrom(corner, {0, height}, borders, ground);

  TopoDS_Vertex pole;
  BRep_Builder().MakeVertex(pole, surface->Value(0, M_PI_2), Precision::Confusion());
  const TopoDS_Edge seam = seamOn(ground, false, 0, {height, corner}, {M_PI_2, pole}),
                    tip = tipOn(ground, pole, M_PI_2, 0, 2 * M_PI);
  for (const TopoDS_Shape& edge :
       {seam.Oriented(TopAbs_FORWARD), seam.Oriented(TopAbs_REVERSED), tip.Oriented(TopAbs_REVERSED)})
    borders.push_back(edge);
  return enclosedOn(ground, borders);
}

}   // namespace

TopoDS_Shape partOfBall(const gp_Sphere& ball, std::vector<TopoDS_Shape> borders,
                        const std::vector<TopoDS_Shape>& oldSeam, const EdgesAtCorners& edgesAt,
                        const Enclose& enclosedOn)
{
  borders.erase(std::remove_if(borders.begin(), borders.end(),
                               [](const TopoDS_Shape& edge) { return BRep_Tool::Degenerated(TopoDS::Edge(edge)); }),
                borders.end());
  if (borders.empty())
    return {};
  TopoDS_Face ground;
  if (const Handle(Geom_Surface) clear = withSeamClearOf(ball, borders); !clear.IsNull())
  {
    ground = BRepBuilderAPI_MakeFace(clear, Precision::Confusion());
    if (!layOnBall(borders, ground))
      return {};
    if (const TopoDS_Shape whole = enclosedOn(ground, borders); !whole.IsNull())
      return whole;
  }
  // Half a ball and more has some of the seam. That can end in a corner that is there anyway, from where the way is clear.
  Shapes corners = entitiesOf(compoundOf(borders), TopAbs_VERTEX);
  const TopTools_MapOfShape ends = mapOf(entitiesOf(compoundOf(oldSeam), TopAbs_VERTEX));
  TopTools_MapOfShape own = mapOf(borders);
  own.Unite(mapOf(oldSeam));
  std::stable_partition(corners.begin(), corners.end(), [&](const TopoDS_Shape& corner) {
    const TopTools_ListOfShape& edges = edgesAt.FindFromKey(corner);
    return !ends.Contains(corner) ||
           std::any_of(edges.begin(), edges.end(), [&](const auto& edge) { return !own.Contains(edge); });
  });
  if (const gp_Vec up = poleWithin(ball, borders); up.Magnitude() > 0)
    for (const TopoDS_Shape& corner : corners)
      if (const TopoDS_Shape whole = wholeAroundPole(ball, up, borders, TopoDS::Vertex(corner), enclosedOn);
          !whole.IsNull() && BRepCheck_Analyzer(whole).IsValid())
        return whole;
  if (ground.IsNull())
    return {};
  // Or all of it.
  for (TopExp_Explorer edge(ground, TopAbs_EDGE); edge.More(); edge.Next())
    borders.push_back(edge.Current());
  return enclosedOn(ground, borders);
}

}   // namespace kel
