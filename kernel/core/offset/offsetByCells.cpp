#include "clearance.h"
#include "faceOffsetWays.h"
#include "strips.h"

#include "../attempts.h"
#include "../join/cleaning.h"
#include "../join/edgeJoin.h"
#include "../rebuild/engineOffset.h"
#include "../rebuild/offsetSheets.h"
#include "../shape/edgeSides.h"
#include "../shape/facePatch.h"
#include "../shape/pointsOnFaces.h"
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

constexpr size_t kMostFaces = 250;   // largest number of faces; more would take longer than a few seconds
// Largest number of surfaces that may be extended across the whole body. The number of cells grows with the cube of this number.
constexpr size_t kMostWhole = 40;

// Selects the cells that make up the offset body. Each cell lies as a whole on one side of the offset surfaces, so points just
// inside its faces tell on which. Some cells are too near only along an edge, so their edges are tested as well.
class Selection
{
public:
  Selection(const TopoDS_Shape& body, const Shapes& still, double distance)
    : m_distance(distance), m_body(body),
      m_clearance(without(entitiesOf(body, TopAbs_FACE), still), std::abs(distance) * (1 - kStepAside / 2), still)
  {}

  bool operator()(const TopoDS_Shape& cell) const
  {
    return (isBeyondDistance(cell) && areEdgesBeyondDistance(cell)) == (m_distance < 0);
  }

private:
  // True if the cell lies on that side of the body to which the faces move, and keeps the distance from them, as far as points just
  // inside its skin tell. If all of these keep the distance, they are on one side, so only the first one is located.
  bool isBeyondDistance(const TopoDS_Shape& cell) const
  {
    bool isSideKnown = false;
    for (const TopoDS_Shape& border : entitiesOf(cell, TopAbs_FACE))
      for (const FacePoint& place : samplePointsOn(TopoDS::Face(border)))
      {
        const gp_Pnt point = place.point.Translated(gp_Vec(place.normal) * (-kStepAside * std::abs(m_distance)));
        if (!m_clearance.isClear(point) ||
            (!isSideKnown && m_body.classify(point) != (m_distance > 0 ? TopAbs_OUT : TopAbs_IN)))
          return false;
        isSideKnown = true;
      }
    return true;
  }

  // Tests a point beside the middle of each edge, a small step into the cell from both of its faces.
  bool areEdgesBeyondDistance(const TopoDS_Shape& cell) const
  {
    // 1 + cosine between the normals; below it the edge is so sharp that the step would leave the cell.
    constexpr double kLeast = 0.1;
    const FacesAtEdges facesAt = facesAtEdges(cell);
    for (int i = 1; i <= facesAt.Extent(); ++i)
    {
      const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i));
      const auto one = sideAt(TopoDS::Face(facesAt(i).First()), edge),
                 other = sideAt(TopoDS::Face(facesAt(i).Last()), edge);
      if (!one || !other || one->normal.Dot(other->normal) < kLeast - 1)
        continue;
      const gp_Vec out = gp_Vec(one->normal) + gp_Vec(other->normal);
      if (!m_clearance.isClear(one->point.Translated(out * (-kStepAside * std::abs(m_distance)))))
        return false;
    }
    return true;
  }

  double m_distance;
  PointClassifier m_body;
  Clearance m_clearance;
};

