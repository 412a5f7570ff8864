// Fillets and offsets: what happens where lines and arcs meet at a corner.
#include "geUtil.h"
#include "shapes.h"

using namespace shapes;

// Checks how a fillet arc joins two curves at a corner and how a chain of lines and arcs is offset
// sideways. Both tests are tables: a row holds the input curves with a result worked out by hand,
// and one loop runs the rows. The fillet loop hands in the picked parameters and reads back the
// arc and the parameters of the touch points. The offset loop joins the returned pieces into one
// composite curve and measures that, so a wrong corner shows in the length, the start point or a
// gap between pieces.
TEST(Fillet, RoundsTheCornerNearestToThePicks)
{
  const Curve x = seg({0, 0, 0}, {10, 0, 0}), y = seg({0, 0, 0}, {0, 10, 0});
  const struct
  {
    const char* name;
    Curve first, second;
    double radius, t1, t2;
    bool ok;
    // Read only when ok is true, so failing rows leave them empty. For the line y = -2, the unit
    // circle and radius 1.5, the centre has y = -0.5 and lies 1 + 1.5 = 2.5 from the origin, hence
    // x = sqrt(6.25 - 0.25).
    VxGePoint3d centre, touch1, touch2;
  } cases[] = {
    {"two lines", x, y, 1, 0.5, 0.5, true, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}},
    {"picked right at the corner", x, y, 1, 0.05, 0.05, true, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}},
    {"lines that cross, other quarter",
     seg({-10, 0, 0}, {10, 0, 0}),
     seg({0, -10, 0}, {0, 10, 0}),
     1,
     0.2,
     0.8,
     true,
     {-1, 1, 0},
     {-1, 0, 0},
     {0, 1, 0}},
    {"beyond the end of a line", seg({3, 0, 0}, {10, 0, 0}), y, 1, 0.5, 0.5, true, {1, 1, 0}, {1, 0, 0}, {0, 1, 0}},
    {"line and circle",
     seg({-10, -2, 0}, {10, -2, 0}),
     arc({0, 0, 0}, 1),
     1.5,
     0.7,
     0,
     true,
     {std::sqrt(6.0), -0.5, 0},
     {std::sqrt(6.0), -2, 0},
     {std::sqrt(6.0) * 0.4, -0.2, 0}},
    {"arc too short for it", seg({-10, -2, 0}, {10, -2, 0}), arc({0, 0, 0}, 1, 2, 3), 1.5, 0.7, 2.5, false, {}, {}, {}},
    {"two circles",
     arc({-2, 0, 0}, 1),
     arc({2, 0, 0}, 1),
     1.5,
     0.5,
     2,
     true,
     {0, 1.5, 0},
     {-1.2, 0.6, 0},
     {1.2, 0.6, 0}},
    {"parallel lines", x, seg({0, 2, 0}, {10, 2, 0}), 1, 0.5, 0.5, false, {}, {}, {}},
    {"skew lines", x, seg({0, 0, 1}, {0, 10, 1}), 1, 0.5, 0.5, false, {}, {}, {}},
    {"no radius", x, y, 0, 0.5, 0.5, false, {}, {}, {}},
    {"not a number", x, y, NAN, 0.5, 0.5, false, {}, {}, {}},
    {"spline", spline(x), y, 1, 0.5, 0.5, false, {}, {}, {}},
  };
  for (const auto& c : cases)
  {
    VxGeCircArc3d fillet;
    double t1 = c.t1, t2 = c.t2;
    // Starts as the opposite of the expected value, so a call that does not write it fails the
    // check.
    bool ok = !c.ok;
    fillet.set(*c.first, *c.second, c.radius, t1, t2, ok);
    ASSERT_EQ(ok, c.ok) << c.name;
    if (!ok)
    {
      // A refused fillet must leave the pick as it was.
      EXPECT_EQ(t1, c.t1) << c.name;
      continue;
    }
    VxGePoint3d start, end;
    ASSERT_TRUE(fillet.hasStartPoint(start) && fillet.hasEndPoint(end));
    EXPECT_LT(fillet.center().distanceTo(c.centre), 1e-12) << c.name;
    EXPECT_LT(start.distanceTo(c.touch1), 1e-12) << c.name;
    EXPECT_LT(end.distanceTo(c.touch2), 1e-12) << c.name;
    // Of the two arcs between the touch points, the fillet must be the one shorter than a half
    // turn.
    EXPECT_LT(fillet.endAng() - fillet.startAng(), kPi) << c.name;
    EXPECT_LT(c.first->evalPoint(t1).distanceTo(start), 1e-12) << c.name;   // a line is evaluated beyond its end
  }
}

