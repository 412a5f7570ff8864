// Regions as entities of the drawing.
#include "flatRegions.h"

#include "body/dbImpModelerGeometry.h"
#include "dbConvert.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbUndo.h"
#include "giMarker.h"
#include "vxText.h"

#include <algorithm>
#include <cmath>

namespace {

// Checks regions mainly by numbers that can be worked out by hand from rectangles: areas,
// perimeters, moments and points of intersection. The tests cover combining, measuring, meeting
// curves, markers, moved edges and the printed listing. Regions are held by RegionPtr until they
// are posted; from then on the drawing owns them and they have to be opened and closed.
class Regions : public KernelTest
{};

}   // namespace

TEST_F(Regions, Combined)
{
  // Two squares of side 10, the second moved along x. A shift of 5 unites them to 15 by 10, with
  // area 150 and perimeter 50, and leaves 5 by 10 for the other two operations. A shift of 20
  // leaves nothing in common.
  const struct
  {
    VxDb::BoolOperType operation;
    double shift, area, perimeter;
  } cases[] = {
    {VxDb::kBoolUnite, 5, 150, 50},
    {VxDb::kBoolIntersect, 5, 50, 30},
    {VxDb::kBoolSubtract, 5, 50, 30},
    {VxDb::kBoolIntersect, 20, 0, 0},
  };
  for (const auto& one : cases)
    for (const bool isMirrored : {false, true})
    {
      SCOPED_TRACE(isMirrored);
      const RegionPtr own = rectangle({0, 0, 0}, 10, 10), other = rectangle({one.shift, 0, 0}, 10, 10);
      if (isMirrored)
      {
        // The plane x = 5 maps the square onto itself, so the expected numbers stay the same while
        // the body has gone through a reflection.
        ASSERT_EQ(own->transformBy(VxGeMatrix3d::mirroring(VxGePlane({5, 0, 0}, VxGeVector3d::kXAxis))), 0);
      }
      EXPECT_EQ(own->booleanOper(one.operation, other.get()), 0);
      // Starts at -1 so that the 0 expected of an empty result must really have been written.
      double perimeter = -1;
      EXPECT_EQ(own->getPerimeter(perimeter), 0);
      EXPECT_NEAR(areaOf(*own), one.area, 1e-6);
      EXPECT_NEAR(perimeter, one.perimeter, 1e-6);
      // A successful operation uses up the other region and leaves it empty, even where the two
      // had nothing in common.
      EXPECT_TRUE(other->isNull());
      EXPECT_EQ(own->isNull(), one.area == 0);
    }
}

// The last rectangle shares a part of an edge with the others, and also intersects them elsewhere.
TEST_F(Regions, UnitedWhereNotAllBordersAreAlike)
{
  struct Place
  {
    double left, right, low, high;
  };
  // In the first case 24 + 36 - 10 gives 50 for two overlapping rectangles, and the last one adds
  // 4. In the second the first two lie apart, so the region has two pieces until the third touches
  // both: 3 + 2 + 12 - 1 = 16. The last adds 5 - 1 = 4 and fills the gap between them. Neither
  // outline has a notch, so the perimeter is that of the surrounding box, 2 * (8 + 8) and 2 * (6 +
  // 7).
  const struct
  {
    std::vector<Place> places;
    double area, perimeter;
  } cases[] = {
    {{{2, 8, 1, 5}, {3, 9, 3, 9}, {8, 10, 1, 3}}, 54, 32},                // shares a part of an edge
    {{{2, 3, 1, 4}, {0, 1, 1, 3}, {0, 2, 2, 8}, {1, 6, 1, 2}}, 20, 26},   // crosses the region
  };
  for (const auto& one : cases)
  {
    // The distance from the start of the table is the number of the case.
    SCOPED_TRACE(&one - cases);
    // Null until the first rectangle is moved in; the later ones are united with it in the order
    // of the table, which decides which borders meet.
    RegionPtr all;
    for (const Place& at : one.places)
    {
      RegionPtr next = rectangle({at.left, at.low, 0}, at.right - at.left, at.high - at.low);
      if (all)
        ASSERT_EQ(all->booleanOper(VxDb::kBoolUnite, next.get()), 0);
      else
        all = std::move(next);
    }
    double perimeter = 0;
    EXPECT_EQ(all->getPerimeter(perimeter), 0);
    EXPECT_NEAR(areaOf(*all), one.area, 1e-6);
    EXPECT_NEAR(perimeter, one.perimeter, 1e-6);
  }
}

