#include "cells.h"

#include "../shape/edgeSides.h"
#include "cleanBeside.h"
#include "clearance.h"
#include "descent.h"
#include "offsetSurface.h"
#include "partedEdges.h"
#include "sheetParts.h"
#include "skins.h"

#include "../attempts.h"
#include "../budget.h"
#include "../guarded.h"
#include "../measure/facePatch.h"
#include "../nearOrigin.h"
#include "../planar.h"
#include "../shape/cleaning.h"
#include "../shape/pieceJoin.h"
#include "../shape/places.h"
#include "../shape/seamAside.h"
#include "../solid/primitives.h"
#include "../solid/sheets.h"
#include "../tolerances.h"
#include "../transformed.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_ElementarySurface.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr size_t kMostFaces = 250;   // to be done within a few seconds
constexpr size_t kMostWhole = 40;    // surfaces: their cells grow with the cube of their number

// A whole surface at the distance, and the faces that have it in common.
struct Ground
{
  TopoDS_Face sheet;
  Shapes sources;
};

bool isOn(const Handle(Geom_Surface) & surface, const TopoDS_Face& face)
{
  const FacePatch patch(face);
  if (GeomAdaptor_Surface(surface).GetType() != patch.surface().GetType())
    return false;
  for (double u : patch.samples(true, 3))
    for (double v : patch.samples(false, 2))
    {
      const GeomAPI_ProjectPointOnSurf foot(patch.surface().Value(u, v), surface);
      if (foot.NbPoints() == 0 || foot.LowerDistance() > Precision::Confusion())
        return false;
    }
  return true;
}

// A mirrored body has surfaces whose parameters run the other way round, which the engine does not join as well.
Handle(Geom_Surface) rightHanded(const Handle(Geom_Surface) & surface)
{
  const Handle(Geom_ElementarySurface) simple = Handle(Geom_ElementarySurface)::DownCast(surface);
  if (simple.IsNull() || simple->Position().Direct())
    return surface;
  gp_Ax3 axes = simple->Position();
  axes.YReverse();
  const Handle(Geom_ElementarySurface) turned = Handle(Geom_ElementarySurface)::DownCast(simple->Copy());
  turned->SetPosition(axes);
  return Handle(Geom_Surface)(turned);
}

// As much of the surface as reaches through a ball. `old` is the face that it comes from.
TopoDS_Face wholeSheet(const Handle(Geom_Surface) & surface, const TopoDS_Face& old, const gp_Pnt& middle, double reach)
{
  const GeomAdaptor_Surface kind(surface);
  double u = 0, v = 0;
  switch (kind.GetType())
  {
  case GeomAbs_Plane:
    ElSLib::Parameters(kind.Plane(), middle, u, v);
    return BRepBuilderAPI_MakeFace(surface, u - reach, u + reach, v - reach, v + reach, Precision::Confusion());
  case GeomAbs_Cylinder:
    ElSLib::Parameters(kind.Cylinder(), middle, u, v);
    return BRepBuilderAPI_MakeFace(surface, 0, 2 * M_PI, v - reach, v + reach, Precision::Confusion());
  case GeomAbs_Cone: {
    const BRepAdaptor_Surface before(old);
    const auto tipOf = [](const gp_Cone& cone) { return -cone.RefRadius() / std::sin(cone.SemiAngle()); };
    // The tip of a slender cone is far away.
    const double way = kind.Cone().Apex().Distance(middle),
                 side = (before.FirstVParameter() + before.LastVParameter()) / 2 > tipOf(before.Cone()) ? 1 : -1,
                 start = tipOf(kind.Cone()) + side * std::max(way - reach, 0.0),
                 end = tipOf(kind.Cone()) + side * (way + reach);
    return BRepBuilderAPI_MakeFace(surface, 0, 2 * M_PI, std::min(start, end), std::max(start, end),
                                   Precision::Confusion());
  }
  default: return BRepBuilderAPI_MakeFace(surface, Precision::Confusion());
  }
}

// A ring that grows over its hole keeps its outer skin, up to the axis. Null for all others.
TopoDS_Face withoutHole(const TopoDS_Face& face, double distance)
{
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() != GeomAbs_Torus || !bulgesOut(face) ||
      surface.Torus().MinorRadius() + distance < surface.Torus().MajorRadius() + Precision::Confusion())
    return {};
  const gp_Torus ring = surface.Torus();
  const Outcome whole = makeTorus({}, ring.MajorRadius(), ring.MinorRadius() + distance);
  if (whole.status != Velt::Ok)
    return {};
  gp_Trsf place;
  place.SetTransformation(gp_Ax3(ring.Location(), ring.Axis().Direction()), gp::XOY());
  return TopoDS::Face(entitiesOf(transformed(whole.shape, place).shape, TopAbs_FACE).front());
}

