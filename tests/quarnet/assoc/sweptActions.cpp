// A swept surface stays as its profile, its path and its values say.
#include "followedCurves.h"

#include "assoc/actions/dbAssocSweptSurfaceActionBody.h"
#include "assoc/surfaceValueProviders.h"
#include "surfaces/sweeps/dbSweptSurface.h"

namespace {

using SweptActions = FollowedCurves;

TEST_F(SweptActions, FollowPathAndScale)
{
  const VxDbObjectId circle = post(drawing, new VxDbCircle({0, 0, 0}, VxGeVector3d::kZAxis, 1));
  const VxDbObjectId path = post(drawing, new VxDbLine({0, 0, 0}, {0, 0, 10}));
  VxDbObjectId surface, action;
  command([&] {
    const VxDbObjectPointer<VxDbEntity> profile(circle), along(path);
    VxDbSweepOptions options;
    auto* const swept = new VxDbSweptSurface;
    EXPECT_EQ(swept->createSweptSurface(profile.object(), along.object(), options), 0);
    surface = post(drawing, swept);
    EXPECT_EQ(VxDbAssocSurfaceActionFactory::createSweptSurfaceAction(surface, pathOf(circle), pathOf(path), options,
                                                                      true, action),
              0);
  });
  EXPECT_NEAR(areaAt(surface), 62.832, 1e-3);
  edit<VxDbLine>(path, [](VxDbLine& line) { line.setEndPoint({0, 0, 20}); });
  EXPECT_NEAR(areaAt(surface), 125.664, 1e-3);
  edit<VxDbAssocSweptSurfaceActionBody>(
    makerOf(surface), [](VxDbAssocSweptSurfaceActionBody& maker) { EXPECT_EQ(maker.setScaleFactor(2), 0); });
  EXPECT_NEAR(areaAt(surface), 188.731, 1e-3);

  // A value that comes from elsewhere, as any kind of number.
  const VxDbObjectPointer<VxDbSweptSurface> open(surface, VxDb::kForWrite);
  auto* const provider = static_cast<VxDbAssocValueProviderPE*>(open->queryX(VxDbAssocValueProviderPE::desc()));
  ASSERT_TRUE(provider);
  EXPECT_EQ(provider->isA(), VxDbAssocSweptSurfaceValueProviderPE::desc());
  EXPECT_EQ(provider->setValue(open.object(), L"ScaleFactor", Int16(1)), 0);
  EXPECT_NEAR(areaOf(*open.object()), 125.664, 1e-3);
  EXPECT_EQ(provider->setValue(open.object(), L"ScaleFactor", L"1"), Velt::WrongKind);
  EXPECT_FALSE(provider->canSetValue(open.object(), L"scalefactor"));
}

}   // namespace
