/*
 * Checks the makers of primitive bodies. A table compares each body with a volume worked out by
 * formula, a face count and the face roles in the order the maker lists them. Bounding boxes then
 * show where bodies lie, and impossible sizes must be refused with InvalidInput. The expected
 * volumes repeat the sizes given to the makers, so a row must be changed in both places.
 */
#include "solid/primitives.h"
#include "shape/shapes.h"
#include "shape/soundness.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace kel;

namespace {

constexpr double pi = M_PI;

// Returns the volume of a frustum. Its cross-sections are similar ellipses, so the prismoidal formula is exact.
double frustumVolume(double h, double baseArea, double scale)
{
  // scale is the ratio of top to bottom lengths, so the top area is scale squared times baseArea.
  // With h 6, baseArea 4 pi and scale 0.5 this gives 14 pi.
  return h * baseArea * (1 + scale + scale * scale) / 3;
}

// Returns the volume of a circle segment revolved about its chord, by Pappus's theorem.
double turnedArcVolume(double ring, double tube)
{
  // ring is the signed distance of the circle's centre from the axis. It may not exceed tube in
  // size, or the root has no real value.
  const double half = std::sqrt(tube * tube - ring * ring);
  // A negative ring leaves the smaller segment: for tube 2 the area is about 10.11 with ring 1 and
  // 2.46 with ring -1.
  const double area = tube * tube * std::acos(-ring / tube) + ring * half;
  return 2 * pi * (ring * area + 2.0 / 3 * half * half * half);
}

double polygonArea(int n, double rx, double ry)
{
  // The area is that of n triangles around the centre. The radii reach the corners, not the sides:
  // four sides with radii of 2 give 8.
  return n / 2.0 * std::sin(2 * pi / n) * rx * ry;
}

struct Case
{
  const char* name;
  Outcome body;
  double volume;
  size_t faces;
  // In the order of the body's made list. An empty list leaves the roles unchecked.
  std::vector<Role> roles;
};

}   // namespace

TEST(Primitives, VolumesFacesAndRoles)
{
  const Role side = Role::side, top = Role::top, bottom = Role::bottom;
  const std::vector<Case> cases = {
    {"box", makeBox(2, 3, 4), 24, 6, {top, bottom, side, side, side, side}},
    {"wedge", makeWedge(2, 3, 4), 12, 5, {side, side, bottom, side, side}},
    {"wedge, mirrored once", makeWedge(-2, 3, 4), 12, 5, {side, side, bottom, side, side}},
    {"wedge, mirrored twice", makeWedge(-2, 3, -4), 12, 5, {side, side, bottom, side, side}},
    {"cylinder", makeFrustum(4, 2, 2, 2), 16 * pi, 3, {side, bottom, top}},
    {"nearly a cylinder", makeFrustum(4, 2, 2, 2 + 1e-8), 16 * pi, 3, {side, bottom, top}},
    {"cone", makeFrustum(6, 2, 2, 0), 8 * pi, 2, {side, bottom}},
    {"frustum", makeFrustum(6, 2, 2, 1), frustumVolume(6, 4 * pi, 0.5), 3, {side, bottom, top}},
    {"frustum, wider on top", makeFrustum(6, 1, 1, 2), frustumVolume(6, pi, 2), 3, {side, bottom, top}},
    {"elliptical cylinder", makeFrustum(4, 2, 3, 2), 24 * pi, 3, {side, bottom, top}},
    {"elliptical frustum", makeFrustum(4, 3, 2, 1.5), frustumVolume(4, 6 * pi, 0.5), 3, {side, bottom, top}},
    {"elliptical cone", makeFrustum(4, 2, 3, 0), 8 * pi, 2, {side, bottom}},
    {"sphere", makeSphere({1, 2, 3}, 2), 32 * pi / 3, 1, {side}},
    {"torus", makeTorus({1, 2, 3}, 5, 2), 40 * pi * pi, 1, {side}},
    {"horn torus", makeTorus({}, 2, 2), 16 * pi * pi, 1, {side}},
    {"apple", makeTorus({}, 1, 2), turnedArcVolume(1, 2), 1, {side}},
    {"lemon", makeTorus({}, -1, 2), turnedArcVolume(-1, 2), 1, {side}},
    {"pyramid", makePyramid(6, 2, 2, 0, 4), 16, 5, {bottom, side, side, side, side}},
    {"pyramid frustum",
     makePyramid(6, 2, 3, 4, 5),
     frustumVolume(6, polygonArea(5, 2, 3), 2),
     7,
     {bottom, top, side, side, side, side, side}},
    {"prism of 64 sides", makePyramid(1, 2, 2, 2, 64), polygonArea(64, 2, 2), 66, {}},
    {"tiny and huge", makeBox(1e-5, 1, 1e7), 100, 6, {}},
  };
  for (const Case& c : cases)
  {
    SCOPED_TRACE(c.name);
    ASSERT_EQ(c.body.status, Velt::Ok) << c.body.why;
    EXPECT_EQ(flawOf(c.body.shape), "");
    EXPECT_NEAR(volumeOf(c.body.shape), c.volume, 1e-6 * c.volume);
    // The loop below reads made by index, so a wrong count must end the test here.
    ASSERT_EQ(c.body.made.size(), c.faces);
    for (size_t i = 0; i < c.roles.size(); ++i)
      EXPECT_EQ(c.body.made[i].role, c.roles[i]) << i;
  }
}

