#include "profileOutlines.h"

#include "kelTopo.h"
#include "namingKel.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

using VxModeler::Topo::VxKelEdge;

namespace {

constexpr double kSamePlace = 1e-6;

using Sides = std::vector<ClosedOutline::Side>;

VxGePoint3d corner(const Sides& sides, bool isUpper)
{
  const double away = std::numeric_limits<double>::max() * (isUpper ? -1 : 1);
  VxGePoint3d result(away, away, away);
  for (const ClosedOutline::Side& side : sides)
    for (const VxGePoint3d& point : {side.start, side.middle})
      for (double VxGePoint3d::*axis : {&VxGePoint3d::x, &VxGePoint3d::y, &VxGePoint3d::z})
        result.*axis = isUpper ? std::max(result.*axis, point.*axis) : std::min(result.*axis, point.*axis);
  return result;
}

}   // namespace

bool ClosedOutline::Side::liesOn(const Side& other) const
{
  constexpr double kReach = 10;   // no point of a curve is farther from its start than this multiple of its length
  if (other.start.distanceTo(middle) > kReach * other.length())
    return false;
  double distance = 0;
  VxGePoint3d closest;
  return other.entity ? VxKelEdge(other.entity).distance(middle, distance, closest) && distance < kSamePlace
                      : other.edge >= 0 && other.passes(middle);
}

bool ClosedOutline::Side::passes(const VxGePoint3d& point) const
{
  const VxGeVector3d chord = end - start, up = sag();
  const double height = up.length();
  if (height < kSamePlace)
    return std::abs(start.distanceTo(point) + point.distanceTo(end) - chord.length()) < kSamePlace;
  const double radius = (chord.lengthSqrd() / 4 + height * height) / (2 * height);
  const VxGePoint3d centre = middle - up * (radius / height);
  return std::abs(centre.distanceTo(point) - radius) < kSamePlace && (point - start).dotProduct(up) > 0 &&
         std::abs((point - centre).dotProduct(chord.crossProduct(up).normal())) < kSamePlace;
}

ClosedOutline ClosedOutline::reversed() const
{
  ClosedOutline other{{sides.rbegin(), sides.rend()}};
  for (Side& side : other.sides)
    std::swap(side.start, side.end);
  return other;
}

VxGePoint3d ClosedOutline::centre() const
{
  const VxGePoint3d low = corner(sides, false);
  return low + (corner(sides, true) - low) / 2;
}

double ClosedOutline::size() const
{
  return corner(sides, false).distanceTo(corner(sides, true));
}

ProfileOutlines::ProfileOutlines(const BODY* profile)
{
  std::vector<EDGE*> edges;
  std::vector<bool> reversed;
  PersSubentNaming::KELInterface::getProfileEdgesFromProfileBody(profile, edges, reversed);
  for (size_t i = 0; i < edges.size(); ++i)
  {
    const VxKelEdge edge(edges[i]);
    ClosedOutline::Side side{0, edges[i], edge.getStartPoint(), edge.getMidPoint(), edge.getEndPoint()};
    if (reversed[i])
      std::swap(side.start, side.end);
    add(side);
  }
  close();
}

namespace {

// True if all points are numbers, and near enough to compute distances. Damaged files may contain others.
bool hasUsablePoints(const ProfileOutlines::Points& line)
{
  constexpr double kFarthest = 1e100;
  return std::all_of(line.begin(), line.end(),
                     [](const VxGePoint3d& point) { return point.asVector().length() < kFarthest; });
}

}   // namespace

ProfileOutlines::ProfileOutlines(const std::vector<Points>& kept)
{
  for (const Points& line : kept)
    if (hasUsablePoints(line) && (!m_all.empty() || &line == &kept.front()))   // holes need the line around them
      for (size_t i = 0; i + 2 < line.size(); i += 2)
        add({0, nullptr, line[i], line[i + 1], line[i + 2]});
    else
      m_edgeCount += line.size() / 2;   // the edges of the other lines keep their places
  close();
}

