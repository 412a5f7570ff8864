/*
 * Turns curves in space into polylines on the picture plane and finds the parameters at which they
 * meet there. The constructor places nodes by halving, then finds the reversals and inserts them
 * as nodes; the other steps rely on nodes in ascending order of parameter. A crossing is first
 * estimated from two segments, after boxes have ruled out distant ones, and then refined on the
 * curves themselves, so the deflection of the polylines does not limit its accuracy.
 * crossingParametersOf combines these steps and returns one list per line, at the index of that
 * line.
 */
#include "pictureLine.h"

#include "../tolerances.h"
#include "bisection.h"
#include "shape/shapes.h"
#include "spans.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

namespace kel {
namespace {

// Lengths are for a view about 100 in size.
constexpr double kSamePoint = 1e-4;
constexpr double kAlong = 1e-3;   // sine of the angle below which lines count as parallel
constexpr int kSteps = 12;        // of Newton's method

using Node = PictureLine::Node;

struct Sides
{
  gp_XY low, high;
};

// The box must not be void, because Bnd_Box2d::Get throws then.
Sides sidesOf(const Bnd_Box2d& box)
{
  double x, y, toX, toY;
  box.Get(x, y, toX, toY);
  return {{x, y}, {toX, toY}};
}

// Refines an approximate crossing at the parameters s and t. Nothing if the lines do not meet, or are parallel there: the polylines
// of two coinciding curves cross again and again.
std::optional<std::pair<double, double>> refined(const PictureLine& one, double s, const PictureLine& other, double t)
{
  // Each step replaces both curves by their tangents and solves one + ds * own = other + dt *
  // others. The cross product with one tangent eliminates its unknown.
  for (int step = 0; step < kSteps; ++step)
  {
    const gp_Vec2d apart(one.at(s), other.at(t)), own = one.derivative(s), others = other.derivative(t);
    const double sine = own.Crossed(others);
    // Equality counts as parallel, so a derivative that vanishes also ends here, and the divisions
    // below never see a zero sine.
    if (std::abs(sine) <= kAlong * own.Magnitude() * others.Magnitude())
      return {};
    const double ds = apart.Crossed(others) / sine, dt = apart.Crossed(own) / sine;
    // Keeps both parameters within their lines. If the tangents meet beyond an end, the parameter
    // stays there, and the distance test after the loop decides.
    s = std::clamp(s + ds, one.nodes.front().t, one.nodes.back().t);
    t = std::clamp(t + dt, other.nodes.front().t, other.nodes.back().t);
    if (std::abs(ds) * own.Magnitude() + std::abs(dt) * others.Magnitude() < kRounding)
      break;
  }
  return one.at(s).Distance(other.at(t)) < kSamePoint ? std::optional(std::pair(s, t)) : std::nullopt;
}

// Adds the parameters at which two lines cross to the lists of both. They may be the same line.
void addCrossings(const PictureLine& one, const PictureLine& other, std::vector<double>& onOne,
                  std::vector<double>& onOther)
{
  const auto [low, high] = sidesOf(other.box);
  constexpr size_t kBlock = 32;   // most segments of a long line are skipped in blocks
  std::vector<Bnd_Box2d> boxes((other.nodes.size() + kBlock - 1) / kBlock);
  // Segment j runs from node j - 1 to node j and belongs to block j / kBlock. Both ends go into
  // that box: segment 32 is in block 1, though it starts at node 31, the last of block 0.
  for (size_t j = 1; j < other.nodes.size(); ++j)
    for (const Node& end : {other.nodes[j - 1], other.nodes[j]})
      boxes[j / kBlock].Add(end.at);
  std::vector<Sides> blocks;
  for (const Bnd_Box2d& box : boxes)
    blocks.push_back(sidesOf(box));
  for (size_t i = 1; i < one.nodes.size(); ++i)
  {
    const Node &a = one.nodes[i - 1], &b = one.nodes[i];
    // Widened because the curve may stray from its segment.
    const Sides sides{{std::min(a.at.X(), b.at.X()) - kDeflection, std::min(a.at.Y(), b.at.Y()) - kDeflection},
                      {std::max(a.at.X(), b.at.X()) + kDeflection, std::max(a.at.Y(), b.at.Y()) + kDeflection}};
    const auto isBeside = [&](const gp_Pnt2d& p, const gp_Pnt2d& q) {
      return std::max(p.X(), q.X()) < sides.low.X() || std::min(p.X(), q.X()) > sides.high.X() ||
             std::max(p.Y(), q.Y()) < sides.low.Y() || std::min(p.Y(), q.Y()) > sides.high.Y();
    };
    if (isBeside(low, high))
      continue;
    // Within a single line, each pair of segments is tested once, and neighbours are left out,
    // since the node they share would count as a crossing.
    for (size_t j = &one == &other ? i + 2 : 1; j < other.nodes.size(); ++j)
    {
      // Only the first segment of a block can skip it. From j = 32 the jump leads to 63, and the
      // loop's increment to 64, where the next block starts.
      if (const Sides& block = blocks[j / kBlock]; j % kBlock == 0 && isBeside(block.low, block.high))
      {
        j += kBlock - 1;
        continue;
      }
      const Node &c = other.nodes[j - 1], &d = other.nodes[j];
      if (isBeside(c.at, d.at))
        continue;
      const gp_Vec2d ab(a.at, b.at), cd(c.at, d.at), ac(a.at, c.at);
      const double sine = ab.Crossed(cd);
      if (std::abs(sine) <= kAlong * ab.Magnitude() * cd.Magnitude())
        continue;
      constexpr double kBeyond = 0.05;   // allows for straight pieces that just miss each other
      // Shares of ab and cd at which their straight lines meet. With along = 1.03 the search goes
      // on and starts from b; with 1.08 the pair is skipped.
      const double along = ac.Crossed(cd) / sine, across = ac.Crossed(ab) / sine;
      if (std::min(along, across) < -kBeyond || std::max(along, across) > 1 + kBeyond)
        continue;
      const double s = a.t + std::clamp(along, 0.0, 1.0) * (b.t - a.t);
      const double t = c.t + std::clamp(across, 0.0, 1.0) * (d.t - c.t);
      if (const auto place = refined(one, s, other, t))
      {
        onOne.push_back(place->first);
        onOther.push_back(place->second);
      }
    }
  }
}

// Adds the parameters at which a line passes through a point.
void addFeet(const PictureLine& line, const gp_Pnt2d& point, std::vector<double>& feet)
{
  if (line.box.IsOut(point))
    return;
  // The wide limit is for the polyline, the narrow one for the curve itself. A foot at a node may
  // be added twice, once from each segment.
  for (size_t i = 1; i < line.nodes.size(); ++i)
    if (const auto t = line.nearestParameter(i, point, 2 * kDeflection); t && line.at(*t).Distance(point) < kSamePoint)
      feet.push_back(*t);
}

// Returns the parameters at which a projected line reverses its direction, in ascending order.
std::vector<double> reversalsOf(const PictureLine& line)
{
  std::vector<double> reversals;
  const auto middle = [&](size_t i) { return (line.nodes[i - 1].t + line.nodes[i].t) / 2; };
  for (size_t i = 2; i < line.nodes.size(); ++i)
  {
    // Compares directions in the middle of neighbouring segments, because the derivative may
    // vanish at the reversal itself. A negative product means a turn of more than 90 degrees, and
    // bisection then narrows down where it happens.
    const gp_Vec2d before = line.derivative(middle(i - 1));
    if (before.Dot(line.derivative(middle(i))) < 0)
      reversals.push_back(
        bisected(middle(i - 1), middle(i), [&](double t) { return line.derivative(t).Dot(before) > 0; }).second);
  }
  return reversals;
}

}   // namespace

// Keeps a pointer to the view, which must outlive the line.
PictureLine::PictureLine(const View& seenFrom, const GeomAdaptor_Curve& shown) : view(&seenFrom), curve(shown)
{
  constexpr int kHalvings = 10;
  const auto append = [&](const auto& self, const Node& from, const Node& to, int halvings) -> void {
    const Node middle{(from.t + to.t) / 2, at((from.t + to.t) / 2)};
    // Compares with the middle of the chord, not with its nearest point. So parameters also
    // advance almost evenly along a segment, which lets other methods interpolate them linearly.
    const bool isStraight = middle.at.Distance(gp_Pnt2d((from.at.XY() + to.at.XY()) / 2)) <= kDeflection;
    if (!isStraight && halvings > 0)
    {
      self(self, from, middle, halvings - 1);
      self(self, middle, to, halvings - 1);
      return;
    }
    nodes.push_back(to);
    box.Add(to.at);
  };
  const std::vector<double> params = sampleParams(curve, 8);
  nodes.push_back({params.front(), at(params.front())});
  box.Add(nodes.front().at);
  // Adds only the far end, as the near one is already a node. That one is copied, because a
  // reference into the vector would dangle once it grows.
  for (size_t i = 1; i < params.size(); ++i)
    append(append, Node(nodes.back()), {params[i], at(params[i])}, kHalvings);
  box.Enlarge(kSamePoint);
  reversals = reversalsOf(*this);
  // Must follow the search, which walks the nodes. Inserting in order keeps them ascending, as
  // nodeAfter needs.
  for (const double reversal : reversals)
    nodes.insert(
      std::upper_bound(nodes.begin(), nodes.end(), reversal, [](double t, const Node& node) { return t < node.t; }),
      {reversal, at(reversal)});
}

gp_Vec2d PictureLine::derivative(double t) const
{
  // A projection without an offset is linear, so a derivative can be projected like a point.
  return {gp_Pnt2d(), view->project(gp_Pnt(tangentAt(curve, t).derivative.XYZ()))};
}

double PictureLine::length(double from, double to) const
{
  double length = 0;
  gp_Pnt2d last = at(from);
  const auto goTo = [&](const gp_Pnt2d& next) {
    length += last.Distance(next);
    last = next;
  };
  for (size_t i = nodeAfter(from); i < nodes.size() && nodes[i].t < to; ++i)
    goTo(nodes[i].at);
  goTo(at(to));
  return length;
}

size_t PictureLine::nodeAfter(double t) const
{
  // Skips node 0, so that a segment always ends at the result. For nodes at 0, 1 and 2, t = 1
  // gives 2, and t = 2 gives 3, which is past the end.
  const auto after =
    std::upper_bound(nodes.begin() + 1, nodes.end(), t, [](double t, const Node& node) { return t < node.t; });
  return size_t(after - nodes.begin());
}

std::optional<double> PictureLine::nearestParameter(size_t i, const gp_Pnt2d& point, double farthest) const
{
  const Node &a = nodes[i - 1], &b = nodes[i];
  const gp_Vec2d ab(a.at, b.at), ap(a.at, point);
  // The lower bound on the divisor allows for nodes that coincide in the projection.
  const double share = std::clamp(ab.Dot(ap) / std::max(ab.SquareMagnitude(), gp::Resolution()), 0.0, 1.0);
  if (point.Distance(a.at.Translated(ab * share)) > farthest)
    return {};
  double t = a.t + share * (b.t - a.t);
  for (int step = 0; step < kSteps; ++step)
  {
    const gp_Vec2d along = derivative(t);
    if (along.Magnitude() < kArrived)
      break;
    // Moves by the part of the remaining distance that lies along the tangent, without leaving the
    // segment.
    const double next = std::clamp(t + along.Dot(gp_Vec2d(at(t), point)) / along.SquareMagnitude(), a.t, b.t);
    const bool isThere = std::abs(next - t) * along.Magnitude() < kArrived;
    t = next;
    if (isThere)
      break;
  }
  return t;
}

bool PictureLine::isPoint() const
{
  return std::all_of(nodes.begin(), nodes.end(),
                     [&](const Node& node) { return node.at.Distance(nodes.front().at) < kSamePoint; });
}

std::vector<std::pair<size_t, size_t>> overlappingPairs(const std::vector<Bnd_Box2d>& boxes)
{
  std::vector<size_t> fromLeft(boxes.size());
  std::iota(fromLeft.begin(), fromLeft.end(), 0);
  const auto leftOf = [&](size_t box) { return sidesOf(boxes[box]).low.X(); };
  std::sort(fromLeft.begin(), fromLeft.end(), [&](size_t a, size_t b) { return leftOf(a) < leftOf(b); });
  std::vector<std::pair<size_t, size_t>> pairs;
  // In order of left sides, the search for partners can stop at the first box that starts beyond
  // the right side of this one. Each pair appears once, with the box further left first, not the
  // smaller index.
  for (auto one = fromLeft.begin(); one != fromLeft.end(); ++one)
    for (auto other = one + 1; other != fromLeft.end() && leftOf(*other) <= sidesOf(boxes[*one]).high.X(); ++other)
      if (!boxes[*one].IsOut(boxes[*other]))
        pairs.emplace_back(*one, *other);
  return pairs;
}

std::vector<std::vector<double>> crossingParametersOf(const std::vector<PictureLine>& lines)
{
  std::vector<std::vector<double>> cuts;
  std::vector<Bnd_Box2d> boxes;
  for (const PictureLine& line : lines)
  {
    boxes.push_back(line.box);
    std::vector<double>& own = cuts.emplace_back(line.reversals);
    addCrossings(line, line, own, own);
  }
  for (const auto& [one, other] : overlappingPairs(boxes))
  {
    addCrossings(lines[one], lines[other], cuts[one], cuts[other]);
    // Ends need their own search: where lines coincide they are parallel, so addCrossings finds
    // nothing, and a line may also stop just at another.
    for (const auto& [line, ending] : {std::pair(one, other), std::pair(other, one)})
      for (const Node& end : {lines[ending].nodes.front(), lines[ending].nodes.back()})
        addFeet(lines[line], end.at, cuts[line]);
  }
  return cuts;
}

}   // namespace kel
