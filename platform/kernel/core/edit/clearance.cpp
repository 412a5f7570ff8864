/*
 * Decides whether a point stays at least a given distance from a set of walls, going from cheap
 * tests to dear ones. For each wall isKept asks the enlarged box first, then a lower bound from
 * the surface's formula, then the foot of the point on the surface, and only at last the exact
 * distance between shapes. A wall found too near may still be excused by isAtGate when the nearest
 * place belongs to an opening. The constructor prepares boxes, surfaces and openings once, so that
 * many points can be asked.
 */
#include "clearance.h"

#include "../measure/facePatch.h"
#include "../shape/outlineSearch.h"
#include "../shape/places.h"
#include "spans.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLProp_SLProps.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

// Over the face's surface, which goes on beyond its borders; 0 for a point on it.
double heightOver(const TopoDS_Face& face, const gp_Pnt& point)
{
  // The sign follows the normal of the surface, not the orientation of the face. That is enough
  // for telling whether two points lie on the same side. Without a normal the height counts as 0,
  // which is neither side.
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const gp_Pnt2d at = ShapeAnalysis_Surface(surface).ValueOfUV(point, Precision::Confusion());
  GeomLProp_SLProps foot(surface, at.X(), at.Y(), 1, Precision::Confusion());
  const double height = foot.IsNormalDefined() ? gp_Vec(foot.Value(), point).Dot(foot.Normal()) : 0;
  return std::abs(height) < Precision::Confusion() ? 0 : height;
}

}   // namespace

// What formulas tell of the distance to a face. On extruded and revolved surfaces the outline tells it, on other free forms
// nothing does.
class Clearance::Surface
{
public:
  explicit Surface(const TopoDS_Face& face) : m_face(face)
  {
    const GeomAdaptor_Surface whole(BRep_Tool::Surface(face));
    // A revolved surface needs its full turn: on a part of one, the nearest point of the outline
    // could lie at an angle that the surface does not have.
    if (whole.GetType() == GeomAbs_SurfaceOfExtrusion ||
        (whole.GetType() == GeomAbs_SurfaceOfRevolution && whole.IsUPeriodic()))
      m_outline.emplace(whole, spansOf(whole, true), spansOf(whole, false));
  }

  // From the whole surface: the face is no nearer.
  double leastDistance(const gp_Pnt& point) const
  {
    // The result may be too small but must not be too large, because isKept skips a wall on its
    // word. A 0 therefore means that nothing is known and the dearer tests have to follow.
    const BRepAdaptor_Surface& surface = m_face.surface();
    switch (surface.GetType())
    {
    case GeomAbs_Plane: return surface.Plane().Distance(point);
    case GeomAbs_Cylinder:
      return std::abs(gp_Lin(surface.Cylinder().Axis()).Distance(point) - surface.Cylinder().Radius());
    case GeomAbs_Sphere: return std::abs(surface.Sphere().Location().Distance(point) - surface.Sphere().Radius());
    case GeomAbs_Cone: {
      const gp_Lin axis(surface.Cone().Apex(), surface.Cone().Axis().Direction());
      // In the half plane through the axis the cone is a line from the apex. With a lean of 30
      // degrees, a point 5 from the axis and 2 along it is 5 * 0.866 - 2 * 0.5 = 3.33 away. The
      // absolute height covers the cone on both sides of its apex.
      const double lean = std::abs(surface.Cone().SemiAngle()),
                   height = std::abs(gp_Vec(axis.Location(), point).Dot(axis.Direction()));
      return std::abs(axis.Distance(point) * std::cos(lean) - height * std::sin(lean));
    }
    case GeomAbs_Torus: {
      const gp_Lin axis(surface.Torus().Axis());
      const double major = surface.Torus().MajorRadius(), minor = surface.Torus().MinorRadius(),
                   height = gp_Vec(axis.Location(), point).Dot(axis.Direction()), out = axis.Distance(point);
      // A tube that reaches over the axis may be nearer on its far side.
      return std::min(std::abs(std::hypot(out - major, height) - minor),
                      std::abs(std::hypot(out + major, height) - minor));
    }
    default: {
      const std::optional<gp_Pnt2d> foot = footOf(point);
      return foot ? distanceAt(*foot, point) : 0;
    }
    }
  }

