// Which numbers are valid as lengths, and as distances, which may also be negative.
#pragma once
#include "../tolerances.h"

#include <cmath>

namespace kel {

inline bool isLength(double value)
{
  return std::isfinite(value) && value > kShortestLength;
}
inline bool isDistance(double value)
{
  return isLength(std::abs(value));
}

}   // namespace kel
