// A body put together again with some of its parts exchanged: vertices and edges one for one, a face for one, several or none.
// Everything else is shared with the old body, and the history leads from each part to what took its place.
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

  // New vertices before the edges that end in them, edges before their faces. A new edge runs as the old one does, or against
  // it when it is reversed; a null one takes the old one away.
  void moveVertex(const TopoDS_Shape& old, const gp_Pnt&);
  void joinVertices(const std::vector<TopoDS_Shape>& old, const gp_Pnt&);
  void exchangeEdge(const TopoDS_Shape& old, const TopoDS_Edge& fresh) { m_edges.Bind(old, fresh); }
  void exchangeFace(const TopoDS_Shape& old, const std::vector<TopoDS_Shape>& fresh);
  void exchangeSurface(const TopoDS_Face& old, const Handle(Geom_Surface) &);   // for one with the same parameters

  // What stands there now, running or facing forward.
  TopoDS_Vertex vertexNow(const TopoDS_Shape& old) const;
  TopoDS_Edge edgeNow(const TopoDS_Shape& old) const;
  bool isMoved(const TopoDS_Shape& vertex) const { return !vertex.IsNull() && m_vertices.IsBound(vertex); }
  bool isExchanged(const TopoDS_Shape& edge) const { return m_edges.IsBound(edge); }

  // An edge of the curve between the new ends of an old edge.
  TopoDS_Edge edgeBetweenEnds(const TopoDS_Edge& old, const Handle(Geom_Curve) &, double first, double last) const;
  // Lays what stands for an old edge now on a bare new face where the old one lay on its own, or aside. A seam has two places.
  void layAsBefore(const TopoDS_Edge& old, const TopoDS_Face& oldFace, const TopoDS_Face& fresh,
                   const gp_Vec2d& aside = {}) const;
  // A bare new face in the borders of the old one, as they are now.
  TopoDS_Face bounded(const TopoDS_Face& old, TopoDS_Face fresh) const;

  Outcome build() const;

private:
  TopoDS_Shape m_body;
  TopTools_DataMapOfShapeShape m_vertices;
  TopTools_DataMapOfShapeShape m_edges;
  TopTools_DataMapOfShapeListOfShape m_faces;
};

}   // namespace kel
