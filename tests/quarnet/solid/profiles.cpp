// Tests of creating solids from regions, curves and surfaces.
#include "../modelledSolids.h"

#include "dbPolyline.h"
#include "dbSpline.h"
#include "mesh/dbSubDMesh.h"
#include "region/dbRegion.h"
#include "solid/dbImp3dSolid.h"
#include "solid/extrusionPath.h"
#include "surfaces/dbSurface.h"

#include <cmath>

namespace {

using Profiles = DrawnSolids;
using RegionPtr = std::unique_ptr<VxDbRegion>;

const VxGeVector3d up = VxGeVector3d::kZAxis;

// Taking an rvalue lets callers pass a temporary curve, whose address is needed just during the
// call. The caller owns the result, which is null if no region was made.
RegionPtr regionOf(VxDbEntity&& curve)
{
  VxArray<VxDbEntity*> curves;
  VxArray<VxDbRegion*> regions;
  curves.append(&curve);
  EXPECT_EQ(VxDbRegion::createFromCurves(curves, regions), 0);
  return RegionPtr(regions.isEmpty() ? nullptr : regions[0]);
}

RegionPtr rectangle(double left, double bottom, double width, double height)
{
  const double right = left + width, top = bottom + height;
  return regionOf(VxDb3dPolyline(
    VxDb::kSimplePoly, pointsOf({{left, bottom, 0}, {right, bottom, 0}, {right, top, 0}, {left, top, 0}}), true));
}

RegionPtr disk(double radius)
{
  return regionOf(VxDbCircle(VxGePoint3d::kOrigin, up, radius));
}

}   // namespace

TEST_F(Profiles, RegionsExtruded)
{
  const RegionPtr plain = rectangle(0, 0, 10, 5), square = rectangle(-5, -5, 10, 10),
                  pierced = rectangle(-5, -5, 10, 10);
  ASSERT_EQ(pierced->booleanOper(VxDb::kBoolSubtract, disk(2).get()), 0);
  // The sides move in by 0.2 per unit of height. At height 5 the square of side 10 ends with side
  // 8, so the volume is 5 / 3 * (100 + 80 + 64) = 406.667. The hole widens from radius 2 to 3 and
  // takes away pi * 5 / 3 * (4 + 6 + 9) = 99.484. At height 30 the square fails, as its sides meet
  // at 25 already.
  const double narrowing = std::atan(0.2), least = VxModeler::Query::resabs();
  const struct
  {
    const VxDbRegion* region;
    double height, taper;
    Velt::ErrorStatus status;
    double volume;
  } cases[] = {
    {plain.get(), 10, 0, Velt::Ok, 500},
    {plain.get(), -10, least / 2, Velt::Ok, 500},
    {square.get(), 5, narrowing, Velt::Ok, 406.667},
    {pierced.get(), 5, narrowing, Velt::Ok, 307.183},
    {square.get(), 30, narrowing, Velt::KernelFailure, 0},
    {plain.get(), least / 2, 0, Velt::SizeOutOfRange, 0},
    {plain.get(), 10, pi / 2, Velt::SizeOutOfRange, 0},
    {nullptr, 10, 0, Velt::InvalidInput, 0},
  };
  for (const auto& one : cases)
  {
    // The index is a difference of addresses, so the loop must bind a reference: a copy would not
    // lie in the array.
    SCOPED_TRACE(&one - cases);
    VxDb3dSolid solid;
    EXPECT_EQ(solid.extrude(one.region, one.height, one.taper), one.status);
    EXPECT_NEAR(volumeOf(solid), one.volume, 1e-3);
    if (one.status == 0)
    {
      VxDbExtents extents;
      EXPECT_EQ(solid.getGeomExtents(extents), 0);
      // The volume is the same upwards and downwards, so the box has to show which way the region
      // went.
      EXPECT_EQ(extents.minPoint().z < -1, one.height < 0);
    }
  }
}

