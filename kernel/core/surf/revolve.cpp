#include "revolve.h"

#include "bisection.h"
#include "profile.h"
#include "spans.h"
#include "tolerances.h"
#include "workpiece.h"

#include "../measure/extents.h"
#include "../measure/nearest.h"
#include "../rebuild/offsetSurface.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"

#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Geom2d_Curve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Line.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// From this angle on, the engine would build two end faces in one place.
constexpr double kWholeTurn = 2 * M_PI - 1e-6;

gp_Pnt onAxis(const gp_Pnt& point, const gp_Ax1& axis)
{
  const gp_Lin line(axis);
  return ElCLib::Value(ElCLib::Parameter(line, point), line);
}

// Returns the face of a body on which an edge lies; an empty list if there is none.
TopTools_ListOfShape faceUnder(const TopoDS_Shape& body, const TopoDS_Edge& edge)
{
  TopTools_ListOfShape found;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (const auto place = found.IsEmpty() ? nearestOn(face, middleOf(edge)) : std::nullopt;
        place && place->distance < kSamePlace)
      found.Append(face);
  return found;
}

// Closes an open wire by lines from its end to the axis, along the axis, and back to its start. The outcome lists these in `made`,
// with the indices 0, 1 and 2.
Outcome closeToAxis(const TopoDS_Wire& wire, const gp_Ax1& axis)
{
  std::vector<TopoDS_Edge> edges = edgesAlong(wire);
  const gp_Pnt start = startOf(edges.front()), end = endOf(edges.back());
  const gp_Pnt path[] = {end, onAxis(end, axis), onAxis(start, axis), start};
  std::vector<Made> closing;
  for (uint32_t i = 0; i < 3; ++i)
    if (const double length = path[i].Distance(path[i + 1]); length > kJoinGap)
    {
      edges.push_back(edgeAlong(new Geom_Line(path[i], gp_Dir(gp_Vec(path[i], path[i + 1]))), 0, length));
      closing.push_back({edges.back(), Role::border, i, 0, {}});
    }
  Outcome closed = wireOf(edges);
  if (closed.status == Velt::Ok)
    for (Made& edge : closing)
      edge.what = closed.history->Modified(edge.what).First();
  closed.made = std::move(closing);
  return closed;
}

// Returns the wires of a shape, with open ones closed along the axis. The history leads from the edges of the shape to those of the
// result. The added edges are listed in `made`.
Outcome closedProfile(const TopoDS_Shape& shape, const gp_Ax1& axis)
{
  Outcome result;
  result.history = new BRepTools_History;
  std::vector<TopoDS_Shape> wires;
  uint32_t lines = 0;
  for (const TopoDS_Wire& wire : wiresOf(shape))
  {
    if (isClosed(wire))
    {
      wires.push_back(wire);
      continue;
    }
    Outcome closed = closeToAxis(wire, axis);
    if (closed.status != Velt::Ok)
      return closed;
    for (Made& edge : closed.made)
    {
      edge.part = lines;
      result.made.push_back(edge);
    }
    ++lines;
    wires.push_back(closed.shape);
    result.history->Merge(closed.history);
  }
  result.shape = compoundOf(wires);
  return result;
}

// Returns the vector from the axis to the farthest of some points.
gp_Vec armOf(const std::vector<gp_Pnt>& points, const gp_Ax1& axis)
{
  gp_Vec arm;
  for (const gp_Pnt& point : points)
    if (const gp_Vec here(onAxis(point, axis), point); here.Magnitude() > arm.Magnitude())
      arm = here;
  return arm;
}

