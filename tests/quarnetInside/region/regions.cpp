// Tests of the functions of regions that only the module uses.
#include "region/dbImpRegion.h"

#include "dbCurves.h"
#include "flatRegions.h"
#include "geUtil.h"
#include "kernel/kelOwner.h"

namespace {

// The functions under test belong to the implementation object, which the tests reach through the
// region that owns it.
VxDbImpRegion& impOf(const RegionPtr& region)
{
  return *region->imp();
}

class RegionsInside : public KernelTest
{};

}   // namespace

TEST_F(RegionsInside, Place)
{
  // The first two rectangles lie in the plane at height 7 and the third at height 0. The last
  // region has no body at all.
  const RegionPtr region = rectangle({1, 2, 7}, 10, 5), beside = rectangle({20, 0, 7}, 1, 1),
                  below = rectangle({0, 0, 0}, 1, 1), empty = std::make_unique<VxDbRegion>();
  // The angle starts at 1, so the 0 expected below must have been written by the call.
  double origin[3] = {}, normal[3] = {}, angle = 1;
  impOf(region).coordinateSystem(nullptr, origin, normal, angle);
  EXPECT_NEAR(origin[2], 7, 1e-9);
  // Only the direction of the normal is fixed, not its sign.
  EXPECT_NEAR(std::abs(normal[2]), 1, 1e-9);
  EXPECT_EQ(angle, 0);
  // A region without a body has no plane. The call must then leave its arguments alone, so the
  // origin still has the height 7 from the call before.
  EXPECT_FALSE(impOf(empty).getPlane(origin, normal));
  EXPECT_NEAR(origin[2], 7, 1e-9);

  EXPECT_TRUE(impOf(region).isCoplanarWith(&impOf(beside)));
  for (VxDbImpRegion* other : {&impOf(below), &impOf(empty), static_cast<VxDbImpRegion*>(nullptr)})
    EXPECT_FALSE(impOf(region).isCoplanarWith(other));

  VxGePoint3d low, high;
  impOf(region).getBoundingBox(low, high);
  EXPECT_TRUE(low.isEqualTo({1, 2, 7}));
  EXPECT_TRUE(high.isEqualTo({11, 7, 7}));
  // The caller owns the copied body, so KelOwner takes it. An empty region gives null, and nothing
  // is left to free.
  EXPECT_NE(KelOwner<BODY>(impOf(region).copyRegionBody()), nullptr);
  EXPECT_EQ(impOf(empty).copyRegionBody(), nullptr);
}

TEST_F(RegionsInside, MeetALine)
{
  const RegionPtr region = rectangle({0, 0, 0}, 10, 5);
  // The first line ends inside the rectangle, and only its extension meets the sides, at x = 0 and
  // x = 10. The second one passes at y = 9, above the upper side at y = 5.
  const vxline inside{{3, 1, 0}, {4, 1, 0}}, beside{{3, 9, 0}, {4, 9, 0}};
  // A normal may point down and may be off by a millionth, but one that is inclined by a
  // thousandth of a radian is refused.
  const double level[] = {0, 0, -1}, nearlyLevel[] = {1e-6, 0, 1}, tilted[] = {std::sin(1e-3), 0, std::cos(1e-3)};
  // Without clipping the call succeeds and reports no points, even for the line that has two with
  // clipping.
  const struct
  {
    const vxline& line;
    const double* normal;
    bool clipped;
    Velt::ErrorStatus status;
    int count;
  } cases[] = {{inside, nullptr, false, Velt::Ok, 0},    {inside, nullptr, true, Velt::Ok, 2},
               {beside, nullptr, true, Velt::Ok, 0},     {inside, level, true, Velt::Ok, 2},
               {inside, nearlyLevel, true, Velt::Ok, 2}, {inside, tilted, true, Velt::KernelFailure, 0}};
  for (const auto& one : cases)
  {
    CurveIntxnPtList points;
    int count = 0;
    EXPECT_EQ(impOf(region).intersectWithLine(one.line, points, count, one.normal, one.clipped), one.status);
    EXPECT_EQ(count, one.count);
    EXPECT_EQ(points.count(), one.count);
  }
}

TEST_F(RegionsInside, JoinedAnew)
{
  // There are gaps between the sides of about a millionth of their length.
  VxDbLine sides[] = {{{0, 0, 0}, {.5, 0, 0}},
                      {{.5 + 5e-7, 0, 0}, {.5, .2, 0}},
                      {{.5, .2 + 5e-7, 0}, {0, .2, 0}},
                      {{0, .2, 0}, {5e-7, 0, 0}}};
  VxArray<VxDbEntity*> curves;
  for (VxDbLine& side : sides)
    curves.append(&side);
  VxArray<VxDbRegion*> made;
  ASSERT_EQ(VxDbRegion::createFromCurves(curves, made), 0);
  // The region made from the curves belongs to the caller, so it is put into an owner at once.
  const RegionPtr loose(made[0]), tiny = rectangle({0, 0, 0}, 9e-6, 9e-6);
  RegionPtr exact;
  ASSERT_EQ(impOf(loose).rebuildFromBoundary(exact), 0);
  ASSERT_NE(exact, nullptr);
  // The sides span 0.5 by 0.2. The tolerance leaves room for the gaps.
  EXPECT_NEAR(areaOf(*exact), 0.1, 1e-6);
  EXPECT_EQ(impOf(tiny).rebuildFromBoundary(exact), Velt::NotApplicable);

  const RegionPtr ring = rectangle({0, 0, 0}, 10, 5), hole = rectangle({1, 1, 0}, 1, 1);
  ASSERT_EQ(ring->booleanOper(VxDb::kBoolSubtract, hole.get()), 0);
  // The result still holds the region rebuilt above. A refusal, here because of the hole, must
  // also reset it to null.
  EXPECT_EQ(impOf(ring).rebuildFromBoundary(exact), Velt::NotApplicable);
  EXPECT_EQ(exact, nullptr);

  VxDbArc halves[] = {{{0, 0, 0}, 2, 0, M_PI}, {{0, 0, 0}, 2, M_PI, 2 * M_PI}};
  // Both arrays still hold the entries of the four sides. They are emptied so that only the arcs
  // are joined and made[0] is the new region.
  curves.removeAll();
  made.removeAll();
  curves.append(&halves[0]);
  curves.append(&halves[1]);
  ASSERT_EQ(VxDbRegion::createFromCurves(curves, made), 0);
  const RegionPtr disc(made[0]);
  ASSERT_EQ(impOf(disc).rebuildFromBoundary(exact), 0);
  // Two half circles of radius 2 enclose 4π.
  EXPECT_NEAR(areaOf(*exact), 4 * M_PI, 1e-6);
}
