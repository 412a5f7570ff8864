// A body as a mesh of triangles whose faces join without gaps: the points on an edge belong to all its faces.
#pragma once

#include "mesh/meshing.h"
#include "topology.h"

#include <Adaptor3d_Curve.hxx>

namespace kel {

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

}   // namespace kel
