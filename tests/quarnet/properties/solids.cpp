// Tests of the members of solids and of what they were made from, as palettes use them.
#include "../section/sections.h"
#include "keptChanges.h"
#include "solidMembers.h"

#include "body/dbBody.h"
#include "dbExtensions.h"
#include "dbHeader.h"
#include "dbPolyline.h"
#include "properties/valueTypes.h"
#include "region/dbRegion.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShPyramid.h"

namespace {

// Compares by distance, so the tolerance holds for the point as a whole, and prints the
// coordinates found because a distance alone would not tell where the point lies.
void expectPoint(const VxGePoint3d& found, const VxGePoint3d& expected)
{
  EXPECT_LT(found.distanceTo(expected), 1e-9) << found.x << ' ' << found.y << ' ' << found.z;
}

}   // namespace

TEST_F(SolidMembers, ShowTheOnePrimitiveAndMoveIt)
{
  const VxDbObjectId id = box(10, 4, 2);
  EXPECT_EQ(countMembers(id), 19);
  EXPECT_EQ(valueOf<VxString>(id, L"SolidType"), L"Box");
  // The box is centred on the origin, from z = -1 to 1, yet its position is the middle of its
  // base, hence z = -1.
  expectPoint(valueOf<VxGePoint3d>(id, L"SolidPosition"), {0, 0, -1});
  EXPECT_EQ(read(id, L"Position"), Velt::NotApplicable);
  EXPECT_EQ(change(id, L"SolidPosition", VxGePoint3d(7, 0, 0)), 0);
  expectPoint(valueOf<VxGePoint3d>(id, L"SolidPosition"), {7, 0, 0});
  // With the base centred on (7, 0, 0), the lowest corner is (7 - 5, 0 - 2, 0).
  expectPoint(extentsOf(id).minPoint(), {2, -2, 0});

  drawing->setUcsorg({1, 2, 3});
  // Positions are read and set in user coordinates. The world point (7, 0, 0) less the origin (1,
  // 2, 3) gives (6, -2, -3), and setting zero below puts the base at (1, 2, 3), so the lowest
  // corner is (1 - 5, 2 - 2, 3).
  expectPoint(valueOf<VxGePoint3d>(id, L"SolidPosition"), {6, -2, -3});
  EXPECT_EQ(change(id, L"SolidPosition", VxGePoint3d(0, 0, 0)), 0);
  expectPoint(extentsOf(id).minPoint(), {-4, 0, 3});
  drawing->setUcsorg({});
  EXPECT_EQ(change(id, L"SolidPosition", VxGePoint3d(7, 0, 0)), 0);

  ASSERT_EQ(combine(id, VxDb::kBoolUnite, box(4, 4, 20)), 0);
  // After the union two primitives stand behind the solid, so there is no single one whose type,
  // position and sizes it could show. These members drop out of the list, which shrinks from 19 to
  // 14.
  EXPECT_EQ(countMembers(id), 14);
  EXPECT_FALSE(valueOf<bool>(id, L"IsPrimitive"));
  EXPECT_EQ(read(id, L"SolidType"), Velt::NotApplicable);
  EXPECT_EQ(read(id, L"SolidPosition"), Velt::NotApplicable);
}

// An explicit body has no position of its own. So its position is always read as the origin, and setting it moves the
// body by this offset.
TEST_F(SolidMembers, MoveBodiesAsTheyCame)
{
  const VxDbObjectId id = box(10, 4, 2, false);
  {
    // The history and the solid are open just within this block, since the calls after it open the
    // solid again by its id.
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    const VxDbObjectPointer<VxDbShHistory> history(historyOf(id), VxDb::kForWrite);
    // The body is lent by the solid and stays locked while the history takes it as a step, so the
    // unlock must follow before the solid is closed.
    EXPECT_EQ(history->createBrep(VxCmColor(), VxDbObjectId(), solid->getLockedKELBody()), 0);
    solid->unlockKELBody();
  }
  EXPECT_EQ(valueOf<VxString>(id, L"SolidType"), L"");
  // The box starts at x = -5. Since the position reads as the origin again after the first move,
  // setting 7 a second time adds another 7: -5, 2, 9.
  for (const double x : {2.0, 9.0})
  {
    vxdbBeginUndoGroup(drawing.get());
    EXPECT_EQ(change(id, L"SolidPosition", VxGePoint3d(7, 0, 0)), 0);
    vxdbEndUndoGroup(drawing.get());
    expectPoint(valueOf<VxGePoint3d>(id, L"SolidPosition"), {});
    EXPECT_NEAR(extentsOf(id).minPoint().x, x, 1e-9);
  }
  // Each move had an undo group of its own, so one undo goes back from 9 to 2. The rebuild then
  // shows that the offset in the step went back as well.
  EXPECT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(rebuild(id), 0);
  EXPECT_NEAR(extentsOf(id).minPoint().x, 2, 1e-9);
}

