// The facets of a body as one connected mesh of triangles and quadrangles, the form in which other modules take them.
#pragma once

#include "facets.h"

namespace kel {

struct FacetMesh
{
  struct Polygon
  {
    std::vector<int> corners;   // three or four
    int face;                   // index of the body's face
  };

  std::vector<gp_Pnt> points;
  std::vector<Polygon> polygons;
};

struct MeshRules
{
  bool quads = true;           // join two triangles that form a good rectangle
  double longestEdge = 0;      // 0: no limit
  double longestToShort = 0;   // largest ratio of the longest to the shortest side of a triangle; 0: no limit
};

FacetMesh meshOf(Facets, const MeshRules&);

}   // namespace kel
