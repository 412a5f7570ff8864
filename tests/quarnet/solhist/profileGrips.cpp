// Tests of changing solids by the grips of their profiles.
#include "../modelledSolids.h"
#include "../profileGripTests.h"
#include "dbCurves.h"
#include "dbPolyline.h"
#include "recordedSolids.h"
#include "solhist/nodes/dbShLoft.h"
#include "solid/loftServices.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <functional>

namespace {

using Grip = ProfileGrip;
using Make = std::function<Velt::ErrorStatus(VxDb3dSolid&)>;
// Drags the grips of solids made from profiles and compares the volume before, after and once the
// history is rebuilt. Small functions create one kind of solid each, and the fixture runs them on
// a new solid in the drawing with recording switched on. A grip session then picks a grip, drags
// it or takes a typed dimension, and commits. Because the rebuilt volume is checked as well, a
// change that reached the body but not the step would be noticed. The last test asks for the
// planes and the menu position of lofts instead.
const VxGeVector3d up = VxGeVector3d::kZAxis;

// The rectangle spans x = 0 to 10 and y = 0 to 5, so the volume is 10 * 5 * 10 = 500.
Velt::ErrorStatus extrude(VxDb3dSolid& solid)
{
  VxDbSweepOptions options;
  return solid.createExtrudedSolid(rectangle(0, 10, 5).get(), {0, 0, 10}, options);
}

// Circle and path are only lent to the call. A radius of 1 along a length of 10 gives 10 * pi =
// 31.416.
Velt::ErrorStatus sweep(VxDb3dSolid& solid)
{
  VxDbSweepOptions options;
  VxDbCircle circle({}, up, 1);
  VxDbLine path({}, {0, 0, 10});
  return solid.createSweptSolid(&circle, &path, options);
}

// The profile lies between 3 and 5 from the y axis and is 1 high, so a full turn gives pi * (25 -
// 9) = 50.265.
Velt::ErrorStatus revolve(VxDb3dSolid& solid)
{
  VxDbRevolveOptions options;
  return solid.createRevolvedSolid(rectangle(3, 5, 1).get(), {}, {0, 1, 0}, 2 * M_PI, 0, options);
}

// A cone frustum with radii 1 and 3 and height 10: pi * 10 / 3 * (1 + 3 + 9) = 136.136.
Velt::ErrorStatus loft(VxDb3dSolid& solid)
{
  VxDbCircle low({}, up, 1), high({0, 0, 10}, up, 3);
  VxArray<VxDbEntity*> sections, guides;
  sections.append(&low);
  sections.append(&high);
  VxDbLoftOptions options;
  return solid.createLoftedSolid(sections, guides, nullptr, options);
}

class SolidProfileGrips : public RecordedSolids
{
protected:
  VxDbObjectId made(const Make& make)
  {
    const VxDbObjectId id = post(*drawing, new VxDb3dSolid);
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    // Recording must be on before the solid is created, since the creation is what becomes the
    // step.
    EXPECT_EQ(solid->setRecordHistory(true), 0);
    EXPECT_EQ(make(*solid.object()), 0);
    return id;
  }
};

}   // namespace

TEST_F(SolidProfileGrips, EveryKindIsDragged)
{
  // The drags double the height and the path, reduce the full turn to a half by moving the grip to
  // the opposite side of the axis, and shrink the upper circle to radius 1, which leaves a
  // cylinder.
  const struct
  {
    Make make;
    double volume;
    DraggedGrip dragged;
    double after;
  } cases[] = {{extrude, 500, {Grip::Height, {}, {0, 0, 10}}, 1000},
               {sweep, 31.416, {Grip::Path, {0, 0, 10}, {0, 0, 10}}, 62.832},
               {revolve, 50.265, {Grip::Turn, {}, {-8, 0, 0}}, 25.133},
               {loft, 136.136, {Grip::Section, {3, 0, 10}, {-2, 0, 0}}, 31.416}};
  for (const auto& one : cases)
  {
    // The difference of the addresses is the index of the case. This needs the loop variable to be
    // a reference.
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId id = made(one.make);
    expectDrag(id, one.dragged, one.volume, one.after, 1e-4 * one.volume, volumeAt);
    EXPECT_EQ(rebuild(id), 0);
    EXPECT_NEAR(volumeAt(id), one.volume, 1e-4 * one.volume) << "the step has gone back, too";
  }
}

