// Limits that benchmarks must keep. Nearly every limit is a ratio of two costs of the same run, so it holds on any machine, also on
// a busy one. tools/bench runs all benchmarks and lists the limits that were broken.
#pragma once

#include <cstdio>

inline int brokenLimits = 0;   // the exit status of each benchmark

// Prints a ratio and its limit. NaN, which stands for a failure, breaks every limit.
inline void expectAtMost(double most, const char* what, double ratio)
{
  const bool holds = ratio <= most;
  std::printf("%s %s: %.3g (at most %g)\n", holds ? "     " : "BROKE", what, ratio, most);
  std::fflush(stdout);
  brokenLimits += !holds;
}
