#include "budget.h"

#include "engineFaults.h"

#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <ctime>

namespace kel {

namespace {

// Busy machines have to come to the same results as the quiet one on which all limits were measured, and so have builds for
// finding faults.
#if defined(__SANITIZE_ADDRESS__) || !defined(__OPTIMIZE__)
constexpr double kPace = 16;
#else
constexpr double kPace = 2;
#endif

std::atomic<double> theSlowness = 1;   // how many times as long work takes here as where all limits were measured

double pace()
{
  return kPace * theSlowness;
}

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

void Budget::measurePace()
{
  constexpr double kThere = 0.0029;   // seconds
  constexpr int kRounds = 3;          // the first one also loads libraries
  const EngineFaults faults;
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(2, 2, 2).Shape(), column = BRepPrimAPI_MakeCylinder(1, 4).Shape();
  double least = HUGE_VAL;
  for (int i = 0; i < kRounds; i++)
  {
    const double start = processorTime();
    BRepAlgoAPI_Fuse(box, column);
    least = std::min(least, processorTime() - start);
  }
  theSlowness = std::max(1.0, least / kThere);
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
  return (processorTime() - m_start) / pace();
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
  return pace() * seconds;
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
