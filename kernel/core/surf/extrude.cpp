#include "extrude.h"

#include "alarm.h"
#include "attempts.h"
#include "budget.h"
#include "guarded.h"
#include "pathFrames.h"
#include "profileOffset.h"
#include "region.h"
#include "roof.h"
#include "skin.h"
#include "sweptSides.h"
#include "tolerances.h"
#include "workpiece.h"

#include "../rebuild/removal.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Tapers a prism by tilting each side as a whole, so that neighbouring sides still intersect exactly. Only possible for planes,
// cylinders and cones.
Outcome tiltSides(Outcome prism, const gp_Vec& path, double taper, const gp_Pln& base)
{
  BRepOffsetAPI_DraftAngle draft(prism.shape);
  for (const Made& made : prism.made)
    if (made.role == Role::side)
    {
      draft.Add(TopoDS::Face(made.what), gp_Dir(path), taper, base);
      if (!draft.AddDone())
        return internalFailure("a side cannot be tilted");
    }
  {
    // The engine may search forever for the intersection of a tilted cone and its neighbour.
    const Alarm alarm(prism.made.size());
    draft.Build();
  }
  if (!draft.IsDone())
    return failure("the taper is too large");
  for (Made& made : prism.made)
    made.what = draft.ModifiedShape(made.what);
  prism.shape = draft.Shape();
  return acceptIfSound(std::move(prism));
}

// Returns how many curved edges meet at a corner of the wire at most: 0, 1 or 2. A corner with a curved edge moves along a curve
// when the wire is offset.
int curvedEdgesAtCorner(const TopoDS_Wire& wire)
{
  int most = 0;
  const std::vector<TopoDS_Edge> edges = edgesAlong(wire);
  const auto isBent = [](const TopoDS_Edge& edge) { return BRepAdaptor_Curve(edge).GetType() != GeomAbs_Line; };
  for (size_t i = isClosed(wire) ? 0 : 1; i < edges.size(); ++i)
  {
    const TopoDS_Edge &before = edges[i ? i - 1 : edges.size() - 1], &after = edges[i];
    if (turnBetween(before, after) > kCornerAngle)
      most = std::max(most, isBent(before) + isBent(after));
  }
  return most;
}

// Makes the sides as surfaces through offsets of the profile at increasing heights. Two offsets are enough if all corners move
// along straight lines.
SweptSides offsetSides(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& path, const Insets& insets)
{
  const std::vector<double> heights =
    curvedEdgesAtCorner(wire) > 0 ? std::vector<double>{0, 0.25, 0.5, 0.75, 1} : std::vector<double>{0, 1};
  std::vector<std::vector<Handle(Geom_Curve)>> sides;
  for (const double height : heights)
  {
    const double inset = insets.atStart + height * (insets.atEnd - insets.atStart);
    const std::vector<TopoDS_Edge> edges = edgesAlong(inset == 0 ? wire : insetWire(wire, face, path, inset));
    sides.resize(edges.size());
    for (size_t i = 0; i < edges.size(); ++i)
      sides[i].push_back(Handle(Geom_Curve)::DownCast(curveAlong(edges[i])->Translated(path * height)));
  }
  SurfaceGrid surfaces;
  for (const auto& side : sides)
    surfaces.push_back({surfaceThrough(ribbonOf(side), heights)});
  return sweptSidesOf(wire, patchworkOf(surfaces));
}

// Makes the sides of a tapered wire, if possible through its offsets. Otherwise roofSides makes them: there, edges of a closed wire
// may vanish before the end of the path.
SweptSides taperedSides(const TopoDS_Wire& wire, const TopoDS_Face& face, const gp_Vec& path, const Insets& insets)
{
  const bool mayLoseEdges = isClosed(wire) && insets.atStart == 0;
  if (!mayLoseEdges || curvedEdgesAtCorner(wire) == 0 || edgesAlong(wire).size() == 1)
    try
    {
      return offsetSides(wire, face, path, insets);
    }
    catch (const Standard_Failure&)
    {
      if (!mayLoseEdges)
        throw;
    }
  return roofSides(wire, face, path, insets.atEnd);
}

// Returns by how much the outline of a planar section is offset inwards at the end of the path.
double insetOf(const TopoDS_Shape& section, const gp_Vec& path, double taper)
{
  const std::optional<gp_Pln> plane = planeOfSection(section, path);
  return (plane ? std::abs(path.Dot(gp_Vec(plane->Axis().Direction()))) : path.Magnitude()) * std::tan(taper);
}

