// Ends calls of the engine that go on for hours and never ask whether they may. Those that do ask get a `Patience`.
//
//   const Alarm alarm(0.7);
//   engine.Build();
//
// When the time is up the call is left as after a fault: by a jump, and as an exception from there on (guarded.h). The jump is
// taken only out of plain calculation, where the engine holds neither memory nor locks. What the call had allocated is lost, so
// this is for calls that would otherwise hold up the host, not for those that take their time. Offsets and removals, which
// write into the shapes they are given, are handed copies.
//
// Does nothing where the host uses every signal there is, or the processor is of an unknown kind.
#pragma once

namespace kel {

class Alarm
{
public:
  // Of the processor, for this thread. What may take its time is only ended where it surely leads nowhere; other calls get no
  // more than what is left to the operation.
  explicit Alarm(double seconds, bool mayTakeItsTime = false);
  ~Alarm() { stop(); }
  Alarm(const Alarm&) = delete;
  Alarm& operator=(const Alarm&) = delete;

  // The one that is running in this thread. A jump skips destructors, so whoever catches it does this.
  static void stop();
};

}   // namespace kel
