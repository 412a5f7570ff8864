// Edges that are sharp, but whose faces do not meet again at a distance: those of a round groove with a narrow mouth, or where a
// round boss has a neck. The corner would go on for ever there, and close the mouth.
#pragma once

#include "descent.h"

#include <TopoDS_Face.hxx>
#include <gp_Pnt.hxx>

#include <vector>

namespace kel {

struct PartedEdge
{
  TopoDS_Shape face;   // one of those beside it
  TopoDS_Face strip;   // cuts the corner off, as far from the edge as the faces are moved. Null for intricate edges
  // Between the moved faces but beyond where their tangent planes meet, and far enough from all others: no corner reaches there.
  std::vector<gp_Pnt> beyond;
};

// Those that have room for a strip. Faces in `still` stay where they are.
std::vector<PartedEdge> partedEdges(const TopoDS_Shape& body, double distance, const Shapes& still);

}   // namespace kel
