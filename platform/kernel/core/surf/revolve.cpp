/*
 * Sweeps the faces and wires of a profile around an axis and records which part of the result came
 * from which edge. A profile that lies on both sides of the axis is turned away first. For a
 * solid, open wires are then closed along the axis, which replaces edges by copies, so at the end
 * the record is led back from the copies to the edges that the caller knows.
 */
#include "revolve.h"

#include "../solid/shapes.h"
#include "../solid/soundness.h"
#include "profile.h"
#include "wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <ElCLib.hxx>
#include <Geom_Line.hxx>
#include <Precision.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr double kWholeTurn = 2 * M_PI - 1e-6;   // the engine would build two end faces in one place

gp_Pnt onAxis(const gp_Pnt& point, const gp_Ax1& axis)
{
  const gp_Lin line(axis);
  return ElCLib::Value(ElCLib::Parameter(line, point), line);
}

// The face of a body on which an edge runs.
TopTools_ListOfShape faceUnder(const TopoDS_Shape& body, const TopoDS_Edge& edge)
{
  // The middle by parameter stands for the whole edge, since its ends may touch neighbouring faces
  // too. The list stays empty where no face is within 1e-6, and otherwise holds the first one that
  // is.
  const BRepAdaptor_Curve curve(edge);
  const TopoDS_Vertex middle =
    BRepBuilderAPI_MakeVertex(curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2));
  TopTools_ListOfShape found;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (found.IsEmpty() && BRepExtrema_DistShapeShape(middle, face).Value() < 1e-6)
      found.Append(face);
  return found;
}

// The outline of a wire together with the stretch of the axis beside it.
Outcome closeToAxis(const TopoDS_Wire& wire, const gp_Ax1& axis)
{
  std::vector<TopoDS_Edge> edges = edgesAlong(wire);
  const gp_Pnt start = startOf(edges.front()), end = endOf(edges.back());
  // On from the end of the wire to its foot on the axis, along the axis, and out to the start. For
  // a wire from (2,0,0) to (1,0,5) around the z axis this adds edges to (0,0,5), (0,0,0) and
  // (2,0,0). Stretches no longer than the join gap are left out, so an end on the axis needs no
  // edge to it.
  const gp_Pnt path[] = {end, onAxis(end, axis), onAxis(start, axis), start};
  for (int i = 0; i < 3; i++)
    if (const double length = path[i].Distance(path[i + 1]); length > kJoinGap)
      edges.push_back(edgeAlong(new Geom_Line(path[i], gp_Dir(gp_Vec(path[i], path[i + 1]))), 0, length));
  return wireOf(edges);
}

// Closed wires as they are, open ones with the axis. Sets the history from the edges of the shape to those of the
// result.
Outcome closedProfile(const TopoDS_Shape& shape, const gp_Ax1& axis)
{
  Outcome result;
  result.history = new BRepTools_History;
  std::vector<TopoDS_Shape> wires;
  for (const TopoDS_Wire& wire : wiresOf(shape))
  {
    if (isClosed(wire))
    {
      wires.push_back(wire);
      continue;
    }
    const Outcome closed = closeToAxis(wire, axis);
    if (closed.status != Velt::Ok)
      return closed;
    wires.push_back(closed.shape);
    // Closed wires leave no entry here, and nameOriginals takes an edge without an entry for its
    // own copy.
    result.history->Merge(closed.history);
  }
  result.shape = compoundOf(wires);
  return result;
}

// Leads what was made from a closed copy back to the profile as it was given. What closed it has no source there.
void nameOriginals(const TopoDS_Shape& shape, const Handle(BRepTools_History) & copies, std::vector<Made>& made)
{
  TopTools_DataMapOfShapeShape originals;
  for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE))
    for (const TopoDS_Shape& copy : copies->Modified(edge).IsEmpty() ? listOf({edge}) : copies->Modified(edge))
      originals.Bind(copy, edge);
  // Only the first source counts. An entry that had sources but came from a closing edge ends up
  // with none, while one that had none from the start is left alone.
  for (Made& entry : made)
    if (!entry.sources.empty())
    {
      const TopoDS_Shape* original = originals.Seek(entry.sources.front());
      entry.sources.clear();
      if (original)
        entry.sources.push_back(*original);
    }
}

}   // namespace

