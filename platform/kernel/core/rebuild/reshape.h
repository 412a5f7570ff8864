// Rebuilds a body around corners and faces that have moved, without asking the engine to intersect anything. Every face
// stays what it was, so all entities live on; only the faces that touch a moved corner are made anew.
//
//   Reshape reshape(body);
//   reshape.carry(topFace, up);            // goes as it is, with its edges and corners
//   reshape.place(corner, point);          // goes there; the straight edges at it follow
//   Outcome result = reshape.build(false);
//
// What can follow: straight edges; flat faces, as long as their corners stay in one plane; and bent faces whose carried
// edges slide along their straight lines, the side of a cylinder below a moved top for example. Anything else fails, or
// is divided into triangles when that is allowed.
#pragma once

#include "rebuild.h"

#include <gp_Trsf.hxx>

namespace kel {

bool isSameMotion(const gp_Trsf&, const gp_Trsf&);
bool isTranslation(const gp_Trsf&);

// A flat face whose corners no longer lie in one plane, divided into flat pieces, which share the edges between them. None when
// that cannot be done, `why` has the reason then.
//
// Triangles are cut off until no moved corner is left, and the rest stays in its plane, holes and all. A corner may be cut
// off when it is an ear: the triangle of it and its two neighbours lies in the face and holds neither another corner nor
// one of a hole. All that is decided in the old places, where the face is flat; only the pieces are built in the new ones.
std::vector<TopoDS_Shape> dividedFace(const Rebuild& now, const TopoDS_Face& old, const char*& why);

class Reshape
{
public:
  explicit Reshape(const TopoDS_Shape& body) : m_body(body), m_rebuild(body) {}

  void carry(const TopoDS_Shape& entity, const gp_Trsf&);   // a face, edge or vertex
  void place(const TopoDS_Vertex& vertex, const gp_Pnt& point) { m_rebuild.moveVertex(vertex, point); }

  Outcome build(bool triangles);

private:
  // How an edge has followed.
  struct Change
  {
    enum How { none, ranged, carried, redrawn };
    How how = none;
    gp_Trsf motion;
  };

  bool makeEdge(const TopoDS_Edge&);
  bool makeFace(const TopoDS_Face&, bool triangles);
  bool carryFace(const TopoDS_Face&);
  bool flattenFace(const TopoDS_Face&);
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
  bool m_isTorn = false;        // something was to be carried in two ways
  const char* m_why = "";
};

}   // namespace kel
