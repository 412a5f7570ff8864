#include "alarm.h"

#include "budget.h"

#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>

#include <link.h>
#include <sys/syscall.h>
#include <ucontext.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <cstring>
#include <ctime>
#include <exception>
#include <iterator>

namespace kel {

namespace {

// Where the libraries lie that work out sines, splines and equations, curves and surfaces, where shapes meet, and offsets.
constexpr const char* kLibraries[] = {"libm.so",          "libTKMath.so", "libTKG2d.so",   "libTKG3d.so",
                                      "libTKGeomAlgo.so", "libTKBO.so",   "libTKOffset.so"};

struct Range
{
  uintptr_t first = 0, last = 0;
};
using Ranges = std::array<Range, std::size(kLibraries)>;

Ranges findCalculation()
{
  Ranges ranges;
  dl_iterate_phdr(
    [](dl_phdr_info* library, size_t, void* found) {
      for (size_t k = 0; k < std::size(kLibraries); k++)
        if (std::strstr(library->dlpi_name, kLibraries[k]))
          for (int i = 0; i < library->dlpi_phnum; i++)
            if (const auto& part = library->dlpi_phdr[i]; part.p_type == PT_LOAD && part.p_flags & PF_X)
              (*static_cast<Ranges*>(found))[k] = {library->dlpi_addr + part.p_vaddr,
                                                   library->dlpi_addr + part.p_vaddr + part.p_memsz};
      return 0;
    },
    &ranges);
  return ranges;
}

const Ranges& calculation()
{
  static const Ranges ranges = findCalculation();
  return ranges;
}

uintptr_t placeOf(const void* context)
{
  const auto& state = static_cast<const ucontext_t*>(context)->uc_mcontext;
#if defined(__x86_64__)
  return uintptr_t(state.gregs[REG_RIP]);
#elif defined(__aarch64__)
  return uintptr_t(state.pc);
#else
  (void)state;
  return 0;
#endif
}

// The engine catches its own failures, and would go on with the next pair of faces, to be woken up again there.
class Late : public Standard_Failure
{
  class Ended : public std::exception
  {
    const char* what() const noexcept override { return "the engine would not end"; }
  };

  void Throw() const override { throw Ended(); }
};

class Timer
{
public:
  void start(int signal, double seconds)
  {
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
    m_isOn = true;
    // Again and again, until it comes at a good moment.
    constexpr long kMillisecond = 1000000;
    const itimerspec times = {{0, kMillisecond}, {time_t(seconds), long(1e9 * (seconds - double(time_t(seconds))))}};
    timer_settime(m_timer, 0, &times, nullptr);
  }

  void stop()
  {
    if (!m_isOn)
      return;
    m_isOn = false;
    timer_delete(m_timer);
    pthread_sigmask(SIG_SETMASK, &m_hostMask, nullptr);
  }

  void ring(uintptr_t place)
  {
    const bool isCalculating = std::any_of(calculation().begin(), calculation().end(), [=](const Range& range) {
      return place >= range.first && place < range.last;
    });
    if (!m_isOn || !isCalculating || !Standard_ErrorHandler::IsInTryBlock())
      return;
    Budget::ofOperation().count(Budget::kSteps);
    m_late->Jump();
  }

private:
  timer_t m_timer{};
  sigset_t m_hostMask{};
  volatile bool m_isOn = false;
  Handle(Standard_Failure) m_late;   // made while there is peace
};

thread_local Timer t_timer;

void ring(int, siginfo_t*, void* context)
{
  t_timer.ring(placeOf(context));
}

// A signal that nobody in the process uses; 0 when there is none. The host may take one for itself at any time.
int ownSignal()
{
  for (int signal = SIGRTMAX - 1; signal > SIGRTMIN; signal--)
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
    own.sa_flags = SA_SIGINFO | SA_RESTART | SA_NODEFER;   // after a jump it has to come through again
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
  calculation();   // finds it before a signal asks
  if (const int signal = ownSignal())
    t_timer.start(signal, time.count());
}

void Alarm::stop()
{
  t_timer.stop();
}

}   // namespace kel
