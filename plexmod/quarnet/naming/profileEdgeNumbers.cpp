#include "profileEdgeNumbers.h"

#include "body/namedXData.h"
#include "namingKel.h"
#include "profileOutlines.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

constexpr size_t kMostNumbers = 8;        // limit for an edge that is divided and joined again and again
constexpr size_t kMostEdges = 1u << 17;   // limit for damaged files

}   // namespace

// --- extended data: the next unused number, then a record for each run of edges with consecutive numbers. A record consists of the
// count of edges, and for the first edge the count of its numbers, these numbers, and the number of its corner. A record of one
// edge without numbers holds the corner at the end of an open line.

const wchar_t* ProfileEdgeNumbers::record() const
{
  return m_line == Line::Profile ? L"VxDbProfileEdgeNumbers" : L"VxDbPathEdgeNumbers";
}

ProfileEdgeNumbers::ProfileEdgeNumbers(const VxDbObject& owner, Line line) : m_line(line)
{
  const NamedXData data(owner, record());
  size_t at = 0;
  const auto next = [&] { return static_cast<UInt32>(data.at<Int32>(at++)); };
  m_next = next();
  while (at < data.count())
  {
    const UInt32 length = next(), count = next();
    Edge edge;
    for (UInt32 i = 0; i < count && i < kMostNumbers; ++i)
      edge.own.push_back(next());
    edge.corner = next();
    if (length == 1 && count == 0)
    {
      m_end = edge.corner;
      continue;
    }
    if (length == 0 || length > kMostEdges - m_edges.size() || edge.own.empty() ||
        count > kMostNumbers)   // damaged data
    {
      m_edges.clear();
      return;
    }
    for (UInt32 i = 0; i < length; ++i, ++edge.own[0], ++edge.corner)
      m_edges.push_back(edge);
  }
}

ErrorStatus ProfileEdgeNumbers::write(VxDbObject& owner) const
{
  std::vector<VxResValue> values;
  const auto add = [&values](size_t number) { values.push_back(static_cast<Int32>(number)); };
  if (!m_edges.empty())
    add(m_next);
  for (size_t first = 0, length = 1; first < m_edges.size(); first += length)
  {
    const Edge& edge = m_edges[first];
    const auto countsOn = [&](const Edge& other) {
      return edge.own.size() == 1 && other == Edge{{edge.own[0] + UInt32(length)}, edge.corner + UInt32(length)};
    };
    for (length = 1; first + length < m_edges.size() && countsOn(m_edges[first + length]);)
      ++length;
    add(length);
    add(edge.own.size());
    std::for_each(edge.own.begin(), edge.own.end(), add);
    add(edge.corner);
  }
  if (m_end != kFirstEnd)
    for (const UInt32 value : {1u, 0u, m_end})
      add(value);
  return NamedXData::write(owner, record(), values);
}

// --- numbers for names

ProfileEdgeNumbers::Edges ProfileEdgeNumbers::byPlace(size_t count)
{
  Edges edges;
  for (UInt32 i = 0; i < count; ++i)
    edges.push_back({{i}, i});
  return edges;
}

bool ProfileEdgeNumbers::areFor(const BODY* profile) const
{
  return m_edges.size() == ProfileOutlines(profile).edgeCount();
}

VxArray<UInt32> ProfileEdgeNumbers::ids(const BODY* profile) const
{
  const ProfileOutlines outlines(profile);
  const Edges& edges = m_edges.size() == outlines.edgeCount() ? m_edges : byPlace(outlines.edgeCount());
  size_t most = 0;
  for (const Edge& edge : edges)
    most = std::max(most, edge.own.size());
  VxArray<UInt32> ids;
  for (size_t round = 0; round < most; ++round)
    for (const Edge& edge : edges)
      ids.append(edge.own[round < edge.own.size() ? round : 0]);
  // An edge ends where the next one begins.
  std::vector<UInt32> ends(edges.size());
  for (const ClosedOutline& outline : outlines.all())
    for (size_t i = 0; i < outline.sides.size(); ++i)
    {
      const int edge = outline.sides[i].edge, next = outline.sides[(i + 1) % outline.sides.size()].edge;
      if (edge >= 0)
        ends[edge] = next >= 0 ? edges[next].corner : m_end;
    }
  for (const Edge& edge : edges)
    ids.append(edge.corner | PersSubentNaming::kProfileCorner);
  for (const UInt32 end : ends)
    ids.append(end | PersSubentNaming::kProfileCorner);
  return ids;
}

VxArray<VxArray<UInt32>> ProfileEdgeNumbers::idsAlong(const BODY* path, bool isReversed) const
{
  const VxArray<UInt32> all = ids(path);
  const size_t count = ProfileOutlines(path).edgeCount();
  VxArray<VxArray<UInt32>> pieces;
  for (size_t i = 0; i < count; ++i)
  {
    VxArray<UInt32> numbers;
    for (size_t at = isReversed ? count - 1 - i : i; at < size_t(all.length()); at += count)
      if (const UInt32 number = all[int(at)];
          !numbers.contains(number) && (count > 1 || !(number & PersSubentNaming::kProfileCorner)))
        numbers.append(number);
    pieces.append(numbers);
  }
  return pieces;
}

// --- another profile

// Gives the edges of the new profile their numbers, outline by outline.
class ProfileEdgeNumbers::Heirs
{
public:
  Heirs(const ProfileEdgeNumbers& old, size_t count, UInt32& next)
    : m_old(old.m_edges), m_oldEnd(old.m_end), m_next(next), m_edges(count)
  {}

