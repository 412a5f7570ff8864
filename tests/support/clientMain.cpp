// The main function of test programs that run inside the host, after the module has been loaded.
#include <gtest/gtest.h>

extern "C" __attribute__((visibility("default"))) int clientMain(int argc, char** argv)
{
  testing::InitGoogleTest(&argc, argv);
  return RUN_ALL_TESTS();
}
