// Bodies that are made from numbers alone. They are centred at the origin, sphere and torus at a given point. Their
// faces come in a fixed order, by which they get colours and names:
//
//   box       +z, -z, -y, -x, +y, +x           wedge    slope, upright, bottom, +y end, -y end
//   frustum   side, bottom, top                pyramid  bottom, top, then the sides
//
// A frustum or pyramid that runs to a point has no top.
#pragma once

#include "../outcome.h"

#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>
#include <gp_Pnt.hxx>

namespace kel {

Outcome makeBox(double length, double width, double height);
Outcome makeWedge(double length, double width, double height);   // a negative size mirrors it
Outcome makeFrustum(double height, double radiusX, double radiusY, double topRadiusX);
Outcome makeSphere(const gp_Pnt& centre, double radius);

// If the tube reaches over the axis, the torus is its outer shell alone; a negative major radius gives the inner one, which has the
// shape of a lemon.
Outcome makeTorus(const gp_Pnt& centre, double majorRadius, double minorRadius);

Outcome makePyramid(double height, double radiusX, double radiusY, double topRadiusX, unsigned sides);

// Planar faces over common points: the box, the wedge and the pyramids, and every faceted body made from a mesh.
struct Polyhedron
{
  std::vector<gp_Pnt> points;
  std::vector<std::vector<int>> faces;   // indices of three or more points, counter-clockwise as seen from outside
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