TEST_F(SolidMembers, OfTheStepItselfWaitForTheNextEvaluation)
{
  const VxDbObjectId id = box(10, 4, 2);
  // Opening the step by its own id bypasses the solid, so the value is stored without an
  // evaluation. The solid reads the new length from the step while its body still measures 10 * 4
  // * 2 = 80; the rebuild makes it 160.
  EXPECT_EQ(set(*VxDbObjectPointer<VxDbShBox>(stepsOf(id)[0], VxDb::kForWrite).object(), L"Length", 20.0), 0);
  EXPECT_NEAR(volumeAt(id), 80, 1e-9);
  EXPECT_EQ(valueOf<double>(id, L"Length"), 20);
  EXPECT_EQ(rebuild(id), 0);
  EXPECT_NEAR(volumeAt(id), 160, 1e-9);
}

TEST_F(SolidMembers, ReshapeEveryPrimitive)
{
  // The radius 5 given here reaches the corners, so the base measures 2 * 25 = 50 and the volume
  // 500 / 3. BaseRadius is measured to the middle of a side: setting 5 makes a square of 10 by 10
  // and a volume of 1000 / 3. Changing Sides keeps the corner radius, so the hexagon measures 37.5
  // * sqrt(3) and the volume is 125 * sqrt(3).
  const Make pyramid = [](VxDb3dSolid& solid) { return solid.createPyramid(10, 4, 5, 0); };
  const Make ellipticalCylinder = [](VxDb3dSolid& solid) { return solid.createFrustum(10, 4, 2, 4); };
  // The larger radius is given second, so major and minor go by size and not by axis. The top
  // keeps its proportion to the base: a major base radius of 8 instead of 4 doubles the top one
  // too, from 2 to 4. Setting either top radius scales the other, so both of those rows end as a
  // cylinder of 80 pi.
  const Make ellipticalCone = [](VxDb3dSolid& solid) { return solid.createFrustum(10, 2, 4, 1); };
  // A negative size is no error in itself: the height -5 of a box gives 10 * 4 * 5 = 200, and the
  // length -3 of a wedge gives 3 * 4 * 2 / 2 = 12.
  const Change changes[] = {
    {boxOf(10, 4, 2), 80, L"Length", 20.0, 160},
    {boxOf(10, 4, 2), 80, L"Height", -5.0, 200},
    {[](VxDb3dSolid& solid) { return solid.createWedge(10, 4, 2); }, 40, L"Width", 8.0, 80},
    {[](VxDb3dSolid& solid) { return solid.createWedge(10, 4, 2); }, 40, L"Length", -3.0, 12},
    {frustumOf(10, 3, 3), 90 * M_PI, L"Radius", 6.0, 360 * M_PI},
    {frustumOf(10, 4, 2), 280 / 3.0 * M_PI, L"TopRadius", 4.0, 160 * M_PI},
    {ellipticalCylinder, 80 * M_PI, L"MajorRadius", 5.0, 100 * M_PI},
    {ellipticalCylinder, 80 * M_PI, L"MinorRadius", 1.0, 40 * M_PI},
    {ellipticalCone, 140 / 3.0 * M_PI, L"BaseMajorRadius", 8.0, 280 / 3.0 * M_PI},
    {ellipticalCone, 140 / 3.0 * M_PI, L"TopMajorRadius", 4.0, 80 * M_PI},
    {ellipticalCone, 140 / 3.0 * M_PI, L"TopMinorRadius", 2.0, 80 * M_PI},
    {[](VxDb3dSolid& solid) { return solid.createSphere(3); }, 36 * M_PI, L"Diameter", 2.0, 4 / 3.0 * M_PI},
    {[](VxDb3dSolid& solid) { return solid.createTorus(5, 2); }, 40 * M_PI * M_PI, L"TubeRadius", 1.0,
     10 * M_PI * M_PI},
    {pyramid, 500 / 3.0, L"BaseRadius", 5.0, 1000 / 3.0},
    {pyramid, 500 / 3.0, L"Sides", 6, 125 * std::sqrt(3)},
  };
  expectChanges(changes, 1e-6);
}

