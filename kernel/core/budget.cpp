#include "budget.h"

namespace kel {

Budget& Budget::ofOperation()
{
  thread_local Budget budget;
  return budget;
}

void Budget::startOperation()
{
  const int last = m_operation;
  *this = {};
  m_operation = last + 1;
}

void Budget::allowFor(size_t spans, double stepsPerSpan)
{
  constexpr double kLarge = 200;   // spans; smaller bodies need no more than the common budget
  m_forSize = std::max(m_forSize, stepsPerSpan * (double(spans) - kLarge));
}

double Budget::limitForCall(double steps) const
{
  constexpr double kLeast = 3000;   // enough for the small calls that a way may still make once it has begun
  return m_hasFailed ? std::min(steps, std::max(kLeast, left())) : steps;
}

Outcome outOfTimeFailure()
{
  Budget::ofOperation().noteWayLeftOut();
  return internalFailure("there is no time left");
}

}   // namespace kel
