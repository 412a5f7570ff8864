// Options of sweeps, revolutions and lofts: what the kernel gets of them, and what their checks find.
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include "dbPolyline.h"
#include "kernelTest.h"
#include "surfaces/gatewaySurface.h"
#include "vxText.h"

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

TEST_F(SweepOptions, ChecksSayWhy)
{
  const VxGeVector3d up(0, 0, 1), y(0, 1, 0);
  VxDbCircle disk({}, up, 2), beside({9, 0, 0}, up, 2);
  VxDbLine line({-1, 0, 0}, {1, 1, 0});
  VxDbPoint tip(VxGePoint3d(0, 0, 3));
  VxArray<VxGePoint3d> corners;
  for (const VxGePoint3d& corner :
       {VxGePoint3d(0, 0, 0), VxGePoint3d(4, 4, 0), VxGePoint3d(4, 0, 0), VxGePoint3d(0, 4, 0)})
    corners.append(corner);
  VxDb3dPolyline eight(VxDb::kSimplePoly, corners, true);

  VxDbSweepOptions sweep, scaled;
  scaled.setScaleFactor(2);
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  VxGePoint3d point;
  VxGeVector3d normal;
  double length = 0;
  bool isClosed = false, first = false, second = false, third = false;
  const auto profile = [&](VxDbEntity& entity) {
    return sweep.checkSweepCurve(&entity, planarity, point, normal, isClosed, length, true);
  };
  const auto turn = [&](VxDbEntity& entity, const VxGeVector3d& axis) {
    return VxDbRevolveOptions().checkRevolveCurve(&entity, {}, axis, first, second, third, true);
  };
  const auto loft = [&](const std::vector<VxDbEntity*>& entities, bool withRails = false) {
    VxArray<VxDbEntity*> sections, guides;
    for (VxDbEntity* entity : entities)
      sections.append(entity);
    if (withRails)
      guides.append(&line);
    return VxDbLoftOptions().checkLoftCurves(sections, guides, withRails ? &line : nullptr, first, second, third, true);
  };
  const struct
  {
    const wchar_t* text;
    std::function<Velt::ErrorStatus()> check;
  } cases[] = {
    {L"", [&] { return profile(disk); }},
    {L"The profile crosses itself.\n", [&] { return profile(eight); }},
    {L"The object cannot be a profile.\n", [&] { return profile(tip); }},
    {L"The path crosses itself.\n", [&] { return sweep.checkPathCurve(&eight, true); }},
    {L"A profile cannot be scaled along a closed path.\n", [&] { return scaled.checkPathCurve(&disk, true); }},
    {L"", [&] { return turn(beside, y); }},
    {L"The profile lies on both sides of the axis.\n", [&] { return turn(disk, y); }},
    {L"The axis cuts the profile.\n", [&] { return turn(line, y); }},
    {L"The axis stands across the profile.\n", [&] { return turn(beside, up); }},
    {L"The profile touches the axis aslant.\n",
     [&] {
       VxDbCircle touching({2, 0, 0}, up, 2);
       return turn(touching, {0, 1, 1});
     }},
    {L"",
     [&] {
       return loft({&disk, &beside});
     }},
    {L"Open and closed cross sections do not go together.\n",
     [&] {
       return loft({&disk, &line});
     }},
    {L"Only the first and the last cross section can be a point.\n",
     [&] {
       return loft({&disk, &tip, &beside});
     }},
    {L"Give either guides or a path.\n",
     [&] {
       return loft({&disk, &beside}, true);
     }},
  };
  for (const auto& one : cases)
  {
    std::wstring said;
    vxutSetOutput([&said](const wchar_t* part) { said += part; });
    EXPECT_EQ(one.check(), *one.text ? 3 : 0) << vxToUtf8(one.text);
    vxutSetOutput({});
    EXPECT_EQ(said, one.text);
  }
  EXPECT_EQ(profile(disk), 0);
  EXPECT_TRUE(isClosed && planarity == VxDb::kPlanar && point == VxGePoint3d() && normal == up);
  EXPECT_NEAR(length, 4 * M_PI, 1e-9);
}
