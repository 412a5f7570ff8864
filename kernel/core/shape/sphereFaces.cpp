#include "sphereFaces.h"

#include "../tolerances.h"
#include "pcurves.h"
#include "shapes.h"

#include <BOPTools_AlgoTools2D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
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

// Returns the angle between a place on the unit sphere and a half circle from pole to pole. The place is given by its coordinates:
// `aside` is perpendicular to the plane of the circle, `ahead` points to the middle of the half circle, `up` to a pole.
double angleFromHalf(double aside, double ahead, double up)
{
  return ahead > 0 ? std::asin(std::min(1., std::abs(aside))) : std::acos(std::min(1., std::abs(up)));
}

// Returns a spherical surface whose seam and poles keep as far as possible from the borders. Null if they are always too close.
// `steps` sets how finely directions are tried.
Handle(Geom_Surface) withSeamClearOf(const gp_Sphere& sphere, const std::vector<TopoDS_Shape>& borders, int steps)
{
  constexpr int kPlaces = 24;
  const int turns = 6 * steps;
  constexpr double kLeast = 0.02;   // radians
  const gp_XYZ middle = sphere.Location().XYZ();
  std::vector<std::vector<gp_XYZ>> lines;
  for (const TopoDS_Shape& border : borders)
  {
    const BRepAdaptor_Curve curve(TopoDS::Edge(border));
    const double first = curve.FirstParameter(), last = curve.LastParameter();
    lines.emplace_back();
    for (int i = 0; i <= kPlaces; ++i)
      lines.back().push_back((curve.Value(first + (last - first) * i / kPlaces).XYZ() - middle).Normalized());
  }
  // Returns the angle between the borders and the half circle from pole to pole through `out`; 0 if they cross it.
  const auto clearOf = [&](const gp_Dir& out, const gp_Dir& pole) {
    const gp_XYZ across = out.XYZ().Crossed(pole.XYZ());
    double nearest = M_PI;
    for (const std::vector<gp_XYZ>& line : lines)
      for (size_t i = 0; i < line.size(); ++i)
      {
        const double aside = line[i].Dot(across), ahead = line[i].Dot(out.XYZ());
        nearest = std::min(nearest, angleFromHalf(aside, ahead, line[i].Dot(pole.XYZ())));
        if (i > 0 && aside * line[i - 1].Dot(across) <= 0 && ahead + line[i - 1].Dot(out.XYZ()) > 0)
          return 0.;
      }
    return nearest;
  };
  const gp_Ax3& axes = sphere.Position();
  const double hand = axes.Direct() ? 1 : -1;   // 1 for a right-handed surface, -1 for that of a mirrored body
  double best = kLeast;
  std::optional<gp_Ax3> turned;
  for (int x = -steps; x <= steps; ++x)
    for (int y = -steps; y <= steps; ++y)
      for (int z = -steps; z <= steps; ++z)
      {
        if (std::max({std::abs(x), std::abs(y), std::abs(z)}) < steps)
          continue;
        const gp_Dir out(axes.XDirection().XYZ() * x + axes.YDirection().XYZ() * y + axes.Direction().XYZ() * z);
        const gp_Dir side = out.XYZ().Crossed((x == 0 && y == 0 ? axes.XDirection() : axes.Direction()).XYZ()) * hand;
        for (int i = 0; i < turns; ++i)
        {
          const gp_Dir pole = side.Rotated(gp_Ax1(sphere.Location(), out), hand * M_PI * i / turns);
          // Only a clearly better direction replaces an earlier one, so the choice does not depend on rounding, and is the same
          // wherever the sphere is.
          if (const double clear = clearOf(out, pole); clear > best + kSamePlace)
          {
            best = clear;
            turned = gp_Ax3(sphere.Location(), pole, out);
          }
        }
      }
  if (!turned)
    return {};
  if (hand < 0)
    turned->YReverse();
  return new Geom_SphericalSurface(*turned, sphere.Radius());
}

// Gives all borders a pcurve on the surface. False if one of them has none there.
bool layOnSphere(const Shapes& borders, const TopoDS_Face& ground)
{
  for (const TopoDS_Shape& border : borders)
  {
    const TopoDS_Edge& edge = TopoDS::Edge(border);
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    Handle(Geom2d_Curve) line = projectedPcurve(BRep_Tool::Surface(ground), curve, first, last);
    if (line.IsNull())
      return false;
    BOPTools_AlgoTools2D::AdjustPCurveOnFace(ground, first, last, line, line);
    BRep_Builder().UpdateEdge(edge, line, ground, std::max(BRep_Tool::Tolerance(edge), kSamePlace));
  }
  return true;
}