TEST_F(SolidProfileGrips, ThroughARoundedEdge)
{
  // The area that rounding a right-angled corner with radius 1 takes away: the unit square less a
  // quarter of the circle, about 0.2146.
  const double cut = 1 - M_PI / 4;
  for (const bool isTyped : {false, true})
  {
    const VxDbObjectId id = made(extrude);
    {
      const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
      // The middle of the upright edge at the corner (10, 5) of the profile.
      const VxGePoint3d middle(10, 5, 5);
      VxArray<double> radii, none;
      radii.append(1);
      ASSERT_EQ(solid->filletEdges(edgesAt(*solid.object(), &middle), radii, none, none), 0);
    }
    EXPECT_NEAR(volumeAt(id), 500 - 10 * cut, 1e-3);
    VxGripSession session(id, &obliqueView());
    ASSERT_EQ(session.pick(gripAt(session, Grip::Height)), 0);
    ASSERT_EQ(session.dimensions().length(), 1);
    if (isTyped)
    {
      // A typed value is the whole new height, 20, while a drag gives the difference, 10. Both
      // must lead to the same solid.
      EXPECT_TRUE(session.type(session.dimensions()[0], 20));
    }
    else
    {
      EXPECT_EQ(session.drag({0, 0, 10}), 0);
    }
    EXPECT_EQ(session.commit(), 0);
    // The rounding must follow the edge to its new length: 20 * 0.2146 are missing, not 10 *
    // 0.2146.
    EXPECT_NEAR(volumeAt(id), 1000 - 20 * cut, 1e-3);
  }
}

TEST_F(SolidProfileGrips, WhatCannotBeBuiltIsTakenBack)
{
  const Make elbow = [](VxDb3dSolid& solid) {
    VxDbSweepOptions options;
    VxDbCircle disk({10, 0, 0}, {0, 1, 0}, 1);
    VxDbArc quarter({}, 10, 0, M_PI / 2);
    return solid.createSweptSolid(&disk, &quarter, options);
  };
  // The disk would get radius 11 on a bend of radius 10, the revolved profile would reach x = -1
  // across its axis, and the lower circle of the loft would shrink to radius 0.
  const struct
  {
    Make make;
    DraggedGrip dragged;
    Velt::ErrorStatus status;
  } cases[] = {{elbow, {Grip::Profile, {9, 0, 0}, {-10, 0, 0}}, Velt::KernelFailure},
               {revolve, {Grip::RevolvedProfile, {3, 0, 0}, {-4, 0, 0}}, Velt::InvalidInput},
               {loft, {Grip::Section, {1, 0, 0}, {-1, 0, 0}}, Velt::InvalidInput}};
  for (const auto& one : cases)
  {
    SCOPED_TRACE(&one - cases);
    const VxDbObjectId id = made(one.make);
    const double volume = volumeAt(id);
    VxGripSession session(id, &obliqueView());
    ASSERT_EQ(session.pick(gripAt(session, one.dragged.kind, &one.dragged.at)), 0);
    EXPECT_EQ(session.drag(one.dragged.offset), one.status);
    // The commit repeats the status of the failed drag and must leave both the body and the step
    // as they were, which the rebuild below shows.
    EXPECT_EQ(session.commit(), one.status);
    EXPECT_NEAR(volumeAt(id), volume, 1e-6);
    EXPECT_EQ(rebuild(id), 0);
    EXPECT_NEAR(volumeAt(id), volume, 1e-6);
  }
}

// In a mirrored solid the angle is measured in the opposite direction about its axis, and the grip must follow that.
TEST_F(SolidProfileGrips, TaperAndTurnOfMirroredSolids)
{
  const Make quarter = [](VxDb3dSolid& solid) {
    VxDbRevolveOptions options;
    return solid.createRevolvedSolid(rectangle(3, 5, 1).get(), {}, {0, 1, 0}, M_PI / 2, 0, options);
  };
  for (const bool isMirrored : {false, true})
  {
    SCOPED_TRACE(isMirrored);
    const VxDbObjectId turned = made(quarter), upright = made(extrude);
    if (isMirrored)
      for (const VxDbObjectId& id : {turned, upright})
      {
        EXPECT_EQ(VxDbObjectPointer<VxDb3dSolid>(id, VxDb::kForWrite)
                    ->transformBy(VxGeMatrix3d::mirroring(VxGePlane({}, {0, 0, 1}))),
                  0);
      }
    // The first round drags the draft grip out by 1 and the second drags it back, each in a
    // session of its own.
    for (const double offset : {1.0, 0.0})
    {
      VxGripSession session(upright, &obliqueView());
      const int grip = gripAt(session, Grip::Draft);
      ASSERT_GE(grip, 0);
      // The direction comes from the grip itself, so the test needs no separate case for the
      // mirrored solid.
      const auto& own = *static_cast<const ShPrimitiveAppData*>(session.grips()[grip]->appData);
      session.pick(grip);
      EXPECT_EQ(session.drag(own.direction * (offset > 0 ? 1 : -1)), 0);
      EXPECT_EQ(session.commit(), 0);
      // Each side of the top moves in by 1, from 10 x 5 to 8 x 3. With 9 x 4 halfway, the volume
      // is 10 / 6 * (50 + 4 * 36 + 24) = 363.333.
      EXPECT_NEAR(volumeAt(upright), offset > 0 ? 363.333 : 500, 1e-3);
    }
    VxGripSession session(turned, &obliqueView());
    const int grip = gripAt(session, Grip::Turn);
    ASSERT_GE(grip, 0);
    const VxGePoint3d& end = session.grips()[grip]->point;
    // A quarter turn about +y takes the profile's middle from (4, 0.5, 0) to z = -4. Mirroring at
    // z = 0 puts it at 4.
    EXPECT_EQ(end, VxGePoint3d(0, 0.5, isMirrored ? 4 : -4));
    session.pick(grip);
    // The target lies opposite the start, so the solid becomes a half turn in both cases.
    EXPECT_EQ(session.drag(VxGePoint3d(-4, 0.5, 0) - end), 0);
    EXPECT_EQ(session.commit(), 0);
    EXPECT_NEAR(volumeAt(turned), 25.133, 1e-3);
  }
}