// Returns the parameters at which an edge touches the axis between its ends. Lines and circles are left out: the engine handles
// them itself.
std::vector<double> touchesOf(const TopoDS_Edge& edge, const gp_Ax1& axis)
{
  const GeomAdaptor_Curve curve(curveAlong(edge));
  if (curve.GetType() == GeomAbs_Line || curve.GetType() == GeomAbs_Circle)
    return {};
  const std::vector<double> params = sampleParams(curve, 16);
  const gp_Vec arm = armOf(pointsAlong(edge, 16), axis);
  const auto leaves = [&](double param) { return curve.DN(param, 1).Dot(arm) >= 0; };
  std::vector<double> touches;
  for (size_t i = 1; i < params.size(); ++i)
  {
    if (leaves(params[i - 1]) || !leaves(params[i]))
      continue;
    const double after = bisected(params[i], params[i - 1], leaves).first;
    const gp_Pnt place = curve.Value(after);
    if (place.Distance(onAxis(place, axis)) < Precision::Confusion() &&
        place.Distance(curve.Value(params.front())) > kJoinGap && place.Distance(curve.Value(params.back())) > kJoinGap)
      touches.push_back(after);
  }
  return touches;
}

// Divides an edge where it touches the axis. A closed edge then starts at such a place, not where it did before.
std::vector<TopoDS_Edge> cutAtAxis(const TopoDS_Edge& edge, const gp_Ax1& axis)
{
  const Handle(Geom_Curve) curve = curveAlong(edge);
  std::vector<double> breaks = touchesOf(edge, axis);
  if (breaks.empty())
    return {edge};
  const double first = curve->FirstParameter(), last = curve->LastParameter();
  const Handle(Geom_Curve) whole = Handle(Geom_TrimmedCurve)::DownCast(curve)->BasisCurve();
  const bool isRing = whole->IsPeriodic() && std::abs(last - first - whole->Period()) < Precision::PConfusion();
  if (isRing)
    breaks.push_back(breaks.front() + whole->Period());
  else
  {
    breaks.insert(breaks.begin(), first);
    breaks.push_back(last);
  }
  std::vector<TopoDS_Edge> pieces;
  for (size_t i = 1; i < breaks.size(); ++i)
    pieces.push_back(edgeAlong(isRing ? whole : curve, breaks[i - 1], breaks[i]));
  return pieces;
}

// Divides the edges of a profile where they touch the axis. The surface shrinks to a point there, which the engine can only build
// at the end of an edge. The history leads to the pieces. A profile that does not touch the axis is returned as it is.
Outcome withCornersOnAxis(const TopoDS_Shape& shape, const gp_Ax1& axis)
{
  Outcome result;
  result.shape = shape;
  const std::vector<TopoDS_Shape> edges = entitiesOf(shape, TopAbs_EDGE);
  if (std::none_of(edges.begin(), edges.end(),
                   [&](const TopoDS_Shape& edge) { return !touchesOf(TopoDS::Edge(edge), axis).empty(); }))
    return result;
  std::vector<TopoDS_Shape> wires;
  result.history = new BRepTools_History;
  for (const TopoDS_Wire& wire : outlinesOf(shape))
  {
    std::vector<TopoDS_Edge> pieces, origins;
    for (const TopoDS_Edge& edge : edgesAlong(wire))
      for (const TopoDS_Edge& piece : cutAtAxis(edge, axis))
      {
        pieces.push_back(piece);
        origins.push_back(edge);
      }
    const Outcome cut = wireOf(pieces, origins);
    if (cut.status != Velt::Ok)
      return cut;
    result.history->Merge(cut.history);
    wires.push_back(cut.shape);
  }
  result.shape = compoundOf(wires);
  return result;
}

// Makes the sources of new entities refer to the profile as it was given, not to the closed copy. A face from one of the edges that
// were added has no source: it gets the role and index of that edge, which do not depend on the number of edges.
void nameOriginals(const TopoDS_Shape& shape, const Outcome& closed, std::vector<Made>& made)
{
  TopTools_DataMapOfShapeShape originals;
  for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE))
    for (const TopoDS_Shape& copy :
         closed.history->Modified(edge).IsEmpty() ? listOf({edge}) : closed.history->Modified(edge))
      originals.Bind(copy, edge);
  TopTools_DataMapOfShapeInteger sides;   // number of faces found for each edge, which may have been divided
  for (Made& entry : made)
  {
    if (entry.sources.empty())
      continue;
    const TopoDS_Shape source = entry.sources.front();
    entry.sources.clear();
    if (const TopoDS_Shape* original = originals.Seek(source))
    {
      entry.sources.push_back(*original);
      if (entry.role == Role::side)
      {
        if (!sides.IsBound(*original))
          sides.Bind(*original, 0);
        entry.part = uint32_t(sides(*original)++);
      }
    }
    for (const Made& closing : closed.made)
      if (closing.what.IsSame(source))
        entry = {entry.what, closing.role, closing.index, closing.part, {}};
  }
}

}   // namespace

