// Tests of the parameters of a helix, of the values that follow from them, and of its curve.
#include "aborts.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "helixes.h"

namespace {

class Helix : public KernelTest
{};

TEST_F(Helix, newOneHasParametersButNoCurve)
{
  VxDbHelix helix;
  EXPECT_EQ(helix.height(), 1);
  EXPECT_EQ(helix.baseRadius(), 0);
  EXPECT_EQ(helix.topRadius(), 1);
  EXPECT_NEAR(helix.turnSlope(), M_PI / 4, 1e-12);
  EXPECT_TRUE(helix.twist());
  EXPECT_EQ(helix.constrain(), VxDbHelix::kTurnHeight);
  EXPECT_FALSE(helix.isValid());
  ASSERT_EQ(helix.createHelix(), 0);
  // One turn widens from 0 to 1 while rising by 1. The length is the integral of sqrt(2 + (2 pi
  // t)^2) for t from 0 to 1.
  EXPECT_NEAR(helix.totalLength(), 3.56983, 1e-5);
  GUID id;
  EXPECT_EQ(helix.subGetClassID(&id), 0);
  EXPECT_NE(id, GUID());
}

TEST_F(Helix, curveFollowsTheExactHelix)
{
  const HelixPtr helix(HelixParameters().make());
  EXPECT_NEAR(helix->totalLength(), 40.5737, 1e-4);
  EXPECT_EQ(helix->setTopRadius(1), 0);
  EXPECT_NEAR(helix->totalLength(), 32.1283, 1e-4);
  // Back to the cylinder, on a curve that has been made anew, because the points below are
  // compared with a radius of 2.
  EXPECT_EQ(helix->setTopRadius(2), 0);

  double worst = 0;
  for (int i = 0; i <= 5000; ++i)
  {
    // The curve parameter runs from 0 to 1 over the whole helix, so 3 turns make the angle 6 pi t.
    const double t = i / 5000.0, angle = 6 * M_PI * t;
    VxGePoint3d point;
    ASSERT_EQ(helix->getPointAtParam(t, point), 0);
    worst = std::max(worst, point.distanceTo({2 * std::cos(angle), 2 * std::sin(angle), 15 * t}));
  }
  // This is how far a chord over 1/55 of a turn departs from a circle of radius 2, about 0.0033.
  EXPECT_LE(worst, 2 * (1 - std::cos(M_PI / 55)));
}

TEST_F(Helix, flatAndStraightOnes)
{
  // Without turns there is no height either, as it is turns times turn height. What remains is the
  // way from radius 1 to 3, or a single point if the radii are equal.
  const struct
  {
    const char* name;
    HelixParameters parameters;
    double length;
  } cases[] = {
    {"spiral", {1, 3, 2, 0}, 25.2199},
    {"straight line", {0, 0, 3, 5}, 15},
    {"no turns", {1, 3, 0, 5}, 2},
    {"a point", {1, 1, 0, 5}, 0},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(c.name);
    HelixParameters parameters = c.parameters;
    // The default constraint holds the turn height and does not go with the turn height of 0 that
    // the spiral has.
    parameters.constrain = VxDbHelix::kTurns;
    const HelixPtr helix(parameters.make());
    EXPECT_NEAR(helix->totalLength(), c.length, 1e-4);
    // The curve is an approximation, hence the wider tolerance than for the exact length.
    EXPECT_NEAR(lengthOf(*helix), c.length, 2e-2);
  }
}

// One of turns, turn height and height is constrained. If another one is set, the third follows.
TEST_F(Helix, constraints)
{
  using Set = Velt::ErrorStatus (VxDbHelix::*)(double);
  // The helix begins with 2 turns of 3, so it is 6 high. If the constrained value itself is set,
  // one of the others gives way: setting the turns or the turn height keeps the height of 6,
  // setting the height keeps the 2 turns.
  const struct
  {
    VxDbHelix::ConstrainType constrain;
    Set set;
    double value, turns, turnHeight;
  } cases[] = {
    {VxDbHelix::kTurnHeight, &VxDbHelix::setHeight, 12, 4, 3},
    {VxDbHelix::kTurns, &VxDbHelix::setHeight, 12, 2, 6},
    {VxDbHelix::kHeight, &VxDbHelix::setHeight, 12, 2, 6},
    {VxDbHelix::kTurnHeight, &VxDbHelix::setTurns, 4, 4, 3},
    {VxDbHelix::kTurns, &VxDbHelix::setTurns, 4, 4, 1.5},
    {VxDbHelix::kHeight, &VxDbHelix::setTurns, 4, 4, 1.5},
    {VxDbHelix::kTurnHeight, &VxDbHelix::setTurnHeight, 2, 3, 2},
    {VxDbHelix::kTurns, &VxDbHelix::setTurnHeight, 2, 2, 2},
    {VxDbHelix::kHeight, &VxDbHelix::setTurnHeight, 2, 3, 2},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(testing::Message() << "case " << &c - cases);
    const HelixPtr helix(HelixParameters{2, 2, 2, 3, c.constrain}.make());
    EXPECT_EQ((helix.get()->*c.set)(c.value), 0);
    EXPECT_NEAR(helix->turns(), c.turns, 1e-12);
    EXPECT_NEAR(helix->turnHeight(), c.turnHeight, 1e-12);
    expectNear(endOf(*helix),
               {2 * std::cos(2 * M_PI * c.turns), 2 * std::sin(2 * M_PI * c.turns), c.turns * c.turnHeight});
  }
}

TEST_F(Helix, refusesWhatIsNoHelix)
{
  const HelixPtr helix(HelixParameters().make()), before(HelixParameters().make());
  // Even the tiniest negative number is refused and not rounded to 0.
  for (const double wrong : {-1.0, -1e-300, double(NAN), double(INFINITY)})
  {
    SCOPED_TRACE(wrong);
    EXPECT_EQ(helix->setBaseRadius(wrong), Velt::InvalidInput);
    EXPECT_EQ(helix->setTopRadius(wrong), Velt::InvalidInput);
    EXPECT_EQ(helix->setTurns(wrong), Velt::InvalidInput);
    EXPECT_EQ(helix->setTurnHeight(wrong), Velt::InvalidInput);
  }
  EXPECT_EQ(helix->setHeight(NAN), Velt::InvalidInput);
  // The turn height of 5 is held, so this would need 500.02 turns, just above the limit of 500.
  EXPECT_EQ(helix->setHeight(2500.1), Velt::InvalidInput);
  EXPECT_EQ(helix->setTurnHeight(0), Velt::InvalidInput);
  EXPECT_EQ(helix->setTurns(500.0001), Velt::InvalidInput);
  EXPECT_EQ(helix->setAxisVector({1e-9, 0, 0}), Velt::InvalidInput);
  EXPECT_EQ(helix->setAxisVector({NAN, 0, 0}), Velt::InvalidInput);
  EXPECT_EQ(helix->setAxisPoint({0, INFINITY, 0}, true), Velt::InvalidInput);
  EXPECT_EQ(helix->setStartPoint({0, NAN, 0}), Velt::InvalidInput);
  EXPECT_EQ(helix->setConstrain(VxDbHelix::ConstrainType(3)), Velt::InvalidInput);
  // A refused call must leave parameters and curve as they were.
  expectSame(*helix, *before);

  // Both limits themselves are allowed.
  EXPECT_EQ(helix->setTurns(500), 0);
  EXPECT_EQ(helix->setTurns(0), 0);
}

TEST_F(Helix, placedInSpace)
{
  const HelixPtr helix(HelixParameters().make());
  // A negative height turns the axis vector round.
  EXPECT_EQ(helix->setHeight(-15), 0);
  expectNear(helix->axisVector(), {0, 0, -1});
  expectNear(endOf(*helix), {2, 0, -15});

  // With true the start moves along with the axis point. With false it stays beside it, and the
  // base radius becomes the distance: from -1 to 2 it is 3.
  EXPECT_EQ(helix->setAxisPoint({0, 0, 1}, true), 0);
  expectNear(helix->startPoint(), {2, 0, 1});
  EXPECT_EQ(helix->setAxisPoint({-1, 0, 1}, false), 0);
  EXPECT_EQ(helix->baseRadius(), 3);
  // A move along the axis takes the start along even with false, as both must lie in the plane of
  // the base. For the same reason the start point set to a height of 9 below ends up at 1.
  EXPECT_EQ(helix->setAxisPoint({-1, 0, 7}, false), 0);
  expectNear(helix->startPoint(), {2, 0, 7});
  EXPECT_EQ(helix->baseRadius(), 3);
  EXPECT_EQ(helix->setAxisPoint({-1, 0, 1}, false), 0);
  EXPECT_EQ(helix->setStartPoint({0, 4, 9}), 0);
  expectNear(helix->startPoint(), {0, 4, 1});

  // At radius 0 the start direction is lost. Afterwards the test asks only for one that is
  // perpendicular to the axis.
  EXPECT_EQ(helix->setBaseRadius(0), 0);
  EXPECT_EQ(helix->setBaseRadius(2), 0);
  EXPECT_NEAR(helix->baseRadius(), 2, 1e-12);
  EXPECT_TRUE((helix->startPoint() - helix->axisPoint()).isPerpendicularTo(helix->axisVector()));

  EXPECT_EQ(helix->setStartPoint({1, 0, 1}), 0);
  EXPECT_EQ(helix->setAxisVector({0, 7, 7}), 0);
  EXPECT_NEAR(helix->axisVector().length(), 1, 1e-12);
  expectNear(helix->startPoint(), {1, 0, 1});
  EXPECT_EQ(helix->setTwist(false), 0);
  VxGePoint3d quarter;
  // 1/12 of 3 turns is a quarter turn. With the twist on, this point would lie on the positive
  // side of sideways; without it, about 2 to the negative side.
  helix->getPointAtParam(1.0 / 12, quarter);
  const VxGeVector3d sideways = helix->axisVector().crossProduct({1, 0, 0});
  EXPECT_LT((quarter - helix->axisPoint()).dotProduct(sideways), -1);
}

TEST_F(Helix, severalChangesMakeOneCurve)
{
  const HelixPtr helix(HelixParameters().make());
  VxDbImpHelix* const imp = helix->imp();
  const auto* const before = imp->curve();
  // A scope without a change must keep the very same curve object.
  imp->beginCreateHelixScope();
  EXPECT_EQ(imp->endCreateHelixScope(), 0);
  EXPECT_EQ(imp->curve(), before) << "made anew without a reason";

  // Scopes nest. Ending the inner one makes no curve yet, and further changes are still collected
  // until the outer one ends.
  imp->beginCreateHelixScope();
  imp->beginCreateHelixScope();
  EXPECT_EQ(helix->setTurns(4), 0);
  EXPECT_EQ(helix->setTopRadius(1), 0);
  EXPECT_EQ(imp->endCreateHelixScope(), 0);
  EXPECT_EQ(helix->setBaseRadius(3), 0);
  EXPECT_EQ(imp->curve(), before);
  EXPECT_EQ(imp->endCreateHelixScope(), 0);
  EXPECT_NE(imp->curve(), before);
  expectSame(*helix, *HelixPtr(HelixParameters{3, 1, 4, 5}.make()));
}

// Checking a constraint needs no write access; changing anything does.
TEST_F(Helix, openForReadInADrawing)
{
  VxDbDatabase drawing;
  VxDbHelix* const helix = HelixParameters().make();
  ASSERT_EQ(vxdbPostToDb(helix, &drawing), 0);
  const VxDbObjectId id = helix->objectId();
  helix->close();
  VxDbObjectPointer<VxDbHelix> reading(id);
  // The wrong value is refused before write access is requested, so this returns an error where
  // the next two calls abort.
  EXPECT_EQ(reading->setConstrain(VxDbHelix::ConstrainType(3)), Velt::InvalidInput);
  EXPECT_FALSE(abortText([&] { reading->setConstrain(VxDbHelix::kTurns); }).isEmpty());
  EXPECT_FALSE(abortText([&] { reading->setTopRadius(1); }).isEmpty());
}

}   // namespace
