// Tests for points, vectors, matrices and planes, with results that are known from geometry.
#include <gtest/gtest.h>

#include <random>

#include "geMatrix.h"
#include "gePlane.h"

namespace {
constexpr double kPi = 3.14159265358979323846;

struct Random
{
  // The fixed seed makes a failure repeatable. Every draw advances the engine, so an added or
  // reordered call changes all later values.
  std::mt19937 engine{4711};
  double number(double low = -1, double high = 1) { return std::uniform_real_distribution<>(low, high)(engine); }
  // Each component lies between -size and size, so the vector itself can be longer than size.
  VxGeVector3d vector(double size = 1) { return VxGeVector3d(number(), number(), number()) * size; }
  VxGePoint3d point(double size = 1) { return VxGePoint3d() + vector(size); }
};
}   // namespace

// Callers store these types as raw bytes and cast them to arrays of double.
static_assert(sizeof(VxGePoint3d) == 24 && sizeof(VxGeVector3d) == 24 && sizeof(VxGeMatrix3d) == 128);
// Copying raw bytes is only defined for trivially copyable types. A virtual function or a
// hand-written copy constructor in one of them stops the build here.
static_assert(std::is_trivially_copyable_v<VxGePoint3d> && std::is_trivially_copyable_v<VxGeVector3d> &&
              std::is_trivially_copyable_v<VxGeMatrix3d> && std::is_trivially_copyable_v<VxGeTol> &&
              std::is_trivially_copyable_v<VxGeInterval>);

TEST(Vector, PerpendicularsDependOnTheDirectionAlone)
{
  const struct
  {
    // expected gives a direction and is normalized before the comparison. Close to the Z axis it
    // is Y cross vector, so (1/64, 0, 1) gives (1, 0, -1/64). Elsewhere it is Z cross vector, so
    // (1/32, 0, 1) gives (0, 1/32, 0), the direction of Y. A zero vector gives zero.
    VxGeVector3d vector, expected;
  } cases[] = {
    {{0, 0, 1}, {1, 0, 0}},        {{0, 0, -5}, {-1, 0, 0}}, {{1, 0, 0}, {0, 1, 0}},
    {{0, 2, 0}, {-1, 0, 0}},       {{0, 0, 0}, {0, 0, 0}},   {{1.0 / 64, 0, 1}, {1, 0, -1.0 / 64}},
    {{1.0 / 32, 0, 1}, {0, 1, 0}},   // this far from the Z axis, perpendiculars are computed with Z instead of Y
  };
  for (const auto& c : cases)
    EXPECT_EQ(c.vector.perpVector(), c.expected.normal()) << c.vector.x << ' ' << c.vector.y << ' ' << c.vector.z;
}

TEST(Vector, AZeroVectorHasNoDirection)
{
  // This length is below the default tolerance, so the vector counts as zero and every directional
  // relation is false, even the one to itself.
  const VxGeVector3d tiny(1e-11, 0, 0);
  EXPECT_EQ(tiny.normal().x, 0.0);
  EXPECT_TRUE(tiny.isZeroLength());
  EXPECT_FALSE(tiny.isParallelTo({1, 0, 0}));
  EXPECT_FALSE(tiny.isCodirectionalTo(tiny));
  EXPECT_FALSE(tiny.isPerpendicularTo({0, 1, 0}));
  const VxGeVector3d none(NAN, 1, 0);
  // Comparisons with NAN are false, so a check written as a negated comparison could wrongly
  // report true here.
  EXPECT_FALSE(none.isZeroLength() || none.isParallelTo(none) || none.isEqualTo(none));
  // The square of 1e200 overflows to infinity, so the length cannot come from a plain sum of
  // squares.
  EXPECT_DOUBLE_EQ(VxGeVector3d(1e200, 0, 0).normal().x, 1.0);
}

TEST(Vector, SmallAnglesAreExact)
{
  const VxGeVector3d x(1, 0, 0), z(0, 0, 1);
  // The values crowd around 0, pi and 2 pi, where an arc cosine of the dot product fails: the
  // cosine of 1e-9 rounds to 1 and would give an angle of 0.
  for (double angle : {1e-9, 0.1, kPi / 2, 3.0, kPi - 1e-9, kPi + 1e-9, 4.0, 2 * kPi - 1e-9})
  {
    // The vector has length 2 and the axis length 7, since neither length may influence the angle.
    const VxGeVector3d turned = VxGeVector3d(2, 0, 0).rotateBy(angle, z * 7);
    // Without a reference vector the result stays within 0 to pi, so a turn by 4 is seen as 2 pi -
    // 4, about 2.28. With one, the full turn is measured, and swapping the vectors while reversing
    // the reference gives the same angle.
    EXPECT_NEAR(x.angleTo(turned), std::min(angle, 2 * kPi - angle), 1e-15) << angle;
    EXPECT_NEAR(x.angleTo(turned, z), angle, 1e-15) << angle;
    EXPECT_NEAR(turned.angleTo(x, -z), angle, 1e-15) << angle;
    EXPECT_NEAR(turned.angleOnPlane(VxGePlane()), angle, 1e-15) << angle;
  }
  // Equal directions must give exactly 0, not a value just below 2 pi.
  EXPECT_EQ(x.angleTo(x, z), 0.0);
  EXPECT_EQ(x.angleOnPlane(VxGePlane()), 0.0);
}

