// Solids made in each way there is, and everything that a size can do wrong.
#include "dbColor.h"
#include "entities/db3dSolid.h"
#include "frame/entityMeasures.h"
#include "kernelTest.h"

#include <cmath>

namespace {

using Making = KernelTest;

constexpr double pi = 3.14159265358979323846;

struct Shape
{
  double volume = 0;
  int    faces = 0;
};

// A solid without a body gives 0 and 0; the lock is released in either case.
Shape shapeOf(VxDb3dSolid& solid)
{
  Shape shape;
  if (const BODY* body = solid.getLockedKELBody())
  {
    VxArray<FACE*> faces;
    VxModeler::Query::getAllFaces(body, faces, false);
    shape = {volumeOf(body), faces.length()};
  }
  solid.unlockKELBody();
  return shape;
}

}   // namespace

TEST_F(Making, PrimitivesAreClosedSolidsOfTheirVolume)
{
  // The expected volumes follow from the usual formulas. The wedge is half the box, 2 * 3 * 4 / 2
  // = 12. The elliptic frustum shrinks to half its size at the top, so it holds 60 pi * (1 + 0.5 +
  // 0.25) / 3 = 35 pi. The pyramid stands on a square of area 2 with height 3, which gives 2.
  const struct
  {
    const char*         what;
    std::function<Velt::ErrorStatus(VxDb3dSolid&)> make;
    double              volume;
    int                 faces;
  } cases[] = {
    {"box", [](auto& s) { return s.createBox(2, 3, 4); }, 24, 6},
    {"wedge", [](auto& s) { return s.createWedge(2, 3, 4); }, 12, 5},
    {"mirrored wedge", [](auto& s) { return s.createWedge(-2, 3, 4); }, 12, 5},
    {"elliptic cylinder", [](auto& s) { return s.createFrustum(10, 3, 2, 3); }, 60 * pi, 3},
    {"elliptic frustum", [](auto& s) { return s.createFrustum(10, 3, 2, 1.5); }, 35 * pi, 3},
    {"cone", [](auto& s) { return s.createFrustum(10, 3, 3, 0); }, 30 * pi, 2},
    {"sphere", [](auto& s) { return s.createSphere(1); }, 4 * pi / 3, 1},
    {"torus", [](auto& s) { return s.createTorus(5, 2); }, 40 * pi * pi, 1},
    {"apple", [](auto& s) { return s.createTorus(1, 3); }, 220.597, 1},
    {"lemon", [](auto& s) { return s.createTorus(-1, 3); }, 42.944, 1},
    {"pyramid", [](auto& s) { return s.createPyramid(3, 4, 1, 0); }, 2, 5},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    VxDb3dSolid solid;
    // Shows that the body measured below can only come from the call in the table.
    EXPECT_TRUE(solid.isNull());
    ASSERT_EQ(one.make(solid), 0);
    const Shape shape = shapeOf(solid);
    // The tolerance is relative: 0.00024 for the box, about 0.0022 for the apple, whose volume is
    // given to three decimals.
    EXPECT_NEAR(shape.volume, one.volume, 1e-5 * one.volume);
    EXPECT_EQ(shape.faces, one.faces);
    EXPECT_TRUE(vxdbIsValidModel(&solid));
  }
}
