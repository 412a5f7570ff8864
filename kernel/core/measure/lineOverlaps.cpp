#include "lineOverlaps.h"

#include "bisection.h"
#include "spans.h"

#include <algorithm>
#include <cmath>

namespace kel {
namespace {

// Lengths are for a view about 100 in size.
constexpr double kSame = 1e-3;   // lines nearer than this coincide; silhouettes are exact to that
constexpr double kShortestCommon =
  0.03;                           // shortest common stretch; lines that only cross are close to each other for less
constexpr double kCrumb = 0.01;   // longest piece that is dropped where two lines separate

using Range = LineOverlaps::Range;

std::vector<double> stepsAlong(const Range& range)
{
  return eachDivided({range.first, range.second}, 32);
}

bool isStraight(const PictureLine& line, const Range& range)
{
  const gp_Pnt2d start = line.at(range.first);
  const gp_Vec2d along(start, line.at(range.second));
  const std::vector<double> steps = stepsAlong(range);
  return along.Magnitude() > kSame && std::all_of(steps.begin(), steps.end(), [&](double t) {
           return std::abs(gp_Vec2d(start, line.at(t)).Crossed(along)) <= kSame * along.Magnitude();
         });
}

// Returns the parameter within a range at which the line is nearest to a point. If it is nowhere nearer than `nearerThan`, the
// result is arbitrary.
double footOf(const PictureLine& line, const Range& range, const gp_Pnt2d& point, double nearerThan = INFINITY)
{
  double best = range.first, least = nearerThan;
  const auto consider = [&](double t) {
    if (const double distance = line.at(t).Distance(point); distance < least)
    {
      least = distance;
      best = t;
    }
  };
  consider(range.first);
  consider(range.second);
  for (size_t i = line.nodeAfter(range.first); i < line.nodes.size() && line.nodes[i - 1].t < range.second; ++i)
    if (const std::optional<double> t = line.nearestParameter(i, point, least + 2 * kDeflection))
      consider(std::clamp(*t, range.first, range.second));
  return best;
}

// Returns the range of a straight line in which another straight line coincides with it, from the feet of the other's ends.
std::vector<Range> commonOfStraight(const PictureLine& one, const Range& own, const PictureLine& other,
                                    const Range& others)
{
  const Range feet(footOf(one, own, other.at(others.first)), footOf(one, own, other.at(others.second)));
  const Range common = std::minmax(feet.first, feet.second);
  const auto isOn = [&](double t) { return other.at(footOf(other, others, one.at(t))).Distance(one.at(t)) <= kSame; };
  return one.at(common.first).Distance(one.at(common.second)) > kSame && isOn(common.first) && isOn(common.second)
           ? std::vector<Range>{common}
           : std::vector<Range>();
}

std::vector<Range> commonOfCurved(const PictureLine& one, const Range& own, const PictureLine& other,
                                  const Range& others)
{
  const auto distance = [&](double t) {
    const gp_Pnt2d point = one.at(t);
    return other.at(footOf(other, others, point, 2 * kSame)).Distance(point);
  };
  const auto isOn = [&](double t) { return distance(t) <= kSame; };
  std::vector<double> steps = stepsAlong(own);
  for (const double end : {others.first, (others.first + others.second) / 2, others.second})
    steps.push_back(footOf(one, own, other.at(end)));
  std::sort(steps.begin(), steps.end());
  const auto borderBetween = [&](double on, double off) { return bisected(on, off, isOn, 30).first; };
  std::vector<Range> common;
  double start = 0;
  bool wasOn = false;
  const auto finish = [&](double end) {
    // Lines that only touch, or cross at a small angle, are close to each other for a while as well. So a common stretch counts
    // only if the lines are much nearer than kSame all along.
    constexpr double kMuchNearer = 0.1 * kSame;
    constexpr double kLooks[] = {0.1, 0.3, 0.5, 0.7, 0.9};
    const auto isMuchNearer = [&](double share) { return distance(start + share * (end - start)) <= kMuchNearer; };
    const bool isWhole = start == own.first && end == own.second;
    if (isWhole ||
        (one.length(start, end) > kShortestCommon && std::all_of(std::begin(kLooks), std::end(kLooks), isMuchNearer)))
      common.push_back({start, end});
  };
  for (size_t i = 0; i < steps.size(); ++i)
  {
    const bool is = isOn(steps[i]);
    if (is && !wasOn)
      start = i > 0 ? borderBetween(steps[i], steps[i - 1]) : steps[i];
    else if (!is && wasOn)
      finish(borderBetween(steps[i - 1], steps[i]));
    wasOn = is;
  }
  if (wasOn)
    finish(own.second);
  return common;
}

// Returns the parameters at which the line has turned by another full angle, to one side or back, as the projection of a spring
// does with each winding.
std::vector<double> roundsOf(const PictureLine& line)
{
  constexpr double kSlack = 1e-3;
  std::vector<double> rounds;
  double turned = 0;
  for (size_t i = 2; i < line.nodes.size(); ++i)
  {
    const auto wayAt = [&](size_t node) { return line.derivative((line.nodes[node - 1].t + line.nodes[node].t) / 2); };
    const gp_Vec2d before = wayAt(i - 1), after = wayAt(i);
    const double turn = std::abs(std::atan2(before.Crossed(after), before.Dot(after)));
    turned += turn;
    if (turned + turn > 2 * M_PI + kSlack)
    {
      rounds.push_back(line.nodes[i - 1].t);
      turned = 0;
    }
  }
  return rounds;
}

}   // namespace

LineOverlaps::LineOverlaps(const std::vector<PictureLine>& lines) : m_ofLine(lines.size())
{
  for (size_t i = 0; i < lines.size(); ++i)
  {
    const double last = lines[i].nodes.back().t;
    std::map<double, bool> ends;   // and whether the line continues there without a reversal
    for (const double round : roundsOf(lines[i]))
      ends[round] = true;
    for (const double reversal : lines[i].reversals)
      ends[reversal] = false;
    ends[last] = false;
    double from = lines[i].nodes.front().t;
    for (const auto& [to, isContinued] : ends)
    {
      if (to != last && (lines[i].length(from, to) <= kSame || lines[i].length(to, last) <= kSame))
        continue;
      m_ofLine[i].push_back(m_stretches.size());
      Stretch& stretch = m_stretches.emplace_back();
      stretch.line = &lines[i];
      stretch.range = {from, to};
      stretch.isContinued = isContinued;
      from = to;
      stretch.isStraight = isStraight(lines[i], stretch.range);
      for (const double t : stepsAlong(stretch.range))
        stretch.box.Add(lines[i].at(t));
      for (const PictureLine::Node& node : lines[i].nodes)
        if (node.t > stretch.range.first && node.t < stretch.range.second)
          stretch.box.Add(node.at);
      stretch.box.Enlarge(kSame);
    }
  }
  std::vector<Bnd_Box2d> boxes;
  for (const Stretch& stretch : m_stretches)
    boxes.push_back(stretch.box);
  for (const auto& [one, other] : overlappingPairs(boxes))
  {
    m_stretches[one].beside.push_back(other);
    m_stretches[other].beside.push_back(one);
  }
}

const std::vector<Range>& LineOverlaps::commonRanges(size_t one, size_t other)
{
  const auto [known, isNew] = m_commonRanges.try_emplace({one, other});
  if (isNew)
  {
    const Stretch &own = m_stretches[one], &others = m_stretches[other];
    known->second = (own.isStraight && others.isStraight ? commonOfStraight : commonOfCurved)(
      *own.line, own.range, *others.line, others.range);
  }
  return known->second;
}

// Returns the pieces of a part of a stretch that are not covered by what is drawn of other stretches.
std::vector<Range> LineOverlaps::uncovered(size_t index, const Range& part)
{
  const Stretch& stretch = m_stretches[index];
  std::vector<Range> left = {part};
  for (const size_t besideIt : stretch.beside)
  {
    const Stretch& other = m_stretches[besideIt];
    if (other.drawn.empty())
      continue;
    const bool isFirst = index < besideIt;
    const std::vector<Range>& common = isFirst ? commonRanges(index, besideIt) : commonRanges(besideIt, index);
    if (common.empty())
      continue;
    const auto isWithin = [](const std::vector<Range>& ranges, double t) {
      return std::any_of(ranges.begin(), ranges.end(),
                         [&](const Range& range) { return range.first <= t && t <= range.second; });
    };
    // Collect the places where coverage may begin or end.
    std::vector<double> places;
    const auto addFoot = [&](double t) { places.push_back(footOf(*stretch.line, stretch.range, other.line->at(t))); };
    for (const auto& [from, to] : common)
      for (const double end : {from, to})
        isFirst ? places.push_back(end) : addFoot(end);
    for (const auto& [from, to] : other.drawn)
      for (const double end : {from, to})
        addFoot(end);
    std::sort(places.begin(), places.end());
    std::vector<Range> rest;
    for (const Range& range : left)
    {
      std::vector<Range> pieces;
      double from = range.first;
      const auto closeAt = [&](double to) {
        if (to <= from)
          return;
        const double here = (from + to) / 2;
        const gp_Pnt2d point = stretch.line->at(here);
        const double there = footOf(*other.line, other.range, point);
        const bool isCovered = other.line->at(there).Distance(point) < 2 * kSame &&
                               isWithin(common, isFirst ? here : there) && isWithin(other.drawn, there);
        if (!isCovered)
          !pieces.empty() && pieces.back().second == from ? void(pieces.back().second = to)
                                                          : pieces.push_back({from, to});
        from = to;
      };
      for (const double place : places)
        if (place > range.first && place < range.second)
          closeAt(place);
      closeAt(range.second);
      for (const Range& piece : pieces)
        if (piece == range || stretch.line->length(piece.first, piece.second) > kCrumb)
          rest.push_back(piece);
    }
    left = std::move(rest);
  }
  return left;
}

std::vector<Range> LineOverlaps::claimUncovered(size_t line, const Range& part)
{
  std::vector<Range> fresh;
  double open = INFINITY;   // end of the previous stretch, if the line continues there
  for (const size_t index : m_ofLine[line])
  {
    Stretch& stretch = m_stretches[index];
    const Range here(std::max(part.first, stretch.range.first), std::min(part.second, stretch.range.second));
    if (here.second <= here.first || (here != part && stretch.line->length(here.first, here.second) <= kSame))
      continue;
    for (const Range& piece : uncovered(index, here))
    {
      stretch.drawn.push_back(piece);
      if (!fresh.empty() && fresh.back().second == open && piece.first == open)
        fresh.back().second = piece.second;
      else
        fresh.push_back(piece);
    }
    open = stretch.isContinued ? stretch.range.second : INFINITY;
  }
  return fresh;
}

}   // namespace kel
