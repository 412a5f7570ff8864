#include "surfaces/dbSweepOptions.h"

#include "dbCurves.h"
#include "kernelTest.h"
#include "surfaces/gatewaySurface.h"

using SweepOptions = KernelTest;
using kelclient::BodyPtr;

TEST_F(SweepOptions, ReachTheKernel)
{
  VxDbCircle circle(VxGePoint3d(0, 0, 0), VxGeVector3d(0, 0, 1), 2);
  const double height = 3, slope = 0.25;
  for (const double taper : {0.0, std::atan(slope)})
  {
    VxDbSweepOptions options;
    options.setDraftAngle(taper);
    BODY* made = nullptr;
    ASSERT_EQ(VxDbKel::extrudeEntity(&circle, options, VxGeVector3d(0, 0, height), true, made, nullptr, nullptr), 0);
    const BodyPtr body(made);
    const double top = taper ? 2 - slope * height : 2;
    EXPECT_NEAR(volumeOf(body.get()), M_PI * height / 3 * (4 + 2 * top + top * top), 1e-6);
  }
}
