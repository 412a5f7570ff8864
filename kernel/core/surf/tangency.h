// How a loft leaves its sections, or arrives at them.
//
// Each side of the loft has a direction in which it crosses the section. At a corner of the section the directions of
// two sides differ. There both take the direction of the line in which their surfaces intersect. So each side has the
// required angle everywhere, and no gap opens between them.
#pragma once

#include "neighbour.h"
#include "skin.h"

#include <TopoDS_Wire.hxx>

#include <utility>
#include <vector>

namespace kel {

struct Tangency
{
  enum Kind {
    free,
    perpendicular,   // at right angles to the section's plane
    angle,           // at an angle to the plane: 0 leads outward within it, a quarter turn is perpendicular to it
    smooth           // tangent to the neighbouring faces
  };

  Kind kind = free;
  double radians = 0;
  double strength = 1;   // how long the direction is kept; 1 is natural
  bool withCurvature = false;
  std::vector<Neighbour> neighbours;
};

// A section with its position among the others.
struct SectionRow
{
  const Tangency* tangency;
  TopoDS_Wire wire;   // null at a point
  gp_Pnt middle;
  gp_Vec ahead;   // from the section before to the one after
};

// Returns the derivatives that the tangency of a section requires of each ribbon. `sign` is -1 at the last section,
// where the surface arrives instead of leaving.
std::vector<std::vector<RowDerivative>> tangencyDerivatives(const std::vector<Ribbon>& ribbons, size_t index,
                                                            const SectionRow& row, double sign);

// Indices of two ribbons, of which the first ends where the second begins.
using Joint = std::pair<size_t, size_t>;

// Returns for each neighbour the vectors by which it is extended beyond its edge. The first row of ribbon i follows the
// edge of neighbour i.
std::vector<RowDerivative> extensionVectors(const std::vector<Ribbon>& ribbons,
                                            const std::vector<Neighbour>& neighbours, const std::vector<Joint>& joints,
                                            double distance);

}   // namespace kel
