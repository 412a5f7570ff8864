// How long an operation may look for its result. On some bodies the engine goes on for hours, and where a body has many
// features the ways to edit it multiply.
//
// There is one budget for an operation with all that it calls: `guarded` opens it, ways that lead nowhere are charged to it,
// and `tryWays` begins no further one when it is spent. Calls of the engine that may not end are given a `Patience`. Both are
// measured in the processor's time for this thread, so that a busy machine makes no difference.
#pragma once

#include <Message_ProgressIndicator.hxx>

#include <algorithm>
#include <cstddef>

namespace kel {

double processorTime();   // of this thread, in seconds

class Budget
{
public:
  // Booleans of everyday parts have lost more than two seconds and succeeded, edits and blends hardly one (kernel_edits tells).
  // The way that is running when the time is up comes on top: so a refused edit takes two seconds.
  static constexpr double kSeconds = 3, kSecondsOfEdits = 1.3;
  static constexpr double kSecondsPerFace = 0.02;   // more for large bodies

  // Of the operation that runs in this thread.
  static Budget& ofOperation();

  void open();
  // The largest body that the operation meets counts.
  void allowFor(size_t faces) { m_faces = std::max(m_faces, faces); }
  void beOfEdit() { m_base = kSecondsOfEdits; }
  // For work in which many ways are meant to fail.
  void allowMore(double seconds) { m_more += seconds; }
  // `running`: what a way has taken that is not at its end, and would lose.
  bool isSpent(double running = 0) const;
  double left() const;   // in seconds; less than nothing when it is spent

  // A way has failed that began when so much had been lost. What was lost within it is part of its own time.
  void charge(double seconds, double lostBefore) { m_lost = lostBefore + seconds; }
  double lost() const { return m_lost; }

  double start() const { return m_start; }   // of the operation

  // Longer in builds for finding faults, which work more slowly and have to come to the same results.
  static double atThisPace(double seconds);

private:
  double m_start = 0, m_base = kSeconds, m_more = 0, m_lost = 0;
  size_t m_faces = 0;
};

// Stops the engine after a time that no successful edit needs, counted from the start of the operation.
//
//   const Handle(Patience) patience = Patience::forFaces(count);
//   engine.MakeOffsetShape(patience->Start());
class Patience : public Message_ProgressIndicator
{
public:
  static Handle(Patience) of(double seconds);
  static Handle(Patience) fromNow(double seconds);
  static Handle(Patience) forFaces(size_t count) { return of(2 + 0.1 * double(count)); }

  Standard_Boolean UserBreak() override { return processorTime() > m_end; }

private:
  explicit Patience(double end) : m_end(end) {}
  void Show(const Message_ProgressScope&, const Standard_Boolean) override {}

  double m_end;
};

}   // namespace kel
