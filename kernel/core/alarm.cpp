#include "alarm.h"

#include "budget.h"
#include "engineFaults.h"

#include <BRepOffset.hxx>
#include <ElCLib.hxx>
#include <Geom2dAdaptor.hxx>
#include <GeomAdaptor.hxx>
#include <GeomInt.hxx>
#include <IntTools_Tools.hxx>
#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>

#include <link.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <csignal>
#include <ctime>
#include <exception>
#include <vector>

namespace kel {

namespace {

struct Range
{
  uintptr_t first = 0, last = 0;

  bool holds(uintptr_t place) const { return place >= first && place < last; }
};

// Returns the address ranges of the code of some libraries, each of which is identified by one of its functions: those for sines,
// for splines and equations, for curves and surfaces, for intersections, and for offsets. Names would not do, because the host may
// have loaded other libraries with the same names.
template<class... Functions>
std::vector<Range> librariesOf(Functions*... functions)
{
  struct Search
  {
    std::array<uintptr_t, sizeof...(Functions)> places;
    std::vector<Range> found;
  } search{{reinterpret_cast<uintptr_t>(functions)...}, {}};
  dl_iterate_phdr(
    [](dl_phdr_info* library, size_t, void* data) {
      auto& [places, found] = *static_cast<Search*>(data);
      for (int i = 0; i < library->dlpi_phnum; ++i)
        if (const auto& part = library->dlpi_phdr[i]; part.p_type == PT_LOAD && part.p_flags & PF_X)
        {
          const uintptr_t start = library->dlpi_addr + part.p_vaddr;
          const Range range{start, start + part.p_memsz};
          if (std::any_of(places.begin(), places.end(), [&](uintptr_t place) { return range.holds(place); }))
            found.push_back(range);
        }
      return 0;
    },
    &search);
  return search.found;
}

const std::vector<Range>& calculation()
{
  static const auto& ranges = *new std::vector<Range>(librariesOf(
    static_cast<double (*)(double)>(std::sin), ElCLib::AdjustPeriodic, Geom2dAdaptor::MakeCurve, GeomAdaptor::MakeCurve,
    GeomInt::AdjustPeriodic, IntTools_Tools::HasInternalEdge, BRepOffset::CollapseSingularities));
  return ranges;
}

// Leaves the engine by a jump like one of its own failures, but then becomes an exception of another type. The engine would catch
// its own type and continue with the next pair of faces, only to be interrupted again.
class Late : public Standard_Failure
{
  class Ended : public std::exception
  {
    const char* what() const noexcept override { return "the engine would not end"; }
  };

  void Throw() const override { throw Ended(); }
};

// True while the timer of this thread runs. Check this before using `t_timer`, because its first use in a thread allocates memory.
thread_local volatile bool t_isOn = false;

class Timer
{
public:
  void start(int signal, double seconds)
  {
    if (t_isOn)
      stop();
    sigevent event{};
    event.sigev_notify = SIGEV_THREAD_ID;
    event.sigev_signo = signal;
    event._sigev_un._tid = pid_t(syscall(SYS_gettid));
    if (timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &m_timer) != 0)
      return;
    if (m_late.IsNull())
      m_late = new Late;
    sigset_t own;
    sigemptyset(&own);
    sigaddset(&own, signal);
    pthread_sigmask(SIG_UNBLOCK, &own, &m_hostMask);
    t_isOn = true;
    // The timer repeats every millisecond, until a signal arrives while the engine only calculates.
    constexpr long kMillisecond = 1000000;
    const itimerspec times = {{0, kMillisecond}, {time_t(seconds), long(1e9 * (seconds - double(time_t(seconds))))}};
    timer_settime(m_timer, 0, &times, nullptr);
  }

  void stop()
  {
    t_isOn = false;
    timer_delete(m_timer);
    pthread_sigmask(SIG_SETMASK, &m_hostMask, nullptr);
  }

  void ring(uintptr_t place)
  {
    const bool isCalculating =
      std::any_of(calculation().begin(), calculation().end(), [=](const Range& range) { return range.holds(place); });
    if (!t_isOn || !isCalculating || !Standard_ErrorHandler::IsInTryBlock())
      return;
    Budget::ofOperation().spend(Budget::kSteps);
    m_late->Jump();
  }

private:
  timer_t m_timer{};
  sigset_t m_hostMask{};
  Handle(Standard_Failure) m_late;   // made in advance, because a signal handler must not allocate
};

thread_local Timer t_timer;

void ring(int, siginfo_t*, void* context)
{
  t_timer.ring(interruptedPlace(context));
}

// Returns a signal that nobody else in the process uses, with our handler set for it. 0 if there is none. It is looked up each
// time, because the host may take a signal for itself at any moment.
int ownSignal()
{
  for (int signal = SIGRTMAX - 1; signal > SIGRTMIN; --signal)
  {
    struct sigaction old
    {
    }, own{};
    if (sigaction(signal, nullptr, &old) != 0)
      continue;
    if (old.sa_sigaction == ring)
      return signal;
    if (old.sa_flags & SA_SIGINFO || old.sa_handler != SIG_DFL)
      continue;
    own.sa_sigaction = ring;
    own.sa_flags = SA_SIGINFO | SA_RESTART | SA_NODEFER;   // a jump would leave the signal blocked
    return sigaction(signal, &own, nullptr) == 0 ? signal : 0;
  }
  return 0;
}

std::chrono::duration<double> longestFor(size_t faces)
{
#if defined(__SANITIZE_ADDRESS__) || !defined(__OPTIMIZE__)
  constexpr double kPace = 8;
#else
  constexpr double kPace = 1;
#endif
  constexpr double kSeconds = 4, kSecondsPerFace = 0.1;
  return std::chrono::duration<double>(kPace * (kSeconds + kSecondsPerFace * double(faces)));
}

}   // namespace

Alarm::Alarm(size_t faces) : Alarm(longestFor(faces))
{}

Alarm::Alarm(std::chrono::duration<double> time)
{
  calculation();   // finds the libraries before a signal needs them
  if (const int signal = ownSignal())
    t_timer.start(signal, time.count());
}

void Alarm::stop()
{
  if (t_isOn)
    t_timer.stop();
}

}   // namespace kel
