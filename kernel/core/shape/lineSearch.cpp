#include "lineSearch.h"

#include "spans.h"

#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <BndLib_AddSurface.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Line.hxx>
#include <IntCurveSurface_HInter.hxx>
#include <IntCurveSurface_ThePolygonOfHInter.hxx>
#include <IntCurveSurface_ThePolyhedronOfHInter.hxx>
#include <Precision.hxx>

#include <algorithm>

namespace kel {

LineSearch::LineSearch(const TopoDS_Face& face) : m_surface(BRep_Tool::Surface(face))
{
  double u0 = 0, u1 = 0, v0 = 0, v1 = 0;
  BRepTools::UVBounds(face, u0, u1, v0, v1);
  const GeomAdaptor_Surface whole(m_surface);
  // Rounding errors may put the border of a face beyond the end of a spline surface, where there is no span.
  const bool isSpline = whole.GetType() == GeomAbs_BSplineSurface;
  if (isSpline && !whole.IsUPeriodic())
  {
    u0 = std::max(u0, whole.FirstUParameter());
    u1 = std::min(u1, whole.LastUParameter());
  }
  if (isSpline && !whole.IsVPeriodic())
  {
    v0 = std::max(v0, whole.FirstVParameter());
    v1 = std::min(v1, whole.LastVParameter());
  }
  m_us = spansOf(whole, true, u0, u1);
  m_vs = spansOf(whole, false, v0, v1);
  if (whole.GetType() == GeomAbs_SurfaceOfExtrusion || whole.GetType() == GeomAbs_SurfaceOfRevolution)
    m_outline.emplace(whole, m_us, m_vs);
}

// Returns the index of the last pole that influences the surface at a place; the others are the `degree` poles before it. For a
// place beyond the ends of the surface, returns that of the nearest span.
static int lastPoleAt(double place, const TColStd_Array1OfReal& knots, int degree)
{
  return int(std::upper_bound(knots.begin() + degree + 1, knots.end() - degree - 1, place) - knots.begin());
}

// Returns the bounding box of the poles of a span, which contains the span. The engine would copy the poles of the whole surface
// for each box.
static Bnd_Box boxOfSpan(const Geom_BSplineSurface& spline, double u, double v)
{
  const int ofU = spline.UDegree(), ofV = spline.VDegree();
  const int row = lastPoleAt(u, spline.UKnotSequence(), ofU), column = lastPoleAt(v, spline.VKnotSequence(), ofV);
  Bnd_Box box;
  for (int i = row - ofU; i <= row; ++i)
    for (int k = column - ofV; k <= column; ++k)
      box.Add(spline.Pole(i, k));
  box.Enlarge(Precision::Confusion());
  return box;
}

void LineSearch::createPatches()
{
  const GeomAdaptor_Surface whole(m_surface);
  const auto spline = Handle(Geom_BSplineSurface)::DownCast(m_surface);
  const bool isOpen = !spline.IsNull() && !spline->IsUPeriodic() && !spline->IsVPeriodic();
  for (size_t i = 1; i < m_us.size(); ++i)
    for (size_t j = 1; j < m_vs.size(); ++j)
    {
      Bnd_Box box;
      if (isOpen)
        box = boxOfSpan(*spline, (m_us[i - 1] + m_us[i]) / 2, (m_vs[j - 1] + m_vs[j]) / 2);
      else
        BndLib_AddSurface::Add(whole, m_us[i - 1], m_us[i], m_vs[j - 1], m_vs[j], Precision::Confusion(), box);
      if (!box.IsVoid())
        m_patches.push_back({m_us[i - 1], m_us[i], m_vs[j - 1], m_vs[j], Box(box), nullptr, nullptr, nullptr});
    }
}

std::vector<LineIntersection> LineSearch::intersectionsWith(const gp_Lin& line)
{
  if (m_outline)
    if (const std::optional<std::vector<LineIntersection>> places = m_outline->intersectionsWith(line))
      return *places;
  if (m_patches.empty())
    createPatches();
  std::vector<LineIntersection> places;
  double from = 0, to = 0;
  for (Patch& patch : m_patches)
    if (patch.box.meets(line, from, to))
      search(patch, line, from, to, places);
  // An intersection where two spans meet is found in both, so remove duplicates.
  std::sort(places.begin(), places.end(),
            [](const LineIntersection& a, const LineIntersection& b) { return a.t < b.t; });
  places.erase(std::unique(places.begin(), places.end(),
                           [](const LineIntersection& a, const LineIntersection& b) {
                             return b.t - a.t < Precision::Confusion();
                           }),
               places.end());
  return places;
}

void LineSearch::search(Patch& patch, const gp_Lin& line, double from, double to,
                        std::vector<LineIntersection>& places) const
{
  if (const auto spline = Handle(Geom_BSplineSurface)::DownCast(m_surface); !spline.IsNull())
  {
    if (!patch.span)
      patch.span = std::make_shared<SpanSearch>(spline, std::array{patch.u0, patch.v0}, std::array{patch.u1, patch.v1});
    return patch.span->addIntersections(line, places);
  }
  if (!patch.mesh)
  {
    constexpr int kFacets = 6;   // facets of a span's mesh in each direction
    patch.surface = new GeomAdaptor_Surface(m_surface, patch.u0, patch.u1, patch.v0, patch.v1);
    patch.mesh = std::make_shared<IntCurveSurface_ThePolyhedronOfHInter>(patch.surface, kFacets, kFacets, patch.u0,
                                                                         patch.v0, patch.u1, patch.v1);
  }
  const Handle(GeomAdaptor_Curve) curve = new GeomAdaptor_Curve(new Geom_Line(line), from, to);
  IntCurveSurface_HInter meeting;
  meeting.Perform(curve, IntCurveSurface_ThePolygonOfHInter(curve, from, to, 2), patch.surface, *patch.mesh);
  for (int i = 1; meeting.IsDone() && i <= meeting.NbPoints(); ++i)
    places.push_back({meeting.Point(i).W(), meeting.Point(i).U(), meeting.Point(i).V()});
}

}   // namespace kel