namespace {

bool meet(const VxGePoint3d& one, const VxGePoint3d& other)
{
  return one.distanceTo(other) < kSamePlace;
}

}   // namespace

void ProfileOutlines::add(ClosedOutline::Side side)
{
  const Sides* const open = m_all.empty() ? nullptr : &m_all.back().sides;
  if (!open || !meet(open->back().end, side.start) || meet(open->back().end, open->front().start))
  {
    close();
    m_all.emplace_back();
  }
  side.edge = static_cast<int>(m_edgeCount++);
  m_all.back().sides.push_back(side);
}

void ProfileOutlines::close()
{
  if (m_all.empty())
    return;
  Sides& sides = m_all.back().sides;
  if (const VxGePoint3d first = sides.front().start, last = sides.back().end; !meet(first, last))
    sides.push_back({-1, nullptr, last, last + (first - last) / 2, first});
}

std::vector<ProfileOutlines::Points> ProfileOutlines::lines() const
{
  std::vector<Points> lines;
  for (const ClosedOutline& outline : m_all)
  {
    Points& line = lines.emplace_back();
    for (const ClosedOutline::Side& side : outline.sides)
      if (side.edge >= 0)
      {
        if (line.empty())
          line.push_back(side.start);
        line.insert(line.end(), {side.middle, side.end});
      }
  }
  return lines;
}

// --- matching

namespace {

// Aligns two outlines, starting from a pair of corners that belong together. Corners are moved, removed or inserted so that the
// total cost is least: a moved corner costs its distance, one without a partner half a side. A corner with another one exactly in
// its old place is paired with that one. Two outlines may have the same corners, but differently curved sides between them, which
// also costs a little.
class Alignment
{
public:
  Alignment(const ClosedOutline& before, const ClosedOutline& after, const VxGeVector3d& moved)
    : m_before(before.sides), m_after(after.sides), m_moved(moved), m_oldGapCosts(gapCostsOf(m_before)),
      m_newGapCosts(gapCostsOf(m_after))
  {
    const double tooMuch = 10 * (before.size() + after.size());
    for (size_t i = 0; i < m_before.size(); ++i)
      for (size_t j = 0; j < m_after.size(); ++j)
        if (distance(i, j) < kSamePlace)
        {
          m_oldGapCosts[i] = m_newGapCosts[j] = tooMuch;
          m_stayed.emplace_back(i, j);
        }
  }

  using Pairs = std::vector<std::pair<int, int>>;   // pairs of an old corner and a new one
  const Pairs& stayed() const { return m_stayed; }

  void tryFrom(int first, int partner)
  {
    const int rows = static_cast<int>(m_before.size()), columns = static_cast<int>(m_after.size());
    enum Way : char { both, oldOnly, newOnly };
    std::vector<Way> ways(static_cast<size_t>(rows) * columns);
    std::vector<double> above(columns), costs(columns);
    for (int row = 0; row < rows; ++row, std::swap(above, costs))
    {
      const int old = (first + row) % rows;
      for (int column = 0; column < columns; ++column)
      {
        const int next = (partner + column) % columns;
        double& cost = costs[column] = HUGE_VAL;
        Way& way = ways[static_cast<size_t>(row) * columns + column];
        const auto consider = [&](Way other, double price) {
          if (price < cost)
            cost = price, way = other;
        };
        if (row == 0 && column == 0)
          consider(both, distance(old, next));
        if (row > 0 && column > 0)
        {
          const bool hasSideBefore = ways[static_cast<size_t>(row - 1) * columns + column - 1] == both;
          const double bent = hasSideBefore ? difference((old + rows - 1) % rows, (next + columns - 1) % columns) : 0;
          consider(both, above[column - 1] + distance(old, next) + bent);
        }
        if (row > 0)
          consider(oldOnly, above[column] + m_oldGapCosts[old]);
        if (column > 0)
          consider(newOnly, costs[column - 1] + m_newGapCosts[next]);
      }
      if (*std::min_element(costs.begin(), costs.end()) >= m_least)
        return;
    }
    const double lastSide =
      ways.back() == both ? difference((first + rows - 1) % rows, (partner + columns - 1) % columns) : 0;
    if (!(above.back() + lastSide < m_least))
      return;
    m_least = above.back() + lastSide;
    m_partners.assign(columns, -1);
    for (int row = rows - 1, column = columns - 1; row >= 0 && column >= 0;)
    {
      const Way way = ways[static_cast<size_t>(row) * columns + column];
      if (way == both)
        m_partners[(partner + column) % columns] = (first + row) % rows;
      row -= way != newOnly;
      column -= way != oldOnly;
    }
  }

