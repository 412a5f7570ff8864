/*
 * Raises signals inside and outside guarded: on the calling thread they must become the failure
 * value, while on another thread or after the call they must reach the host's own handler.
 */
#include "guarded.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cfenv>
#include <csignal>
#include <thread>

using namespace kel;

#ifndef __SANITIZE_ADDRESS__   // which takes such signals for itself

TEST(EngineFaults, AreFailuresAndThoseOfTheHostStayItsOwn)
{
  // Static, because a signal handler is a plain function and its lambda can capture nothing.
  static std::atomic<int> told;
  feenableexcept(FE_DIVBYZERO);
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL})
  {
    SCOPED_TRACE(signal);
    const auto before = std::signal(signal, [](int) { told++; });
    told = 0;
    const auto fault = [=] { return std::raise(signal); };
    EXPECT_EQ(guarded("fault", -1, fault), -1);
    EXPECT_EQ(told, 0);
    EXPECT_EQ(guarded("in another thread", -1, [&] { return std::thread(fault).join(), 0; }), 0);
    EXPECT_EQ(told, 1);
    fault();
    EXPECT_EQ(told, 2);
    std::signal(signal, before);
  }
  // Volatile keeps the division for run time. It must give infinity instead of a trap, and the
  // next check shows that the host's trap is on again afterwards.
  const volatile double zero = 0;
  EXPECT_GT(guarded("number", 0., [&] { return 1 / zero; }), 1);
  EXPECT_EQ(fedisableexcept(FE_ALL_EXCEPT), FE_DIVBYZERO);
}

#endif
