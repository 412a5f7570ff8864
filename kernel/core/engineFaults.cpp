#include "engineFaults.h"

#include <OSD_SIGBUS.hxx>
#include <OSD_SIGILL.hxx>
#include <OSD_SIGSEGV.hxx>
#include <Standard_ErrorHandler.hxx>
#include <Standard_NumericError.hxx>

#include <ucontext.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdlib>
#include <iterator>
#include <mutex>
#include <utility>

namespace kel {

namespace {

#ifdef __SANITIZE_ADDRESS__
constexpr bool kTakesSignals = false;   // the sanitizer reports them
#else
constexpr bool kTakesSignals = true;
#endif

// The host may set a new handler while ours is in place, and later call or restore the previous one, which is ours. So there is one
// handler of ours for each of the host's, and it passes signals on to exactly that one.
constexpr size_t kHandlers = 8;   // the last one serves all further handlers of the host

struct Fault
{
  int signal;
  Handle(Standard_Failure) thrown;          // made in advance, because a signal handler must not allocate
  struct sigaction hosts[kHandlers] = {};   // the host's handlers, in the order in which they were found
  size_t count = 1;
  std::atomic<size_t> now{0};
};

struct Faults
{
  std::mutex mutex;
  int users = 0;   // number of EngineFaultHandlers in all threads
  Fault all[4] = {{SIGSEGV, new OSD_SIGSEGV},
                  {SIGBUS, new OSD_SIGBUS},
                  {SIGFPE, new Standard_NumericError},
                  {SIGILL, new OSD_SIGILL}};
  sigset_t signals;
  // Marks threads in which the engine is at work. This is not thread_local: the handler reads it in any thread, where such a
  // variable might first have to be allocated, and one that exists from the start takes room that is scarce for libraries that are
  // opened late.
  pthread_key_t atWork;
  const bool hasKey = pthread_key_create(&atWork, nullptr) == 0;   // the process may have no keys left

