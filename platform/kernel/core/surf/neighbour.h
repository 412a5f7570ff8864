// Faces beside an edge, and how they would go on beyond it: what a surface must do to join them smoothly.
#pragma once

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <functional>
#include <vector>

namespace kel {

// The edge is oriented as the face uses it.
struct Neighbour
{
  TopoDS_Edge edge;
  TopoDS_Face face;
};

struct Coedge;
Neighbour neighbourAt(const Coedge& use);   // of a face

// The same in the image of a body. In a mirrored one a face still looks outwards, so its border runs the other way.
Neighbour imageOf(const Neighbour& neighbour, const std::function<TopoDS_Shape(const TopoDS_Shape&)>& image);

struct Continuation
{
  gp_Vec direction;          // unit, out of the face at right angles to its border
  gp_Vec normal;             // of the face there, unit
  gp_Vec u, v, uu, uv, vv;   // derivatives of its surface

  // The second derivative of a way that goes on in the face straight in its parameters, with this first derivative.
  gp_Vec bendAlong(const gp_Vec& way) const;
};

// The one whose edge comes nearest to the point. Throws for none.
const Neighbour& nearestTo(const std::vector<Neighbour>& neighbours, const gp_Pnt& point);

// At the point of the neighbours' edges nearest to the given one. Where these have a corner, the way along the row tells which
// side of it counts. Throws where a face has no normal.
Continuation beyond(const std::vector<Neighbour>& neighbours, const gp_Pnt& point, const gp_Vec& row = {});

}   // namespace kel
