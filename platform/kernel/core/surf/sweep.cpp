/*
 * Moves a profile along a path and makes solids from its faces and open sheets from its loose
 * wires. Each wire is traced alone: the engine does it for an unchanged profile on a flat or
 * straight path, and surfaces through moved sections do it otherwise. Both ways give the same
 * Trace, so sweep need not know which one ran. The tubes of one face, outline and holes together,
 * are then capped to a solid. The parts are joined and accepted before the costly question whether
 * the result crosses itself.
 */
#include "sweep.h"

#include "patchwork.h"
#include "profile.h"
#include "region.h"
#include "skin.h"
#include "tube.h"
#include "wires.h"
#include "../solid/shapes.h"
#include "../solid/soundness.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRep_Tool.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>
#include <cmath>
#include <memory>

namespace kel {

namespace {

struct Path
{
  // This wire is built from the same edges as the list below, so a corner taken from the list is
  // also one of the wire.
  TopoDS_Wire              wire;
  std::vector<TopoDS_Edge> edges;
  bool                     closed = false;
};

// What one wire of the profile leaves behind on its way.
struct Trace
{
  Swept swept;
  // On a closed path its first and last wires stay null, as nothing begins or ends there.
  Tube  tube;
};

// --- by the engine ---

Trace traceByEngine(const TopoDS_Wire& wire, const Path& path)
{
  // Shared, because the function in swept asks the engine for generated parts after this method
  // has returned.
  const auto engine = std::make_shared<BRepOffsetAPI_MakePipeShell>(path.wire);
  engine->SetTransitionMode(BRepBuilderAPI_RightCorner);
  // The profile belongs to the start of the path, so the corner is taken with the orientation of
  // the edge; a reversed edge begins at its other end.
  engine->Add(wire, TopExp::FirstVertex(path.edges.front(), true));
  engine->Build();
  if (!engine->IsDone())
    throw Standard_Failure("the profile cannot follow the path");

  Trace trace;
  trace.tube.faces = entitiesOf(engine->Shape(), TopAbs_FACE);
  if (!path.closed) {
    trace.tube.first = TopoDS::Wire(engine->FirstShape());
    trace.tube.last = TopoDS::Wire(engine->LastShape());
  }
  trace.swept = {wire, trace.tube.first, trace.tube.last, [engine](const TopoDS_Shape& part) { return engine->Generated(part); }};
  return trace;
}

// --- by sections ---

Handle(Geom_Curve) curveAlong(const TopoDS_Edge& edge)
{
  double first, last;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
  // The trimmed curve holds a copy of its basis, so reversing it leaves the edge of the profile
  // alone.
  const Handle(Geom_Curve) piece = new Geom_TrimmedCurve(curve, first, last);
  if (edge.Orientation() == TopAbs_REVERSED)
    piece->Reverse();
  return piece;
}

std::vector<Pole> moved(const std::vector<Pole>& row, const gp_GTrsf& motion)
{
  std::vector<Pole> result = row;
  // Poles are kept multiplied by their weights, so the shift has to be multiplied too. With weight
  // 0.5 a pole at 4 is stored as 2; shifted by 10 it becomes 2 + 10 * 0.5 = 7, which is 14 again.
  for (Pole& pole : result)
    pole.weighted = motion.VectorialPart() * pole.weighted + motion.TranslationPart() * pole.weight;
  return result;
}

using Stations = std::vector<std::vector<PathStation>>;

Trace traceBySections(const TopoDS_Wire& wire, const Stations& stations)
{
  SurfaceGrid surfaces;
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire);
  for (const TopoDS_Edge& edge : edges) {
    const Ribbon section = ribbonOf({curveAlong(edge)});
    std::vector<Handle(Geom_BSplineSurface)>& strips = surfaces.emplace_back();
    for (const std::vector<PathStation>& strip : stations) {
      // Knots and all else of the section are kept; only its single row gives way to one moved row
      // for each station.
      Ribbon ribbon = section;
      ribbon.rows.clear();
      std::vector<double> params;
      for (const PathStation& station : strip) {
        ribbon.rows.push_back(moved(section.rows.front(), station.motion));
        // Lengths serve as parameters along the path, one for each row.
        params.push_back(station.length);
      }
      strips.push_back(surfaceThrough(ribbon, params));
    }
  }