// Returns the borders that follow each other from a vertex on, in their order.
Shapes loopFrom(const TopoDS_Vertex& corner, Shapes borders)
{
  Shapes loop;
  TopoDS_Vertex here = corner;
  const auto startsHere = [&](const TopoDS_Shape& border) {
    return TopExp::FirstVertex(TopoDS::Edge(border), true).IsSame(here);
  };
  while (true)
  {
    const auto next = std::find_if(borders.begin(), borders.end(), startsHere);
    if (next == borders.end())
      return loop;
    loop.push_back(*next);
    borders.erase(next);
    here = TopExp::LastVertex(TopoDS::Edge(loop.back()), true);
  }
}

// Shifts the pcurves of a loop by whole periods so that each begins where the one before has ended. A loop that starts at the seam
// may cross it and come back.
void unroll(const Shapes& loop, gp_Pnt2d place, const TopoDS_Face& ground)
{
  for (const TopoDS_Shape& border : loop)
  {
    const TopoDS_Edge& edge = TopoDS::Edge(border);
    double from = 0, to = 0;
    const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(edge, ground, from, to);
    if (edge.Orientation() == TopAbs_REVERSED)
      std::swap(from, to);
    const gp_Vec2d periods = periodsBetween(BRep_Tool::Surface(ground), pcurve->Value(from), place);
    BRep_Builder().UpdateEdge(edge, Handle(Geom2d_Curve)::DownCast(pcurve->Translated(periods)), ground,
                              BRep_Tool::Tolerance(edge));
    place = pcurve->Value(to).Translated(periods);
  }
}

// The borders as short steps on the sphere, each from one radius vector to the next, counter-clockwise around what they enclose.
using Steps = std::vector<std::pair<gp_Vec, gp_Vec>>;

Steps stepsAlong(const gp_Sphere& sphere, const Shapes& borders)
{
  Steps steps;
  for (const TopoDS_Shape& border : borders)
  {
    constexpr int kSteps = 24;
    const BRepAdaptor_Curve curve(TopoDS::Edge(border));
    const double first = curve.FirstParameter(), step = (curve.LastParameter() - first) / kSteps;
    for (int i = 0; i < kSteps; ++i)
    {
      gp_Vec from(sphere.Location(), curve.Value(first + i * step)),
        to(sphere.Location(), curve.Value(first + (i + 1) * step));
      if ((border.Orientation() == TopAbs_REVERSED) == sphere.Position().Direct())
        std::swap(from, to);
      steps.emplace_back(from, to);
    }
  }
  return steps;
}

struct Turn
{
  double sum = 0, largest = 0;   // sum of the angles by which the steps go around an axis, and the largest of them
};

Turn turnAround(const gp_Vec& axis, const Steps& steps)
{
  Turn turn;
  for (const auto& [from, to] : steps)
  {
    const double angle = std::atan2(from.Crossed(to).Dot(axis), from.Dot(to) - from.Dot(axis) * to.Dot(axis));
    turn.sum += angle;
    turn.largest = std::max(turn.largest, std::abs(angle));
  }
  return turn;
}

// True if the borders certainly go around neither pole of this axis: around one pole the angles add up to a full turn. After a
// large step nothing is certain, for it may have passed a pole on the wrong side.
bool surelyGoAroundNone(const gp_Vec& up, const Steps& steps)
{
  const Turn turn = turnAround(up.Normalized(), steps);
  return turn.largest < 1 && std::abs(turn.sum) < 1;
}

// Returns the direction from the centre to the pole that the borders go around. A null vector if they certainly go around none.
gp_Vec poleWithin(const gp_Sphere& sphere, const Steps& steps)
{
  gp_Vec up;
  for (const auto& [from, to] : steps)
    up += from.Crossed(to);
  return up.Magnitude() < kSamePlace * sphere.Area() || surelyGoAroundNone(up, steps) ? gp_Vec() : up;
}

