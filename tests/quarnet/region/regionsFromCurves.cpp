// Tests of creating regions from all areas that curves enclose.
#include "region/regionsFromCurves.h"

#include "dbDatabase.h"
#include "dbFaces.h"
#include "dbServices.h"
#include "dbSpline.h"
#include "kernelTest.h"
#include "region/dbRegion.h"
#include "rxRegistry.h"
#include "vxText.h"

#include <algorithm>

namespace {

using EntityPtr = std::unique_ptr<VxDbEntity>;
using Curves = std::vector<VxDbEntity*>;

// The line lies in the plane z = 0 and belongs to no drawing yet, so the receiver must delete it
// or add it to a database.
VxDbLine* line(double x1, double y1, double x2, double y2)
{
  return new VxDbLine({x1, y1, 0}, {x2, y2, 0});
}

// The sides run end to end, counterclockwise for a positive width and height, starting at the
// corner (x, y). The caller owns all four lines.
Curves rectangle(double x, double y, double width, double height)
{
  return {line(x, y, x + width, y), line(x + width, y, x + width, y + height),
          line(x + width, y + height, x, y + height), line(x, y + height, x, y)};
}

Curves joined(std::initializer_list<Curves> parts)
{
  Curves all;
  for (const Curves& part : parts)
    all.insert(all.end(), part.begin(), part.end());
  return all;
}

// Each cell side is a line of its own, one unit long, because curves are not divided where they
// cross; full-length lines would have no ends at the inner corners. Size 3 gives 4 values of i
// times 3 of k with two lines each, which is 24 lines.
Curves grid(int size)
{
  Curves lines;
  for (int i = 0; i <= size; ++i)
    for (int k = 0; k < size; ++k)
    {
      lines.push_back(line(i, k, i, k + 1));
      lines.push_back(line(k, i, k + 1, i));
    }
  return lines;
}

// Sorting makes the result independent of the order in which the regions were created, so tests
// can compare it with a fixed list. The regions stay with the caller.
std::vector<double> sortedAreas(const VxArray<VxDbRegion*>& regions)
{
  std::vector<double> areas;
  for (const VxDbRegion* region : regions)
  {
    double area = 0;
    EXPECT_EQ(region->getArea(area), 0);
    areas.push_back(area);
  }
  std::sort(areas.begin(), areas.end());
  return areas;
}

// Creates regions and returns their areas in ascending order. Deletes the curves.
Velt::ErrorStatus areasInside(const Curves& curves, std::vector<double>& areas)
{
  VxArray<VxDbEntity*> list;
  std::vector<EntityPtr> owned;
  for (VxDbEntity* curve : curves)
  {
    list.append(curve);
    // Ownership moves here from the raw pointers, so the curves live until the function returns,
    // after the regions have been made and measured. The caller must not use them again.
    owned.emplace_back(curve);
  }
  VxArray<VxDbRegion*> regions;
  const Velt::ErrorStatus status = VxDbRegion::createFromCurves(list, regions);
  areas = sortedAreas(regions);
  for (VxDbRegion* region : regions)
    delete region;
  return status;
}

class RegionsFromCurves : public KernelTest
{};

}   // namespace