TEST_F(Regions, LengthAroundANarrowEllipse)
{
  // Half axes of 10 and 1. The length is 4 * 10 * E(k) with k = sqrt(1 - 0.1 * 0.1), and
  // std::comp_ellint_2 takes k itself and not its square.
  VxDbEllipse ellipse({}, VxGeVector3d::kZAxis, {10, 0, 0}, 0.1);
  VxArray<VxDbRegion*> made;
  ASSERT_EQ(VxDbRegion::createFromCurves(listOf<VxDbEntity*>({&ellipse}), made), 0);
  // Takes over the region that createFromCurves made.
  const RegionPtr region(made[0]);
  double perimeter = 0;
  EXPECT_EQ(region->getPerimeter(perimeter), 0);
  EXPECT_NEAR(perimeter, 40 * std::comp_ellint_2(std::sqrt(1 - 0.1 * 0.1)), 1e-5);
}

TEST_F(Regions, FacesKeepTheirColoursWhenCombined)
{
  // The squares touch along x = 10. With one colour they merge into a single face; with two the
  // border has to stay, because a face can show one colour only.
  for (const bool alike : {true, false})
  {
    const RegionPtr own = rectangle({0, 0, 0}, 10, 10), other = rectangle({10, 0, 0}, 10, 10);
    own->setColorIndex(1);
    other->setColorIndex(alike ? 1 : 3);
    ASSERT_EQ(own->booleanOper(VxDb::kBoolUnite, other.get()), 0);
    std::vector<UInt16> colours;
    // The body is locked while its faces are read and has to be unlocked again below, before the
    // region is used further.
    const VxModeler::Topo::VxKelBody body(own->getLockedKELBody());
    for (const auto& face : body.getFaces())
    {
      VxCmEntityColor colour;
      // A status other than 0 means that the face has no colour of its own, and the colour of the
      // region counts instead.
      const bool hasOwn = !VxDbKel::getColor(face.entity(), colour);
      colours.push_back(hasOwn ? colour.colorIndex() : own->colorIndex());
    }
    own->unlockKELBody();
    // The order of the faces in the body is not part of what is tested.
    std::sort(colours.begin(), colours.end());
    EXPECT_EQ(colours, alike ? std::vector<UInt16>({1}) : std::vector<UInt16>({1, 3}));
  }
}

TEST_F(Regions, AFailedCombinationChangesNothing)
{
  // The last argument of rectangle is the direction of its height, so this one stands in the plane
  // y = 0 and shares no plane with the other.
  const RegionPtr own = rectangle({0, 0, 0}, 10, 10), upright = rectangle({0, 0, 0}, 10, 5, VxGeVector3d::kZAxis);
  EXPECT_NE(own->booleanOper(VxDb::kBoolUnite, upright.get()), 0);
  EXPECT_NEAR(areaOf(*own), 100, 1e-6);
  // Unlike after a success, the other region must not have been emptied.
  EXPECT_NEAR(areaOf(*upright), 50, 1e-6);
  // A region cannot be combined with itself or with nothing, and neither attempt may change it.
  EXPECT_EQ(own->booleanOper(VxDb::kBoolSubtract, own.get()), Velt::InvalidInput);
  EXPECT_EQ(own->booleanOper(VxDb::kBoolSubtract, nullptr), Velt::InvalidInput);
  EXPECT_NEAR(areaOf(*own), 100, 1e-6);
}

