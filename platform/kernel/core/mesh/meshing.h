// Faces cut up into triangles that follow their surfaces, reach exactly to their borders, and share the points there with
// the neighbours, so that those of a closed body are closed. Nothing is written into the shapes.
//
// Each edge is divided once, for all its faces. A face is then a region between polygons in the parameters of its surface,
// which is cut up there (regionMesh.h), gets nodes where the surface bends, and more wherever it still strays.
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
  std::vector<int> points;                     // among those of the whole mesh
  std::vector<gp_Pnt2d> places;                // of each on the surface
  std::vector<std::array<int, 3>> triangles;   // into the lists above
};

class ShapeMesh
{
public:
  ShapeMesh(const std::vector<TopoDS_Shape>& faces, FacetSize size);

  std::vector<gp_Pnt> points;
  std::vector<FaceFacets> faces;   // as they were given

  // The points along an edge, from start to end. One that belongs to no face is divided now.
  const std::vector<int>& along(const TopoDS_Edge& edge);

private:
  struct Line
  {
    TopoDS_Edge edge;
    std::vector<double> parameters;   // rising
    std::vector<int> points;          // of the mesh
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
