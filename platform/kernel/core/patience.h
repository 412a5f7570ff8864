// How long the engine may look for a solution. On some surfaces it goes on for hours without finding one; it is asked to stop
// after a time that no successful edit needs.
//
//   const Handle(Patience) patience = Patience::forFaces(count);
//   engine.MakeOffsetShape(patience->Start());
#pragma once

#include <Message_ProgressIndicator.hxx>

#include <ctime>

namespace kel {

class Patience : public Message_ProgressIndicator
{
public:
  // Of the processor's time for this thread, so that a busy machine makes no difference.
  static Handle(Patience) forFaces(size_t count) { return new Patience(5 + 0.1 * double(count)); }

  Standard_Boolean UserBreak() override { return now() > m_end; }

private:
  explicit Patience(double seconds) : m_end(now() + seconds) {}
  void Show(const Message_ProgressScope&, const Standard_Boolean) override {}

  static double now()
  {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + 1e-9 * double(time.tv_nsec);
  }

  double m_end;
};

}   // namespace kel
