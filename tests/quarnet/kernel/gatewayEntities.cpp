// Tests of what the kernel does for whole entities: measuring, comparing, and files of bodies.
#include "../drawnSolids.h"
#include "body/bodyMeasures.h"
#include "body/dbBody.h"
#include "convert/kernelQueries.h"
#include "dbColor.h"
#include "dbCurves.h"
#include "dbServices.h"
#include "kelSurf.h"
#include "opmx/bodyRecord.h"
#include "region/dbRegion.h"
#include "solid/solidMeasures.h"
#include "vxFile.h"

namespace {

// Receives the results for solids and for regions alike, though the perimeter is filled for
// regions only.
struct Measured
{
  double content = 0, perimeter = 0;
  VxDbExtents extents;
  VxGePoint3d centroid;
  VxGeVector3d moments, products, principal, axes[3];
};

// Moves the entity itself and returns the same pointer, not a copy.
template<class Entity>
Entity* moved(Entity* entity, const VxGeVector3d& by)
{
  EXPECT_EQ(entity->transformBy(VxGeMatrix3d::translation(by)), 0);
  return entity;
}

void expectPoint(const VxGePoint3d& found, const VxGePoint3d& expected)
{
  EXPECT_LT(found.distanceTo(expected), 1e-6) << found.x << ' ' << found.y << ' ' << found.z;
}

// Returns a square region of side 2.
std::unique_ptr<VxDbRegion> square()
{
  // The first corner comes again at the end, because the sheet needs a closed outline.
  VxArray<VxGePoint3d> corners;
  for (const auto& [x, y] : {std::pair(-1, -1), std::pair(1, -1), std::pair(1, 1), std::pair(-1, 1), std::pair(-1, -1)})
    corners.append(VxGePoint3d(x, y, 0));
  auto region = std::make_unique<VxDbRegion>();
  EXPECT_EQ(region->setKELBody(VxModeler::Create::planarSheet(corners, false)), 0);
  return region;
}

}   // namespace

// The two boxes of volume 24 have centres at x = 0 and x = 10, so together they have their
// centroid at 5 and reach to 10 + 1 = 11.
TEST_F(DrawnSolids, AreMeasuredTogetherAndStayWhereTheyAre)
{
  VxDb3dSolid first, second;
  ASSERT_EQ(first.createBox(2, 3, 4), 0);
  ASSERT_EQ(second.createBox(2, 3, 4), 0);
  moved(&second, {10, 0, 0});
  const VxDb3dSolid* const solids[] = {&first, &second};
  // The transform must shift the results only. If it moved the solids as well, the extents of the
  // second one, checked after the loop, would not start at z = -2 again.
  for (const double up : {0., 5.})
  {
    Measured m;
    ASSERT_EQ(VxDbKel::computeMassProps(solids, 2, VxGeMatrix3d::translation({0, 0, up}), m.content, m.extents,
                                        m.centroid, m.moments, m.products, m.principal, m.axes, nullptr),
              0);
    EXPECT_NEAR(m.content, 48, 1e-6);
    expectPoint(m.centroid, {5, 0, up});
    expectPoint(m.extents.maxPoint(), {11, 1.5, 2 + up});
    // The list of axes is required, so null is refused even though the rest of the input is the
    // same.
    EXPECT_EQ(VxDbKel::computeMassProps(solids, 2, VxGeMatrix3d::kIdentity, m.content, m.extents, m.centroid, m.moments,
                                        m.products, m.principal, nullptr, nullptr),
              Velt::InvalidInput);
  }
  VxDbExtents extents;
  ASSERT_EQ(vxdbiGetTightKelExtents(&second, extents), 0);
  expectPoint(extents.minPoint(), {9, -1.5, -2});
  // Equal shape is not enough: the boxes count as identical only once the second is back in the
  // place of the first.
  EXPECT_FALSE(vxdbModelerAreBodiesIdentical(&first, &second, false));
  moved(&second, {-10, 0, 0});
  EXPECT_TRUE(vxdbModelerAreBodiesIdentical(&first, &second, false));
}

