// Which numbers count as lengths. Below a millionth the engine's own tolerance decides what comes out.
#pragma once

#include <cmath>

namespace kel {

inline constexpr double kShortestLength = 1e-6;

inline bool isLength(double value)
{
  return std::isfinite(value) && value > kShortestLength;
}
inline bool isDistance(double value)
{
  return isLength(std::abs(value));
}   // one way or the other

}   // namespace kel
