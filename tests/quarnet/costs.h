// How the time of work grows with its size.
#pragma once

#include <algorithm>
#include <ctime>

// How many times as long the second takes as the first, by what the process itself uses: others use the machine, too. Both
// run in turn, several times for each measurement, and the shortest ones count.
template<class First, class Second>
double timesAsLong(int runs, const First& first, const Second& second)
{
  const auto measure = [runs](const auto& work, double shortest) {
    const std::clock_t start = std::clock();
    for (int i = 0; i < runs; ++i)
      work();
    return std::min(shortest, double(std::clock() - start));
  };
  double shortestFirst = 1e9, shortestSecond = 1e9;
  for (int i = 0; i < 7; ++i)
  {
    shortestFirst = measure(first, shortestFirst);
    shortestSecond = measure(second, shortestSecond);
  }
  return shortestSecond / std::max(shortestFirst, 1.0);
}
