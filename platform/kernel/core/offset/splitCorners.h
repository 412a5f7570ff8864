// Corners of four faces that have no place in common any more once these have moved, as where walls lean in several ways. Such a
// corner falls into two, and two of its faces, which had only touched there, meet in a short edge between them.
#pragma once

#include "../outcome.h"
#include "../shape/edgeSides.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>
#include <gp_XYZ.hxx>

#include <array>
#include <optional>
#include <vector>

namespace kel {

// Faces and edges around a corner in turn: each edge lies between the face of the same number and the next one. Where it falls
// into two, the first and the third face come to meet; the first two edges end in the one corner, the others in the other.
struct CornerOfFour
{
  TopoDS_Vertex corner;
  std::array<TopoDS_Face, 4> faces;
  std::array<TopoDS_Edge, 4> edges;

  CornerOfFour next() const;   // the same, begun at the second face

  // How far the edges of the faces that meet are from crossing there. `way` leads from the one corner to the other. They cross
  // from 0 down.
  double roomFor(const gp_XYZ& way) const;
};

// None for corners of others than four faces.
std::optional<CornerOfFour> cornerOfFour(const TopoDS_Vertex& corner, const std::vector<TopoDS_Shape>& edges,
                                         const FacesAtEdges&);

// The body with two corners in the place of each, where it still stands as it did: the edge between them has no length yet.
Outcome withCornersSplit(const TopoDS_Shape& body, const std::vector<CornerOfFour>& corners);

}   // namespace kel
