/*
 * Cuts space into cells with the sheet, its moved surfaces and a wall on each border, and keeps
 * the cells that lie over the sheet. The walls overshoot in height and length so that they cross
 * their neighbours instead of ending short of them. SeenFromSheet picks the cells and later finds
 * moved faces that have come too near to the sheet. At the end each face of the result is claimed
 * once, by a sheet face, a moved surface or a border, and a face left over makes the whole attempt
 * fail.
 */
#include "uprightWalls.h"

#include "grounds.h"
#include "skins.h"

#include "../measure/facePatch.h"
#include "../shape/edgeOnSurface.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../solid/sheets.h"
#include "../surf/skin.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepLib.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Tool.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr size_t kMostFaces = 40;   // the cells grow with the cube of their number

// From where on one side of a face to where on the other its walls reach: past both skins, but not to where the normals of a
// round face meet.
struct Height
{
  Height(const TopoDS_Face& face, double thickness)
  {
    // Goes past a skin by a share of the thickness, halved until the face has room there. A
    // thickness of 2 gives -0.82 to 2.82, and after one halving at both ends -0.41 to 2.41. A
    // negative thickness turns both signs.
    const auto beyond = [&](double skin, double way) {
      double margin = 0.41;   // odd, not to end on other faces
      while (margin > Precision::Angular() && !hasRoom(face, skin + way * margin))
        margin /= 2;
      return skin + way * margin;
    };
    start = beyond(0, -thickness);
    end = beyond(thickness, thickness);
  }

  double start, end;
};

// What a border of any form sweeps over along the normals of its face.
TopoDS_Face ruledOver(const TopoDS_Edge& border, const TopoDS_Face& face, const Height& height, double reach)
{
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) flat =
    BRep_Tool::CurveOnSurface(border, TopoDS::Face(face.Oriented(TopAbs_FORWARD)), first, last);
  // Heights count along the face's normal but the offset surface along its own, so for a reversed
  // face a start of -0.82 becomes an offset of 0.82.
  const double sense = face.Orientation() == TopAbs_REVERSED ? -1 : 1;
  std::vector<Handle(Geom_Curve)> rails;
  for (const double at : {height.start, height.end})
    if (rails.push_back(inSpace(flat, first, last, new Geom_OffsetSurface(BRep_Tool::Surface(face), sense * at)));
        rails.back().IsNull())
      return {};
  const TopoDS_Face wall = BRepBuilderAPI_MakeFace(ruledSurfaces(ribbonOf(rails))[0], Precision::Confusion());
  // A closed border has no ends to lengthen.
  if (BRep_Tool::IsClosed(border))
    return wall;
  TopoDS_Face longer;
  // Only the two ends along the border are extended; the heights stay as chosen.
  BRepLib::ExtendFace(wall, reach, true, true, false, false, longer);
  return longer;
}

