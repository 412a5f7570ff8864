// The engine writes into the edges and vertices of a shape that it works on: tolerances grow, corners shift within them, and
// curves on faces are added. After a success that does no harm. A fault in the middle of the work leaves them broken, and all
// copies of the body with them; so what they were is kept until the work has ended well.
#pragma once

#include "guarded.h"

#include <BRep_ListOfCurveRepresentation.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_TVertex.hxx>
#include <TopoDS_Shape.hxx>

#include <vector>

namespace kel {

class Restorable
{
public:
  explicit Restorable(const TopoDS_Shape&);
  void restore() const;   // what has changed

private:
  struct Edge
  {
    Handle(BRep_TEdge) edge;
    double tolerance;
    BRep_ListOfCurveRepresentation curves;
  };
  struct Vertex
  {
    Handle(BRep_TVertex) vertex;
    double tolerance;
    gp_Pnt point;
  };
  std::vector<Edge> m_edges;
  std::vector<Vertex> m_vertices;
};

// A guarded edit that leaves nothing behind when it fails.
template<class F>
Outcome guardedEdit(const char* operation, const TopoDS_Shape& body, F&& edit)
try
{
  const Restorable before(body);
  Outcome result = guarded(operation, edit);
  if (result.status != Velt::Ok)
    before.restore();
  return result;
}
catch (...)   // no memory to note what is there
{
  return failureThrown();
}

}   // namespace kel
