// What a viewer sees of several bodies, and what they hide from him: pieces of their edges, and the outlines of curved
// faces. The pieces stay in space, on the very curves of the edges; whoever wants a drawing projects them.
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

struct SeenPiece
{
  // Across a smooth edge the faces go on without a crease. Where they turn away from the viewer there, it is an outline.
  enum Kind { edge, smoothEdge, outline };

  CurvePiece curve;
  Kind kind;
  bool visible;
  size_t body;   // position among the placed ones
};

// For a flat drawing along parallel lines, in which no line lies on another: hidden ones give way to visible ones, and short
// ones to long ones. Smooth edges are a drawing of their own. No piece turns back in the picture.
enum class Drawn { edgesAndOutlines, visibleSmoothEdges };
std::vector<SeenPiece> piecesDrawn(const std::vector<PlacedBody>&, const gp_Dir& toViewer, Drawn);

}   // namespace kel
