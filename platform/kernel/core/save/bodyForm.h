// Entities in the save form.
//
// A body is filed as tables that refer to each other by position: curves, curves on surfaces, surfaces, vertices,
// edges, faces, then the solids and wires made of them, then attributes. Faces, edges and vertices stand in the order
// of the tree, hidden ones after the others. Placements inside shapes are applied. A single face, edge or vertex is
// filed as if it were a body of its own.
//
// The tree itself is not filed: it follows from the faces, and so it comes back the same.
#pragma once

#include "bytes.h"
#include "topology.h"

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

}   // namespace kel
