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

// What else the patch passes through, and how high it stands where it leaves its neighbours: the more the higher.
struct PatchInside
{
  std::vector<TopoDS_Edge> edges;
  std::vector<gp_Pnt> points;
  double bulge = 0.5;
  bool withCurvature = false;   // goes on with the bend of its neighbours where it can
};

// Borders in any order. A flat boundary whose neighbours are flat as well gets a plane. Fails where neighbours lie so that
// no surface joins them all smoothly.
Outcome patch(const std::vector<PatchBorder>& borders, const PatchInside& inside = {});

}   // namespace kel
