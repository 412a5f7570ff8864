// Helices for tests. All of them have a curve, except for a newly constructed one.
#pragma once

#include "geCurve.h"
#include "helix/dbImpHelix.h"
#include "kernelTest.h"

#include <memory>

struct HelixParameters
{
  // The tests fill these fields by position, so their order must not change.
  double base = 2, top = 2, turns = 3, turnHeight = 5;
  VxDbHelix::ConstrainType constrain = VxDbHelix::kTurnHeight;

  // Returns a helix about the z axis that starts on the x axis.
  VxDbHelix* make() const
  {
    auto* const helix = new VxDbHelix;
    // While turns are held, setTurnHeight leaves them alone. With the turn height or the height
    // held, it would change the turns just set. The requested constraint therefore comes last.
    EXPECT_EQ(helix->setConstrain(VxDbHelix::kTurns), 0);
    // The start point gives the base radius and the start direction at once.
    EXPECT_EQ(helix->setStartPoint({base, 0, 0}), 0);
    EXPECT_EQ(helix->setTopRadius(top), 0);
    EXPECT_EQ(helix->setTurns(turns), 0);
    EXPECT_EQ(helix->setTurnHeight(turnHeight), 0);
    EXPECT_EQ(helix->setConstrain(constrain), 0);
    EXPECT_EQ(helix->createHelix(), 0);
    return helix;
  }
};
using HelixPtr = std::unique_ptr<VxDbHelix>;

inline VxGePoint3d endOf(const VxDbCurve& curve)
{
  VxGePoint3d end;
  EXPECT_EQ(curve.getEndPoint(end), 0);
  return end;
}

// Measures the curve itself, unlike totalLength, which follows from the parameters.
inline double lengthOf(const VxDbCurve& curve)
{
  double end = 0, length = 0;
  EXPECT_EQ(curve.getEndParam(end), 0);
  EXPECT_EQ(curve.getDistAtParam(end, length), 0);
  return length;
}

inline void expectNear(const VxGePoint3d& point, const VxGePoint3d& expected, double tolerance = 1e-9)
{
  EXPECT_LE(point.distanceTo(expected), tolerance) << point.x << ' ' << point.y << ' ' << point.z << " instead of "
                                                   << expected.x << ' ' << expected.y << ' ' << expected.z;
}
// Compares the vectors as points seen from the origin, with the default tolerance.
inline void expectNear(const VxGeVector3d& vector, const VxGeVector3d& expected)
{
  expectNear(VxGePoint3d() + vector, VxGePoint3d() + expected);
}

// Expects equal parameters and curves.
inline void expectSame(const VxDbHelix& a, const VxDbHelix& b)
{
  expectNear(a.axisPoint(), b.axisPoint());
  expectNear(a.startPoint(), b.startPoint());
  expectNear(a.axisVector(), b.axisVector());
  EXPECT_NEAR(a.topRadius(), b.topRadius(), 1e-9);
  EXPECT_NEAR(a.turns(), b.turns(), 1e-9);
  EXPECT_NEAR(a.turnHeight(), b.turnHeight(), 1e-9);
  EXPECT_EQ(a.twist(), b.twist());
  EXPECT_EQ(a.constrain(), b.constrain());
  // A failure returns from this function before a missing curve can be used, but the calling test
  // goes on.
  ASSERT_EQ(a.isValid(), b.isValid());
  EXPECT_TRUE(!a.isValid() || a.imp()->curve()->isEqualTo(*b.imp()->curve(), VxGeTol(1e-8)));
}
