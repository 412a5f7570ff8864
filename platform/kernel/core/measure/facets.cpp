/*
 * Turns bodies into triangles and edge lines, and curves into rows of points. For a body, the
 * asked accuracy is first bounded by its size, then all faces are meshed together. A curve is
 * stepped with the size as given, unbounded.
 */
#include "facets.h"

#include "shape/shapes.h"

#include <Precision.hxx>

#include <algorithm>

namespace kel {
namespace {

constexpr double kChordShare = 5e-4, kSmallestChordShare = 1e-5;
constexpr double kAngle = 0.35, kSmallestAngle = 0.01;

}   // namespace

FacetSize usable(FacetSize size, double bodySize)
{
  // Zero or less asks for the default. At a body size of 100 that is a chord of 0.05, and no
  // request gets below 0.001.
  size.chord = size.chord > 0 ? std::max(size.chord, kSmallestChordShare * bodySize) : kChordShare * bodySize;
  size.chord = std::max(size.chord, Precision::Confusion());
  size.angle = size.angle > 0 ? std::clamp(size.angle, kSmallestAngle, M_PI_2) : kAngle;
  return size;
}

std::vector<gp_Pnt> polylineOf(const Adaptor3d_Curve& curve, FacetSize size)
{
  std::vector<gp_Pnt> line;
  for (const double parameter : stepsAlong(curve, size))
    line.push_back(curve.Value(parameter));
  return line;
}

Facets facetsOf(const Body& body, FacetSize asked)
{
  const FacetSize size = usable(asked, sizeOf(body.shape));
  std::vector<TopoDS_Shape> faces;
  for (const Face* face : body.faces)
    faces.push_back(face->shape);
  ShapeMesh mesh(faces, size);
  Facets facets;
  // Edges are looked up before the points are moved out of the mesh.
  for (const Edge* edge : body.edges)
    facets.edges.push_back(mesh.along(edge->shape));
  facets.points = std::move(mesh.points);
  facets.faces = std::move(mesh.faces);
  facets.chord = size.chord;
  return facets;
}

}   // namespace kel
