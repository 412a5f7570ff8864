// What the blends of straight edges all around a flat face take off a body, or fill into it: one solid, mitred at the corners.
// Other wedges are combined one by one, which takes too long for a curve of many lines.
#pragma once

#include "../outcome.h"

#include <TopoDS_Edge.hxx>
#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <vector>

namespace kel {

// One edge, with what its blend looks like in the plane across its middle. Of the two faces beside it the first is the flat one.
struct OutlineSide
{
  TopoDS_Edge edge;   // as the outline runs
  gp_Dir way;
  gp_Pnt corner, feet[2];   // of the edge, and where the blend begins on each face
  gp_Vec towards[2];        // across each face, to the side where the other one lies
  double radius = 0;        // of a chamfer 0
  bool isConvex = true;     // otherwise the wedge fills it
};

// Of sides that follow each other. None where a corner leaves no room for the blends beside it.
Outcome wedgeAround(const std::vector<OutlineSide>& outline);

}   // namespace kel
