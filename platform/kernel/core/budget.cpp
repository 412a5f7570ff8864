#include "budget.h"

#include <algorithm>
#include <ctime>

namespace kel {

namespace {

#if defined(__SANITIZE_ADDRESS__) || !defined(__OPTIMIZE__)
constexpr double kPace = 16;
#else
constexpr double kPace = 1;
#endif

}   // namespace

double processorTime()
{
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + 1e-9 * double(time.tv_nsec);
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

bool Budget::isSpent(double running) const
{
  return running > kPace * left();
}

double Budget::left() const
{
  return m_base + m_more + kSecondsPerFace * double(m_faces) - m_lost / kPace;
}

double Budget::atThisPace(double seconds)
{
  return kPace * seconds;
}

Handle(Patience) Patience::of(double seconds)
{
  // However late a call comes, it gets some time: its operation may do many things one after the other.
  constexpr double kLeast = 0.5;
  return new Patience(std::max(Budget::ofOperation().start() + kPace * seconds, processorTime() + kPace * kLeast));
}

Handle(Patience) Patience::fromNow(double seconds)
{
  return new Patience(processorTime() + kPace * seconds);
}

}   // namespace kel
