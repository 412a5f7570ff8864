#include "boolean/booleans.h"
#include "guarded.h"

#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>
#include <unistd.h>

using namespace kel;

// A process may end while threads still use the engine, so nothing that they need may be destroyed.
TEST(EndOfTheProcess, LeavesTheEngineToThreadsThatStillWork)
{
  const auto end = [](int milliseconds) {
    std::thread([] {
      const TopoDS_Shape ring = BRepPrimAPI_MakeTorus(10, 3), box = BRepPrimAPI_MakeBox(10, 10, 10);
      for (;;)
        combine(Combine::unite, ring, box);
    }).detach();
    usleep(useconds_t(1000 * milliseconds));
    std::exit(0);
  };
  GTEST_FLAG_SET(death_test_style, "threadsafe");   // runs each of the checks below in a new process
  for (int i = 0; i < 20; ++i)
    EXPECT_EXIT(end(20 + i), testing::ExitedWithCode(0), "");
}
