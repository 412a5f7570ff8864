#include "soundness.h"

#include "../tolerances.h"
#include "planar.h"
#include "polygons.h"
#include "portions.h"
#include "shapes.h"
#include "spans.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Curve2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepCheck_Face.hxx>
#include <BRepCheck_Result.hxx>
#include <BRepCheck_Wire.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepLib.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dInt_GInter.hxx>
#include <Geom2d_Curve.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <functional>
#include <optional>

namespace kel {

namespace {

using OrientedShapes = NCollection_Map<TopoDS_Shape, TopTools_OrientedShapeMapHasher>;

// True if a cone continues beyond its apex. There it would enclose nothing, or the wrong side.
bool passesItsApex(const TopoDS_Face& face)
{
  if (BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Cone)
    return false;
  const BRepAdaptor_Surface surface(face);
  const auto radiusAt = [cone = surface.Cone()](double v) { return cone.RefRadius() + v * std::sin(cone.SemiAngle()); };
  const double low = radiusAt(surface.FirstVParameter()), high = radiusAt(surface.LastVParameter());
  const double least = std::max(Precision::Confusion(), kCurveMargin * std::max(std::abs(low), std::abs(high)));
  return std::min(low, high) < -least && std::max(low, high) > least;
}

// True if the borders of a face have passed each other, so that they enclose a negative area. The engine only notices this for a
// single loop on a surface that is not closed.
bool isTurnedInsideOut(const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face, false);
  if (face.NbChildren() == 1 && !surface.IsUPeriodic() && !surface.IsVPeriodic())
    return false;
  return roughAreaOf(face) < 0 && areaOf(face) < -Precision::Confusion() * sizeOf(face);
}

// True if the pcurve of an edge ends whole periods away from that of the next one. The engine takes such a loop for closed, and
// finds the wrong side to be the inside.
bool goesOnTurnsAway(const TopoDS_Shape& loop, const TopoDS_Face& face, const BRepAdaptor_Surface& surface)
{
  struct Passage
  {
    TopoDS_Vertex corner;
    gp_XY place;
  };
  std::vector<Passage> arrivals, departures;
  for (TopExp_Explorer walk(loop, TopAbs_EDGE); walk.More(); walk.Next())
  {
    const TopoDS_Edge& edge = TopoDS::Edge(walk.Current());
    if (edge.Orientation() != TopAbs_FORWARD && edge.Orientation() != TopAbs_REVERSED)
      continue;
    const BRepAdaptor_Curve2d pcurve(edge, face);
    Passage first = {TopExp::FirstVertex(edge), pcurve.Value(pcurve.FirstParameter()).XY()},
            last = {TopExp::LastVertex(edge), pcurve.Value(pcurve.LastParameter()).XY()};
    if (edge.Orientation() == TopAbs_REVERSED)
      std::swap(first, last);
    departures.push_back(first);
    arrivals.push_back(last);
  }
  const auto isNear = [&](const gp_XY& step) {
    return (!surface.IsUPeriodic() || std::abs(step.X()) < surface.UPeriod() / 2) &&
           (!surface.IsVPeriodic() || std::abs(step.Y()) < surface.VPeriod() / 2);
  };
  return std::any_of(arrivals.begin(), arrivals.end(), [&](const Passage& arrival) {
    return std::none_of(departures.begin(), departures.end(), [&](const Passage& next) {
      return next.corner.IsSame(arrival.corner) && isNear(next.place - arrival.place);
    });
  });
}

// True if a degenerate edge has two ends that are apart. The engine does not check degenerate edges.
bool isWidePole(const TopoDS_Edge& edge)
{
  return BRep_Tool::Degenerated(edge) &&
         BRep_Tool::Pnt(TopExp::FirstVertex(edge)).Distance(BRep_Tool::Pnt(TopExp::LastVertex(edge))) >
           2 * largestTolerance(edge);
}

bool hasGapInBorder(const TopoDS_Face& face)
{
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
    if (isWidePole(TopoDS::Edge(edge.Current())))
      return true;
  const BRepAdaptor_Surface surface(face, false);
  if (!surface.IsUPeriodic() && !surface.IsVPeriodic())
    return false;
  for (TopExp_Explorer loop(face, TopAbs_WIRE); loop.More(); loop.Next())
    if (goesOnTurnsAway(loop.Current(), face, surface))
      return true;
  return false;
}

// True if the face is a plane with a single circle around it in the right direction, which needs no further check. A union fills
// holes with such faces.
bool isDisk(const TopoDS_Face& face)
{
  const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  TopExp_Explorer edge(forward, TopAbs_EDGE);
  if (!edge.More())
    return false;
  const BRepAdaptor_Curve border(TopoDS::Edge(edge.Current()));
  const double sense = edge.Current().Orientation() == TopAbs_FORWARD ? 1 : -1;
  edge.Next();
  const std::optional<gp_Pln> plane = planeOf(forward);
  if (edge.More() || !plane || border.GetType() != GeomAbs_Circle || !border.IsClosed())
    return false;
  const gp_Ax1 axis = border.Circle().Axis();
  return plane->Distance(axis.Location()) < Precision::Confusion() &&
         plane->Axis().Direction().IsEqual(sense > 0 ? axis.Direction() : axis.Direction().Reversed(), kRounding);
}

// Larger tolerances are refused, unless an input has them already. Where surfaces hardly cross, the engine may make them "meet" by
// a tolerance as large as a face.
constexpr double kLargestGap = 5e-3;   // relative to the body's size

// Returns the largest shell of a solid. The others bound hollows.
TopoDS_Shape outerShellOf(const TopoDS_Shape& solid)
{
  TopoDS_Iterator shell(solid);
  TopoDS_Shape outer = shell.More() ? shell.Value() : TopoDS_Shape();
  for (shell.Next(); shell.More(); shell.Next())
    if (sizeOf(shell.Value()) > sizeOf(outer))
      outer = shell.Value();
  return outer;
}

// True if an edge coincides with another one, within their tolerances, from a common vertex up to the parameter `until`.
bool isBesideFromCorner(const TopoDS_Edge& edge, const TopoDS_Edge& other, double until)
{
  constexpr int kSamples = 8;
  const BRepAdaptor_Curve curve(edge);
  const double slack = std::max(kSamePlace, BRep_Tool::Tolerance(edge) + BRep_Tool::Tolerance(other));
  const auto goesFrom = [&](const TopoDS_Vertex& corner, double from) {
    const gp_Pnt start = BRep_Tool::Pnt(corner);
    const double width = BRep_Tool::Tolerance(corner);
    const auto isThere = [&](const TopoDS_Vertex& end) {
      return start.Distance(BRep_Tool::Pnt(end)) <= width + BRep_Tool::Tolerance(end);
    };
    const auto isBeside = [&](double at) {
      const gp_Pnt place = curve.Value(at);
      return place.Distance(start) <= width ||
             BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place), other).Value() <= slack;
    };
    const std::vector<double> parameters = eachDivided({from, until}, kSamples);
    return (isThere(TopExp::FirstVertex(other)) || isThere(TopExp::LastVertex(other))) &&
           std::all_of(parameters.begin(), parameters.end(), isBeside);
  };
  return goesFrom(TopExp::FirstVertex(edge), curve.FirstParameter()) ||
         goesFrom(TopExp::LastVertex(edge), curve.LastParameter());
}