TEST_F(SolidProfileGrips, PlanesAndMenuOfLofts)
{
  const VxDbObjectId solid = made(loft), box = made([](VxDb3dSolid&s) { return s.createBox(1, 1, 1); });
  VxDbCircle low({}, up, 1), high({0, 0, 10}, up, 3);
  VxArray<VxDbEntity*> sections;
  sections.append(&low);
  sections.append(&high);
  VxDbLoftOptions options;
  VxDbLoftedSurface surface;
  // The surface has the same sections as the solid, so one set of expectations serves for both.
  ASSERT_EQ(surface.createLoftedSurface(sections, VxArray<VxDbEntity*>(), nullptr, options), 0);
  const VxGeVector3d front(0, -1, 0);
  const VxDbFullSubentPath step(solid, VxDbSubentId(VxDb::kClassSubentType, 0, VxDbShHistoryNode::desc()));
  const VxDbObjectPointer<VxDb3dSolid> opened(solid);
  VxGePlane start, end;
  VxGePoint3d place;
  VxDbObjectId id;
  // Arguments are evaluated before the body runs, so both calls have filled the captured planes
  // and the place by then.
  const auto expectPlaces = [&](int planes, int menu) {
    EXPECT_EQ(planes, 0);
    EXPECT_EQ(menu, 0);
    EXPECT_TRUE(start.isOn(VxGePoint3d(-1, 0, 0)) && start.isOn(VxGePoint3d(5, 0, 5)));
    EXPECT_EQ(start.pointOnPlane(), VxGePoint3d(-1, 0, 0));
    EXPECT_EQ(end.pointOnPlane(), VxGePoint3d(-3, 0, 10));
    EXPECT_TRUE(end.normal().isParallelTo(front));
    // How far the place lies outside the outline seen from the front, which is 6 wide and 10 high.
    // For example, x = 6 at z = 5 gives max(6 - 3, 0 - 5) = 3.
    const double aside = std::max(std::abs(place.x) - 3, std::abs(place.z - 5) - 5);
    EXPECT_NEAR(aside, 3, 1e-3);
  };
  expectPlaces(vxdbGetDraftAnglePlanes(&surface, front, start, end, id),
               vxdbGetMenuGripPosition(&surface, front, 0.1, place, id));
  EXPECT_TRUE(id.isNull());
  // Reset, so that planes left by the previous call cannot meet the expectations.
  start = end = VxGePlane();
  expectPlaces(vxdbGetDraftAnglePlanes(step, front, start, end, id),
               vxdbGetMenuGripPosition(step, front, 0.1, place, id));
  EXPECT_EQ(id, stepsOf(solid)[0]);
  start = end = VxGePlane();
  expectPlaces(vxdbGetDraftAnglePlanes(opened.object(), front, start, end, id),
               vxdbGetMenuGripPosition(opened.object(), front, 0.1, place, id));

  EXPECT_EQ(vxdbGetDraftAnglePlanes(VxDbObjectPointer<VxDb3dSolid>(box).object(), front, start, end, id),
            Velt::WrongKind);
  EXPECT_EQ(vxdbGetMenuGripPosition(&low, front, 0.1, place, id), Velt::WrongKind);
  // This solid is in no drawing and has no history, which is told apart from a missing solid.
  VxDb3dSolid bare;
  ASSERT_EQ(bare.createBox(1, 1, 1), 0);
  VxDbShHistoryNode* node = nullptr;
  EXPECT_EQ(vxdbGetNodeFromSolid(&bare, node, VxDb::kForRead), Velt::NoObject);
  EXPECT_EQ(vxdbGetNodeFromSolid(nullptr, node, VxDb::kForRead), Velt::InvalidInput);
}
