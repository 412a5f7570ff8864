// The face beside an edge, and the directions and derivatives with which another surface joins it smoothly.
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
Neighbour neighbourAt(const Coedge& use);   // the coedge must belong to a face

// Returns edge and face in an image of their body. If the image is mirrored, the face still points outwards, so the edge is
// reversed.
Neighbour imageOf(const Neighbour& neighbour, const std::function<TopoDS_Shape(const TopoDS_Shape&)>& image);

struct Continuation
{
  gp_Vec direction;          // unit, out of the face at right angles to its border
  gp_Vec normal;             // of the face there, unit
  gp_Vec u, v, uu, uv, vv;   // derivatives of its surface

  // Returns the second derivative of a curve on the surface that is straight in the surface's parameters and has the first
  // derivative `derivative`.
  gp_Vec secondDerivativeAlong(const gp_Vec& derivative) const;
};

// Returns the neighbour whose edge is nearest to the point. Throws if there is none.
const Neighbour& nearestTo(const std::vector<Neighbour>& neighbours, const gp_Pnt& point);

// Returns how the neighbouring faces continue, at the point of their edges that is nearest to the given one. At a corner between
// two edges, the one that runs more nearly along `row` counts. Throws where a face has no normal.
Continuation continuationAt(const std::vector<Neighbour>& neighbours, const gp_Pnt& point, const gp_Vec& row = {});

}   // namespace kel