// One place well inside, and some all over the face.
std::vector<FacePoint> placesIn(const TopoDS_Face& face)
{
  constexpr int kSteps = 4;
  std::vector<FacePoint> places;
  if (const std::optional<FacePoint> inner = innerPoint(face))
    places.push_back(*inner);
  const FacePatch patch(face);
  for (int i = 0; i < kSteps; i++)
    for (int j = 0; j < kSteps; j++)
    {
      const double u = patch.uFirst() + (i + 0.43) / kSteps * (patch.uLast() - patch.uFirst()),
                   v = patch.vFirst() + (j + 0.57) / kSteps * (patch.vLast() - patch.vFirst());
      if (const std::optional<gp_Dir> normal = patch.normal(u, v); normal && patch.contains(gp_Pnt2d(u, v)))
        places.push_back({patch.surface().Value(u, v), *normal});
    }
  return places;
}

// Whether a cell belongs to the body at the distance. Seen from its own borders it lies as a whole on one side; what is too
// near may be so only along an edge.
class Selection
{
public:
  Selection(const TopoDS_Shape& body, const Shapes& still, double distance)
    : m_distance(distance), m_body(body),
      m_clearance(without(entitiesOf(body, TopAbs_FACE), still), std::abs(distance) * (1 - kStep / 2), still)
  {}

  bool operator()(const TopoDS_Shape& cell) const { return (isFar(cell) && areEdgesFar(cell)) == (m_distance < 0); }

private:
  static constexpr double kStep = 1e-3;   // away from the border, as a part of the distance

  // Whether the cell is on the right side of the body just inside its borders, and far enough from it. What is far enough
  // everywhere is on one side, and one place tells on which.
  bool isFar(const TopoDS_Shape& cell) const
  {
    bool isSideKnown = false;
    for (const TopoDS_Shape& border : entitiesOf(cell, TopAbs_FACE))
      for (const FacePoint& place : placesIn(TopoDS::Face(border)))
      {
        const gp_Pnt point = place.point.Translated(gp_Vec(place.normal) * (-kStep * std::abs(m_distance)));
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
      if (!m_clearance.isKept(one->point.Translated(out * (-kStep * std::abs(m_distance)))))
        return false;
    }
    return true;
  }

  double m_distance;
  Locator m_body;
  Clearance m_clearance;
};

// How much of each surface: what lies over its faces, or all that may come near the body.
enum class Extent { near, whole };

