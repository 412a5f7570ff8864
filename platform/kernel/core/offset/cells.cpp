#include "clearance.h"
#include "parallelWays.h"
#include "partedEdges.h"

#include "../attempts.h"
#include "../measure/facePatch.h"
#include "../rebuild/grounds.h"
#include "../rebuild/skins.h"
#include "../shape/cleaning.h"
#include "../shape/edgeJoin.h"
#include "../shape/edgeSides.h"
#include "../shape/places.h"
#include "../solid/sheets.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr size_t kMostFaces = 250;   // to be done within a few seconds
constexpr size_t kMostWhole = 40;    // surfaces: their cells grow with the cube of their number

// Whether a cell belongs to the body at the distance. Seen from its own borders it lies as a whole on one side; what is too
// near may be so only along an edge.
class Selection
{
public:
  Selection(const TopoDS_Shape& body, const Shapes& still, double distance)
    : m_distance(distance), m_body(body),
      m_clearance(without(entitiesOf(body, TopAbs_FACE), still), std::abs(distance) * (1 - kStepAside / 2), still)
  {}

  bool operator()(const TopoDS_Shape& cell) const { return (isFar(cell) && areEdgesFar(cell)) == (m_distance < 0); }

private:
  // Whether the cell is on the right side of the body just inside its borders, and far enough from it. What is far enough
  // everywhere is on one side, and one place tells on which.
  bool isFar(const TopoDS_Shape& cell) const
  {
    bool isSideKnown = false;
    for (const TopoDS_Shape& border : entitiesOf(cell, TopAbs_FACE))
      for (const FacePoint& place : placesIn(TopoDS::Face(border)))
      {
        const gp_Pnt point = place.point.Translated(gp_Vec(place.normal) * (-kStepAside * std::abs(m_distance)));
        if (!m_clearance.isKept(point) ||
            (!isSideKnown && m_body.locate(point) != (m_distance > 0 ? TopAbs_OUT : TopAbs_IN)))
          return false;
        isSideKnown = true;
      }
    return true;
  }

  // By their middles, a step into both faces' sides.
  bool areEdgesFar(const TopoDS_Shape& cell) const
  {
    constexpr double kLeast = 0.1;   // of a corner so sharp that the step would lead out again
    const FacesAtEdges facesAt = facesAtEdges(cell);
    for (int i = 1; i <= facesAt.Extent(); i++)
    {
      const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i));
      const auto one = sideAt(TopoDS::Face(facesAt(i).First()), edge),
                 other = sideAt(TopoDS::Face(facesAt(i).Last()), edge);
      if (!one || !other || one->normal.Dot(other->normal) < kLeast - 1)
        continue;
      const gp_Vec out = gp_Vec(one->normal) + gp_Vec(other->normal);
      if (!m_clearance.isKept(one->point.Translated(out * (-kStepAside * std::abs(m_distance)))))
        return false;
    }
    return true;
  }

  double m_distance;
  Locator m_body;
  Clearance m_clearance;
};

// An edge that stays sharp at the distance: there the body reaches beyond it.
struct SharpEdge : EdgeWithFaces
{
  // Whether a place that is farther from all faces may still belong to the corner.
  bool mayHold(const gp_Pnt& point, double distance) const
  {
    constexpr double kMargin = 0.1, kLongest = 1.5;   // of faces that bend on the way; where the edge ends
    const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(point).Vertex(), edge);
    if (!gap.IsDone())
      return true;
    const BRepAdaptor_Curve curve(edge);
    const double first = curve.FirstParameter(), last = curve.LastParameter();
    const gp_Pnt foot = gap.PointOnShape2(1);
    double at = foot.Distance(curve.Value(first)) < foot.Distance(curve.Value(last)) ? first : last;
    if (gap.SupportTypeShape2(1) == BRepExtrema_IsOnEdge)
      gap.ParOnEdgeS2(1, at);
    const double share = std::clamp((at - first) / (last - first), 0.01, 0.99);
    const auto here = sideAt(one, edge, share), there = sideAt(other, edge, share);
    if (!here || !there)
      return true;
    // The way there, in parts of the distance, is put together of both normals.
    const gp_Vec way = gp_Vec(foot, point) / distance, a(here->normal), b(there->normal), along = a.Crossed(b);
    const double slant = a.Dot(b), across = along.SquareMagnitude(), overA = way.Dot(a), overB = way.Dot(b);
    const bool isFlat = across < kSmoothAngle * kSmoothAngle;   // as on the edge of a blade
    return overA <= 1 + kMargin && overB <= 1 + kMargin &&
           (isFlat || (overA - slant * overB >= -kMargin * across && overB - slant * overA >= -kMargin * across &&
                       std::abs(way.Dot(along)) <= kLongest * std::sqrt(across)));
  }
};

