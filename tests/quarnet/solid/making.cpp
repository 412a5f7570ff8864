// Tests of every way to create a solid, and of invalid sizes.
#include "../drawnSolids.h"
#include "body/bodyMeasures.h"
#include "body/dbBody.h"

#include <cmath>
#include <functional>

namespace {

using Making = KernelTest;
using Make = std::function<Velt::ErrorStatus(VxDb3dSolid&)>;

}   // namespace

// The volumes follow from the sizes. The elliptic frustum halves its radii towards the top, so it
// has 60 pi * (1 + 0.5 + 0.25) / 3 = 35 pi. Apple and lemon are tori whose tube is wider than the
// ring, with a negative ring radius for the lemon; their volumes differ by 2 pi² * 1 * 9, about
// 177.65.
TEST_F(Making, PrimitivesAreClosedSolidsOfTheirVolume)
{
  const struct
  {
    const char* what;
    Make make;
    double volume;
    int faces;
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
    EXPECT_TRUE(solid.isNull());
    ASSERT_EQ(one.make(solid), 0);
    const SolidShape shape = shapeOf(solid);
    // The tolerance is relative, and leaves room for the volumes that are given with three
    // decimals only.
    EXPECT_NEAR(shape.volume, one.volume, 1e-5 * one.volume);
    EXPECT_EQ(shape.faces, one.faces);
    EXPECT_TRUE(vxdbIsValidModel(&solid));
  }
}

// All refused sizes go to the same solid, so a single one that changed it would show in the volume
// at the end.
TEST_F(Making, WrongSizesChangeNothing)
{
  VxDb3dSolid solid;
  ASSERT_EQ(solid.createBox(2, 3, 4), 0);
  // A size must be greater than this limit; one that equals it is refused too.
  const double least = VxModeler::Query::resabs();
  // NAN makes every comparison false, so a check that only looks for sizes that are too small
  // would let it pass. A negative ring radius is wrong here because the tube is too thin for it:
  // -3 with 2 fails, while -1 with 3 makes the lemon above.
  const Make refused[] = {
    [=](auto& s) { return s.createBox(least, 1, 1); },      [](auto& s) { return s.createBox(1, -1, 1); },
    [](auto& s) { return s.createBox(1, 1, NAN); },         [](auto& s) { return s.createWedge(1, 0, 1); },
    [](auto& s) { return s.createFrustum(1, 1, 1, -0.5); }, [=](auto& s) { return s.createSphere(least); },
    [](auto& s) { return s.createTorus(-3, 2); },           [](auto& s) { return s.createTorus(0, 2); },
    [](auto& s) { return s.createPyramid(1, 2, 1, 0); },    [](auto& s) { return s.createPyramid(1, 33, 1, 0); },
  };
  for (const Make& make : refused)
    EXPECT_EQ(make(solid), Velt::SizeOutOfRange) << &make - refused;
  EXPECT_NEAR(shapeOf(solid).volume, 24, 1e-9);
}

// Created by its class, by new, and on the stack. In the first two cases the solid shares its memory block with its
// implementation.
TEST_F(Making, EveryAllocationBehavesAlike)
{
  const std::unique_ptr<VxRxObject> byClass(vxrxFindVxRxClass(L"VxDb3dSolid")->create());
  const auto byNew = std::make_unique<VxDb3dSolid>();
  VxDb3dSolid onStack;
  for (VxDb3dSolid* solid : {VxDb3dSolid::cast(byClass.get()), byNew.get(), &onStack})
  {
    ASSERT_NE(solid, nullptr);
    ASSERT_EQ(solid->createBox(2, 3, 4), 0);
    double area = 0;
    EXPECT_EQ(solid->getArea(area), 0);
    // 2 * (2 * 3 + 2 * 4 + 3 * 4) = 52.
    EXPECT_NEAR(area, 52, 1e-9);
  }
}

TEST_F(Making, SolidTakesClosedSolidsOnly)
{
  VxDb3dSolid solid;
  ASSERT_EQ(solid.createBox(2, 3, 4), 0);
  VxArray<FACE*> faces;
  const kelclient::BodyPtr source = kelclient::box(1, 1, 1);
  VxModeler::Query::getAllFaces(source.get(), faces, false);
  BODY* shell = nullptr;
  // Five of the six faces leave the box open on one side, which makes it a shell and no solid.
  ASSERT_EQ(VxModeler::VxApp::createBodyFromFaces(shell, faces.asArrayPtr(), 5), 0);
  // A refused body still belongs to the caller, so it is freed here.
  const kelclient::BodyPtr owner(shell);
  // Taken after createBox, to show that a refusal comes before the solid is marked as changed.
  const UInt32 changes = solid.numChanges();
  EXPECT_EQ(solid.setKELBody(shell), Velt::InvalidInput);
  EXPECT_EQ(solid.setKELBody(nullptr), Velt::InvalidInput);
  EXPECT_EQ(solid.numChanges(), changes);
  EXPECT_NEAR(shapeOf(solid).volume, 24, 1e-9);
}

// Switching off a recording that does not exist succeeds, but showing a missing history is an
// error. Neither keeps the solid from getting a body.
TEST_F(Making, NoHistoryIsAnswered)
{
  VxDb3dSolid solid;
  EXPECT_EQ(solid.setRecordHistory(false), 0);
  EXPECT_EQ(solid.setShowHistory(true), Velt::NoObject);
  EXPECT_FALSE(solid.recordHistory() || solid.showHistory());
  EXPECT_EQ(solid.createBox(1, 1, 1), 0);
}
