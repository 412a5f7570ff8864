// Planar faces over common points: the box, the wedge and the pyramids, and every faceted body made from a mesh.
#pragma once

#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>
#include <gp_Pnt.hxx>

#include <vector>

namespace kel {

struct Polyhedron
{
  std::vector<gp_Pnt> points;
  std::vector<std::vector<int>> faces;   // corners, counter-clockwise seen from outside; three or more
};

struct PolyhedronShapes
{
  std::vector<TopoDS_Face> faces;        // one for each polygon, in order; null when it has no area
  std::vector<TopoDS_Vertex> vertices;   // one for each point; null when no face uses it
};

// Neighbours share edges and vertices, so nothing has to be sewn. A polygon that is not quite flat gets its mean plane,
// and its edges a tolerance that bridges the rest.
PolyhedronShapes shapesOf(const Polyhedron& polyhedron);

}   // namespace kel