// The surface of every face at the distance; those of faces on one surface together. Empty where a face has none.
std::vector<Ground> groundsOf(const TopoDS_Shape& solid, double distance, const Shapes& still, Extent extent)
{
  const double reach = sizeOf(solid) + 4 * std::abs(distance);
  const Bnd_Box box = boxOf(solid);
  const gp_Pnt middle((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
  std::vector<Ground> grounds;
  for (const TopoDS_Shape& shape : entitiesOf(solid, TopAbs_FACE))
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    const double way = contains(still, face) ? 0 : distance;
    const TopoDS_Face closed = withoutHole(face, way);
    if (closed.IsNull() && !hasRoom(face, way))
      continue;   // it bounds nothing there
    const Handle(Geom_Surface) surface =
      closed.IsNull() ? rightHanded(offsetSurface(face, way)) : BRep_Tool::Surface(closed);
    if (surface.IsNull() || (closed.IsNull() && GeomAdaptor_Surface(surface).GetType() > GeomAbs_Torus))
      return {};
    const auto known =
      std::find_if(grounds.begin(), grounds.end(), [&](const Ground& ground) { return isOn(surface, ground.sheet); });
    if (known != grounds.end())
      known->sources.push_back(face);
    else
      grounds.push_back({closed.IsNull() ? wholeSheet(surface, face, middle, reach) : closed, {face}});
  }
  const MovedBorders borders(solid, distance, still);
  for (Ground& ground : grounds)
  {
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(ground.sheet);
    const Handle(Geom_Surface) better = withSeamAside(surface, ground.sources);
    if (better != surface)
      ground.sheet = wholeSheet(better, TopoDS::Face(ground.sources[0]), middle, reach);
    const bool isOpening = contains(still, ground.sources[0]);   // what grows beside it may reach over it anywhere
    if (extent == Extent::near && !isOpening)
      ground.sheet = partOver(ground.sources, ground.sheet, borders);
  }
  return grounds;
}

// An edge that stays sharp at the distance: there the body reaches beyond it.
class SharpEdge
{
public:
  SharpEdge(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other)
    : m_edge(edge), m_faces{one, other}
  {}

  // Whether a place that is farther from all faces may still belong to the corner.
  bool mayHold(const gp_Pnt& point, double distance) const
  {
    constexpr double kMargin = 0.1, kLongest = 1.5;   // of faces that bend on the way; where the edge ends
    const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(point).Vertex(), m_edge);
    if (!gap.IsDone())
      return true;
    const BRepAdaptor_Curve curve(m_edge);
    const double first = curve.FirstParameter(), last = curve.LastParameter();
    const gp_Pnt foot = gap.PointOnShape2(1);
    double at = foot.Distance(curve.Value(first)) < foot.Distance(curve.Value(last)) ? first : last;
    if (gap.SupportTypeShape2(1) == BRepExtrema_IsOnEdge)
      gap.ParOnEdgeS2(1, at);
    const double share = std::clamp((at - first) / (last - first), 0.01, 0.99);
    const auto one = sideAt(m_faces[0], m_edge, share), other = sideAt(m_faces[1], m_edge, share);
    if (!one || !other)
      return true;
    // The way there, in parts of the distance, is put together of both normals.
    const gp_Vec way = gp_Vec(foot, point) / distance, a(one->normal), b(other->normal), along = a.Crossed(b);
    const double slant = a.Dot(b), across = along.SquareMagnitude(), overA = way.Dot(a), overB = way.Dot(b);
    const bool isFlat = across < kSmoothAngle * kSmoothAngle;   // as on the edge of a blade
    return overA <= 1 + kMargin && overB <= 1 + kMargin &&
           (isFlat || (overA - slant * overB >= -kMargin * across && overB - slant * overA >= -kMargin * across &&
                       std::abs(way.Dot(along)) <= kLongest * std::sqrt(across)));
  }

private:
  TopoDS_Edge m_edge;
  TopoDS_Face m_faces[2];
};

std::vector<SharpEdge> sharpEdges(const TopoDS_Shape& solid, double distance)
{
  std::vector<SharpEdge> sharp;
  const FacesAtEdges facesAt = facesAtEdges(solid);
  for (int i = 1; i <= facesAt.Extent(); i++)
  {
    const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i));
    if (facesAt(i).Extent() != 2 || BRep_Tool::Degenerated(edge))
      continue;
    const TopoDS_Face &one = TopoDS::Face(facesAt(i).First()), &other = TopoDS::Face(facesAt(i).Last());
    const auto here = sideAt(one, edge), there = sideAt(other, edge);
    const bool opens = !here || !there || here->normal.Dot(there->into) * distance < 0;
    if (opens && !one.IsSame(other) && !meetSmoothly(one, other, edge))
      sharp.emplace_back(edge, one, other);
  }
  return sharp;
}

// The same for tips of cones.
std::vector<Clearance> sharpTips(const TopoDS_Shape& solid, double distance)
{
  constexpr double kMargin = 1.1;
  std::vector<Clearance> tips;
  for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
  {
    const BRepAdaptor_Surface surface(TopoDS::Face(face), false);
    if (surface.GetType() != GeomAbs_Cone || bulgesOut(TopoDS::Face(face)) != (distance > 0))
      continue;
    const double reach = kMargin * std::abs(distance / std::sin(surface.Cone().SemiAngle()));
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      if (BRep_Tool::Degenerated(TopoDS::Edge(edge)))
        tips.emplace_back(entitiesOf(edge, TopAbs_VERTEX), reach);
  }
  return tips;
}