  const Patchwork patchwork = patchworkOf(surfaces);
  Trace trace;
  for (const auto& side : patchwork.faces)
    trace.tube.faces.insert(trace.tube.faces.end(), side.begin(), side.end());
  if (!patchwork.closedAlong) {
    trace.tube.first = patchwork.lineAcross(0);
    trace.tube.last = patchwork.lineAcross(stations.size());
  }
  const TopoDS_Vertex start = TopExp::FirstVertex(edges.front(), true);
  // Holds copies of all it needs, for it is called when this method is long done.
  trace.swept = {wire, trace.tube.first, trace.tube.last, [=](const TopoDS_Shape& part) {
    TopTools_ListOfShape made;
    if (part.ShapeType() == TopAbs_VERTEX)
      for (const TopoDS_Edge& rail : part.IsSame(start) ? patchwork.along.front() : patchwork.along.back())
        made.Append(rail);
    for (size_t i = 0; i < edges.size(); i++)
      if (part.IsSame(edges[i]))
        for (const TopoDS_Face& face : patchwork.faces[i])
          made.Append(face);
    return made; }};
  return trace;
}

double farthest(const TopoDS_Edge& edge, const gp_Pnt& from)
{
  const BRepAdaptor_Curve curve(edge);
  double distance = 0;
  // Measures at 17 even places, both ends among them, so it is an estimate for curved edges.
  for (int i = 0; i <= 16; i++)
    distance = std::max(distance, from.Distance(curve.Value(curve.FirstParameter() + i * (curve.LastParameter() - curve.FirstParameter()) / 16)));
  return distance;
}

// Compared exactly on purpose: even a tiny twist needs the sections.
bool isPlain(const PathMotion& motion) { return motion.twist == 0 && motion.scale == 1; }

bool isStraight(const std::vector<TopoDS_Edge>& edges)
{
  // Each edge is judged alone, so lines that meet at corners pass too, even out of one plane.
  return std::all_of(edges.begin(), edges.end(), [](const TopoDS_Edge& edge) { return BRepAdaptor_Curve(edge).GetType() == GeomAbs_Line; });
}

}  // namespace

Outcome sweep(const TopoDS_Shape& shape, const TopoDS_Shape& pathShape, const SweepShape& options, bool solid)
{
  // One sum tests two numbers, since it is not finite when either of them is not. A scale of 0
  // would shrink the profile to nothing.
  if (!std::isfinite(options.motion.twist + options.taper) || !std::isfinite(options.motion.scale) || options.motion.scale <= 0)
    return failure("twist, taper or scale make no sense", Velt::InvalidInput);
  const std::vector<TopoDS_Wire> paths = wiresOf(pathShape);
  if (paths.size() != 1)
    return failure("the path is not one line", Velt::InvalidInput);
  // Built anew from the edges in their order along the path. From here on only this copy is used,
  // not the shape that was given.
  const Outcome copy = wireOf(edgesAlong(paths.front()));
  if (copy.status != Velt::Ok)
    return copy;
  Path path{TopoDS::Wire(copy.shape), edgesAlong(copy.shape), isClosed(TopoDS::Wire(copy.shape))};
  const Profile profile = profileOf(shape, solid);
  if (profile.state.status != Velt::Ok)
    return profile.state;

  // A straight line lies in many planes, so it is asked for apart from the flat paths.
  const bool byEngine = isPlain(options.motion) && (planeOf(path.wire) || isStraight(path.edges));
  // Made once for all wires, so that outline and holes of a face are cut into the same strips.
  const Stations stations = byEngine ? Stations() : stationsAlong(path.edges, path.closed, options.motion);
  const auto traceOf = [&](const TopoDS_Wire& wire) {
    return byEngine ? traceByEngine(wire, path) : traceBySections(wire, stations); };

  Outcome result;
  std::vector<TopoDS_Shape> parts;
  for (const TopoDS_Face& face : profile.faces) {
    std::vector<Tube> tubes;
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next()) {
      Trace trace = traceOf(TopoDS::Wire(wire.Value()));
      // Only the description loses its borders. The tube keeps its own first and last wires for
      // the caps.
      trace.swept.first = trace.swept.last = {};  // the borders disappear under the caps
      describe(trace.swept, profile, result.made);
      tubes.push_back(std::move(trace.tube));
    }
    const CappedTube body = capped(tubes);
    if (body.solid.IsNull())
      return failure("an end of the sweep is not planar");
    if (!body.bottom.IsNull())
      result.made.push_back({body.bottom, Role::bottom, 0, 0, {}});
    if (!body.top.IsNull())
      result.made.push_back({body.top, Role::top, 0, 0, {}});
    parts.push_back(body.solid);
  }
  // Wires without a face get no caps, so their borders stay in the description.
  for (const TopoDS_Wire& wire : profile.wires) {
    const Trace trace = traceOf(wire);
    describe(trace.swept, profile, result.made);
    parts.insert(parts.end(), trace.tube.faces.begin(), trace.tube.faces.end());
  }
  result.shape = bodyForm(compoundOf(parts));
  result = accept(std::move(result));
  if (result.status != Velt::Ok || !options.checkCrossing)
    return result;
  double reach = 0;
  for (const TopoDS_Shape& edge : profile.sources)
    reach = std::max(reach, farthest(TopoDS::Edge(edge), startOf(path.edges.front())));
  // The reach is that of the profile at its widest: 5 stays 5 with a scale of 0.5, and becomes 10
  // with 2. Only when the path may come that near to itself is the whole shape tested.
  if (mayMeetItself(path.edges, path.closed, reach * std::max(1.0, options.motion.scale)) && crossesItself(result.shape))
    return failure("the sweep runs through itself");
  return result;
}

}  // namespace kel
