#include "clearance.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRep_Tool.hxx>
#include <GeomLProp_SLProps.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Over the face's surface, which goes on beyond its borders; 0 for a point on it.
double heightOver(const TopoDS_Face& face, const gp_Pnt& point)
{
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const gp_Pnt2d at = ShapeAnalysis_Surface(surface).ValueOfUV(point, Precision::Confusion());
  GeomLProp_SLProps foot(surface, at.X(), at.Y(), 1, Precision::Confusion());
  const double height = foot.IsNormalDefined() ? gp_Vec(foot.Value(), point).Dot(foot.Normal()) : 0;
  return std::abs(height) < Precision::Confusion() ? 0 : height;
}

// The distance from a whole surface, where a formula tells it, otherwise 0. No face on the surface is nearer.
std::function<double(const gp_Pnt&)> distanceFromSurfaceOf(const TopoDS_Shape& shape)
{
  if (shape.ShapeType() == TopAbs_FACE)
    switch (const BRepAdaptor_Surface surface(TopoDS::Face(shape), false); surface.GetType())
    {
    case GeomAbs_Plane: return [plane = surface.Plane()](const gp_Pnt& point) { return plane.Distance(point); };
    case GeomAbs_Cylinder:
      return [axis = gp_Lin(surface.Cylinder().Axis()), radius = surface.Cylinder().Radius()](const gp_Pnt& point) {
        return std::abs(axis.Distance(point) - radius);
      };
    case GeomAbs_Sphere:
      return [middle = surface.Sphere().Location(), radius = surface.Sphere().Radius()](const gp_Pnt& point) {
        return std::abs(middle.Distance(point) - radius);
      };
    case GeomAbs_Cone:
      return [axis = gp_Lin(surface.Cone().Apex(), surface.Cone().Axis().Direction()),
              lean = std::abs(surface.Cone().SemiAngle())](const gp_Pnt& point) {
        const double height = std::abs(gp_Vec(axis.Location(), point).Dot(axis.Direction()));
        return std::abs(axis.Distance(point) * std::cos(lean) - height * std::sin(lean));
      };
    case GeomAbs_Torus:
      return [axis = gp_Lin(surface.Torus().Axis()), major = surface.Torus().MajorRadius(),
              minor = surface.Torus().MinorRadius()](const gp_Pnt& point) {
        const double height = gp_Vec(axis.Location(), point).Dot(axis.Direction()), out = axis.Distance(point);
        // A tube that reaches over the axis may be nearer on its far side.
        return std::min(std::abs(std::hypot(out - major, height) - minor),
                        std::abs(std::hypot(out + major, height) - minor));
      };
    default: break;
    }
  return [](const gp_Pnt&) { return 0.; };
}

}   // namespace

Clearance::Clearance(const std::vector<TopoDS_Shape>& faces, double least, const std::vector<TopoDS_Shape>& openings)
  : m_least(least)
{
  for (const TopoDS_Shape& face : faces)
  {
    m_walls.push_back({face, boxOf(face), distanceFromSurfaceOf(face), {}});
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
    if (m_least > 0 && !wall.reach.IsOut(point) && wall.leastDistance(point) < m_least)
    {
      const BRepExtrema_DistShapeShape gap(vertex, wall.face);
      if (gap.IsDone() && gap.Value() < m_least && !isAtGate(gap, point, wall))
        return false;
    }
  return true;
}

bool Clearance::isAtGate(const BRepExtrema_DistShapeShape& gap, const gp_Pnt& point, const Wall& wall) const
{
  for (int i = 1; i <= gap.NbSolution(); i++)
  {
    const gp_Pnt& foot = gap.PointOnShape2(i);
    const bool isBeyond = std::any_of(wall.openings.begin(), wall.openings.end(), [&](const TopoDS_Face& opening) {
      return heightOver(opening, point) * heightOver(opening, foot) < 0;
    });
    if (!isBeyond && (gap.SupportTypeShape2(i) == BRepExtrema_IsInFace || !m_gates.Contains(gap.SupportOnShape2(i))))
      return false;
  }
  return true;
}

}   // namespace kel
