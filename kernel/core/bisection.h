// Bisection: finds where a condition changes between two numbers.
#pragma once

#include <utility>

namespace kel {

// Returns two numbers between which the condition changes: it holds for the first and not for the second. The same must be true of
// `yes` and `no`, of which either may be the larger. After 50 steps the results are practically adjacent; for drawing, fewer steps
// are enough.
template<class Test>
std::pair<double, double> bisected(double yes, double no, const Test& holds, int steps = 50)
{
  for (int step = 0; step < steps; ++step)
  {
    const double middle = (yes + no) / 2;
    (holds(middle) ? yes : no) = middle;
  }
  return {yes, no};
}

}   // namespace kel
