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
  std::vector<Neighbour> neighbours;   // to be joined smoothly; none: the patch only ends here
};

// Borders in any order. The patch also passes through the inner edges. A flat boundary gets a plane.
Outcome patch(const std::vector<PatchBorder>& borders, const std::vector<TopoDS_Edge>& inner);

}   // namespace kel