  void take(const ClosedOutline& before, const ClosedOutline& after, const OutlineMatch& match)
  {
    const int count = static_cast<int>(after.sides.size()), oldCount = static_cast<int>(before.sides.size());
    std::vector<UInt32> corners;
    for (const int partner : match.partners)
      corners.push_back(partner < 0 ? m_next++ : cornerOf(before, partner));
    for (int from = 0; from < count; ++from)
    {
      if (match.partners[from] < 0)
        continue;
      // Compare the sides between two consecutive corners that have a partner.
      Stretch stretch;
      int to = from;
      do
        stretch.after.push_back(&after.sides[to]);
      while (match.partners[to = (to + 1) % count] < 0);
      int old = match.partners[from];
      do
        stretch.before.push_back(&before.sides[old]);
      while ((old = (old + 1) % oldCount) != match.partners[to]);
      take(stretch);
    }
    for (int i = 0; i < count; ++i)
      beginOf(after.sides[i]) = corners[match.isReversed ? (i + 1) % count : i];
  }

  void takeNew(const ClosedOutline& outline)
  {
    for (const Side& side : outline.sides)
      beginOf(side) = m_next++;
  }

  Edges finish()
  {
    for (Edge& edge : m_edges)
      if (edge.own.empty())
        edge.own.push_back(m_next++);
    return std::move(m_edges);
  }
  UInt32 end() const { return m_end; }

private:
  using Side = ClosedOutline::Side;
  struct Stretch
  {
    std::vector<const Side*> before, after;
  };

  // Returns the number of the corner at which a side begins. The side that closes an open line begins at the end of that line.
  UInt32& beginOf(const Side& side) { return side.edge < 0 ? m_end : m_edges[side.edge].corner; }
  UInt32 cornerOf(const ClosedOutline& outline, int corner) const
  {
    const int edge = outline.sides[corner].edge;
    return edge < 0 ? m_oldEnd : m_old[edge].corner;
  }

  void take(const Stretch& stretch)
  {
    std::vector<std::vector<const Side*>> sources;
    for (size_t i = 0; i < stretch.after.size(); ++i)
      sources.push_back(sourcesOf(stretch, i));
    for (size_t i = 0; i < stretch.after.size(); ++i)
    {
      if (stretch.after[i]->edge < 0)
        continue;
      std::vector<UInt32>& own = m_edges[stretch.after[i]->edge].own;
      for (const Side* const source : sources[i])
        if (source->edge >= 0)
          for (const UInt32 number : m_old[source->edge].own)
            if (std::find(own.begin(), own.end(), number) == own.end())
              own.push_back(number);
      // A piece of a divided edge also gets a number of its own, which tells it from the other pieces.
      if (!own.empty() && std::count(sources.begin(), sources.end(), sources[i]) > 1)
        own.push_back(m_next++);
      if (own.size() > kMostNumbers)
        own.erase(own.begin() + 1, own.end() - (kMostNumbers - 1));
    }
  }

  // Returns the old sides that a new side continues, the longest first.
  static std::vector<const Side*> sourcesOf(const Stretch& stretch, size_t place)
  {
    const std::vector<const Side*>& before = stretch.before;
    const size_t last = stretch.after.size() - 1;
    if (before.size() == stretch.after.size())
      return {before[place]};
    if (last == 0)
    {
      const bool isFirstLonger = before.front()->length() >= before.back()->length();
      return {isFirstLonger ? before.front() : before.back(), isFirstLonger ? before.back() : before.front()};
    }
    for (const Side* const side : before)
      if (stretch.after[place]->liesOn(*side))
        return {side};
    if (before.size() == 1 && before.front()->start.isEqualTo(before.front()->end))
      return {before.front()};   // a full circle, of which every new side is a part
    // If a part of the neighbouring old side is left, only that part continues it, and not the new side beside it. If nothing is
    // left, it is continued by all sides that have taken its place.
    const Side* beside = place == last ? before.back() : nullptr;
    if (place == 0 || before.size() == 1)
      beside = before.front();
    if (!beside || std::any_of(stretch.after.begin(), stretch.after.end(),
                               [&](const Side* side) { return side->liesOn(*beside); }))
      return {};
    return {beside};
  }

  const Edges& m_old;
  const UInt32 m_oldEnd;
  UInt32& m_next;
  Edges m_edges;
  UInt32 m_end = kFirstEnd;
};

void ProfileEdgeNumbers::follow(const BODY* before, const BODY* after)
{
  follow(ProfileOutlines(before), ProfileOutlines(after));
}

void ProfileEdgeNumbers::follow(const ProfileOutlines& old, const ProfileOutlines& next)
{
  if (m_edges.size() != old.edgeCount())
    m_edges = byPlace(old.edgeCount());
  m_next = std::max(m_next, static_cast<UInt32>(old.edgeCount()));
  Heirs heirs(*this, next.edgeCount(), m_next);
  std::vector<bool> isTaken(next.all().size());
  for (const OutlineMatch& match : matchOutlines(old, next))
  {
    const ClosedOutline& outline = next.all()[match.after];
    heirs.take(old.all()[match.before], match.isReversed ? outline.reversed() : outline, match);
    isTaken[match.after] = true;
  }
  for (size_t i = 0; i < isTaken.size(); ++i)
    if (!isTaken[i])
      heirs.takeNew(next.all()[i]);
  m_edges = heirs.finish();
  m_end = heirs.end();
  if (m_edges == byPlace(next.edgeCount()) && m_end == kFirstEnd && m_next <= next.edgeCount())
    m_edges.clear();
}