bool crossesAxis(const TopoDS_Shape& profile, const gp_Ax1& axis)
{
  std::vector<gp_Vec> arms;   // from the axis, across it
  double longest = 0;
  for (const TopoDS_Shape& edge : entitiesOf(profile, TopAbs_EDGE))
  {
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
    constexpr int kSamples = 40;
    for (int i = 0; i <= kSamples; i++)
    {
      const gp_Pnt point =
        curve.Value(curve.FirstParameter() + i * (curve.LastParameter() - curve.FirstParameter()) / kSamples);
      arms.emplace_back(onAxis(point, axis), point);
      longest = std::max(longest, arms.back().Magnitude());
    }
  }
  // Grows with the profile, so that rounding far from the axis does not pass for a crossing, but
  // never falls below the engine's own precision.
  const double slack = std::max(1e-6 * longest, Precision::Confusion());
  const auto far = std::max_element(arms.begin(), arms.end(), [](const gp_Vec& a, const gp_Vec& b) {
    return a.SquareMagnitude() < b.SquareMagnitude();
  });
  // No edges at all, or all of them on the axis: there are no sides to tell apart, and the
  // division below would fail.
  if (far == arms.end() || longest <= slack)
    return false;
  const gp_Vec side = *far / longest;
  // All arms stand square to the axis, so the profile shares a plane with it just when they are
  // all parallel to the longest. Then a negative product means the other side: with arms of 3 and
  // -1 along x, the side is x and the second gives -1. A profile out of such a plane never counts
  // as crossing.
  const bool planar =
    std::all_of(arms.begin(), arms.end(), [&](const gp_Vec& arm) { return arm.Crossed(side).Magnitude() <= slack; });
  return planar && std::any_of(arms.begin(), arms.end(), [&](const gp_Vec& arm) { return arm.Dot(side) < -slack; });
}

Outcome revolve(const TopoDS_Shape& shape, const gp_Ax1& axis, double angle, bool solid)
{
  if (!std::isfinite(angle))
    return failure("the angle is no number", Velt::InvalidInput);
  if (crossesAxis(shape, axis))
    return failure("the profile lies on both sides of the axis");

  Outcome closed;
  closed.shape = shape;
  // Faces have their borders already, so only bare wires are closed.
  if (solid && !hasEntities(shape, TopAbs_FACE))
    closed = closedProfile(shape, axis);
  if (closed.status != Velt::Ok)
    return closed;
  const Profile profile = profileOf(closed.shape, solid);
  if (profile.state.status != Velt::Ok)
    return profile.state;

  // Negative angles count by their size, so -7 is a whole turn as well, while -1 turns one radian
  // the other way.
  const bool whole = angle == 0 || std::abs(angle) > kWholeTurn;
  Outcome result;
  std::vector<TopoDS_Shape> parts;
  const auto turn = [&](const TopoDS_Shape& part) {
    BRepPrimAPI_MakeRevol turned = whole ? BRepPrimAPI_MakeRevol(part, axis) : BRepPrimAPI_MakeRevol(part, axis, angle);
    parts.push_back(turned.Shape());
    Swept swept = sweptBy(turned, part);
    // A whole turn has no separate start and end, so both stay empty here. The function refers to
    // the local `turned`, so the description has to be made before this lambda returns.
    if (whole)
      swept = {part, {}, {}, [&](const TopoDS_Shape& start) {
                 const TopTools_ListOfShape& told = turned.Generated(start);   // but nothing about flat rings
                 return told.IsEmpty() && start.ShapeType() == TopAbs_EDGE
                          ? faceUnder(turned.Shape(), TopoDS::Edge(start))
                          : told;
               }};
    describe(swept, profile, result.made);
  };
  std::for_each(profile.faces.begin(), profile.faces.end(), turn);
  std::for_each(profile.wires.begin(), profile.wires.end(), turn);
  // The history is set only where closedProfile ran; otherwise the sources are the caller's own
  // edges already.
  if (!closed.history.IsNull())
    nameOriginals(shape, closed.history, result.made);
  result.shape = bodyForm(compoundOf(parts));
  return accept(std::move(result));
}

}   // namespace kel