// An edge on a face, and the index of its loop.
struct Border
{
  BRepAdaptor_Curve2d pcurve;
  int loop;
};

std::vector<Border> bordersOf(const TopoDS_Face& face)
{
  std::vector<Border> borders;
  int count = 0;
  for (TopExp_Explorer loop(face, TopAbs_WIRE); loop.More(); loop.Next(), ++count)
    for (TopExp_Explorer edge(loop.Current(), TopAbs_EDGE); edge.More(); edge.Next())
      borders.push_back({BRepAdaptor_Curve2d(TopoDS::Edge(edge.Current()), face), count});
  return borders;
}

// True if two edges meet at common vertices only. If they leave a vertex side by side, they coincide within tolerance for a while,
// which the engine takes for a crossing.
bool onlyMeetInCorners(const Border& one, const Border& other)
{
  const Geom2dInt_GInter meetings(one.pcurve, other.pcurve, Precision::PConfusion(), Precision::PConfusion());
  if (!meetings.IsDone())
    return false;
  std::vector<double> places;
  for (int i = 1; i <= meetings.NbPoints(); ++i)
    places.push_back(meetings.Point(i).ParamOnFirst());
  for (int i = 1; i <= meetings.NbSegments(); ++i)
    for (const IntRes2d_IntersectionPoint& end : {meetings.Segment(i).FirstPoint(), meetings.Segment(i).LastPoint()})
      places.push_back(end.ParamOnFirst());
  return std::all_of(places.begin(), places.end(),
                     [&](double at) { return isBesideFromCorner(one.pcurve.Edge(), other.pcurve.Edge(), at); });
}