TEST(Point, EqualityAllowsForRounding)
{
  const VxGePoint3d far(1e6, -2e6, 5), near(1, 2, 3);
  // Near 2e6 neighbouring doubles are about 2e-10 apart, so the turn there and back can be off by
  // more than that. Equality has to widen with the size of the coordinates, while near must still
  // tell 1e-9 apart.
  const VxGePoint3d turned = VxGePoint3d(far).rotateBy(1, {1, 2, 3}).rotateBy(-1, {1, 2, 3});
  EXPECT_EQ(turned, far);
  EXPECT_NE(near, near + VxGeVector3d(1e-9, 0, 0));
  EXPECT_TRUE(near.isEqualTo(near + VxGeVector3d(1e-9, 0, 0), VxGeTol(1e-8)));
  EXPECT_NE(VxGePoint3d(NAN, 0, 0), VxGePoint3d(NAN, 0, 0));
}

TEST(Point, ProjectsAndMirrors)
{
  // The plane is z = 2. Its normal points down and has length 3, and neither may affect the
  // results.
  const VxGePlane plane({0, 0, 2}, {0, 0, -3});
  const VxGePoint3d p(1, 1, 5);
  EXPECT_EQ(p.orthoProject(plane), VxGePoint3d(1, 1, 2));
  // Going from z = 5 to z = 2 takes -3 steps of (1, 0, 1), which moves x from 1 to -2.
  EXPECT_EQ(p.project(plane, {1, 0, 1}), VxGePoint3d(-2, 1, 2));
  EXPECT_EQ(p.project(plane, {1, 0, 0}), p);   // never meets the plane
  EXPECT_EQ(VxGePoint3d(p).mirror(plane), VxGePoint3d(1, 1, -1));
  EXPECT_EQ(VxGeMatrix3d::mirroring(plane) * p, VxGePoint3d(1, 1, -1));
  // A mirroring reverses handedness, which shows as a negative determinant.
  EXPECT_LT(VxGeMatrix3d::mirroring(plane).det(), 0);
}

TEST(Matrix, ThereAndBackAgain)
{
  Random random;
  for (int i = 0; i < 200; ++i)
  {
    const VxGeMatrix3d m =
      VxGeMatrix3d().setCoordSystem(random.point(10), random.vector(), random.vector(1e-2), random.vector(1e2));
    // Random axes can come out nearly dependent. Such a matrix has no usable inverse, so it is
    // skipped.
    if (m.isSingular(VxGeTol(1e-10, 1e-3)))
      continue;
    const VxGePoint3d p = random.point(10);
    // The axes differ in length by a factor of around 1e4, which magnifies rounding, hence a bound
    // far above the default tolerance.
    EXPECT_LT((m.inverse() * (m * p)).distanceTo(p), 1e-8);
    EXPECT_TRUE((m * m.inverse()).isEqualTo(VxGeMatrix3d::kIdentity, VxGeTol(1e-8, 1e-8)));
  }
}

TEST(Matrix, KnowsItsKind)
{
  const VxGeMatrix3d turn = VxGeMatrix3d::rotation(0.7, {1, 2, 3}, {4, 5, 6});
  const VxGeMatrix3d mirror = VxGeMatrix3d::mirroring(VxGePlane({1, 2, 3}, {3, 2, 1}));
  const VxGeMatrix3d flat = VxGeScale3d(1, 1, 0).getMatrix();
  const struct
  {
    const char* name;
    VxGeMatrix3d matrix;
    // A mirroring still counts as uniformly scaled and orthogonal. The small scale has a
    // determinant of only 1e-12 but is not singular, so the determinant alone cannot decide. NAN
    // must end up as singular.
    bool uniScaledOrtho, singular;
  } cases[] = {
    {"rotation", turn, true, false},
    {"mirroring", mirror, true, false},
    {"small scale", VxGeMatrix3d::scaling(1e-4) * turn, true, false},
    {"uneven scale", VxGeScale3d(1, 1, 1.000001).getMatrix(), false, false},
    {"shear", VxGeMatrix3d().setCoordSystem({}, {1, 0, 0}, {1e-6, 1, 0}, {0, 0, 1}), false, false},
    {"flattened", flat, false, true},
    {"inverse of a flattened one", flat.inverse() * turn, false, true},
    {"no number", VxGeMatrix3d::rotation(NAN, {0, 0, 1}), false, true},
  };
  for (const auto& c : cases)
  {
    EXPECT_EQ(c.matrix.isUniScaledOrtho(), c.uniScaledOrtho) << c.name;
    EXPECT_EQ(c.matrix.isSingular(), c.singular) << c.name;
  }
}

