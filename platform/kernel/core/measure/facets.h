// A body as a mesh of triangles whose faces join without gaps: the points on an edge belong to all its faces.
//
// Meshing would write into the shapes that all copies of a body share, so it works on a copy and everything that comes
// out of it is plain numbers.
#pragma once

#include "topology.h"

#include <Adaptor3d_Curve.hxx>
#include <gp_Pnt2d.hxx>

#include <array>

namespace kel {

struct FacetSize
{
  double chord = 0;   // largest distance from the surface; 0: a small share of the body's size
  double angle = 0;   // between neighbouring facets, in radians; 0: chosen
};

// The triangles of one face. Corners run counter-clockwise as seen from outside a solid.
struct FaceFacets
{
  std::vector<int> points;                     // into Facets::points
  std::vector<gp_Pnt2d> places;                // of each on the surface
  std::vector<std::array<int, 3>> triangles;   // into the lists above
};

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
