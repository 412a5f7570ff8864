// How much work an operation may put into its result. On some bodies the engine goes on for hours, and where a body has many
// features the ways to edit it multiply.
//
// Work is counted in steps and never in seconds: what is tried, and what comes of it, is the same on every machine, however slow
// or busy. A step is an entity that the modelling looks at (`entitiesOf`), or a question of the engine whether it may go on
// (`Patience`). A hundred thousand take about a second on a quick machine, and up to three.
//
// There is one budget for an operation with all that it calls. `guarded` opens it, and everything counts from then on: also
// what comes out well, since a way that consists of it may fail at its end. When it is spent, `tryWays` begins no further way.
// Calls of the engine that ask have their own limit as long as all goes well; once a way has failed they get no more than what
// is left. Those that never ask and never end are left to an `Alarm`.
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
  // A refusal takes about four seconds. A way that has begun is not stopped, so solids of many smooth patches may take longer.
  static constexpr double kSteps = 200000;
  // Of large bodies, on top, for calls of the engine and booleans. Calls that come to a result need a third of it at most.
  static constexpr double kStepsPerFace = 3000;

  // Of the operation that runs in this thread.
  static Budget& ofOperation();

  void open();
  int operation() const { return m_operation; }   // which one of this thread it is

  // For a large body, which may have many faces or long ones (countSpansPassed). The one that needs most counts.
  void allowFor(size_t spans, double stepsPerSpan);
  // For work in which many ways are meant to fail.
  void allowMore(double steps) { m_more += steps; }
  void noteFailure() { m_hasFailed = true; }   // of a way
  void noteLeftOut() { m_hasLeftOut = true; }
  // Told once: a later failure may have no budget of its own.
  bool takeLeftOut() { return std::exchange(m_hasLeftOut, false); }

  void count(double steps) { m_spent += steps; }
  double spent() const { return m_spent; }
  double left() const { return kSteps + m_forSize + m_more - m_spent; }   // less than nothing when it is spent
  bool isSpent() const { return left() < 0; }
  // What a call of the engine gets that needs so many steps at most; INFINITY where that is not known.
  double forCall(double steps) const;

private:
  int m_operation = 0;
  double m_spent = 0, m_forSize = 0, m_more = 0;
  bool m_hasFailed = false, m_hasLeftOut = false;
};

// What a way answers that is left out. The refusal then says so.
Outcome noTimeLeft();

// Counts how often a call of the engine asks whether it may go on, and stops it.
//
//   const Handle(Patience) patience = new Patience(faces);   // that it handles
//   engine.MakeOffsetShape(patience->Start());
class Patience : public Message_ProgressIndicator
{
public:
  explicit Patience(size_t faces) : Patience(kStepsPerCall + Budget::kStepsPerFace * double(faces)) {}
  explicit Patience(double steps) : m_left(Budget::ofOperation().forCall(steps)) {}

  Standard_Boolean UserBreak() override
  {
    Budget::ofOperation().count(1);
    return --m_left < 0;
  }

private:
  static constexpr double kStepsPerCall = 50000;

  void Show(const Message_ProgressScope&, const Standard_Boolean) override {}

  double m_left;
};

}   // namespace kel