// Returns the direction from the centre to a pole within the borders, such that the half circle from there through the corner to
// the opposite pole meets the borders in the corner only. Of several poles, the one whose half circle is farthest from the borders.
// A null vector if there is none.
gp_Vec poleBeyond(const gp_Vec& corner, const Steps& steps)
{
  constexpr int kDirections = 24;
  constexpr double kLeast = 0.02, kAtCorner = 1e-6;   // radians
  const gp_Dir out(corner);
  double best = kLeast;
  gp_Vec pole;
  for (int i = 0; i < kDirections; ++i)
  {
    const gp_Dir across = gp_Ax2({}, out).XDirection().Rotated({{}, out}, 2 * M_PI * i / kDirections);
    const gp_Dir ahead = across.Crossed(out);
    // Find where the great circle through the corner crosses the borders, as angles from the corner: the first crossing within half
    // a turn, and the last one after it.
    double first = M_PI, last = M_PI;
    for (const auto& [from, to] : steps)
    {
      const double here = from.Dot(across), there = to.Dot(across);
      if ((here < 0) == (there < 0))
        continue;
      const gp_Vec crossing = from * std::abs(there) + to * std::abs(here);
      double angle = std::atan2(crossing.Dot(ahead), crossing.Dot(out));
      if (std::abs(angle) < kAtCorner)
        continue;
      angle += angle < 0 ? 2 * M_PI : 0;
      first = std::min(first, angle);
      last = std::max(last, angle);
    }
    if (last - M_PI > first)
      continue;
    const double up = (last - M_PI + first) / 2;
    const gp_Dir top = out.Rotated({{}, across}, up), middle = out.Rotated({{}, across}, up - M_PI_2);
    double clear = M_PI;   // relative to the distance from the corner, because the borders start there
    for (const auto& [from, to] : steps)
      if (const gp_Dir place(from); place.Angle(out) > kAtCorner)
        clear = std::min(clear, angleFromHalf(place.Dot(across), place.Dot(middle), place.Dot(top)) / place.Angle(out));
    if (clear > best + kSamePlace && turnAround(top, steps).sum > M_PI)
    {
      best = clear;
      pole = top;
    }
  }
  return pole;
}

// Makes the face with a seam that leads from the corner to a pole inside the face. Null if that does not work.
TopoDS_Shape wholeAroundPole(const gp_Sphere& sphere, const gp_Vec& up, Shapes borders, const TopoDS_Vertex& corner,
                             const FaceFromBorders& enclosedOn)
{
  const gp_Pnt centre = sphere.Location(), place = BRep_Tool::Pnt(corner);
  const Shapes loop = loopFrom(corner, borders);
  // The seam must start on the loop that goes around the pole. Check this first: making the face takes long, and parts with many
  // holes have many corners.
  if (up.IsParallel({centre, place}, kSmoothAngle) || surelyGoAroundNone(up, stepsAlong(sphere, loop)))
    return {};
  gp_Ax3 axes(centre, up, gp_Vec(centre, place));
  if (!sphere.Position().Direct())
    axes.YReverse();
  const Handle(Geom_SphericalSurface) surface = new Geom_SphericalSurface(axes, sphere.Radius());
  const TopoDS_Face ground = BRepBuilderAPI_MakeFace(surface, Precision::Confusion());
  if (!layOnSphere(borders, ground))
    return {};
  const double height = M_PI_2 - gp_Vec(centre, place).Angle(up);
  unroll(loop, {0, height}, ground);

  TopoDS_Vertex pole;
  BRep_Builder().MakeVertex(pole, surface->Value(0, M_PI_2), Precision::Confusion());
  const TopoDS_Edge seam = makeSeam(ground, false, 0, {height, corner}, {M_PI_2, pole}),
                    atPole = makeDegenerateEdge(ground, pole, M_PI_2, 0, 2 * M_PI);
  for (const TopoDS_Shape& edge :
       {seam.Oriented(TopAbs_FORWARD), seam.Oriented(TopAbs_REVERSED), atPole.Oriented(TopAbs_REVERSED)})
    borders.push_back(edge);
  return enclosedOn(ground, borders);
}

