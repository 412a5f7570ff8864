#include "extrude.h"

#include "../edit/removal.h"
#include "../shape/cleaning.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../solid/sheets.h"
#include "alarm.h"
#include "attempts.h"
#include "budget.h"
#include "guarded.h"
#include "halving.h"
#include "parallelWire.h"
#include "pathFrames.h"
#include "region.h"
#include "roof.h"
#include "skin.h"
#include "tolerances.h"
#include "trace.h"
#include "wires.h"
#include "workpiece.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>

namespace kel {

namespace {

// Planes, cylinders and cones tilt as a whole, and meet again in true corners. Fails for other sides.
Outcome leanSides(Outcome prism, const gp_Vec& path, double taper, const gp_Pln& base)
{
  BRepOffsetAPI_DraftAngle draft(prism.shape);
  for (const Made& made : prism.made)
    if (made.role == Role::side)
    {
      draft.Add(TopoDS::Face(made.what), gp_Dir(path), taper, base);
      if (!draft.AddDone())
        return noWay("a side cannot be tilted");
    }
  {
    // For the crossing of a leant cone and its neighbour it may look without end.
    const Alarm alarm(prism.made.size());
    draft.Build();
  }
  if (!draft.IsDone())
    return failure("the taper is too large");
  for (Made& made : prism.made)
    made.what = draft.ModifiedShape(made.what);
  prism.shape = draft.Shape();
  return accept(std::move(prism));
}

Handle(Geom_Curve) segment(const gp_Pnt& from, const gp_Pnt& to)
{
  return new Geom_TrimmedCurve(new Geom_Line(from, gp_Dir(gp_Vec(from, to))), 0, from.Distance(to));
}

// The sides of a parallel outline. One that is as good as gone becomes null, and straight neighbours meet in its place.
std::vector<Handle(Geom_Curve)> sidesOf(const TopoDS_Wire& parallel)
{
  const std::vector<TopoDS_Edge> edges = edgesAlong(parallel);
  std::vector<Handle(Geom_Curve)> sides;
  for (const TopoDS_Edge& edge : edges)
    sides.push_back(lengthOf({edge}) > kShortestLength ? curveAlong(edge) : nullptr);
  for (size_t i = 0; i < edges.size(); i++)
  {
    const size_t before = (i + edges.size() - 1) % edges.size(), after = (i + 1) % edges.size();
    if (!sides[i].IsNull() || sides[before].IsNull() || sides[after].IsNull())
      continue;
    const BRepAdaptor_Curve one(edges[before]), other(edges[after]);
    if (one.GetType() != GeomAbs_Line || other.GetType() != GeomAbs_Line)
      continue;
    const gp_Vec along(one.Line().Direction()), across(other.Line().Direction());
    const gp_Vec apart(one.Line().Location(), other.Line().Location()), up = along.Crossed(across);
    if (up.Magnitude() < Precision::Angular())
      continue;   // parallel ones never meet
    const gp_Pnt corner =
      one.Line().Location().Translated(along * (apart.Crossed(across).Dot(up) / up.SquareMagnitude()));
    sides[before] = segment(sides[before]->Value(sides[before]->FirstParameter()), corner);
    sides[after] = segment(corner, sides[after]->Value(sides[after]->LastParameter()));
  }
  return sides;
}

// Where a bent edge ends at a corner, the corner of its parallels moves along a curve. Tells how many of the two edges at
// such a corner are bent, at most; with `arcs` false only those whose parallels are no curves of their own kind.
int bentAtCorners(const TopoDS_Wire& wire, bool arcs = true)
{
  int most = 0;
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire);
  const auto isBent = [&](const TopoDS_Edge& edge) {
    return BRepAdaptor_Curve(edge).GetType() > (arcs ? GeomAbs_Line : GeomAbs_Circle);
  };
  for (size_t i = isClosed(wire) ? 0 : 1; i < edges.size(); i++)
  {
    const TopoDS_Edge &before = edges[i ? i - 1 : edges.size() - 1], &after = edges[i];
    const Handle(Geom_Curve) one = curveAlong(before), other = curveAlong(after);
    const gp_Vec arriving = one->DN(one->LastParameter(), 1), leaving = other->DN(other->FirstParameter(), 1);
    if (arriving.Magnitude() > gp::Resolution() && leaving.Magnitude() > gp::Resolution() &&
        arriving.Angle(leaving) > kCornerAngle)
      most = std::max(most, isBent(before) + isBent(after));
  }
  return most;
}

// Smoothly through parallels of the profile, each a little higher than the one before.
Trace bentTrace(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& path, const Insets& insets)
{
  const std::vector<double> heights = {0, 0.25, 0.5, 0.75, 1};
  std::vector<std::vector<Handle(Geom_Curve)>> sides;
  for (const double height : heights)
  {
    const double inset = insets.atStart + height * (insets.atEnd - insets.atStart);
    const std::vector<TopoDS_Edge> edges = edgesAlong(inset == 0 ? wire : narrowed(wire, face, path, inset));
    sides.resize(edges.size());
    for (size_t i = 0; i < edges.size(); i++)
      sides[i].push_back(Handle(Geom_Curve)::DownCast(curveAlong(edges[i])->Translated(path * height)));
  }
  SurfaceGrid surfaces;
  for (const auto& side : sides)
    surfaces.push_back({surfaceThrough(ribbonOf(side), heights)});
  return traceOf(wire, patchworkOf(surfaces));
}

// Straight from one parallel of the profile to another. A side that has vanished there runs to a point.
Trace ruledTrace(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& path, const Insets& insets)
{
  const std::vector<TopoDS_Edge> below =
    edgesAlong(insets.atStart == 0 ? wire : narrowed(wire, face, path, insets.atStart));
  const std::vector<Handle(Geom_Curve)> above = sidesOf(narrowed(wire, face, path, insets.atEnd));
  if (std::none_of(above.begin(), above.end(), [](const auto& side) { return side.IsNull(); }) &&
      bentAtCorners(wire) > 0)
    return bentTrace(wire, face, path, insets);
  SurfaceGrid surfaces;
  for (size_t i = 0; i < below.size(); i++)
  {
    const Handle(Geom_Curve) next = above[above[i].IsNull() ? (i + 1) % above.size() : i];
    if (next.IsNull())
      throw Standard_Failure("nothing is left of the profile");
    const Handle(Geom_Curve) top = Handle(Geom_Curve)::DownCast(next->Translated(path));
    Ribbon ribbon = ribbonOf({curveAlong(below[i]), top});
    if (above[i].IsNull())
    {
      ribbon = ribbonOf({curveAlong(below[i])});
      ribbon.rows.push_back(ribbon.rows.front());
      for (Pole& pole : ribbon.rows.back())
        pole.weighted = top->Value(top->FirstParameter()).XYZ() * pole.weight;
    }
    surfaces.push_back(ruledSurfaces(ribbon));
  }
  return traceOf(wire, patchworkOf(surfaces));
}

// How far the outline of a planar section has to withdraw on the whole way.
double insetOf(const TopoDS_Shape& section, const gp_Vec& path, double taper)
{
  const std::optional<gp_Pln> plane = planeOfSection(section, path);
  return (plane ? std::abs(path.Dot(gp_Vec(plane->Axis().Direction()))) : path.Magnitude()) * std::tan(taper);
}

bool anyOutline(const Profile& profile, const std::function<bool(const TopoDS_Wire&, const TopoDS_Face&)>& isOne)
{
  for (const TopoDS_Face& face : profile.faces)
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
      if (isOne(TopoDS::Wire(wire.Value()), face))
        return true;
  return std::any_of(profile.wires.begin(), profile.wires.end(),
                     [&](const TopoDS_Wire& wire) { return isOne(wire, TopoDS_Face()); });
}

// As far as all sides reach, and from there with those that are left. Fails where nothing is left before the end.
Outcome taperInSteps(const Profile& profile, const gp_Vec& path, double taper)
{
  Outcome result;
  std::vector<TopoDS_Shape> solids;
  for (const TopoDS_Face& face : profile.faces)
  {
    const double inset = insetOf(face, path, taper);
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
      if (comesToRidges(TopoDS::Wire(wire.Value()), face, path, inset))
        return failure("the taper is too large");
    const auto reaches = [&](double share) {
      const Outcome outlines = guarded("outlines narrowed", [&] {
        for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
          narrowed(TopoDS::Wire(wire.Value()), face, path, share * inset);
        return Outcome();
      });
      return outlines.status == Velt::Ok;
    };
    const double share = halved(0, 1, reaches).first;
    if (share < kSameShare || share > 1 - kSameShare)
      return failure("the taper is too large");

    // Up to there, and on from what is left of the outline.
    Profile part = profile;
    part.faces = {face};
    Outcome lower = traceProfile(part, [&](const TopoDS_Wire& wire, const TopoDS_Face& owner) {
      return ruledTrace(wire, owner, path * share, {0, share * inset});
    });
    const auto top =
      std::find_if(lower.made.begin(), lower.made.end(), [](const Made& made) { return made.role == Role::top; });
    if (lower.status != Velt::Ok)
      return lower;
    // A sliver of an outline used up on all sides at once is no outline: drawn large, any parallel of it seems to close.
    if (top == lower.made.end() || areaOf(top->what) < kSameShare * areaOf(face))
      return failure("the taper is too large");
    Outcome upper = extrude(top->what, path * (1 - share), taper, true);
    if (upper.status != Velt::Ok)
      return upper;

    std::vector<TopoDS_Shape> skin;   // without the faces at which both meet
    for (const auto& [step, inner] : {std::pair(&lower, Role::top), {&upper, Role::bottom}})
      for (const TopoDS_Shape& outer : entitiesOf(step->shape, TopAbs_FACE))
        if (std::none_of(step->made.begin(), step->made.end(),
                         [&, role = inner](const Made& one) { return one.role == role && one.what.IsSame(outer); }))
          skin.push_back(outer);

    // The sides above go on from those below.
    std::vector<Made> made;
    std::copy_if(lower.made.begin(), lower.made.end(), std::back_inserter(made),
                 [](const Made& one) { return one.role != Role::top; });
    const size_t count = made.size();
    for (Made& one : upper.made)
      if (one.role == Role::top)
        made.push_back(one);
      else if (one.role == Role::side)
        for (size_t i = 0; i < count; i++)
          if (mapOf(entitiesOf(made[i].what, TopAbs_EDGE)).Contains(one.sources.front()) && made[i].role == Role::side)
          {
            made.push_back({one.what, Role::side, made[i].index, made[i].part + one.part + 1, made[i].sources});
            break;
          }
    lower.made = std::move(made);
    Outcome joined = solidOf(compoundOf(skin));
    lower.history.Nullify();
    joined = then(std::move(lower), std::move(joined));
    Outcome cleaned = clean(joined.shape);
    joined = then(std::move(joined), std::move(cleaned));
    if (joined.status != Velt::Ok)
      return joined;
    TopTools_MapOfShape known;   // a flat side is one face over both steps
    std::copy_if(joined.made.begin(), joined.made.end(), std::back_inserter(result.made),
                 [&](const Made& one) { return known.Add(one.what); });
    solids.push_back(joined.shape);
  }
  result.shape = bodyForm(compoundOf(solids));
  return accept(std::move(result));
}

// A taper may just fit: at its end the outline has come down to a point or a ridge. The sides of a lower body, which still
// has a top, are drawn out until they meet there.
Outcome taperToRidge(Outcome lower, const gp_Pln& base, double height)
{
  const auto isTop = [](const Made& made) { return made.role == Role::top; };
  std::vector<TopoDS_Shape> tops;
  for (const Made& made : lower.made)
    if (isTop(made))
      tops.push_back(made.what);
  Outcome closed = removeFaces(lower.shape, tops);
  if (closed.status != Velt::Ok)
    return noWay("the sides do not meet");
  lower.made.erase(std::remove_if(lower.made.begin(), lower.made.end(), isTop), lower.made.end());
  double highest = 0;
  for (const TopoDS_Shape& vertex : entitiesOf(closed.shape, TopAbs_VERTEX))
    highest = std::max(highest, base.Distance(BRep_Tool::Pnt(TopoDS::Vertex(vertex))));
  if (std::abs(highest - height) > kJoinGap)
    return failure("the taper is too large");
  return accept(then(std::move(lower), std::move(closed)));
}

Outcome extrudeStraight(const Profile& profile, const gp_Vec& path)
{
  Outcome result;
  std::vector<TopoDS_Shape> parts;
  const auto move = [&](const TopoDS_Shape& part) {
    BRepPrimAPI_MakePrism prism(part, path);
    // Where the sides of a corner just meet within its tolerance, the edge above has no more than that either: it would be
    // refused for the last digit.
    constexpr double kMargin = 1.01;
    for (const TopoDS_Shape& corner : entitiesOf(part, TopAbs_VERTEX))
      for (const TopoDS_Shape& edge : prism.Generated(corner))
        BRep_Builder().UpdateEdge(TopoDS::Edge(edge), kMargin * BRep_Tool::Tolerance(TopoDS::Edge(edge)));
    parts.push_back(prism.Shape());
    describe(sweptBy(prism, part), profile, result.made);
  };
  std::for_each(profile.faces.begin(), profile.faces.end(), move);
  std::for_each(profile.wires.begin(), profile.wires.end(), move);
  result.shape = bodyForm(compoundOf(parts));
  if (areaOf(result.shape) <= Precision::Confusion() * path.Magnitude())
    return failure("the profile is moved along itself");
  return result;
}

Outcome extrudeHere(const TopoDS_Shape& shape, const gp_Vec& path, double taper, bool solid, const Insets& insets)
{
  if (!std::isfinite(path.Magnitude()) || path.Magnitude() < Precision::Confusion())
    return failure("the direction has no length", Velt::InvalidInput);
  if (!(std::abs(taper) < M_PI_2))
    return failure("the taper is no angle below a quarter turn", Velt::InvalidInput);
  const Profile profile = profileOf(shape, solid);
  if (profile.state.status != Velt::Ok)
    return profile.state;

  for (const TopoDS_Face& face : profile.faces)
    if (const std::optional<gp_Pln> plane = planeOf(face);
        plane && std::abs(path.Dot(plane->Axis().Direction())) <= kRounding * path.Magnitude())
      return failure("the profile is moved along itself");

  Outcome straight = extrudeStraight(profile, path);
  if (straight.status != Velt::Ok || (std::abs(taper) < kRounding && !insets))
    return accept(std::move(straight));
  std::vector<Way> ways;
  const bool isFree = !profile.faces.empty() && !insets;
  const std::optional<gp_Pln> base = isFree ? planeOf(shape) : std::nullopt;
  if (isFree && !base)
    return failure("only a planar profile can be tapered");
  const auto insetAtEnd = [&](const TopoDS_Wire& wire) { return insets.atEnd + insetOf(wire, path, taper); };
  const auto isRoof = [&](const TopoDS_Wire& wire, const TopoDS_Face& face) {
    const bool hasFreeCorners = isClosed(wire) && edgesAlong(wire).size() > 1 && bentAtCorners(wire, false) > 0;
    return insets.atStart == 0 && (hasFreeCorners || comesToRidges(wire, face, path, insetAtEnd(wire)));
  };
  ways.push_back({"up to ridges", [&] {
                    if (!anyOutline(profile, isRoof))
                      return noWay("no side comes to one");
                    const Outcome roof = traceProfile(profile, [&](const TopoDS_Wire& wire, const TopoDS_Face& face) {
                      return isRoof(wire, face) ? roofTrace(wire, face, path, insetAtEnd(wire))
                                                : ruledTrace(wire, face, path, {0, insetAtEnd(wire)});
                    });
                    return orTell(roof, "the taper is too large");
                  }});
  // Where two cones meet at a corner, the engine may look for their crossing without end.
  const std::vector<TopoDS_Shape> wires = entitiesOf(shape, TopAbs_WIRE);
  if (isFree && std::all_of(wires.begin(), wires.end(),
                            [](const TopoDS_Shape& wire) { return bentAtCorners(TopoDS::Wire(wire)) < 2; }))
    ways.push_back({"sides leant", [&] { return leanSides(straight, path, taper, *base); }});
  ways.push_back({"ruled from outline to outline", [&] {
                    return traceProfile(profile, [&](const TopoDS_Wire& wire, const TopoDS_Face& face) {
                      return ruledTrace(wire, face, path, {insets.atStart, insetAtEnd(wire)});
                    });
                  }});
  if (isFree)
    ways.push_back({"in steps", [&] { return taperInSteps(profile, path, taper); }});
  const std::vector<TopoDS_Shape> edges = entitiesOf(shape, TopAbs_EDGE);
  if (isFree && std::all_of(edges.begin(), edges.end(), [](const TopoDS_Shape& edge) {
        return BRepAdaptor_Curve(TopoDS::Edge(edge)).GetType() <= GeomAbs_Circle;
      }))
    ways.push_back({"to a ridge", [&] {
                      constexpr double kBelow = 0.9;
                      Outcome lower = leanSides(extrudeStraight(profile, path * kBelow), path * kBelow, taper, *base);
                      return lower.status == Velt::Ok
                               ? taperToRidge(std::move(lower), *base, std::abs(path.Dot(base->Axis().Direction())))
                               : lower;
                    }});
  return tryWays(ways);
}

}   // namespace

Outcome extrude(const TopoDS_Shape& shape, const gp_Vec& path, double taper, bool solid, const Insets& insets)
{
  const auto work = [&](const Workpiece& piece) {
    return extrudeHere(piece.body, piece.path(path), taper, solid,
                       {piece.length(insets.atStart), piece.length(insets.atEnd)});
  };
  return inOwnPose(shape, {}, work);
}

}   // namespace kel
