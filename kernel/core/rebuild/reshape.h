// Rebuilds a body around vertices and faces that have moved, without asking the engine for intersections. All faces, edges and
// vertices live on, and only the faces at a moved vertex are made anew.
//
//   Reshape reshape(body);
//   reshape.carry(topFace, up);            // moves as a whole, with its edges and vertices
//   reshape.place(corner, point);          // moves there; the straight edges at it follow
//   Outcome result = reshape.build(false);
//
// Straight edges can follow, and so can flat faces whose vertices stay in one plane. Curved faces can follow if their moved edges
// slide along the rulings, such as the side of a cylinder below a moved top. Other flat faces are divided into triangles if that is
// allowed. Anything else fails.
#pragma once

#include "rebuild.h"

#include <gp_Trsf.hxx>

namespace kel {

bool isSameMotion(const gp_Trsf&, const gp_Trsf&);
bool isTranslation(const gp_Trsf&);

// Divides a flat face whose vertices no longer lie in one plane into flat pieces, which share the edges between them. Empty if that
// is not possible; `why` then has the reason.
//
// Triangles are cut off until no moved vertex is left; the rest stays in its plane, with all holes. A vertex can be cut off if it
// is an ear: the triangle of it and its two neighbours lies in the face and contains no other vertex, not even one of a hole. This
// is decided with the old positions, in which the face is flat; only the pieces are built with the new ones.
std::vector<TopoDS_Shape> dividedFace(const Rebuild& now, const TopoDS_Face& old, const char*& why);

class Reshape
{
public:
  explicit Reshape(const TopoDS_Shape& body) : m_body(body), m_rebuild(body) {}

  void carry(const TopoDS_Shape& entity, const gp_Trsf&);   // a face, edge or vertex
  void place(const TopoDS_Vertex& vertex, const gp_Pnt& point) { m_rebuild.moveVertex(vertex, point); }

  Outcome build(bool mayDivideFaces);

private:
  // How an edge has changed: not at all, only in its range, moved as a whole by `motion`, or drawn anew between its vertices.
  struct Change
  {
    enum How { none, ranged, carried, redrawn };
    How how = none;
    gp_Trsf motion;
  };

  bool rebuildEdge(const TopoDS_Edge&);
  bool rebuildFace(const TopoDS_Face&, bool mayDivideFaces);
  bool carryFace(const TopoDS_Face&);
  bool refitPlane(const TopoDS_Face&);
  bool stretchFace(const TopoDS_Face&);
  bool divideFace(const TopoDS_Face&);
  bool fail(const char* why)
  {
    m_why = why;
    return false;
  }

  TopoDS_Shape m_body;
  Rebuild m_rebuild;
  OfShape<gp_Trsf> m_motions;   // of carried edges and faces
  OfShape<Change> m_changes;    // of all edges
  bool m_isTorn = false;        // an entity was to be moved in two different ways
  const char* m_why = "";
};

}   // namespace kel
