/*
 * Carries edges over to new surfaces by means of their old pcurves, which stay valid as the
 * parametrisation is the same. The surfaces must be registered first; then a curve can be derived
 * from one of them, and the exchange of the edge widens its tolerance until it covers its distance
 * from all new surfaces beside it.
 */
#include "newPatches.h"

#include "../shape/shapes.h"
#include "../surf/splineFaces.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include <algorithm>

namespace kel {

Handle(Geom_Curve) NewPatches::newCurveOf(const TopoDS_Edge& old, const TopTools_ListOfShape& faces) const
{
  for (const TopoDS_Shape& face : faces)
    if (const Handle(Geom_BSplineSurface)* const surface = m_surfaces.Seek(face))
    {
      double first = 0, last = 0;
      const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(old, TopoDS::Face(face), first, last);
      return pcurve.IsNull() ? nullptr : isoCurveOf(pcurve, first, last, *surface);
    }
  return nullptr;
}

// The range from first to last on the curve must correspond to the range of the old pcurves, as
// points at equal shares of both are compared.
void NewPatches::exchangeEdge(const TopoDS_Edge& old, const TopTools_ListOfShape& faces,
                              const Handle(Geom_Curve) & curve, double first, double last) const
{
  constexpr int kPlaces = 32;
  double gap = Precision::Confusion();
  for (const TopoDS_Shape& face : faces)
    if (const Handle(Geom_BSplineSurface)* const surface = m_surfaces.Seek(face))
    {
      double low = 0, high = 0;
      const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(old, TopoDS::Face(face), low, high);
      for (int i = 0; i <= kPlaces; ++i)
      {
        const double share = double(i) / kPlaces;
        const gp_Pnt2d place = pcurve->Value(low + (high - low) * share);
        gap =
          std::max(gap, curve->Value(first + (last - first) * share).Distance((*surface)->Value(place.X(), place.Y())));
      }
    }
  gap *= 1.5;   // the gap may be wider between these places

  const BRep_Builder builder;
  TopoDS_Vertex ends[2];
  TopExp::Vertices(old, ends[0], ends[1]);
  for (const int end : {0, 1})
  {
    const gp_Pnt point = curve->Value(end ? last : first);
    // The first edge to arrive places the vertex. Later edges leave it there, and its tolerance
    // grows to reach their ends too: with a gap of 0.003 and an end 0.002 away, it becomes at
    // least 0.005.
    if (!m_rebuild.isMoved(ends[end]))
      m_rebuild.moveVertex(ends[end], point);
    const TopoDS_Vertex now = m_rebuild.vertexNow(ends[end]);
    builder.UpdateVertex(now, gap + BRep_Tool::Pnt(now).Distance(point));
  }
  // The vertices have to be moved before this, since the new edge is set between them.
  const TopoDS_Edge fresh = m_rebuild.edgeBetweenEnds(old, curve, first, last);
  builder.UpdateEdge(fresh, gap);
  m_rebuild.exchangeEdge(old, fresh);
}

}   // namespace kel