// An edge that the offset keeps sharp: there the offset body reaches farther out than the distance.
struct SharpEdge : EdgeWithFaces
{
  // True if a point that is farther than the distance from all faces may still lie inside the sharp edge of the offset body.
  bool mayHold(const gp_Pnt& point, double distance) const
  {
    // In units of the distance: the tolerance for curved faces, and how far the sharp edge may reach beyond its ends.
    constexpr double kMargin = 0.1, kLongest = 1.5;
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
    // Divide the vector from the edge to the point, in units of the distance, into shares of both normals. The point may lie inside
    // the sharp edge if no share is negative and no offset tangent plane is passed.
    const gp_Vec toPoint = gp_Vec(foot, point) / distance, a(here->normal), b(there->normal), along = a.Crossed(b);
    const double slant = a.Dot(b), across = along.SquareMagnitude(), overA = toPoint.Dot(a), overB = toPoint.Dot(b);
    const bool isFlat = across < kSmoothAngle * kSmoothAngle;   // opposite normals, as on the edge of a blade
    return overA <= 1 + kMargin && overB <= 1 + kMargin &&
           (isFlat || (overA - slant * overB >= -kMargin * across && overB - slant * overA >= -kMargin * across &&
                       std::abs(toPoint.Dot(along)) <= kLongest * std::sqrt(across)));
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

// Returns the apexes of cones that the offset keeps sharp, with how far the offset body reaches from each.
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
  const PointClassifier after(result);
  // A thickened sheet may be thinner where another face is nearer than the thickness, as inside a sharp fold.
  const Clearance openings(still, 2 * reach), faces(moving, reach * (1 + kStepAside / 2)),
    below(moving, isWall ? reach * (1 - 2 * kStepAside) : 0);
  const std::vector<SharpEdge> edges = sharpEdges(body, distance);
  const std::vector<SharpTip> tips = sharpTips(body, distance);
  const auto isBeyond = [&](const gp_Pnt& point) {
    return faces.isClear(point) &&
           std::none_of(tips.begin(), tips.end(),
                        [&](const SharpTip& tip) { return tip.place.Distance(point) < tip.reach; }) &&
           std::none_of(edges.begin(), edges.end(),
                        [&](const SharpEdge& edge) { return edge.mayHold(point, distance); });
  };
  for (const TopoDS_Shape& face : moving)
    for (const FacePoint& place : samplePointsOn(TopoDS::Face(face)))
    {
      if (!openings.isClear(place.point))
        continue;
      const auto at = [&](double share) { return place.point.Translated(gp_Vec(place.normal) * (distance * share)); };
      const gp_Pnt near = at(1 - kStepAside), far = at(1 + kStepAside);
      const TopAbs_State within = isFilled ? TopAbs_IN : TopAbs_OUT, beyond = isFilled ? TopAbs_OUT : TopAbs_IN;
      const bool isTooThin = !contains(loose, face) && after.classify(near) != within && below.isClear(near),
                 isTooThick = (after.classify(far) != beyond && isBeyond(far)) ||
                              (isWall && after.classify(at(-kStepAside)) == TopAbs_IN);
      if (isTooThin || isTooThick)
        return false;
    }
  // The extended surfaces of a sheet may enclose a lump that none of the points above comes near. So points on the skin of the
  // result are tested as well.
  const Shapes skin = isWall ? entitiesOf(result, TopAbs_FACE) : Shapes();
  return std::none_of(skin.begin(), skin.end(), [&](const TopoDS_Shape& face) {
    const std::vector<FacePoint> places = samplePointsOn(TopoDS::Face(face));
    return std::any_of(places.begin(), places.end(),
                       [&](const FacePoint& place) { return openings.isClear(place.point) && isBeyond(place.point); });
  });
}

namespace {

// Unites those cells between the sheets that make up the offset body. Fails if the result does not keep the distance.
Outcome bodyBetween(const Shapes& sheets, const TopoDS_Shape& solid, double distance, const Shapes& still)
{
  Outcome result = unitedCells(sheets, Selection(solid, still, distance));
  if (result.status == Velt::Ok && !isAtDistance(result.shape, solid, distance, still))
    return internalFailure("the engine has missed where surfaces meet");
  return result;
}

// Offsets a solid in these steps: offset the surface of every face, extended as far as it may be needed; divide space into cells by
// these surfaces, and unite the cells that keep the distance; join faces that extended surfaces have divided; find out from which
// old face each new one comes.
Outcome cellsAround(const TopoDS_Shape& solid, double distance, const Shapes& still, Extent extent,
                    const std::vector<OffsetSheet>& strips = {})
{
  const Shapes faces = entitiesOf(solid, TopAbs_FACE);
  std::vector<OffsetSheet> grounds = offsetSheetsOf(solid, distance, still, extent);
  grounds.insert(grounds.end(), strips.begin(), strips.end());
  Shapes sheets;
  for (const OffsetSheet& ground : grounds)
    sheets.push_back(ground.sheet);
  Outcome result = bodyBetween(sheets, solid, distance, still);
  if (result.status != Velt::Ok)
    return result;
  if (!hasEntities(result.shape, TopAbs_SOLID))
    return failure("the body is too thin for that");
  Outcome cleaned = clean(result.shape);
  result = then(std::move(result), std::move(cleaned));
  // Extended surfaces have divided faces of the result. Join these again for one surface at a time, so that a failure leaves the
  // others as they are.
  for (const OffsetSheet& ground : grounds)
    result = joinSheetPieces(std::move(result), ground.sheet);
  Outcome whole = joinEdges(result.shape, {});
  result = then(std::move(result), std::move(whole));

  // Several old faces may share a surface. A new face comes from the nearest of them.
  const Handle(BRepTools_History) history = new BRepTools_History;
  TopTools_MapOfShape open = mapOf(entitiesOf(result.shape, TopAbs_FACE));
  for (const OffsetSheet& ground : grounds)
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

// Offsets a solid like cellsAround, and then looks at the edges and vertices whose faces no longer meet (strips.h). If
// surfaces extended from there have closed an opening, cut through a neck or run on far beyond the body, the solid is offset again
// with strips that cut them off.
Outcome openCellsAround(const TopoDS_Shape& solid, double distance, const Shapes& still, Extent extent)
{
  Outcome result = cellsAround(solid, distance, still, extent);
  if (result.status != Velt::Ok)
    return result;
  const std::optional<CutOff> atEdges = stripsAtEdges(solid, distance, still);
  const std::vector<CutOff> atVertices = stripsAtVertices(solid, distance, still);
  const PointClassifier before(solid);
  const auto hasChanged = [&](const std::vector<gp_Pnt>& places) {
    const PointClassifier after(result.shape);
    return std::any_of(places.begin(), places.end(),
                       [&](const gp_Pnt& place) { return after.classify(place) != before.classify(place); });
  };
  std::vector<OffsetSheet> strips;
  std::vector<gp_Pnt> behindStrips;
  const auto add = [&](const CutOff& cutOff) {
    strips.insert(strips.end(), cutOff.strips.begin(), cutOff.strips.end());
    behindStrips.insert(behindStrips.end(), cutOff.behindStrips.begin(), cutOff.behindStrips.end());
  };
  const bool hasMoreSkins = entitiesOf(result.shape, TopAbs_SHELL).size() > entitiesOf(solid, TopAbs_SHELL).size();
  if (atEdges && (hasMoreSkins || hasChanged(atEdges->farOut)))
  {
    if (atEdges->strips.empty())
      return failure("the faces at an edge would no longer meet");
    add(*atEdges);
    result = cellsAround(solid, distance, still, extent, strips);
    if (result.status != Velt::Ok)
      return result;
  }
  // If the solid has still changed right behind the strips, these need others at the vertices where they end.
  const bool isStillThere = hasChanged(behindStrips);
  const size_t count = strips.size();
  for (const CutOff& vertex : atVertices)
    if (isStillThere || hasChanged(vertex.farOut))
      add(vertex);
  if (strips.size() > count)
    result = cellsAround(solid, distance, still, extent, strips);
  return result.status == Velt::Ok && hasChanged(behindStrips) ? internalFailure("faces go on beyond where they part")
                                                               : result;
}

}   // namespace

Outcome offsetByCells(const TopoDS_Shape& solid, double distance, const Shapes& still)
{
  if (kindOf(solid) != BodyKind::solid || entitiesOf(solid, TopAbs_FACE).size() > kMostFaces)
    return internalFailure("too many faces would meet anew");
  if (haveSmoothNeighbours(facesAtEdges(solid), still))   // the result would have a step that no face closes
    return internalFailure("a face that stays goes on smoothly in one that moves");
  const size_t count = offsetSheetsOf(solid, distance, still, Extent::aroundBody).size();
  if (count == 0)
    return internalFailure("a face has no whole surface at this distance");
  // A surface may be needed farther from its face than the edges of that face suggest. So whole surfaces are tried next, unless
  // there are too many of them, or the first attempt has failed for a reason that would stay the same.
  bool isSettled = count > kMostWhole;
  const auto within = [&](Extent extent) {
    const Outcome result = openCellsAround(solid, distance, still, extent);
    isSettled |= result.isForUser;
    return result;
  };
  return tryWays({{"as it lies", [&] { return within(Extent::overFaces); }},
                  {"of whole surfaces", [&] {
                     return isSettled ? internalFailure("there is nothing more to find") : within(Extent::aroundBody);
                   }}});
}

}   // namespace kel
