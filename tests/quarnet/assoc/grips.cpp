// Tests of the grips of surfaces that actions make. Sizes can be dragged on the surface, but the points of curves that
// it follows only on the curves.
#include "followedCurves.h"

#include "../profileGripTests.h"
#include "../surfaces/edgeRefs.h"
#include "assoc/actions/dbAssocLoftedSurfaceActionBody.h"
#include "giRecorder.h"
#include "surfaces/dbPlaneSurface.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"

namespace {

using Grip = ProfileGrip;

class GripsWithActions : public FollowedCurves
{
protected:
  // Returns the error of a refused pick before anything is dragged, and otherwise the result of
  // the commit. Both drags count from the place where the grip was picked, so the halfway step is
  // only passed through and the second one decides the result.
  static int drag(const VxDbObjectId& id, Grip::Kind kind, const VxGeVector3d& offset, const VxGePoint3d* at = nullptr)
  {
    VxGripSession session(id, &obliqueView());
    if (const int refused = session.pick(gripAt(session, kind, at)))
      return refused;
    EXPECT_EQ(session.drag(offset / 2), 0);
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
  // The profile is fixed by the line, so the pick itself is refused and `drag` returns that error
  // without a commit. No undo step comes from it, which matters for the undos below.
  EXPECT_EQ(drag(surface, Grip::Profile, {2, 0, 0}), VxDbGripData::kRefused);
  {
    VxGripSession session(surface, &obliqueView());
    VxGiRecorder picture;
    session.recordGrips(picture);
    int disabled = 0;
    for (const VxGiRecord& record : picture.records())
      disabled += record.kind == VxGiRecord::Glyph && record.glyph.disabled;
    EXPECT_EQ(disabled, 3) << "the points of the line";
  }
  EXPECT_EQ(drag(surface, Grip::Height, {0, 0, 5}), 0);
  // The height is read from the action and not from the surface. It should be about 5 + 5 = 10,
  // and the area must be the line's length times exactly this value.
  const double reached = height();
  EXPECT_GT(reached, 9.9);
  EXPECT_NEAR(areaAt(surface), 10 * reached, 1e-6);
  // Stretching the line makes the action extrude again. The area 12 * reached shows that the drag
  // also changed the height that the action keeps; otherwise the height would fall back to 5 and
  // the area to 60.
  stretch(line, 12);
  EXPECT_NEAR(areaAt(surface), 12 * reached, 1e-6) << "the action goes on with it";
  // The first undo takes back the stretching and the second the whole drag, which leaves 10 * 5 =
  // 50.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 50, 1e-6);
  EXPECT_EQ(height(), 5);

  {
    VxGripSession session(surface, &obliqueView());
    session.pick(gripAt(session, Grip::Height));
    EXPECT_TRUE(session.type(session.dimensions()[0], 8));
    EXPECT_EQ(session.commit(), 0);
  }
  EXPECT_NEAR(areaAt(surface), 80, 1e-6);
  EXPECT_EQ(height(), 8);

  const VxDbObjectPointer<VxDbAssocSurfaceActionBody> action(makerOf(surface));
  VxArray<VxDbGripData*> grips;
  const VxGiScopedViewport seen(nullptr, &obliqueView());
  EXPECT_EQ(action->getGripPoints(grips, 0.01, 5, obliqueView().viewDir(), 0), 0);
  EXPECT_EQ(grips.length(), 5);
  // The grips are raw pointers that the test must delete itself. The action is told first, while
  // they still exist.
  action->gripStatus(VxDb::kGripsToBeDeleted);
  for (const VxDbGripData* const grip : grips)
    delete grip;
}

// A loft that is not associative has grips on its own copies of the curves. Dragging them must also change what the
// action keeps.
TEST_F(GripsWithActions, LoftedApartFromItsCurves)
{
  const VxDbObjectId small = post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 1));
  const VxDbObjectId large = post(drawing, new VxDbCircle({0, 0, 10}, VxGeVector3d::kZAxis, 3));
  VxDbPathRef first = pathOf(small), second = pathOf(large);
  const VxDbObjectId surface = loft(drawing, first, second, false);
  // The side of a truncated cone has the area pi * (1 + 3) * sqrt(10 * 10 + 2 * 2) = 128.152.
  EXPECT_NEAR(areaAt(surface), 128.152, 1e-2);
  const VxGePoint3d side(3, 0, 10);
  {
    VxGripSession session(surface, &obliqueView());
    session.pick(gripAt(session, Grip::Section, &side));
    // A cancelled drag must leave neither a larger section nor an undo step, or the area and the
    // two undos below would not fit.
    EXPECT_EQ(session.drag({5, 0, 0}), 0);
    session.cancel();
  }
  // The radius goes from 3 to 2, so the area becomes pi * (1 + 2) * sqrt(10 * 10 + 1 * 1) =
  // 94.718.
  EXPECT_EQ(drag(surface, Grip::Section, {-1, 0, 0}, &side), 0);
  EXPECT_NEAR(areaAt(surface), 94.718, 1e-2);
  EXPECT_EQ(VxDbObjectPointer<VxDbCircle>(large)->radius(), 3);
  edit<VxDbCircle>(large, [](VxDbCircle& circle) { circle.setRadius(5); });
  EXPECT_NEAR(areaAt(surface), 94.718, 1e-2);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 128.152, 1e-2);
}

