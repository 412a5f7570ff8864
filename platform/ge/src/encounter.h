// encounter.h
//
// Where two smooth parts of curves come together: single places, and stretches that both run along.
#pragma once

#include <vector>

#include "legs.h"

namespace vxge {
// Parameters of the two legs.
struct Place
{
  double t1 = 0.0;
  double t2 = 0.0;
  // How far before and after this place the search found the curves within reach of each other; 0 if a formula found
  // the place.
  double before1 = 0.0, after1 = 0.0;
  double before2 = 0.0, after2 = 0.0;
};
// A shared stretch by its two ends. The second curve may run in the opposite direction.
struct Stretch
{
  Place from;
  Place to;
};

struct Encounters
{
  std::vector<Place> places;
  std::vector<Stretch> stretches;
};

// Two points count as one when they are within the reach.
Encounters encounters(const Part& a, const Part& b, double reach);
}   // namespace vxge
