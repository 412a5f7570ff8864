// Tests how many past results the kernel remembers: the latest ones, limited by their size in memory.
#include "boolean/resultCache.h"
#include "kelBase.h"

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Precision.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array2OfPnt.hxx>

#include <gtest/gtest.h>

using namespace kel;

namespace {

// Returns a face on a spline surface with this number of control points in each direction.
TopoDS_Shape netOf(int points)
{
  TColgp_Array2OfPnt poles(1, points, 1, points);
  TColStd_Array1OfReal knots(1, points);
  TColStd_Array1OfInteger multiplicities(1, points);
  multiplicities.Init(1);
  multiplicities(1) = multiplicities(points) = 2;
  for (int i = 1; i <= points; ++i)
  {
    knots(i) = i;
    for (int j = 1; j <= points; ++j)
      poles(i, j) = gp_Pnt(i, j, 0);
  }
  const Handle(Geom_BSplineSurface) net =
    new Geom_BSplineSurface(poles, knots, knots, multiplicities, multiplicities, 1, 1);
  return BRepBuilderAPI_MakeFace(net, Precision::Confusion()).Face();
}

// Remembers `count` results and returns how many of the latest ones can still be recalled.
int countRemembered(int count, const std::function<TopoDS_Shape()>& make)
{
  const auto key = [](int i) { return CacheKey{kBox, {}, {double(i)}}; };
  clearResultCache();
  for (int i = 0; i < count; ++i)
  {
    Outcome answer;
    answer.shape = make();
    addToCache(key(i), answer);
  }
  int left = 0;
  while (left < count && findInCache(key(count - 1 - left)))
    ++left;
  return left;
}

}   // namespace

TEST(Remembered, TheLatestResultsUpToASize)
{
  const auto box = [] { return BRepPrimAPI_MakeBox(1, 2, 3).Shape(); };
  EXPECT_EQ(countRemembered(1000, box), 1000);
  const int left = countRemembered(100, [] { return netOf(200); });   // slightly more than a megabyte each
  EXPECT_GT(left, 20);
  EXPECT_LT(left, 50);
  const TopoDS_Shape same = netOf(200);
  EXPECT_EQ(countRemembered(100, [&] { return same; }), 100) << "one shape weighs once";

  EXPECT_EQ(VxModeler::modelerTerm(), Velt::Ok);
  EXPECT_FALSE(findInCache({kBox, {}, {99.}}));
}
