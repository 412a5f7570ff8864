// How long an operation may look for its result. On some bodies the engine goes on for hours, and where a body has many
// features the ways to edit it multiply.
//
// There is one budget for an operation with all that it calls: `guarded` opens it, ways that lead nowhere are charged to it,
// and `tryWays` begins no further one when it is spent. Calls of the engine that may not end are given a `Patience`. Both are
// measured in the processor's time for this thread, so that a busy machine makes no difference.
#pragma once

#include <Message_ProgressIndicator.hxx>

#include <cstddef>

namespace kel {

double processorTime();   // of this thread, in seconds

class Budget
{
public:
  static constexpr double kSeconds = 1.5;           // the slowest successes on everyday parts have lost 1.2 before
  static constexpr double kSecondsPerFace = 0.02;   // more for large bodies

  // Of the operation that runs in this thread.
  static Budget& ofOperation();

  void open();
  void allowFor(size_t faces);   // the largest body that the operation meets counts
  // `running`: what a way has taken that is not at its end, and would lose.
  bool isSpent(double running = 0) const { return m_lost + running > m_seconds; }

  // A way has failed that began when so much had been lost. What was lost within it is part of its own time.
  void charge(double seconds, double lostBefore) { m_lost = lostBefore + seconds; }
  double lost() const { return m_lost; }

  double start() const { return m_start; }   // of the operation

private:
  double m_start = 0, m_seconds = 0, m_lost = 0;
};

// Stops the engine after a time that no successful edit needs, counted from the start of the operation.
//
//   const Handle(Patience) patience = Patience::of(seconds);
//   engine.MakeOffsetShape(patience->Start());
class Patience : public Message_ProgressIndicator
{
public:
  static Handle(Patience) of(double seconds);

  Standard_Boolean UserBreak() override { return processorTime() > m_end; }

private:
  explicit Patience(double end) : m_end(end) {}
  void Show(const Message_ProgressScope&, const Standard_Boolean) override {}

  double m_end;
};

}   // namespace kel
