// Triangulation of faces. The triangles follow the surfaces within the given tolerances. Adjacent faces share the points on their
// common edge, so the mesh of a closed body is closed. Nothing is written into the shapes.
//
// Each edge is divided once, for all its faces. A face is then a region between polygons in the parameters of its surface. This
// region is divided into triangles (regionMesh.h), gets nodes where the surface is curved, and more of them wherever a triangle
// still deviates too much.
#pragma once

#include "steps.h"

#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Vertex.hxx>
#include <gp_Pnt2d.hxx>

#include <array>
#include <vector>

namespace kel {

// The triangles of one face. Corners run counter-clockwise as seen from outside a solid.
struct FaceFacets
{
  std::vector<int> points;                     // indices into ShapeMesh::points
  std::vector<gp_Pnt2d> places;                // parameters of each point on the surface
  std::vector<std::array<int, 3>> triangles;   // indices into the lists above
};

class ShapeMesh
{
public:
  ShapeMesh(const std::vector<TopoDS_Shape>& faces, FacetSize size);

  std::vector<gp_Pnt> points;
  std::vector<FaceFacets> faces;   // in the order in which they were given

  // Returns the points along an edge from start to end, as indices into `points`. An edge that belongs to no face is divided by
  // this call.
  const std::vector<int>& pointsAlong(const TopoDS_Edge& edge);

private:
  struct Line
  {
    TopoDS_Edge edge;
    std::vector<double> parameters;   // rising
    std::vector<int> points;          // indices into ShapeMesh::points
  };
  class FaceMesher;

  int pointOf(const TopoDS_Vertex& vertex);
  Line& lineOf(const TopoDS_Edge& edge);
  void divide(Line& line, std::vector<double> parameters);

  FacetSize m_size;
  std::vector<Line> m_lines;
  TopTools_DataMapOfShapeInteger m_lineOf, m_pointOf;
};

}   // namespace kel