bool crossesAxis(const TopoDS_Shape& profile, const gp_Ax1& axis)
{
  gp_Vec arm;
  for (const TopoDS_Shape& edge : entitiesOf(profile, TopAbs_EDGE))
    if (const gp_Vec here = armOf(pointsAlong(TopoDS::Edge(edge), 8), axis); here.Magnitude() > arm.Magnitude())
      arm = here;
  const double slack = std::max(kParallel * arm.Magnitude(), Precision::Confusion());
  if (arm.Magnitude() <= slack)
    return false;
  gp_Trsf toAxis;   // x along the arm, z along the axis
  toAxis.SetTransformation(gp_Ax3(axis.Location(), axis.Direction(), gp_Dir(arm)));
  const Extents extents = extentsOf(profile, gp_GTrsf(toAxis));
  const bool planar = extents.low.Y() > -slack && extents.high.Y() < slack;
  return planar && extents.low.X() < -slack;
}

namespace {

// Revolves a profile even if the engine's check refuses it. That check looks for edges that meet the axis between their ends, and
// finds them also where a smooth curve leaves a vertex on the axis at a very small angle.
class Revolution : public BRepPrimAPI_MakeRevol
{
public:
  template<class... Angle>
  Revolution(const TopoDS_Shape& profile, const gp_Ax1& axis, Angle... angle)
    : BRepPrimAPI_MakeRevol(profile, axis, angle...)
  {
    if (IsDone())
      return;
    myShape = BRepSweep_Revol(Revol()).Shape();
    Done();
  }
};

}   // namespace

static Outcome revolveHere(const TopoDS_Shape& shape, const gp_Ax1& axis, double angle, bool solid)
{
  if (crossesAxis(shape, axis))
    return failure("the profile lies on both sides of the axis");

  Outcome closed = withCornersOnAxis(shape, axis);
  if (closed.status == Velt::Ok && solid && !hasEntities(closed.shape, TopAbs_FACE))
  {
    const TopoDS_Shape cornered = closed.shape;
    closed = then(std::move(closed), closedProfile(cornered, axis));
  }
  if (closed.status != Velt::Ok)
    return closed;
  const Profile profile = profileOf(closed.shape, solid);
  if (profile.state.status != Velt::Ok)
    return profile.state;

  const double nothing = kRounding * std::pow(sizeOf(closed.shape), 2);
  if (std::any_of(profile.faces.begin(), profile.faces.end(),
                  [=](const TopoDS_Shape& face) { return areaOf(face) < nothing; }))
    return failure("the profile encloses no area");

  const bool whole = angle == 0 || std::abs(angle) > kWholeTurn;
  Outcome result;
  std::vector<TopoDS_Shape> parts;
  const auto turn = [&](const TopoDS_Shape& part) {
    Revolution turned = whole ? Revolution(part, axis) : Revolution(part, axis, angle);
    parts.push_back(turned.Shape());
    SweepResult swept = sweepResultOf(turned, part);
    if (whole)
      swept = {part, {}, {}, [&](const TopoDS_Shape& start) {
                 // For flat rings, the engine does not list the face that an edge has generated.
                 const TopTools_ListOfShape& told = turned.Generated(start);
                 return told.IsEmpty() && start.ShapeType() == TopAbs_EDGE
                          ? faceUnder(turned.Shape(), TopoDS::Edge(start))
                          : told;
               }};
    appendMade(swept, profile, result.made);
  };
  std::for_each(profile.faces.begin(), profile.faces.end(), turn);
  std::for_each(profile.wires.begin(), profile.wires.end(), turn);
  if (!closed.history.IsNull())
    nameOriginals(shape, closed, result.made);
  result.shape = bodyForm(compoundOf(parts));
  if (!hasEntities(result.shape, TopAbs_FACE))
    return failure("the profile lies on the axis");
  return acceptIfSound(std::move(result));
}

