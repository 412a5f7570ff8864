// angles.h
#pragma once

#include <cmath>

constexpr double fullTurn = 2 * 3.14159265358979323846;

// The same angle from 0 to below a full turn. What is nearly nothing is nothing.
inline double normalizeAngle(double angle)
{
  constexpr double nothing = 1e-15;
  double turned = std::fmod(angle, fullTurn);
  if (turned < 0)
    turned += fullTurn;
  return turned < nothing || turned >= fullTurn ? 0.0 : turned;
}
