// The format in which entities are saved.
//
// A body is a series of tables that refer to each other by position: curves, pcurves, surfaces, vertices, edges, faces, then the
// solids and wires made of them, then attributes. Faces, edges and vertices are in the order of the tree. After them follow those
// that callers do not see, such as seams. Locations within shapes are applied to the geometry. A single face, edge or vertex is
// saved like a body of its own.
//
// The tree itself is not saved. It follows from the faces, so it is the same after reading.
//
// A list consists of its count and its items. A position is the index of an item in an earlier list. Where there may be no such
// item, the index is stored plus one, and 0 stands for none.
//
//   the kind of entity
//   curves, pcurves, surfaces
//   vertices      point, tolerance
//   edges         position of the curve (or none), range, tolerance, EdgeFlag, positions of both vertices;
//                 list of pcurves: positions of the surface, of the curve, and of the second curve of a seam (or none);
//                   whether the range is that of the edge, otherwise the range;
//                 list of pairs of surfaces that are tangent along the edge: two positions, the continuity
//   faces         position of the surface, tolerance, FaceFlag, list of loops: each a list of edge uses
//   solids        list of shells: each a list of positions of faces
//   wires         list of edge uses
//   attributes    list of sets: AttribFlag, the values that it announces, list of named numbers, list of persistent names;
//                 position of the entity's own set (or none); of a body also lists of such positions for faces, edges, vertices
#pragma once

#include "bytes.h"
#include "tree/topology.h"

#include <algorithm>

namespace kel {

enum class FiledKind { body, face, edge, vertex, count };

// Writes a body, face, edge or vertex. Throws for other entities, and if the geometry cannot be saved.
void writeEntity(ByteWriter&, const ENTITY&);

// An entity as it was saved: checked and rebuilt as shapes, but without a tree.
struct FiledEntity
{
  using Attribs = std::shared_ptr<const KelAttribs>;

  FiledKind kind = FiledKind::body;
  TopoDS_Shape shape;
  std::vector<TopoDS_Face> faces;   // in the order of the tree
  std::vector<TopoDS_Edge> edges;
  std::vector<TopoDS_Vertex> vertices;
  Attribs attribs;   // of the entity itself
  // Attributes of the faces, edges and vertices that callers see, which come first in the lists above.
  std::vector<Attribs> faceAttribs, edgeAttribs, vertexAttribs;
};

// Reads an entity. Throws if the data is damaged: every number, position and count is checked before the engine sees it, and edges
// must lie where their vertices and faces are.
FiledEntity readEntity(ByteReader&);

// Makes the entity with its tree. Null if that fails, which has then been reported.
ENTITY* makeEntity(const FiledEntity&);

// --- shared by writer and reader ---

enum EdgeFlag { kSameParameter = 1, kSameRange = 2, kDegenerated = 4, kEdgeFlagsEnd = 8 };
enum FaceFlag { kReversedFace = 1, kNaturalRestriction = 2, kFaceFlagsEnd = 4 };
enum AttribFlag { kColor = 1, kMaterial = 2, kMapper = 4, kVisualStyle = 8, kAttribFlagsEnd = 16 };

// Positions of the vertices of an edge.
struct FiledEnds
{
  int start, end;
};

// The use of an edge by a loop or a wire.
struct FiledUse
{
  int edge;   // position of the edge
  TopAbs_Orientation orientation;

  bool isReversed() const { return orientation == TopAbs_REVERSED; }
  int start(const std::vector<FiledEnds>& ends) const { return isReversed() ? ends[edge].end : ends[edge].start; }
  int end(const std::vector<FiledEnds>& ends) const { return isReversed() ? ends[edge].start : ends[edge].end; }
};

// Largest number of edges at one vertex of a loop, and of faces at one edge. More are refused when writing and when reading,
// because the time to find the loops through them grows with the square of their number.
inline constexpr size_t kCrowd = 1000;

inline void refuseCrowdedEdge(size_t facesAtEdge)
{
  if (facesAtEdge > kCrowd)
    throw Standard_Failure("too many faces share an edge");
}

inline void refuseCrowdedVertices(const std::vector<FiledUse>& border, const std::vector<FiledEnds>& ends)
{
  if (border.size() <= kCrowd)
    return;
  std::vector<int> vertices;
  for (const FiledUse& use : border)
    vertices.push_back(use.start(ends));
  std::sort(vertices.begin(), vertices.end());
  for (size_t i = kCrowd; i < vertices.size(); ++i)
    if (vertices[i] == vertices[i - kCrowd])
      throw Standard_Failure("too many edges meet at one point of a face");
}

}   // namespace kel