  Faults()
  {
    sigemptyset(&signals);
    for (Fault& fault : all)
    {
      sigaddset(&signals, fault.signal);
      sigaction(fault.signal, nullptr, &fault.hosts[0]);
    }
  }
};

Faults& theFaults()
{
  static Faults& state = *new Faults;   // threads may still work while the process ends
  return state;
}

// True if the engine is at work in this thread. Without a key this is always true: then only the engine's own list of try blocks
// can tell, and a handler may have to wait for the lock of that list.
bool isEngineAtWork()
{
  return !theFaults().hasKey || pthread_getspecific(theFaults().atWork);
}

void setEngineAtWork(bool isAtWork)
{
  if (theFaults().hasKey)
    pthread_setspecific(theFaults().atWork, isAtWork ? &theFaults() : nullptr);
}

// True if memory was being allocated or released. Then the heap is damaged, and may stay locked if the allocator is left by a jump:
// the next allocation would wait forever.
bool isInAllocator(uintptr_t place)
{
  constexpr std::ptrdiff_t kReach = 20 * 1024;   // bytes around malloc that hold the rest of the allocator
  return std::abs(std::ptrdiff_t(place - reinterpret_cast<uintptr_t>(std::malloc))) < kReach;
}

// Calls the host's handler in the same way as the system would have done.
void passOn(int signal, const struct sigaction& host, siginfo_t* info, void* context)
{
  const bool isSent = info->si_code <= 0;
  if (host.sa_handler == SIG_IGN && isSent)
    return;
  if (host.sa_handler == SIG_DFL || host.sa_handler == SIG_IGN)
  {
    std::signal(signal, SIG_DFL);   // a fault occurs again at once, and ends the process
    if (isSent)
      raise(signal);
    return;
  }
  if (host.sa_flags & int(SA_RESETHAND))
    std::signal(signal, SIG_DFL);
  sigset_t mask = host.sa_mask;
  if (!(host.sa_flags & SA_NODEFER))
    sigaddset(&mask, signal);
  pthread_sigmask(SIG_BLOCK, &mask, nullptr);   // until this handler is left
  if (host.sa_flags & SA_SIGINFO)
    host.sa_sigaction(signal, info, context);
  else
    host.sa_handler(signal);
}

template<size_t number>
void take(int signal, siginfo_t* info, void* context)
{
  const Fault& fault = *std::find_if(std::begin(theFaults().all), std::end(theFaults().all),
                                     [=](const Fault& one) { return one.signal == signal; });
  const bool isFromOutside = info->si_code == SI_USER;
  if (!isFromOutside && isInAllocator(interruptedPlace(context)))
    setEngineAtWork(false);   // for good, because the host's handler may raise the signal again
  if (isEngineAtWork() && !isFromOutside && Standard_ErrorHandler::IsInTryBlock())
    fault.thrown->Jump();
  passOn(signal, fault.hosts[number], info, context);
}

template<size_t... numbers>
constexpr auto handlers(std::index_sequence<numbers...>)
{
  return std::array{take<numbers>...};
}

constexpr auto kOurs = handlers(std::make_index_sequence<kHandlers>());

constexpr int kOurFlags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER;   // a jump would leave the signal blocked

// Returns which of our handlers this is. kHandlers if it is one of the host's.
size_t numberOf(const struct sigaction& handler)
{
  return size_t(std::find(kOurs.begin(), kOurs.end(), handler.sa_sigaction) - kOurs.begin());
}

struct sigaction exchange(int signal, const struct sigaction& fresh)
{
  struct sigaction last;
  sigaction(signal, &fresh, &last);
  return last;
}

struct sigaction standing(int signal)
{
  struct sigaction found;
  sigaction(signal, nullptr, &found);
  return found;
}

// Replaces the current handler by what `wanted` makes of it. `found` is the one that was read before. If the host has set another
// one since, that is replaced in the same way. Returns the handler that was replaced.
template<class F>
struct sigaction replace(int signal, struct sigaction found, F&& wanted)
{
  struct sigaction expected = found;
  for (;;)
  {
    const struct sigaction fresh = wanted(found);
    found = exchange(signal, fresh);
    if (found.sa_sigaction == expected.sa_sigaction)
      return found;
    expected = fresh;
  }
}

// Sets our handlers for all signals. This is also needed while other threads are at work, because the host may have set its own
// since.
void takeAll()
{
  for (Fault& fault : theFaults().all)
  {
    // Reading the current handler first takes time. It is only needed for hosts that change their handlers, because they may keep
    // one of ours.
    const struct sigaction likely = fault.count == 1 ? fault.hosts[0] : standing(fault.signal);
    const struct sigaction last = replace(fault.signal, likely, [&](const struct sigaction& found) {
      size_t number = numberOf(found);
      if (number == kHandlers)
      {
        const auto isFound = [&](const struct sigaction& host) { return host.sa_sigaction == found.sa_sigaction; };
        const auto end = fault.hosts + fault.count;
        number = std::min(size_t(std::find_if(fault.hosts, end, isFound) - fault.hosts), kHandlers - 1);
        fault.count = std::max(fault.count, number + 1);
        fault.hosts[number] = found;
      }
      fault.now = number;
      struct sigaction own = {};
      own.sa_flags = kOurFlags;
      own.sa_sigaction = kOurs[number];
      return own;
    });
    if (numberOf(last) == kHandlers)
      fault.hosts[fault.now] = last;   // the host may have set it again with other flags
  }
}

void giveBackAll()
{
  for (const Fault& fault : theFaults().all)
  {
    struct sigaction own = {};
    own.sa_sigaction = kOurs[fault.now];
    replace(fault.signal, own, [&](const struct sigaction& found) {
      const size_t number = numberOf(found);
      return number < kHandlers ? fault.hosts[number] : found;   // the host has set it meanwhile
    });
  }
}

}   // namespace

EngineFaultHandlers::EngineFaultHandlers()
{
  if (!kTakesSignals)
    return;
  const auto isTaken = [](const Fault& fault) {
    const struct sigaction found = standing(fault.signal);
    return numberOf(found) == fault.now &&
           (found.sa_flags & kOurFlags) == kOurFlags;   // signal() restores handlers without flags
  };
  // This is checked before taking the lock, for which other threads would have to wait: many of them draw at the same time.
  const auto& all = theFaults().all;
  const bool areTaken = std::all_of(std::begin(all), std::end(all), isTaken);
  {
    const std::lock_guard lock(theFaults().mutex);
    if (theFaults().users++ == 0 || !areTaken)
      takeAll();
  }
  pthread_sigmask(SIG_UNBLOCK, &theFaults().signals, &m_hostMask);
  m_wasAtWork = isEngineAtWork();
  setEngineAtWork(true);
}

EngineFaultHandlers::~EngineFaultHandlers()
{
  if (!kTakesSignals)
    return;
  setEngineAtWork(m_wasAtWork);
  const auto& all = theFaults().all;
  if (std::any_of(std::begin(all), std::end(all),
                  [&](const Fault& fault) { return sigismember(&m_hostMask, fault.signal); }))
    pthread_sigmask(SIG_SETMASK, &m_hostMask, nullptr);
  const std::lock_guard lock(theFaults().mutex);
  if (--theFaults().users == 0)
    giveBackAll();
}

uintptr_t interruptedPlace(const void* context)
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

}   // namespace kel