TEST(Primitives, LieWhereCallersExpectThem)
{
  const auto expectBox = [](const Outcome& body, gp_Pnt low, gp_Pnt high) {
    const Bnd_Box box = boxOf(body.shape);
    EXPECT_LT(box.CornerMin().Distance(low), 1e-5);
    EXPECT_LT(box.CornerMax().Distance(high), 1e-5);
  };
  expectBox(makeBox(2, 3, 4), {-1, -1.5, -2}, {1, 1.5, 2});
  expectBox(makeFrustum(4, 2, 3, 2), {-2, -3, -2}, {2, 3, 2});
  // The corners lie on the diagonals, so a radius of 2 puts them at 2 cos 45° = sqrt 2 along x and
  // y.
  expectBox(makePyramid(4, 2, 2, 0, 4), {-M_SQRT2, -M_SQRT2, -2}, {M_SQRT2, M_SQRT2, 2});

  // The faces of a box are listed as +z, -z, -y, -x, +y, +x. A wedge is high at -x.
  const double directions[6][3] = {{0, 0, 1}, {0, 0, -1}, {0, -1, 0}, {-1, 0, 0}, {0, 1, 0}, {1, 0, 0}};
  const Outcome box = makeBox(2, 2, 2);
  for (int i = 0; i < 6; ++i)
  {
    const Bnd_Box face = boxOf(box.made[i].what);
    const gp_XYZ middle = (face.CornerMin().XYZ() + face.CornerMax().XYZ()) / 2;
    EXPECT_LT((middle - gp_XYZ(directions[i][0], directions[i][1], directions[i][2])).Modulus(), 1e-9) << i;
  }
  const Outcome wedge = makeWedge(-2, 2, 2);
  EXPECT_NEAR(boxOf(wedge.made[1].what).CornerMin().X(), 1, 1e-5) << "a negative length turns the upright face to +x";
}

TEST(Primitives, RefuseImpossibleSizes)
{
  const double nan = std::numeric_limits<double>::quiet_NaN(), infinite = std::numeric_limits<double>::infinity();
  // Some limits are tested from both sides: 64 sides and a length of 1e-5 are accepted above, 65
  // sides and 1e-6 are refused here. A negative ring needs a larger tube, as in the lemon with -1
  // and 2; at -2 and 2 no area is left to revolve.
  for (const Outcome& body :
       {makeBox(0, 1, 1), makeBox(1, -1, 1), makeBox(1, 1, nan), makeBox(1e-6, 1, 1), makeWedge(0, 1, 1),
        makeFrustum(0, 1, 1, 1), makeFrustum(-1, 1, 1, 1), makeFrustum(1, 1, 1, -0.5), makeFrustum(1, infinite, 1, 1),
        makeSphere({}, 0), makeSphere({nan, 0, 0}, 1), makeTorus({}, 0, 1), makeTorus({}, -2, 1), makeTorus({}, -2, 2),
        makePyramid(1, 1, 1, 1, 2), makePyramid(1, 1, 1, 1, 65), makePyramid(1, 1, 1, -1, 4)})
    EXPECT_EQ(body.status, Velt::InvalidInput);
}