TEST_F(Regions, Plane)
{
  const VxDbRegion empty;
  const RegionPtr upright = rectangle({0, 7, 0}, 10, 5, VxGeVector3d::kZAxis);
  VxGePlane plane;
  VxGeVector3d normal;
  double perimeter = -1;
  // An empty region still answers: its normal is the z axis and its perimeter 0, written over the
  // -1.
  EXPECT_EQ(empty.getNormal(normal), 0);
  EXPECT_EQ(normal, VxGeVector3d::kZAxis);
  EXPECT_EQ(empty.getPerimeter(perimeter), 0);
  EXPECT_EQ(perimeter, 0);
  EXPECT_EQ(upright->getPlane(plane), 0);
  // Parallel, because the normal may point to either side.
  EXPECT_TRUE(plane.normal().isParallelTo(VxGeVector3d::kYAxis));
  EXPECT_NEAR(plane.pointOnPlane().y, 7, 1e-9);
}

TEST_F(Regions, MeasuredInAFrame)
{
  const RegionPtr region = rectangle({20, 30, 7}, 10, 5);
  const VxGeVector3d &x = VxGeVector3d::kXAxis, &y = VxGeVector3d::kYAxis, &z = VxGeVector3d::kZAxis;
  // product starts at 1, so that the expected 0 has to come from the call.
  double perimeter = 0, area = 0, product = 1, moments[2], principal[2], radii[2];
  VxGePoint2d centroid, low, high;
  VxGeVector2d axes[2];
  // Writes into the variables above on each call, so a result must be read or copied before the
  // next one.
  const auto measure = [&](const VxDbRegion& measured, const VxGePoint3d& origin, const VxGeVector3d& first,
                           const VxGeVector3d& second) {
    return measured.getAreaProp(origin, first, second, perimeter, area, centroid, moments, product, principal, axes,
                                radii, low, high);
  };
  // The centre of the rectangle, which makes the centroid and the product of inertia 0 in this
  // frame.
  const VxGePoint3d centre(25, 32.5, 7);
  ASSERT_EQ(measure(*region, centre, x, y), 0);
  // Copies what the first call gave. With width 10 and height 5 the moment about x is 10 * 5^3 /
  // 12 and the one about y is 5 * 10^3 / 12. A radius is the root of moment over area: sqrt(1250 /
  // 12 / 50) = 5 / sqrt(12). The axis is compared without its sign, as it may point either way.
  // The bounds count from the centre.
  const struct
  {
    const char* what;
    double is, should;
  } values[] = {{"area", area, 50},
                {"perimeter", perimeter, 30},
                {"product", product, 0},
                {"centroid", centroid.x, 0},
                {"moment about x", moments[0], 10 * 125 / 12.},
                {"moment about y", moments[1], 5 * 1000 / 12.},
                {"principal moment", principal[0], 10 * 125 / 12.},
                {"principal axis", std::abs(axes[0].x), 1},
                {"radius", radii[0], 5 / std::sqrt(12)},
                {"other radius", radii[1], 10 / std::sqrt(12)},
                {"left", low.x, -5},
                {"bottom", low.y, -2.5},
                {"right", high.x, 5},
                {"top", high.y, 2.5}};
  for (const auto& value : values)
    EXPECT_NEAR(value.is, value.should, 1e-6) << value.what;
  // Extents are in world coordinates, so they show whether measuring in a frame left the region
  // where it was.
  VxDbExtents box;
  EXPECT_EQ(region->getGeomExtents(box), 0);
  EXPECT_TRUE(box.minPoint().isEqualTo({20, 30, 7})) << "the region has moved";

  // Refused are a frame that does not lie in the plane of the region, an axis that is not of unit
  // length, and an origin just 0.001 off the plane.
  EXPECT_EQ(measure(*region, centre, x, z), Velt::InvalidInput);
  EXPECT_EQ(measure(*region, centre, x * 2, y), Velt::InvalidInput);
  EXPECT_EQ(measure(*region, centre + z * 1e-3, x, y), Velt::InvalidInput);
  // An empty region is measured without an error; its area of 0 replaces the 50 from the first
  // call.
  EXPECT_EQ(measure(VxDbRegion(), centre, x, y), 0);
  EXPECT_EQ(area, 0);
  EXPECT_EQ(axes[1].y, 1);
}

