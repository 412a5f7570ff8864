// Ends calls of the engine that might never end by themselves, and that never ask whether they may continue. Calls that do ask get
// a `StepLimit` (budget.h).
//
//   const Alarm alarm(faces);   // number of faces that the call handles
//   engine.Build();
//
// A thread can have one alarm at a time, around that one call alone.
//
// The time limit is several times what any successful call needs, so the speed of the machine does not decide whether the alarm
// goes off. When it does, the budget of the operation is used up as well.
//
// When the time is up, the call is left as after a fault of the engine: by a jump that becomes an exception (guarded.h), of a kind
// that the engine itself does not catch. The jump happens only while the engine calculates, not while it allocates memory or holds
// a lock. It skips destructors, so the call's memory is lost: an alarm is for calls that would otherwise hang the host, not for
// slow ones. Offsets and removals write into the shapes that they are given, so they have to get copies.
//
// Does nothing if the host uses all real-time signals, or if the type of processor is unknown.
#pragma once

#include <chrono>
#include <cstddef>

namespace kel {

class Alarm
{
public:
  explicit Alarm(size_t faces = 0);
  explicit Alarm(std::chrono::duration<double> time);   // CPU time of this thread
  ~Alarm() { stop(); }
  Alarm(const Alarm&) = delete;
  Alarm& operator=(const Alarm&) = delete;

  // Stops the alarm of this thread. Whoever catches the exception has to call this, because the jump has skipped the destructor.
  static void stop();
};

}   // namespace kel
