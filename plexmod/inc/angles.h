// angles.h
#pragma once

#include <cmath>

constexpr double kFullTurn = 2 * 3.14159265358979323846;

// Returns the equivalent angle from 0 to below a full turn. An angle that differs from 0 only by rounding becomes 0.
inline double normalizeAngle(double angle)
{
  constexpr double kNothing = 1e-15;
  double turned = std::fmod(angle, kFullTurn);
  if (turned < 0)
    turned += kFullTurn;
  return turned < kNothing || turned >= kFullTurn ? 0.0 : turned;
}