// True if the curve does not intersect itself. A closed curve may meet itself at its start and end vertex.
bool onlyMeetsItselfInCorner(const BRepAdaptor_Curve2d& pcurve)
{
  const Geom2dInt_GInter meetings(pcurve, Precision::PConfusion(), Precision::PConfusion());
  if (!meetings.IsDone() || meetings.NbSegments() > 0)
    return false;
  for (int i = 1; i <= meetings.NbPoints(); ++i)
  {
    const IntRes2d_IntersectionPoint& place = meetings.Point(i);
    const auto [start, end] = std::minmax({place.ParamOnFirst(), place.ParamOnSecond()});
    if (start > pcurve.FirstParameter() + Precision::PConfusion() ||
        end < pcurve.LastParameter() - Precision::PConfusion())
      return false;
  }
  return true;
}

// True if no edge of the face crosses itself or another one.
bool onlyMeetInCorners(const TopoDS_Face& face)
{
  const std::vector<Border> borders = bordersOf(face);
  for (const Border& one : borders)
  {
    if (!onlyMeetsItselfInCorner(one.pcurve))
      return false;
    for (const Border* other = borders.data(); other != &one; ++other)
      if ((one.loop != other->loop && one.pcurve.Edge().IsSame(other->pcurve.Edge())) ||
          !onlyMeetInCorners(one, *other))
        return false;
  }
  return true;
}

// True if the face is sound apart from crossings within its loops. If the engine believes that a loop crosses itself, it checks
// nothing else about it, nor how the other loops lie in it.
bool isSoundBesidesCrossings(const TopoDS_Face& face)
{
  for (const TopoDS_Shape& loop : entitiesOf(face, TopAbs_WIRE))
  {
    BRepCheck_Wire rest(TopoDS::Wire(loop));
    if (rest.Closed() != BRepCheck_NoError || rest.Orientation(face) != BRepCheck_NoError ||
        rest.Closed2d(face) != BRepCheck_NoError)
      return false;
  }
  const BRepCheck_Status order = BRepCheck_Face(face).OrientationOfWires();
  return order == BRepCheck_NoError || order == BRepCheck_IntersectingWires;
}

std::vector<BRepCheck_Status> findingsOf(const BRepCheck_Analyzer& check, const TopoDS_Shape& part)
{
  const Handle(BRepCheck_Result)& result = check.Result(part);
  std::vector<BRepCheck_Status> all(result->Status().begin(), result->Status().end());
  for (result->InitContextIterator(); result->MoreShapeInContext(); result->NextShapeInContext())
    all.insert(all.end(), result->StatusOnShape().begin(), result->StatusOnShape().end());
  return all;
}

// True if a loop of a face clearly leaves the area that another loop bounds.
bool reachesBeyond(const TopoDS_Face& face, const TopoDS_Shape& loop, const TopoDS_Shape& other)
{
  constexpr int kSamples = 16;
  constexpr double kClearly = 10;   // times the tolerance of the other loop
  TopoDS_Face bounded = TopoDS::Face(face.EmptyCopied());
  BRep_Builder().Add(bounded, other);
  const BRepTopAdaptor_FClass2d inside(bounded, Precision::PConfusion());
  const BRepAdaptor_Surface surface(face, false);
  for (TopExp_Explorer edge(loop, TopAbs_EDGE); edge.More(); edge.Next())
  {
    const BRepAdaptor_Curve2d pcurve(TopoDS::Edge(edge.Current()), face);
    for (const double at : eachDivided({pcurve.FirstParameter(), pcurve.LastParameter()}, kSamples))
      if (const gp_Pnt2d place = pcurve.Value(at);
          inside.Perform(place, false) == TopAbs_OUT &&
          BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(surface.Value(place.X(), place.Y())), other).Value() >
            std::max(kJoinGap, kClearly * largestTolerance(other)))
        return true;
  }
  return false;
}

// False for a line that was imprinted on a face without dividing it.
bool boundsFace(const TopoDS_Shape& loop)
{
  const TopExp_Explorer edge(loop, TopAbs_EDGE);
  return edge.More() && edge.Current().Orientation() != TopAbs_INTERNAL;
}

