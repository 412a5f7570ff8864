// Tests of the options of sweeps, revolutions and lofts: what they make the kernel do, and what their checks report.
#include "surfaces/options/dbImpSweepOptions.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"

#include "dbPolyline.h"
#include "kernelTest.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbSurface.h"
#include "surfaces/gatewaySurface.h"
#include "vxText.h"

using SweepOptions = KernelTest;
using kelclient::BodyPtr;

// Checks the options of sweeps, revolutions and lofts from three sides: the volume of an extrusion
// with and without draft, the messages and results of the checks, and the frame computed for
// several profiles. The checks are driven by a table of expected texts, where the output of the
// library is captured for each case. The frames are compared with values worked out by hand from
// the lengths and midpoints of the curves.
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
    // Draft narrows the profile on its way up: with slope 0.25 and height 3 the top radius is 2 -
    // 0.75 = 1.25.
    const double top = taper ? 2 - slope * height : 2;
    // This is the volume of a frustum with base radius 2. Without draft it gives 12 pi, a plain
    // cylinder; with draft 4 + 2.5 + 1.5625 = 8.0625 times pi.
    EXPECT_NEAR(volumeOf(body.get()), M_PI * height / 3 * (4 + 2 * top + top * top), 1e-6);
  }
}

TEST_F(SweepOptions, ChecksSayWhy)
{
  const VxGeVector3d up(0, 0, 1), y(0, 1, 0);
  VxDbCircle disk({}, up, 2), beside({9, 0, 0}, up, 2);
  VxDbLine line({-1, 0, 0}, {1, 1, 0});
  VxDbPoint tip(VxGePoint3d(0, 0, 3));
  VxDb3dSolid ball;
  VxDbSurface skin;
  // Both calls return zero on success, so the condition is false only if the sphere was made and
  // the surface then got its own copy of the body.
  ASSERT_FALSE(ball.createSphere(2) || skin.setKELBody(ball.KELBodyCopy(false)));
  VxArray<VxGePoint3d> corners;
  for (const VxGePoint3d& corner :
       {VxGePoint3d(0, 0, 0), VxGePoint3d(4, 4, 0), VxGePoint3d(4, 0, 0), VxGePoint3d(0, 4, 0)})
    corners.append(corner);
  // In this order of corners the first and third segments cross at (2, 2), in the open polyline as
  // well as in the closed one. As the table expects only the message about scaling for the open
  // one, that check has to come before the one for crossings.
  VxDb3dPolyline eight(VxDb::kSimplePoly, corners, true), zigzag(VxDb::kSimplePoly, corners, false);

  VxDbSweepOptions sweep, scaled;
  scaled.setScaleFactor(2);
  VxDbLoftOptions closed, closedWithDraft;
  closed.setClosed(true);
  closedWithDraft.setClosed(true);
  closedWithDraft.setNormal(VxDbLoftOptions::kUseDraftAngles);
  // The initial values differ from what is expected of the disk at the end, so a check that fills
  // in nothing would be noticed.
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  VxGePoint3d point;
  VxGeVector3d normal;
  double length = 0;
  bool isClosed = false, first = false, second = false, third = false;
  const auto profile = [&](VxDbEntity& entity) {
    return sweep.checkSweepCurve(&entity, planarity, point, normal, isClosed, length, true);
  };
  // The axis passes through the origin, so only its direction varies between the cases.
  const auto turn = [&](VxDbEntity& entity, const VxGeVector3d& axis) {
    return VxDbRevolveOptions().checkRevolveCurve(&entity, {}, axis, first, second, third, true);
  };
  // With rails, the same line serves as guide and as path, which is the forbidden combination.
  const auto loft = [&](const std::vector<VxDbEntity*>& entities, bool withRails = false,
                        VxDbLoftOptions options = {}) {
    VxArray<VxDbEntity*> sections, guides;
    for (VxDbEntity* entity : entities)
      sections.append(entity);
    if (withRails)
      guides.append(&line);
    return options.checkLoftCurves(sections, guides, withRails ? &line : nullptr, first, second, third, true);
  };
  // An empty text stands for a check that succeeds silently.
  const struct
  {
    const wchar_t* text;
    std::function<Velt::ErrorStatus()> check;
  } cases[] = {
    {L"", [&] { return profile(disk); }},
    {L"The profile crosses itself.\n", [&] { return profile(eight); }},
    {L"The object cannot be a profile.\n", [&] { return profile(tip); }},
    {L"The object cannot be a profile.\n", [&] { return profile(skin); }},
    {L"The path crosses itself.\n", [&] { return sweep.checkPathCurve(&eight, true); }},
    {L"A profile cannot be scaled along a closed path.\n", [&] { return scaled.checkPathCurve(&disk, true); }},
    {L"The object cannot be a path.\n", [&] { return VxDbImpSweepOptions().checkPathCurve(&tip, true); }},
    {L"A profile cannot be scaled along a 3D polyline.\n", [&] { return scaled.checkPathCurve(&zigzag, true); }},
    {L"", [&] { return turn(beside, y); }},
    {L"The profile lies on both sides of the axis.\n", [&] { return turn(disk, y); }},
    {L"The axis cuts the profile.\n", [&] { return turn(line, y); }},
    {L"The axis is perpendicular to the plane of the profile.\n", [&] { return turn(beside, up); }},
    {L"The profile touches the axis, which is not in its plane.\n",
     [&] {
       // This circle passes through the origin, where it meets an axis that rises out of the plane
       // of the circle.
       VxDbCircle touching({2, 0, 0}, up, 2);
       return turn(touching, {0, 1, 1});
     }},
    {L"",
     [&] {
       return loft({&disk, &beside});
     }},
    {L"Open and closed cross sections cannot be combined.\n",
     [&] {
       return loft({&disk, &line});
     }},
    {L"Only the first and the last cross section can be a point.\n",
     [&] {
       // The point is allowed at either end, but here it stands between two circles.
       return loft({&disk, &tip, &beside});
     }},
    {L"A closed loft needs three cross sections.\n",
     [&] {
       return loft({&disk, &beside}, false, closed);
     }},
    {L"A closed loft cannot have draft angles.\n", [&] { return closedWithDraft.checkOptions(true); }},
    {L"Give either guides or a path.\n",
     [&] {
       return loft({&disk, &beside}, true);
     }},
  };
  for (const auto& one : cases)
  {
    std::wstring said;
    // Text may arrive in several parts, so they are joined before the comparison.
    vxutSetOutput([&said](const wchar_t* part) { said += part; });
    EXPECT_EQ(one.check(), *one.text ? 3 : 0) << vxToUtf8(one.text);
    // Must be reset before the next round, because the function set above refers to a string that
    // ends with this one.
    vxutSetOutput({});
    EXPECT_EQ(said, one.text);
  }
  // Called again because later cases have overwritten the shared outputs. The length is the
  // circumference for radius 2.
  EXPECT_EQ(profile(disk), 0);
  EXPECT_TRUE(isClosed && planarity == VxDb::kPlanar && point == VxGePoint3d() && normal == up);
  EXPECT_NEAR(length, 4 * M_PI, 1e-9);
  EXPECT_EQ(loft({&disk, &tip}), 0);
  EXPECT_TRUE(!first && second && third) << "closed and flat: such a cone can be a solid";
}

