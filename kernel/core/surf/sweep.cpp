#include "sweep.h"

#include "attempts.h"
#include "extrude.h"
#include "guarded.h"
#include "magnifier.h"
#include "nearOrigin.h"
#include "profileOffset.h"
#include "region.h"
#include "sweptSides.h"
#include "tolerances.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <Standard_Failure.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

namespace kel {

namespace {

struct Path
{
  TopoDS_Wire wire;
  std::vector<TopoDS_Edge> edges;
  bool closed = false;
};

// --- by the engine ---

SweptSides sidesByEngine(const TopoDS_Wire& wire, const Path& path)
{
  const auto engine = std::make_shared<BRepOffsetAPI_MakePipeShell>(path.wire);
  engine->SetTransitionMode(BRepBuilderAPI_RightCorner);
  engine->Add(wire, TopExp::FirstVertex(path.edges.front(), true));
  engine->Build();
  if (!engine->IsDone())
    throw Standard_Failure("the profile cannot follow the path");

  const bool hasEnds = !path.closed;
  return {{wire, hasEnds ? engine->FirstShape() : TopoDS_Shape(), hasEnds ? engine->LastShape() : TopoDS_Shape(),
           [engine](const TopoDS_Shape& part) { return engine->Generated(part); }},
          entitiesOf(engine->Shape(), TopAbs_FACE)};
}

// --- by sections ---

using Stations = std::vector<std::vector<PathStation>>;

Outcome sweepBySections(const Path& path, const Profile& profile, const SweepOptions& options)
{
  const Stations stations = stationsAlong(path.edges, path.closed, options.motion);
  const double whole = stations.back().back().length, taper = whole * std::tan(options.taper);
  return sweepProfile(profile, [&](const TopoDS_Wire& wire, const TopoDS_Face& face) {
    const auto inset = [&](double distance) {
      return distance == 0 ? wire : insetWire(wire, face, tangentAtStart(path.edges), distance);
    };
    // The section at the end of the path may differ from that at its start, but has as many edges.
    const std::vector<TopoDS_Edge> first = edgesAlong(inset(options.insets.atStart)),
                                   last = edgesAlong(inset(options.insets.atEnd + taper));
    std::vector<Ribbon> sections;
    for (size_t i = 0; i < first.size(); ++i)
      sections.push_back(ribbonOf({curveAlong(first[i]), curveAlong(last[i])}));
    return sweptSidesOf(wire, patchworkOf(sweptSurfaces(sections, {0, whole}, stations)));
  });
}

// True if parts of the profile move backwards while others move forwards: beyond the centre of a bend they go backwards. A profile
// that is wholly beyond the centre of a smooth ring only moves backwards, and its body is sound. If the path has corners, any
// backward movement counts, for the pieces would not meet there.
bool runsBack(const Path& path, const Profile& profile, const PathMotion& motion)
{
  // A smooth path is divided into short pieces, or a sharp bend might lie between two stations. With corners that is not possible:
  // the section is inclined there, and would reach beyond such a piece.
  constexpr int kPieces = 32;
  constexpr int kPlaces = 128;   // on each span of the profile, which may move backwards in one place only
  std::vector<double> joints;
  for (int i = 0; i <= kPieces; ++i)
    joints.push_back(lengthOf(path.edges) * i / kPieces);
  const bool isSmooth = !hasCorners(path.edges, path.closed);
  const Stations stations = stationsAlong(isSmooth ? cutAt(path.edges, joints) : path.edges, path.closed, motion);
  const auto moveOf = [](const gp_Pnt& point, const PathStation& from, const PathStation& to) {
    gp_XYZ before = point.XYZ(), after = point.XYZ();
    from.motion.Transforms(before);
    to.motion.Transforms(after);
    return after - before;
  };
  const gp_Pnt start = startOf(path.edges.front());
  bool goesOn = false, goesBack = false;
  for (const TopoDS_Shape& edge : profile.sources)
    for (const gp_Pnt& point : pointsAlong(TopoDS::Edge(edge), kPlaces))
      for (const std::vector<PathStation>& strip : stations)
        for (size_t i = 1; i < strip.size(); ++i)
        {
          const gp_XYZ ahead = moveOf(start, strip[i - 1], strip[i]);
          const double advance = moveOf(point, strip[i - 1], strip[i]).Dot(ahead),
                       least = Precision::Confusion() * ahead.Modulus();
          goesOn |= advance > least;
          goesBack |= advance < -least;
          if (goesBack && (goesOn || !isSmooth))
            return true;
        }
  return false;
}

bool isPlain(const SweepOptions& options)
{
  return options.motion.twist == 0 && options.motion.scale == 1 && options.taper == 0 && !options.insets &&
         !options.isUpRequired;
}

bool isStraight(const std::vector<TopoDS_Edge>& edges)
{
  return std::all_of(edges.begin(), edges.end(),
                     [](const TopoDS_Edge& edge) { return BRepAdaptor_Curve(edge).GetType() == GeomAbs_Line; });
}

// True if the profile consists of full circles around the start of the path. They look the same when they rotate about it.
bool isRound(const Profile& profile, const Path& path)
{
  const gp_Lin axis(startOf(path.edges.front()), tangentAtStart(path.edges));
  return std::all_of(profile.sources.begin(), profile.sources.end(), [&](const TopoDS_Shape& edge) {
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
    return curve.GetType() == GeomAbs_Circle && curve.IsClosed() &&
           axis.Distance(curve.Circle().Location()) < Precision::Confusion() &&
           curve.Circle().Axis().IsParallel(axis.Position(), kParallel);
  });
}

// Returns a smooth path as lines and arcs, along which the engine makes cylinders and tori. Nothing for other paths, or if the
// section rotates about the path.
std::optional<Path> routeOf(const Path& path, const Profile& profile, const PathMotion& motion)
{
  const std::vector<TopoDS_Edge> pieces =
    hasCorners(path.edges, path.closed) ? std::vector<TopoDS_Edge>() : linesAndArcs(path.edges);
  if (pieces.empty() ||
      hasRollAboutPath(stationsAlong(pieces, path.closed, isRound(profile, path) ? PathMotion() : motion),
                       tangentAtStart(pieces)))
    return {};
  const TopoDS_Shape wire = wireOf(pieces).shape;
  return Path{TopoDS::Wire(wire), edgesAlong(wire), path.closed};
}

Outcome sweepAsItIs(const TopoDS_Shape& section, const TopoDS_Shape& pathShape, const SweepOptions& options, bool solid)
{
  constexpr double kMostTurns = 1e4;
  if (!(std::abs(options.motion.twist) <= kMostTurns * 2 * M_PI) || !(std::abs(options.taper) < M_PI_2) ||
      !std::isfinite(options.motion.scale) || options.motion.scale <= 0)
    return failure("twist, taper or scale make no sense", Velt::InvalidInput);
  const std::vector<TopoDS_Wire> paths = wiresOf(pathShape);
  if (paths.size() != 1)
    return failure("the path is not one line", Velt::InvalidInput);
  const Outcome copy = wireOf(smoothPieces(edgesAlong(paths.front())));
  if (copy.status != Velt::Ok)
    return copy;
  const Path path{TopoDS::Wire(copy.shape), edgesAlong(copy.shape), isClosed(TopoDS::Wire(copy.shape))};
  if (path.closed && (options.taper != 0 || options.insets.atStart != options.insets.atEnd))
    return failure("on a closed path the section must come back as it started");
  const Profile profile = profileOf(section, solid);
  if (profile.state.status != Velt::Ok)
    return profile.state;

  // At a corner where a bend ends, the engine's surfaces may miss each other and leave a body that is too small.
  const bool isFlat = bool(planeOf(path.wire)), isBent = !isStraight(path.edges);
  const std::optional<Path> route = isPlain(options) && isBent ? routeOf(path, profile, options.motion) : std::nullopt;
  const bool isForEngine =
    isPlain(options) && (isBent ? route || (isFlat && !hasCorners(path.edges, path.closed)) : isFlat || !path.closed);
  SweepOptions adjusted = options;
  if (!isFlat && !path.closed && path.edges.size() > 1 && isStraight(path.edges) && !options.isUpRequired)
    adjusted.motion.roll = PathMotion::Roll::least;   // the engine turns the section like this; a twist is added to it
  std::vector<Way> ways;
  if (isPlain(options) && path.edges.size() == 1 && isStraight(path.edges))
    ways.push_back({"straight", [&] {
                      const gp_Vec whole(startOf(path.edges.front()), endOf(path.edges.front()));
                      return extrude(section, whole, 0, solid);
                    }});
  else if (isForEngine)
    ways.push_back({"by the engine", [&] {
                      return sweepProfile(profile, [&](const TopoDS_Wire& wire, const TopoDS_Face&) {
                        return sidesByEngine(wire, route ? *route : path);
                      });
                    }});
  // The engine also fails at corners if the profile is inclined to the path.
  ways.push_back({"section by section", [&] { return sweepBySections(path, profile, adjusted); }});
  const auto mayCross = [&] {
    double reach = 0;
    for (const TopoDS_Shape& edge : profile.sources)
      for (const gp_Pnt& point : pointsAlong(TopoDS::Edge(edge), 16))
        reach = std::max(reach, point.Distance(startOf(path.edges.front())));
    return mayMeetItself(path.edges, path.closed, reach * std::max(1.0, options.motion.scale));
  };
  const bool isSuspect = options.checkCrossing && mayCross();
  const Outcome crossing = failure("the sweep runs through itself");
  if (isSuspect && guarded("sweep", false, [&] { return runsBack(path, profile, adjusted.motion); }))
    return crossing;
  // At a nearly straight corner the engine's surfaces may have gaps or cross each other. Those made section by section do not.
  return tryWays(ways, [&](Outcome made) {
    return made.status == Velt::Ok && isSuspect && crossesItself(made.shape) ? crossing : made;
  });
}

}   // namespace

Outcome sweep(const TopoDS_Shape& profile, const TopoDS_Shape& path, const SweepOptions& options, bool solid)
{
  constexpr double kTiny = 0.1, kLarge = 1000;
  return runNearOrigin({profile, path}, [&](const std::vector<TopoDS_Shape>& placed) {
    const Magnifier lens(placed, kTiny, kLarge);
    SweepOptions resized = options;
    resized.insets.atStart *= lens.factor();
    resized.insets.atEnd *= lens.factor();
    return lens.mapBack(sweepAsItIs(lens(placed[0]), lens(placed[1]), resized, solid));
  });
}

}   // namespace kel
