// Ends calls of the engine that never end by themselves, and never ask whether they may go on. Those that do ask get a
// `Patience` (budget.h).
//
//   const Alarm alarm(faces);   // that it handles
//   engine.Build();
//
// A thread has one at a time, around the one call alone.
//
// It gives them several times as long as any call takes that comes to a result. So whether it rings does not depend on the
// machine, and when it does the operation's budget is used up as well.
//
// When the time is up the call is left as after a fault: by a jump, and as an exception from there on (guarded.h), of a kind
// that the engine does not catch. The jump is taken only out of plain calculation, where the engine holds neither memory nor
// locks. What it passes over is lost, so this is for calls that would otherwise hold up the host, not for those that take
// their time. Offsets and removals, which write into the shapes they are given, are handed copies.
//
// Does nothing where the host uses every signal there is, or the processor is of an unknown kind.
#pragma once

#include <chrono>
#include <cstddef>

namespace kel {

class Alarm
{
public:
  explicit Alarm(size_t faces = 0);
  explicit Alarm(std::chrono::duration<double> time);   // of the processor, for this thread
  ~Alarm() { stop(); }
  Alarm(const Alarm&) = delete;
  Alarm& operator=(const Alarm&) = delete;

  // The one that is running in this thread. A jump skips destructors, so whoever catches it does this.
  static void stop();
};

}   // namespace kel
