// Where an answer changes between two numbers, found by halving the way between them.
#pragma once

#include <utility>

namespace kel {

// `holds` is true for `yes` and false for `no`, in either order. The same is so for the two numbers that come back, which are next
// to each other after fifty steps; pictures need fewer.
template<class Test>
std::pair<double, double> halved(double yes, double no, const Test& holds, int steps = 50)
{
  for (int step = 0; step < steps; step++)
  {
    const double middle = (yes + no) / 2;
    (holds(middle) ? yes : no) = middle;
  }
  return {yes, no};
}

}   // namespace kel
