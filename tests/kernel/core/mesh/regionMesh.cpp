// Tests for triangulating the region between polygons: every side of a polygon must be the side of a triangle, even if polygons
// touch, and no triangle may lie outside.
#include "mesh/regionMesh.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <numeric>
#include <random>
#include <set>
#include <string>
#include <vector>

using namespace kel;

namespace {

struct Disk
{
  double x, y, radius;
  int corners;   // the first lies to the right of the centre
};

struct Region
{
  std::vector<gp_XY> nodes;
  std::vector<std::vector<int>> polygons;
  double area = 0;

  Region(const std::vector<Disk>& all, double width)
  {
    for (const Disk& one : all)
    {
      const int side = polygons.empty() ? 1 : -1;   // the first polygon is the outline, the others are holes
      std::vector<int>& polygon = polygons.emplace_back();
      for (int i = 0; i < one.corners; ++i)
      {
        const double turn = side * 2 * M_PI * i / one.corners;
        polygon.push_back(int(nodes.size()));
        nodes.emplace_back(width * (one.x + one.radius * std::cos(turn)), one.y + one.radius * std::sin(turn));
      }
      area += side * width * one.corners * one.radius * one.radius * std::sin(2 * M_PI / one.corners) / 2;
    }
  }
};

// A connected set of grid squares and its borders, with a node at every corner. The borders touch each other, and many nodes lie on
// one line except for rounding errors.
struct Squares
{
  using Spot = std::pair<int, int>;
  std::vector<gp_XY> nodes;
  std::vector<std::vector<int>> polygons;
  std::set<Spot> all = {{0, 0}};

