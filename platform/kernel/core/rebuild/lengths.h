// Which numbers count as lengths.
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
}   // one way or the other

}   // namespace kel
