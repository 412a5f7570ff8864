// How a loft leaves its sections, or arrives at them.
//
// Each side of the loft is asked for a way across its section. At a corner two sides meet whose own ways differ, and
// there both take the one that lies in the surface of either: sides lean as asked all the way, and stay closed.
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
    across,   // at right angles to the section's plane
    angle,    // at an angle to it: 0 runs outward within the plane, a quarter turn leaves it straight
    smooth    // as the neighbouring faces end there
  };

  Kind kind = free;
  double radians = 0;
  double strength = 1;   // how long the direction is kept; 1 is natural
  bool withCurvature = false;
  std::vector<Neighbour> neighbours;
};

// A section between the others.
struct SectionRow
{
  const Tangency* tangency;
  TopoDS_Wire wire;   // null at a point
  gp_Pnt middle;
  gp_Vec ahead;   // from the section before to the one after
};

// What the take-off asks of each ribbon where it passes the row. `sign` is -1 at the last section, which the surface
// reaches instead of leaving it.
std::vector<std::vector<RowContact>> contactsAt(const std::vector<Ribbon>& ribbons, size_t index, const SectionRow& row,
                                                double sign);

// The first ends where the second begins.
using Joint = std::pair<size_t, size_t>;

// How far each neighbour goes on beyond its edge, which the ribbon of the same number follows in its first row.
std::vector<RowContact> waysBeyond(const std::vector<Ribbon>& ribbons, const std::vector<Neighbour>& neighbours,
                                   const std::vector<Joint>& joints, double distance);

}   // namespace kel
