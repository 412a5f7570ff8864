// How long work takes. Of several rounds the shortest counts: whatever else the machine does only adds.
#pragma once

#include <algorithm>
#include <chrono>
#include <ctime>

// By what the process itself uses: others may keep the machine busy.
template<class Work>
double milliseconds(Work&& work)
{
  const std::clock_t start = std::clock();
  work();
  return 1000. * double(std::clock() - start) / CLOCKS_PER_SEC;
}

// By the clock on the wall, for work that several threads share.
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
