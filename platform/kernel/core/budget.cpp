#include "budget.h"

#include <algorithm>
#include <cmath>
#include <ctime>

namespace kel {

namespace {

// Slow and busy machines have to come to the same results as the quiet one on which all limits were measured, and so have
// builds for finding faults.
#if defined(__SANITIZE_ADDRESS__) || !defined(__OPTIMIZE__)
constexpr double kPace = 16;
#else
constexpr double kPace = 2;
#endif

double secondsOf(const timespec& time)
{
  return double(time.tv_sec) + 1e-9 * double(time.tv_nsec);
}

}   // namespace

double processorTime()
{
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return secondsOf(time);
}

Budget& Budget::ofOperation()
{
  thread_local Budget budget;
  return budget;
}

void Budget::open()
{
  *this = {};
  m_start = processorTime();
}

void Budget::allowFor(size_t spans, double secondsPerSpan)
{
  constexpr double kLarge = 200;   // bodies with fewer are edited as quickly as others
  m_forSize = std::max(m_forSize, secondsPerSpan * (double(spans) - kLarge));
}

double Budget::spent() const
{
  return (processorTime() - m_start) / kPace;
}

double Budget::left() const
{
  return kSeconds + m_forSize + m_more - spent();
}

double Budget::forCall(double seconds) const
{
  constexpr double kLeast = 0.02;   // much more than the small steps need of which what is begun may still consist
  return m_hasFailed ? std::min(seconds, std::max(kLeast, left())) : seconds;
}

double Budget::atThisPace(double seconds)
{
  return kPace * seconds;
}

Outcome noTimeLeft()
{
  Budget::ofOperation().noteLeftOut();
  return noWay("there is no time left");
}

// The engine asks a thousand times in a millisecond, and the system is slow to tell a thread's time. It tells at once what the
// clock says, and no thread can work for longer than that has gone on.
Standard_Boolean Patience::UserBreak()
{
  timespec clock;
  clock_gettime(CLOCK_MONOTONIC_COARSE, &clock);
  const double now = secondsOf(clock);
  if (now < m_nextLook)
    return false;
  const double left = m_end - processorTime();
  m_nextLook = now + left;
  return left < 0;
}

}   // namespace kel
