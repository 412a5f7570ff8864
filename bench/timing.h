// Functions that measure how long work takes. Of several rounds the shortest counts, because other programs can only
// add to it.
#pragma once

#include <algorithm>
#include <chrono>
#include <ctime>

// Returns processor time, which does not depend on how busy the machine is.
template<class Work>
double milliseconds(Work&& work)
{
  const std::clock_t start = std::clock();
  work();
  return 1000. * double(std::clock() - start) / CLOCKS_PER_SEC;
}

// Returns elapsed time, for work that several threads share.
template<class Work>
double elapsedMilliseconds(Work&& work)
{
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

template<class Work>
double shortestOf(int rounds, Work&& work)
{
  double shortest = 1e9;
  for (int round = 0; round < rounds; ++round)
    shortest = std::min(shortest, milliseconds(work));
  return shortest;
}