// The common coordinate system of several profiles is at their average position, weighted by length. If the profiles
// lie in different planes, it is the world coordinate system.
TEST_F(SweepOptions, SeveralProfilesHaveOneFrame)
{
  const VxGeVector3d x(1, 0, 0), z(0, 0, 1);
  VxDbCircle small({}, z, 1), large({9, 0, 0}, -z, 2), above({0, 0, 5}, z, 1);
  VxDbLine low({0, 0, 0}, {1, 0, 0}), high({0, 2, 0}, {1, 2, 0}), upright({0, 0, 0}, {0, 0, 4});
  VxDbPoint point({1, 1, 1});
  // Lengths are the weights. Circles of 2 pi at x = 0 and 4 pi at x = 9 give 9 * 4 / 6 = 6, and
  // the opposite normal of the larger one does not turn the frame. In the third case a line of
  // length 1 around (0.5, 2) is weighed against 2 pi, and the point adds nothing. A single upright
  // line has its x axis along itself and its origin in the middle.
  const struct
  {
    std::vector<VxDbEntity*> profiles;
    VxGePoint3d origin;
    VxGeVector3d x, z;
  } cases[] = {{{&small, &large}, {6, 0, 0}, x, z},
               {{&high, &low}, {0.5, 1, 0}, x, z},
               {{&small, &high, &point}, {0.5 / (1 + 2 * pi), 2 / (1 + 2 * pi), 0}, x, z},
               {{&upright}, {0, 0, 2}, z, x},
               {{&small, &above}, {}, x, z}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    VxArray<VxDbEntity*> profiles;
    for (VxDbEntity* const profile : one.profiles)
      profiles.append(profile);
    VxDbSweepOptions options;
    VxGeMatrix3d frame;
    EXPECT_EQ(options.setSweepEntityTransform(profiles, false), 0);
    ASSERT_TRUE(options.getSweepEntityTransform(frame));
    VxGePoint3d origin;
    VxGeVector3d xAxis, yAxis, zAxis;
    frame.getCoordSystem(origin, xAxis, yAxis, zAxis);
    EXPECT_TRUE(origin.isEqualTo(one.origin) && xAxis.isEqualTo(one.x) && zAxis.isEqualTo(one.z));
  }
  VxDbSweepOptions options;
  VxGeMatrix3d frame;
  // A lone point has no length to weigh by, so the call is refused and the options hold no
  // transform afterwards.
  EXPECT_EQ(options.setSweepEntityTransform(listOf<VxDbEntity*>({&point}), false), Velt::InvalidInput);
  EXPECT_FALSE(options.getSweepEntityTransform(frame));
}
