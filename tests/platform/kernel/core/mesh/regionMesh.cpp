// Regions between polygons as triangles: every side of a polygon has one, also where polygons touch, and none lies outside.
#include "mesh/regionMesh.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <string>
#include <vector>

using namespace kel;

namespace {

// Stands for the regular polygon with its corners on this circle, not for the circle.
struct Disk
{
  double x, y, radius;
  int corners;   // the first is to the right
};

// Turns disks into what RegionMesh takes, one list of nodes and polygons of indices into it,
// together with the area to expect. The width stretches x only, so that narrow and wide regions
// come from the same table.
struct Region
{
  std::vector<gp_XY> nodes;
  std::vector<std::vector<int>> polygons;
  double area = 0;

  Region(const std::vector<Disk>& all, double width)
  {
    for (const Disk& one : all)
    {
      // Has to be read before emplace_back, after which the list is never empty. The outline runs
      // counterclockwise and holes clockwise, so the region lies to the left of every side.
      const int side = polygons.empty() ? 1 : -1;   // the others are holes
      std::vector<int>& polygon = polygons.emplace_back();
      for (int i = 0; i < one.corners; i++)
      {
        const double turn = side * 2 * M_PI * i / one.corners;
        polygon.push_back(int(nodes.size()));
        nodes.emplace_back(width * (one.x + one.radius * std::cos(turn)), one.y + one.radius * std::sin(turn));
      }
      // A regular polygon of n corners has the area n r² sin(2π/n) / 2, here times the stretch;
      // holes count negative. The triangle of radius 1 gives 3 · 0.866 / 2 = 1.299.
      area += side * width * one.corners * one.radius * one.radius * std::sin(2 * M_PI / one.corners) / 2;
    }
  }
};

}   // namespace

TEST(RegionMesh, coversWhatIsBetweenPolygons)
{
  const struct
  {
    const char* name;
    std::vector<Disk> polygons;
  } cases[] = {
    {"triangle", {{0, 0, 1, 3}}},
    {"hole in the middle", {{0, 0, 9, 40}, {0, 0, 5, 6}}},
    {"hole that touches the outline", {{0, 0, 9, 80}, {4, 0, 5, 7}}},
    {"hole that fills all but a wedge", {{0, 0, 9, 80}, {1, 0, 8, 40}}},
    {"holes in a row from side to side", {{0, 0, 9, 80}, {6, 0, 3, 12}, {0, 0, 3, 12}, {-6, 0, 3, 12}}},
    {"many holes",
     {{0, 0, 9, 90}, {5, 0, 1, 9}, {-5, 0, 1, 9}, {0, 5, 1, 9}, {0, -5, 1, 9}, {2, 2, 1, 9}, {0, 0, 1, 9}}},
  };
  for (const auto& one : cases)
    for (const double width : {1.0, 0.01, 30.0})
    {
      SCOPED_TRACE(std::string(one.name) + ", width " + std::to_string(width));
      const Region region(one.polygons, width);
      RegionMesh mesh(region.nodes, region.polygons);
      // For the triangle this point lies outside, for the other cases within the region. The
      // result is not looked at: the checks below have to hold either way.
      mesh.insert({0.1 * width, 8.5}, 0.01 * std::min(width, 1.0));
      double area = 0;
      std::map<std::pair<int, int>, int> sides;
      for (size_t i = 0; i < mesh.size(); i++)
      {
        const std::array<int, 3> corners = mesh.triangle(i);
        const auto at = [&](size_t k) { return mesh.nodes()[size_t(corners[k % 3])]; };
        // Taken without sign, so a triangle that is folded over adds to the sum instead of
        // cancelling an overlap.
        area += std::abs((at(1) - at(0)).Crossed(at(2) - at(0))) / 2;
        for (size_t k = 0; k < 3; k++)
          sides[{corners[k], corners[(k + 1) % 3]}]++;
      }
      EXPECT_NEAR(area / region.area, 1, 1e-9);
      // Each side of a polygon must occur exactly once in its own direction. The decrement then
      // takes it out, which leaves only inner sides for the next loop.
      for (const std::vector<int>& polygon : region.polygons)
        for (size_t i = 0; i < polygon.size(); i++)
          EXPECT_EQ((sides[{polygon[i], polygon[(i + 1) % polygon.size()]}]--), 1);
      // An inner side separates two triangles that run along it in opposite directions, so (3, 7)
      // needs (7, 3) equally often. Polygon sides are down to 0 and need no partner.
      for (const auto& [side, count] : sides)
      {
        const auto other = sides.find({side.second, side.first});
        EXPECT_EQ(count, other == sides.end() ? 0 : other->second);
      }
    }
}

// Short edges are points at the scale of a face. Between them lie triangles without area: nothing falls into those, and they
// reach to neighbours only, for a long one would be a fold on a bent surface.
TEST(RegionMesh, cornersInOnePlaceHarmNobody)
{
  const std::vector<gp_XY> nodes = {{0, 0},          {20, 0},         {20, 20},        {0, 20},  {10, 10},
                                    {10, 10 + 1e-8}, {10, 10 + 2e-8}, {10, 10 + 3e-8}, {12, 11}, {12, 9}};
  RegionMesh mesh(nodes, {{0, 1, 2, 3}, {4, 5, 6, 7, 8, 9}});
  // A grid of 19 by 19 without the nine places around the hole; the offsets 0.1 and 0.2 keep
  // points off the round coordinates of the corners.
  for (int x = 1; x < 20; x++)
    for (int y = 1; y < 20; y++)
      if (x < 10 || x > 12 || y < 9 || y > 11)
      {
        EXPECT_GE(mesh.insert({x + 0.1, y + 0.2}, 0.01), 0) << x << ' ' << y;
      }
  for (size_t half = 0; half < 3000; half += 7)
    if (mesh.opposite(int(half)) >= 0)
      mesh.halve(int(half), 0.01);
  double area = 0;
  for (size_t i = 0; i < mesh.size(); i++)
  {
    const std::array<int, 3> corners = mesh.triangle(i);
    const auto side = [&](size_t k) { return mesh.nodes()[size_t(corners[k])] - mesh.nodes()[size_t(corners[0])]; };
    const double own = side(1).Crossed(side(2)) / 2;
    area += std::abs(own);
    // The area has its sign here, so triangles that are turned over are caught as well. Grid
    // points are 1 apart and 1.41 across, so 1.5 lets such a triangle reach a neighbour but no
    // further.
    if (own < 1e-9)
    {
      EXPECT_LT(std::max(side(1).Modulus(), side(2).Modulus()), 1.5);
    }
  }
  // The square has 20 · 20. The hole is practically a triangle, as four of its corners nearly
  // coincide: 2 wide and 2 high, so its area is 2.
  EXPECT_NEAR(area, 400 - 2, 1e-6);
}