// True if a loop of a face reaches across another one. Where loops meet, the engine does not check how they lie in each other.
bool hasLoopBeyondAnother(const TopoDS_Face& given)
{
  const TopoDS_Face face = TopoDS::Face(given.Oriented(TopAbs_FORWARD));
  std::vector<TopoDS_Shape> loops = entitiesOf(face, TopAbs_WIRE);
  loops.erase(std::remove_if(loops.begin(), loops.end(), std::not_fn(boundsFace)), loops.end());
  return std::any_of(loops.begin(), loops.end(), [&](const TopoDS_Shape& loop) {
    return std::any_of(loops.begin(), loops.end(), [&, box = boxOf(loop)](const TopoDS_Shape& other) {
      return !other.IsSame(loop) && !box.IsOut(boxOf(other)) && reachesBeyond(face, loop, other);
    });
  });
}

bool isValidAsItIs(const TopoDS_Shape& shape)
{
  const BRepCheck_Analyzer check(shape);
  if (check.IsValid() || shape.ShapeType() != TopAbs_FACE)
    return check.IsValid();
  const TopoDS_Face& face = TopoDS::Face(shape);
  const std::vector<TopoDS_Shape> loops = entitiesOf(shape, TopAbs_WIRE);
  const auto isCrossed = [&](const TopoDS_Shape& loop) {
    const std::vector<BRepCheck_Status> found = findingsOf(check, loop);
    return std::find(found.begin(), found.end(), BRepCheck_SelfIntersectingWire) != found.end();
  };
  const bool isAnyCrossed = std::any_of(loops.begin(), loops.end(), isCrossed);
  const auto isFlaw = [&](BRepCheck_Status found) {
    return found != BRepCheck_NoError && found != BRepCheck_IntersectingWires &&
           !(isAnyCrossed && (found == BRepCheck_SelfIntersectingWire || found == BRepCheck_UnorientableShape));
  };
  for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_WIRE, TopAbs_EDGE, TopAbs_VERTEX})
    for (TopExp_Explorer part(shape, kind); part.More(); part.Next())   // each use of an edge has findings of its own
    {
      const std::vector<BRepCheck_Status> found = findingsOf(check, part.Current());
      if (std::any_of(found.begin(), found.end(), isFlaw))
        return false;
    }
  if (isAnyCrossed && !isSoundBesidesCrossings(face))
    return false;
  return onlyMeetInCorners(face) && !hasLoopBeyondAnother(face);
}

// True if two edges of a face coincide, so that it has no width there. The engine accepts this. It happens if a fillet reaches
// exactly as far as its face. A seam does not count: it is one edge that is used twice.
bool hasDoubledBorder(const TopoDS_Face& face)
{
  struct Course
  {
    gp_XYZ ends, middle;   // sum of both end points; point in the middle
    double length;
  };
  std::vector<Course> all;
  double longest = 0;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge)))
    {
      const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
      const double first = curve.FirstParameter(), last = curve.LastParameter();
      const gp_Pnt start = curve.Value(first), end = curve.Value(last), middle = curve.Value((first + last) / 2);
      all.push_back({start.XYZ() + end.XYZ(), middle.XYZ(), start.Distance(middle) + middle.Distance(end)});
      longest = std::max(longest, all.back().length);
    }
  // Edges only count as coincident if their distance is far below their length, otherwise short edges beside each other would
  // count. On small faces the limit is smaller too, because these may really be that narrow.
  constexpr double kWidthShare = 1e-3;
  const double same = Precision::Confusion() * std::min(1., longest);
  std::sort(all.begin(), all.end(), [](const Course& a, const Course& b) { return a.ends.X() < b.ends.X(); });
  for (auto one = all.begin(); one != all.end(); ++one)
  {
    const double slack = std::min(same, kWidthShare * one->length);
    for (auto other = one + 1; other != all.end() && other->ends.X() - one->ends.X() <= slack; ++other)
      if ((other->ends - one->ends).Modulus() <= slack && (other->middle - one->middle).Modulus() <= slack)
        return true;
  }
  return false;
}

