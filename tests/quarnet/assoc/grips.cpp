// Grips of surfaces that an action makes: points of curves belong to the curves, sizes to the action.
#include "followedCurves.h"

#include "../profileGripTests.h"
#include "giRecorder.h"
#include "surfaces/dbPlaneSurface.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"

namespace {

using Grip = ProfileGrip;

class GripsWithActions : public FollowedCurves
{
protected:
  static int drag(const VxDbObjectId& id, Grip::Kind kind, const VxGeVector3d& offset, const VxGePoint3d* at = nullptr)
  {
    VxGripSession session(id, &aslant());
    if (const int refused = session.pick(gripAt(session, kind, at)))
      return refused;
    EXPECT_EQ(session.drag(offset), 0);
    return session.commit();
  }
};

}   // namespace

TEST_F(GripsWithActions, ExtrudedFromALine)
{
  const VxDbObjectId line = post(drawing, new VxDbLine({0, 0, 0}, {10, 0, 0})), surface = extrude(line);
  const auto height = [&] {
    VxString text;
    return VxDbObjectPointer<VxDbAssocExtrudedSurfaceActionBody>(makerOf(surface))->height(text, text);
  };
  EXPECT_EQ(drag(surface, Grip::Profile, {2, 0, 0}), VxDbGripData::kRefused);
  {
    VxGripSession session(surface, &aslant());
    VxGiRecorder picture;
    session.recordGrips(picture);
    int disabled = 0;
    for (const VxGiRecord& record : picture.records())
      disabled += record.kind == VxGiRecord::Glyph && record.glyph.disabled;
    EXPECT_EQ(disabled, 3) << "the points of the line";
  }
  EXPECT_EQ(drag(surface, Grip::Height, {0, 0, 5}), 0);
  const double reached = height();
  EXPECT_GT(reached, 9.9);
  EXPECT_NEAR(areaAt(surface), 10 * reached, 1e-6);
  stretch(line, 12);
  EXPECT_NEAR(areaAt(surface), 12 * reached, 1e-6) << "the action goes on with it";
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
  EXPECT_EQ(height(), 5);

  {
    VxGripSession session(surface, &aslant());
    session.pick(gripAt(session, Grip::Height));
    EXPECT_TRUE(session.type(session.dimensions()[0], 8));
    EXPECT_EQ(session.commit(), 0);
  }
  EXPECT_NEAR(areaAt(surface), 80, 1e-6);
  EXPECT_EQ(height(), 8);

  const VxDbObjectPointer<VxDbAssocSurfaceActionBody> action(makerOf(surface));
  VxArray<VxDbGripData*> grips;
  const VxGiScopedViewport seen(nullptr, &aslant());
  EXPECT_EQ(action->getGripPoints(grips, 0.01, 5, aslant().viewDir(), 0), 0);
  EXPECT_EQ(grips.length(), 5);
  action->gripStatus(VxDb::kGripsToBeDeleted);
  for (const VxDbGripData* const grip : grips)
    delete grip;
}

// What does not follow the curves has some of its own, and the action keeps them, too.
TEST_F(GripsWithActions, LoftedApartFromItsCurves)
{
  const VxDbObjectId small = post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 1));
  const VxDbObjectId large = post(drawing, new VxDbCircle({0, 0, 10}, VxGeVector3d::kZAxis, 3));
  VxDbPathRef first = pathOf(small), second = pathOf(large);
  const VxDbObjectId surface = loft(drawing, first, second, false);
  EXPECT_NEAR(areaAt(surface), 128.152, 1e-2);
  const VxGePoint3d side(3, 0, 10);
  EXPECT_EQ(drag(surface, Grip::Section, {-2, 0, 0}, &side), 0);
  EXPECT_NEAR(areaAt(surface), 62.832, 1e-2);
  EXPECT_EQ(VxDbObjectPointer<VxDbCircle>(large)->radius(), 3);
  edit<VxDbCircle>(large, [](VxDbCircle& circle) { circle.setRadius(5); });
  EXPECT_NEAR(areaAt(surface), 62.832, 1e-2);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 128.152, 1e-2);
}

// Its corners move a flat one as a whole. One that follows its border is moved by that.
TEST_F(GripsWithActions, Flat)
{
  const VxDbObjectId surface = post(drawing, square<VxDbPlaneSurface>().release()),
                     border = post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 2));
  {
    VxGripSession session(surface, &aslant());
    ASSERT_EQ(session.grips().length(), 4);
    EXPECT_EQ(session.pick(0), 0);
    EXPECT_EQ(session.drag({1, 2, 0}), 0);
    EXPECT_EQ(session.commit(), 0);
  }
  EXPECT_TRUE(extentsOf(surface).minPoint().isEqualTo({1, 2, 0}, VxGeTol(1e-6)));
  VxDbObjectId action;
  command([&] {
    EXPECT_EQ(VxDbAssocSurfaceActionFactory::createPlaneSurfaceAction(surface, pathOf(border), action, true), 0);
  });
  EXPECT_EQ(VxGripSession(surface, &aslant()).grips().length(), 0);
}
