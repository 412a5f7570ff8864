// Remembers the state of edges and vertices, because the engine writes into those of the shapes that it works on: tolerances grow,
// vertices shift within them, and pcurves are added. After a success that does no harm. A fault in the middle of the work would
// leave them broken, and with them all copies of the body.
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
  void restore() const;   // restores only what has changed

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

// Runs an edit inside `guarded`, and restores the body if it fails.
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
catch (...)   // no memory for the old state
{
  return failureFromException();
}

}   // namespace kel
