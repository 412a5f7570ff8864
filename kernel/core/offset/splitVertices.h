// Vertices of four faces that have no common point any more once they are offset, for example sides with different inclinations.
// Such a vertex splits into two, and two of its faces, which only touched there, meet in a short edge between them.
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

// A vertex with the faces and edges around it in order: each edge lies between the face of the same index and the next one. If the
// vertex splits, faces 0 and 2 come to meet; edges 0 and 1 end at one of the new vertices, edges 2 and 3 at the other.
struct VertexOfFourFaces
{
  TopoDS_Vertex vertex;
  std::array<TopoDS_Face, 4> faces;
  std::array<TopoDS_Edge, 4> edges;

  VertexOfFourFaces withNextFaceFirst() const;   // the same vertex, counted from face 1 on

  // Returns how far the edges of the two meeting faces are from crossing each other; not positive if they cross. `newEdge` leads
  // from the first new vertex to the second.
  double roomFor(const gp_XYZ& newEdge) const;
};

// Nothing if the vertex has other than four faces around it.
std::optional<VertexOfFourFaces> vertexOfFourFaces(const TopoDS_Vertex& vertex, const std::vector<TopoDS_Shape>& edges,
                                                   const FacesAtEdges&);

// Returns the body with two vertices in place of each of these. Nothing has moved yet, so the edges between them have no length.
Outcome withVerticesSplit(const TopoDS_Shape& body, const std::vector<VertexOfFourFaces>& vertices);

}   // namespace kel
