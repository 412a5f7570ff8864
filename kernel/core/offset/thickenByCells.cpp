#include "offsets.h"

#include "../attempts.h"
#include "../measure/nearest.h"
#include "../rebuild/engineOffset.h"
#include "../rebuild/offsetSheets.h"
#include "../shape/edgeSides.h"
#include "../shape/facePatch.h"
#include "../shape/pcurves.h"
#include "../shape/shapes.h"
#include "../solid/sheets.h"
#include "../surf/skin.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepLib.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Tool.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>

namespace kel {

namespace {

constexpr size_t kMostFaces = 40;   // the number of cells grows with the cube of this number

// The range of heights over a face through which its side faces reach: beyond the sheet and its offset copy, but not to where the
// normals of a round face meet.
struct Height
{
  Height(const TopoDS_Face& face, double thickness)
  {
    const auto beyond = [&](double skin, double step) {
      // In units of the thickness; no round number, so that side faces do not end on other faces.
      double margin = 0.41;
      while (margin > Precision::Angular() && !survivesOffset(face, skin + step * margin))
        margin /= 2;
      return skin + step * margin;
    };
    start = beyond(0, -thickness);
    end = beyond(thickness, thickness);
  }

  double start, end;
};

// Returns the ruled surface over which an edge sweeps along the normals of its face, extended at both ends. Null if a rail cannot
// be made.
TopoDS_Face ruledOver(const TopoDS_Edge& border, const TopoDS_Face& face, const Height& height, double reach)
{
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) flat =
    BRep_Tool::CurveOnSurface(border, TopoDS::Face(face.Oriented(TopAbs_FORWARD)), first, last);
  const double sense = face.Orientation() == TopAbs_REVERSED ? -1 : 1;
  std::vector<Handle(Geom_Curve)> rails;
  for (const double at : {height.start, height.end})
    if (rails.push_back(curveInSpace(flat, first, last, new Geom_OffsetSurface(BRep_Tool::Surface(face), sense * at)));
        rails.back().IsNull())
      return {};
  const TopoDS_Face wall = BRepBuilderAPI_MakeFace(ruledSurfaces(ribbonOf(rails))[0], Precision::Confusion());
  if (BRep_Tool::IsClosed(border))
    return wall;
  TopoDS_Face longer;
  BRepLib::ExtendFace(wall, reach, true, true, false, false, longer);
  return longer;
}

// Returns the side face over a free edge. It is longer than the edge, to meet the next side face also where both have moved apart.
// Null if the face has no normal.
TopoDS_Face wallOver(const TopoDS_Edge& border, const TopoDS_Face& face, double thickness)
{
  constexpr double kBeyond = 4.3;   // in units of the thickness; no round number, like the margin of Height
  const BRepAdaptor_Curve curve(border);
  const auto side = sideAt(face, border);   // at its middle, because its ends may be poles
  if (!side)
    return {};
  const Height height(face, thickness);
  const double length = curve.LastParameter() - curve.FirstParameter(), reach = kBeyond * std::abs(thickness);
  if (curve.GetType() > GeomAbs_Circle)
    return ruledOver(border, face, height, reach);
  const gp_Vec up(side->normal);
  const TopoDS_Edge post =
    BRepBuilderAPI_MakeEdge(side->point.Translated(up * height.start), side->point.Translated(up * height.end));
  gp_Trsf back;
  if (curve.GetType() == GeomAbs_Line)
  {
    const gp_Vec along = curve.Line().Direction();
    back.SetTranslation(along * -(length / 2 + reach));
    return TopoDS::Face(BRepPrimAPI_MakePrism(post.Moved(back), along * (length + 2 * reach)).Shape());
  }
  const gp_Ax1 axis = curve.Circle().Axis();
  const double more = std::min(reach / curve.Circle().Radius(), M_PI - length / 2), turn = length + 2 * more;
  back.SetRotation(axis, -turn / 2);
  const TopoDS_Shape start = post.Moved(back);
  const bool isWhole = turn > 2 * M_PI - Precision::Angular();
  return TopoDS::Face(
    (isWhole ? BRepPrimAPI_MakeRevol(start, axis) : BRepPrimAPI_MakeRevol(start, axis, turn)).Shape());
}

// Returns the ends of an edge, each with the tangent there.
std::array<std::pair<TopoDS_Vertex, gp_Ax1>, 2> endsOf(const TopoDS_Edge& edge)
{
  const BRepAdaptor_Curve curve(edge);
  const TopoDS_Edge forward = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
  const auto tangentLineAt = [&](double parameter) {
    const auto [place, along] = tangentAt(curve, parameter);
    return gp_Ax1(place, along);
  };
  return {std::pair(TopExp::FirstVertex(forward), tangentLineAt(curve.FirstParameter())),
          std::pair(TopExp::LastVertex(forward), tangentLineAt(curve.LastParameter()))};
}

// Returns the surfaces that close the gap where a sharp fold ends at free edges that are not perpendicular to it: side faces over
// these do not meet. They are the faces around the end, extended beyond their edges, and a plane perpendicular to the fold if a
// free edge continues the fold, or if both free edges come from one straight cut over it. On the hollow side of a fold, the side
// faces over such a cut pass each other. There the plane lies halfway between the faces and tells how far each side face reaches.
std::vector<OffsetSheet> beyondSlantedBorders(const TopoDS_Shape& sheet, const Shapes& borders, double thickness)
{
  // In units of the thickness; no round number, so that planes do not end on other faces.
  constexpr double kReach = 4.1;
  constexpr double kAlong = 0.1;
  const double reach = kReach * std::abs(thickness);
  std::vector<OffsetSheet> planes;
  TopTools_MapOfShape ends;   // vertices at which such folds end
  for (const auto& [fold, left, right] : edgesBetween(facesAtEdges(sheet)))
  {
    if (meetSmoothly(left, right, fold))
      continue;
    for (const auto& [corner, end] : endsOf(fold))
    {
      std::vector<gp_Dir> directions;   // of the free edges
      for (const TopoDS_Shape& border : borders)
        for (const auto& [other, tangent] : endsOf(TopoDS::Edge(border)))
          if (other.IsSame(corner))
            directions.push_back(tangent.Direction());
      const gp_Dir along = end.Direction();
      if (std::all_of(directions.begin(), directions.end(),
                      [&](const gp_Dir& direction) { return direction.IsNormal(along, kSmoothAngle); }))
        continue;
      ends.Add(corner);
      const auto one = sideAt(left, fold), other = sideAt(right, fold);
      const bool isFollowed = std::any_of(directions.begin(), directions.end(),
                                          [&](const gp_Dir&direction) { return direction.IsParallel(along, kAlong); }),
                 isCutOver =
                   one && other && directions.size() == 2 && !directions[0].IsParallel(directions[1], kSmoothAngle) &&
                   std::abs(gp_Vec(directions[0]).DotCross(directions[1], gp_Vec(one->normal) + other->normal)) <
                     kParallel,
                 isHollow = isCutOver && one->normal.Dot(other->into) * thickness > 0;
      if (isFollowed || (isCutOver && !isHollow))
        planes.push_back(
          {BRepBuilderAPI_MakeFace(gp_Pln(end.Location(), along), -reach, reach, -reach, reach), {fold}});
      else if (const BRepAdaptor_Curve line(fold); isHollow && line.GetType() == GeomAbs_Line)
      {
        const gp_Pln halfway(gp_Ax3(end.Location(), gp_Vec(one->normal) - gp_Vec(other->normal), along));
        const double all = reach + line.LastParameter() - line.FirstParameter();
        planes.push_back({BRepBuilderAPI_MakeFace(halfway, -all, all, -reach, reach), {fold}});
      }
    }
  }
  if (ends.IsEmpty())
    return {};
  const Shapes faces = withAnyVertexOf(ends, entitiesOf(sheet, TopAbs_FACE));
  std::vector<OffsetSheet> all = offsetSheetsOf(bodyForm(compoundOf(faces)), thickness, faces, Extent::overFaces);
  all.insert(all.end(), planes.begin(), planes.end());
  return all;
}

// Tells where points lie relative to the sheet.
class SeenFromSheet
{
public:
  SeenFromSheet(const TopoDS_Shape& sheet, const Shapes& borders, double thickness) : m_thickness(thickness)
  {
    const TopTools_MapOfShape ends = mapOf(borders);
    const FacesAtEdges facesAt = facesAtEdges(sheet);
    for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
      m_faces.emplace_back(TopoDS::Face(face));
    for (int i = 1; i <= facesAt.Extent(); ++i)
      if (const TopoDS_Edge& edge = TopoDS::Edge(facesAt.FindKey(i)); !BRep_Tool::Degenerated(edge))
        m_edges.push_back({BRepAdaptor_Curve(edge), boxOf(edge), ends.Contains(edge), facesAt(i)});
  }

