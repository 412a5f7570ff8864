// Bisection: finds where a condition changes between two numbers.
#pragma once

#include <utility>

namespace kel {

// Returns two numbers between which `holds` changes. It has to be true for `yes` and false for `no`, whichever is larger, and the
// same is so for the results. After 50 steps these are practically adjacent; pictures need fewer.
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
