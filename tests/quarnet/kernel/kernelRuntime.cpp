#include "kernel/kernelRuntime.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernel/gateway.h"
#include "kernel/gatewaySolid.h"
#include "kernel/gatewayTopology.h"
#include "ownProcess.h"
#include "rxVariables.h"
#include "solid/db3dSolid.h"
#include "vxText.h"

#include <thread>

namespace {

double volumeOfNewBox()
{
  BODY* box = nullptr;
  if (VxModeler::VxApp::box(2, 3, 4, box) != 0)
    return 0;
  const double volume = VxModeler::Topo::VxKelBody(box).getVolume(1e-6);
  VxModeler::Base::deleteEntity(box);
  return volume;
}

VxString hostText(const wchar_t* variable)
{
  resbuf value;
  VxRxVariablesDictionary::get()->getVariable(variable)->getValue(value);
  return *value.get<VxString>();
}

// The first start takes two references, so only the second end terminates the kernel. It can start again, and bodies in
// open drawings stay valid.
void startEndAndStartAgain()
{
  EXPECT_FALSE(modelerIsLoaded());
  vxdbModelerEnd();
  vxdbModelerStart();
  EXPECT_TRUE(vxdbIsModelerStarted2());
  int major = 0, minor = 0, point = 0, build = 0;
  VxModeler::Base::getModelerVersion(major, minor, point, build);
  EXPECT_STREQ(hostText(L"KFVERSION").c_str(),
               VxString::format(L"KEL: %d.%d.%d.%d", major, minor, point, build).c_str());
  EXPECT_NEAR(volumeOfNewBox(), 24, 1e-9);

  BODY* inDrawing = nullptr;
  ASSERT_EQ(VxDbKel::box(2, 3, 4, inDrawing), 0);
  modelerEnd(true);
  EXPECT_TRUE(vxdbIsModelerStarted2());
  EXPECT_NEAR(volumeOfNewBox(), 24, 1e-9);
  vxdbModelerEnd();
  EXPECT_FALSE(vxdbIsModelerStarted2());
  EXPECT_TRUE(modelerIsLoaded());
  BODY* tooLate = nullptr;
  EXPECT_EQ(VxDbKel::box(2, 3, 4, tooLate), Velt::KernelFailure);
  EXPECT_TRUE(VxDbKel::isClosedSolid(inDrawing));
  EXPECT_EQ(VxDbKel::getLumpsCount(inDrawing), 1);
  ENTITY* outlived = inDrawing;
  EXPECT_EQ(VxDbKel::deleteEntity(outlived), 0);

  modelerStart();
  EXPECT_TRUE(vxdbIsModelerStarted2());
  EXPECT_NEAR(volumeOfNewBox(), 24, 1e-9);
}

// After vxdbModelerEnd2 no later call terminates the kernel, so it works without a new start.
void endWithoutTerminating()
{
  vxdbModelerStart();
  modelerEnd(true);
  vxdbModelerEnd2();
  vxdbModelerEnd();
  EXPECT_FALSE(vxdbIsModelerStarted2());
  EXPECT_NEAR(volumeOfNewBox(), 24, 1e-9);
}

// A caller ends the kernel once too often, so it terminates while others still use it. It must start again when it is
// needed.
void endOnceTooOften()
{
  modelerStart();
  vxdbModelerStart();
  modelerEnd(true);
  modelerStart();
  for (int i = 0; i < 3; ++i)
    vxdbModelerEnd();
  EXPECT_FALSE(vxdbIsModelerStarted2());
  EXPECT_EQ(VxDb3dSolid().createBox(2, 3, 4), 0);
}

void startAndEndInManyThreads()
{
  std::thread threads[4];
  for (std::thread& thread : threads)
    thread = std::thread([] {
      for (int i = 0; i < 20000; ++i)
      {
        vxdbModelerStart();
        modelerStart();
        modelerEnd(false);
        vxdbModelerEnd();
      }
    });
  for (std::thread& thread : threads)
    thread.join();
  EXPECT_FALSE(vxdbIsModelerStarted2());
}

}   // namespace

TEST(KernelRuntime, StartsEndsAndStartsAgain)
{
  RUN_IN_OWN_PROCESS(startEndAndStartAgain());
}
TEST(KernelRuntime, SecondFormOfEndNeverTerminates)
{
  RUN_IN_OWN_PROCESS(endWithoutTerminating());
}
TEST(KernelRuntime, ComesBackAfterOneEndTooMany)
{
  RUN_IN_OWN_PROCESS(endOnceTooOften());
}
TEST(KernelRuntime, CountsUsersInManyThreads)
{
  RUN_IN_OWN_PROCESS(startAndEndInManyThreads());
}
