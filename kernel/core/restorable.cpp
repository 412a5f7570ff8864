/*
 * Takes a snapshot of the tolerance, curve list and point held in the shared objects behind a
 * shape's edges and vertices, and writes back whatever differs. The handles keep those objects
 * alive until then.
 */
#include "restorable.h"

#include "shape/shapes.h"

#include <algorithm>

namespace kel {

Restorable::Restorable(const TopoDS_Shape& shape)
{
  for (const TopoDS_Shape& entity : entitiesOf(shape, TopAbs_EDGE))
  {
    const Handle(BRep_TEdge) edge = Handle(BRep_TEdge)::DownCast(entity.TShape());
    m_edges.push_back({edge, edge->Tolerance(), edge->Curves()});
  }
  for (const TopoDS_Shape& entity : entitiesOf(shape, TopAbs_VERTEX))
  {
    const Handle(BRep_TVertex) vertex = Handle(BRep_TVertex)::DownCast(entity.TShape());
    m_vertices.push_back({vertex, vertex->Tolerance(), vertex->Pnt()});
  }
}

void Restorable::restore() const
{
  for (const Edge& was : m_edges)
  {
    const BRep_ListOfCurveRepresentation& now = was.edge->Curves();
    // Compares handles, so lists are equal if they hold the same curve objects in the same order.
    if (!std::equal(now.begin(), now.end(), was.curves.begin(), was.curves.end()))
      was.edge->ChangeCurves() = was.curves;
    if (was.edge->Tolerance() != was.tolerance)
      was.edge->Tolerance(was.tolerance);
  }
  for (const Vertex& was : m_vertices)
  {
    if (was.vertex->Tolerance() != was.tolerance)
      was.vertex->Tolerance(was.tolerance);
    // With a tolerance of 0, even the smallest shift counts.
    if (!was.vertex->Pnt().IsEqual(was.point, 0))
      was.vertex->Pnt(was.point);
  }
}

}   // namespace kel
