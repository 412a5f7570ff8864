#include "engineFaults.h"

#include <OSD_SIGBUS.hxx>
#include <OSD_SIGILL.hxx>
#include <OSD_SIGSEGV.hxx>
#include <Standard_ErrorHandler.hxx>
#include <Standard_NumericError.hxx>

#include <algorithm>
#include <iterator>
#include <mutex>

namespace kel {

namespace {

#ifdef __SANITIZE_ADDRESS__
constexpr bool kTakesSignals = false;   // the sanitizer reports them
#else
constexpr bool kTakesSignals = true;
#endif

struct Fault
{
  int signal;
  Handle(Standard_Failure) thrown;   // made while there is peace
  struct sigaction host = {};        // what it does about it
};

struct Faults
{
  std::mutex mutex;
  int users = 0;   // in all threads
  Fault all[4] = {{SIGSEGV, new OSD_SIGSEGV},
                  {SIGBUS, new OSD_SIGBUS},
                  {SIGFPE, new Standard_NumericError},
                  {SIGILL, new OSD_SIGILL}};
  sigset_t signals;

  Faults()
  {
    sigemptyset(&signals);
    for (Fault& fault : all)
    {
      sigaddset(&signals, fault.signal);
      sigaction(fault.signal, nullptr, &fault.host);
    }
  }
};

Faults& theFaults()
{
  static Faults& state = *new Faults;   // threads may still work while the process ends
  return state;
}

// Read by the handler in any thread, where nothing may be allocated for it.
[[gnu::tls_model("initial-exec")]] thread_local bool t_isEngineAtWork = false;

// As the system would have done.
void passOn(Fault& fault, siginfo_t* info, void* context)
{
  const struct sigaction host = fault.host;
  const bool isSent = info->si_code <= 0;
  if (host.sa_handler == SIG_IGN && isSent)
    return;
  if (host.sa_handler == SIG_DFL || host.sa_handler == SIG_IGN)
  {
    std::signal(fault.signal, SIG_DFL);   // a fault happens again
    if (isSent)
      raise(fault.signal);
    return;
  }
  if (host.sa_flags & int(SA_RESETHAND))
    fault.host.sa_handler = SIG_DFL;
  sigset_t mask = host.sa_mask;
  if (!(host.sa_flags & SA_NODEFER))
    sigaddset(&mask, fault.signal);
  pthread_sigmask(SIG_BLOCK, &mask, nullptr);   // until this handler is left
  if (host.sa_flags & SA_SIGINFO)
    host.sa_sigaction(fault.signal, info, context);
  else
    host.sa_handler(fault.signal);
}

void take(int signal, siginfo_t* info, void* context)
{
  Fault& fault = *std::find_if(std::begin(theFaults().all), std::end(theFaults().all),
                               [=](const Fault& one) { return one.signal == signal; });
  const bool isFromOutside = info->si_code == SI_USER;
  if (t_isEngineAtWork && !isFromOutside && Standard_ErrorHandler::IsInTryBlock())
    fault.thrown->Jump();
  passOn(fault, info, context);
}

// Also where others are at work already: the host may have set its own since.
void takeAll()
{
  struct sigaction own = {};
  own.sa_sigaction = take;
  own.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER;   // after a jump it has to come through again
  for (Fault& fault : theFaults().all)
  {
    struct sigaction last;
    sigaction(fault.signal, &own, &last);
    if (last.sa_sigaction != take)   // a thread of the host may have found it, and put it back later
      fault.host = last;
  }
}

void giveBackAll()
{
  for (const Fault& fault : theFaults().all)
  {
    struct sigaction last;
    sigaction(fault.signal, &fault.host, &last);
    if (last.sa_sigaction != take)   // another thread of the host has set a new one meanwhile
      sigaction(fault.signal, &last, nullptr);
  }
}

}   // namespace

EngineFaults::EngineFaults()
{
  if (!kTakesSignals)
    return;
  {
    const std::lock_guard lock(theFaults().mutex);
    theFaults().users++;
    takeAll();
  }
  pthread_sigmask(SIG_UNBLOCK, &theFaults().signals, &m_hostMask);
  m_wasAtWork = t_isEngineAtWork;
  t_isEngineAtWork = true;
}

EngineFaults::~EngineFaults()
{
  if (!kTakesSignals)
    return;
  t_isEngineAtWork = m_wasAtWork;
  const auto& all = theFaults().all;
  if (std::any_of(std::begin(all), std::end(all),
                  [&](const Fault& fault) { return sigismember(&m_hostMask, fault.signal); }))
    pthread_sigmask(SIG_SETMASK, &m_hostMask, nullptr);
  const std::lock_guard lock(theFaults().mutex);
  if (--theFaults().users == 0)
    giveBackAll();
}

}   // namespace kel