// Longer than the border, to where it meets the next one once both have moved. Null where the face has no normal.
TopoDS_Face wallOver(const TopoDS_Edge& border, const TopoDS_Face& face, double thickness)
{
  constexpr double kBeyond = 4.3;   // odd, too
  const BRepAdaptor_Curve curve(border);
  const auto side = sideAt(face, border, 0);
  if (!side)
    return {};
  const Height height(face, thickness);
  const double length = curve.LastParameter() - curve.FirstParameter(), reach = kBeyond * std::abs(thickness);
  // Relies on the engine's order of curve types, where line and circle come first. For these two,
  // one post swept along the border gives an exact wall.
  if (curve.GetType() > GeomAbs_Circle)
    return ruledOver(border, face, height, reach);
  const gp_Vec up(side->normal);
  const TopoDS_Edge post =
    BRepBuilderAPI_MakeEdge(side->point.Translated(up * height.start), side->point.Translated(up * height.end));
  gp_Trsf back;
  if (curve.GetType() == GeomAbs_Line)
  {
    const gp_Vec along = curve.Line().Direction();
    // The post starts one reach early and is swept one reach too far. A border of 10 with a
    // thickness of 2 has a reach of 8.6 and a wall of 27.2.
    back.SetTranslation(along * -reach);
    return TopoDS::Face(BRepPrimAPI_MakePrism(post.Moved(back), along * (length + 2 * reach)).Shape());
  }
  const gp_Ax1 axis = curve.Circle().Axis();
  // The overhang is capped so that the wall never turns past a full circle and over itself. For a
  // quarter circle with a reach of 8.6, radius 20 adds 0.43 at each end, while radius 2 would add
  // 4.3 and is held at 2.36, which closes the circle.
  const double more = std::min(reach / curve.Circle().Radius(), M_PI - length / 2), turn = length + 2 * more;
  back.SetRotation(axis, -more);
  const TopoDS_Shape start = post.Moved(back);
  const bool isWhole = turn > 2 * M_PI - Precision::Angular();
  return TopoDS::Face(
    (isWhole ? BRepPrimAPI_MakeRevol(start, axis) : BRepPrimAPI_MakeRevol(start, axis, turn)).Shape());
}

// Where places lie as seen from the sheet.
class SeenFromSheet
{
public:
  SeenFromSheet(const TopoDS_Shape& sheet, const Shapes& borders, double thickness)
    : m_sheet(sheet), m_borders(mapOf(borders)), m_thickness(thickness)
  {
    for (const TopoDS_Shape& border : borders)
      for (const TopoDS_Shape& end : entitiesOf(border, TopAbs_VERTEX))
        m_borders.Add(end);
  }

  // Whether the cell lies over the sheet: most places just inside its skin stand on a face, not beside a border.
  bool isOver(const TopoDS_Shape& cell) const
  {
    constexpr double kStep = 1e-3;
    int over = 0, others = 0;
    for (const TopoDS_Shape& skin : entitiesOf(cell, TopAbs_FACE))
      for (const FacePoint& place : placesIn(TopoDS::Face(skin)))
      {
        // With a thickness of 2, a place on the moved skin steps in to 1.998 and is within the
        // reach of 1.999. Seen from a cell beyond that skin it steps out to 2.002, is far and has
        // no vote.
        const gp_Pnt point = place.point.Translated(gp_Vec(place.normal) * (-kStep * std::abs(m_thickness)));
        if (const Side side = sideOf(point, std::abs(m_thickness) * (1 - kStep / 2)); side != Side::far)
          (side == Side::over ? over : others)++;
      }
    // A tie, or no votes at all, leaves the cell out.
    return over > others;
  }

  // Whether a moved face has come nearer to another one than the thickness.
  bool isTooNear(const TopoDS_Shape& moved) const
  {
    const std::vector<FacePoint> places = placesIn(TopoDS::Face(moved));
    return std::any_of(places.begin(), places.end(), [&](const FacePoint& place) {
      // A face moved properly lies at the full thickness, so the reach is a little shorter, or
      // rounding would count as a collision. Being near to a border alone does not count.
      const Side side = sideOf(place.point, std::abs(m_thickness) * (1 - kDistanceShare) - kJoinGap);
      return side == Side::over || side == Side::behind;
    });
  }

private:
  enum class Side { far, over, behind, beside };