// Where areas adjoin, the outline around them makes a region as well. The line across the 10 by 5
// rectangle gives 4 * 5 = 20 and 6 * 5 = 30, and also the whole 50; the grid gives nine cells of 1
// and the whole 9. In the crescent, a quarter disc of radius 2 has the area pi, and the half disc
// of radius 1 takes pi / 2 from it.
TEST_F(RegionsFromCurves, Areas)
{
  const VxGeVector3d up(0, 0, 1), tilted = VxGeVector3d(1, 0, 1).normal();
  // In the last row the first outline has a step of 5e-4 over a height of 5e3, which takes 2.5
  // from 1e8. The second outline has a gap of the same 5e-4. Closing that gap must not flatten the
  // step, or the first area would come out as 1e8 too. The loose line bounds nothing and must not
  // spoil the result.
  const struct
  {
    const char* what;
    // These are raw pointers that areasInside deletes, so a row can be run once.
    Curves curves;
    // Must be in ascending order, because the areas measured are sorted before they are compared
    // one by one.
    std::vector<double> areas;
    Velt::ErrorStatus status;
  } cases[] = {
    {"four lines", rectangle(0, 0, 10, 5), {50}, Velt::Ok},
    {"a half disc", {new VxDbArc({0, 0, 0}, 2, 0, M_PI), line(-2, 0, 2, 0)}, {2 * M_PI}, Velt::Ok},
    {"a crescent",
     {new VxDbArc({0, 1, 0}, 1, -M_PI / 2, M_PI / 2), new VxDbArc({0, 2, 0}, 2, -M_PI / 2, 0), line(0, 2, 2, 2)},
     {M_PI / 2},
     Velt::Ok},
    {"two squares, and first a line between them",
     joined({{line(1, 0, 3, 0)}, rectangle(0, 0, 1, 1), rectangle(3, 0, 2, 2)}),
     {1, 4},
     Velt::Ok},
    {"with a tail", joined({{line(-2, 0, -1, 0), line(-1, 0, 0, 0)}, rectangle(0, 0, 10, 5)}), {50}, Velt::Ok},
    {"with a line across",
     {line(0, 0, 4, 0), line(4, 0, 10, 0), line(10, 0, 10, 5), line(10, 5, 4, 5), line(4, 5, 0, 5), line(0, 5, 0, 0),
      line(4, 0, 4, 5)},
     {20, 30, 50},
     Velt::Ok},
    {"a grid", grid(3), {1, 1, 1, 1, 1, 1, 1, 1, 1, 9}, Velt::Ok},
    {"three curves that leave a point in one direction",
     {new VxDbArc({0, 5, 0}, 5, 1.5 * M_PI, 0), line(5, 5, 10, 10), new VxDbArc({0, 10, 0}, 10, 1.5 * M_PI, 0),
      line(0, 0, 10, 0), line(10, 0, 10, 10)},
     {18.75 * M_PI - 37.5, 100 - 25 * M_PI, 62.5 - 6.25 * M_PI},
     Velt::Ok},
    {"an open row", {line(0, 0, 4, 0), line(4, 0, 4, 4), line(4, 4, 0, 4)}, {}, Velt::InvalidInput},
    {"nothing", {}, {}, Velt::InvalidInput},
    {"a solid whose outline crosses itself",
     {new VxDbSolid({0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0})},
     {4, 4},
     Velt::Ok},
    {"closed curves in two planes",
     {new VxDbCircle({0, 0, 0}, up, 1), new VxDbCircle({9, 0, 0}, tilted, 2)},
     {M_PI, 4 * M_PI},
     Velt::Ok},
    {"open ones in two planes",
     {new VxDbArc({0, 0, 0}, up, 1, 0, 1), new VxDbArc({9, 0, 0}, tilted, 1, 0, 1)},
     {},
     Velt::InvalidInput},
    {"a circle and a point", {new VxDbCircle({0, 0, 0}, up, 1), new VxDbPoint({0, 0, 0})}, {M_PI}, Velt::Ok},
    {"ends that miss by less than the kernel sees",
     {line(0, 0, 10, 0), line(10 + 5e-7, 0, 10, 5), line(10, 5, 0, 5), line(0, 5, 0, 5e-7)},
     {50},
     Velt::Ok},
    {"a step no longer than the gap in another outline, and a loose line",
     {line(0, 0, 1e4, 0), line(1e4, 0, 1e4, 5e3), line(1e4, 5e3, 1e4 - 5e-4, 5e3),
      line(1e4 - 5e-4, 5e3, 1e4 - 5e-4, 1e4), line(1e4 - 5e-4, 1e4, 0, 1e4), line(0, 1e4, 0, 0), line(2e4, 0, 3e4, 0),
      line(3e4, 0, 3e4, 1e4), line(3e4, 1e4, 2e4, 1e4), line(2e4, 1e4, 2e4, 5e-4), line(30, 30, 40, 40)},
     {1e8 - 2.5, 1e8},
     Velt::Ok},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    std::vector<double> areas;
    EXPECT_EQ(areasInside(one.curves, areas), one.status);
    // The loop below indexes both lists, so a different count has to end the test here.
    ASSERT_EQ(areas.size(), one.areas.size());
    for (size_t i = 0; i < areas.size(); ++i)
      EXPECT_NEAR(areas[i], one.areas[i], 1e-5);
  }
}

