// Regions as entities of the drawing.
#include "entities/dbRegion.h"

#include "dbDatabase.h"
#include "dbPolyline.h"
#include "kernelTest.h"

namespace {

using RegionPtr = std::unique_ptr<VxDbRegion>;

// The direction of up chooses the plane: the default lies flat in XY, while kZAxis makes the
// rectangle stand upright in XZ.
RegionPtr rectangle(const VxGePoint3d& corner, double width, double height, const VxGeVector3d& up = VxGeVector3d::kYAxis)
{
  const VxGeVector3d x = VxGeVector3d::kXAxis * width, y = up * height;
  VxDb3dPolyline outline(VxDb::kSimplePoly, pointsOf({corner, corner + x, corner + x + y, corner + y}), true);
  VxArray<VxDbEntity*> curves;
  // The outline lives on the stack and is only lent for the call; the caller owns the region that
  // is returned.
  curves.append(&outline);
  VxArray<VxDbRegion*> regions;
  EXPECT_EQ(VxDbRegion::createFromCurves(curves, regions), 0);
  return RegionPtr(regions.isEmpty() ? nullptr : regions[0]);
}

double areaOf(const RegionPtr& region)
{
  // Starts at an impossible area, so that a call that sets nothing is not taken for an area of 0.
  double area = -1;
  EXPECT_EQ(region->getArea(area), 0);
  return area;
}

class Regions : public KernelTest {};

}   // namespace

TEST_F(Regions, Combined)
{
  const struct
  {
    VxDb::BoolOperType operation;
    // Two squares of side 10, the second moved along X by shift. At 5 they unite to 15 by 10, so
    // area 150 and perimeter 50, and share 5 by 10, so 50 and 30. At 20 they do not touch and
    // nothing is left.
    double shift, area, perimeter;
  } cases[] = {
    {VxDb::kBoolUnite, 5, 150, 50},
    {VxDb::kBoolIntersect, 5, 50, 30},
    {VxDb::kBoolSubtract, 5, 50, 30},
    {VxDb::kBoolIntersect, 20, 0, 0},
  };
  for (const auto& one : cases)
  {
    const RegionPtr own = rectangle({0, 0, 0}, 10, 10), other = rectangle({one.shift, 0, 0}, 10, 10);
    EXPECT_EQ(own->booleanOper(one.operation, other.get()), 0);
    double perimeter = -1;
    EXPECT_EQ(own->getPerimeter(perimeter), 0);
    EXPECT_NEAR(areaOf(own), one.area, 1e-6);
    EXPECT_NEAR(perimeter, one.perimeter, 1e-6);
    // A successful operation uses up the other region, even when the result is empty.
    EXPECT_TRUE(other->isNull());
    EXPECT_EQ(own->isNull(), one.area == 0);
  }
}

TEST_F(Regions, AFailedCombinationChangesNothing)
{
  // The two share an edge on the X axis but lie in different planes, so no single region can hold
  // both.
  const RegionPtr own = rectangle({0, 0, 0}, 10, 10), upright = rectangle({0, 0, 0}, 10, 5, VxGeVector3d::kZAxis);
  EXPECT_NE(own->booleanOper(VxDb::kBoolUnite, upright.get()), 0);
  EXPECT_NEAR(areaOf(own), 100, 1e-6);
  EXPECT_NEAR(areaOf(upright), 50, 1e-6);
  // A region cannot be its own operand, and a missing operand gets the same status.
  EXPECT_EQ(own->booleanOper(VxDb::kBoolSubtract, own.get()), 3);
  EXPECT_EQ(own->booleanOper(VxDb::kBoolSubtract, nullptr), 3);
  EXPECT_NEAR(areaOf(own), 100, 1e-6);
}

TEST_F(Regions, Plane)
{
  // A region without a body still answers: its normal is Z and its perimeter 0.
  const VxDbRegion empty;
  const RegionPtr upright = rectangle({0, 7, 0}, 10, 5, VxGeVector3d::kZAxis);
  VxGePlane plane;
  VxGeVector3d normal;
  double perimeter = -1;
  EXPECT_EQ(empty.getNormal(normal), 0);
  EXPECT_EQ(normal, VxGeVector3d::kZAxis);
  EXPECT_EQ(empty.getPerimeter(perimeter), 0);
  EXPECT_EQ(perimeter, 0);
  EXPECT_EQ(upright->getPlane(plane), 0);
  // Either direction along Y is accepted, since the test does not fix which side of the region is
  // the front.
  EXPECT_TRUE(plane.normal().isParallelTo(VxGeVector3d::kYAxis));
  EXPECT_NEAR(plane.pointOnPlane().y, 7, 1e-9);
}