  Side sideOf(const gp_Pnt& point, double reach) const
  {
    // A distance that cannot be worked out is taken as far.
    const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(point).Vertex(), m_sheet);
    if (!gap.IsDone() || gap.Value() >= reach)
      return Side::far;
    Side side = Side::over;
    for (int i = 1; i <= gap.NbSolution(); i++)
    {
      const TopoDS_Shape support = gap.SupportOnShape2(i);
      // There may be several nearest points. One on a border or its end decides at once, and
      // otherwise a single one behind outweighs those over.
      if (m_borders.Contains(support))
        return Side::beside;
      // Inner edges and corners have no single normal to tell a side by, so they leave the answer
      // as it is.
      if (gap.SupportTypeShape2(i) != BRepExtrema_IsInFace)
        continue;
      const auto normal = normalAt(TopoDS::Face(support), gap.PointOnShape2(i));
      // The thickness brings in its sign: at -2, a point 1 below an upward face gives a positive
      // product and so lies over it.
      if (normal && gp_Vec(gap.PointOnShape2(i), point).Dot(*normal) * m_thickness < 0)
        side = Side::behind;
    }
    return side;
  }

  TopoDS_Shape m_sheet;
  TopTools_MapOfShape m_borders;   // with their ends
  double m_thickness;
};

}   // namespace

Outcome thickenedOfCells(const TopoDS_Shape& sheet, double thickness)
{
  const Shapes faces = entitiesOf(sheet, TopAbs_FACE);
  if (faces.size() > kMostFaces)
    return noWay("too many faces would meet anew");
  const std::vector<Ground> grounds = groundsOf(sheet, thickness, {}, Extent::near);
  if (grounds.empty())
    return noWay("a face has no whole surface at this distance");
  // The order matters, as the walls are found again by position: the sheet, then the grounds, then
  // one wall for each border. With 2 grounds, the wall of border 0 is at 3.
  Shapes sheets = {sheet};
  for (const Ground& ground : grounds)
    sheets.push_back(ground.sheet);
  const FacesAtEdges facesAt = facesAtEdges(sheet);
  const Shapes borders = bordersOf(sheet);
  for (const TopoDS_Shape& border : borders)
  {
    sheets.push_back(wallOver(TopoDS::Edge(border), TopoDS::Face(facesAt.FindFromKey(border).First()), thickness));
    if (sheets.back().IsNull())
      return noWay("no wall can stand on a border");
  }

  const SeenFromSheet seen(sheet, borders, thickness);
  Outcome result = unitedCells(sheets, [&](const TopoDS_Shape& cell) { return seen.isOver(cell); });
  if (result.status != Velt::Ok || entitiesOf(result.shape, TopAbs_SOLID).empty())
    return noWay("the walls do not close");

  // Where surfaces ran on, they have divided others.
  Shapes all = faces;
  // The sheet itself is left out, since its faces stand for it.
  all.insert(all.end(), sheets.begin() + 1, sheets.end());
  for (const TopoDS_Shape& one : all)
    result = joined(std::move(result), TopoDS::Face(one));
  TopTools_MapOfShape left = mapOf(entitiesOf(result.shape, TopAbs_FACE));
  const auto take = [&](const TopoDS_Shape& from) {
    Shapes own;
    // A face is handed out once, to whoever asks first, so the sheet's faces must ask before the
    // grounds and these before the walls.
    for (const TopoDS_Shape& now : heirsOf(result.history, from))
      if (left.Remove(now))
        own.push_back(now);
    return own;
  };
  const auto tell = [&](const Shapes& made, Role role, const TopoDS_Shape& source) {
    for (size_t i = 0; i < made.size(); i++)
      result.made.push_back({made[i], role, 0, uint32_t(i), {source}});
  };
  for (const TopoDS_Shape& face : faces)
    if (take(face).empty())
      return noWay("the walls do not close");
  for (const Ground& ground : grounds)
  {
    const Shapes moved = take(ground.sheet);
    if (moved.empty() ||
        std::any_of(moved.begin(), moved.end(), [&](const TopoDS_Shape& one) { return seen.isTooNear(one); }))
      return failure("the sheet would run into itself");
    tell(moved, Role::offset, ground.sources[0]);
  }
  for (size_t i = 0; i < borders.size(); i++)
    tell(take(sheets[1 + grounds.size() + i]), Role::side, borders[i]);
  // Each face has to have a source, or callers could not trace it.
  return left.IsEmpty() ? result : noWay("a wall has come from nothing");
}

}   // namespace kel
