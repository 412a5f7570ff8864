// A body as lines: its edges, and lines on curved faces that show their form.
#pragma once

#include "facets.h"

namespace kel {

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