TEST_F(DrawnSolids, RegionsAreMeasuredByTheirArea)
{
  const auto region = square();
  EXPECT_TRUE(vxdbIsValidModel(region.get()));
  // A region without a body may be in the list and adds nothing to the area or the perimeter.
  const VxDbRegion empty;
  const VxDbRegion* const regions[] = {region.get(), &empty};
  Measured m;
  ASSERT_EQ(VxDbKel::computeMassProps(regions, 2, VxGeMatrix3d::kIdentity, m.content, m.perimeter, m.extents,
                                      m.centroid, m.moments, m.products, m.principal, m.axes, nullptr),
            0);
  EXPECT_NEAR(m.content, 4, 1e-9);
  EXPECT_NEAR(m.perimeter, 8, 1e-9);
  const kelclient::BodyPtr box = kelclient::box(1, 1, 1);
  // The refused box stays with its BodyPtr, which deletes it.
  EXPECT_EQ(region->setKELBody(box.get()), Velt::InvalidInput) << "a region is flat";
  VxDbBody body;
  EXPECT_EQ(body.copyFrom(region.get()), 0);
  EXPECT_EQ(shapeOf(body).faces, 1);
}

TEST_F(DrawnSolids, KernelFilesHoldBodiesInTheColourOfTheirEntity)
{
  VxDbDatabase inches;
  inches.setMeasurement(0);
  VxDbHostApplicationServices* const host = *VxDbHostApplicationServices::getRefPtr();
  // kelOut gets no database, so the unit has to come from the working database. Inches give the
  // scale of 25.4 read back below.
  host->setWorkingDatabase(&inches);
  VxDb3dSolid box, ball;
  ASSERT_EQ(box.createBox(2, 3, 4), 0);
  ASSERT_EQ(ball.createSphere(1), 0);
  ASSERT_EQ(box.setColorIndex(3), 0);
  VxDbLine line;
  VxArray<void*> written, read;
  // A line has no body to write. On its own it makes the call fail, and no file may be left
  // behind.
  written.append(&line);
  EXPECT_EQ(VxDbBody::kelOut(file("lines.kel"), written), Velt::InvalidInput);
  EXPECT_FALSE(std::filesystem::exists(vxPath(file("lines.kel"))));
  // The line is still first in the list. Next to entities with bodies it is skipped, so three
  // entries are written and two come back.
  written.append(&box);
  written.append(&ball);
  ASSERT_EQ(VxDbBody::kelOut(file("bodies.kel"), written), 0);
  EXPECT_FALSE(VxDbKel::hasColor(box.getLockedKELBody())) << "the solid's own body stays as it was";
  // Each locked body must be unlocked again.
  box.unlockKELBody();

  ASSERT_EQ(VxDbBody::kelIn(file("bodies.kel"), read), 0);
  double scale = 0;
  EXPECT_TRUE(vxdbGetLastRestoredBodyFileScaleInfo(scale));
  EXPECT_EQ(scale, 25.4);
  ASSERT_EQ(read.length(), 2);
  // The box has 2 * 3 * 4 = 24 and the ball of radius 1 has 4 / 3 * pi.
  const double volumes[] = {24, 4.18879};
  for (int i = 0; i < 2; ++i)
  {
    // The entities read belong to the caller and arrive as untyped pointers, so each is given an
    // owner at once.
    const std::unique_ptr<VxDbEntity> entity(static_cast<VxDbEntity*>(read[i]));
    VxDb3dSolid* const solid = VxDb3dSolid::cast(entity.get());
    ASSERT_NE(solid, nullptr);
    EXPECT_NEAR(shapeOf(*solid).volume, volumes[i], 1e-5);
    VxCmColor color;
    EXPECT_EQ(VxDbKel::getColor(solid->getLockedKELBody(), color), 0);
    solid->unlockKELBody();
    // The ball was never given a colour and reports 256.
    EXPECT_EQ(color.colorIndex(), i == 0 ? 3 : 256);
  }
  EXPECT_EQ(vxdbSaveBodyWithoutCopying(&box, file("one.kel"), false, false, 0), 0);
  // The database is local to this test, so the host must let go of it before it is destroyed.
  host->setWorkingDatabase(nullptr);
}