// Makes the face with a seam that starts at one of these corners, the first from which it can reach a pole. Null if there is none.
TopoDS_Shape wholeFromCorner(const gp_Sphere& sphere, const Shapes& borders, const Shapes& corners,
                             const FaceFromBorders& enclosedOn, bool areOneFace)
{
  const Steps steps = stepsAlong(sphere, borders);
  const auto wholeFrom = [&](const TopoDS_Shape& corner, const gp_Vec& up) {
    const TopoDS_Shape whole = wholeAroundPole(sphere, up, borders, TopoDS::Vertex(corner), enclosedOn);
    return !whole.IsNull() && BRepCheck_Analyzer(whole).IsValid() ? whole : TopoDS_Shape();
  };
  if (areOneFace)
  {
    // Try only the first corner with a free way to a pole. Each attempt takes long, parts with many holes have many corners, and
    // what makes one attempt fail makes all fail.
    for (const TopoDS_Shape& corner : corners)
      if (const gp_Vec up = poleBeyond({sphere.Location(), BRep_Tool::Pnt(TopoDS::Vertex(corner))}, steps);
          up.Magnitude() > 0)
        return wholeFrom(corner, up);
  }
  else if (const gp_Vec up = poleWithin(sphere, steps); up.Magnitude() > 0)
    for (const TopoDS_Shape& corner : corners)
      if (const TopoDS_Shape whole = wholeFrom(corner, up); !whole.IsNull())
        return whole;
  return {};
}

}   // namespace

bool lieOnOneSphere(const TopoDS_Face& a, const TopoDS_Face& b)
{
  const BRepAdaptor_Surface one(a, false), other(b, false);
  return one.GetType() == GeomAbs_Sphere && other.GetType() == GeomAbs_Sphere &&
         std::abs(one.Sphere().Radius() - other.Sphere().Radius()) < Precision::Confusion() &&
         one.Sphere().Location().Distance(other.Sphere().Location()) < Precision::Confusion();
}

TopoDS_Shape faceOnSphere(const gp_Sphere& sphere, std::vector<TopoDS_Shape> borders,
                          const std::vector<TopoDS_Shape>& oldSeam, const EdgesAtVertices& edgesAt,
                          const FaceFromBorders& enclosedOn, bool areOneFace)
{
  borders.erase(std::remove_if(borders.begin(), borders.end(),
                               [](const TopoDS_Shape& edge) { return BRep_Tool::Degenerated(TopoDS::Edge(edge)); }),
                borders.end());
  if (borders.empty())
    return {};
  TopoDS_Face ground;
  bool canBeLaid = true;
  const auto enclosedClearOfSeam = [&](int steps) -> TopoDS_Shape {
    const Handle(Geom_Surface) clear = withSeamClearOf(sphere, borders, steps);
    if (clear.IsNull())
      return {};
    ground = BRepBuilderAPI_MakeFace(clear, Precision::Confusion());
    canBeLaid = layOnSphere(borders, ground);
    return canBeLaid ? enclosedOn(ground, borders) : TopoDS_Shape();
  };
  if (const TopoDS_Shape whole = enclosedClearOfSeam(1); !whole.IsNull() || !canBeLaid)
    return whole;
  // A face of half the sphere or more always contains part of the seam. Let this end at a vertex that exists anyway.
  Shapes corners = entitiesOf(compoundOf(borders), TopAbs_VERTEX);
  const TopTools_MapOfShape ends = mapOf(entitiesOf(compoundOf(oldSeam), TopAbs_VERTEX));
  TopTools_MapOfShape own = mapOf(borders);
  own.Unite(mapOf(oldSeam));
  std::stable_partition(corners.begin(), corners.end(), [&](const TopoDS_Shape& corner) {
    const TopTools_ListOfShape& edges = edgesAt.FindFromKey(corner);
    return !ends.Contains(corner) ||
           std::any_of(edges.begin(), edges.end(), [&](const auto& edge) { return !own.Contains(edge); });
  });
  if (const TopoDS_Shape whole = wholeFromCorner(sphere, borders, corners, enclosedOn, areOneFace); !whole.IsNull())
    return whole;
  // Otherwise the whole seam may lie inside the face, clear of all borders.
  constexpr int kSmallSteps = 4;
  if (ground.IsNull() && areOneFace)
    if (const TopoDS_Shape whole = enclosedClearOfSeam(kSmallSteps); !whole.IsNull() || !canBeLaid)
      return whole;
  if (ground.IsNull())
    return {};
  for (TopExp_Explorer edge(ground, TopAbs_EDGE); edge.More(); edge.Next())
    borders.push_back(edge.Current());
  return enclosedOn(ground, borders);
}

}   // namespace kel