  // Whether a place of the face that the point stands square to is as near. There may be a nearer one.
  bool isWithin(const gp_Pnt& point, double reach) const
  {
    const std::optional<gp_Pnt2d> foot = footOf(point);
    // The foot lies on the whole surface, so it proves nearness only when it also falls within the
    // borders of the face.
    return foot && distanceAt(*foot, point) < reach && m_face.contains(*foot);
  }

private:
  std::optional<gp_Pnt2d> footOf(const gp_Pnt& point) const
  {
    if (m_outline)
      return m_outline->footOf(point);
    // The elementary surfaces, from plane to torus, come first in the enumeration. Free forms
    // after them have no foot unless there is an outline.
    return m_face.surface().GetType() <= GeomAbs_Torus ? std::optional(footOn(m_face.surface(), point)) : std::nullopt;
  }

  double distanceAt(const gp_Pnt2d& place, const gp_Pnt& point) const
  {
    return m_face.surface().Value(place.X(), place.Y()).Distance(point);
  }

  FacePatch m_face;
  std::optional<OutlineSearch> m_outline;
};

Clearance::Clearance(const std::vector<TopoDS_Shape>& faces, double least, const std::vector<TopoDS_Shape>& openings)
  : m_least(least)
{
  for (const TopoDS_Shape& face : faces)
  {
    const bool isFace = face.ShapeType() == TopAbs_FACE;   // not the tip of one
    m_walls.push_back({face, boxOf(face), isFace ? std::make_shared<const Surface>(TopoDS::Face(face)) : nullptr, {}});
    // A box grown by the distance holds every point that could be too near, so points outside need
    // no further test. A negative distance must not shrink it.
    m_walls.back().reach.Enlarge(std::max(m_least, 0.0));
  }
  for (const TopoDS_Shape& opening : openings)
  {
    for (const TopAbs_ShapeEnum kind : {TopAbs_EDGE, TopAbs_VERTEX})
      for (const TopoDS_Shape& border : entitiesOf(opening, kind))
        m_gates.Add(border);
    const TopTools_MapOfShape corners = mapOf(entitiesOf(opening, TopAbs_VERTEX));
    for (Wall& wall : m_walls)
    {
      // One common corner is enough for an opening to belong to a wall. Only such openings can
      // excuse a point there.
      const std::vector<TopoDS_Shape> own = entitiesOf(wall.face, TopAbs_VERTEX);
      if (std::any_of(own.begin(), own.end(), [&](const TopoDS_Shape& corner) { return corners.Contains(corner); }))
        wall.openings.push_back(TopoDS::Face(opening));
    }
  }
}

bool Clearance::isKept(const gp_Pnt& point) const
{
  const TopoDS_Shape vertex = BRepBuilderAPI_MakeVertex(point).Vertex();
  for (const Wall& wall : m_walls)
    if (m_least > 0 && !wall.reach.IsOut(point) && !(wall.surface && wall.surface->leastDistance(point) >= m_least))
    {
      // This shortcut is barred for walls with openings: a near foot says nothing there about
      // whether the nearest place is excused.
      if (wall.surface && wall.openings.empty() && wall.surface->isWithin(point, m_least))
        return false;
      const BRepExtrema_DistShapeShape gap(vertex, wall.face);
      if (gap.IsDone() && gap.Value() < m_least && !isAtGate(gap, point, wall))
        return false;
    }
  return true;
}

bool Clearance::isAtGate(const BRepExtrema_DistShapeShape& gap, const gp_Pnt& point, const Wall& wall) const
{
  // Several places may be equally near, and a single one that is not excused makes the wall count.
  for (int i = 1; i <= gap.NbSolution(); i++)
  {
    const gp_Pnt& foot = gap.PointOnShape2(i);
    const bool isBeyond = std::any_of(wall.openings.begin(), wall.openings.end(), [&](const TopoDS_Face& opening) {
      // Heights of 2 and -1 give -2: the opening's surface runs between point and foot. A foot on
      // that surface gives 0, and then the gate test below decides.
      return heightOver(opening, point) * heightOver(opening, foot) < 0;
    });
    if (!isBeyond && (gap.SupportTypeShape2(i) == BRepExtrema_IsInFace || !m_gates.Contains(gap.SupportOnShape2(i))))
      return false;
  }
  return true;
}

}   // namespace kel