// Completes a body whose outline shrinks to a point or a ridge exactly at the end of the path. `lower` ends before that and still
// has a top face. This is removed, and the sides are extended until they meet.
Outcome taperToRidge(Outcome lower, const gp_Pln& base, double height)
{
  const auto isTop = [](const Made& made) { return made.role == Role::top; };
  std::vector<TopoDS_Shape> tops;
  for (const Made& made : lower.made)
    if (isTop(made))
      tops.push_back(made.what);
  Outcome closed = removeFaces(lower.shape, tops);
  if (closed.status != Velt::Ok)
    return internalFailure("the sides do not meet");
  lower.made.erase(std::remove_if(lower.made.begin(), lower.made.end(), isTop), lower.made.end());
  double highest = 0;
  for (const TopoDS_Shape& vertex : entitiesOf(closed.shape, TopAbs_VERTEX))
    highest = std::max(highest, base.Distance(BRep_Tool::Pnt(TopoDS::Vertex(vertex))));
  if (std::abs(highest - height) > kJoinGap)
    return failure("the taper is too large");
  return acceptIfSound(then(std::move(lower), std::move(closed)));
}

Outcome extrudeStraight(const Profile& profile, const gp_Vec& path)
{
  Outcome result;
  std::vector<TopoDS_Shape> parts;
  const auto move = [&](const TopoDS_Shape& part) {
    BRepPrimAPI_MakePrism prism(part, path);
    // Two sides may miss the edge between them by exactly its tolerance, which comes from the corner of the profile. The margin
    // keeps rounding errors from making the edge invalid.
    constexpr double kMargin = 1.01;
    for (const TopoDS_Shape& corner : entitiesOf(part, TopAbs_VERTEX))
      for (const TopoDS_Shape& edge : prism.Generated(corner))
        BRep_Builder().UpdateEdge(TopoDS::Edge(edge), kMargin * BRep_Tool::Tolerance(TopoDS::Edge(edge)));
    parts.push_back(prism.Shape());
    appendMade(sweepResultOf(prism, part), profile, result.made);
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
    return acceptIfSound(std::move(straight));
  const bool isFree = !profile.faces.empty() && !insets;
  const std::optional<gp_Pln> base = isFree ? planeOf(shape) : std::nullopt;
  if (isFree && !base)
    return failure("only a planar profile can be tapered");
  // Sides can be tilted only if the path is perpendicular to the profile: otherwise they would move inwards by different amounts.
  // Nor may two curved edges meet at a corner: the engine may search forever for the intersection of two cones.
  const std::vector<TopoDS_Shape> wires = entitiesOf(shape, TopAbs_WIRE), edges = entitiesOf(shape, TopAbs_EDGE);
  const bool mayTilt = isFree && gp_Vec(base->Axis().Direction()).IsParallel(path, kParallel) &&
                       std::all_of(wires.begin(), wires.end(), [](const TopoDS_Shape& wire) {
                         return curvedEdgesAtCorner(TopoDS::Wire(wire)) < 2;
                       });
  const auto tapered = [&](const gp_Vec& upTo) {
    const auto tilt = [&] { return tiltSides(extrudeStraight(profile, upTo), upTo, taper, *base); };
    const auto throughOffsets = [&] {
      return sweepProfile(profile, [&](const TopoDS_Wire& wire, const TopoDS_Face& face) {
        return taperedSides(wire, face, upTo, {insets.atStart, insets.atEnd + insetOf(wire, upTo, taper)});
      });
    };
    return mayTilt ? tryWays({{"sides leant", tilt}, {"from outline to outline", throughOffsets}}) : throughOffsets();
  };
  std::vector<Way> ways = {{"to the end", [&] { return tapered(path); }}};
  if (isFree && std::all_of(edges.begin(), edges.end(), [](const TopoDS_Shape& edge) {
        return BRepAdaptor_Curve(TopoDS::Edge(edge)).GetType() <= GeomAbs_Circle;
      }))
    ways.push_back({"to a ridge", [&] {
                      constexpr double kBelow = 0.9;
                      Outcome lower = tapered(path * kBelow);
                      return lower.status == Velt::Ok
                               ? taperToRidge(std::move(lower), *base, std::abs(path.Dot(base->Axis().Direction())))
                               : lower;
                    }});
  return withReason(tryWays(ways), "the taper is too large");
}

}   // namespace

Outcome extrude(const TopoDS_Shape& shape, const gp_Vec& path, double taper, bool solid, const Insets& insets)
{
  const auto work = [&](const Workpiece& piece) {
    return extrudeHere(piece.body, piece.path(path), taper, solid,
                       {piece.length(insets.atStart), piece.length(insets.atEnd)});
  };
  return runInOwnPose(shape, {}, work);
}

}   // namespace kel
