/*
 * Computes centroids with calculators that a factory makes for an object and a kind of centre. A
 * calculator reads its object anew at each calculation, so the object must outlive it.
 */
#include "../helix/helixes.h"
#include "dbCentroid.h"

namespace {

class SplineCentroid : public KernelTest
{
protected:
  using Factory = VxDbCentroidCalculatorFactory;
  static std::unique_ptr<IVxDbImpCentroidCalculator> calculator(int kind, VxDbObject& object)
  {
    return std::unique_ptr<IVxDbImpCentroidCalculator>(Factory::create(kind, &object));
  }
};

TEST_F(SplineCentroid, ofTheEnclosedArea)
{
  VxGePoint3dArray corners;
  for (const VxGePoint3d& corner :
       {VxGePoint3d(0, 0, 0), VxGePoint3d(6, 0, 0), VxGePoint3d(0, 3, 0), VxGePoint3d(0, 0, 0)})
    corners.append(corner);
  const double knots[] = {0, 0, 1, 2, 3, 3};
  VxDbSpline triangle(1, false, true, false, corners, VxGeKnotVector(6, knots), VxArray<double>());
  const auto centroid = calculator(Factory::kAreaCentroid, triangle);
  ASSERT_TRUE(centroid && centroid->calculate());
  // The centroid of a triangle is the mean of its corners: (0 + 6 + 0) / 3 = 2 and (0 + 0 + 3) / 3
  // = 1. Moving the second corner to x = 9 gives 3.
  expectNear(centroid->getPoint(), {2, 1, 0}, 1e-7);

  ASSERT_EQ(triangle.setControlPointAt(1, {9, 0, 0}), 0);
  ASSERT_TRUE(centroid->calculate());
  expectNear(centroid->getPoint(), {3, 1, 0}, 1e-7);
}

TEST_F(SplineCentroid, onlyWhereThereIsOne)
{
  const HelixPtr helix(HelixParameters().make());
  const auto open = calculator(Factory::kAreaCentroid, *helix);
  ASSERT_TRUE(open);
  // An open helix gets a calculator that fails when it calculates, whereas a line gets none for
  // the area.
  EXPECT_FALSE(open->calculate());
  VxDbLine line({0, 0, 0}, {2, 0, 0});
  EXPECT_FALSE(calculator(Factory::kAreaCentroid, line));
  const auto middle = calculator(Factory::kMiddleOfExtents, line);
  ASSERT_TRUE(middle && middle->calculate());
  expectNear(middle->getPoint(), {1, 0, 0});
}

}   // namespace