  // True if the cell lies over the sheet: most points just inside its skin are over a face, not beside a free edge.
  bool isOver(const TopoDS_Shape& cell) const
  {
    int over = 0, others = 0;
    for (const TopoDS_Shape& skin : entitiesOf(cell, TopAbs_FACE))
      for (const FacePoint& place : samplePointsOn(TopoDS::Face(skin)))
      {
        const gp_Pnt point = place.point.Translated(gp_Vec(place.normal) * (-kStepAside * std::abs(m_thickness)));
        if (const Side side = sideOf(point, std::abs(m_thickness) * (1 - kStepAside / 2)); side != Side::far)
          (side == Side::over ? over : others)++;
      }
    return over > others;
  }

  // True if the solid extends beyond a free edge though there is no other face below it, so that an opening would close.
  bool closes(const PointClassifier& solid, const TopoDS_Edge& border, const TopoDS_Face& face) const
  {
    const auto side = sideAt(face, border);
    if (!side)
      return false;
    const gp_Pnt beyond = side->point.Translated(gp_Vec(side->normal) * (m_thickness / 2) -
                                                 gp_Vec(side->into) * (kStepAside * std::abs(m_thickness)));
    return solid.classify(beyond) == TopAbs_IN && sideOf(beyond, std::abs(m_thickness)) == Side::beside;
  }

