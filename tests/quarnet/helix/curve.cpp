// Tests of moving, cutting, reversing and exploding a helix.
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbGroup.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "geMatrix.h"
#include "gePlane.h"
#include "helixes.h"
#include "vxResbuf.h"

namespace {

class HelixCurve : public KernelTest
{
protected:
  // Takes over the curves, so they are deleted with the returned vector. The void pointers go back
  // through VxDbEntity before the checked cast; a piece that is no helix becomes a null pointer,
  // which the tests would then dereference.
  static std::vector<HelixPtr> piecesOf(const VxDbVoidPtrArray& curves)
  {
    std::vector<HelixPtr> pieces;
    for (void* const curve : curves)
      pieces.emplace_back(VxDbHelix::cast(static_cast<VxDbEntity*>(curve)));
    return pieces;
  }
  // Passes the parameters on in the given order, unsorted and with duplicates, so that
  // getSplitCurves itself has to deal with them.
  static std::vector<HelixPtr> cut(const VxDbHelix& helix, std::initializer_list<double> at)
  {
    VxArray<double> params;
    for (const double param : at)
      params.append(param);
    VxDbVoidPtrArray curves;
    EXPECT_EQ(helix.getSplitCurves(params, curves), 0);
    return piecesOf(curves);
  }
};

TEST_F(HelixCurve, turnedAndMirrored)
{
  // The helix made by default has radius 2, three turns and turn height 5, so it is 15 high and
  // runs from (2, 0, 0) to (2, 0, 15). Several tests below count on these numbers.
  const HelixPtr helix(HelixParameters().make());
  VxDbEntity* entity = nullptr;
  ASSERT_EQ(helix->getTransformedCopy(VxGeMatrix3d::rotation(M_PI / 2, {1, 0, 0}), entity), 0);
  HelixPtr copy(VxDbHelix::cast(entity));
  // A quarter turn about X takes the axis from Z to -Y. A rotation keeps the handedness, hence the
  // unchanged twist.
  expectNear(copy->axisVector(), {0, -1, 0});
  EXPECT_NEAR(copy->totalLength(), helix->totalLength(), 1e-9);
  EXPECT_TRUE(copy->twist());

  // The mirror plane passes through the origin with normal Y, so only y changes its sign and the
  // helix winds the other way.
  ASSERT_EQ(helix->getTransformedCopy(VxGeMatrix3d::mirroring(VxGePlane({0, 0, 0}, {0, 1, 0})), entity), 0);
  copy.reset(VxDbHelix::cast(entity));
  EXPECT_FALSE(copy->twist());
  // The point must lie off the mirror plane, or the sign of y would prove nothing. At 0.1 the
  // curve has made about 0.3 turns, where y is far from 0.
  VxGePoint3d here, mirrored;
  helix->getPointAtParam(0.1, here);
  copy->getPointAtParam(0.1, mirrored);
  expectNear(mirrored, {here.x, -here.y, here.z});
}

// The parameters of a spiral must not change when it is rotated or reversed.
TEST_F(HelixCurve, spiralTurnsAboutItsAxis)
{
  // The base radius is 0, so the curve starts on the axis and its start point tells nothing about
  // the direction in which it sets out.
  const HelixPtr spiral(HelixParameters{0, 4, 1.25, 0}.make());
  const VxGePoint3d end = endOf(*spiral);
  ASSERT_EQ(spiral->transformBy(VxGeMatrix3d::rotation(M_PI / 2, VxGeVector3d::kZAxis)), 0);
  expectNear(endOf(*spiral), {-end.y, end.x, 0});
  ASSERT_EQ(spiral->reverseCurve(), 0);
  ASSERT_EQ(spiral->reverseCurve(), 0);
  // Builds the curve anew from the parameters. Had the rotation moved only the curve, the end
  // would jump back here.
  ASSERT_EQ(spiral->createHelix(), 0);
  expectNear(endOf(*spiral), {-end.y, end.x, 0});
  // A new base radius changes the inner part; the outer end has to stay where the rotation put it.
  ASSERT_EQ(spiral->setBaseRadius(1), 0);
  expectNear(endOf(*spiral), {-end.y, end.x, 0});
}

TEST_F(HelixCurve, scaled)
{
  // Both have the same size and differ only in what is held fixed when the height changes.
  const HelixPtr byTurns(HelixParameters().make()), byHeight(HelixParameters{2, 2, 3, 5, VxDbHelix::kTurns}.make());
  EXPECT_EQ(byTurns->transformBy(VxGeMatrix3d::scaling(2)), 0);
  EXPECT_EQ(byHeight->transformBy(VxGeMatrix3d::scaling(2)), 0);
  for (const VxDbHelix* helix : {byTurns.get(), byHeight.get()})
  {
    EXPECT_NEAR(helix->baseRadius(), 4, 1e-9);
    EXPECT_NEAR(helix->topRadius(), 4, 1e-9);
    EXPECT_NEAR(helix->height(), 30, 1e-9);
  }
  // The height is 30 in both cases. The first keeps its turn height of 5 and needs 30 / 5 = 6
  // turns; the second keeps 3 turns, which become 10 high each.
  EXPECT_NEAR(byTurns->turns(), 6, 1e-9);
  EXPECT_NEAR(byHeight->turns(), 3, 1e-9);
  EXPECT_NEAR(byHeight->totalLength(), 81.1473, 1e-4);

  const HelixPtr helix(HelixParameters().make()), before(HelixParameters().make());
  VxGeMatrix3d stretched;
  // Stretches Y alone, which would make the circles elliptic; such a curve is no helix any more.
  stretched(1, 1) = 2;
  EXPECT_EQ(helix->transformBy(stretched), Velt::NotApplicable);
  // With the turn height kept, 3 turns would become 3000.
  EXPECT_EQ(helix->transformBy(VxGeMatrix3d::scaling(1000)), Velt::InvalidInput) << "over 500 turns";
  // Both refused transformations must leave the helix as it was.
  expectSame(*helix, *before);
}

// Rounding errors of a rotation must not count as scaling, and a helix without height must keep its number of turns.
// Turn heights may be negative in old drawings.
TEST_F(HelixCurve, movesKeepEveryParameter)
{
  // A skew axis and an angle of one radian make rounding errors certain to appear in the matrices.
  const auto back = VxGeMatrix3d::rotation(-1, {1, 2, 3}), there = VxGeMatrix3d::rotation(1, {1, 2, 3});
  for (const HelixParameters& parameters :
       {HelixParameters{2, 2, 500, 1}, HelixParameters{1, 3, 2, 0}, HelixParameters{2, 1, 0, 5},
        HelixParameters{2, 1, 0, 5, VxDbHelix::kTurns}})
  {
    const HelixPtr helix(parameters.make());
    EXPECT_EQ(helix->transformBy(there), 0);
    EXPECT_EQ(helix->transformBy(back), 0);
    // Compared exactly, not within a tolerance. The first case already has 500 turns, so even a
    // tiny scale factor above 1 would push it over the limit.
    EXPECT_EQ(helix->turns(), parameters.turns);
    EXPECT_EQ(helix->turnHeight(), parameters.turnHeight);
  }
}

TEST_F(HelixCurve, cutInTheMiddle)
{
  const HelixPtr helix(HelixParameters().make());
  const auto halves = cut(*helix, {0.5});
  ASSERT_EQ(halves.size(), 2u);
  for (const HelixPtr& half : halves)
  {
    EXPECT_NEAR(half->turns(), 1.5, 1e-9);
    EXPECT_NEAR(half->totalLength(), 20.2868, 1e-4);
  }
  // One and a half turns end opposite the start, at x = -2 and half the height.
  expectNear(endOf(*halves[0]), {-2, 0, 7.5});
  expectNear(halves[1]->startPoint(), {-2, 0, 7.5});
  expectNear(endOf(*halves[1]), {2, 0, 15});
}

TEST_F(HelixCurve, cutAnywhere)
{
  for (const HelixParameters& parameters :
       {HelixParameters{1, 3, 2, 0}, HelixParameters{2, 1, 3, 5}, HelixParameters{0, 2, 3, 5, VxDbHelix::kHeight}})
  {
    SCOPED_TRACE(parameters.base);
    const HelixPtr helix(parameters.make());
    // The cuts are unsorted, 0.7 occurs twice and 0 is the start of the curve. What counts is 0.2
    // and 0.7, so the pieces are 0 to 0.2, 0.2 to 0.7 and 0.7 to 1.
    const auto pieces = cut(*helix, {0.7, 0.2, 0.7, 0});
    ASSERT_EQ(pieces.size(), 3u);
    double length = 0;
    for (size_t i = 0; i < pieces.size(); ++i)
    {
      length += pieces[i]->totalLength();
      EXPECT_EQ(pieces[i]->constrain(), parameters.constrain);
      VxGePoint3d onWhole;
      helix->getPointAtParam(i == 0 ? 0 : i == 1 ? 0.2 : 0.7, onWhole);
      // A piece may stray a little from the whole curve, but neighbouring pieces are held to the
      // default tolerance of expectNear.
      expectNear(pieces[i]->startPoint(), onWhole, 0.004);
      if (i > 0)
        expectNear(endOf(*pieces[i - 1]), pieces[i]->startPoint());
    }
    EXPECT_NEAR(length, helix->totalLength(), 1e-9);
    // The middle piece spans 0.7 - 0.2 = 0.5 of the parameter range, so 2 turns leave 1 in it.
    EXPECT_NEAR(pieces[1]->turns(), 0.5 * parameters.turns, 1e-9);
  }
}

TEST_F(HelixCurve, cutByPoints)
{
  const HelixPtr helix(HelixParameters().make());
  VxGePoint3dArray points;
  points.append({-2.5, 0, 7.5});   // beside the curve: the nearest point counts
  VxDbVoidPtrArray curves;
  ASSERT_EQ(helix->getSplitCurves(points, curves), 0);
  const auto halves = piecesOf(curves);
  ASSERT_EQ(halves.size(), 2u);
  EXPECT_NEAR(halves[0]->turns(), 1.5, 1e-2);

  const VxDbHelix withoutCurve;
  // Drops only the pointers, since halves already owns the pieces. The list must be empty for the
  // last check, that failed calls add nothing.
  curves.removeAll();
  EXPECT_EQ(withoutCurve.getSplitCurves(points, curves), Velt::NotApplicable);
  VxArray<double> beyond;
  // Lies beyond the end of the curve, whose parameters run from 0 to 1.
  beyond.append(1.5);
  EXPECT_EQ(helix->getSplitCurves(beyond, curves), Velt::InvalidInput);
  EXPECT_TRUE(curves.isEmpty());
}

TEST_F(HelixCurve, reversed)
{
  const HelixPtr helix(HelixParameters{2, 1, 3.25, 5}.make()), before(HelixParameters{2, 1, 3.25, 5}.make());
  ASSERT_EQ(helix->reverseCurve(), 0);
  // The extra quarter turn ends the helix at (0, 1), and 3.25 * 5 gives the height 16.25.
  // Reversed, it starts there.
  expectNear(helix->startPoint(), {0, 1, 16.25});
  expectNear(endOf(*helix), {2, 0, 0});
  EXPECT_EQ(helix->topRadius(), 2);
  // After reversing, the parameters describe the reversed curve.
  const auto reversed = *helix->imp()->curve();
  // Replaces the curve by one made from the parameters, which is why the reversed curve was copied
  // by value before.
  ASSERT_EQ(helix->createHelix(), 0);
  for (const double t : {0.1, 0.5, 0.8})
    expectNear(helix->imp()->curve()->evalPoint(t), reversed.evalPoint(t), 0.004);
  ASSERT_EQ(helix->reverseCurve(), 0);
  expectSame(*helix, *before);
}

TEST_F(HelixCurve, explodedIntoOnePlainSpline)
{
  VxDbDatabase drawing;
  // A plain pointer, because the drawing owns the helix once it is posted.
  VxDbHelix* helix = HelixParameters().make();
  ASSERT_EQ(vxdbPostToDb(helix, &drawing), 0);
  const VxDbObjectId id = helix->objectId();
  auto* const layer = new VxDbLayerTableRecord;
  layer->setName(L"coils");
  VxDbObjectId layerId;
  {
    // The inner block closes the layer table, which was open for writing, before the layer is
    // used.
    VxDbObjectPointer<VxDbSymbolTable> layers(drawing.layerTableId(), VxDb::kForWrite);
    ASSERT_EQ(layers->add(layer, layerId), 0);
    layer->close();
  }
  EXPECT_EQ(helix->setLayer(layerId), 0);
  EXPECT_EQ(helix->setColorIndex(5), 0);
  resbuf value(1000, VxString(L"wound"));
  resbuf application(1001, VxString(L"TESTS"));
  // The application name has to head the chain, with its values behind it. Both links live on the
  // stack.
  application.next = &value;
  EXPECT_EQ(helix->setXData(&application), 0);
  // The helix has to be closed after the changes, before it is opened again below as the source.
  helix->close();
  auto* const group = new VxDbGroup;
  ASSERT_EQ(drawing.addVxDbObject(group), 0);
  // Membership ties the helix to the group through a reactor; the checks at the end show that the
  // spline does not inherit it.
  EXPECT_EQ(group->append(id), 0);

  const VxDbObjectPointer<VxDbHelix> source(id);
  VxDbVoidPtrArray entities;
  ASSERT_EQ(source->explode(entities), 0);
  ASSERT_EQ(entities.length(), 1);
  // The exploded entity belongs to no drawing, so the test must delete it.
  const std::unique_ptr<VxDbEntity> entity(static_cast<VxDbEntity*>(entities[0]));
  // Compares the class itself, so a result of a derived class would fail.
  ASSERT_EQ(entity->isA(), VxDbSpline::desc());
  EXPECT_EQ(entity->layerId(), layerId);
  EXPECT_EQ(entity->colorIndex(), 5);
  EXPECT_TRUE(entity->hasXData(L"TESTS"));
  EXPECT_DOUBLE_EQ(lengthOf(*VxDbSpline::cast(entity.get())), lengthOf(*source.object()));
  VxArray<VxDbObjectId> groups;
  VxArray<VxDbObjectReactor*> others;
  entity->reactors(groups, others);
  EXPECT_TRUE(groups.isEmpty());
  VxArray<VxDbObjectId> members;
  group->allEntityIds(members);
  // The one member is still the helix: exploding did not add the spline.
  EXPECT_EQ(members.length(), 1);
  group->close();
}

TEST_F(HelixCurve, snapsAndMeetings)
{
  const HelixPtr helix(HelixParameters().make());
  // The last argument moves the helix by 1 along X, as if it sat in an inserted block, so the
  // expected points are shifted too: the start (2, 0, 0) is found at (3, 0, 0).
  const auto snap = [&](int mode) {
    VxGePoint3dArray points;
    VxArray<int> ids;
    EXPECT_EQ(helix->getOsnapPoints(mode, 0, {}, {}, VxGeMatrix3d(), points, ids, VxGeMatrix3d::translation({1, 0, 0})),
              0);
    return points;
  };
  const VxGePoint3dArray centers = snap(3), ends = snap(1);
  ASSERT_EQ(centers.length(), 2);
  expectNear(centers[0], {1, 0, 0});
  expectNear(centers[1], {1, 0, 15});
  ASSERT_EQ(ends.length(), 2);
  expectNear(ends[0], {3, 0, 0});
  expectNear(ends[1], {3, 0, 15});

  VxGePoint3dArray points;
  // A leftover point shows that the call empties the list even when it finds no meeting.
  points.append({9, 9, 9});
  EXPECT_EQ(helix->intersectWith(helix.get(), VxDb::kOnBothOperands, points), 0);
  EXPECT_TRUE(points.isEmpty());
  // After half a turn the helix is at (-2, 0, 2.5), and the line passes through just that point.
  const VxDbLine line({-2, -5, 2.5}, {-2, 5, 2.5});
  EXPECT_EQ(helix->intersectWith(&line, VxDb::kOnBothOperands, points), 0);
  EXPECT_EQ(points.length(), 1);
}

}   // namespace
