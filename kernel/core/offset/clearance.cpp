#include "clearance.h"

#include "spans.h"

#include "../boolean/implicitSurface.h"
#include "../shape/facePatch.h"
#include "../shape/outlineSearch.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/splineSearch.h"
#include "../shape/splineSurfaces.h"
#include "../surf/splineFaces.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomLProp_SLProps.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

// Returns the signed distance of a point from the surface of a face, which may extend beyond the face. 0 for a point on the
// surface.
double heightOver(const TopoDS_Face& face, const gp_Pnt& point)
{
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  const gp_Pnt2d at = ShapeAnalysis_Surface(surface).ValueOfUV(point, Precision::Confusion());
  GeomLProp_SLProps foot(surface, at.X(), at.Y(), 1, Precision::Confusion());
  const double height = foot.IsNormalDefined() ? gp_Vec(foot.Value(), point).Dot(foot.Normal()) : 0;
  return std::abs(height) < Precision::Confusion() ? 0 : height;
}

}   // namespace

// A fast test of the distance from a face: by formula for simple surfaces, by the outline for extruded and revolved ones, by a
// search in cells for splines.
class Clearance::Surface
{
public:
  explicit Surface(const TopoDS_Face& face) : m_face(face), m_form(ImplicitSurface::of(BRepAdaptor_Surface(face)))
  {
    const GeomAdaptor_Surface whole(BRep_Tool::Surface(face));
    if (whole.GetType() == GeomAbs_SurfaceOfExtrusion ||
        (whole.GetType() == GeomAbs_SurfaceOfRevolution && whole.IsUPeriodic()))
      m_outline.emplace(whole, spansOf(whole, true), spansOf(whole, false));
  }

  // True if the face comes nearer than `reach`. Nothing if only the engine's exact search can tell.
  std::optional<bool> isNearer(const gp_Pnt& point, double reach) const
  {
    if (const SplineSearch* const spline = splineSearch())
    {
      const std::optional<SplineSearch::Foot> foot = spline->footOf(point, reach);
      return !foot                                       ? std::optional(false)
             : m_isWhole || m_face.contains(foot->place) ? std::optional(true)
                                                         : std::nullopt;
    }
    return leastDistance(point) >= reach ? std::optional(false)
           : isWithin(point, reach)      ? std::optional(true)
                                         : std::nullopt;
  }

private:
  // Returns the distance from the whole surface, to which the face can be no nearer. 0 if it is unknown.
  double leastDistance(const gp_Pnt& point) const
  {
    const std::optional<gp_Pnt2d> foot = m_outline ? m_outline->footOf(point) : std::nullopt;
    return m_form ? std::abs(m_form->distanceTo(point.XYZ()).value) : foot ? distanceAt(*foot, point) : 0;
  }

  // True if the projection of the point lies within the face, and nearer than `reach`. Otherwise another point of the face may
  // still be as near.
  bool isWithin(const gp_Pnt& point, double reach) const
  {
    const std::optional<gp_Pnt2d> foot = footOf(point);
    return foot && distanceAt(*foot, point) < reach && m_face.contains(*foot);
  }

  std::optional<gp_Pnt2d> footOf(const gp_Pnt& point) const
  {
    if (m_outline)
      return m_outline->footOf(point);
    return m_face.surface().GetType() <= GeomAbs_Torus ? std::optional(projectedParameters(m_face.surface(), point))
                                                       : std::nullopt;
  }

  double distanceAt(const gp_Pnt2d& place, const gp_Pnt& point) const
  {
    return m_face.surface().Value(place.X(), place.Y()).Distance(point);
  }

  const SplineSearch* splineSearch() const
  {
    if (const Handle(Geom_BSplineSurface) spline = m_spline ? nullptr : splineSurfaceOf(m_face.face());
        !spline.IsNull())
    {
      m_spline.emplace(spline, std::array{m_face.uFirst(), m_face.vFirst()},
                       std::array{m_face.uLast(), m_face.vLast()});
      m_isWhole = fillsParameterRange(m_face.face());
    }
    return m_spline ? &*m_spline : nullptr;
  }

  FacePatch m_face;
  std::optional<ImplicitSurface> m_form;
  std::optional<OutlineSearch> m_outline;
  mutable std::optional<SplineSearch> m_spline;   // made on first use
  mutable bool m_isWhole = false;                 // whether the face covers the whole spline between its bounds
};

Clearance::Clearance(const std::vector<TopoDS_Shape>& faces, double leastDistance,
                     const std::vector<TopoDS_Shape>& openings)
  : m_leastDistance(leastDistance)
{
  for (const TopoDS_Shape& face : faces)
  {
    m_walls.push_back({face, boxOf(face), std::make_shared<const Surface>(TopoDS::Face(face)), {}});
    m_walls.back().reach.Enlarge(std::max(m_leastDistance, 0.0));
  }
  // One near face is enough for an answer. So faces with few loops, which are fast to test, come first.
  std::stable_sort(m_walls.begin(), m_walls.end(),
                   [](const Wall& a, const Wall& b) { return a.face.NbChildren() < b.face.NbChildren(); });
  for (const TopoDS_Shape& opening : openings)
  {
    const TopTools_MapOfShape corners = mapOf(entitiesOf(opening, TopAbs_VERTEX));
    m_openingBorders.Unite(mapOf(entitiesOf(opening, TopAbs_EDGE)));
    m_openingBorders.Unite(corners);
    for (Wall& wall : m_walls)
      if (corners.HasIntersection(mapOf(entitiesOf(wall.face, TopAbs_VERTEX))))
        wall.openings.push_back(TopoDS::Face(opening));
  }
}

bool Clearance::isClear(const gp_Pnt& point) const
{
  const TopoDS_Shape vertex = BRepBuilderAPI_MakeVertex(point).Vertex();
  for (const Wall& wall : m_walls)
    if (m_leastDistance > 0 && !wall.reach.IsOut(point))
    {
      const std::optional<bool> isNearer = wall.surface->isNearer(point, m_leastDistance);
      if (isNearer && !*isNearer)
        continue;
      if (isNearer && wall.openings.empty())
        return false;
      const BRepExtrema_DistShapeShape gap(vertex, wall.face);
      if (gap.IsDone() && gap.Value() < m_leastDistance && !isAtOpening(gap, point, wall))
        return false;
    }
  return true;
}

bool Clearance::isAtOpening(const BRepExtrema_DistShapeShape& gap, const gp_Pnt& point, const Wall& wall) const
{
  for (int i = 1; i <= gap.NbSolution(); ++i)
  {
    const gp_Pnt& foot = gap.PointOnShape2(i);
    const bool isBeyond = std::any_of(wall.openings.begin(), wall.openings.end(), [&](const TopoDS_Face& opening) {
      return heightOver(opening, point) * heightOver(opening, foot) < 0;
    });
    if (!isBeyond &&
        (gap.SupportTypeShape2(i) == BRepExtrema_IsInFace || !m_openingBorders.Contains(gap.SupportOnShape2(i))))
      return false;
  }
  return true;
}

}   // namespace kel
