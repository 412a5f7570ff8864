#include "engineFaults.h"

#include <OSD_SIGBUS.hxx>
#include <OSD_SIGILL.hxx>
#include <OSD_SIGSEGV.hxx>
#include <Standard_ErrorHandler.hxx>
#include <Standard_NumericError.hxx>

#include <algorithm>
#include <csignal>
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
};

Faults& theFaults()
{
  static Faults& state = *new Faults;
  return state;
}

void take(int signal, siginfo_t* info, void*)
{
  const Fault& fault = *std::find_if(std::begin(theFaults().all), std::end(theFaults().all),
                                     [=](const Fault& one) { return one.signal == signal; });
  if (Standard_ErrorHandler::IsInTryBlock())
    fault.thrown->Jump();
  // It happens again, now to the host alone.
  sigaction(signal, &fault.host, nullptr);
  const bool isSent = info->si_code <= 0;
  if (isSent)
    raise(signal);
}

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
  feholdexcept(&m_hostNumbers);
  const std::lock_guard lock(theFaults().mutex);
  if (kTakesSignals && theFaults().users++ == 0)
    takeAll();
}

EngineFaults::~EngineFaults()
{
  {
    const std::lock_guard lock(theFaults().mutex);
    if (kTakesSignals && --theFaults().users == 0)
      giveBackAll();
  }
  fesetenv(&m_hostNumbers);
}

}   // namespace kel
