// Surfaces and solids through sections.
#pragma once

#include "matchSections.h"
#include "neighbour.h"
#include "outcome.h"

#include <vector>

namespace kel {

// How the surface leaves a section, or arrives at it.
struct TakeOff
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

struct LoftRow
{
  TopoDS_Shape section;   // a wire; the first and the last may be a point
  TakeOff takeOff;
};

struct LoftShape
{
  bool solid = false;
  bool ruled = false;    // straight from section to section
  bool closed = false;   // back to the first section
  bool smoothSeam = false;
  Matching matching;
};

// Along a path the surface follows it from section to section. With guides, each of which passes all sections, it
// passes them too. Take-offs do not count then.
Outcome loft(const std::vector<LoftRow>& rows, const LoftShape& shape, const TopoDS_Shape& path = {},
             const std::vector<TopoDS_Wire>& guides = {});

}   // namespace kel