  // True if an offset face is nearer to a face of the sheet than the thickness.
  bool isTooNear(const TopoDS_Shape& moved) const
  {
    const std::vector<FacePoint> places = samplePointsOn(TopoDS::Face(moved));
    return std::any_of(places.begin(), places.end(), [&](const FacePoint& place) {
      const Side side = sideOf(place.point, std::abs(m_thickness) * (1 - kDistanceShare) - kJoinGap);
      return side == Side::over || side == Side::behind;
    });
  }

private:
  enum class Side { far, over, behind, beside };

  // Returns on which side of the sheet a point lies, by what is nearest to it: a face, a fold or a free edge. A point that is
  // nearer to a free edge may still be over a face.
  Side sideOf(const gp_Pnt& point, double reach) const
  {
    double over = reach, behind = reach;
    for (const FacePatch& face : m_faces)
      if (const auto foot = face.foot(point); foot && face.contains(*foot))
      {
        const gp_Vec toPoint(face.surface().Value(foot->X(), foot->Y()), point);
        const auto normal = face.normal(foot->X(), foot->Y());
        double& nearest = normal && toPoint.Dot(*normal) * m_thickness < 0 ? behind : over;
        nearest = std::min(nearest, toPoint.Magnitude());
      }
    double fold = reach, border = reach;
    bool isOnFold = false;
    for (const Edge& edge : m_edges)
    {
      double& nearest = edge.isBorder ? border : fold;
      Bnd_Box around;
      around.Set(point);
      around.Enlarge(nearest);
      if (!around.IsOut(edge.box))
      {
        const CurvePlace place = nearestOn(edge.curve, point);
        nearest = std::min(nearest, place.distance);
        isOnFold |= !edge.isBorder && place.distance < reach && edge.isNearerThanFaces(place, point);
      }
    }
    const double face = std::min(over, behind), edge = std::min(fold, border);
    if (std::min(face, edge) >= reach)
      return Side::far;
    if (edge > face + kSamePlace)
      return behind < over ? Side::behind : Side::over;
    return border > fold + kSamePlace || over < reach || isOnFold ? Side::over : Side::beside;
  }

  struct Edge
  {
    BRepAdaptor_Curve curve;
    Bnd_Box box;
    bool isBorder;
    TopTools_ListOfShape faces;

    // True if this place is not an end of the edge, and no place around it on the faces beside the edge is nearer to the point.
    bool isNearerThanFaces(const CurvePlace& place, const gp_Pnt& point) const
    {
      const double first = curve.FirstParameter(), last = curve.LastParameter();
      return place.t > first + Precision::PConfusion() && place.t < last - Precision::PConfusion() &&
             std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
               const auto side = sideAt(TopoDS::Face(face), curve.Edge(), (place.t - first) / (last - first));
               return !side || gp_Vec(place.point, point).Dot(side->into) <= 0;
             });
    }
  };

  std::deque<FacePatch> m_faces;
  std::vector<Edge> m_edges;
  double m_thickness;
};

// A sheet with its offset surfaces and the side faces over its free edges.
struct Walled
{
  TopoDS_Shape sheet;
  double thickness;
  Shapes faces, borders;
  std::vector<OffsetSheet> moved, walls;   // the source of a side face is its free edge
};

