// The solid that the blends of straight edges all around a flat face remove from a body, or add to it, mitred at the corners. Other
// wedges (wedges.h) are combined one by one, which takes too long for a curve of many lines.
#pragma once

#include "../outcome.h"

#include <TopoDS_Edge.hxx>
#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <vector>

namespace kel {

// One edge with the section of its blend, in the plane across its middle. In the arrays, the flat face comes first, then the other
// one beside the edge.
struct OutlineSide
{
  TopoDS_Edge edge;   // oriented like the outline
  gp_Dir direction;
  gp_Pnt corner, feet[2];   // point on the edge, and where the blend begins on each face
  gp_Vec normals[2];        // of the faces, each to the side of the other one
  double radius = 0;        // 0 for a chamfer
  bool isConvex = true;     // if false, the wedge fills a concave edge
};

// Returns the solid for sides that follow each other. Fails if the blends beside a corner do not meet, or have no room.
Outcome wedgeAround(const std::vector<OutlineSide>& outline);

}   // namespace kel
