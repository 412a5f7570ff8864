// A surface inside a closed boundary of any number of edges.
#pragma once

#include "neighbour.h"
#include "outcome.h"

#include <TopoDS_Edge.hxx>

#include <vector>

namespace kel {

struct PatchBorder
{
  TopoDS_Edge edge;
  std::vector<Neighbour> neighbours;   // to be joined smoothly; if there are none, the patch just ends at the edge
};

// Edges and points through which the patch passes, and how far it bulges between its neighbours.
struct PatchInside
{
  std::vector<TopoDS_Edge> edges;
  std::vector<gp_Pnt> points;
  double bulge = 0.5;
  bool withCurvature = false;   // also continues the curvature of its neighbours where possible
};

// Returns a surface inside a closed boundary, whose borders may be given in any order. The surface is planar if the boundary is
// planar and the neighbours are tangent to its plane. Fails if no surface can join all neighbours smoothly.
Outcome patch(const std::vector<PatchBorder>& borders, const PatchInside& inside = {});

}   // namespace kel