TEST_F(SolidMembers, ChangesLast)
{
  const Make shapes[] = {boxOf(10, 4, 2),
                         frustumOf(10, 3, 3),
                         frustumOf(10, 4, 2),
                         [](VxDb3dSolid& solid) { return solid.createFrustum(10, 4, 2, 4); },
                         [](VxDb3dSolid& solid) { return solid.createFrustum(10, 4, 2, 1); },
                         [](VxDb3dSolid& solid) { return solid.createWedge(10, 4, 2); },
                         [](VxDb3dSolid& solid) { return solid.createPyramid(10, 5, 5, 1); },
                         [](VxDb3dSolid& solid) { return solid.createSphere(3); },
                         [](VxDb3dSolid& solid) { return solid.createTorus(5, 2); }};
  // The loop variable must be a reference, because the trace computes the index from its address
  // within the array.
  for (const Make& shape : shapes)
  {
    SCOPED_TRACE(&shape - shapes);
    expectChangesKept(*drawing, made(shape), file("shape"));
  }
}

TEST_F(SolidMembers, NegativeHeightTurnsTheSolidOver)
{
  const VxDbObjectId id = box(10, 4, 2);
  // The base stays at z = -1 and the box grows downwards from it to -6. The sign is used up by
  // turning the solid over, so the height reads as 5 afterwards.
  EXPECT_EQ(change(id, L"Height", -5.0), 0);
  EXPECT_EQ(valueOf<double>(id, L"Height"), 5);
  EXPECT_NEAR(extentsOf(id).minPoint().z, -6, 1e-9);
  EXPECT_NEAR(extentsOf(id).maxPoint().z, -1, 1e-9);
}

TEST_F(SolidMembers, RoundAndEllipticalStepsShowTheirOwnRadii)
{
  const VxDbObjectId id = made(frustumOf(10, 3, 3));
  EXPECT_EQ(read(id, L"MajorRadius"), Velt::NotApplicable);
  vxdbBeginUndoGroup(drawing.get());
  EXPECT_EQ(change(id, L"Elliptical", true), 0);
  vxdbEndUndoGroup(drawing.get());
  // Undo must bring back the kind of the step and not just its radii, which are 3 both before and
  // after the change.
  ASSERT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(read(id, L"MajorRadius"), Velt::NotApplicable);
  EXPECT_EQ(change(id, L"Elliptical", true), 0);
  // With both radii still 3, the copy can show MajorRadius only if the kind itself was copied
  // rather than derived from the radii.
  auto* const copy = VxDb3dSolid::cast(VxDbObjectPointer<VxDb3dSolid>(id)->clone());
  EXPECT_EQ(valueOf<double>(post(*drawing, copy), L"MajorRadius"), 3);
  // Radii of 6 and 3 at height 10 give 6 * 3 * 10 * pi = 180 pi. As they now differ, the step
  // can't be turned back into a round one below.
  EXPECT_EQ(change(id, L"MajorRadius", 6.0), 0);
  EXPECT_NEAR(volumeAt(id), 180 * M_PI, 1e-6);
  EXPECT_EQ(read(id, L"Radius"), Velt::NotApplicable);
  EXPECT_EQ(valueOf<double>(id, L"MinorRadius"), 3);
  EXPECT_EQ(change(id, L"Elliptical", false), Velt::NotApplicable);

  const VxDbObjectId cone = made(frustumOf(10, 4, 2));
  EXPECT_EQ(valueOf<VxString>(cone, L"SolidType"), L"Cone");
  EXPECT_EQ(read(cone, L"Radius"), Velt::NotApplicable);
  EXPECT_EQ(read(cone, L"BaseMajorRadius"), Velt::NotApplicable);
  EXPECT_EQ(valueOf<double>(cone, L"BaseRadius"), 4);
}

