// Tests of converting polylines with a width to regions.
#include "solid/widePolylines.h"

#include "dbPolyline.h"
#include "kernelTest.h"
#include "region/dbRegion.h"

namespace {

using CurvePtr = std::unique_ptr<VxDbCurve>;

// Builds straight-sided wide polylines of both kinds and checks their conversion to regions and
// the test for a constant width. Both tests run through tables, in which a row holds the polyline,
// the expected status and the expected values. The rows that fail matter as much as the others,
// since they fix which status belongs to which obstacle.
CurvePtr wide(std::initializer_list<VxGePoint2d> points, bool closed, double startWidth, double endWidth)
{
  auto polyline = std::make_unique<VxDbPolyline>();
  for (const VxGePoint2d& point : points)
    polyline->addVertexAt(polyline->numVerts(), point, 0, startWidth, endWidth);
  polyline->setClosed(closed);
  return polyline;
}

// A line of length 10 with two vertices. The widths agree except for the end width of the last
// vertex, so a difference there is the sole thing that can make the width vary.
CurvePtr wide2d(double defaultWidth, double lastWidth)
{
  auto polyline = std::make_unique<VxDb2dPolyline>();
  polyline->setDefaultStartWidth(defaultWidth);
  polyline->setDefaultEndWidth(defaultWidth);
  polyline->appendVertex({{0, 0, 0}, 0, defaultWidth, defaultWidth});
  polyline->appendVertex({{10, 0, 0}, 0, defaultWidth, lastWidth});
  return polyline;
}

class WidePolylines : public KernelTest
{};

}   // namespace

// The area is length times width, as corners are mitred: the L gains 1 outside its corner and
// loses 1 inside, and the ring is 12 x 12 - 8 x 8 = 80. The waist is 2 high, but a width of 3
// reaches 1.5 inwards from both sides, so the inner borders would cross.
TEST_F(WidePolylines, Areas)
{
  const struct
  {
    const char* what;
    CurvePtr polyline;
    Velt::ErrorStatus status;
    double area;
  } cases[] = {
    {"straight", wide({{0, 0}, {10, 0}}, false, 2, 2), Velt::Ok, 20},
    {"an L", wide({{0, 0}, {10, 0}, {10, 10}}, false, 2, 2), Velt::Ok, 40},
    {"a ring", wide({{0, 0}, {10, 0}, {10, 10}, {0, 10}}, true, 2, 2), Velt::Ok, 80},
    {"a ring whose ends merely meet", wide({{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}}, false, 2, 2), Velt::Ok, 80},
    {"2D", wide2d(1, 1), Velt::Ok, 10},
    {"changing", wide({{0, 0}, {10, 0}}, false, 2, 1), Velt::NotApplicable, 0},
    {"2D, changing at one vertex", wide2d(1, 2), Velt::NotApplicable, 0},
    {"no width", wide({{0, 0}, {10, 0}}, false, 0, 0), Velt::InvalidInput, 0},
    {"crossing itself", wide({{0, 0}, {10, 10}, {10, 0}, {0, 10}}, false, 1, 1), Velt::InvalidInput, 0},
    {"a ring too wide for its waist",
     wide({{0, 0}, {4, 0}, {4, 1}, {8, 1}, {8, 0}, {12, 0}, {12, 4}, {8, 4}, {8, 3}, {4, 3}, {4, 4}, {0, 4}}, true, 3,
          3),
     Velt::InvalidInput, 0},
    {"no polyline", CurvePtr(new VxDbLine({0, 0, 0}, {1, 0, 0})), Velt::InvalidInput, 0},
    {"nothing", nullptr, Velt::InvalidInput, 0},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    VxDbRegion* region = nullptr;
    EXPECT_EQ(vxdbiCreateRegionFromWidePolyline(one.polyline.get(), region), one.status);
    // An area of 0 marks the rows that must fail, and these must leave the pointer null.
    EXPECT_EQ(region != nullptr, one.area > 0);
    double area = 0;
    if (region)
      region->getArea(area);
    EXPECT_NEAR(area, one.area, 1e-6);
    // The caller owns the region.
    delete region;
  }
}

// A width of 0 counts as constant for one kind of polyline but not for the other, though both
// succeed. If the widths differ, the call fails but still reports the first width.
TEST_F(WidePolylines, ConstantWidth)
{
  const struct
  {
    CurvePtr polyline;
    Velt::ErrorStatus status;
    bool constant;
    double width;
  } cases[] = {
    {wide({{0, 0}, {10, 0}}, false, 2, 2), Velt::Ok, true, 2},
    {wide({{0, 0}, {10, 0}}, false, 0, 0), Velt::Ok, true, 0},
    {wide2d(0, 0), Velt::Ok, false, 0},
    {wide2d(1, 2), Velt::InvalidInput, false, 1},
  };
  for (const auto& one : cases)
  {
    bool constant = true;
    // Starts with values that no row expects, so that a result left unset is noticed.
    double width = -1, thickness = -1;
    EXPECT_EQ(vxdbiAnalyzeWidePolylineForConstantWidth(one.polyline.get(), constant, width, thickness), one.status);
    EXPECT_EQ(constant, one.constant);
    EXPECT_EQ(width, one.width);
    EXPECT_EQ(thickness, 0);
  }
}
