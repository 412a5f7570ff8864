#include "engineFaults.h"

#include "guarded.h"
#include "mesh/meshing.h"
#include "shape/shapes.h"

#include <BRepPrimAPI_MakeBox.hxx>
#include <OSD_Parallel.hxx>
#include <gtest/gtest.h>

#include <atomic>
#include <cfenv>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <thread>
#include <unistd.h>

using namespace kel;

#ifndef __SANITIZE_ADDRESS__   // the sanitizer handles these signals itself

namespace {

std::atomic<int> theReports;   // calls of the host's own handler

void report(int)
{
  ++theReports;
}

// Two ways in which a crash reporter passes a signal on to the handler that it replaced: it calls that handler, or it
// restores it and raises the signal again.
struct sigaction theFound;
std::atomic<int> theCrashes;

void callFound(int signal, siginfo_t* info, void* context)
{
  if (theCrashes++ < 3)
    theFound.sa_sigaction(signal, info, context);
}

void putFoundBack(int signal, siginfo_t*, void*)
{
  sigaction(signal, &theFound, nullptr);
  if (theCrashes++ < 3)
    raise(signal);
}

// Another reporter raises the signal once more before it gives up.
void raiseAgain(int signal)
{
  if (theCrashes++ == 0)
    raise(signal);
  std::signal(signal, SIG_DFL);
}

}   // namespace

TEST(EngineFaults, AreFailuresWhileFaultsOfTheHostReachTheHost)
{
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL})
  {
    SCOPED_TRACE(signal);
    const auto before = std::signal(signal, report);
    theReports = 0;
    const auto fault = [=] { return std::raise(signal); };
    EXPECT_EQ(guarded("fault", -1, fault), -1);
    EXPECT_EQ(theReports, 0);
    const auto faultAfterHosts = [&] {
      std::thread(fault).join();
      kill(getpid(), signal);   // sent from outside, as by a watchdog or a user
      EXPECT_EQ(theReports, 2);
      return fault();
    };
    EXPECT_EQ(guarded("after faults of the host", -1, faultAfterHosts), -1);
    EXPECT_EQ(theReports, 2);
    fault();
    EXPECT_EQ(theReports, 3);

    // The host installs another handler while the kernel works.
    EXPECT_EQ(guarded("set", 0, [=] { return std::signal(signal, SIG_IGN), 1; }), 1);
    EXPECT_EQ(std::signal(signal, before), SIG_IGN);
  }
}

TEST(EngineFaults, ReachHandlersThatWereSetWhileTheKernelWorks)
{
  const auto before = std::signal(SIGSEGV, report);
  for (const auto reporter : {callFound, putFoundBack})
  {
    theReports = theCrashes = 0;
    EXPECT_EQ(guarded("work", 0,
                      [=] {
                        struct sigaction own = {};
                        own.sa_sigaction = reporter;
                        own.sa_flags = SA_SIGINFO;
                        sigaction(SIGSEGV, &own, &theFound);
                        std::thread([] {
                          EXPECT_EQ(guarded("fault", -1, [] { return raise(SIGSEGV); }), -1);
                          raise(SIGSEGV);
                        }).join();
                        return 1;
                      }),
              1);
    EXPECT_EQ(theCrashes, 1);
    EXPECT_EQ(theReports, 1);
    std::signal(SIGSEGV, report);
  }
  std::signal(SIGSEGV, before);
}

// After a fault in the allocator the heap may stay locked, and the kernel would wait forever for more memory.
TEST(EngineFaults, EndTheProcessInTheAllocatorAlone)
{
  char* volatile nowhere = reinterpret_cast<char*>(4096);
  char copy[100];
  const volatile size_t size = sizeof copy;
  EXPECT_EQ(guarded("copy", -1, [&] { return std::memcpy(copy, nowhere, size), 0; }), -1);
  const auto release = [&] {
    theCrashes = 0;
    struct sigaction reporter = {};
    reporter.sa_handler = raiseAgain;
    reporter.sa_flags = SA_NODEFER;
    sigaction(SIGSEGV, &reporter, nullptr);
    guarded("release", -1, [=] { return std::free(nowhere), 0; });
  };
  EXPECT_EXIT(release(), testing::KilledBySignal(SIGSEGV), "");
}

TEST(EngineFaults, AreCaughtWithBlockedSignalsAndOtherRounding)
{
  sigset_t all, before, after;
  sigfillset(&all);
  pthread_sigmask(SIG_BLOCK, &all, &before);
  feenableexcept(FE_DIVBYZERO);
  fesetround(FE_UPWARD);
  const volatile double zero = 0, three = 3;
  EXPECT_EQ(guarded("blocked", -1, [] { return std::raise(SIGSEGV); }), -1);
  EXPECT_EQ(guarded("number", 0., [&] { return 1 / three + 0 * (1 / zero > 1); }), 1. / 3);
  EXPECT_EQ(fegetround(), FE_UPWARD);
  EXPECT_EQ(fedisableexcept(FE_ALL_EXCEPT), FE_DIVBYZERO);
  fesetround(FE_TONEAREST);
  pthread_sigmask(SIG_SETMASK, &before, &after);
  EXPECT_TRUE(sigismember(&after, SIGSEGV) && sigismember(&after, SIGINT));
}

// Worker threads take over the floating-point settings of the thread that first shares work. In this test that thread
// has traps enabled, and the work that the kernel shares must not run into them.
TEST(EngineFaults, DoNotComeFromTrapsThatWorkersInherit)
{
  std::thread([] {
    feenableexcept(FE_INEXACT);
    OSD_Parallel::For(0, 1000, [](int) { usleep(1); });
    const size_t cut = guarded("facets", size_t(0), [] {
      std::vector<TopoDS_Shape> faces;
      for (int i = 1; i < 20; ++i)
        for (const TopoDS_Shape& face : entitiesOf(BRepPrimAPI_MakeBox(i / 3., 1, 1).Shape(), TopAbs_FACE))
          faces.push_back(face);
      return ShapeMesh(faces, {0.1, 0.5}).faces.size();
    });
    EXPECT_EQ(cut, 19 * 6);
  }).join();
}

#endif