// The normal must not depend on which way the loop was turned. A quarter turn about x takes the
// rectangle's z direction to -y, and the opposite turn takes it to +y, yet +y is expected for
// both. About y, both turns must give +x in the same way.
TEST_F(RegionsFromCurves, LoopsLookTowardsTheUser)
{
  const VxGeVector3d x = VxGeVector3d::kXAxis, y = VxGeVector3d::kYAxis, z = VxGeVector3d::kZAxis;
  const struct
  {
    VxGeVector3d axis, normal;
  } cases[] = {{z, z}, {x, y}, {y, x}};
  for (const auto& one : cases)
    for (const double angle : {M_PI / 2, -M_PI / 2})
    {
      VxArray<VxDbEntity*> sides;
      std::vector<EntityPtr> owned;
      for (VxDbEntity* side : rectangle(0, 0, 4, 3))
      {
        side->transformBy(VxGeMatrix3d::rotation(angle, one.axis));
        // The list holds plain pointers, while the owned vector keeps the sides alive until the
        // region has been examined.
        sides.append(owned.emplace_back(side).get());
      }
      VxArray<VxDbRegion*> regions;
      ASSERT_EQ(VxDbRegion::createFromCurves(sides, regions), 0);
      const std::unique_ptr<VxDbRegion> region(regions[0]);
      VxGeVector3d normal;
      EXPECT_EQ(region->getNormal(normal), 0);
      EXPECT_TRUE(normal.isEqualTo(one.normal)) << normal.x << ' ' << normal.y << ' ' << normal.z;
    }
}

// A region given as input must come back as a separate object, with the first one left intact for
// its owner to delete.
TEST_F(RegionsFromCurves, ARegionIsCopied)
{
  const Curves sides = rectangle(0, 0, 10, 5);
  VxArray<VxDbEntity*> curves;
  for (VxDbEntity* side : sides)
    curves.append(side);
  VxArray<VxDbRegion*> first, second;
  EXPECT_EQ(VxDbRegion::createFromCurves(curves, first), 0);
  ASSERT_EQ(first.length(), 1);
  curves.removeAll();
  curves.append(first[0]);
  EXPECT_EQ(VxDbRegion::createFromCurves(curves, second), 0);
  ASSERT_EQ(second.length(), 1);
  EXPECT_NE(second[0], first[0]);
  // The first region goes before the second is measured, so the test fails if the copy still
  // depends on it.
  delete first[0];
  EXPECT_NEAR(sortedAreas(second)[0], 50, 1e-9);
  delete second[0];
  for (VxDbEntity* side : sides)
    delete side;
}

namespace {

struct ErasingHost : VxDbHostApplicationServices
{
  int16_t eraseSource() const override { return 1; }
};

// Runs the host's command on entities of a drawing, and records its messages.
struct Command
{
  VxDbDatabase db;
  std::vector<VxDbObjectId> ids;
  std::vector<VxDbRegion*> regions;
  // Maps a new region to the entities that it was made from, with one entry for each of them.
  std::multimap<VxDbObject*, VxDbObject*> sources;
  std::wstring printed;
  Velt::ErrorStatus status = Velt::Ok;

  Command(const Curves& curves, bool fromApi)
  {
    VxDbHostApplicationServices*& host = *VxDbHostApplicationServices::getRefPtr();
    VxDbHostApplicationServices* const before = host;
    ErasingHost erasing;
    // This points to a local object, so the former host has to be put back before the constructor
    // ends.
    host = &erasing;
    vxutSetOutput([this](const wchar_t* text) { printed += text; });
    VxRxSet entities, made;
    for (VxDbEntity* curve : curves)
    {
      VxDbObjectId id;
      EXPECT_EQ(db.addVxDbObject(curve, id), 0);
      ids.push_back(id);
      entities.add(curve);
    }
    // The flag decides whether the sources are erased, so it is set just around the call and is
    // true again afterwards.
    setIsCalledFromApi(fromApi);
    status = createRegionsFromEntities(&entities, true, made, sources);
    setIsCalledFromApi(true);
    for (const std::unique_ptr<VxRxSetIterator> next(made.newIterator()); !next->done(); next->next())
      regions.push_back(static_cast<VxDbRegion*>(next->object()));
    // The curves were left open by adding them to the database and stay open while the command
    // works on them.
    for (VxDbEntity* curve : curves)
      curve->close();
    vxutSetOutput({});
    host = before;
  }
  // The regions were not added to the database, so they are deleted here.
  ~Command()
  {
    for (VxDbRegion* region : regions)
      delete region;
  }
};

}   // namespace