TEST_F(Regions, MeasuredTogether)
{
  const RegionPtr one = rectangle({0, 0, 0}, 10, 5), other = rectangle({20, 0, 0}, 10, 5);
  const VxDbRegion empty;
  const auto measure = [](std::initializer_list<const VxDbRegion*> regions, double& area, VxGePoint3d& centroid) {
    double perimeter = 0;
    VxDbExtents extents;
    VxGeVector3d moments, products, principal, axes[3];
    // The elements of an initializer list lie next to each other, so begin() serves as the array
    // of pointers.
    return computeRegionMassProps(regions.begin(), regions.size(), VxGeMatrix3d::kIdentity, area, perimeter, extents,
                                  centroid, moments, products, principal, axes, nullptr);
  };
  double area = 0;
  VxGePoint3d centroid;
  // The empty region adds nothing. The centroids at x = 5 and x = 25 have equal weight, which
  // gives 15.
  EXPECT_EQ(measure({one.get(), &empty, other.get()}, area, centroid), 0);
  EXPECT_NEAR(area, 100, 1e-6);
  EXPECT_TRUE(centroid.isEqualTo({15, 2.5, 0}));
  EXPECT_EQ(measure({one.get(), nullptr}, area, centroid), Velt::InvalidInput);
  // With nothing but empty regions there is no centroid, and the call fails, unlike getAreaProp
  // above.
  EXPECT_EQ(measure({&empty}, area, centroid), Velt::InvalidInput);
}

namespace {

using EntityPtr = std::unique_ptr<VxDbEntity>;

// The direction goes to setUnitDir as it is, so callers pass unit vectors.
EntityPtr xline(const VxGePoint3d& base, const VxGeVector3d& direction)
{
  auto line = std::make_unique<VxDbXline>();
  line->setBasePoint(base);
  line->setUnitDir(direction);
  return line;
}

EntityPtr ray(const VxGePoint3d& base, const VxGeVector3d& direction)
{
  auto made = std::make_unique<VxDbRay>();
  made->setBasePoint(base);
  made->setUnitDir(direction);
  return made;
}

// Orders by x, and by y where x agrees within 1e-6, so that rounding in x does not decide between
// points one above the other. The expected points have to be listed in this order.
VxGePoint3dArray sorted(VxGePoint3dArray points)
{
  std::sort(points.begin(), points.end(), [](const VxGePoint3d& a, const VxGePoint3d& b) {
    return std::abs(a.x - b.x) > 1e-6 ? a.x < b.x : a.y < b.y;
  });
  return points;
}

}   // namespace

