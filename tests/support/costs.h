// Compares the processor time of two pieces of work in the same process, so that other programs on the machine do not matter.
// Limits must be wide enough that only a different order of growth breaks them. Narrower limits belong to the benchmarks; calls of
// the kernel are counted instead (kernelJournal.h).
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <ctime>

// True if the work takes at most `most` times as long as the other work. Both run in turn, `times` times per measurement, and the
// shortest measurement of each counts. A busy machine can only lengthen a measurement, so a failure is reported only after many
// more rounds. Sanitizers slow down some code more than other code, so under them both pieces run without being measured.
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

// True if work on `size` times as much input takes about `size` times as long, and not the square of that.
template<class Work, class Other>
testing::AssertionResult growsLinearly(double size, const Work& many, const Other& few, int times = 1)
{
  return takesAtMost(size * std::sqrt(size), many, few, times);
}
