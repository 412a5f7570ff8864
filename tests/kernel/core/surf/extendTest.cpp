// Tests for extending sheets beyond their edges.
#include "profiles.h"

#include "surf/extend.h"
#include "surf/extrude.h"
#include "surf/loft.h"
#include "surf/revolve.h"

#include <BRepAdaptor_Curve.hxx>
#include <TopExp_Explorer.hxx>

using namespace kel;
using namespace kel::test;

namespace {

// Returns the edges that lie within a box, each with its face.
std::vector<Neighbour> bordersIn(const TopoDS_Shape& sheet, const gp_Pnt& low, const gp_Pnt& high)
{
  std::vector<Neighbour> borders;
  const Bnd_Box box(low, high);
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
    {
      const Bnd_Box own = boxOf(edge.Current());
      if (!box.IsOut(own.CornerMin()) && !box.IsOut(own.CornerMax()))
        borders.push_back({TopoDS::Edge(edge.Current()), TopoDS::Face(face)});
    }
  return borders;
}

}   // namespace

TEST(Extend, FlatFacesKeepTheirCorners)
{
  const TopoDS_Shape trapezium = region({polygon({{0, 0, 0}, {6, 0, 0}, {4, 2, 0}, {2, 2, 0}})});
  const std::vector<Neighbour> below = bordersIn(trapezium, {-1, -1, -1}, {7, 0.1, 1});
  ASSERT_EQ(below.size(), 1u);
  check({
    {"grown", extend(trapezium, below, 1), BodyKind::sheet, 15, 1},
    {"extension alone", extensionStrips(below, 1), BodyKind::sheet, 6, 1},
  });
  EXPECT_EQ(extend(trapezium, below, 0).status, Velt::InvalidInput);
  EXPECT_EQ(extend(trapezium, {}, 1).status, Velt::InvalidInput);
  EXPECT_EQ(extend(trapezium, below, std::nan("")).status, Velt::InvalidInput);
}

TEST(Extend, OtherFacesAndSheetsOfSeveral)
{
  const TopoDS_Shape pipe = extrude(circle(2), {0, 0, 5}, 0, false).shape;
  const TopoDS_Shape angle = extrude(polygon({{0, 0, 0}, {4, 0, 0}, {4, 4, 0}}, false), {0, 0, 3}, 0, false).shape;
  check({
    {"pipe",
     guarded("extend",
             [&] {
               return extend(pipe, bordersIn(pipe, {-3, -3, 4.9}, {3, 3, 5.1}), 2);
             }),
     BodyKind::sheet, 28 * pi, 1},
    {"one end of an angle", extend(angle, bordersIn(angle, {3, 3.9, -1}, {5, 4.1, 4}), 2), BodyKind::sheet, 30, 3},
  });
}

// Extends a face that is inclined to one side at one end of its edge, and to the other side at the other end. It must
// be extended by the full distance in the middle, too.
TEST(Extend, ATwistedFaceGoesAsFarInItsMiddle)
{
  const auto line = [](double y, double lean) { return polygon({{0, y, 0}, {20, y, lean}}, false); };
  const TopoDS_Shape sheet = loft({{line(0, 15), {}}, {line(30, -15), {}}}, {}).shape;
  const Outcome strip = extensionStrips(bordersIn(sheet, {19, -1, -16}, {21, 31, 16}), 5);
  ASSERT_EQ(strip.status, Velt::Ok) << strip.why;
  double farthest = 0;
  for (const TopoDS_Shape& edge : entitiesOf(strip.shape, TopAbs_EDGE))
  {
    const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
    farthest = std::max(farthest, curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2).X() - 20);
  }
  EXPECT_NEAR(farthest, 5, 0.01);
}

TEST(Extend, StripsMeetAtCorners)
{
  // The sides of a hopper that gets wider towards the top, extended upwards all around.
  const double lean = 0.4, slant = 3 / std::cos(lean), width = 4 + 6 * std::tan(lean);
  const TopoDS_Shape hopper = extrude(rectangle(4, 4), {0, 0, 3}, -lean, false).shape;
  const std::vector<Neighbour> rim = bordersIn(hopper, {-9, -9, 2.9}, {9, 9, 3.1});
  ASSERT_EQ(rim.size(), 4u);
  const double wider = width + 2 * std::sin(lean), strip = (width + wider) / 2;
  check({
    {"in place", extend(hopper, rim, 1), BodyKind::sheet, 4 * (strip + slant * (4 + width) / 2), 8},
    {"apart", extensionStrips(rim, 1), BodyKind::sheet, 4 * strip, 4},
  });
  const TopoDS_Shape higher = extend(hopper, rim, 1).shape;
  EXPECT_EQ(entitiesOf(higher, TopAbs_EDGE).size(), 4u + 4 + 4 + 4 + 4) << "no gaps between the strips";
}

TEST(Extend, ConesEndAtTheirTip)
{
  // Conical sheets from radius 2 to 1, inclined by 45 degrees. One is a spline surface, the other a cone.
  const double slant = std::sqrt(2);
  const gp_Ax1 up(gp_Pnt(), gp::DZ());
  for (const TopoDS_Shape& hood : {extrude(circle(2), {0, 0, 1}, pi / 4, false).shape,
                                   revolve(polygon({{2, 0, 0}, {1, 0, 1}}, false), up, 2 * pi, false).shape})
  {
    const std::vector<Neighbour> rim = bordersIn(hood, {-2, -2, 0.9}, {2, 2, 1.1});
    ASSERT_EQ(rim.size(), 1u);
    const auto grown = [&](double distance) { return guarded("extend", [&] { return extend(hood, rim, distance); }); };
    const auto strip = [&](double distance) {
      return guarded("strip", [&] { return extensionStrips(rim, distance); });
    };
    EXPECT_NEAR(areaOf(strip(slant / 2).shape), 0.75 * pi * slant, 1e-6);
    EXPECT_NEAR(areaOf(grown(slant / 2).shape), 3.75 * pi * slant, 1e-6);
    EXPECT_NE(strip(2 * slant).status, Velt::Ok);
    EXPECT_NE(grown(2 * slant).status, Velt::Ok);
  }
}