Outcome revolve(const TopoDS_Shape& shape, const gp_Ax1& axis, double angle, bool solid)
{
  if (!std::isfinite(angle + axis.Location().XYZ().Modulus()))
    return failure("the angle or the axis is no number", Velt::InvalidInput);
  return runInOwnPose(shape, {},
                      [&](const Workpiece& piece) { return revolveHere(piece.body, piece.axis(axis), angle, solid); });
}

Outcome thickenRevolved(const TopoDS_Shape& sheet, double thickness)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(sheet, TopAbs_FACE);
  std::vector<TopoDS_Shape> borders = bordersOf(sheet);
  const TopoDS_Face face = TopoDS::Face(faces.front());
  const auto surface = Handle(Geom_SurfaceOfRevolution)::DownCast(BRep_Tool::Surface(face));
  const double distance = face.Orientation() == TopAbs_REVERSED ? -thickness : thickness;
  const auto offset =
    Handle(Geom_SurfaceOfRevolution)::DownCast(surface.IsNull() ? nullptr : offsetSweptSurface(surface, distance));
  if (faces.size() != 1 || borders.size() != 2 || entitiesOf(face, TopAbs_EDGE).size() != 3 || offset.IsNull())
    return internalFailure("it is not turned all around");
  double heights[2];
  for (const size_t i : {0, 1})
  {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(TopoDS::Edge(borders[i]), face, first, last);
    heights[i] = pcurve->Value(first).Y();
    for (const double share : {0.3, 0.6, 1.})
      if (std::abs(pcurve->Value(first + (last - first) * share).Y() - heights[i]) > kSamePlace)
        return internalFailure("its borders are no circles");
  }
  if (heights[0] > heights[1])
  {
    std::swap(heights[0], heights[1]);
    std::swap(borders[0], borders[1]);
  }

  const auto across = [&](double height) {
    const gp_Pnt from = surface->BasisCurve()->Value(height), to = offset->BasisCurve()->Value(height);
    return edgeAlong(new Geom_Line(from, gp_Dir(gp_Vec(from, to))), 0, from.Distance(to));
  };
  const TopoDS_Edge outline = edgeAlong(surface->BasisCurve(), heights[0], heights[1]),
                    moved = edgeAlong(offset->BasisCurve(), heights[0], heights[1]);
  const Outcome around = wireOf({outline, across(heights[1]), moved, across(heights[0])});
  Outcome result = around.status == Velt::Ok ? revolveHere(around.shape, surface->Axis(), 0, true) : around;
  if (result.status != Velt::Ok)
    // The reason is about the outline that was made here, which the user does not know.
    return internalFailure(result.why);
  std::vector<TopoDS_Shape> sides(4);
  for (const Made& made : result.made)
    sides[made.index] = made.what;
  result.history = new BRepTools_History;
  result.history->AddModified(face, sides[0]);
  result.made = {{sides[2], Role::offset, 0, 0, {face}}};
  for (const size_t i : {0, 1})
  {
    const TopoDS_Shape& wall = sides[i ? 1 : 3];
    for (const TopoDS_Shape& circle : entitiesOf(wall, TopAbs_EDGE))
      if (mapOf(entitiesOf(sides[0], TopAbs_EDGE)).Contains(circle))
        result.history->AddModified(borders[i], circle);
    result.made.push_back({wall, Role::side, 0, 0, {borders[i]}});
  }
  return result;
}

}   // namespace kel