// The first four ids are the sides of the rectangle. They are erased when the call does not come
// from the API; the loose line and the point bound nothing and stay in both cases.
TEST_F(RegionsFromCurves, SourcesAreErasedForTheCommandAlone)
{
  for (const bool fromApi : {false, true})
  {
    const Command command(joined({rectangle(0, 0, 10, 5), {line(-2, 0, 0, 0), new VxDbPoint({0, 0, 0})}}), fromApi);
    EXPECT_EQ(command.status, 0);
    ASSERT_EQ(command.regions.size(), 1u);
    EXPECT_EQ(command.sources.count(command.regions[0]), 4u);
    for (size_t i = 0; i < command.ids.size(); ++i)
      EXPECT_EQ(command.ids[i].isErased(), !fromApi && i < 4) << i;
    EXPECT_EQ(command.printed, L"1 object cannot bound a region.\n1 loop found.\n1 region made.\n");
  }
}

// The status reports the failure even though the rectangle still makes its region, so callers must
// look at the regions as well as at the status.
TEST_F(RegionsFromCurves, OneBadLoopLeavesTheOthers)
{
  // Curves are not divided where they intersect, so the second loop intersects itself and makes no region.
  const Command command(
    joined({rectangle(0, 0, 10, 5), {line(20, 0, 24, 4), line(24, 4, 24, 0), line(24, 0, 20, 4), line(20, 4, 20, 0)}}),
    true);
  EXPECT_EQ(command.status, Velt::InvalidInput);
  EXPECT_EQ(command.regions.size(), 1u);
  EXPECT_NE(command.printed.find(L"1 loop made no region:\n  1 loop: curves cross"), std::wstring::npos);
  EXPECT_NE(command.printed.find(L"1 region made."), std::wstring::npos);

  const Command straight({line(0, 0, 1, 0), line(2, 0, 3, 0)}, true);
  EXPECT_EQ(straight.status, Velt::InvalidInput);
  EXPECT_NE(straight.printed.find(L"lie on one line"), std::wstring::npos);
}

// An area of 0 in the table means that no region is expected, whatever the status: the spline
// crosses itself and yields none, although the call returns Ok. The arc that lacks 1e-8 degrees of
// a full turn counts as closed, while the arc of one radian does not.
TEST_F(RegionsFromCurves, OneClosedCurve)
{
  VxGePoint3dArray eight = pointsOf({{0, 0, 0}, {4, 4, 0}, {4, 0, 0}, {0, 4, 0}, {0, 0, 0}});
  const struct
  {
    EntityPtr entity;
    Velt::ErrorStatus status;
    double area;
  } cases[] = {
    {EntityPtr(new VxDbCircle({0, 0, 0}, {0, 0, -1}, 2)), Velt::Ok, 4 * M_PI},
    {EntityPtr(new VxDbArc({0, 0, 0}, 2, 0, 1)), Velt::KernelFailure, 0},
    {EntityPtr(new VxDbArc({0, 0, 0}, 1, 0, 359.99999999 * M_PI / 180)), Velt::Ok, M_PI},
    {EntityPtr(new VxDbSpline(eight)), Velt::Ok, 0},
    {nullptr, Velt::InvalidInput, 0},
  };
  for (const auto& one : cases)
  {
    // Starts as null so that a call that makes no region can be told from one that does.
    VxDbRegion* region = nullptr;
    EXPECT_EQ(convertEntity2Region(one.entity.get(), false, false, region), one.status);
    EXPECT_EQ(region != nullptr, one.area > 0);
    double area = 0;
    if (region)
      region->getArea(area);
    EXPECT_NEAR(area, one.area, 1e-6);
    delete region;
  }
}
