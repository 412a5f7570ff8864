// Entities in the save form.
//
// A body is filed as tables that refer to each other by position: curves, curves on surfaces, surfaces, vertices,
// edges, faces, then the solids and wires made of them, then attributes. Faces, edges and vertices stand in the order
// of the tree, hidden ones after the others. Placements inside shapes are applied. A single face, edge or vertex is
// filed as if it were a body of its own.
//
// The tree itself is not filed: it follows from the faces, and so it comes back the same.
//
// A list is its count and its items. A position is that of an item in an earlier list; where there may be none it is one
// higher, and 0 stands for none.
//
//   the kind of entity
//   curves, curves on surfaces, surfaces
//   vertices      point, tolerance
//   edges         position of the curve (or none), range, tolerance, EdgeFlag, positions of both vertices;
//                 list of the surfaces that it lies on: position, that of the curve there and of a seam's second one (or none),
//                   whether the range is the edge's, otherwise the range;
//                 list of surfaces that go on smoothly in each other: two positions, the continuity
//   faces         position of the surface, tolerance, FaceFlag, list of borders: each a list of edge uses
//   solids        list of shells: each a list of positions of faces
//   wires         list of edge uses
//   attributes    list of sets: AttribFlag, what that says is there, list of numbers with names, list of names;
//                 position of the entity's own set (or none); of a body lists of these for faces, edges and vertices
#pragma once

#include "bytes.h"
#include "tree/topology.h"

#include <algorithm>

namespace kel {

enum class FiledKind { body, face, edge, vertex, count };

// Throws for other entities, and where geometry cannot be filed.
void writeEntity(ByteWriter&, const ENTITY&);

// An entity as it was filed, checked and rebuilt but not yet in a tree.
struct FiledEntity
{
  using Attribs = std::shared_ptr<const KelAttribs>;

  FiledKind kind = FiledKind::body;
  TopoDS_Shape shape;
  std::vector<TopoDS_Face> faces;   // in the order of the tree
  std::vector<TopoDS_Edge> edges;
  std::vector<TopoDS_Vertex> vertices;
  Attribs attribs;                                                // of the entity itself
  std::vector<Attribs> faceAttribs, edgeAttribs, vertexAttribs;   // of the first so many of each
};

// Throws where the data is damaged: every number, position and count is checked before the engine sees it, and edges
// must lie where their vertices and faces are.
FiledEntity readEntity(ByteReader&);

// Null when it cannot be an entity; that was reported then.
ENTITY* restored(const FiledEntity&);

// --- as writer and reader agree on it ---

enum EdgeFlag { kSameParameter = 1, kSameRange = 2, kNoLength = 4, kEdgeFlagsEnd = 8 };
enum FaceFlag { kReversedFace = 1, kNaturalBorders = 2, kFaceFlagsEnd = 4 };
enum AttribFlag { kColor = 1, kMaterial = 2, kMapper = 4, kVisualStyle = 8, kAttribFlagsEnd = 16 };

// Positions of the vertices of an edge.
struct FiledEnds
{
  int start, end;
};

// An edge in a border or a wire.
struct FiledUse
{
  int edge;   // its position
  TopAbs_Orientation orientation;

  bool isReversed() const { return orientation == TopAbs_REVERSED; }
  int start(const std::vector<FiledEnds>& ends) const { return isReversed() ? ends[edge].end : ends[edge].start; }
  int end(const std::vector<FiledEnds>& ends) const { return isReversed() ? ends[edge].start : ends[edge].end; }
};

// More edges at one point of a border, or more faces along one edge, are refused in both directions: the time for finding a
// way through them grows with the square of their number.
inline constexpr size_t kCrowd = 1000;

inline void refuseCrowd(size_t facesAtEdge)
{
  if (facesAtEdge > kCrowd)
    throw Standard_Failure("too many faces share an edge");
}

inline void refuseCrowds(const std::vector<FiledUse>& border, const std::vector<FiledEnds>& ends)
{
  if (border.size() <= kCrowd)
    return;
  std::vector<int> vertices;
  for (const FiledUse& use : border)
    vertices.push_back(use.start(ends));
  std::sort(vertices.begin(), vertices.end());
  for (size_t i = kCrowd; i < vertices.size(); i++)
    if (vertices[i] == vertices[i - kCrowd])
      throw Standard_Failure("too many edges meet at one point of a face");
}

}   // namespace kel
