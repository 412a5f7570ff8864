// Bodies as they are drawn: as triangles or as lines.
#pragma once

#include "mesh/meshing.h"
#include "tree/topology.h"

#include <Adaptor3d_Curve.hxx>

namespace kel {

// A triangle mesh without gaps: faces share the points on their common edges.
struct Facets
{
  std::vector<gp_Pnt> points;
  std::vector<FaceFacets> faces;         // in body order
  std::vector<std::vector<int>> edges;   // points along each edge from start to end, in body order

  double chord = 0;   // largest distance from the body that was allowed
};

Facets facetsOf(const Body&, FacetSize);

// Returns points along a curve, including its ends. The polyline through them stays within the tolerances.
std::vector<gp_Pnt> polylineOf(const Adaptor3d_Curve&, FacetSize);

// Returns the tolerances to use for a body of this size. Chooses those that are 0, and raises very small ones, so that
// no request can exhaust the memory.
FacetSize usableFacetSize(FacetSize, double bodySize);

struct LineRules
{
  int uCount = 4, vCount = 4;   // number of isoparametric curves on each face
  bool allIsoCurves = false;    // false: none on planes, and only straight ones on cylinders, cones and extrusions
  bool alongKnots = false;      // on spline faces, the curves at the knots instead

  bool operator==(const LineRules& o) const
  {
    return uCount == o.uCount && vCount == o.vCount && allIsoCurves == o.allIsoCurves && alongKnots == o.alongKnots;
  }
};

// The edges of a body, and isoparametric curves on its faces that show their shape.
struct Wireframe
{
  struct Line
  {
    int face;   // in body order
    std::vector<gp_Pnt> points;
  };

  std::vector<std::vector<gp_Pnt>> edges;   // in body order, from start to end
  std::vector<Line> lines;
};

Wireframe wireframeOf(const Body&, const LineRules&, FacetSize);

}   // namespace kel
