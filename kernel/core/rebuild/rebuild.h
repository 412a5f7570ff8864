// A body that is put together again with some of its parts replaced: a vertex by another one, an edge by another one or none, a
// face by any number of faces. Everything else is shared with the old body, and the history leads from each part to its
// replacement.
#pragma once

#include "../outcome.h"

#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <NCollection_DataMap.hxx>
#include <TopTools_DataMapOfShapeListOfShape.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec2d.hxx>

namespace kel {

template<class Value>
using OfShape = NCollection_DataMap<TopoDS_Shape, Value, TopTools_ShapeMapHasher>;

class Rebuild
{
public:
  explicit Rebuild(const TopoDS_Shape& body) : m_body(body) {}

  // Call these functions for vertices first, then for edges, then for faces. A new edge runs in the direction of the old one, or in
  // the opposite direction if it is passed reversed. A null edge removes the old one.
  void moveVertex(const TopoDS_Shape& old, const gp_Pnt&);
  void joinVertices(const std::vector<TopoDS_Shape>& old, const gp_Pnt&);
  void exchangeEdge(const TopoDS_Shape& old, const TopoDS_Edge& fresh) { m_edges.Bind(old, fresh); }
  void exchangeFace(const TopoDS_Shape& old, const std::vector<TopoDS_Shape>& fresh);
  // The new surface must have the same parameters as the old one.
  void exchangeSurface(const TopoDS_Face& old, const Handle(Geom_Surface) &);

  // Return what has replaced an old vertex or edge, or the old one itself, with forward orientation.
  TopoDS_Vertex vertexNow(const TopoDS_Shape& old) const;
  TopoDS_Edge edgeNow(const TopoDS_Shape& old) const;
  bool isMoved(const TopoDS_Shape& vertex) const { return !vertex.IsNull() && m_vertices.IsBound(vertex); }
  bool isExchanged(const TopoDS_Shape& edge) const { return m_edges.IsBound(edge); }

  // Returns a new edge on a curve between the replaced vertices of an old edge. Without a curve the edge is degenerate.
  TopoDS_Edge edgeBetweenEnds(const TopoDS_Edge& old, const Handle(Geom_Curve) &, double first, double last) const;
  // Gives the replacement of an old edge the same pcurve on a new face as the old edge had on the old one, moved by `shift`. A
  // seam gets both of its pcurves.
  void copyPcurves(const TopoDS_Edge& old, const TopoDS_Face& oldFace, const TopoDS_Face& fresh,
                   const gp_Vec2d& shift = {}) const;
  // Returns a new face, which is passed without loops, with the loops of the old one and their replaced edges.
  TopoDS_Face withLoopsOf(const TopoDS_Face& old, TopoDS_Face fresh) const;

  Outcome build() const;

private:
  TopoDS_Shape m_body;
  TopTools_DataMapOfShapeShape m_vertices;
  TopTools_DataMapOfShapeShape m_edges;
  TopTools_DataMapOfShapeListOfShape m_faces;
};

}   // namespace kel
