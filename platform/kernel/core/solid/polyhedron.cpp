/*
 * Builds a face for each polygon that has an area, over one table of vertices and one of edges. A
 * vertex or edge is made when a polygon first needs it, and found again by the neighbours.
 * Tolerances grow as later polygons ask for more.
 */
#include "polyhedron.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRep_Builder.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Pln.hxx>

#include <unordered_map>

namespace kel {

namespace {

// Twice the area as a vector across the polygon.
gp_Vec areaVector(const Polyhedron& polyhedron, const std::vector<int>& face)
{
  // A fan of triangles from the first corner. Triangles that turn the other way count negative, so
  // concave polygons come out right too.
  const gp_Pnt& origin = polyhedron.points[face[0]];
  gp_Vec sum;
  for (size_t i = 1; i + 1 < face.size(); i++)
    sum += gp_Vec(origin, polyhedron.points[face[i]]).Crossed(gp_Vec(origin, polyhedron.points[face[i + 1]]));
  return sum;
}

}   // namespace

PolyhedronShapes shapesOf(const Polyhedron& polyhedron)
{
  const BRep_Builder builder;
  PolyhedronShapes shapes;
  shapes.vertices.resize(polyhedron.points.size());
  std::unordered_map<uint64_t, TopoDS_Edge> edges;

  for (const std::vector<int>& face : polyhedron.faces)
  {
    const gp_Vec across = areaVector(polyhedron, face);
    shapes.faces.emplace_back();
    // The vector is twice the area, hence the 2. The null face stays in the list, so that indices
    // match those of the polygons.
    if (across.Magnitude() < 2 * Precision::SquareConfusion())
      continue;

    gp_XYZ middle;
    for (int corner : face)
      middle += polyhedron.points[corner].XYZ();
    const gp_Pln plane(gp_Pnt(middle / double(face.size())), gp_Dir(across));

    TopoDS_Wire wire;
    builder.MakeWire(wire);
    for (size_t i = 0; i < face.size(); i++)
    {
      const int from = face[i], to = face[(i + 1) % face.size()];
      if (from == to)
        continue;
      const int low = std::min(from, to), high = std::max(from, to);
      for (int corner : {low, high})
        if (shapes.vertices[corner].IsNull())
          builder.MakeVertex(shapes.vertices[corner], polyhedron.points[corner], Precision::Confusion());
      // Both neighbours find the same key: 3 to 7 and 7 to 3 give (3, 7). The edge runs from low
      // to high, so the second one adds it reversed.
      TopoDS_Edge& edge = edges[uint64_t(low) << 32 | uint64_t(high)];
      if (edge.IsNull())
      {
        BRepBuilderAPI_MakeEdge line(shapes.vertices[low], shapes.vertices[high]);
        if (!line.IsDone())
          break;   // two points in one place
        edge = line.Edge();
      }
      // A corner 0.02 off the plane gives the edge and both its ends a tolerance of 0.0202.
      const double gap = std::max(plane.Distance(polyhedron.points[from]), plane.Distance(polyhedron.points[to]));
      if (gap > Precision::Confusion())
      {
        builder.UpdateEdge(edge, 1.01 * gap);
        builder.UpdateVertex(shapes.vertices[low], 1.01 * gap);
        builder.UpdateVertex(shapes.vertices[high], 1.01 * gap);
      }
      builder.Add(wire, from < to ? edge : TopoDS::Edge(edge.Reversed()));
    }
    wire.Closed(true);
    shapes.faces.back() = BRepBuilderAPI_MakeFace(plane, wire, false).Face();
  }
  return shapes;
}

}   // namespace kel
