// Tests of NURBS surfaces made from round and drilled bodies.
#include "nurbShapes.h"

#include <cmath>
#include <functional>

namespace {

using NurbsOfBodies = DrawnSolids;

SurfacePtr skinOf(const VxDb3dSolid& solid)
{
  VxDbSurface* made = nullptr;
  EXPECT_EQ(VxDbSurface::createFrom(&solid, made), 0);
  return SurfacePtr(made);
}

// Returns a tube with a square hole on this side. The seam of the tube is at +x.
SurfacePtr drilledTube(const VxGeVector3d& side)
{
  SurfacePtr surface = tube();
  VxDb3dSolid drill;
  VxDbSurface* made = nullptr;
  EXPECT_EQ(drill.createBox(2, 2, 2), 0);
  EXPECT_EQ(drill.transformBy(VxGeMatrix3d::translation(side * 2 + VxGeVector3d(0, 0, 2.5))), 0);
  EXPECT_EQ(surface->subtractSolid(&drill, made), 0);
  return surface;
}

}   // namespace

// Poles, seams, and holes across seams must survive edits.
TEST_F(NurbsOfBodies, RoundOnesAreEditedToo)
{
  VxDb3dSolid sphere, ring;
  ASSERT_EQ(sphere.createSphere(2), 0);
  ASSERT_EQ(ring.createTorus(5, 1), 0);
  const double drilled = 20 * pi - 2 * 4 * std::asin(0.5);
  const struct
  {
    const char* name;
    SurfacePtr surface;
    double area;
  } cases[] = {{"sphere", skinOf(sphere), 16 * pi},
               {"torus", skinOf(ring), 20 * pi * pi},
               {"hole beside the seam", drilledTube(-VxGeVector3d::kXAxis), drilled},
               {"hole across the seam", drilledTube(VxGeVector3d::kXAxis), drilled}};
  for (const auto& one : cases)
  {
    const NurbSurfacePtr surface = nurbsOf(one.surface);
    const auto lift = [&](int u, int v) {
      return surface->setControlPointAt(u, v, controlPointAt(*surface, u, v) + VxGeVector3d(0, 0, 0.01));
    };
    EXPECT_NEAR(areaOf(*surface), one.area, 1e-3) << one.name;
    EXPECT_EQ(lift(1, 1), 0) << one.name;
    EXPECT_EQ(surface->rebuild(3, 3, 12, 12, false), 0) << one.name;
    EXPECT_NEAR(areaOf(*surface), one.area, 0.02 * one.area) << one.name;
    EXPECT_EQ(lift(4, 4), 0) << one.name;
  }
}

// Moving a control point of a pole or seam opens it. The result must be a valid surface that undo and redo can restore.
TEST_F(NurbsOfBodies, OpenedPolesComeBackFromTheUndoLog)
{
  VxDb3dSolid sphere;
  ASSERT_EQ(sphere.createSphere(2), 0);
  VxDbDatabase drawing;
  const VxDbObjectId id = post(drawing, nurbsOf(skinOf(sphere)).release());
  const auto area = [&] { return areaOf(*VxDbObjectPointer<VxDbNurbSurface>(id).object()); };
  double opened = 0;
  {
    const VxDbObjectPointer<VxDbNurbSurface> surface(id, VxDb::kForWrite);
    ASSERT_EQ(surface->setControlPointAt(0, 0, controlPointAt(*surface.object(), 0, 0) + VxGeVector3d(0.5, 0, 0)), 0);
    opened = areaOf(*surface.object());
  }
  EXPECT_GT(std::abs(opened - 16 * pi), 1e-3);
  EXPECT_EQ(vxdbUndo(&drawing), 0);
  EXPECT_NEAR(area(), 16 * pi, 1e-3);
  EXPECT_EQ(vxdbRedo(&drawing), 0);
  EXPECT_NEAR(area(), opened, 1e-6);
}

TEST_F(NurbsOfBodies, FlatOnesTakeKnotsAnywhere)
{
  VxDb3dSolid cube;
  ASSERT_EQ(cube.createBox(4, 4, 4), 0);
  VxArray<VxDbNurbSurface*> sides;
  ASSERT_EQ(skinOf(cube)->convertToNurbSurface(sides), 0);
  ASSERT_EQ(sides.length(), 6);
  for (VxDbNurbSurface* const side : sides)
  {
    const NurbSurfacePtr owned(side);
    VxGeKnotVector knots;
    ASSERT_EQ(side->getUKnots(knots), 0);
    EXPECT_EQ(side->InsertKnotAtU(0.9 * knots.startParam() + 0.1 * knots.endParam()), 0);
    EXPECT_NEAR(areaOf(*side), 16, 1e-9);
  }
}

TEST_F(NurbsOfBodies, KeepTheirTrimThroughEveryEdit)
{
  using Edit =
    std::function<Velt::ErrorStatus(VxDbNurbSurface&, double u, double v)>;   // u and v belong to the point (1.8, 0.3)
  VxArray<VxGePoint3d> row;
  for (int i = 0; i < 5; ++i)
    row.append(VxGePoint3d(1.8, i, 0));
  const Edit edits[] = {
    [](VxDbNurbSurface& one, double, double) {
      return one.setControlPointAt(0, 0, {0, 0, 0.01});
    },
    [](VxDbNurbSurface& one, double, double) { return one.setWeight(0, 0, 1.1); },
    [](VxDbNurbSurface& one, double u, double) { return one.InsertKnotAtU(u); },
    [&](VxDbNurbSurface& one, double u, double) { return one.InsertControlPointsAtU(u, row, VxArray<double>()); },
    [](VxDbNurbSurface& one, double, double) { return one.RemoveControlPointsAtV(2); },
    [](VxDbNurbSurface& one, double, double) { return one.rebuild(2, 2, 6, 6, false); },
    [](VxDbNurbSurface& one, double u, double v) {
      return one.modifyPositionAndTangent(u, v, {1.8, 0.3, 0.01}, nullptr, nullptr);
    },
  };
  VxDb3dSolid drill;
  ASSERT_EQ(drill.createFrustum(5, 1, 1, 1), 0);
  ASSERT_EQ(drill.transformBy(VxGeMatrix3d::translation({2, 2, 0})), 0);
  const NurbSurfacePtr plate = flatNurbs();
  BODY *blank = plate->KELBodyCopy(), *tool = drill.KELBodyCopy();
  ASSERT_EQ(VxModeler::VxApp::booleanBodies(VxDb::kBoolSubtract, tool, blank), 0);
  for (const Edit& edit : edits)
  {
    VxDbNurbSurface surface;
    ASSERT_EQ(surface.setKELBody(VxModeler::Topo::VxKelBody(blank).copy()), 0);
    EXPECT_NEAR(areaOf(surface), 16 - pi, 1e-6);
    double u = 0, v = 0;
    ASSERT_EQ(surface.getParameterOfPoint({1.8, 0.3, 0}, u, v), 0);
    EXPECT_EQ(edit(surface, u, v), 0) << &edit - edits;
    EXPECT_NEAR(areaOf(surface), 16 - pi, 1.3) << &edit - edits;
    const VxModeler::Topo::VxKelBody body(surface.getLockedKELBody());
    EXPECT_EQ(body.getLoops().size(), 2u) << &edit - edits;
    surface.unlockKELBody();
  }
  VxModeler::Base::deleteEntity(blank);
}
