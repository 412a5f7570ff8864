// A revolved surface stays as its line, its axis and its angle say.
#include "followedCurves.h"

#include "assoc/actions/dbAssocRevolvedSurfaceActionBody.h"
#include "dbSymbolTables.h"
#include "surfaces/dbRevolvedSurface.h"
#include "surfaces/options/dbRevolveOptions.h"

namespace {

class RevolvedActions : public FollowedCurves
{
protected:
  VxDbObjectId revolve(bool flipAxis)
  {
    VxDbObjectId id, action;
    command([&] {
      const VxDbObjectPointer<VxDbLine> profile(line);
      VxDbRevolveOptions options;
      auto* const surface = new VxDbRevolvedSurface;
      EXPECT_EQ(surface->createRevolvedSurface(profile.object(), {}, VxGeVector3d::kZAxis, pi / 2, 0, options), 0);
      id = post(drawing, surface);
      EXPECT_EQ(VxDbAssocSurfaceActionFactory::createRevolvedSurfaceAction(id, pathOf(line), pathOf(axis), pi / 2, 0,
                                                                           options, flipAxis, true, action),
                0);
    });
    return id;
  }
  double farthestY(const VxDbObjectId& id)
  {
    VxDbExtents extents;
    EXPECT_EQ(VxDbObjectPointer<VxDbEntity>(id)->getGeomExtents(extents), 0);
    return extents.maxPoint().y > 1 ? extents.maxPoint().y : extents.minPoint().y;
  }

  VxDbObjectId line = post(drawing, new VxDbLine({3, 0, 0}, {3, 0, 4}));
  VxDbObjectId axis = post(drawing, new VxDbLine({0, 0, 0}, {0, 0, 1}));
};

TEST_F(RevolvedActions, FollowAxisAndAngle)
{
  const VxDbObjectId surface = revolve(false);
  EXPECT_NEAR(areaAt(surface), 18.850, 1e-3);
  edit<VxDbLine>(axis, [](VxDbLine& line) { line.transformBy(VxGeMatrix3d::translation({-1, 0, 0})); });
  EXPECT_NEAR(areaAt(surface), 25.133, 1e-3);
  edit<VxDbAssocRevolvedSurfaceActionBody>(
    makerOf(surface), [](VxDbAssocRevolvedSurfaceActionBody& maker) { EXPECT_EQ(maker.setRevolveAngle(pi), 0); });
  EXPECT_NEAR(areaAt(surface), 50.265, 1e-3);
  edit<VxDbRevolvedSurface>(surface,
                            [](VxDbRevolvedSurface& surface) { EXPECT_EQ(surface.setRevolveAngle(pi / 2), 0); });
  VxString text;
  EXPECT_EQ(VxDbObjectPointer<VxDbAssocRevolvedSurfaceActionBody>(makerOf(surface))->revolveAngle(text, text), pi / 2);
  EXPECT_NEAR(areaAt(surface), 25.133, 1e-3);
}

TEST_F(RevolvedActions, TurnTheOtherWayAboutAFlippedAxis)
{
  EXPECT_NEAR(farthestY(revolve(false)), 3, 1e-3);
  EXPECT_NEAR(farthestY(revolve(true)), -3, 1e-3);
}

TEST_F(RevolvedActions, InputsAreDrawnAboveTheSurface)
{
  const VxDbObjectId surface = revolve(false);
  const VxDbObjectPointer<VxDbBlockTableRecord> block(surface.ownerId());
  VxDbSortentsTable* order = nullptr;
  ASSERT_EQ(block->getSortentsTable(VxDb::kForRead, false, order), 0);
  VxArray<VxDbObjectId> drawn;
  EXPECT_EQ(order->getFullDrawOrder(drawn), 0);
  order->close();
  ASSERT_EQ(drawn.length(), 3);
  EXPECT_EQ(drawn[0], surface);
}

}   // namespace