// Along the borders of a sheet, places over which its wall leans away: a corner goes out from all faces around it at once, and
// takes the walls over its borders along.
std::vector<Clearance> leaningBorders(const TopoDS_Shape& sheet, const TopoDS_Shape& wall, double distance)
{
  constexpr double kMargin = 1.1, kBend = 0.1;   // of faces that bend on the way
  const FacesAtEdges facesAt = facesAtEdges(sheet);
  std::vector<EdgeSide> ends;   // of all edges in all their faces
  for (int i = 1; i <= facesAt.Extent(); i++)
    for (const TopoDS_Shape& face : facesAt(i))
      for (const double share : {0., 1.})
        if (const auto end = sideAt(TopoDS::Face(face), TopoDS::Edge(facesAt.FindKey(i)), share))
          ends.push_back(*end);
  const auto leanAt = [&](const EdgeSide& open) {
    gp_Vec way;   // to the corner of the wall that is at the distance from all of them
    for (const TopoDS_Shape& vertex : entitiesOf(wall, TopAbs_VERTEX))
    {
      const gp_Vec there(open.point, BRep_Tool::Pnt(TopoDS::Vertex(vertex)));
      const bool isOver = std::all_of(ends.begin(), ends.end(), [&](const EdgeSide& end) {
        return end.point.Distance(open.point) > kJoinGap ||
               std::abs(there.Dot(end.normal) - distance) < kBend * std::abs(distance);
      });
      if (isOver && (way.Magnitude() == 0 || there.Magnitude() < way.Magnitude()))
        way = there;
    }
    return way.Dot(open.into);
  };
  std::vector<Clearance> leaning;
  for (int i = 1; i <= facesAt.Extent(); i++)
    if (facesAt(i).Extent() == 1)
    {
      double most = 0;
      for (const double share : {0., 1.})
        if (const auto end = sideAt(TopoDS::Face(facesAt(i).First()), TopoDS::Edge(facesAt.FindKey(i)), share))
          most = std::max(most, leanAt(*end));
      if (most > kJoinGap)
        leaning.emplace_back(Shapes{facesAt.FindKey(i)}, kMargin * most);
    }
  return leaning;
}

}   // namespace

bool isAtDistance(const TopoDS_Shape& result, const TopoDS_Shape& body, double distance, const Shapes& still)
{
  constexpr double kStep = 1e-3;
  const double reach = std::abs(distance);
  const bool isWall = kindOf(body) == BodyKind::sheet, isFilled = isWall || distance > 0;
  const Shapes moving = without(entitiesOf(body, TopAbs_FACE), still);
  const Locator after(result);
  // Over a sheet the wall may end before the distance, where another face is nearer in a sharp corner.
  const Clearance openings(still, 2 * reach), faces(moving, reach * (1 + kStep / 2)),
    below(moving, isWall ? reach * (1 - 2 * kStep) : 0);
  const std::vector<SharpEdge> edges = sharpEdges(body, distance);
  const std::vector<Clearance> tips = sharpTips(body, distance),
                               leaning = isWall ? leaningBorders(body, result, distance) : std::vector<Clearance>();
  const auto areKept = [](const std::vector<Clearance>& all, const gp_Pnt& point) {
    return std::all_of(all.begin(), all.end(), [&](const Clearance& one) { return one.isKept(point); });
  };
  const auto isBeyond = [&](const gp_Pnt& point) {
    return faces.isKept(point) && areKept(tips, point) &&
           std::none_of(edges.begin(), edges.end(),
                        [&](const SharpEdge& edge) { return edge.mayHold(point, distance); });
  };
  for (const TopoDS_Shape& face : moving)
    for (const FacePoint& place : placesIn(TopoDS::Face(face)))
    {
      if (!openings.isKept(place.point))
        continue;
      const auto at = [&](double share) { return place.point.Translated(gp_Vec(place.normal) * (distance * share)); };
      const gp_Pnt near = at(1 - kStep), far = at(1 + kStep);
      const TopAbs_State within = isFilled ? TopAbs_IN : TopAbs_OUT, beyond = isFilled ? TopAbs_OUT : TopAbs_IN;
      const bool isTooThin = after.locate(near) != within && below.isKept(near) && areKept(leaning, place.point),
                 isTooThick =
                   (after.locate(far) != beyond && isBeyond(far)) || (isWall && after.locate(at(-kStep)) == TopAbs_IN);
      if (isTooThin || isTooThick)
        return false;
    }
  return true;
}

