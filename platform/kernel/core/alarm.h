// Ends calls of the engine that go on for hours and never ask whether they may. Those that do ask get a `Patience`.
//
//   const Alarm alarm(0.7);
//   engine.Build();
//
// When the time is up the call is left as after a fault: by a jump, and as an exception from there on (guarded.h), of a kind
// that the engine does not catch. The jump is taken only out of plain calculation, where the engine holds neither memory nor
// locks. What it passes over is lost, so this is for calls that would otherwise hold up the host, not for those that take
// their time. Offsets and removals, which write into the shapes they are given, are handed copies.
//
// Does nothing where the host uses every signal there is, or the processor is of an unknown kind.
#pragma once

namespace kel {

class Alarm
{
public:
  // Of the processor, for this thread; no more than the operation has for a call (budget.h).
  explicit Alarm(double seconds);
  ~Alarm() { stop(); }
  Alarm(const Alarm&) = delete;
  Alarm& operator=(const Alarm&) = delete;

  // The one that is running in this thread. A jump skips destructors, so whoever catches it does this.
  static void stop();
};

}   // namespace kel