// True if two loops with a common vertex also cross. The engine only examines them up to that vertex.
bool hasLoopsThatTouchAndCross(const TopoDS_Face& given)
{
  const TopoDS_Face face = TopoDS::Face(given.Oriented(TopAbs_FORWARD));
  const std::vector<TopoDS_Shape> loops = entitiesOf(face, TopAbs_WIRE);
  if (loops.size() < 2)
    return false;
  TopTools_DataMapOfShapeShape loopAt;
  for (const TopoDS_Shape& loop : loops)
  {
    if (!boundsFace(loop))
      continue;
    for (const TopoDS_Shape& corner : entitiesOf(loop, TopAbs_VERTEX))
    {
      const TopoDS_Shape* const other = loopAt.Seek(corner);
      if (!other)
        loopAt.Bind(corner, loop);
      else if (reachesBeyond(face, loop, *other) || reachesBeyond(face, *other, loop))
        return true;
    }
  }
  return false;
}

// True if an edge that continues beyond the first period of its circle crosses another loop there. The engine does not look for
// crossings in that part.
bool hasLoopsThatCrossUnseen(const TopoDS_Face& given)
{
  const TopoDS_Face face = TopoDS::Face(given.Oriented(TopAbs_FORWARD));
  if (face.NbChildren() < 2)
    return false;
  const auto goesBeyond = [](const BRepAdaptor_Curve2d& pcurve) {
    return pcurve.FirstParameter() < pcurve.Curve()->FirstParameter() - Precision::PConfusion() ||
           pcurve.LastParameter() > pcurve.Curve()->LastParameter() + Precision::PConfusion();
  };
  const std::vector<Border> borders = bordersOf(face);
  for (const Border& one : borders)
    for (const Border& other : borders)
      if (one.loop != other.loop && goesBeyond(one.pcurve) && !onlyMeetInCorners(one, other))
        return true;
  return false;
}

// True if the engine finds the shape valid, or else a copy of the face that was scaled and moved to the origin. The engine takes
// the loops of very small faces for crossed, and far from the origin, rounding errors may exceed a tight tolerance. The copy also
// gets all pcurves on its plane: without one, the engine may find an arc to lie off the plane.
bool isValid(const TopoDS_Shape& shape)
{
  constexpr double kGoodSize = 16, kRoundingShare = 0.01;   // of the tolerance
  if (isValidAsItIs(shape))
    return true;
  const double size = sizeOf(shape);
  if (shape.ShapeType() != TopAbs_FACE || !(size > 0))
    return false;
  const Bnd_Box box = boxOf(shape);
  gp_Trsf toOrigin, resize;
  toOrigin.SetTranslation(gp_Vec((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / -2));
  resize.SetScaleFactor(std::exp2(std::round(std::log2(kGoodSize / size))));
  const TopoDS_Shape copy = BRepBuilderAPI_Transform(shape, resize * toOrigin, true).Shape();
  const BRep_Builder builder;
  for (const TopoDS_Shape& edge : entitiesOf(copy, TopAbs_EDGE))
  {
    builder.UpdateEdge(TopoDS::Edge(edge), (1 + kRoundingShare) * BRep_Tool::Tolerance(TopoDS::Edge(edge)));
    BRepLib::BuildPCurveForEdgeOnPlane(TopoDS::Edge(edge), TopoDS::Face(copy));
  }
  for (const TopoDS_Shape& vertex : entitiesOf(copy, TopAbs_VERTEX))
    builder.UpdateVertex(TopoDS::Vertex(vertex), (1 + kRoundingShare) * BRep_Tool::Tolerance(TopoDS::Vertex(vertex)));
  return isValidAsItIs(copy);
}

// True if the parameter range of the edge is empty.
bool hasNoLength(const TopoDS_Edge& edge)
{
  double first = 0, last = 0;
  BRep_Tool::Range(edge, first, last);
  return !BRep_Tool::Degenerated(edge) && last - first < Precision::PConfusion();
}

}   // namespace

bool isClosedSkin(const TopoDS_Shape& shell)
{
  TopTools_DataMapOfShapeInteger balance;
  int uneven = 0;
  for (TopExp_Explorer face(shell, TopAbs_FACE); face.More(); face.Next())
  {
    if (face.Current().Orientation() != TopAbs_FORWARD && face.Current().Orientation() != TopAbs_REVERSED)
      return false;
    for (TopExp_Explorer edge(face.Current(), TopAbs_EDGE); edge.More(); edge.Next())
    {
      const TopAbs_Orientation side = edge.Current().Orientation();
      if ((side != TopAbs_FORWARD && side != TopAbs_REVERSED) || BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())))
        continue;
      int* sum = balance.ChangeSeek(edge.Current());
      if (!sum)
        sum = balance.Bound(edge.Current(), 0);
      uneven -= *sum != 0;
      *sum += side == TopAbs_FORWARD ? 1 : -1;
      uneven += *sum != 0;
    }
  }
  return uneven == 0;
}