TEST_F(SolidMembers, PyramidsShowTheRadiusOfTheirType)
{
  using Type = VxDbImpShPyramid::PyramidType;
  // The step belongs to no solid, so these checks concern the conversion of the radius alone and
  // no body is evaluated.
  VxDbShPyramid step;
  step.setSides(4);
  step.setRadius(2);
  // For the type that a new step has, the stored radius is multiplied by cos(180° / sides): 2 *
  // cos(45°) = sqrt(2). With kInscribed, the stored radius is shown as it is.
  EXPECT_NEAR(get<double>(step, L"BaseRadius"), std::sqrt(2), 1e-12);
  EXPECT_EQ(set(step, L"BaseRadius", 0.0), Velt::InvalidInput);
  EXPECT_EQ(set(step, L"Type", Type::kInscribed), 0);
  EXPECT_EQ(get<double>(step, L"BaseRadius"), 2);
  const std::unique_ptr<VxDbShPyramid> copy(VxDbShPyramid::cast(step.clone()));
  EXPECT_EQ(get<double>(*copy, L"BaseRadius"), 2);
  EXPECT_EQ(set(step, L"Type", Type::kCircumscribed), 0);
  // With two sides the factor cos(180° / 2) would be zero and could not be divided by, so the
  // value is stored unconverted.
  EXPECT_EQ(set(step, L"Sides", 2), 0);
  EXPECT_EQ(set(step, L"BaseRadius", 3.0), 0);
  EXPECT_EQ(step.radius(), 3);
}

TEST_F(SolidMembers, ImpossibleSizeStaysInTheStepAlone)
{
  const VxDbObjectId id = box(10, 4, 2);
  // The step keeps the length -3 although no body results from it, and the solid keeps its former
  // body of 80. Until the length is mended, other changes fail as well, because they evaluate the
  // same step.
  EXPECT_EQ(change(id, L"Length", -3.0), Velt::NoFinalBody);
  EXPECT_EQ(valueOf<double>(id, L"Length"), -3);
  EXPECT_NEAR(volumeAt(id), 80, 1e-9);
  EXPECT_EQ(change(id, L"SolidPosition", VxGePoint3d(7, 0, 0)), Velt::NoFinalBody);
  // A value of the wrong kind or for an unknown member is refused before any evaluation, which its
  // status tells apart from NoFinalBody.
  EXPECT_EQ(change(id, L"Length", VxRxValue::varies()), Velt::InvalidInput);
  EXPECT_EQ(change(id, L"Rotation", 1.0), Velt::NotApplicable);
  EXPECT_EQ(change(id, L"Length", 5.0), 0);
  EXPECT_NEAR(volumeAt(id), 40, 1e-9);
}

TEST_F(SolidMembers, DifferentRadiiOfAFilletAreToldAndMadeEqual)
{
  VxDbShFillet fillet;
  VxArray<double> radii;
  VxRxValue value;
  // Without radii there is nothing to show, which is a different answer from radii that differ.
  // Setting one value then replaces all three.
  EXPECT_EQ(get(fillet, L"Radius", value), Velt::NotApplicable);
  for (const double radius : {1.0, 1.0, 2.0})
    radii.append(radius);
  fillet.setRadiuses(radii);
  EXPECT_EQ(get(fillet, L"Radius", value), Velt::ValuesDiffer);
  EXPECT_EQ(set(fillet, L"Radius", 3.0), 0);
  EXPECT_EQ(get<double>(fillet, L"Radius"), 3);
}

TEST_F(SolidMembers, SwitchesOfTheHistory)
{
  const VxDbObjectId id = box(10, 4, 2);
  const struct
  {
    // The settings 0 and 2 decide for the whole drawing, hidden or shown, and leave the solid no
    // choice; 1 leaves it to the solid. That row must come last, since its change succeeds and the
    // check after the loop reads the result.
    Int16 setting;
    bool editable, shown;
    Velt::ErrorStatus status;
  } cases[] = {
    {0, false, false, Velt::NotApplicable}, {2, false, true, Velt::NotApplicable}, {1, true, false, Velt::Ok}};
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.setting);
    drawing->setShowHist(c.setting);
    EXPECT_EQ(valueOf<bool>(id, L"ShowHistoryEditable"), c.editable);
    EXPECT_EQ(valueOf<bool>(id, L"ShowHistory"), c.shown);
    EXPECT_EQ(change(id, L"ShowHistory", true), c.status);
  }
  EXPECT_TRUE(valueOf<bool>(id, L"ShowHistory"));
  VxRxValue none;
  EXPECT_EQ(get(VxDb3dSolid(), L"ShowHistoryEditable", none), Velt::NotApplicable) << "in no drawing";
  EXPECT_TRUE(none.isEmpty());

  // A history of one primitive survives when recording ends, while the three steps of a union are
  // dropped.
  EXPECT_EQ(change(id, L"RecordHistory", false), 0);
  EXPECT_EQ(stepsOf(id).length(), 1);
  const VxDbObjectId both = box(4, 4, 4);
  ASSERT_EQ(combine(both, VxDb::kBoolUnite, box(1, 1, 9)), 0);
  EXPECT_EQ(change(both, L"RecordHistory", false), 0);
  EXPECT_EQ(stepsOf(both).length(), 0);
}

