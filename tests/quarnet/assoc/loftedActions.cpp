// Tests of lofts, networks and blends that follow curves and values. The surfaces get their first shape from their actions.
#include "followedCurves.h"

#include "../surfaces/edgeRefs.h"
#include "assoc/actions/dbAssocBlendSurfaceActionBody.h"
#include "assoc/actions/dbAssocLoftedSurfaceActionBody.h"
#include "giGripSession.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "throughFile.h"

#include <cmath>

namespace {

using Factory = VxDbAssocSurfaceActionFactory;

// Posts plain curves into the fixture's drawing and returns their ids, so that a test can build a
// surface on them and later edit the same curves by id.
class LoftedActions : public FollowedCurves
{
protected:
  VxDbObjectId addLine(const VxGePoint3d& start, const VxGePoint3d& end)
  {
    return post(drawing, new VxDbLine(start, end));
  }
  // The circle lies parallel to the XY plane with its centre on the Z axis, so two of them at
  // different heights span a cone frustum whose area has a simple formula.
  VxDbObjectId addCircle(double radius, double z)
  {
    return post(drawing, new VxDbCircle({0, 0, z}, VxGeVector3d::kZAxis, radius));
  }
};

// The side of a frustum has the area pi * (r1 + r2) * sqrt(h^2 + (r1 - r2)^2). Radii 1 and 3 at
// height 10 give pi * 4 * sqrt(104) = 128.152, and with the large radius set to 2 it is pi * 3 *
// sqrt(101) = 94.718.
TEST_F(LoftedActions, BetweenCircles)
{
  const VxDbObjectId small = addCircle(1, 0), large = addCircle(3, 10);
  VxDbPathRef first = pathOf(small), second = pathOf(large);
  const VxDbObjectId surface = loft(drawing, first, second);
  EXPECT_NEAR(areaAt(surface), 128.152, 1e-3);
  edit<VxDbCircle>(large, [](VxDbCircle& circle) { circle.setRadius(2); });
  EXPECT_NEAR(areaAt(surface), 94.718, 1e-3);
  // Undoing the edit of the circle must bring back the surface's shape as well, hence the first
  // area again.
  ASSERT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(areaAt(surface), 128.152, 1e-3);

  // Sets values through the action, through the surface, and some that neither has.
  using Action = VxDbAssocLoftedSurfaceActionBody;
  // The magnitude is set on the surface but read back from its action further down, which shows
  // that the surface passes the value on.
  edit<VxDbLoftedSurface>(surface,
                          [](VxDbLoftedSurface& surface) { EXPECT_EQ(surface.setEndMagnitude(0.25, true), 0); });
  // The clone is never added to a drawing, so the unique_ptr owns it. Setting its magnitude must
  // fail and must not reach the action of the original, which still has to report 0.25 instead of
  // 0.75.
  const std::unique_ptr<VxRxObject> copy(VxDbObjectPointer<VxDbLoftedSurface>(surface)->clone());
  EXPECT_EQ(static_cast<VxDbLoftedSurface&>(*copy).setEndMagnitude(0.75, true), Velt::NullId)
    << "the value is that of the original";
  const VxDbObjectPointer<Action> action(makerOf(surface));
  VxString text;
  double bulge = 0;
  int continuity = -1;
  EXPECT_EQ(action->getBulge(Action::kEndCrossSection, bulge, text, text), 0);
  EXPECT_EQ(bulge, 0.25);
  // The two guide types and the number 3 have no continuity to report, so the call has to refuse
  // them.
  for (const int none : {int(Action::kStartGuide), int(Action::kEndGuide), 3})
    EXPECT_EQ(action->getContinuity(Action::ProfileType(none), continuity, text, text), Velt::InvalidInput) << none;
  // The variable began as -1, so a 0 here shows that the refused calls still write their output.
  EXPECT_EQ(continuity, 0);
}

// A loft that ends in a point is a cone with the side area pi * r * sqrt(r^2 + h^2). Radius 2 and
// height 3 give 2 * pi * sqrt(13) = 22.654, and after the tip rises to 4 it is 2 * pi * sqrt(20) =
// 28.099.
TEST_F(LoftedActions, ToAPoint)
{
  const VxDbObjectId circle = addCircle(2, 0), tip = post(drawing, new VxDbPoint({0, 0, 3}));
  VxDbPathRef base = pathOf(circle);
  // The end is a point object, not a vertex of some body, so the reference has the object's id
  // with an empty subentity id.
  VxDbVertexRef top(VxDbCompoundObjectId(tip), VxDbSubentId(), {0, 0, 3});
  const VxDbObjectId surface = loft(drawing, base, top);
  EXPECT_NEAR(areaAt(surface), 22.654, 1e-3);
  edit<VxDbPoint>(tip, [](VxDbPoint& point) { point.setPosition({0, 0, 4}); });
  EXPECT_NEAR(areaAt(surface), 28.099, 1e-3);
}

TEST_F(LoftedActions, ThroughANetwork)
{
  VxArray<VxDbPathRef> along, across;
  VxArray<VxDbObjectId> linesAlong, linesAcross;
  // Three lines each way form a grid over a square of 10 by 10. Both lists are filled in the order
  // 0, 5, 10, and the edit below relies on it: the last line across is at x = 10, and line i along
  // is at y = 5 * i.
  for (const double place : {0.0, 5.0, 10.0})
  {
    linesAcross.append(addLine({place, 0, 0}, {place, 10, 0}));
    linesAlong.append(addLine({0, place, 0}, {10, place, 0}));
    across.append(pathOf(linesAcross.last()));
    along.append(pathOf(linesAlong.last()));
  }
  const VxDbObjectId surface = make<VxDbLoftedSurface>([&](const VxDbObjectId& id, VxDbObjectId& action) {
    return Factory::createNetworkSurfaceAction(id, across, along, VxArray<int>(), VxArray<double>(), action, true);
  });
  EXPECT_NEAR(areaAt(surface), 100, 1e-3);
  // All four lines change in one command because the network only meets again when the last of
  // them is done. Once the line across is at x = 12, the lines along still end at x = 10 until
  // their end points follow. The result is 12 * 10 = 120.
  command([&] {
    VxDbObjectPointer<VxDbLine>(linesAcross.last(), VxDb::kForWrite)->transformBy(VxGeMatrix3d::translation({2, 0, 0}));
    for (int i = 0; i < 3; ++i)
      VxDbObjectPointer<VxDbLine>(linesAlong[i], VxDb::kForWrite)->setEndPoint({12, 5.0 * i, 0});
  });
  EXPECT_NEAR(areaAt(surface), 120, 1e-3);
  EXPECT_EQ(VxDbObjectPointer<VxDbLoftedSurface>(surface)->loftSurfaceType(), VxDbLoftedSurface::kLoftNetworkSurf);
}

TEST_F(LoftedActions, BlendsBetweenTwoCurves)
{
  const VxDbObjectId low = addLine({5, 0, 0}, {5, 4, 0}), high = addLine({8, 0, 3}, {8, 4, 3});
  // Makes the profile for one end from a single line. The continuity is set to 0 so that the blend
  // runs straight between the lines and its area can be worked out by hand.
  const auto profileOf = [](const VxDbObjectId& line) {
    VxArray<VxDbPathRef> paths;
    paths.append(pathOf(line));
    const std::unique_ptr<VxDb3dProfileData> profile(VxDb3dProfileData::getProfileData(paths));
    auto data = std::make_unique<VxDbLoftProfileData>(*profile);
    data->setContinuity(0);
    return data;
  };
  const auto start = profileOf(low), end = profileOf(high);
  VxDbBlendOptions options;
  options.setQuality(5);
  const VxGePoint3d corner(1, 2, 3);
  options.setCoplanarPoint(&corner);
  VxDbObjectId none;
  // A blend needs both profiles, so a null one has to be refused with an error.
  EXPECT_EQ(Factory::createBlendSurfaceAction(low, start.get(), nullptr, options, none, true), Velt::InvalidInput);
  const VxDbObjectId surface = make<VxDbLoftedSurface>([&](const VxDbObjectId& id, VxDbObjectId& action) {
    return Factory::createBlendSurfaceAction(id, start.get(), end.get(), options, action, true);
  });
  // Both lines are 4 long and lie 3 apart in x and in z, so the flat strip has the area 4 * sqrt(9
  // + 9) = 16.971. After the upper line moves by 1 in x it is 4 * sqrt(16 + 9) = 20.
  EXPECT_NEAR(areaAt(surface), 16.971, 1e-3);
  EXPECT_TRUE(VxGripSession(surface).grips().isEmpty());
  edit<VxDbLine>(high, [](VxDbLine& line) { line.transformBy(VxGeMatrix3d::translation({1, 0, 0})); });
  EXPECT_NEAR(areaAt(surface), 20, 1e-3);

  // The options and the references to the lines must survive both file formats, so each pass reads
  // the saved drawing into a new database and asks the action found there.
  for (const bool asText : {false, true})
  {
    const VxString path = file("blend");
    VxDbDatabase read(false);
    ASSERT_EQ(throughFile(drawing, path, asText, read), 0);
    const VxDbObjectPointer<VxDbAssocBlendSurfaceActionBody> action(makerOf(counterpart(read, surface)));
    ASSERT_TRUE(action);
    VxDbBlendOptions found;
    action->getBlendOptions(found);
    EXPECT_EQ(found.quality(), 5u);
    ASSERT_TRUE(found.coplanarPoint());
    EXPECT_EQ(*found.coplanarPoint(), corner);
    // Only a point was set in the options, so the direction must come back as null.
    EXPECT_FALSE(found.coplanarDirection());
    VxGePoint3d first, last;
    // The second point is the middle of the upper line where it lies after the move, from (9, 0,
    // 3) to (9, 4, 3).
    EXPECT_EQ(action->getContinuityGripPoints(first, last), 0);
    EXPECT_EQ(last, VxGePoint3d(9, 2, 3));
  }
}

TEST_F(LoftedActions, BlendsHaveValuesForBothEnds)
{
  using Maker = VxDbAssocBlendSurfaceActionBody;
  // The two edges are parallel, 10 long, 5 apart in x and 3 in z. Each belongs to a surface, which
  // gives the blend a face to continue smoothly when the continuity is 1.
  VxDbLoftProfile start(pathRef(edgeAt<VxDbSurface>(post(drawing, square(-10).release()), {0, 5, 0}))),
    end(pathRef(edgeAt<VxDbSurface>(post(drawing, square(5, 3).release()), {5, 5, 3})));
  start.setContinuity(1);
  end.setContinuity(1);
  const VxDbObjectId surface = make<VxDbLoftedSurface>([&](const VxDbObjectId& id, VxDbObjectId& action) {
    return Maker::createInstance(id, &start, &end, VxDbBlendOptions(), true, action);
  });
  // A flat strip between the edges has the area 10 * sqrt(25 + 9) = 58.310. A smooth blend has to
  // bend at both ends and is therefore larger.
  const double straight = 10 * std::sqrt(34), smooth = areaAt(surface);
  EXPECT_GT(smooth, straight + 1);
  edit<Maker>(makerOf(surface), [](Maker& maker) { EXPECT_EQ(maker.setStartEdgeBulge(2), 0); });
  EXPECT_GT(areaAt(surface), smooth + 1);
  // With continuity 0 at both ends the blend is flat again, whatever the bulge is.
  edit<Maker>(makerOf(surface), [](Maker& maker) {
    EXPECT_EQ(maker.setStartEdgeContinuity(0), 0);
    EXPECT_EQ(maker.setEndEdgeContinuity(0), 0);
  });
  EXPECT_NEAR(areaAt(surface), straight, 1e-3);
  // The caller owns the profiles that getProfiles hands out, so each is put into a unique_ptr
  // before it is checked.
  VxDbLoftProfile* found[2] = {};
  EXPECT_EQ(VxDbObjectPointer<Maker>(makerOf(surface))->getProfiles(found[0], found[1]), 0);
  for (const int i : {0, 1})
  {
    const std::unique_ptr<VxDbLoftProfile> profile(found[i]);
    EXPECT_EQ(profile->continuity(), 0);
    // The start keeps its bulge of 2 although it has no effect at continuity 0, and the end still
    // has the magnitude that it was created with.
    EXPECT_EQ(profile->magnitude(), i ? end.magnitude() : 2);
  }
}

// The action of a surface that is not associative only protects it from changes. It must end when the surface is moved away from
// its inputs.
TEST_F(LoftedActions, MayBeMovedWhenTheyFollowNothing)
{
  const VxDbObjectId low = post(drawing, square(-10).release()), high = post(drawing, square(5, 3).release()),
                     pipe = post(drawing, tube().release());
  VxDbPathRef first = pathRef(edgeAt<VxDbSurface>(low, {0, 5, 0})),
              second = pathRef(edgeAt<VxDbSurface>(high, {5, 5, 3}));
  const VxDbLoftProfile start(first), end(second);
  // A loft, a blend and a patch, each created with the associative flag false. They still have an
  // action at first, as the checks after the undo show.
  const VxDbObjectId surfaces[] = {
    loft(drawing, first, second, false), make<VxDbLoftedSurface>([&](const VxDbObjectId& id, VxDbObjectId& action) {
      return VxDbAssocBlendSurfaceActionBody::createInstance(id, &start, &end, VxDbBlendOptions(), false, action);
    }),
    make([&](const VxDbObjectId& id, VxDbObjectId& action) {
      return Factory::createPatchSurfaceAction(id, pathRef(edgeAt<VxDbSurface>(pipe, {-2, 0, 5})).edgeRefs(),
                                               VxArray<VxDbEdgeRef>(), VxArray<VxDbVertexRef>(), action, false);
    })};
  for (const VxDbObjectId& surface : surfaces)
  {
    const double area = areaAt(surface);
    const VxGePoint3d corner = extentsOf(surface).minPoint();
    EXPECT_GT(area, 12);
    // One way moves the surface, the other doubles its size about a point off the origin. Both
    // keep the directions of the axes, so the lowest corner of the extents is mapped to the new
    // lowest corner, which a rotation would not do.
    for (const VxGeMatrix3d& way : {VxGeMatrix3d::translation({20, 0, 0}), VxGeMatrix3d::scaling(2, {0, 0, 9})})
    {
      edit<VxDbSurface>(surface, [&](VxDbSurface& surface) { EXPECT_EQ(surface.transformBy(way), 0); });
      // Areas grow with the square of the scale: by 1 for the translation and by 4 for the
      // scaling.
      EXPECT_NEAR(areaAt(surface), area * way.scale() * way.scale(), 1e-3);
      EXPECT_TRUE(extentsOf(surface).minPoint().isEqualTo(way * corner, VxGeTol(1e-3)));
      EXPECT_TRUE(makerOf(surface).isNull());
      // The undo brings back the action together with the shape, so the next way starts from the
      // same state.
      ASSERT_EQ(vxdbUndo(&drawing), 0);
      EXPECT_FALSE(makerOf(surface).isNull());
      EXPECT_TRUE(extentsOf(surface).minPoint().isEqualTo(corner, VxGeTol(1e-3)));
    }
  }
}

}   // namespace
