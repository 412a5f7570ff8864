#include "dome.h"

#include <algorithm>
#include <cmath>

namespace kel {

gp_Pnt domeAt(const Footprint& footprint, const Rise& rise, const gp_XY& place)
{
  const double lean = rise.lean, far = place.SquareModulus();
  const double shrink = 1 + lean * lean * far, wide = (1 + lean * lean) / shrink;
  return footprint.axes.Location().Translated(
    gp_Vec(footprint.axes.XDirection()) * (place.X() * wide * footprint.length) +
    gp_Vec(footprint.axes.YDirection()) * (place.Y() * wide * footprint.width) +
    gp_Vec(footprint.axes.Direction()) * (lean * (1 - far) / shrink * rise.height));
}

gp_XY placeOver(const Rise& rise, const gp_XY& inFootprint)
{
  // By the same formula: with the lean l, r of the dome stands over r (1 + l²) / (1 + l² r²).
  const double square = rise.lean * rise.lean, far = inFootprint.Modulus(), whole = 1 + square;
  const double root = std::sqrt(std::max(whole * whole - 4 * square * far * far, 0.));
  return inFootprint * (2 / (whole + root));
}

}   // namespace kel