  double distance(size_t old, size_t next) const
  {
    return (m_before[old].start + m_moved).distanceTo(m_after[next].start);
  }
  double least() const { return m_least; }
  void limit(double cost) { m_least = cost; }
  const std::vector<int>& partners() const { return m_partners; }

private:
  // Returns the cost of a side that is curved differently. It is so small that it only decides between alignments that are equal
  // otherwise.
  double difference(size_t old, size_t next) const
  {
    constexpr double kShare = 1e-3;
    const ClosedOutline::Side &before = m_before[old], &after = m_after[next];
    const bool isOneOpen = (before.edge < 0) != (after.edge < 0);
    return kShare * ((before.sag() - after.sag()).length() + (isOneOpen ? before.length() : 0));
  }
  static std::vector<double> gapCostsOf(const Sides& sides)
  {
    std::vector<double> gapCosts;
    for (size_t i = 0; i < sides.size(); ++i)
      gapCosts.push_back((sides[i].length() + sides[i ? i - 1 : sides.size() - 1].length()) / 4);
    return gapCosts;
  }

  const Sides &m_before, &m_after;
  VxGeVector3d m_moved;
  std::vector<double> m_oldGapCosts, m_newGapCosts;   // costs of corners without a partner
  Pairs m_stayed;
  double m_least = HUGE_VAL;
  std::vector<int> m_partners;
};

// Returns the pairs of corners from which alignments are tried: some of those that have stayed, because a good alignment contains
// most of these, or else pairs of corners near each other. The time of each try grows with the square of the number of corners, so
// large outlines get fewer tries.
Alignment::Pairs likelyPairs(const Alignment& alignment, size_t oldCount, size_t newCount)
{
  constexpr size_t kStarts = 8, kPartnersOfEach = 4, kWork = 10'000'000;
  const size_t most = std::max<size_t>(kWork / (oldCount * newCount), 1);
  Alignment::Pairs pairs;
  if (const Alignment::Pairs& stayed = alignment.stayed(); !stayed.empty())
  {
    const size_t count = std::min({stayed.size(), kStarts, most});
    for (size_t i = 0; i < count; ++i)
      pairs.push_back(stayed[i * stayed.size() / count]);
    return pairs;
  }
  const auto isNearer = [&](const std::pair<int, int>& one, const std::pair<int, int>& other) {
    return alignment.distance(one.first, one.second) < alignment.distance(other.first, other.second);
  };
  for (size_t i = 0; i < std::min(oldCount, kStarts); ++i)
  {
    Alignment::Pairs nearest;
    for (size_t j = 0; j < newCount; ++j)
      nearest.emplace_back(i * oldCount / std::min(oldCount, kStarts), j);
    const auto end = nearest.begin() + std::min(newCount, kPartnersOfEach);
    std::partial_sort(nearest.begin(), end, nearest.end(), isNearer);
    pairs.insert(pairs.end(), nearest.begin(), end);
  }
  if (pairs.size() > most)
  {
    std::stable_sort(pairs.begin(), pairs.end(), isNearer);
    pairs.resize(most);
  }
  return pairs;
}

OutlineMatch matchCorners(const ClosedOutline& before, const ClosedOutline& after, const VxGeVector3d& moved,
                          double& least)
{
  OutlineMatch match;
  const ClosedOutline backwards = after.reversed();
  for (const bool isReversed : {false, true})
  {
    const ClosedOutline& next = isReversed ? backwards : after;
    Alignment alignment(before, next, moved);
    // If both directions fit equally well, the old one counts.
    alignment.limit(isReversed ? least - kSamePlace : least);
    for (const auto& [old, partner] : likelyPairs(alignment, before.sides.size(), next.sides.size()))
      alignment.tryFrom(old, partner);
    if (!alignment.partners().empty())
    {
      least = alignment.least();
      match.isReversed = isReversed;
      match.partners = alignment.partners();
    }
  }
  return match;
}

// Returns a normal of the outline, around which it runs anticlockwise. Zero for an open line.
VxGeVector3d normalOf(const ClosedOutline& outline)
{
  VxGeVector3d normal;
  for (const ClosedOutline::Side& side : outline.sides)
  {
    if (side.edge < 0)
      return {};
    const VxGePoint3d& origin = outline.sides[0].start;
    normal +=
      (side.start - origin).crossProduct(side.middle - origin) + (side.middle - origin).crossProduct(side.end - origin);
  }
  return normal;
}

// Matches the corners of two outlines whose sides have the same directions in the same order. A side may have another direction if
// both sides beside it have kept theirs: a cone becomes steeper, or a step of a shaft goes down instead of up. If there are several
// such matches, the sides with other directions are as short as possible. No partners if the outlines differ more than that.
OutlineMatch matchDirections(const ClosedOutline& before, const ClosedOutline& after, bool isProbablyReversed)
{
  const auto directionsOf = [](const ClosedOutline& outline) {
    std::vector<VxGeVector3d> directions;
    for (const ClosedOutline::Side& side : outline.sides)   // the one that closes an open line has no direction
      directions.push_back(side.edge >= 0 ? (side.end - side.start).normal() : VxGeVector3d());
    return directions;
  };
  const size_t count = before.sides.size();
  const std::vector<VxGeVector3d> old = directionsOf(before);
  OutlineMatch match;
  double least = HUGE_VAL;   // length of the sides that have another direction
  for (const bool isReversed : {isProbablyReversed, !isProbablyReversed})
  {
    const ClosedOutline turned = isReversed ? after.reversed() : after;
    if (normalOf(before).dotProduct(normalOf(turned)) < 0)
      continue;   // a mirror image, in which half of the sides of a shaft can have kept their directions by coincidence
    const std::vector<VxGeVector3d> next = directionsOf(turned);
    for (size_t first = 0; first < count && least > 0; ++first)   // the outline may begin at another corner now
    {
      const auto isSame = [&](size_t side) {
        return (old[side % count] - next[(first + side) % count]).length() < kSamePlace;
      };
      size_t side = 0;
      double changed = 0;
      for (; side < count && (isSame(side) || (isSame(side + count - 1) && isSame(side + 1))); ++side)
        changed += isSame(side) ? 0 : before.sides[side].length();
      if (side < count || changed > least - kSamePlace)
        continue;
      least = changed;
      match.isReversed = isReversed;
      match.partners.resize(count);
      for (size_t i = 0; i < count; ++i)
        match.partners[(first + i) % count] = static_cast<int>(i);
    }
  }
  return match;
}

// Matches the corners of an outline that has other sizes than before. If its sides have the same directions in the same order, its
// corners are the same ones, however far they have moved. For any other outline, the given match by place is returned. It is also
// returned if a notch that has stayed would be mistaken for another one, because the notch before it was removed and one was added
// behind it.
OutlineMatch matchSizes(const ClosedOutline& before, const ClosedOutline& after, const VxGeVector3d& moved,
                        OutlineMatch byPlace)
{
  const size_t count = before.sides.size();
  if (count < 3 || after.sides.size() != count)
    return byPlace;
  OutlineMatch match = matchDirections(before, after, byPlace.isReversed);
  if (match.partners.empty())
    return byPlace;
  const auto countStayed = [&](const OutlineMatch& match) {
    const ClosedOutline next = match.isReversed ? after.reversed() : after;
    size_t stayed = 0;
    for (size_t i = 0; i < count; ++i)
      if (const int partner = match.partners[i]; partner >= 0)
        stayed += meet(before.sides[partner].start + moved, next.sides[i].start) &&
                  meet(before.sides[partner].end + moved, next.sides[i].end);
    return stayed;
  };
  // Single sides often lie where another one was before, by coincidence. So the match by place only counts if half of the outline has
  // stayed in it, and two sides more than in the match by direction.
  const size_t stayed = countStayed(byPlace);
  return 2 * stayed >= count && stayed >= countStayed(match) + 2 ? byPlace : match;
}

// True if most corners of one outline are in the same places as corners of the other.
bool hasStayed(const ClosedOutline& before, const ClosedOutline& after)
{
  const auto isAtOldCorner = [&](const ClosedOutline::Side& side) {
    return std::any_of(before.sides.begin(), before.sides.end(),
                       [&](const ClosedOutline::Side& old) { return old.start.distanceTo(side.start) < kSamePlace; });
  };
  return 2 * static_cast<size_t>(std::count_if(after.sides.begin(), after.sides.end(), isAtOldCorner)) >
         std::min(before.sides.size(), after.sides.size());
}

// Pairs the remaining corners. If there are as many of them between two paired corners as before, they are the same ones, however
// far they have moved.
void pairTheRest(std::vector<int>& partners, int oldCount)
{
  const int count = static_cast<int>(partners.size());
  const auto wrapped = [](int corner, int all) { return (corner % all + all) % all; };
  for (int from = 0; from < count; ++from)
  {
    int length = 1;
    while (partners[(from + length) % count] < 0)
      ++length;
    const int first = partners[from], last = partners[(from + length) % count];
    if (first >= 0 && (wrapped(last - first - 1, oldCount) + 1 == length))
      for (int i = 1; i < length; ++i)
        partners[(from + i) % count] = (first + i) % oldCount;
  }
}

// True if the outline was only moved, rotated, scaled or mirrored: its corners are in the same order, and their distances in the
// same proportions.
bool isMoved(const ClosedOutline& before, const ClosedOutline& after)
{
  const auto pointsOf = [](const ClosedOutline& outline) {
    std::vector<VxGePoint3d> points;
    for (const ClosedOutline::Side& side : outline.sides)
      points.insert(points.end(), {side.start, side.middle});
    return points;
  };
  const auto lengthOf = [](const ClosedOutline& outline) {
    double length = 0;
    for (const ClosedOutline::Side& side : outline.sides)
      length += side.length();
    return length;
  };
  const double length = lengthOf(before), factor = length > 0 ? lengthOf(after) / length : 0;
  const std::vector<VxGePoint3d> old = pointsOf(before), next = pointsOf(after);
  if (old.size() != next.size() || factor == 0)
    return false;
  constexpr size_t kEnough = 6;   // three corners and what is between them fix the place of all others
  for (size_t i = 0; i < std::min(old.size(), kEnough); ++i)
    for (size_t j = 0; j < old.size(); ++j)
      if (std::abs(old[i].distanceTo(old[j]) * factor - next[i].distanceTo(next[j])) > kSamePlace * length * factor)
        return false;
  return true;
}

bool isMoved(const std::vector<ClosedOutline>& before, const std::vector<ClosedOutline>& after)
{
  return std::equal(before.begin(), before.end(), after.begin(), after.end(),
                    [](const ClosedOutline& one, const ClosedOutline& other) { return isMoved(one, other); });
}

std::vector<OutlineMatch> inOrder(const std::vector<ClosedOutline>& outlines)
{
  std::vector<OutlineMatch> matches(outlines.size());
  for (size_t i = 0; i < outlines.size(); ++i)
  {
    matches[i].before = matches[i].after = static_cast<int>(i);
    matches[i].partners.resize(outlines[i].sides.size());
    std::iota(matches[i].partners.begin(), matches[i].partners.end(), 0);
  }
  return matches;
}

}   // namespace

