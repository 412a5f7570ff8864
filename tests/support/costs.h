// What work costs beside other work, by what the process itself uses: others use the machine, too. A limit has so much room
// that only work of another kind breaks it. Narrower ones belong to the benchmarks, and what can be counted is counted
// (kernelJournal.h).
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <ctime>

// Whether the work takes at most so many times as long as the other. Both run in turn, some times for each measurement,
// and the shortest measurements count. A busy machine only ever adds to them, so more are made before the answer is no.
// Sanitizers slow one kind of work more than another, so with them both only run.
template<class Work, class Other>
testing::AssertionResult takesAtMost(double most, const Work& work, const Other& other, int times = 1)
{
#ifdef __SANITIZE_ADDRESS__
  (void)most;
  (void)times;
  other();
  work();
  return testing::AssertionSuccess();
#else
  constexpr int rounds = 3, roundsBeforeNo = 30;
  const auto measure = [times](const auto& some, double& shortest) {
    const std::clock_t start = std::clock();
    for (int i = 0; i < times; ++i)
      some();
    shortest = std::min(shortest, std::max(double(std::clock() - start), 1.0));
  };
  double ofWork = 1e12, ofOther = 1e12;
  for (int i = 0; i < rounds || (i < roundsBeforeNo && ofWork > most * ofOther); ++i)
  {
    measure(other, ofOther);
    measure(work, ofWork);
  }
  return (ofWork <= most * ofOther ? testing::AssertionSuccess() : testing::AssertionFailure())
         << ofWork / ofOther << " times as long, at most " << most << " are allowed";
#endif
}

// Whether the work on so many times as much takes about as many times as long, and nowhere near the square of it.
template<class Work, class Other>
testing::AssertionResult growsInLine(double size, const Work& many, const Other& few, int times = 1)
{
  return takesAtMost(size * std::sqrt(size), many, few, times);
}