TEST_F(Regions, MeetCurves)
{
  const RegionPtr region = rectangle({0, 0, 0}, 10, 5);
  const VxGeVector3d &x = VxGeVector3d::kXAxis, &y = VxGeVector3d::kYAxis, &z = VxGeVector3d::kZAxis;
  const VxGePlane fromAbove(VxGePoint3d::kOrigin, z), fromTheSide(VxGePoint3d::kOrigin, y);
  constexpr double degree = M_PI / 180;
  // The region spans 0 to 10 in x and 0 to 5 in y. A line at y = 1 from 3 to 4 ends inside and
  // meets nothing, but extended it reaches both x = 0 and x = 10. At z = 7 it meets the region
  // only when seen from above, and the points then lie on the region at z = 0. From the side the
  // region shrinks to a segment, and the point found is at the middle of its depth, y = 2.5.
  const struct
  {
    const char* what;
    EntityPtr other;
    // Null means intersecting in space, without a projection.
    const VxGePlane* seenFrom;
    // extended holds the points expected when the other curve, and not the region, may be
    // prolonged.
    std::vector<VxGePoint3d> points, extended;
  } cases[] = {
    {"construction line", xline({50, 2.5, 0}, x), nullptr, {{0, 2.5, 0}, {10, 2.5, 0}}, {{0, 2.5, 0}, {10, 2.5, 0}}},
    {"short line", EntityPtr(new VxDbLine({3, 1, 0}, {4, 1, 0})), nullptr, {}, {{0, 1, 0}, {10, 1, 0}}},
    {"ray from inside", ray({3, 1, 0}, x), nullptr, {{10, 1, 0}}, {{0, 1, 0}, {10, 1, 0}}},
    {"ray that leads away", ray({12, 1, 0}, x), nullptr, {}, {{0, 1, 0}, {10, 1, 0}}},
    {"circle", EntityPtr(new VxDbCircle({5, 5, 0}, z, 2)), nullptr, {{3, 5, 0}, {7, 5, 0}}, {{3, 5, 0}, {7, 5, 0}}},
    {"arc", EntityPtr(new VxDbArc({5, 5, 0}, 2, 30 * degree, 150 * degree)), nullptr, {}, {}},
    {"piece of an ellipse",
     EntityPtr(new VxDbEllipse({5, 5, 0}, z, x * 2, 0.5, 30 * degree, 150 * degree)),
     nullptr,
     {},
     {{3, 5, 0}, {7, 5, 0}}},
    {"region", rectangle({5, 2.5, 0}, 10, 5), nullptr, {{5, 5, 0}, {10, 2.5, 0}}, {{5, 5, 0}, {10, 2.5, 0}}},
    {"line above", EntityPtr(new VxDbLine({3, 1, 7}, {12, 1, 7})), nullptr, {}, {}},
    {"line above, from above",
     EntityPtr(new VxDbLine({3, 1, 7}, {12, 1, 7})),
     &fromAbove,
     {{10, 1, 0}},
     {{0, 1, 0}, {10, 1, 0}}},
    {"line that stands in the sight", EntityPtr(new VxDbLine({3, 1, 7}, {3, 1, 9})), &fromAbove, {}, {}},
    {"upright line, from the side", EntityPtr(new VxDbLine({3, 20, -1}, {3, 20, 1})), &fromTheSide, {{3, 2.5, 0}}, {}},
    {"polyline",
     EntityPtr(new VxDb3dPolyline(VxDb::kSimplePoly, pointsOf({{3, 1, 0}, {12, 1, 0}}), false)),
     nullptr,
     {},
     {}},
  };
  for (const auto& one : cases)
    for (const bool extend : {false, true})
    {
      SCOPED_TRACE(std::string(one.what) + (extend ? ", extended" : ""));
      // Found by the address of the plane. No extended points are given for this view, so the
      // empty list must not be checked.
      if (extend && one.seenFrom == &fromTheSide)
        continue;
      const auto type = extend ? VxDb::kExtendArg : VxDb::kOnBothOperands;
      VxGePoint3dArray found;
      EXPECT_EQ(one.seenFrom ? region->intersectWith(one.other.get(), type, *one.seenFrom, found)
                             : region->intersectWith(one.other.get(), type, found),
                0);
      VxGePoint3dArray fromOther;
      // The curve is now the one that is called, so the same request to prolong it has to be made
      // with kExtendThis.
      const auto turned = extend ? VxDb::kExtendThis : VxDb::kOnBothOperands;
      EXPECT_EQ(one.seenFrom ? one.other->intersectWith(region.get(), turned, *one.seenFrom, fromOther)
                             : one.other->intersectWith(region.get(), turned, fromOther),
                0);
      // Compares the number of points only, as the two directions may list them in another order.
      EXPECT_EQ(fromOther.length(), found.length());
      found = sorted(found);
      const auto& expected = extend ? one.extended : one.points;
      // Must stop here on a difference, since the loop below uses one index for both lists.
      ASSERT_EQ(found.length(), static_cast<int>(expected.size()));
      for (int i = 0; i < found.length(); ++i)
        EXPECT_TRUE(found[i].isEqualTo(expected[i], VxGeTol(1e-6, 1e-6)))
          << found[i].x << ' ' << found[i].y << ' ' << found[i].z;
    }
}