// Dragging a section takes the guides along, and a path can be dragged by itself. In both cases the action must keep
// the changed curves.
TEST_F(GripsWithActions, LoftedAlongCurvesOfItsOwn)
{
  const auto add = [&](const VxGePoint3d& start, const VxGePoint3d& end) {
    return pathOf(post(drawing, new VxDbLine(start, end)));
  };
  VxDbPathRef near = add({0, 0, 0}, {10, 0, 0}), far = add({0, 10, 0}, {10, 10, 0});
  const VxArray<VxDbPathRef> guides = listOf({add({0, 0, 0}, {0, 10, 0}), add({10, 0, 0}, {10, 10, 0})});
  const VxDbPathRef path = add({5, 0, 0}, {5, 10, 0});
  const EvaluationRecorder evaluations;
  for (const auto& [kind, at] : {std::pair(Grip::Section, VxGePoint3d(5, 10, 0)), {Grip::LoftPath, {5, 5, 0}}})
  {
    const bool hasPath = kind == Grip::LoftPath;
    const VxDbObjectId surface = make<VxDbLoftedSurface>([&](const VxDbObjectId& id, VxDbObjectId& action) {
      return VxDbAssocLoftedSurfaceActionBody::createInstance(
        id, listOf<VxDbGeomRef*>({&near, &far}), hasPath ? VxArray<VxDbPathRef>() : guides,
        hasPath ? path : VxDbPathRef(), VxDbLoftOptions(), VxArray<int>(), VxArray<double>(), false, action);
    });
    EXPECT_EQ(drag(surface, kind, {0, 0, 2}, &at), 0);
    // The status makes the action build the surface again from the curves it keeps. If the drag
    // had changed the surface alone, the old shape would come back here.
    edit<VxDbAssocActionBody>(makerOf(surface),
                              [](VxDbAssocActionBody& maker) { maker.setStatus(VxDbAssocStatus::changedDirectly); });
    const VxGePoint3d moved = at + VxGeVector3d(0, 0, 2);
    EXPECT_TRUE(evaluations.errors.empty()) << hasPath;
    EXPECT_GE(gripAt(VxGripSession(surface, &obliqueView()), kind, &moved), 0) << hasPath;
    // A dragged section takes the whole loft up to z = 2, the near line included, while a dragged
    // path leaves it at z = 0. The area remains 10 * 10 in both cases.
    EXPECT_NEAR(extentsOf(surface).minPoint().z, hasPath ? 0 : 2, 1e-6);
    EXPECT_NEAR(areaAt(surface), 100, 1e-6);
  }
}

// The section was taken from an edge. When it is dragged away from the edge, the image must already show the new shape.
TEST_F(GripsWithActions, LoftedFromAnEdge)
{
  const VxDbObjectId floor = post(drawing, square().release()),
                     line = post(drawing, new VxDbLine({10, 0, 4}, {10, 10, 4}));
  VxDbPathRef edge = pathRef(edgeAt<VxDbSurface>(floor, {10, 5, 0})), above = pathOf(line);
  const VxDbObjectId surface = loft(drawing, edge, above, false);
  const VxGePoint3d middle(10, 5, 0);
  VxGripSession session(surface, &obliqueView());
  ASSERT_EQ(session.pick(gripAt(session, Grip::Section, &middle)), 0);
  EXPECT_EQ(session.drag({0, 0, 1}), 0);
  // The section starts 4 below the line and is raised by 1, so 3 * 10 = 30 remain of the 40. This
  // is checked on the image, before the commit.
  EXPECT_NEAR(areaOf(*VxDbSurface::cast(session.image())), 30, 1e-6);
  EXPECT_EQ(session.commit(), 0);
  EXPECT_NEAR(areaAt(surface), 30, 1e-6);
}

// The corner grips of a plane surface move it as a whole. A plane surface that follows its border has none, because the
// border moves it.
TEST_F(GripsWithActions, Flat)
{
  const VxDbObjectId surface = post(drawing, square<VxDbPlaneSurface>().release()),
                     border = post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 2));
  {
    VxGripSession session(surface, &obliqueView());
    ASSERT_EQ(session.grips().length(), 4);
    EXPECT_EQ(session.pick(0), 0);
    EXPECT_EQ(session.drag({1, 2, 0}), 0);
    EXPECT_EQ(session.commit(), 0);
  }
  // The picked corner took the others along: the lowest corner went from the origin to (1, 2, 0).
  EXPECT_TRUE(extentsOf(surface).minPoint().isEqualTo({1, 2, 0}, VxGeTol(1e-6)));
  VxDbObjectId action;
  command([&] {
    EXPECT_EQ(VxDbAssocSurfaceActionFactory::createPlaneSurfaceAction(surface, pathOf(border), action, true), 0);
  });
  EXPECT_EQ(VxGripSession(surface, &obliqueView()).grips().length(), 0);
}