  explicit Squares(unsigned seed)
  {
    std::mt19937 random(seed);
    const Spot ways[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}}, corners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    const auto sum = [](const Spot& a, const Spot& b) { return Spot(a.first + b.first, a.second + b.second); };
    for (unsigned left = 5 + random() % 200; left > 0; --left)
      if (const Spot next = sum(*std::next(all.begin(), long(random() % all.size())), ways[random() % 4]);
          std::max(std::abs(next.first), std::abs(next.second)) < 5)
        all.insert(next);
    std::set<std::pair<Spot, int>> sides;   // start and direction
    for (const Spot& square : all)
      for (int way = 0; way < 4; ++way)
        if (!all.count(sum(square, ways[(way + 3) % 4])))
          sides.insert({sum(square, corners[way]), way});
    // Where two squares touch only at a corner, each border either stays at its square or crosses to the other one.
    const int turn = random() % 2 ? 1 : 3;
    const double angle = random() % 2 ? 0 : double(random() % 63) / 10;
    const auto noise = [&] { return 1e-13 * (double(random() % 21) - 10); };
    for (auto left = sides; !left.empty();)
    {
      std::vector<int>& polygon = polygons.emplace_back();
      for (auto side = *left.begin(); left.erase(side);)
      {
        const auto [x, y] = side.first;
        polygon.push_back(int(nodes.size()));
        nodes.emplace_back(x * std::cos(angle) - y * std::sin(angle) + noise(),
                           x * std::sin(angle) + y * std::cos(angle) + noise());
        const Spot end = sum(side.first, ways[side.second]);
        for (const int by : {turn, 0, 4 - turn})
          if (sides.count({end, (side.second + by) % 4}))
          {
            side = {end, (side.second + by) % 4};
            break;
          }
      }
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
      mesh.insert({0.1 * width, 8.5}, 0.01 * std::min(width, 1.0));
      double area = 0;
      std::map<std::pair<int, int>, int> sides;
      for (size_t i = 0; i < mesh.triangleCount(); ++i)
      {
        const std::array<int, 3> corners = mesh.triangle(i);
        const auto at = [&](size_t k) { return mesh.nodes()[size_t(corners[k % 3])]; };
        area += std::abs((at(1) - at(0)).Crossed(at(2) - at(0))) / 2;
        for (size_t k = 0; k < 3; ++k)
          sides[{corners[k], corners[(k + 1) % 3]}]++;
      }
      EXPECT_NEAR(area / region.area, 1, 1e-9);
      for (const std::vector<int>& polygon : region.polygons)
        for (size_t i = 0; i < polygon.size(); ++i)
          EXPECT_EQ((sides[{polygon[i], polygon[(i + 1) % polygon.size()]}]--), 1);
      for (const auto& [side, count] : sides)
      {
        const auto other = sides.find({side.second, side.first});
        EXPECT_EQ(count, other == sides.end() ? 0 : other->second);
      }
    }
}

// A curve that is followed forwards and backwards with different steps, so that the polygon crosses itself many times.
TEST(RegionMesh, sidesOfOneCurveHaveHardlyAnythingBetweenThem)
{
  constexpr int kThere = 17, kBack = 23;
  std::vector<gp_XY> nodes;
  for (int i = 0; i < kThere; ++i)
    nodes.emplace_back(std::cos(M_PI * i / kThere), std::sin(M_PI * i / kThere));
  for (int i = 0; i < kBack; ++i)
    nodes.emplace_back(-std::cos(M_PI * i / kBack), std::sin(M_PI * i / kBack));
  std::vector<int> polygon(nodes.size());
  std::iota(polygon.begin(), polygon.end(), 0);
  const RegionMesh mesh(nodes, {polygon});
  double area = 0;
  for (size_t i = 0; i < mesh.triangleCount(); ++i)
  {
    const auto [a, b, c] = mesh.triangle(i);
    area += std::abs((nodes[size_t(b)] - nodes[size_t(a)]).Crossed(nodes[size_t(c)] - nodes[size_t(a)])) / 2;
  }
  const double chords = (1 - std::cos(M_PI / kThere / 2)) + (1 - std::cos(M_PI / kBack / 2));
  EXPECT_LT(area, M_PI * chords);
}

// A triangle of three nodes on one line has no area in the plane, but it would have one on a curved surface.
TEST(RegionMesh, bordersThatTouchOrLieInRowsLeaveNoFolds)
{
  for (unsigned seed = 0; seed < 3000; ++seed)
  {
    const Squares squares(seed);
    const RegionMesh mesh(squares.nodes, squares.polygons);
    double area = 0;
    int flat = 0;
    for (size_t i = 0; i < mesh.triangleCount(); ++i)
    {
      const auto [a, b, c] = mesh.triangle(i);
      const gp_XY one = mesh.nodes()[size_t(b)] - mesh.nodes()[size_t(a)],
                  other = mesh.nodes()[size_t(c)] - mesh.nodes()[size_t(a)];
      area += std::abs(one.Crossed(other)) / 2;
      flat +=
        std::abs(one.Crossed(other)) < 0.5 && std::min({one.Modulus(), other.Modulus(), (one - other).Modulus()}) > 0.5;
    }
    EXPECT_NEAR(area, double(squares.all.size()), 1e-6) << seed;
    EXPECT_EQ(flat, 0) << seed;
  }
}

// Short edges are points at the scale of a face, and the triangles between them have no area. No inserted point may fall into such
// a triangle. They may only connect neighbouring nodes, because a long one would be a fold on a curved surface.
TEST(RegionMesh, coincidingVerticesDoNoHarm)
{
  const std::vector<gp_XY> nodes = {{0, 0},          {20, 0},         {20, 20},        {0, 20},  {10, 10},
                                    {10, 10 + 1e-8}, {10, 10 + 2e-8}, {10, 10 + 3e-8}, {12, 11}, {12, 9}};
  RegionMesh mesh(nodes, {{0, 1, 2, 3}, {4, 5, 6, 7, 8, 9}});
  for (int x = 1; x < 20; ++x)
    for (int y = 1; y < 20; ++y)
      if (x < 10 || x > 12 || y < 9 || y > 11)
      {
        EXPECT_GE(mesh.insert({x + 0.1, y + 0.2}, 0.01), 0) << x << ' ' << y;
      }
  for (size_t half = 0; half < 3000; half += 7)
    if (mesh.opposite(int(half)) >= 0)
      mesh.insertMidpoint(int(half), 0.01);
  double area = 0;
  for (size_t i = 0; i < mesh.triangleCount(); ++i)
  {
    const std::array<int, 3> corners = mesh.triangle(i);
    const auto side = [&](size_t k) { return mesh.nodes()[size_t(corners[k])] - mesh.nodes()[size_t(corners[0])]; };
    const double own = side(1).Crossed(side(2)) / 2;
    area += std::abs(own);
    if (own < 1e-9)
    {
      EXPECT_LT(std::max(side(1).Modulus(), side(2).Modulus()), 1.5);
    }
  }
  EXPECT_NEAR(area, 400 - 2, 1e-6);
}