TEST_F(Regions, MeetLinesThatComeFromFarAway)
{
  // The height leans halfway between y and z, so from above the rectangle is 10 wide and 5 /
  // sqrt(2) high.
  const RegionPtr tilted = rectangle({1e5, 2e5, 3e5}, 10, 5, VxGeVector3d(0, 1, 1).normal());
  const VxGePlane fromAbove(VxGePoint3d::kOrigin, VxGeVector3d::kZAxis);
  // Lies 200000 units before the region and 300000 below it, yet at x + 3 it passes between the
  // sides and has to cross both remaining edges.
  const VxGePoint3d base(1e5 + 3, 0, 0);
  for (const EntityPtr& line : {xline(base, VxGeVector3d::kYAxis), ray(base, VxGeVector3d::kYAxis)})
  {
    VxGePoint3dArray found;
    EXPECT_EQ(tilted->intersectWith(line.get(), VxDb::kOnBothOperands, fromAbove, found), 0);
    EXPECT_EQ(found.length(), 2);
  }
}

TEST_F(Regions, MeetWhereTheyAreMarked)
{
  const RegionPtr region = rectangle({0, 0, 0}, 10, 5);
  const auto line = xline({0, 2.5, 0}, VxGeVector3d::kXAxis);
  const VxDbSubentId right = partAt(*region, VxDb::kEdgeSubentType, {10, 2.5, 0}),
                     corner = partAt(*region, VxDb::kVertexSubentType, {0, 0, 0});
  const Int64 edgeMarker = SolidGsMarker::indexToEdgeMarker(static_cast<UInt32>(right.index()), 0),
              cornerMarker = SolidGsMarker::indexToVertexMarker(static_cast<UInt32>(corner.index()), 0);
  // A marker of 0 sets no limit: the line crosses x = 0 and x = 10 and gives 2 points. With the
  // marker of the right edge only the crossing at x = 10 is left.
  const struct
  {
    const VxDbEntity* other;
    Int64 own, others;
    int count;
  } cases[] = {{line.get(), 0, 0, 2},
               {line.get(), edgeMarker, 0, 1},
               {line.get(), cornerMarker, 0, 1},
               {region.get(), 0, 0, 4},
               {region.get(), edgeMarker, edgeMarker, 2},
               {region.get(), edgeMarker, cornerMarker, 3}};
  for (const auto& one : cases)
  {
    VxGePoint3dArray found;
    EXPECT_EQ(region->intersectWith(one.other, VxDb::kOnBothOperands, found, one.own, one.others), 0);
    EXPECT_EQ(found.length(), one.count);
  }
  int count = 0;
  VxDbFullSubentPath* paths = nullptr;
  VxArray<Int64> markers;
  // An edge marker cannot be asked for a face. The next calls go from the marker to a path and
  // back, and must end at the same marker.
  EXPECT_EQ(region->getSubentPathsAtGsMarker(VxDb::kFaceSubentType, edgeMarker, {}, {}, count, paths),
            Velt::WrongSubentType);
  EXPECT_EQ(region->getSubentPathsAtGsMarker(VxDb::kEdgeSubentType, edgeMarker, {}, {}, count, paths), 0);
  ASSERT_EQ(count, 1);
  EXPECT_EQ(region->getGsMarkersAtSubentPath(paths[0], markers), 0);
  // The array belongs to the caller. It is freed before the next ASSERT, which could leave the
  // test.
  delete[] paths;
  ASSERT_EQ(markers.length(), 1);
  EXPECT_EQ(markers[0], edgeMarker);
  EXPECT_EQ(region->getGsMarkersAtSubentPath({{}, VxDb::kFaceSubentType, 1}, markers), Velt::WrongSubentType);
}