TEST(Offset, OffsetSidesMeetAtCorners)
{
  // Runs counterclockwise. Seen from +z a positive distance lies to the right of travel, which is
  // outside here.
  const Curve square = chain({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {0, 0, 0}});
  const Curve slot = chainOf({seg({0, 0, 0}, {5, 0, 0}), arc({5, 1, 0}, 1, -kPi / 2, kPi / 2),
                              seg({5, 2, 0}, {0, 2, 0}), arc({0, 1, 0}, 1, kPi / 2, 3 * kPi / 2)});
  const Curve lShape = chain({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}});
  const struct
  {
    const char* name;
    Curve curve;
    double distance;
    int pieces;   // 0: nothing remains
    // Sum over the offset pieces. In the step row the path becomes (0, 1), (9, 1), (9, 1.5), (20,
    // 1.5), so 9 + 0.5 + 11 = 20.5. In the last row a joining arc of radius 0.6 and the offset arc
    // of radius 0.4 are quarter circles, which adds 0.3 pi + 0.2 pi.
    double length;
    VxGePoint3d start;
  } cases[] = {
    {"square grown", square, 1, 4, 48, {-1, -1, 0}},
    {"square shrunk", square, -1, 4, 32, {1, 1, 0}},
    {"square shrunk to nothing", square, -6, 0, 0, {}},
    {"slot grown", slot, 0.5, 4, 10 + 3 * kPi, {0, -0.5, 0}},
    {"slot shrunk", slot, -0.5, 4, 10 + kPi, {0, 0.5, 0}},
    {"slot shrunk to nothing", slot, -1.5, 0, 0, {}},
    {"open corner, outside", lShape, 1, 2, 22, {0, -1, 0}},
    {"open corner, inside", lShape, -1, 2, 18, {0, 1, 0}},
    {"step shorter than the distance",
     chain({{0, 0, 0}, {10, 0, 0}, {10, 0.5, 0}, {20, 0.5, 0}}),
     -1,
     3,
     20.5,
     {0, 1, 0}},
    {"notch that vanishes", chain({{0, 0, 0}, {4, 0, 0}, {5, 1, 0}, {6, 0, 0}, {10, 0, 0}}), 3, 2, 10, {0, -3, 0}},
    {"there and back", chain({{0, 0, 0}, {5, 0, 0}, {0, 0, 0}}), 1, 4, 10 + 2 * kPi, {0, -1, 0}},
    {"circle", chainOf({arc({0, 0, 0}, 2)}), 1, 1, 6 * kPi, {3, 0, 0}},
    {"arc that begins at a right angle",
     chainOf({seg({-5, 0, 0}, {-2, 0, 0}), std::make_shared<VxGeCircArc3d>(VxGePoint3d(), VxGeVector3d(0, 0, -1),
                                                                           VxGeVector3d(-1, 0, 0), 2.0, 0.0, kPi)}),
     0.5,
     2,
     5 - std::sqrt(2.0) + 1.5 * (kPi + std::asin(1.0 / 3)),
     {-5, -0.5, 0}},
    {"arc whose offset does not reach that of the line",
     chainOf({seg({0, 0, 0}, {5, 0, 0}), std::make_shared<VxGeCircArc3d>(VxGePoint3d(6, 0, 0), VxGeVector3d(0, 0, -1),
                                                                         VxGeVector3d(-1, 0, 0), 1.0, 0.0, kPi / 2)}),
     0.6,
     3,
     5 + 0.5 * kPi,
     {0, -0.6, 0}},
  };
  for (const auto& c : cases)
  {
    for (const double side : {1.0, -1.0})   // the same seen from behind
    {
      VxArray<VxGeCurve3d*> pieces;
      const auto& chain = static_cast<const VxGeCompositeCurve3d&>(*c.curve);
      // Turning the normal round swaps left and right, and negating the distance swaps them back,
      // so both passes must give the same pieces.
      const bool remains = VxGeUtil::offsetChain(chain, {0, 0, side}, c.distance * side, pieces);
      EXPECT_EQ(remains, c.pieces > 0) << c.name;
      ASSERT_EQ(pieces.length(), c.pieces) << c.name;
      if (!remains)
        continue;
      // A flag of 1 hands the piece over to the composite curve, so the test does not delete the
      // pieces itself.
      VxArray<int> owned;
      for (int i = 0; i < pieces.length(); ++i)
        owned.append(1);
      const VxGeCompositeCurve3d result(pieces, owned);
      VxGeInterval interval;
      VxGePoint3d start, end, next;
      ASSERT_TRUE(result.getInterval(interval) && result.hasStartPoint(start));
      EXPECT_NEAR(result.length(interval.lowerBound(), interval.upperBound()), c.length, 1e-9) << c.name;
      EXPECT_LT(start.distanceTo(c.start), 1e-12) << c.name;
      // An offset of a closed chain must close again, and an open one must stay open.
      EXPECT_EQ(result.isClosed(), chain.isClosed()) << c.name;
      for (int i = 1; i < result.count(); ++i)
      {
        ASSERT_TRUE(result.at(i - 1)->hasEndPoint(end) && result.at(i)->hasStartPoint(next));
        EXPECT_LT(end.distanceTo(next), 1e-12) << c.name;
      }
    }
  }
}