double largestTolerance(const TopoDS_Shape& shape)
{
  return std::max(BRep_Tool::MaxTolerance(shape, TopAbs_VERTEX), BRep_Tool::MaxTolerance(shape, TopAbs_EDGE));
}

double toleranceAllowedBy(const TopoDS_Shape& input)
{
  return std::max(2 * largestTolerance(input), kSamePlace);
}

std::string flawOf(const TopoDS_Shape& shape, const std::vector<TopoDS_Shape>& inputs)
{
  if (shape.IsNull())
    return "no shape";

  // Check this first: if faces fit together badly, their volume takes long to compute.
  double allowed = 0;
  for (const TopoDS_Shape& input : inputs)
    allowed = std::max(allowed, toleranceAllowedBy(input));
  if (largestTolerance(shape) > std::max({allowed, kLargestGap * sizeOf(shape), kSamePlace}))
    return "edges or vertices lie too far from their faces";

  // Collect the faces of the inputs with their orientations. A solid that has one of them unchanged is not inside out, unless the
  // face comes from a pocket that has been closed.
  OrientedShapes knownSides;
  TopTools_MapOfShape known;
  for (const TopoDS_Shape& input : inputs)
  {
    for (const TopoDS_Shape& face : entitiesOf(input, TopAbs_FACE))
      known.Add(face);
    for (const TopoDS_Shape& solid : entitiesOf(input, TopAbs_SOLID))
      for (TopExp_Explorer face(outerShellOf(solid), TopAbs_FACE); face.More(); face.Next())
        knownSides.Add(face.Current());
  }

  const std::vector<TopoDS_Shape> solids = entitiesOf(shape, TopAbs_SOLID);
  std::vector<Bnd_Box> boxes;
  for (size_t i = 0; solids.size() > 1 && i < solids.size(); ++i)
    boxes.push_back(boxOf(solids[i]));
  for (const TopoDS_Shape& solid : solids)
  {
    const auto isAround = [&](const Bnd_Box& box) {
      return &box != &boxes[size_t(&solid - solids.data())] && mayLieWithin(solid, box);
    };
    bool outward = false, any = false;
    for (TopoDS_Iterator shell(solid); shell.More(); shell.Next())
    {
      if (!isClosedSkin(shell.Value()))
        return "a solid is not closed";
      any = true;
    }
    for (TopExp_Explorer face(solid, TopAbs_FACE); face.More() && !outward; face.Next())
      outward = knownSides.Contains(face.Current());
    if (!any || ((!outward || std::any_of(boxes.begin(), boxes.end(), isAround)) && !hasPositiveVolume(solid)))
      return "a solid has no volume or is inside out";
    for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
      if (!known.Contains(face) && passesItsApex(TopoDS::Face(face)))
        return "a cone goes on beyond its tip";
  }

  std::vector<TopoDS_Shape> unseen;
  for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
    if (!known.Contains(face) && !isDisk(TopoDS::Face(face)) && !isSoundPolygon(TopoDS::Face(face)))
    {
      if (hasDoubledBorder(TopoDS::Face(face)))
        return "a face has no width at some places";
      for (const TopoDS_Shape& portion : portionsToExamine(TopoDS::Face(face), inputs))
      {
        if (isTurnedInsideOut(TopoDS::Face(portion)) || hasLoopsThatTouchAndCross(TopoDS::Face(portion)) ||
            hasLoopsThatCrossUnseen(TopoDS::Face(portion)))
          return "the borders of a face have passed each other";
        if (hasGapInBorder(TopoDS::Face(portion)))
          return "the border of a face does not close";
        unseen.push_back(portion);
      }
    }
  for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE, TopAbs_FACE))
    unseen.push_back(edge);
  for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE))
    if (hasNoLength(TopoDS::Edge(edge)))
      return "an edge has no length";
  if (!unseen.empty() && !BRepCheck_Analyzer(compoundOf(unseen)).IsValid() &&
      !std::all_of(unseen.begin(), unseen.end(), isValid))
    return "faces or edges do not fit together";
  return {};
}

Outcome acceptIfSound(Outcome result, const std::vector<TopoDS_Shape>& inputs)
{
  if (result.status != Velt::Ok)
    return result;
  const std::string flaw = flawOf(result.shape, inputs);
  return flaw.empty() ? result : internalFailure(flaw);
}

}   // namespace kel