TEST_F(Regions, AMovedEdgeMakesANewRevision)
{
  VxDbDatabase drawing;
  VxDbRegion* region = rectangle({0, 0, 0}, 10, 5).release();
  ASSERT_EQ(vxdbPostToDb(region, &drawing), 0);
  const VxDbObjectId id = region->objectId();
  region->close();
  // Opens the region for the length of one statement and returns a copy of the identifier, so it
  // must not be called while the region is open for writing.
  const auto revision = [&] {
    return VxDbObjectPointer<VxDbRegion>(id)->imp<VxDbImpModelerGeometry>()->revisionGuid().guid();
  };
  const GUID before = revision();
  {
    // The block closes the region again, which has to happen before its revision is read and the
    // change undone.
    const VxDbObjectPointer<VxDbRegion> opened(id, VxDb::kForWrite);
    VxArray<VxDbFullSubentPath> paths;
    paths.append({id, partAt(*opened.object(), VxDb::kEdgeSubentType, {10, 2.5, 0})});
    EXPECT_EQ(opened->transformSubentPathsBy(paths, VxGeMatrix3d::translation({2, 0, 0})), 0);
    // The right edge moves from x = 10 to x = 12, and 12 * 5 is 60.
    EXPECT_NEAR(areaOf(*opened.object()), 60, 1e-6);
    // The region has no edge 99, so the path leads to no object.
    paths[0] = {id, VxDb::kEdgeSubentType, 99};
    EXPECT_EQ(opened->transformSubentPathsBy(paths, VxGeMatrix3d::translation({2, 0, 0})), Velt::NoObject);
  }
  EXPECT_FALSE(before == revision());
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaOf(*VxDbObjectPointer<VxDbRegion>(id).object()), 50, 1e-6);
}

TEST_F(Regions, StayFlat)
{
  // A square with its upper right quarter cut out, which leaves 100 - 25 = 75.
  const RegionPtr corner = rectangle({0, 0, 0}, 10, 10), notch = rectangle({5, 5, 0}, 5, 5);
  ASSERT_EQ(corner->booleanOper(VxDb::kBoolSubtract, notch.get()), 0);
  VxArray<VxDbFullSubentPath> paths;
  // The id is null because this region is in no drawing.
  paths.append({VxDbObjectId(), partAt(*corner, VxDb::kEdgeSubentType, {10, 2.5, 0})});
  EXPECT_EQ(corner->transformSubentPathsBy(paths, VxGeMatrix3d::translation({0, 0, 2})), 0);
  // Raising the edge at x = 10 by 2 gives a slope of 2 / 10 = 0.2. The area grows by sqrt(1 +
  // 0.2^2), over the whole region and not just beside the edge.
  EXPECT_NEAR(areaOf(*corner), 75 * std::hypot(1, 0.2), 1e-6) << "tilted as a whole";
}

TEST_F(Regions, Listed)
{
  VxDbDatabase drawing;
  VxDbRegion* region = rectangle({0, 0, 0}, 12, 24).release();
  ASSERT_EQ(vxdbPostToDb(region, &drawing), 0);
  // With 4 the lengths come in feet and inches and the area also in square feet: 72 is 6 feet, and
  // 288 / 144 is 2. With 2 they are plain decimals.
  for (const int units : {2, 4})
  {
    std::wstring printed;
    drawing.setLunits(static_cast<Int16>(units));
    vxutSetOutput([&printed](const wchar_t* text) { printed += text; });
    region->list();
    // Removes the function that refers to printed, which ends with this round of the loop.
    vxutSetOutput({});
    EXPECT_NE(printed.find(units == 4 ? L"Area: 288.0000 (2.0000000000 square feet)\n" : L"Area: 288.0000\n"),
              std::wstring::npos);
    EXPECT_NE(printed.find(units == 4 ? L"Perimeter: 6'-0\"\n" : L"Perimeter: 72.0000\n"), std::wstring::npos);
    EXPECT_NE(printed.find(units == 4 ? L"Upper bound  X = 1'-0\"  Y = 2'-0\"  Z = 0\"\n"
                                      : L"Upper bound  X = 12.0000  Y = 24.0000  Z = 0.0000\n"),
              std::wstring::npos);
  }
  // The region has stayed open since it was posted and has to be closed before the drawing is
  // destroyed.
  region->close();
}
