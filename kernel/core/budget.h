// The amount of work that an operation may spend on its result. On some bodies the engine would work for hours, and the more
// features a body has, the more ways there are to edit it.
//
// Work is counted in steps, not in seconds: so an operation tries the same ways and has the same result on every machine, however
// slow or busy. A step is an entity that the modelling visits (`entitiesOf`), or a question of the engine whether it may continue
// (`StepLimit`). 100,000 steps take between one and three seconds on a fast machine.
//
// An operation shares one budget with everything that it calls. `guarded` opens it, and from then on all work counts, even if it
// succeeds, because the way to which it belongs may still fail at its end. Once the budget is spent, `tryWays` begins no further
// way. Calls of the engine that ask whether they may continue have a limit of their own; after a way has failed, they get no more
// than what is left of the budget. Calls that never ask are ended by an `Alarm`.
#pragma once

#include "outcome.h"

#include <Message_ProgressIndicator.hxx>

#include <algorithm>
#include <cstddef>
#include <utility>

namespace kel {

class Budget
{
public:
  // With this budget, a refusal takes about four seconds. It may take longer for solids of many smooth patches, because a way that
  // has begun is not stopped.
  static constexpr double kSteps = 200000;
  // Additional steps for each face of a large body, for booleans and calls of the engine. Calls that succeed need a third of it at
  // most.
  static constexpr double kStepsPerFace = 3000;

  // Returns the budget of the operation that runs in this thread.
  static Budget& ofOperation();

  void startOperation();
  int operation() const { return m_operation; }   // number of the operation, counted in this thread

  // Allows more steps for a large body, whose size is the number of spans that its faces have (countSpansPassed). Of several
  // bodies, the one that needs most counts.
  void allowFor(size_t spans, double stepsPerSpan);
  // Allows more steps for work in which many ways are expected to fail.
  void allowMore(double steps) { m_more += steps; }
  void noteFailure() { m_hasFailed = true; }   // a way has failed
  void noteWayLeftOut() { m_wasWayLeftOut = true; }
  // Returns whether a way was left out, and resets that. Otherwise a later failure that opens no budget of its own would also be
  // blamed on the lack of time.
  bool testAndClearWayLeftOut() { return std::exchange(m_wasWayLeftOut, false); }

  void spend(double steps) { m_spent += steps; }
  void end() { spend(std::max(0., left()) + 1); }   // spends all that is left
  double spent() const { return m_spent; }
  double left() const { return kSteps + m_forSize + m_more - m_spent; }   // negative once it is spent
  bool isSpent() const { return left() < 0; }
  // Returns the limit for a call of the engine that needs at most `steps` to succeed. INFINITY if that is unknown.
  double limitForCall(double steps) const;

private:
  int m_operation = 0;
  double m_spent = 0, m_forSize = 0, m_more = 0;
  bool m_hasFailed = false, m_wasWayLeftOut = false;
};

// Returns the failure of a way that is left out because the budget is spent. The message to the user then says so.
Outcome outOfTimeFailure();

// Counts how often a call of the engine asks whether it may continue, and stops it at a limit.
//
//   const Handle(StepLimit) stepLimit = new StepLimit(faces);   // number of faces that the call handles
//   engine.MakeOffsetShape(stepLimit->Start());
class StepLimit : public Message_ProgressIndicator
{
public:
  explicit StepLimit(size_t faces) : StepLimit(kStepsPerCall + Budget::kStepsPerFace * double(faces)) {}
  explicit StepLimit(double steps) : m_left(Budget::ofOperation().limitForCall(steps)) {}

  Standard_Boolean UserBreak() override
  {
    Budget::ofOperation().spend(1);
    return --m_left < 0;
  }

private:
  static constexpr double kStepsPerCall = 50000;

  void Show(const Message_ProgressScope&, const Standard_Boolean) override {}

  double m_left;
};

}   // namespace kel