namespace {

// Those of the cells between the sheets that make the body at the distance, in one.
Outcome bodyBetween(const Shapes& sheets, const TopoDS_Shape& solid, double distance, const Shapes& still)
{
  Outcome cells = cellsBetween(sheets);
  if (cells.status != Velt::Ok)
    return noWay(cells.why);
  const Selection belongs(solid, still, distance);
  Shapes chosen;
  for (const TopoDS_Shape& cell : entitiesOf(cells.shape, TopAbs_SOLID))
  {
    if (Budget::ofOperation().isSpent())
      return noWay("there is no time left");
    if (belongs(cell))
      chosen.push_back(cell);
  }
  Outcome united = unitedCells(chosen);
  if (united.status != Velt::Ok)
    return noWay(united.why);
  if (!isAtDistance(united.shape, solid, distance, still))
    return noWay("the engine has missed where surfaces meet");
  return then(std::move(cells), std::move(united));
}

// Borders between pieces of the same sheet.
TopTools_MapOfShape bordersWithin(const TopoDS_Shape& body, const Shapes& pieces)
{
  const TopTools_MapOfShape own = mapOf(pieces);
  const FacesAtEdges facesAt = facesAtEdges(body);
  TopTools_MapOfShape borders;
  for (int i = 1; i <= facesAt.Extent(); i++)
    if (const TopTools_ListOfShape& beside = facesAt(i); beside.Extent() == 2 && own.Contains(beside.First()) &&
                                                         own.Contains(beside.Last()) &&
                                                         !beside.First().IsSame(beside.Last()))
      borders.Add(facesAt.FindKey(i));
  return borders;
}

// With the pieces of the sheet in one again, as far as possible.
Outcome joined(Outcome body, const TopoDS_Face& sheet)
{
  using Join = Outcome (*)(const TopoDS_Shape&, const Shapes&);
  const auto ownPieces = [](const TopoDS_Shape& shape, const Shapes& pieces) { return joinPieces(shape, pieces); };
  const std::vector<Join> ways =
    planeOf(sheet) ? std::vector<Join>{cleanBeside} : std::vector<Join>{ownPieces, joinOverSeams};
  for (const Join& join : ways)
    if (const Shapes pieces = heirsOf(body.history, sheet); !bordersWithin(body.shape, pieces).IsEmpty())
      if (Outcome whole = guarded("joined", [&] { return join(body.shape, pieces); }); whole.status == Velt::Ok)
        body = then(std::move(body), std::move(whole));
  return body;
}

// Stages: the surface of every face at the distance, as far as it may be needed; the cells into which all of them divide the
// space, of which those are taken that keep the distance; the needless borders that surfaces have left where they ran on; and
// which old face each new one comes from.
Outcome cellsAround(const TopoDS_Shape& solid, double distance, const Shapes& still, Extent extent,
                    const std::vector<PartedEdge>& parted = {})
{
  const Shapes faces = entitiesOf(solid, TopAbs_FACE);
  std::vector<Ground> grounds = groundsOf(solid, distance, still, extent);
  for (const PartedEdge& edge : parted)
    grounds.push_back({edge.strip, {edge.face}});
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

// The same where a hollow has closed or a part has come off because faces do not meet again at the edge of its mouth or neck.
Outcome openCellsAround(const TopoDS_Shape& solid, double distance, const Shapes& still, Extent extent)
{
  const Outcome sharp = cellsAround(solid, distance, still, extent);
  if (sharp.status != Velt::Ok ||
      entitiesOf(sharp.shape, TopAbs_SHELL).size() <= entitiesOf(solid, TopAbs_SHELL).size())
    return sharp;
  const std::vector<PartedEdge> parted = partedEdges(solid, distance, still);
  if (parted.empty())
    return sharp;
  if (std::any_of(parted.begin(), parted.end(), [](const PartedEdge& edge) { return edge.strip.IsNull(); }))
    return failure("the faces at an edge would no longer meet");
  return cellsAround(solid, distance, still, extent, parted);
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
  const Extent widest = count > kMostWhole ? Extent::near : Extent::whole;
  // A surface may be needed farther from its faces than their own borders tell. And what the engine misses in one pose it finds
  // in another.
  bool isSettled = false;
  const auto asItLies = [&](Extent extent) {
    if (isSettled)
      return noWay("there is nothing more to find");
    const Outcome result = openCellsAround(solid, distance, still, extent);
    isSettled = result.isForUser;
    return result;
  };
  const auto turned = [&] {
    if (isSettled)
      return noWay("there is nothing more to find");
    Shapes all = {solid};
    all.insert(all.end(), still.begin(), still.end());
    return elsewhere(all, oddTurn(), [&](const Shapes& there) {
      return openCellsAround(there[0], distance, {there.begin() + 1, there.end()}, widest);
    });
  };
  return tryWays({{"as it lies", [&] { return asItLies(Extent::near); }},
                  {"of whole surfaces",
                   [&] { return widest == Extent::whole ? asItLies(widest) : noWay("too many surfaces would cross"); }},
                  {"turned", turned}});
}

}   // namespace kel