std::vector<SharpEdge> sharpEdges(const TopoDS_Shape& solid, double distance)
{
  std::vector<SharpEdge> sharp;
  for (const EdgeWithFaces& border : edgesBetween(facesAtEdges(solid)))
  {
    const auto& [edge, one, other] = border;
    const auto here = sideAt(one, edge), there = sideAt(other, edge);
    const bool opens = !here || !there || here->normal.Dot(there->into) * distance < 0;
    if (opens && !meetSmoothly(one, other, edge))
      sharp.push_back({border});
  }
  return sharp;
}

struct SharpTip
{
  gp_Pnt place;
  double reach;
};

// The same for tips of cones.
std::vector<SharpTip> sharpTips(const TopoDS_Shape& solid, double distance)
{
  constexpr double kMargin = 1.1;
  std::vector<SharpTip> tips;
  for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(face), false);
    if (surface.GetType() != GeomAbs_Cone || bulgesOut(TopoDS::Face(face)) != (distance > 0))
      continue;
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (BRep_Tool::Degenerated(TopoDS::Edge(edge)))
        tips.push_back({surface.Cone().Apex(), kMargin * std::abs(distance / std::sin(surface.Cone().SemiAngle()))});
  }
  return tips;
}

}   // namespace

bool isAtDistance(const TopoDS_Shape& result, const TopoDS_Shape& body, double distance, const Shapes& still,
                  const Shapes& loose)
{
  const double reach = std::abs(distance);
  const bool isWall = kindOf(body) == BodyKind::sheet, isFilled = isWall || distance > 0;
  const Shapes moving = without(entitiesOf(body, TopAbs_FACE), still);
  const Locator after(result);
  // Over a sheet the wall may end before the distance, where another face is nearer in a sharp corner.
  const Clearance openings(still, 2 * reach), faces(moving, reach * (1 + kStepAside / 2)),
    below(moving, isWall ? reach * (1 - 2 * kStepAside) : 0);
  const std::vector<SharpEdge> edges = sharpEdges(body, distance);
  const std::vector<SharpTip> tips = sharpTips(body, distance);
  const auto isBeyond = [&](const gp_Pnt& point) {
    return faces.isKept(point) &&
           std::none_of(tips.begin(), tips.end(),
                        [&](const SharpTip& tip) { return tip.place.Distance(point) < tip.reach; }) &&
           std::none_of(edges.begin(), edges.end(),
                        [&](const SharpEdge& edge) { return edge.mayHold(point, distance); });
  };
  for (const TopoDS_Shape& face : moving)
    for (const FacePoint& place : placesIn(TopoDS::Face(face)))
    {
      if (!openings.isKept(place.point))
        continue;
      const auto at = [&](double share) { return place.point.Translated(gp_Vec(place.normal) * (distance * share)); };
      const gp_Pnt near = at(1 - kStepAside), far = at(1 + kStepAside);
      const TopAbs_State within = isFilled ? TopAbs_IN : TopAbs_OUT, beyond = isFilled ? TopAbs_OUT : TopAbs_IN;
      const bool isTooThin = !contains(loose, face) && after.locate(near) != within && below.isKept(near),
                 isTooThick = (after.locate(far) != beyond && isBeyond(far)) ||
                              (isWall && after.locate(at(-kStepAside)) == TopAbs_IN);
      if (isTooThin || isTooThick)
        return false;
    }
  // Where surfaces of a sheet swing beyond their faces, a lump may stand beside all of these places.
  const Shapes skin = isWall ? entitiesOf(result, TopAbs_FACE) : Shapes();
  return std::none_of(skin.begin(), skin.end(), [&](const TopoDS_Shape& face) {
    const std::vector<FacePoint> places = placesIn(TopoDS::Face(face));
    return std::any_of(places.begin(), places.end(),
                       [&](const FacePoint& place) { return openings.isKept(place.point) && isBeyond(place.point); });
  });
}