TEST_F(Profiles, RegionsExtrudedAlongPaths)
{
  // The disk has the area pi, so the volume is pi times the length of the path: 5 * pi * pi =
  // 49.348 for the quarter arc, and 20 * pi for the bent path from whichever end it is drawn. A
  // path 50 units away counts like one at the disk, and the taper does not change the volume along
  // the closed ring.
  const RegionPtr region = disk(1);
  const VxDbArc arc({10, 0, 0}, VxGeVector3d::kYAxis, 10, 0, pi / 2);
  const VxGePoint3d origin, corner(0, 0, 10), far(10, 0, 10);
  const VxDb3dPolyline bent(VxDb::kSimplePoly, pointsOf({origin, corner, far}), false),
    backwards(VxDb::kSimplePoly, pointsOf({far, corner, origin}), false);
  const VxDbLine away({50, 0, 0}, {50, 0, 10}), flat(origin, {10, 0, 0});
  const VxDbCircle ring({10, 0, 0}, VxGeVector3d::kYAxis, 10);
  const VxDbSpline wave(pointsOf({origin, {3, 0, 10}, {0, 0, 20}}), up, up);
  double end = 0, length = 0;
  // The end parameter must be read first, because the length is measured up to it. A nonzero
  // status of either call stops the test.
  ASSERT_FALSE(wave.getEndParam(end) || wave.getDistAtParam(end, length));
  const struct
  {
    const VxDbCurve& path;
    double taper;
    Velt::ErrorStatus status;
    double volume;
  } cases[] = {
    {arc, 0, Velt::Ok, 49.348},          {bent, 0, Velt::Ok, 62.832},
    {backwards, 0, Velt::Ok, 62.832},    {away, 0, Velt::Ok, 10 * pi},
    {ring, 0.1, Velt::Ok, 20 * pi * pi}, {wave, 0, Velt::Ok, length * pi},
    {flat, 0, Velt::KernelFailure, 0},   {bent, pi / 2, Velt::SizeOutOfRange, 0},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    VxDb3dSolid solid;
    EXPECT_EQ(solid.extrudeAlongPath(region.get(), &one.path, one.taper), one.status);
    EXPECT_NEAR(volumeOf(solid), one.volume, 1e-3);
  }
}

