/*
 * Checks that curves, known only by their two ends, are joined into closed loops. An end is a
 * point, a tangent that points into the curve, and a curvature vector. Curves are added first, and
 * one call of trace() then returns the loops as steps, each with a curve number and a direction.
 * The first test compares only the lengths of the loops, the second one the curves in them.
 */
#include "convert/curveLoops.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Straight lines, given by the coordinates of their ends.
struct Net
{
  using Line = std::array<double, 4>;

  CurveLoops loops{VxGeVector3d::kZAxis};

  explicit Net(const std::vector<Line>& lines)
  {
    for (const Line& line : lines)
    {
      const VxGePoint3d from(line[0], line[1], 0), to(line[2], line[3], 0);
      EXPECT_TRUE(loops.add({from, (to - from).normal(), {}}, {to, (from - to).normal(), {}}));
    }
  }
  std::vector<size_t> lengths()
  {
    std::vector<CurveLoops::Loop> found;
    EXPECT_TRUE(loops.trace(found));
    std::vector<size_t> lengths;
    for (const CurveLoops::Loop& loop : found)
      lengths.push_back(loop.size());
    // The tests do not depend on the order in which loops are found, so the lengths are sorted, as
    // they are in the expected lists.
    std::sort(lengths.begin(), lengths.end());
    return lengths;
  }
};

// Returns a square grid as lines of length 1. A size of 3 gives 2 * 4 * 3 = 24 lines, which
// enclose nine loops of 4 and an outline of 12.
std::vector<Net::Line> grid(int size)
{
  std::vector<Net::Line> lines;
  for (int i = 0; i <= size; ++i)
    for (int k = 0; k < size; ++k)
    {
      lines.push_back({double(i), double(k), double(i), k + 1.0});
      lines.push_back({double(k), double(i), k + 1.0, double(i)});
    }
  return lines;
}

}   // namespace

TEST(CurveLoops, Nets)
{
  const Net::Line a{0, 0, 4, 0}, b{4, 0, 4, 4}, c{4, 4, 0, 4}, d{0, 4, 0, 0};
  const struct
  {
    const char* what;
    std::vector<Net::Line> lines;
    std::vector<size_t> lengths;
  } cases[] = {
    {"nothing", {}, {}},
    {"a square", {a, b, c, d}, {4}},
    {"a square with a tail of two, and a line alone", {{-2, 0, -1, 0}, {-1, 0, 0, 0}, {8, 0, 9, 0}, a, b, c, d}, {4}},
    {"an open row", {a, b, c}, {}},
    {"with a diagonal", {a, b, c, d, {0, 0, 4, 4}}, {3, 3, 4}},
    {"two squares apart", {a, b, c, d, {10, 0, 14, 0}, {14, 0, 14, 4}, {14, 4, 10, 0}}, {3, 4}},
    {"ends that miss by less than the kernel sees", {a, {4 + 5e-7, 0, 4, 4}, c, {0, 4, 0, -5e-7}}, {4}},
    {"a grid", grid(3), {4, 4, 4, 4, 4, 4, 4, 4, 4, 12}},
  };
  for (const auto& one : cases)
  {
    SCOPED_TRACE(one.what);
    EXPECT_EQ(Net(one.lines).lengths(), one.lengths);
  }
  CurveLoops net(VxGeVector3d::kZAxis);
  EXPECT_FALSE(net.add({}, {}));
}

// Two arcs and a line leave the same point with the same tangent. Their curvature must decide which is further to the
// left.
TEST(CurveLoops, BendsDecideBetweenEqualTangents)
{
  const VxGeVector3d x(1, 0, 0), y(0, 1, 0);
  CurveLoops net(VxGeVector3d::kZAxis);
  const VxGePoint3d start, inner(5, 5, 0), outer(10, 10, 0), corner(10, 0, 0);
  // The curvature vector points to the centre and has the length 1 / radius. Here 0.2 means radius
  // 5 around (0, 5, 0), which leads to (5, 5, 0).
  net.add({start, x, y * 0.2}, {inner, -y, x * -0.2});   // 0: the smaller arc
  net.add({inner, (x + y).normal(), {}}, {outer, (x + y).normal() * -1, {}});
  net.add({start, x, y * 0.1}, {outer, -y, x * -0.1});   // 2: the larger arc
  net.add({start, x, {}}, {corner, -x, {}});             // 3: the line
  net.add({corner, y, {}}, {outer, -y, {}});
  std::vector<CurveLoops::Loop> loops;
  ASSERT_TRUE(net.trace(loops));
  std::vector<std::vector<int>> curves;   // reversed ones as -1 - n
  for (const CurveLoops::Loop& loop : loops)
  {
    curves.emplace_back();
    for (const CurveLoops::Step& step : loop)
      curves.back().push_back(step.isReversed ? -1 - step.curve : step.curve);
    std::sort(curves.back().begin(), curves.back().end());
  }
  std::sort(curves.begin(), curves.end());
  // Curve 2 reversed gives -1 - 2 = -3, and curve 0 reversed gives -1, which a mere minus sign
  // could not tell from 0. The loops are the outline, the area between line and larger arc, and
  // the area between the arcs.
  EXPECT_EQ(curves, (std::vector<std::vector<int>>{{-5, -4, 0, 1}, {-3, 3, 4}, {-2, -1, 2}}));
}
