// Bodies as they are drawn: as triangles or as lines.
#pragma once

#include "mesh/meshing.h"
#include "tree/topology.h"

#include <Adaptor3d_Curve.hxx>

namespace kel {

// A mesh whose faces join without gaps: the points on an edge belong to all its faces.
struct Facets
{
  std::vector<gp_Pnt> points;
  std::vector<FaceFacets> faces;         // in body order
  std::vector<std::vector<int>> edges;   // in body order, from start to end

  double chord = 0;   // as it was kept
};

Facets facetsOf(const Body&, FacetSize);

// Points along a curve, end to end, whose connection strays no farther from it.
std::vector<gp_Pnt> polylineOf(const Adaptor3d_Curve&, FacetSize);

// Chord and angle as they will be kept for a body of this size: bounded, so that no request can fill the memory.
FacetSize usable(FacetSize, double bodySize);

struct LineRules
{
  int uCount = 4, vCount = 4;   // lines on each face; those of one direction on a surface of straight lines
  bool flatToo = false;         // on flat faces as well
  bool alongKnots = false;      // spline faces show their own spans instead

  bool operator==(const LineRules& o) const
  {
    return uCount == o.uCount && vCount == o.vCount && flatToo == o.flatToo && alongKnots == o.alongKnots;
  }
};

// Edges, and lines on curved faces that show their form.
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