TEST(Matrix, AlignsCoordinateSystems)
{
  // The first origin and axes are mapped to the second. The point (2, 0, 0) lies one unit along
  // the first axis, so it lands at (5, 5, 5) + (0, 2, 0).
  const VxGeMatrix3d m = VxGeMatrix3d().setToAlignCoordSys({1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {5, 5, 5},
                                                           {0, 2, 0}, {0, 0, 2}, {2, 0, 0});
  EXPECT_EQ(m * VxGePoint3d(2, 0, 0), VxGePoint3d(5, 7, 5));
  EXPECT_DOUBLE_EQ(m.scale(), 2);
}

TEST(Matrix, ScaleIsRemoved)
{
  const VxGeMatrix3d turn = VxGeMatrix3d::rotation(-kPi / 2, {0, 0, 3}, {1, 2, 3});
  for (double sign : {1.0, -1.0})
  {
    VxGeMatrix3d m = turn * VxGeScale3d(2 * sign, 3 * sign, 4 * sign).getMatrix();
    // m is changed as well: the scale is returned and the pure rotation stays behind in m. With
    // negative factors the mirroring goes into the scale, so m equals turn for both signs.
    const VxGeScale3d scale = VxGeScale3d().removeScale(m);
    EXPECT_NEAR(scale.sx, 2 * sign, 1e-14);   // negative for a mirroring
    EXPECT_NEAR(scale.sy, 3 * sign, 1e-14);
    EXPECT_NEAR(scale.sz, 4 * sign, 1e-14);
    EXPECT_EQ(m, turn);
    EXPECT_EQ(m * scale.getMatrix() * scale.inverse().getMatrix(), turn);
  }
}

TEST(Plane, AxesAndMeetings)
{
  // The axes are neither of unit length nor perpendicular. The plane keeps the direction of the
  // first and straightens the second to (0, 1, 0).
  const VxGePlane plane({1, 2, 3}, VxGeVector3d(2, 0, 0), VxGeVector3d(1, 1, 0));
  VxGePoint3d origin;
  VxGeVector3d a1, a2;
  plane.getCoordSystem(origin, a1, a2);
  EXPECT_EQ(plane.normal(), VxGeVector3d(0, 0, 1));
  EXPECT_EQ(a1, VxGeVector3d(1, 0, 0));
  EXPECT_EQ(a2, VxGeVector3d(0, 1, 0));
  double a, b, c, d;
  plane.getCoefficients(a, b, c, d);
  // The plane satisfies ax + by + cz + d = 0, so z = 3 with normal (0, 0, 1) gives d = -3.
  EXPECT_EQ(d, -3);
  EXPECT_EQ(VxGeMatrix3d::planeToWorld(plane) * VxGePoint3d(1, 1, 1), VxGePoint3d(2, 3, 4));

  EXPECT_TRUE(plane.isOn({9, 9, 3}));
  EXPECT_FALSE(plane.isOn({9, 9, 3.001}));
  EXPECT_TRUE(plane.isCoplanarTo(VxGePlane({7, 7, 3}, {0, 0, -1})));   // seen from behind
  EXPECT_FALSE(plane.isCoplanarTo(VxGePlane({7, 7, 4}, {0, 0, 1})));
  EXPECT_FALSE(plane.isCoplanarTo(VxGePlane({7, 7, 3}, {0, 1, 1})));

  // Three collinear points define no plane. The normal stays zero, not even a defining point is on
  // it, and projecting returns the point unchanged.
  const VxGePlane none(VxGePoint3d(0, 0, 0), VxGePoint3d(1, 1, 1), VxGePoint3d(2, 2, 2));
  EXPECT_TRUE(none.normal().isZeroLength());
  EXPECT_FALSE(none.isOn({0, 0, 0}));
  EXPECT_EQ(VxGePoint3d(1, 2, 3).project(none, {1, 0, 0}), VxGePoint3d(1, 2, 3));
}

TEST(Knots, CountWithinTheTolerance)
{
  const double data[] = {0, 0, 0, 1, 1 + 1e-12, 2};
  VxGeKnotVector knots(6, data);
  EXPECT_EQ(knots.multiplicityAt(0), 3);
  // The argument is a knot value, and 1 + 1e-12 counts as equal to 1.
  EXPECT_EQ(knots.multiplicityOf(1), 2);
  EXPECT_EQ(knots.multiplicityAt(9), 0);
  // The new knot goes to its sorted place, index 3, right after the three zeros.
  knots.insert(0.5);
  EXPECT_EQ(knots[3], 0.5);
  knots[0] = 7;   // neither sorted nor merged
  EXPECT_EQ(knots.startParam(), 7);
  EXPECT_EQ(knots.length(), 7);
  // A negative count gives an empty vector.
  EXPECT_EQ(VxGeKnotVector(-1, data).length(), 0);
}