// Lists from what each face of the solid was made. Fails if an offset face is too near to the sheet, if an opening would close, or
// if a face has no source.
Outcome withSources(const Walled& walled, const std::vector<OffsetSheet>& beyond, const SeenFromSheet& seen,
                    Outcome result)
{
  const TopTools_MapOfShape after = mapOf(entitiesOf(result.shape, TopAbs_FACE));
  TopTools_MapOfShape left = after;
  const auto take = [&](const TopoDS_Shape& from) {
    Shapes own;
    for (const TopoDS_Shape& now : heirsOf(result.history, from))
      if (left.Remove(now))
        own.push_back(now);
    return own;
  };
  for (const TopoDS_Shape& face : walled.faces)   // coplanar faces may have become one
    if (take(face).empty() && heirsAmong(after, result.history, face).empty())
      return internalFailure("the walls do not close");
  const auto tell = [&](const std::vector<OffsetSheet>& grounds, Role role) {
    for (const OffsetSheet& ground : grounds)
    {
      const Shapes made = take(ground.sheet);
      if (role == Role::offset && (made.empty() || std::any_of(made.begin(), made.end(), [&](const TopoDS_Shape& one) {
                                     return seen.isTooNear(one);
                                   })))
        return false;
      for (size_t i = 0; i < made.size(); ++i)
        result.made.push_back({made[i], role, 0, uint32_t(i), {ground.sources[0]}});
    }
    return true;
  };
  if (!tell(walled.moved, Role::offset))
    return failure("the sheet would run into itself");
  const PointClassifier solid(result.shape);
  const FacesAtEdges facesAt = facesAtEdges(walled.sheet);
  for (const TopoDS_Shape& border : walled.borders)
    if (seen.closes(solid, TopoDS::Edge(border), TopoDS::Face(facesAt.FindFromKey(border).First())))
      return internalFailure("an opening would close");
  tell(walled.walls, Role::side);
  tell(beyond, Role::side);
  return left.IsEmpty() ? result : internalFailure("a wall has come from nothing");
}

// Unites the cells over the sheet into the thickened solid. `beyond` are further surfaces that may bound it.
Outcome putTogether(const Walled& walled, const std::vector<OffsetSheet>& beyond)
{
  Shapes sheets = {walled.sheet};
  for (const std::vector<OffsetSheet>* grounds : {&walled.moved, &walled.walls, &beyond})
    for (const OffsetSheet& ground : *grounds)
      sheets.push_back(ground.sheet);
  const SeenFromSheet seen(walled.sheet, walled.borders, walled.thickness);
  Outcome result = unitedCells(sheets, [&](const TopoDS_Shape& cell) { return seen.isOver(cell); });
  if (result.status != Velt::Ok || entitiesOf(result.shape, TopAbs_SOLID).empty())
    return internalFailure("the walls do not close");
  // Extended surfaces have divided faces of the result. Join these again.
  sheets.erase(sheets.begin());
  sheets.insert(sheets.begin(), walled.faces.begin(), walled.faces.end());
  for (const TopoDS_Shape& one : sheets)
    result = joinSheetPieces(std::move(result), TopoDS::Face(one));
  return withSources(walled, beyond, seen, std::move(result));
}

}   // namespace

Outcome thickenByCells(const TopoDS_Shape& sheet, double thickness)
{
  Walled walled{sheet, thickness, entitiesOf(sheet, TopAbs_FACE), bordersOf(sheet), {}, {}};
  if (walled.faces.size() > kMostFaces)
    return internalFailure("too many faces would meet anew");
  walled.moved = offsetSheetsOf(sheet, thickness, {}, Extent::overFaces);
  if (walled.moved.empty())
    return internalFailure("a face has no whole surface at this distance");
  const FacesAtEdges facesAt = facesAtEdges(sheet);
  for (const TopoDS_Shape& border : walled.borders)
  {
    const TopoDS_Face& face = TopoDS::Face(facesAt.FindFromKey(border).First());
    walled.walls.push_back({wallOver(TopoDS::Edge(border), face, thickness), {border}});
    if (walled.walls.back().sheet.IsNull())
      return internalFailure("no wall can stand on a border");
  }
  return tryWays({{"within the borders", [&] { return putTogether(walled, {}); }},
                  {"beyond the borders", [&] {
                     const std::vector<OffsetSheet> beyond = beyondSlantedBorders(sheet, walled.borders, thickness);
                     return beyond.empty() ? internalFailure("all borders are square to the folds")
                                           : putTogether(walled, beyond);
                   }}});
}

}   // namespace kel
