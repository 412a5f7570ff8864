// Tests of the members of solids made from profiles, and of single steps of a history.
#include "keptChanges.h"
#include "solidMembers.h"

#include "costs.h"
#include "dbCurves.h"
#include "dbPolyline.h"
#include "parts.h"
#include "properties/valueTypes.h"
#include "solhist/nodes/dbImpShPyramid.h"
#include "solhist/nodes/dbShLoft.h"
#include "stepValues.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <cmath>

namespace {

using Points = std::vector<VxGePoint2d>;

// Returns a closed outline that the caller owns. The functions below pass it on as a temporary,
// which lives until the creation call has returned.
std::unique_ptr<VxDbPolyline> outline(const Points& corners)
{
  auto line = std::make_unique<VxDbPolyline>();
  for (size_t i = 0; i < corners.size(); ++i)
    line->addVertexAt(int(i), corners[i]);
  line->setClosed(true);
  return line;
}

// Extrudes along z by 10, starting at the plane of the profile; unlike the boxes, such a solid is
// not centred on the origin.
Velt::ErrorStatus extrude(VxDb3dSolid& solid, const Points& corners)
{
  VxDbSweepOptions options;
  return solid.createExtrudedSolid(outline(corners).get(), {0, 0, 10}, options);
}
Velt::ErrorStatus extrudeRectangle(VxDb3dSolid& solid)
{
  return extrude(solid, {{0, 0}, {10, 0}, {10, 5}, {0, 5}});
}
// Turns a rectangle fully around the y axis, which makes a ring with radii 3 and 5 and height 1:
// (25 - 9) * pi = 50.265.
Velt::ErrorStatus revolve(VxDb3dSolid& solid)
{
  VxDbRevolveOptions options;
  return solid.createRevolvedSolid(outline({{3, 0}, {5, 0}, {5, 1}, {3, 1}}).get(), {0, 0, 0}, {0, 1, 0}, 2 * M_PI, 0,
                                   options);
}
Velt::ErrorStatus sweep(VxDb3dSolid& solid)
{
  VxDbSweepOptions options;
  VxDbCircle circle({0, 0, 0}, {0, 0, 1}, 1);
  VxDbLine path({0, 0, 0}, {0, 0, 10});
  return solid.createSweptSolid(&circle, &path, options);
}
// Ruled lofts have straight sides between the sections, so their volumes can be computed by hand.
// The list of guides stays empty and there is no path.
Velt::ErrorStatus loft(VxDb3dSolid& solid, VxArray<VxDbEntity*> sections)
{
  VxDbLoftOptions options;
  options.setRuled(true);
  VxArray<VxDbEntity*> guides;
  return solid.createLoftedSolid(sections, guides, nullptr, options);
}
// Two frustums of height 3 with radii 4 and 5 measure (16 + 20 + 25) * pi each, together 383.27.
Velt::ErrorStatus loftBarrel(VxDb3dSolid& solid)
{
  VxDbCircle low({0, 0, -3}, {0, 0, 1}, 4), middle({0, 0, 0}, {0, 0, 1}, 5), high({0, 0, 3}, {0, 0, 1}, 4);
  VxArray<VxDbEntity*> sections;
  for (VxDbEntity* const section : {&low, &middle, &high})
    sections.append(section);
  return loft(solid, sections);
}
// The point as first section makes a tip: radius 2 and height 3 give 4 * pi.
Velt::ErrorStatus loftCone(VxDb3dSolid& solid)
{
  VxDbPoint tip(VxGePoint3d(0, 0, 0));
  VxDbCircle base({0, 0, 3}, {0, 0, 1}, 2);
  VxArray<VxDbEntity*> sections;
  sections.append(&tip);
  sections.append(&base);
  return loft(solid, sections);
}

// Addresses a step as a part of its solid, using the number of the step in the history as the
// index.
VxDbSubentId stepId(int index)
{
  return VxDbSubentId(VxDb::kClassSubentType, index, vxrxFindVxRxClass(L"VxDbShHistoryNode"));
}

using StepMembers = SolidMembers;

TEST_F(StepMembers, ReshapeSolidsMadeOfProfiles)
{
  // The taper of atan(0.1) draws each side in by 1 over the height of 10, so the top is 8 by 3 and
  // the middle 9 by 4: 10 / 6 * (50 + 4 * 36 + 24) = 363.333. Moving the axis to x = -1 makes the
  // radii of the ring 4 and 6, hence 20 * pi. Scaling the sweep to one half makes a frustum with
  // radii 1 and 0.5.
  const Change changes[] = {
    {extrudeRectangle, 500, L"Height", 20.0, 1000},
    {extrudeRectangle, 500, L"Height", -20.0, 1000},
    {extrudeRectangle, 500, L"TaperAngle", std::atan(0.1), 363.333},
    {revolve, 50.265, L"RevolveAngle", M_PI, 25.133},
    {revolve, 50.265, L"AxisPosition", VxGePoint3d(-1, 0, 0), 62.832},
    {sweep, 31.416, L"SweepOptions/ScaleFactor", 0.5, 18.326},
    {loftBarrel, 383.27, L"NormalType", kLoftedSurfaceSmooth, 412.18},
  };
  expectChanges(changes, 0.01);
}

TEST_F(StepMembers, ChangesLast)
{
  for (const Make& make : {Make(extrudeRectangle), Make(revolve), Make(sweep), Make(loftCone)})
    expectChangesKept(*drawing, made(make), file("profile"));
}

TEST_F(StepMembers, TellWhatCannotBeChanged)
{
  const VxDbObjectId extruded = made(extrudeRectangle), swept = made(sweep), cone = made(loftCone),
                     barrel = made(loftBarrel);
  EXPECT_EQ(valueOf<VxString>(extruded, L"SolidType"), L"Extrusion");
  EXPECT_EQ(valueOf<VxString>(cone, L"SolidType"), L"Loft (cross sections)");
  EXPECT_EQ(read(extruded, L"SolidPosition"), Velt::NotApplicable) << "it lies where its profile lies";
  EXPECT_EQ(change(extruded, L"SolidPosition", VxGePoint3d()), Velt::NotApplicable);
  // The height is read as a length, while the direction of the extrusion keeps the sign.
  EXPECT_EQ(change(extruded, L"Height", -4.0), 0);
  EXPECT_EQ(valueOf<double>(extruded, L"Height"), 4);
  EXPECT_EQ(valueOf<VxGeVector3d>(extruded, L"Direction").z, -4);
  EXPECT_EQ(valueOf<double>(swept, L"Length"), 10);
  EXPECT_EQ(valueOf<LoftedSurfaceNormalEnum>(barrel, L"NormalType"), kLoftedSurfaceRuled);
  EXPECT_EQ(valueOf<int>(barrel, L"NumOfCrossSections"), 3);
  EXPECT_EQ(read(barrel, L"NumberOfGuideCurves"), Velt::NotApplicable);
  EXPECT_EQ(read(barrel, L"LoftOptions/StartDraftAngle"), Velt::NotApplicable);
  // The draft angles appear along with the type of normal that uses them; for the ruled loft
  // above, they could not be read.
  EXPECT_EQ(change(barrel, L"NormalType", kLoftedSurfaceUseDraftAngles), 0);
  EXPECT_EQ(read(barrel, L"LoftOptions/StartDraftAngle"), 0);
  // A number outside the enumeration is answered with Ok but leaves the type as it was, so the
  // status alone does not tell whether something changed.
  EXPECT_EQ(change(barrel, L"NormalType", LoftedSurfaceNormalEnum(9)), 0);
  EXPECT_EQ(valueOf<LoftedSurfaceNormalEnum>(barrel, L"NormalType"), kLoftedSurfaceUseDraftAngles);

  // Closed can be read for a loft with a tip, but not set, as a row below shows; Periodic can't
  // even be read.
  EXPECT_FALSE(valueOf<bool>(cone, L"LoftOptions/Closed"));
  EXPECT_EQ(read(cone, L"LoftOptions/Periodic"), Velt::NotApplicable);
  const struct
  {
    VxDbObjectId solid;
    const wchar_t* member;
    VxRxValue value;
    Velt::ErrorStatus status;
  } refused[] = {
    {extruded, L"TaperAngle", M_PI / 2, Velt::InvalidInput},
    {extruded, L"TaperAngle", -M_PI / 2, Velt::InvalidInput},
    {extruded, L"Direction", VxGeVector3d(0, 0, 1), Velt::NotApplicable},
    {swept, L"SweepOptions/Bank", true, Velt::NotApplicable},   // without effect on a planar path
    {swept, L"Length", 5.0, Velt::NotApplicable},
    {cone, L"LoftOptions/Closed", true, Velt::NotApplicable},
    {barrel, L"StartContinuity", ContinuityNoG2Enum::kTangentG1, Velt::NotApplicable},
  };
  for (const auto& c : refused)
    EXPECT_EQ(change(c.solid, c.member, c.value), c.status) << vxToUtf8(c.member);
}

// Reads and sets values of steps by their number, through the functions in host/kit.
TEST_F(StepMembers, AreFoundByTheNumberOfTheStep)
{
  const VxDbObjectId cube = box(10, 10, 10);
  // This lambda hides the function set of the same name in this test. The solid is closed again
  // when it returns, so the volume can be read by id afterwards.
  const auto set = [&](VxDb::OpenMode mode) {
    return setStepValue(*VxDbObjectPointer<VxDb3dSolid>(cube, mode), 1, L"Length", 20.0);
  };
  // A solid open for reading is refused before its step is touched, which the unchanged volume of
  // 1000 confirms.
  EXPECT_EQ(set(VxDb::kForRead), Velt::NotOpenForWrite);
  EXPECT_NEAR(volumeAt(cube), 1000, 1e-6);
  EXPECT_EQ(set(VxDb::kForWrite), Velt::Ok);
  EXPECT_NEAR(volumeAt(cube), 2000, 1e-6);

  const VxDbObjectPointer<VxDb3dSolid> solid(cube);
  VxRxValue length;
  EXPECT_EQ(getStepValue(*solid, 1, L"Length", length), Velt::Ok);
  EXPECT_TRUE(length == VxRxValue(20.0));
  // A step that lacks the member answers NotFound, whereas the members of the solid itself answer
  // NotApplicable.
  EXPECT_EQ(getStepValue(*solid, 1, L"Radius", length), Velt::NotFound);
  EXPECT_EQ(countSteps(*solid), 1);
  VxDb3dSolid plain;
  EXPECT_EQ(countSteps(plain), 0);
  const VxDbObjectPointer<VxDb3dSolid> swept(made(sweep), VxDb::kForWrite);
  // Colouring a face adds a step of its own, which the printed list must show as number 2.
  EXPECT_EQ(swept->setSubentColor(facesTowards(*swept)[0], VxCmColor::fromIndex(1)), 0);
  testing::internal::CaptureStdout();
  printSteps(*swept);
  const std::string steps = testing::internal::GetCapturedStdout();
  EXPECT_NE(steps.find("  SweepOptions/ScaleFactor 1.0"), std::string::npos);
  EXPECT_NE(steps.find("\n2 Colour\n"), std::string::npos);
}

// With the first of these values alone, nothing would be left of the tube.
TEST_F(StepMembers, ChangeTogether)
{
  const VxDbObjectId tube = made(frustumOf(50, 20, 20));
  // The tube is step 1 with radius 20, the drill step 2 with radius 15. A tube of radius 10 would
  // vanish in that drill, so the values have to be stored together before the one evaluation: (100
  // - 49) * 30 * pi.
  ASSERT_EQ(combine(tube, VxDb::kBoolSubtract, made(frustumOf(60, 15, 15))), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(tube, VxDb::kForWrite);
  const UInt32 bodies = solid->numChanges();
  EXPECT_EQ(setStepValues(*solid, {{1, L"Radius", 10.0}, {2, L"Radius", 7.0}, {1, L"Height", 30.0}}), Velt::Ok);
  EXPECT_NEAR(shapeOf(*solid).volume, 30 * 51 * M_PI, 1e-6);
  EXPECT_EQ(solid->numChanges(), bodies + 1) << "one evaluation";
  const VxCmColor red = VxCmColor::fromIndex(1);
  // A colour between two radii must not split the call into separate evaluations, since radius 5
  // with the former drill of 7 leaves nothing.
  EXPECT_EQ(setStepValues(*solid, {{1, L"Radius", 5.0}, {1, L"Color", red}, {2, L"Radius", 4.0}}), Velt::Ok);
}

// In one of the two orders, a value would be refused or would change another one.
TEST_F(StepMembers, TakeTheValuesOfATableInAnyOrder)
{
  using Type = VxDbImpShPyramid::PyramidType;
  // Here major is 100 and minor 60. Going to 50 and 30, the major radius set first would fall
  // below the minor one; going to 300 and 200, the minor radius set first would exceed the major
  // one. So neither fixed order works for both rows.
  const Make oval = [](VxDb3dSolid& solid) { return solid.createFrustum(10, 100, 60, 100); };
  // A change of the base scales the top along. The value for the top has to win in either order:
  // major 55, and minor 55 * 30 / 50 = 33.
  const Make ovalCone = [](VxDb3dSolid& solid) { return solid.createFrustum(10, 100, 60, 50); };
  // BaseRadius depends on the type, so 30 must be understood by the new type, with corners at 30 /
  // sqrt(2). In the other row, the centre belongs at the origin and the top at z = 15; growing
  // from the base at z = -5 after the move would end at 25.
  const Make prism = [](VxDb3dSolid& solid) { return solid.createPyramid(10, 4, 20, 1); };
  const Make tapered = [](VxDb3dSolid& solid) {
    VxDbSweepOptions options;
    // With this taper, a height of 200 would draw each side in by 200 * tan(0.7), about 168, far
    // more than the 50 to the middle. The height is possible only together with the new angle 0.
    options.setDraftAngle(0.7);
    return solid.createExtrudedSolid(outline({{0, 0}, {100, 0}, {100, 100}, {0, 100}}).get(), {0, 0, 10}, options);
  };
  struct Case
  {
    Make make;
    std::vector<StepValue> values;
    VxGePoint3d corner;
  };
  // Just the first row names its type; the type of the whole list is deduced from it, which braces
  // alone would not allow.
  for (auto& [make, values, corner] : {
         Case{oval, {{1, L"MajorRadius", 50.0}, {1, L"MinorRadius", 30.0}}, {50, 30, 5}},
         {oval, {{1, L"MajorRadius", 60.0}, {1, L"MinorRadius", 40.0}}, {60, 40, 5}},
         {oval, {{1, L"MajorRadius", 300.0}, {1, L"MinorRadius", 200.0}}, {300, 200, 5}},
         {oval, {{1, L"MajorRadius", 50.0}, {1, L"MinorRadius", 50.0}}, {50, 50, 5}},
         {ovalCone,
          {{1, L"TopMajorRadius", 55.0}, {1, L"BaseMajorRadius", 50.0}, {1, L"BaseMinorRadius", 30.0}},
          {55, 33, 5}},
         {prism, {{1, L"BaseRadius", 30.0}, {1, L"Type", Type::kInscribed}}, {30 * M_SQRT1_2, 30 * M_SQRT1_2, 5}},
         {prism, {{1, L"Position", VxGePoint3d(0, 0, 0)}, {1, L"Height", 30.0}}, {10 * M_SQRT2, 10 * M_SQRT2, 15}},
         {tapered, {{1, L"Height", 200.0}, {1, L"TaperAngle", 0.0}}, {100, 100, 200}},
       })
    for (std::vector<StepValue> row : {values, {values.rbegin(), values.rend()}})
    {
      // Each row is applied as written and reversed, to a new solid each time. The name of the
      // first value in the trace tells which order failed.
      SCOPED_TRACE(vxToUtf8(row[0].name));
      const VxDbObjectId id = made(make);
      EXPECT_EQ(setStepValues(*VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite), row), Velt::Ok);
      EXPECT_TRUE(extentsOf(id).maxPoint().isEqualTo(corner, VxGeTol(1e-3)));
    }
}

TEST_F(StepMembers, KeepTheFormerValuesIfTheSolidCannotBeBuilt)
{
  const VxDbObjectId cone = made(frustumOf(4, 2, 1));
  ASSERT_EQ(combine(cone, VxDb::kBoolIntersect, box(8, 8, 2)), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(cone, VxDb::kForWrite);
  const double volume = shapeOf(*solid).volume;
  // In the fourth row, the cone is moved to x = 9 and the box reaches to 1.5, so they have nothing
  // in common. In the last row, the width is an integer and is refused, after a valid length that
  // must be taken back as well.
  const std::pair<std::vector<StepValue>, Velt::ErrorStatus> impossible[] = {
    {{{1, L"BaseRadius", -4.0}}, Velt::SizeOutOfRange},
    {{{1, L"Radius", 0.0}}, Velt::SizeOutOfRange},
    {{{1, L"Height", -4.0}}, Velt::NoFinalBody},
    {{{2, L"Length", 3.0}, {1, L"Position", VxGePoint3d(9, 0, 0)}}, Velt::NoFinalBody},
    {{{2, L"Length", 1.0}, {2, L"Width", 1}}, Velt::InvalidInput},
  };
  for (const auto& [values, status] : impossible)
  {
    SCOPED_TRACE(vxToUtf8(values.back().name));
    EXPECT_EQ(setStepValues(*solid, values), status);
    EXPECT_NEAR(shapeOf(*solid).volume, volume, 1e-9);
    // The volume alone could be that of a body left in place. Rebuilding from the steps shows that
    // their former values are back, too.
    EXPECT_EQ(rebuild(cone), 0);
    EXPECT_NEAR(shapeOf(*solid).volume, volume, 1e-9);
  }
}

// A solid that was moved must become the same as one that is made from the other profile and then moved.
TEST_F(StepMembers, GetAnotherProfile)
{
  using FromProfile = std::function<Velt::ErrorStatus(VxDb3dSolid&, const Points&)>;
  // The turn starts at 60° rather than at zero, so a start angle that got lost would show in the
  // extents.
  const FromProfile quarterTurn = [](VxDb3dSolid& solid, const Points& corners) {
    VxDbRevolveOptions options;
    return solid.createRevolvedSolid(outline(corners).get(), {0, 0, 0}, {0, 1, 0}, M_PI_2, M_PI / 3, options);
  };
  // The last outline crosses itself and also lies on both sides of the axis, so neither kind of
  // solid can be made from it.
  const Points low = {{3, 0}, {5, 0}, {5, 1}, {3, 1}}, high = {{3, 0}, {9, 0}, {9, 4}, {3, 4}},
               crossed = {{-3, 0}, {9, 4}, {9, 0}, {-3, 4}};
  // Mirroring reverses orientation, which a plain shift would not, so the placement of the new
  // profile is tested more strictly.
  const VxGeMatrix3d move = VxGeMatrix3d::mirroring(VxGePlane({20, 0, 0}, {1, 0, 0}));
  for (const FromProfile& make : {FromProfile(extrude), quarterTurn})
  {
    VxDb3dSolid solid, wanted;
    // Just the first solid records its steps. The wanted one is made directly from the other
    // profile and serves as the measure.
    ASSERT_EQ(solid.setRecordHistory(true), 0);
    ASSERT_EQ(make(solid, low), 0);
    ASSERT_EQ(make(wanted, high), 0);
    for (VxDb3dSolid* const each : {&solid, &wanted})
      ASSERT_EQ(each->transformBy(move), 0);
    const auto expectWanted = [&] {
      VxDbExtents box, wantedBox;
      EXPECT_EQ(solid.getGeomExtents(box), 0);
      EXPECT_EQ(wanted.getGeomExtents(wantedBox), 0);
      EXPECT_TRUE(box.minPoint().isEqualTo(wantedBox.minPoint(), VxGeTol(1e-6)));
      EXPECT_TRUE(box.maxPoint().isEqualTo(wantedBox.maxPoint(), VxGeTol(1e-6)));
      EXPECT_NEAR(shapeOf(solid).volume, shapeOf(wanted).volume, 1e-6);
    };
    EXPECT_EQ(setStepProfile(solid, 1, *outline(high)), Velt::Ok);
    expectWanted();
    // The failed exchange must leave the solid as it was, and so must the missing step 2. Hence
    // the comparison is repeated after both.
    EXPECT_NE(setStepProfile(solid, 1, *outline(crossed)), Velt::Ok);
    EXPECT_EQ(setStepProfile(solid, 2, *outline(low)), Velt::NotFound);
    expectWanted();
  }
  VxDb3dSolid plate;
  ASSERT_EQ(plate.setRecordHistory(true), 0);
  ASSERT_EQ(extrude(plate, low), 0);
  EXPECT_EQ(setStepProfile(plate, 1, VxDbLine({0, 0, 0}, {5, 0, 0})), Velt::InvalidInput) << "open";
  // The refused open profile must not spoil the step: its former outline of 2 by 1 still gives 40
  // at height 20.
  EXPECT_EQ(setStepValue(plate, 1, L"Height", 20.0), Velt::Ok);
  EXPECT_NEAR(shapeOf(plate).volume, 40, 1e-6);
}

// When a hole vanishes, the face of another one gets its id.
TEST_F(StepMembers, FacesAreFoundByLastingIds)
{
  const VxDbObjectId plate = box(40, 10, 5);
  for (const double place : {-10, 10})
  {
    const VxDbObjectId drill = made(frustumOf(9, 2, 2));
    ASSERT_EQ(
      VxDbObjectPointer<VxDb3dSolid>(drill, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({place, 0, 0})), 0);
    ASSERT_EQ(combine(plate, VxDb::kBoolSubtract, drill), 0);
  }
  const VxDbObjectPointer<VxDb3dSolid> solid(plate, VxDb::kForWrite);
  // Both points lie on the walls of the holes, at the centres -10 and 10 plus the radius 2.
  const VxGePoint3d left(-8, 0, 0), right(12, 0, 0);
  const LastingId leftHole = lastingId(*solid, faceAt(*solid, left)),
                  rightHole = lastingId(*solid, faceAt(*solid, right));
  const VxDbSubentId before = faceAt(*solid, right);
  // The plate is step 1 and the first drill step 2, so the left hole vanishes. The face of the
  // right hole then gets a different id in the solid, while its lasting id still leads to it and
  // that of the left hole leads nowhere.
  ASSERT_EQ(deleteStep(*solid, 2), Velt::Ok);
  EXPECT_FALSE(faceAt(*solid, right) == before);
  EXPECT_EQ(presentIds(*solid, rightHole), std::vector{faceAt(*solid, right)});
  EXPECT_TRUE(presentIds(*solid, leftHole).empty());
}

TEST_F(StepMembers, BlendsAreMissingWhileTheyAreImpossible)
{
  const VxDbObjectId plate = box(10, 10, 10);
  const VxDbObjectPointer<VxDb3dSolid> solid(plate, VxDb::kForWrite);
  VxArray<double> radii, none;
  radii.append(3);
  // The middle of an upper edge of the cube, which reaches from -5 to 5.
  const VxGePoint3d onTop(5, 0, 5);
  ASSERT_EQ(solid->filletEdges(edgesAt(*solid, &onTop), radii, none, none), 0);
  // The order matters: at height 2 there is no room for the radius 3, and at 5 the fillet has to
  // come back by itself. Setting the height succeeds in each case, so callers learn of the missing
  // blend just by asking.
  for (const double height : {10.0, 2.0, 5.0})
  {
    EXPECT_EQ(setStepValue(*solid, 1, L"Height", height), Velt::Ok);
    EXPECT_EQ(isBlendMissing(*solid, 2), height < 3);
    testing::internal::CaptureStdout();
    printSteps(*solid);
    EXPECT_EQ(testing::internal::GetCapturedStdout().find("2 Fillet (missing)") != std::string::npos, height < 3);
  }
  EXPECT_EQ(moveStep(*solid, 2, VxGeMatrix3d::scaling(2, {0, 0, 0})), Velt::InvalidInput);
  VxRxValue radius;
  EXPECT_EQ(getStepValue(*solid, 2, L"Radius", radius), Velt::Ok);
  EXPECT_TRUE(radius == VxRxValue(3.0)) << "not scaled either";
}

TEST_F(StepMembers, StepsAreMovedAndDeleted)
{
  const VxDbObjectId block = box(10, 10, 10);
  // Block, cutter, subtraction, cutter, subtraction: these are steps 1 to 5. Deleting a cutter
  // removes its subtraction along with it, so one step is left at the end.
  for (int cutter = 0; cutter < 2; ++cutter)
    ASSERT_EQ(combine(block, VxDb::kBoolSubtract, made(extrudeRectangle)), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(block, VxDb::kForWrite);
  EXPECT_EQ(deleteStep(*solid, 1), Velt::NoFinalBody) << "only the cutters are left, which are equal";
  EXPECT_EQ(countSteps(*solid), 5);
  EXPECT_EQ(deleteStep(*solid, 4), Velt::Ok);
  const VxGeMatrix3d up = VxGeMatrix3d::translation({0, 0, 2});
  // The cutter covers a quarter of the block from z = 0 upwards. Raised by 2, it cuts 5 by 5 by 3
  // out of it.
  EXPECT_EQ(moveStep(*solid, 2, up), Velt::Ok);
  EXPECT_NEAR(shapeOf(*solid).volume, 1000 - 5 * 5 * 3, 1e-6);
  // Scaled ninefold about the corner (5, 5, 5), the cutter would swallow the whole block. The
  // refusal must put the cutter back, so the volume stays the same.
  EXPECT_EQ(moveStep(*solid, 2, VxGeMatrix3d::scaling(9, {5, 5, 5})), Velt::NoFinalBody);
  EXPECT_NEAR(shapeOf(*solid).volume, 1000 - 5 * 5 * 3, 1e-6);
  EXPECT_EQ(moveStep(*solid, 3, up), Velt::InvalidInput) << "the subtraction";
  EXPECT_EQ(deleteStep(*solid, 2), Velt::Ok);
  EXPECT_NEAR(shapeOf(*solid).volume, 1000, 1e-6);
  EXPECT_EQ(countSteps(*solid), 1);
  // Steps are numbered from 1, and one is left, so 0 and 2 are the nearest numbers outside.
  for (const int missing : {-1, 0, 2})
  {
    VxRxValue length;
    EXPECT_EQ(getStepValue(*solid, missing, L"Length", length), Velt::NotFound);
    EXPECT_EQ(setStepValue(*solid, missing, L"Length", 20.0), Velt::NotFound);
    EXPECT_EQ(moveStep(*solid, missing, up), Velt::NotFound);
    EXPECT_EQ(deleteStep(*solid, missing), Velt::NotFound);
  }
}

// The continuity at a point section only applies to smooth lofts.
TEST_F(StepMembers, TipsOfLoftsAreSharpOrRound)
{
  const VxDbObjectId cone = made(loftCone);
  EXPECT_EQ(read(cone, L"StartContinuity"), Velt::NotApplicable);
  EXPECT_EQ(change(cone, L"NormalType", kLoftedSurfaceSmooth), 0);
  // The far end is a circle and not a point, so it has no such continuity even in a smooth loft.
  EXPECT_EQ(read(cone, L"EndContinuity"), Velt::NotApplicable);
  const double sharp = 4 * M_PI;
  EXPECT_NEAR(volumeAt(cone), sharp, 1e-3);
  // The change has an undo group of its own, so that undo takes back the rounding but not the
  // switch to a smooth loft.
  const auto makeRound = [&] {
    vxdbBeginUndoGroup(drawing.get());
    EXPECT_EQ(change(cone, L"StartContinuity", ContinuityNoG2Enum::kTangentG1), 0);
    vxdbEndUndoGroup(drawing.get());
    return volumeAt(cone);
  };
  const double round = makeRound();
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  // Rebuilding after the undo proves that the step went back to the sharp tip. Rounding it again
  // must then give the same volume as before.
  EXPECT_EQ(rebuild(cone), 0);
  EXPECT_NEAR(volumeAt(cone), sharp, 1e-3);
  EXPECT_NEAR(makeRound(), round, 1e-9);
  EXPECT_GT(round, 1.3 * sharp);
  EXPECT_EQ(change(cone, L"StartMagnitude", 1.0), 0);
  EXPECT_GT(volumeAt(cone), 1.3 * round);
  EXPECT_EQ(valueOf<double>(cone, L"StartMagnitude"), 1);
  EXPECT_EQ(valueOf<ContinuityNoG2Enum>(cone, L"StartContinuity"), ContinuityNoG2Enum::kTangentG1);
  // With the sharp tip, the magnitude set before no longer has an effect on the volume.
  EXPECT_EQ(change(cone, L"StartContinuity", ContinuityNoG2Enum::kPositionG0), 0);
  EXPECT_NEAR(volumeAt(cone), sharp, 1e-3);
}

TEST_F(StepMembers, SweepsBankOnlyWhereTheirPathLeavesAllPlanes)
{
  // The first three points lie in the plane y = 0 and the fourth at y = 8, so no plane holds the
  // whole path and banking becomes possible.
  VxArray<VxGePoint3d> points;
  for (const VxGePoint3d& point :
       {VxGePoint3d(0, 0, 0), VxGePoint3d(0, 0, 10), VxGePoint3d(5, 0, 20), VxGePoint3d(10, 8, 30)})
    points.append(point);
  const VxDbObjectId swept = made([&](VxDb3dSolid& solid) {
    VxDbSweepOptions options;
    VxDbCircle circle({0, 0, 0}, {0, 0, 1}, 1);
    VxDbSpline path(points);
    return solid.createSweptSolid(&circle, &path, options);
  });
  EXPECT_TRUE(valueOf<bool>(swept, L"PathNonPlanar"));
  EXPECT_EQ(change(swept, L"SweepOptions/Bank", true), 0);
  // Banking and a twist angle exclude each other, so banking must be switched off before the twist
  // is accepted.
  EXPECT_EQ(change(swept, L"SweepOptions/TwistAngle", 1.0), Velt::NotApplicable) << "a banked one twists by itself";
  EXPECT_EQ(change(swept, L"SweepOptions/Bank", false), 0);
  EXPECT_EQ(change(swept, L"SweepOptions/TwistAngle", 1.0), 0);
}

TEST_F(StepMembers, AreReachedAsPartsOfTheirSolid)
{
  const VxDbObjectId id = box(10, 10, 10);
  ASSERT_EQ(combine(id, VxDb::kBoolSubtract, made(frustumOf(20, 2, 2))), 0);
  const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
  // Box, drill and subtraction are steps 1 to 3. Both parts refer to the solid that is already
  // open, so a change of the drill shows in its volume at once: of the height 20, 10 lie within
  // the box, hence 9 * 10 * pi.
  const PartObject drill(*solid, stepId(2)), boolean(*solid, stepId(3));
  EXPECT_LT(get<VxGePoint3d>(*drill, L"Position").distanceTo({0, 0, 0}), 1e-9);
  EXPECT_EQ(get<VxString>(*drill, L"LocalizedName"), L"Cylinder");
  EXPECT_EQ(get<VxString>(*boolean, L"LocalizedName"), L"Solid");
  EXPECT_EQ(get<VxString>(*solid, L"LocalizedName"), L"3D Solid");
  EXPECT_EQ(set(*drill, L"Radius", 3.0), 0);
  EXPECT_NEAR(shapeOf(*solid).volume, 1000 - 90 * M_PI, 1e-6);
  const VxCmColor red = VxCmColor::fromIndex(1);
  EXPECT_EQ(set(*drill, L"Color", red), 0);
  EXPECT_TRUE(get<VxCmColor>(*drill, L"Color") == red);
  EXPECT_FALSE(get<VxCmColor>(*boolean, L"Color") == red);

  VxRxValue value;
  // The class of the property decides what may be asked: a cylinder is not a box, and the solid,
  // made of two primitives, has no single one to answer for it.
  EXPECT_EQ(property(vxrxFindVxRxClass(L"VxDbShBox"), L"Length")->getValue(drill.get(), value), Velt::WrongClass);
  EXPECT_EQ(property(vxrxFindVxRxClass(L"VxDbShBox"), L"Length")->getValue(solid.object(), value), Velt::NoPrimitive);
}

TEST_F(StepMembers, BlendsAreChangedLater)
{
  // The middle of a vertical edge of length 10, by which the edge is found again in both boxes.
  const VxGePoint3d upright(5, 5, 0);
  const VxDbObjectId round = box(10, 10, 10), cut = box(10, 10, 10);
  const auto blend = [&](const VxDbObjectId& id, auto change) {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    EXPECT_EQ(change(*solid, edgesAt(*solid, &upright)), 0);
  };
  blend(round, [](VxDb3dSolid& solid, const SubentIds& edges) {
    VxArray<double> radii, none;
    radii.append(1);
    return solid.filletEdges(edges, radii, none, none);
  });
  blend(cut, [](VxDb3dSolid& solid, const SubentIds& edges) {
    return solid.chamferEdges(edges, facesTowards(solid, {1, 0, 0})[0], 1, 2);
  });
  // Rounding with radius r removes r * r * (1 - pi / 4) per unit of length, the chamfer half the
  // product of its distances: 1 * 2, then 1 * 4, then 2 * 4. The last row starts from the volume
  // that the one before it leaves, so these two can't be swapped.
  const struct
  {
    VxDbObjectId solid;
    const wchar_t* member;
    double before, value, changed;
  } cases[] = {{round, L"Radius", 1000 - 10 * (1 - M_PI / 4), 2, 1000 - 40 * (1 - M_PI / 4)},
               {cut, L"SecondDistance", 990, 4, 980},
               {cut, L"FirstDistance", 980, 2, 960}};
  for (const auto& c : cases)
  {
    SCOPED_TRACE(vxToUtf8(c.member));
    const VxDbObjectPointer<VxDb3dSolid> solid(c.solid, VxDb::kForWrite);
    const PartObject step(*solid, stepId(2));
    EXPECT_NEAR(shapeOf(*solid).volume, c.before, 1e-6);
    EXPECT_EQ(set(*step, c.member, c.value), 0);
    EXPECT_NEAR(shapeOf(*solid).volume, c.changed, 1e-6);
  }
  VxRxValue value;
  EXPECT_EQ(property(vxrxFindVxRxClass(L"VxDbShFillet"), L"Radius")
              ->getValue(VxDbObjectPointer<VxDb3dSolid>(round).object(), value),
            Velt::WrongClass)
    << "the solid shows the primitive that it began with";
}

// Each face of a prism gets a colour, which adds a step for each.
TEST_F(StepMembers, LongHistoriesAreReadQuickly)
{
  // The extrusion is one step and each coloured side adds another, so a history of the given
  // length needs one side less.
  const auto prism = [&](int steps) {
    const int sides = steps - 1;
    Points corners;
    for (int i = 0; i < sides; ++i)
      corners.push_back({10 * std::cos(2 * M_PI * i / sides), 10 * std::sin(2 * M_PI * i / sides)});
    const VxDbObjectId id = made([&](VxDb3dSolid& solid) { return extrude(solid, corners); });
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    for (int face = 0; face < sides; ++face)
      EXPECT_EQ(solid->setSubentColor(facesTowards(*solid)[face], VxCmColor::fromIndex(1)), 0);
    EXPECT_EQ(stepsOf(id).length(), steps);
    return id;
  };
  const VxDbObjectId few = prism(10), many = prism(100);
  const int bodies = valueOf<int>(few, L"NumChanges");
  EXPECT_EQ(change(few, L"Height", 5.0), 0);
  // The colour steps after the extrusion must be carried along in the same evaluation, not applied
  // one by one.
  EXPECT_EQ(valueOf<int>(few, L"NumChanges"), bodies + 1) << "one evaluation";
  // The inner function keeps a copy of the id, because it runs after this call has returned.
  const auto readHeight = [](const VxDbObjectId& id) { return [id] { EXPECT_NE(valueOf<double>(id, L"Height"), 0); }; };
  // The long history has ten times as many steps as the short one, so reading a height may take
  // about ten times as long, but not grow with the square of the length.
  EXPECT_TRUE(growsLinearly(10, readHeight(many), readHeight(few), 50));
}

}   // namespace
