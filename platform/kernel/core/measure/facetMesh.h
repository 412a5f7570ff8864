// One connected mesh of polygons out of a body's facets, as other modellers take it over.
#pragma once

#include "facets.h"

namespace kel {

struct FacetMesh
{
  struct Polygon
  {
    std::vector<int> corners;   // three or four
    int face;                   // of the body, in body order
  };

  std::vector<gp_Pnt> points;
  std::vector<Polygon> polygons;
};

struct MeshRules
{
  bool quads = true;           // two triangles that make a good rectangle become one polygon
  double longestEdge = 0;      // 0: any
  double longestToShort = 0;   // the longest side of a triangle by its shortest; 0: any
};

FacetMesh meshOf(Facets, const MeshRules&);

}   // namespace kel