// Palettes read all members whenever the selection changes, so reading must not change anything.
TEST_F(SolidMembers, ReadingThemAllChangesNothing)
{
  const VxDbObjectId id = box(10, 4, 2);
  // The undone change leaves something to redo, which any recorded write would discard. So redo
  // serves below as a witness, together with the number of changes of the body.
  vxdbBeginUndoGroup(drawing.get());
  ASSERT_EQ(change(id, L"Length", 20.0), 0);
  vxdbEndUndoGroup(drawing.get());
  ASSERT_EQ(vxdbUndo(drawing.get()), 0);
  const int bodies = valueOf<int>(id, L"NumChanges");
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id);
    VxArray<VxRxMember*> all;
    VxRxMemberQueryEngine::theEngine()->list(solid.object(), nullptr, all);
    for (VxRxMember* member : all)
    {
      // The status is ignored, since members that don't apply may refuse to be read; what counts
      // is that asking leaves no trace.
      VxRxValue value;
      if (const auto* const one = dynamic_cast<VxRxProperty*>(member))
        one->getValue(solid.object(), value);
    }
  }
  EXPECT_EQ(valueOf<int>(id, L"NumChanges"), bodies);
  EXPECT_EQ(vxdbRedo(drawing.get()), 0) << "a change would have ended what can be done again";
  EXPECT_NEAR(volumeAt(id), 160, 1e-9);
}

TEST_F(SolidMembers, RefusedValuesLeaveNothingToUndo)
{
  const VxDbObjectId pyramid = made([](VxDb3dSolid& solid) { return solid.createPyramid(10, 4, 5, 0); });
  // The drawing takes over the section, hence the release.
  const VxDbObjectId section = post(*drawing, straightSection().release());
  vxdbBeginUndoGroup(drawing.get());
  ASSERT_EQ(change(pyramid, L"Sides", 6), 0);
  vxdbEndUndoGroup(drawing.get());
  ASSERT_EQ(vxdbUndo(drawing.get()), 0);
  EXPECT_EQ(change(pyramid, L"BaseRadius", 0.0), Velt::InvalidInput);
  EXPECT_EQ(change(pyramid, L"Rotation", 1.0), Velt::NotApplicable);
  {
    const VxDbObjectPointer<VxDbSection> open(section, VxDb::kForWrite);
    for (const wchar_t* const height : {L"TopPlane", L"BottomPlane"})
      EXPECT_EQ(set(*open.object(), height, 0.0), Velt::InvalidInput);
    EXPECT_EQ(set(*open.object(), L"IndicatorTransparency", 101), Velt::InvalidInput);
  }
  EXPECT_EQ(vxdbRedo(drawing.get()), 0);
  EXPECT_EQ(valueOf<int>(pyramid, L"Sides"), 6);
}

TEST_F(SolidMembers, RegionsAndBodiesShowWhatTheyMeasure)
{
  const std::unique_ptr<VxDbPolyline> outline = std::make_unique<VxDbPolyline>();
  // The right triangle has sides 4, 3 and 5: area 4 * 3 / 2 = 6, perimeter 12. Closing the outline
  // supplies the third side.
  outline->addVertexAt(0, {0, 0});
  outline->addVertexAt(1, {4, 0});
  outline->addVertexAt(2, {4, 3});
  outline->setClosed(true);
  VxArray<VxDbEntity*> curves;
  curves.append(outline.get());
  VxArray<VxDbRegion*> regions;
  ASSERT_EQ(VxDbRegion::createFromCurves(curves, regions), 0);
  // The array holds plain pointers, so the new region needs an owner here. The outline keeps its
  // own owner and is merely lent to the array of curves.
  const std::unique_ptr<VxDbRegion> region(regions[0]);
  EXPECT_NEAR(get<double>(*region, L"Area"), 6, 1e-9);
  EXPECT_NEAR(get<double>(*region, L"Perimeter"), 12, 1e-9);
  EXPECT_NEAR(std::abs(get<VxGeVector3d>(*region, L"Normal").z), 1, 1e-12);
  EXPECT_EQ(get<double>(*region, L"TrimmedArea"), 0);
  EXPECT_EQ(set(*region, L"Area", 1.0), Velt::NotApplicable);
  EXPECT_TRUE(get<bool>(VxDbBody(), L"IsNull"));
}
