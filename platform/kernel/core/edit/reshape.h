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

#include "../outcome.h"

#include <TopTools_DataMapOfShapeListOfShape.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>
#include <gp_Pln.hxx>
#include <gp_Trsf.hxx>

#include <optional>

namespace kel {

bool isSameMotion(const gp_Trsf&, const gp_Trsf&);
bool isTranslation(const gp_Trsf&);

class Reshape
{
public:
  explicit Reshape(const TopoDS_Shape& body) : m_body(body) {}

  void carry(const TopoDS_Shape& entity, const gp_Trsf&);  // a face, edge or vertex
  void place(const TopoDS_Vertex&, const gp_Pnt&);

  Outcome build(bool triangles);

private:
  // An edge as it has become.
  struct NewEdge
  {
    enum How { same, ranged, carried, redrawn };
    TopoDS_Edge edge;  // forward
    How         how = same;
    gp_Trsf     motion;
  };
  using Points = NCollection_DataMap<TopoDS_Shape, gp_Pnt, TopTools_ShapeMapHasher>;
  using Motions = NCollection_DataMap<TopoDS_Shape, gp_Trsf, TopTools_ShapeMapHasher>;
  using Edges = NCollection_DataMap<TopoDS_Shape, NewEdge, TopTools_ShapeMapHasher>;
  struct Corner { TopoDS_Vertex vertex; gp_Pnt before; bool moved; };

  gp_Pnt        placeOf(const TopoDS_Shape& vertex) const;
  TopoDS_Vertex newVertex(const TopoDS_Vertex&);
  bool          makeEdge(const TopoDS_Edge&);
  bool          makeFace(const TopoDS_Face&, bool triangles);
  bool          carryFace(const TopoDS_Face&);
  bool          flattenFace(const TopoDS_Face&);
  bool          stretchFace(const TopoDS_Face&);
  bool          divideFace(const TopoDS_Face&);
  TopoDS_Face   bounded(const TopoDS_Face& old, TopoDS_Face fresh) const;
  TopoDS_Face   polygon(const TopoDS_Face& old, const std::vector<Corner>&, const std::vector<TopoDS_Shape>& holes);
  TopoDS_Edge   between(const TopoDS_Vertex&, const TopoDS_Vertex&);
  bool          fail(const char* why) { m_why = why; return false; }

  TopoDS_Shape                       m_body;
  Points                             m_points;   // of moved vertices
  Motions                            m_motions;  // of carried edges and faces
  TopTools_DataMapOfShapeShape       m_vertices;
  Edges                              m_edges;
  TopTools_DataMapOfShapeListOfShape m_faces;
  std::vector<TopoDS_Edge>           m_between;
  const char*                        m_why = "";
};

}  // namespace kel
