// How long an operation may look for its result. On some bodies the engine goes on for hours, and where a body has many
// features the ways to edit it multiply.
//
// There is one budget for an operation with all that it calls. `guarded` opens it, and everything counts from then on: also
// steps that come out well, since a way that consists of them may fail at its end. When it is spent, `tryWays` begins no
// further way. Calls of the engine that may not end (`Alarm`, `Patience`) have their time as long as all goes well; once a
// way has failed they get no more than what is left.
//
// All is measured in the processor's time for this thread, so that a busy machine makes little difference. Limits say what is
// enough on a quiet one, and are twice as long in truth (`atThisPace`).
#pragma once

#include "outcome.h"

#include <Message_ProgressIndicator.hxx>

#include <algorithm>
#include <cstddef>

namespace kel {

double processorTime();   // of this thread, in seconds

class Budget
{
public:
  // A refusal takes about four seconds: what is done after the last call of the engine comes on top. A way that has begun is not
  // stopped, so solids of many smooth patches may take longer. One in ten thousand edits and booleans of everyday parts takes
  // longer than one second and succeeds (kernel_edits, kernel_piles).
  static constexpr double kSeconds = 1.7;
  static constexpr double kSecondsPerFace = 0.02;   // of large bodies, on top, for calls of the engine and booleans

  // Of the operation that runs in this thread.
  static Budget& ofOperation();

  void open();
  // For a large body, which may have many faces or long ones (countSpansPassed). The one that needs most counts.
  void allowFor(size_t spans, double secondsPerSpan);
  // For work in which many ways are meant to fail.
  void allowMore(double seconds) { m_more += seconds; }
  void noteFailure() { m_hasFailed = true; }   // of a way
  void noteLeftOut() { m_hasLeftOut = true; }
  bool hasLeftOut() const { return m_hasLeftOut; }

  double spent() const;
  double left() const;   // in seconds; less than nothing when it is spent
  bool isSpent() const { return left() < 0; }
  // What a call of the engine gets that needs so many seconds at most; INFINITY where that is not known.
  double forCall(double seconds) const;

  double start() const { return m_start; }   // of the operation, by `processorTime`

  // What a limit is in truth, in the processor's time.
  static double atThisPace(double seconds);

private:
  double m_start = 0, m_forSize = 0, m_more = 0;
  bool m_hasFailed = false, m_hasLeftOut = false;
};

// What a way answers that is left out. The refusal then says so.
Outcome noTimeLeft();

// Stops a call of the engine that asks whether it may go on.
//
//   const Handle(Patience) patience = new Patience(seconds);   // that no successful call needs
//   engine.MakeOffsetShape(patience->Start());
class Patience : public Message_ProgressIndicator
{
public:
  explicit Patience(double seconds)
    : m_end(processorTime() + Budget::atThisPace(Budget::ofOperation().forCall(seconds)))
  {}

  Standard_Boolean UserBreak() override;

private:
  void Show(const Message_ProgressScope&, const Standard_Boolean) override {}

  double m_end, m_nextLook = 0;
};

}   // namespace kel
