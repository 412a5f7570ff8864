// Tests of offset surfaces that follow their input.
#include "followedCurves.h"

#include "../surfaces/nurbShapes.h"
#include "assoc/actions/dbAssocOffsetSurfaceActionBody.h"
#include "assoc/actions/offsetSurfaceGrips.h"
#include "dbClone.h"
#include "giDynDim.h"
#include "giGripSession.h"
#include "surfaces/fromSurfaces/offsetSurfaces.h"

namespace {

using Factory = VxDbAssocSurfaceActionFactory;

class OffsetActions : public FollowedCurves
{
protected:
  VxDbObjectId add(SurfacePtr surface) { return post(drawing, surface.release()); }
};

}   // namespace

// The action of an offset that is not associative only protects its shape.
TEST_F(OffsetActions, KeepTheDistance)
{
  for (const bool associative : {true, false})
  {
    SCOPED_TRACE(associative);
    const SurfacePtr pipe = tube();
    VxDbSurface* made = nullptr;
    ASSERT_EQ(vxdbCreateOffsetSurface(pipe.get(), 1, made, false, nullptr), 0);
    const VxDbObjectId input = add(tube()), offset = add(SurfacePtr(made));
    VxDbObjectId action;
    EvaluationRecorder recorder;
    command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, input, 1, action, associative), 0); });
    EXPECT_NEAR(areaAt(offset), 30 * pi, 1e-6);
    EXPECT_FALSE(makerOf(offset).isNull());
    EXPECT_TRUE(recorder.errors.empty()) << recorder.errors[0];
    if (associative)
    {
      edit<VxDbAssocOffsetSurfaceActionBody>(
        VxDbAssocAction::actionBody(action),
        [](VxDbAssocOffsetSurfaceActionBody& offset) { EXPECT_EQ(offset.setDistance(2), 0); });
      EXPECT_NEAR(areaAt(offset), 40 * pi, 1e-6);
    }
    edit<VxDbSurface>(input, [](VxDbSurface& input) { input.transformBy(VxGeMatrix3d::scaling(2)); });
    EXPECT_NEAR(areaAt(offset), associative ? 120 * pi : 30 * pi, 1e-5);
    EXPECT_EQ(makerOf(offset).isNull(), !associative);
  }
}

// If the offset moves away alone, its protecting action ends, and a hole that is not associative must move with it.
TEST_F(OffsetActions, ProtectedOffsetsCanBeMovedAway)
{
  const VxDbObjectId input = add(square()), offset = add(square(0, 2)),
                     hole = post(drawing, new VxDbCircle({5, 5, 4}, VxGeVector3d::kZAxis, 1));
  VxDbObjectId action;
  command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, input, 2, action, false), 0); });
  command([&] {
    for (const VxDbObjectId& id : {input, offset})
      VxDbObjectPointer<VxDbSurface>(id, VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({0, 0, 1}));
  });
  EXPECT_FALSE(makerOf(offset).isNull()) << "its input has come along";
  trim(offset, {hole}, false);
  move(offset, {0, 0, 3});
  EXPECT_TRUE(makerOf(offset).isNull());
  EXPECT_NEAR(extentsOf(offset).minPoint().z, 6, 1e-6);
  EXPECT_NEAR(areaAt(offset), 100 - pi, 1e-6);
}

// The arrow grip on the face drags the offset away from its input; a typed number sets the distance.
TEST_F(OffsetActions, HaveAGrip)
{
  const VxDbObjectId input = add(square()), offset = add(square(0, 2));
  VxDbObjectId action;
  command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, input, 2, action, true), 0); });
  const auto height = [&] {
    VxDbExtents extents;
    EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(offset)->getGeomExtents(extents), 0);
    return extents.minPoint().z;
  };
  const VxGiViewport view = VxGiViewport::along({1, 1, 1}, {0, 0, 1}, 0.01);
  {
    VxGripSession session(offset, &view);
    ASSERT_EQ(session.grips().length(), 1);
    EXPECT_TRUE(session.grips()[0]->point.isEqualTo({5, 5, 2}));
    EXPECT_EQ(static_cast<const OffsetSurfaceAppData*>(session.grips()[0]->appData)->gripFlags, 4u);
    session.pick(0);
    EXPECT_EQ(session.drag({0, 0, -5}), 0);
    ASSERT_EQ(session.dimensions().length(), 1);
    EXPECT_EQ(session.dimensions()[0]->dimension()->dimensionText(), L"-3.000000");
    EXPECT_EQ(session.drag({0, 0, 3}), 0);
    EXPECT_EQ(session.commit(), 0);
  }
  EXPECT_NEAR(height(), 5, 1e-3);

  // A typed distance without a sign counts towards the side to which the grip was dragged.
  const struct
  {
    double dragged, typed, expected;
  } cases[] = {{-3, 4, 4}, {-6, 4, -4}, {1, 6, -6}, {8, 2, 2}, {0, -1, -1}};
  for (const auto& one : cases)
  {
    VxGripSession session(offset, &view);
    session.pick(0);
    session.drag({0, 0, one.dragged});
    ASSERT_EQ(session.dimensions().length(), 1);
    EXPECT_TRUE(session.type(session.dimensions()[0], one.typed));
    EXPECT_EQ(session.commit(), 0);
    EXPECT_NEAR(height(), one.expected, 1e-3);
  }
}

// The source was trimmed after it was offset. If its line is erased or not copied, the action that made the source
// ends. The action of the offset must then end, too, and leave the offset as it is.
TEST_F(OffsetActions, EndWithTheActionsOfTheirSource)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({}, {10, 0, 0})),
                     hole = post(drawing, new VxDbCircle({5, 5, 4}, VxGeVector3d::kZAxis, 1)),
                     source = extrude(drawing, line, {0, 10, 0}), offset = post(drawing, new VxDbSurface);
  VxDbObjectId action;
  command([&] { EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, source, 2, action, true), 0); });
  trim(source, {hole});
  VxDbIdMapping mapping;
  command([&] { EXPECT_EQ(drawing.deepClone(listOf({source, offset}), drawing.modelSpaceId(), mapping), 0); });
  VxDbIdPair copy(offset);
  ASSERT_TRUE(mapping.compute(copy));
  erase(line);
  for (const VxDbObjectId& id : {offset, copy.value()})
  {
    EXPECT_NEAR(areaAt(id), 100, 1e-6);
    EXPECT_TRUE(makerOf(id).isNull());
  }
}
