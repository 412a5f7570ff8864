// Hidden line removal: the pieces of edges and silhouettes of several bodies that a viewer sees, and those that the bodies hide
// from him. The pieces are curves in space. To get a drawing, the caller projects them.
#pragma once

#include "isoCurves.h"
#include "tree/topology.h"

#include <gp_Trsf.hxx>

namespace kel {

struct PlacedBody
{
  const Body* body;
  gp_Trsf placement;
};

struct DrawingPiece
{
  // At a smooth edge the faces are tangent to each other. Where only one of them is turned to the viewer, the edge is an outline.
  enum Kind { edge, smoothEdge, outline };

  CurvePiece curve;
  Kind kind;
  bool visible;
  size_t body;   // index of the placed body
};

// What to return for a drawing in parallel projection. The first choice leaves out smooth edges. Where several pieces coincide in
// the drawing, only one is returned: a visible one rather than a hidden one, a long one rather than a short one. No piece runs back
// over itself.
enum class Drawn { edgesAndOutlines, visibleSmoothEdges };
std::vector<DrawingPiece> piecesDrawn(const std::vector<PlacedBody>&, const gp_Dir& toViewer, Drawn);

}   // namespace kel
