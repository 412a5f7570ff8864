// Gives faces of a body new surfaces and lets everything around meet again: corners where the surfaces cross, edges
// between them. Faces, edges and corners stay what they are; a change that would need more or fewer of them fails.
//
// This is what offsetting and tapering come down to for planes, cylinders, cones, balls and rings, the surfaces that
// nearly all bodies are made of. It is exact and touches nothing but the changed faces and their neighbours.
#pragma once

#include "../outcome.h"

#include <Geom_Surface.hxx>
#include <gp_Pnt.hxx>
#include <gp_Trsf.hxx>

#include <utility>
#include <vector>

namespace kel {

// The new surface faces the same side as the old one.
struct NewSurface
{
  TopoDS_Shape face;
  Handle(Geom_Surface) surface;
  gp_Trsf motion = {};         // that took the old surface there, when one did; seams go along
  bool leadsBorders = false;   // free ones follow a corner that leaves their place; otherwise that fails
  // Where these go, if known. Between faces that have come into one plane they could lie anywhere.
  std::vector<std::pair<TopoDS_Shape, gp_Pnt>> corners = {};
  bool isLonger = false;   // the old one, which only goes on farther
};

// Also fails when nothing moves.
Outcome resurface(const TopoDS_Shape& body, const std::vector<NewSurface>&);

// Takes fillets, chamfers and the like away: the faces on both sides of each meet in one edge.
Outcome collapse(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& strips);

// Takes away the end of a pyramid frustum, the bevel of a corner and the like: the faces around each meet in one point.
Outcome shrink(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