std::vector<OutlineMatch> matchOutlines(const ProfileOutlines& before, const ProfileOutlines& after)
{
  std::vector<OutlineMatch> matches;
  const std::vector<ClosedOutline>&old = before.all(), &next = after.all();
  if (old.empty() || next.empty())
    return matches;
  // How far the whole profile was moved.
  VxGeVector3d moved;
  // Matches two outlines. Returns how far the corners have moved beyond that.
  const auto add = [&](int oldOne, int newOne) {
    double least = HUGE_VAL;
    OutlineMatch match = matchCorners(old[oldOne], next[newOne], moved, least);
    const VxGeVector3d between = next[newOne].centre() - old[oldOne].centre();
    if (OutlineMatch other = hasStayed(old[oldOne], next[newOne])
                               ? OutlineMatch()
                               : matchCorners(old[oldOne], next[newOne], between, least);
        !other.partners.empty())
    {
      match = std::move(other);
      if (matches.empty())
        moved = between;
    }
    match = matchSizes(old[oldOne], next[newOne], moved, std::move(match));
    pairTheRest(match.partners, static_cast<int>(old[oldOne].sides.size()));
    match.before = oldOne;
    match.after = newOne;
    matches.push_back(std::move(match));
    return least;
  };
  if (add(0, 0) > kSamePlace * old.size() * old[0].sides.size() && isMoved(old, next))
    return inOrder(old);

  const auto centresOf = [](const std::vector<ClosedOutline>& outlines) {
    std::vector<VxGePoint3d> centres;
    for (const ClosedOutline& outline : outlines)
      centres.push_back(outline.centre());
    return centres;
  };
  const std::vector<VxGePoint3d> oldCentres = centresOf(old), newCentres = centresOf(next);
  // Counts the holes that are where old ones would be after such a move.
  const auto countMet = [&](const VxGeVector3d& way) {
    int count = 0;
    for (size_t i = 1; i < old.size(); ++i)
      for (size_t j = 1; j < next.size(); ++j)
        count += meet(oldCentres[i] + way, newCentres[j]);
    return count;
  };
  // The holes may have stayed while the outline around them got another size.
  const bool haveStayed = countMet({}) > countMet(moved);

  // A hole corresponds to an old one if it touches the old place, or if it has the same size and number of sides.
  struct Pair
  {
    double distance;
    int before, after;
    bool operator<(const Pair& other) const { return distance < other.distance; }
  };
  std::vector<Pair> pairs;
  for (size_t i = 1; i < old.size(); ++i)
    for (size_t j = 1; j < next.size(); ++j)
    {
      // A hole that has stayed takes precedence over one that would be here if it had moved with the outline.
      const bool isInPlace = haveStayed && meet(oldCentres[i], newCentres[j]);
      const double distance = isInPlace ? -1 : (oldCentres[i] + moved).distanceTo(newCentres[j]), size = old[i].size(),
                   newSize = next[j].size();
      if (distance < (size + newSize) / 2 ||
          (old[i].sides.size() == next[j].sides.size() && std::abs(size - newSize) < kSamePlace * (1 + size)))
        pairs.push_back({distance, static_cast<int>(i), static_cast<int>(j)});
    }
  std::sort(pairs.begin(), pairs.end());
  std::vector<bool> isOldTaken(old.size()), isNewTaken(next.size());
  for (const Pair& pair : pairs)
    if (!isOldTaken[pair.before] && !isNewTaken[pair.after])
    {
      isOldTaken[pair.before] = isNewTaken[pair.after] = true;
      add(pair.before, pair.after);
    }
  return matches;
}