namespace {

// Those of the cells between the sheets that make the body at the distance, in one.
Outcome bodyBetween(const Shapes& sheets, const TopoDS_Shape& solid, double distance, const Shapes& still)
{
  Outcome result = unitedCells(sheets, Selection(solid, still, distance));
  if (result.status == Velt::Ok && !isAtDistance(result.shape, solid, distance, still))
    return noWay("the engine has missed where surfaces meet");
  return result;
}

// Stages: the surface of every face at the distance, as far as it may be needed; the cells into which all of them divide the
// space, of which those are taken that keep the distance; the needless borders that surfaces have left where they ran on; and
// which old face each new one comes from.
Outcome cellsAround(const TopoDS_Shape& solid, double distance, const Shapes& still, Extent extent,
                    const std::vector<Ground>& strips = {})
{
  const Shapes faces = entitiesOf(solid, TopAbs_FACE);
  std::vector<Ground> grounds = groundsOf(solid, distance, still, extent);
  grounds.insert(grounds.end(), strips.begin(), strips.end());
  Shapes sheets;
  for (const Ground& ground : grounds)
    sheets.push_back(ground.sheet);
  Outcome result = bodyBetween(sheets, solid, distance, still);
  if (result.status != Velt::Ok)
    return result;
  if (!hasEntities(result.shape, TopAbs_SOLID))
    return failure("the body is too thin for that");
  Outcome cleaned = clean(result.shape);
  result = then(std::move(result), std::move(cleaned));
  // Where surfaces ran on, they have divided others. One after another: a surface that cannot be joined again leaves the
  // others alone.
  for (const Ground& ground : grounds)
    result = joined(std::move(result), ground.sheet);
  Outcome whole = joinEdges(result.shape, {});
  result = then(std::move(result), std::move(whole));

  // Each face comes from the nearest of those that share its surface.
  const Handle(BRepTools_History) history = new BRepTools_History;
  TopTools_MapOfShape open = mapOf(entitiesOf(result.shape, TopAbs_FACE));
  for (const Ground& ground : grounds)
    for (const TopoDS_Shape& piece : heirsOf(result.history, ground.sheet))
    {
      const std::optional<FacePoint> place = innerPoint(TopoDS::Face(piece));
      if (!place || !open.Remove(piece))
        continue;
      const TopoDS_Shape vertex = BRepBuilderAPI_MakeVertex(place->point).Vertex();
      const auto gap = [&](const TopoDS_Shape& face) { return BRepExtrema_DistShapeShape(vertex, face).Value(); };
      history->AddModified(
        *std::min_element(ground.sources.begin(), ground.sources.end(),
                          [&](const TopoDS_Shape& a, const TopoDS_Shape& b) { return gap(a) < gap(b); }),
        piece);
    }
  for (const TopoDS_Shape& face : faces)
    if (history->Modified(face).IsEmpty())
      history->Remove(face);
  result.history = history;
  return result;
}

// The same where faces do not meet again at an edge or a corner, and so have closed a mouth, cut through a neck, or gone on far
// beyond.
Outcome openCellsAround(const TopoDS_Shape& solid, double distance, const Shapes& still, Extent extent)
{
  Outcome result = cellsAround(solid, distance, still, extent);
  if (result.status != Velt::Ok)
    return result;
  const std::optional<Parted> edges = partedEdges(solid, distance, still);
  const std::vector<Parted> corners = partedCorners(solid, distance, still);
  const Locator before(solid);
  const auto hasChanged = [&](const std::vector<gp_Pnt>& places) {
    const Locator after(result.shape);
    return std::any_of(places.begin(), places.end(),
                       [&](const gp_Pnt& place) { return after.locate(place) != before.locate(place); });
  };
  std::vector<Ground> strips;
  std::vector<gp_Pnt> past;
  const auto add = [&](const Parted& parted) {
    strips.insert(strips.end(), parted.strips.begin(), parted.strips.end());
    past.insert(past.end(), parted.past.begin(), parted.past.end());
  };
  const bool hasMoreSkins = entitiesOf(result.shape, TopAbs_SHELL).size() > entitiesOf(solid, TopAbs_SHELL).size();
  if (edges && (hasMoreSkins || hasChanged(edges->beyond)))
  {
    if (edges->strips.empty())
      return failure("the faces at an edge would no longer meet");
    add(*edges);
    result = cellsAround(solid, distance, still, extent, strips);
    if (result.status != Velt::Ok)
      return result;
  }
  // A strip may need another at its end.
  const bool isStillThere = hasChanged(past);
  const size_t count = strips.size();
  for (const Parted& corner : corners)
    if (isStillThere || hasChanged(corner.beyond))
      add(corner);
  if (strips.size() > count)
    result = cellsAround(solid, distance, still, extent, strips);
  return result.status == Velt::Ok && hasChanged(past) ? noWay("faces go on beyond where they part") : result;
}

}   // namespace

Outcome parallelOfCells(const TopoDS_Shape& solid, double distance, const Shapes& still)
{
  if (kindOf(solid) != BodyKind::solid || entitiesOf(solid, TopAbs_FACE).size() > kMostFaces)
    return noWay("too many faces would meet anew");
  if (goOnSmoothly(facesAtEdges(solid), still))   // there would be a step without a wall
    return noWay("a face that stays goes on smoothly in one that moves");
  const size_t count = groundsOf(solid, distance, still, Extent::whole).size();
  if (count == 0)
    return noWay("a face has no whole surface at this distance");
  // A surface may be needed farther from its faces than their own borders tell.
  bool isSettled = count > kMostWhole;   // there is nothing more to find
  const auto within = [&](Extent extent) {
    const Outcome result = openCellsAround(solid, distance, still, extent);
    isSettled |= result.isForUser;
    return result;
  };
  return tryWays({{"as it lies", [&] { return within(Extent::near); }},
                  {"of whole surfaces",
                   [&] { return isSettled ? noWay("there is nothing more to find") : within(Extent::whole); }}});
}

}   // namespace kel
