// Tests with a single bump in a long spline, which is missed by any code that samples a curve at a fixed number of
// points.
#include "surf/profiles.h"

#include "kelMeasure.h"
#include "measure/extents.h"
#include "surf/profileOffset.h"
#include "surf/revolve.h"

#include "gePlane.h"
#include "spans.h"

#include <GeomAdaptor_Curve.hxx>

using namespace kel;
using namespace kel::test;

namespace {

// Returns a spline along x from 0 to 100 with one control point away from the others. The curve covers two thirds of
// the distance to it.
TopoDS_Shape withBump(int degree, double height, double pole)
{
  std::vector<gp_Pnt> points;
  for (int i = 0; i <= 100; ++i)
    points.emplace_back(i, i == 47 ? pole : height, 0);
  const Handle(Geom_BSplineCurve) curve = spline(degree, points);
  return wireOf({edgeAlong(curve, curve->FirstParameter(), curve->LastParameter())}).shape;
}

}   // namespace

TEST(Spans, NoBumpIsOverlooked)
{
  EXPECT_NEAR(extentsOf(withBump(3, 0, 3)).high.Y(), 2, 1e-9);
  EXPECT_GT(extentsOf(withBump(5, 0, 3)).high.Y(), 1.5) << "the engine itself sees no spans here";
  const Handle(Geom_BSplineCurve) arch = spline(2, {{0, 0, 0}, {5, 8, 0}, {10, 0, 0}});
  EXPECT_NEAR(extentsOf(edgeAlong(arch, 0, 1)).high.Y(), 4, 1e-9) << "it turns just where it is looked at";

  const gp_Ax1 x(gp_Pnt(), gp_Dir(1, 0, 0));
  EXPECT_FALSE(crossesAxis(withBump(3, 2, -0.9), x));
  EXPECT_TRUE(crossesAxis(withBump(3, 2, -1.1), x));

  const gp_Pln plane;
  EXPECT_EQ(offsetEdgeByEdge(TopoDS::Wire(withBump(3, 0, 0.1)), plane, 1).status, Velt::Ok);
  EXPECT_NE(offsetEdgeByEdge(TopoDS::Wire(withBump(3, 0, 3)), plane, 1).status, Velt::Ok) << "too narrow a bend";

  const BodyPtr bumpy = bodyFrom(withBump(3, 0, 3)), flat = bodyFrom(withBump(3, 0, 0));
  const VxGePlane ground({0, 0, 0}, {0, 1, 0});
  VxArray<EDGE*> edges;
  VxModeler::Geom::getBodyEdgesOnPlane(bumpy.get(), &ground, edges);
  EXPECT_EQ(edges.length(), 0);
  VxModeler::Geom::getBodyEdgesOnPlane(flat.get(), &ground, edges);
  EXPECT_EQ(edges.length(), 1);
}

// Where the engine loses an edge, the tolerance of the edge grows to thousands, and so does the parameter range of the
// face. The number of spans must stay small.
TEST(Spans, StayFewInHugeParameterRanges)
{
  const Handle(Geom_BSplineCurve) round = spline(2, {{0, 0, 0}, {5, 8, 0}, {10, 0, 0}, {5, -8, 0}, {0, 0, 0}});
  round->SetPeriodic();
  EXPECT_LT(spansOf(GeomAdaptor_Curve(round, 0, 1e7)).size(), 20U);
}