TEST_F(Profiles, PathsAreChecked)
{
  // A path may leave a plane, but must be open and must not cross itself. In the last case the
  // side from (9, 9) to (5, -5) meets the first side near x = 6.4.
  const struct
  {
    VxArray<VxGePoint3d> points;
    bool closed, isPath;
    VxDb::PolyType type = VxDb::kSimplePoly;
  } cases[] = {
    {pointsOf({{0, 0, 0}, {9, 0, 0}, {9, 9, 5}}), false, true},
    {pointsOf({{0, 0, 0}, {9, 0, 0}, {9, 9, 5}, {0, 9, 0}}), true, false},
    {pointsOf({{0, 0, 0}, {9, 0, 0}, {9, 9, 5}, {0, 9, 0}}), false, false, VxDb::kCubicSplinePoly},
    {pointsOf({{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {5, -5, 0}}), false, false},
  };
  for (const auto& one : cases)
  {
    BODY* wire = nullptr;
    const VxDb3dPolyline path(one.type, one.points, one.closed);
    EXPECT_EQ(pathIsValid(&path, wire), one.isPath) << &one - cases;
    EXPECT_EQ(wire != nullptr, one.isPath);
    // An accepted path hands out a wire that the caller must delete. For a refused path the
    // pointer is still null here.
    VxModeler::Base::deleteEntity(wire);
  }
  BODY* wire = nullptr;
  EXPECT_FALSE(pathIsValid(nullptr, wire));
  EXPECT_FALSE(pathIsValid(std::make_unique<VxDbSpline>(cases[3].points).get(), wire)) << "a loop";
}

TEST_F(Profiles, RegionsRevolved)
{
  // The region has the area 2 and its centroid at x = 4, so the volume is 8 times the angle.
  // Angles of 7 and -7 count as a full turn, 16 * pi. An axis at z = 7 gives the same volume as
  // one in the region's plane.
  const RegionPtr region = rectangle(3, 0, 2, 1);
  const VxGeVector3d y = VxGeVector3d::kYAxis;
  const struct
  {
    VxGePoint3d point;
    VxGeVector3d axis;
    double angle;
    Velt::ErrorStatus status;
    double volume;
  } cases[] = {
    {{0, 0, 0}, y, 2 * pi, Velt::Ok, 16 * pi},  {{0, 0, 7}, y, 7, Velt::Ok, 16 * pi},
    {{0, 0, 0}, y, -7, Velt::Ok, 16 * pi},      {{0, 0, 0}, y, pi / 2, Velt::Ok, 4 * pi},
    {{4, 0, 0}, y, 1, Velt::RevolveFailed, 0},  {{0, 0, 0}, up, 1, Velt::InvalidInput, 0},
    {{0, 0, 0}, y, 0, Velt::SizeOutOfRange, 0},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    VxDb3dSolid solid;
    EXPECT_EQ(solid.revolve(region.get(), one.point, one.axis, one.angle), one.status);
    EXPECT_NEAR(volumeOf(solid), one.volume, 1e-3);
  }
}

TEST_F(Profiles, CurvesWithThickness)
{
  VxDbCircle circle(VxGePoint3d::kOrigin, up, 2);
  VxDbLine line(VxGePoint3d::kOrigin, {10, 0, 0});
  VxDbPolyline wide;
  wide.addVertexAt(0, {0, 0}, 0, 2, 2);
  wide.addVertexAt(1, {10, 0}, 0, 2, 2);
  VxDb3dSolid solid;
  EXPECT_EQ(solid.createFrom(&circle), Velt::InvalidInput) << "flat";
  EXPECT_EQ(circle.setThickness(10), 0);
  EXPECT_EQ(line.setThickness(10), 0);
  EXPECT_EQ(wide.setThickness(5), 0);
  EXPECT_EQ(solid.createFrom(&line), Velt::InvalidInput);
  EXPECT_EQ(solid.createFrom(nullptr), Velt::InvalidInput);
  EXPECT_TRUE(solid.isNull());
  EXPECT_EQ(solid.createFrom(&circle), 0);
  EXPECT_NEAR(volumeOf(solid), 40 * pi, 1e-3);
  // The solid still holds the cylinder and gets the new body in its place, 10 long, 2 wide and 5
  // high.
  EXPECT_EQ(solid.createFrom(&wide), 0);
  EXPECT_NEAR(volumeOf(solid), 100, 1e-6);
}

TEST_F(Profiles, SurfacesThatClose)
{
  const SolidPtr source = cube();
  VxDbSurface closed, open;
  BODY* const skin = source->KELBodyCopy();
  // The cube's skin becomes a sheet, which has no volume itself but closes around 1000. The disk
  // closes around nothing.
  ASSERT_TRUE(VxModeler::Topo::convertToDoubleSidedSheet(skin));
  ASSERT_EQ(closed.setKELBody(skin), 0);
  ASSERT_EQ(open.setKELBody(VxModeler::Create::planarDiskBody(VxGePoint3d::kOrigin, up, 5)), 0);
  VxDb3dSolid solid;
  EXPECT_EQ(solid.createFrom(&open), Velt::InvalidInput);
  EXPECT_EQ(solid.createFrom(&closed), 0);
  EXPECT_NEAR(volumeOf(solid), 1000, 1e-6);
  EXPECT_EQ(solid.createFrom(&closed), Velt::InvalidInput) << "only into an empty solid";
}

TEST_F(Profiles, MeshesBecomeSmooth)
{
  VxDbSubDMesh mesh;
  VxDb3dSolid solid;
  EXPECT_EQ(solid.createFrom(&mesh), Velt::NoMeshData);
  ASSERT_EQ(mesh.setBox(10, 10, 10, 1, 1, 1, 4), 0);
  double volume = 0;
  EXPECT_EQ(mesh.computeVolume(volume), 0);
  EXPECT_EQ(solid.createFrom(&mesh), 0);
  EXPECT_NEAR(volumeOf(solid), volume, 0.01 * volume);
}

TEST_F(Profiles, WhatEntitiesEnclose)
{
  const VxGeVector3d x = VxGeVector3d::kXAxis, y = VxGeVector3d::kYAxis;
  const std::pair<VxGeVector3d, double> turns[] = {{x, 0},       {x, pi / 2}, {x, pi},
                                                   {x, -pi / 2}, {y, pi / 2}, {y, -pi / 2}};
  std::vector<RegionPtr> sides;
  for (const auto& [axis, angle] : turns)
  {
    sides.push_back(rectangle(-5, -5, 10, 10));
    // The right matrix acts first: the square is lifted to z = 5, then turned about the origin
    // onto one side of a cube. In the other order the squares would not enclose it.
    EXPECT_EQ(sides.back()->transformBy(VxGeMatrix3d::rotation(angle, axis) * VxGeMatrix3d::translation(up * 5)), 0);
  }
  VxArray<VxDbEntity*> limits;
  const VxArray<int> flags;
  VxDbLine line;
  VxDb3dSolid solid;
  // Alone the line is an error. It stays first in the list when the sides follow, and does not
  // disturb them.
  limits.append(&line);
  EXPECT_EQ(solid.createSculptedSolid(limits, flags), Velt::InvalidInput);
  for (const RegionPtr& side : sides)
    limits.append(side.get());
  EXPECT_EQ(solid.createSculptedSolid(limits, flags), 0);
  EXPECT_NEAR(volumeOf(solid), 1000, 1e-6);

  // Leaves the line and three sides, which enclose nothing.
  limits.setLogicalLength(4);
  EXPECT_EQ(solid.createSculptedSolid(limits, flags), Velt::KernelFailure);
  // The setting outlives this test, so it is put back below. While it is 0, the same call reports
  // success.
  const Int16 check = getSolidCheckValue();
  EXPECT_EQ(setSolidCheckValue(0), 0);
  EXPECT_EQ(solid.createSculptedSolid(limits, flags), 0);
  setSolidCheckValue(check);
  EXPECT_NEAR(volumeOf(solid), 1000, 1e-6) << "what encloses nothing leaves the solid alone";
}
