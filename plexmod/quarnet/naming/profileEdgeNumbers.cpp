#include "profileEdgeNumbers.h"

#include "body/namedXData.h"
#include "namingKel.h"
#include "profileOutlines.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t* record = L"VxDbProfileEdgeNumbers";
constexpr size_t mostNumbers = 8;   // of one edge, that has been divided and joined again and again

}   // namespace

// --- extended data: the next number; for each edge: how many, these, those of its corners

ProfileEdgeNumbers::ProfileEdgeNumbers(const VxDbObject& owner)
{
  const NamedXData data(owner, record);
  size_t at = 0;
  const auto next = [&] { return static_cast<UInt32>(data.at<Int32>(at++)); };
  m_next = next();
  while (at < data.count())
  {
    const UInt32 count = next();
    if (count == 0 || count > mostNumbers)   // not ours
    {
      m_edges.clear();
      return;
    }
    Edge& edge = m_edges.emplace_back();
    for (UInt32 i = 0; i < count; ++i)
      edge.own.push_back(next());
    edge.start = next();
    edge.end = next();
  }
}

ErrorStatus ProfileEdgeNumbers::write(VxDbObject& owner) const
{
  std::vector<VxResValue> values;
  const auto add = [&values](size_t number) { values.push_back(static_cast<Int32>(number)); };
  if (!m_edges.empty())
    add(m_next);
  for (const Edge& edge : m_edges)
  {
    add(edge.own.size());
    std::for_each(edge.own.begin(), edge.own.end(), add);
    add(edge.start);
    add(edge.end);
  }
  return NamedXData::write(owner, record, values);
}

// --- as names have them

ProfileEdgeNumbers::Edges ProfileEdgeNumbers::byPlace(const ProfileOutlines& profile)
{
  Edges edges(profile.edgeCount());
  UInt32 corner = 0;
  for (const ProfileOutline& outline : profile.all())
  {
    const UInt32 first = corner, count = static_cast<UInt32>(outline.sides.size());
    for (const ProfileOutline::Side& side : outline.sides)
    {
      const UInt32 own = corner++;
      if (side.edge >= 0)
        edges[side.edge] = {{static_cast<UInt32>(side.edge)}, own, first + (own - first + 1) % count};
    }
  }
  return edges;
}

VxArray<UInt32> ProfileEdgeNumbers::ids(const BODY* profile) const
{
  const ProfileOutlines outlines(profile);
  const Edges& edges = m_edges.size() == outlines.edgeCount() ? m_edges : byPlace(outlines);
  size_t most = 0;
  for (const Edge& edge : edges)
    most = std::max(most, edge.own.size());
  VxArray<UInt32> ids;
  for (size_t round = 0; round < most; ++round)
    for (const Edge& edge : edges)
      ids.append(edge.own[round < edge.own.size() ? round : 0]);
  for (UInt32 Edge::*corner : {&Edge::start, &Edge::end})
    for (const Edge& edge : edges)
      ids.append(edge.*corner | PersSubentNaming::kProfileCorner);
  return ids;
}

// --- another profile

// Gives the edges of the new profile their numbers, outline by outline.
class ProfileEdgeNumbers::Heirs
{
public:
  Heirs(const Edges& old, size_t count, UInt32& next) : m_old(old), m_next(next), m_edges(count) {}

  void take(const ProfileOutline& before, const ProfileOutline& after, const OutlineMatch& match)
  {
    const int count = static_cast<int>(after.sides.size()), oldCount = static_cast<int>(before.sides.size());
    std::vector<UInt32> corners;
    for (const int partner : match.partners)
      corners.push_back(partner < 0 ? m_next++ : cornerOf(before, partner));
    for (int from = 0; from < count; ++from)
    {
      if (match.partners[from] < 0)
        continue;
      // From one corner that has stayed to the next.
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
      if (const int edge = after.sides[i].edge; edge >= 0)
      {
        m_edges[edge].start = corners[match.isReversed ? (i + 1) % count : i];
        m_edges[edge].end = corners[match.isReversed ? i : (i + 1) % count];
      }
  }

  void takeNew(const ProfileOutline& outline)
  {
    const UInt32 first = m_next;
    for (const ProfileOutline::Side& side : outline.sides)
    {
      const UInt32 corner = m_next++;
      if (side.edge < 0)
        continue;
      m_edges[side.edge].start = corner;
      m_edges[side.edge].end = &side == &outline.sides.back() ? first : m_next;
    }
  }

  Edges finish()
  {
    for (Edge& edge : m_edges)
      if (edge.own.empty())
        edge.own.push_back(m_next++);
    return std::move(m_edges);
  }

private:
  using Side = ProfileOutline::Side;
  struct Stretch
  {
    std::vector<const Side*> before, after;
  };

  UInt32 cornerOf(const ProfileOutline& outline, int corner) const
  {
    const int edge = outline.sides[corner].edge;
    return edge < 0 ? m_old[outline.sides[corner - 1].edge].end : m_old[edge].start;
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
      // A piece can be told from the others.
      if (!own.empty() && std::count(sources.begin(), sources.end(), sources[i]) > 1)
        own.push_back(m_next++);
      if (own.size() > mostNumbers)
        own.erase(own.begin() + 1, own.end() - (mostNumbers - 1));
    }
  }

  // The old sides that one of the new ones goes on from, the longest first.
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
    if (place == 0 || place == last)
      return {place == 0 ? before.front() : before.back()};
    return {};
  }

  const Edges& m_old;
  UInt32& m_next;
  Edges m_edges;
};

void ProfileEdgeNumbers::follow(const BODY* before, const BODY* after)
{
  const ProfileOutlines old(before), next(after);
  if (m_edges.size() != old.edgeCount())
    m_edges = byPlace(old);
  m_next = std::max(m_next, old.cornerCount());
  Heirs heirs(m_edges, next.edgeCount(), m_next);
  std::vector<bool> isTaken(next.all().size());
  for (const OutlineMatch& match : matchOutlines(old, next))
  {
    const ProfileOutline& outline = next.all()[match.after];
    heirs.take(old.all()[match.before], match.isReversed ? outline.reversed() : outline, match);
    isTaken[match.after] = true;
  }
  for (size_t i = 0; i < isTaken.size(); ++i)
    if (!isTaken[i])
      heirs.takeNew(next.all()[i]);
  m_edges = heirs.finish();
  if (m_edges == byPlace(next) && m_next <= next.cornerCount())
    m_edges.clear();
}
