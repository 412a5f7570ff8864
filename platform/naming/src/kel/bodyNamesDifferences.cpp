// Distinguishes entities that have the same names or lie between the same neighbours: by the names beside and beyond them, and by
// the order of their neighbours. Entities that agree in all of this are ranked (bodyNamesRanks.cpp).
//
// The order is needed where a hole is open to the side of a body, because the same three faces meet at both corners of the opening.
// Seen from outside, they follow each other clockwise around one corner and counterclockwise around the other, however the body was
// made. Only mirroring reverses this, at all vertices of the body alike. So a few other vertices are recorded, which show later
// whether the body was mirrored.
// recognised.
#include "bodyNames.h"
#include "entityNames.h"

#include <algorithm>
#include <iterator>

using VxModeler::Topo::VxKelCoedge;

namespace PersSubentNaming {
namespace {

constexpr size_t kMostTied = 16;   // more are a pattern, whose members have the same surroundings
constexpr size_t kMostPairs = 16, kWitnesses = 4, kMostCorners = 64;   // limits of the search

template<class Items, class Item>
bool contains(const Items& items, const Item& item)
{
  return std::find(items.begin(), items.end(), item) != items.end();
}

}   // namespace

// --- beside and beyond ---

std::set<ExplicitId> BodyNames::namesBeside(int part) const
{
  std::set<ExplicitId> names;
  for (const int other : contextOf(part))
    std::copy_if(m_parts[other].names.begin(), m_parts[other].names.end(), std::inserter(names, names.end()),
                 [](const ExplicitId& name) { return !isOfCorner(name); });
  for (const int end : m_parts[part].contextVia)
    for (const ExplicitId& corner : cornersOf(m_parts[end]))
      names.insert(corner);
  return names;
}

bool BodyNames::resemblesOther(const PersSubentRecord& record, int part, Certainty sure) const
{
  const std::vector<ExplicitIds>& others = record.differences;
  std::set<ExplicitId> beside = others.empty() ? std::set<ExplicitId>() : namesBeside(part);
  // The entity was the only one with these names, so another piece of it may lie beside the part.
  if (record.count == 1)
    for (const ExplicitId& name : record.own)
      beside.erase(name);
  const auto isBeside = [&beside](const ExplicitId& name) { return beside.count(name) > 0; };
  // True if the entity with this name, which lay beside the part, may have been joined with the part or with a face around it.
  const auto wasJoined = [&](const ExplicitId& name) {
    const std::vector<int>& around = m_parts[part].around;
    return !isOfCorner(name) && !isOwnOf(record, name) &&
           (contains(m_parts[part].names, name) ||
            std::any_of(around.begin(), around.end(), [&](int face) { return contains(m_parts[face].names, name); }));
  };
  for (size_t i = 0; i + 1 < others.size(); i += 2)
  {
    const ExplicitIds &theirs = others[i], &own = others[i + 1];
    if (std::any_of(theirs.begin(), theirs.end(), isBeside) && std::none_of(own.begin(), own.end(), isBeside) &&
        (sure == Certainty::likely || (!own.empty() && std::none_of(own.begin(), own.end(), wasJoined))))
      return true;
  }
  return false;
}

std::vector<std::set<ExplicitId>> BodyNames::namesBeyond(const std::vector<int>& parts) const
{
  const auto isAroundAll = [&](int face) {
    return std::all_of(parts.begin(), parts.end(), [&](int part) { return contains(m_parts[part].around, face); });
  };
  std::vector<std::set<ExplicitId>> all;
  for (const int part : parts)
  {
    std::set<ExplicitId>& names = all.emplace_back();
    const auto addCornersAt = [&](const std::vector<int>& others) {
      for (const int other : others)
        for (const ExplicitId& corner : cornersOf(m_parts[other]))
          names.insert(corner);
    };
    addCornersAt(m_parts[part].contextVia);
    for (const int face : m_parts[part].kind == SubentKind::face ? std::vector<int>{part} : m_parts[part].around)
    {
      if (isAroundAll(face))
        continue;
      for (const int other : contextOf(face))
        if (!m_parts[other].names.empty())
          names.insert(m_parts[other].names.front());
      addCornersAt(m_parts[face].contextVia);
      for (const int edge : m_parts[face].contextVia)
        addCornersAt(m_parts[edge].contextVia);
    }
  }
  return all;
}

void BodyNames::addDifferences(const ENTITY* entity, PersSubentRecord& record) const
{
  std::vector<int> tied = candidatesFor(record, Names::some);
  if (tied.size() < 2 || tied.size() > kMostTied)
    return;
  const std::set<ExplicitId> beside = namesBeside(numberOf(entity));
  const auto leftOf = [](const std::set<ExplicitId>& names, const std::set<ExplicitId>& others) {
    constexpr size_t kEnough = 4;
    ExplicitIds left;
    std::set_difference(names.begin(), names.end(), others.begin(), others.end(), std::back_inserter(left));
    left.resize(std::min(left.size(), kEnough));
    return left;
  };
  for (const int other : tied)
  {
    const std::set<ExplicitId> names = namesBeside(other);
    if (ExplicitIds alone = leftOf(names, beside), missing = leftOf(beside, names);
        !alone.empty() && (!missing.empty() || record.ties > 1))
      record.differences.insert(record.differences.end(), {std::move(alone), std::move(missing)});
  }
  if (record.ties > 1)
    tied = closest(tied, record);
  const size_t own = std::find(tied.begin(), tied.end(), numberOf(entity)) - tied.begin();
  if (own == tied.size())   // others may match its record better
    return;
  std::vector<std::set<ExplicitId>> names = namesBeyond(tied);
  for (size_t i = 0; i < tied.size(); ++i)
    if (i != own)
      for (const ExplicitId& name : names[i])
        names[own].erase(name);
  record.furtherContext.assign(names[own].begin(), names[own].end());
  record.neighbourOrder = ownNeighbourPairs(numberOf(entity), tied, Direction::forward);
  const std::vector<ExplicitIds> corners =
    record.neighbourOrder.empty() ? std::vector<ExplicitIds>() : mirrorWitnesses();
  record.neighbourOrder.insert(record.neighbourOrder.end(), corners.begin(), corners.end());
  countAlongLine(entity, record);
}

ExplicitIds BodyNames::uniqueNeighbourPair(const ENTITY* entity, const PersSubentRecord& record, bool isMirrored) const
{
  const std::vector<int> tied = candidatesFor(record);
  if (tied.size() < 2 || tied.size() > kMostTied)
    return {};
  const std::vector<ExplicitIds> pairs =
    ownNeighbourPairs(numberOf(entity), tied, isMirrored ? Direction::backward : Direction::forward);
  return pairs.empty() ? ExplicitIds() : *std::min_element(pairs.begin(), pairs.end());
}

// --- order of neighbours ---

// Returns the face on the other side of the coedge's edge, or the edge itself if not exactly two faces meet there.
int BodyNames::across(const ENTITY* coedge) const
{
  const int face = numberOf(VxKelCoedge(coedge).getFace().entity()),
            edge = numberOf(VxKelCoedge(coedge).getEdge().entity());
  if (edge < 0)
    return -1;
  const std::vector<int>& faces = m_parts[edge].around;
  return faces.size() != 2 ? edge : faces[0] == face ? faces[1] : faces[0];
}

// Returns the pairs of neighbours that follow each other around the part.
std::vector<std::pair<int, int>> BodyNames::neighbourPairsAt(int number, Direction direction) const
{
  const Part& part = m_parts[number];
  std::vector<COEDGE*> coedges;
  if (part.kind == SubentKind::face)
    for (const VxModeler::Topo::VxKelLoop& loop : VxModeler::Topo::VxKelFace(part.entity).getLoops())
    {
      std::vector<COEDGE*> ofLoop;
      VxModeler::Query::getCoedges(loop.entity(), ofLoop);
      coedges.insert(coedges.end(), ofLoop.begin(), ofLoop.end());
    }
  else
    VxModeler::Query::getCoedges(part.entity, coedges);

  std::vector<std::pair<int, int>> pairs;
  for (const COEDGE* const entity : coedges)
  {
    const VxKelCoedge coedge(entity);
    if (part.kind == SubentKind::vertex)
    {
      VERTEX* ends[2] = {};
      VxModeler::Query::getEdgeVertices(coedge.getEdge().entity(), ends[0], ends[1]);
      if (ends[coedge.isReversed() == (direction == Direction::backward)] != part.entity)
        continue;
    }
    const int first = part.kind == SubentKind::face ? across(entity) : numberOf(coedge.getFace().entity()),
              next = across((direction == Direction::forward ? coedge.getNext() : coedge.getPrev()).entity());
    if (first >= 0 && next >= 0 && first != next && !m_parts[first].names.empty() && !m_parts[next].names.empty())
      pairs.emplace_back(first, next);
  }
  return pairs;
}

bool BodyNames::hasNeighbourPair(int part, const ExplicitIds& pair, Direction direction) const
{
  const std::vector<std::pair<int, int>> pairs = neighbourPairsAt(part, direction);
  return pair.size() == 2 && std::any_of(pairs.begin(), pairs.end(), [&](const std::pair<int, int>& one) {
           return contains(m_parts[one.first].names, pair[0]) && contains(m_parts[one.second].names, pair[1]);
         });
}

// Returns a name of each of the three faces at the vertex, in their order around it. Empty if their number is not three.
ExplicitIds BodyNames::cornerAt(int vertex) const
{
  const std::vector<std::pair<int, int>> pairs = neighbourPairsAt(vertex, Direction::forward);
  if (pairs.size() != 3)
    return {};
  const int third = pairs[pairs[1].first == pairs[0].second ? 1 : 2].second;
  return {m_parts[pairs[0].first].names.front(), m_parts[pairs[0].second].names.front(), m_parts[third].names.front()};
}

// Returns 1 if the three faces follow each other in this order around some vertex, -1 if they do so in reverse, 0 if neither or
// both.
int BodyNames::handednessOf(const ExplicitIds& corner) const
{
  bool found[2] = {};
  for (const int vertex : fewestBeside({{corner[0]}, {corner[1]}, {corner[2]}}))
    if (m_parts[vertex].kind == SubentKind::vertex)
      for (const Direction direction : {Direction::forward, Direction::backward})
        found[direction == Direction::backward] |= hasNeighbourPair(vertex, {corner[0], corner[1]}, direction) &&
                                                   hasNeighbourPair(vertex, {corner[1], corner[2]}, direction) &&
                                                   hasNeighbourPair(vertex, {corner[2], corner[0]}, direction);
  return found[0] - found[1];
}

std::vector<ExplicitIds> BodyNames::ownNeighbourPairs(int number, const std::vector<int>& tied,
                                                      Direction direction) const
{
  std::vector<ExplicitIds> pairs;
  std::vector<std::pair<int, int>> all = neighbourPairsAt(number, direction);
  all.resize(std::min(all.size(), kMostPairs));
  for (const auto& [first, next] : all)
  {
    const ExplicitIds pair = {m_parts[first].names.front(), m_parts[next].names.front()};
    if (std::none_of(tied.begin(), tied.end(),
                     [&](int other) { return other != number && hasNeighbourPair(other, pair, direction); }))
      pairs.push_back(pair);
  }
  return pairs;
}

// Takes vertices from both ends of the body's list in turn, so that not all belong to one feature, which may change or disappear as
// a whole.
std::vector<ExplicitIds> BodyNames::mirrorWitnesses() const
{
  std::vector<ExplicitIds> found;
  size_t first = 0, last = m_parts.size();
  while (first < last && m_parts[first].kind != SubentKind::vertex)
    ++first;
  for (size_t tried = 0; first < last && tried < kMostCorners && found.size() < kWitnesses;)
  {
    const size_t vertex = found.size() % 2 ? first++ : --last;
    const ExplicitIds corner = cornerAt(static_cast<int>(vertex));
    tried += !corner.empty();
    if (!corner.empty() && handednessOf(corner) > 0)
      found.push_back(corner);
  }
  return found;
}

bool BodyNames::hasAnyNeighbourPair(int part, const std::vector<ExplicitIds>& pairs, Direction direction) const
{
  return std::any_of(pairs.begin(), pairs.end(),
                     [=](const ExplicitIds& pair) { return hasNeighbourPair(part, pair, direction); });
}

std::optional<BodyNames::Direction> BodyNames::directionOf(const std::vector<ExplicitIds>& pairs) const
{
  int handedness = 0;
  for (const ExplicitIds& corner : pairs)
    if (corner.size() == 3)
      handedness += handednessOf(corner);
  return handedness == 0 ? std::optional<Direction>() : handedness > 0 ? Direction::forward : Direction::backward;
}

// --- narrowing ---

// Removes the parts that are clearly not the described entity but one of the others in the record.
std::vector<int> BodyNames::withoutClearOthers(std::vector<int> parts, const PersSubentRecord& record,
                                               bool isKnownToBeMirrored) const
{
  std::optional<Direction> direction = directionOf(record.neighbourOrder);
  if (!direction && isKnownToBeMirrored)
    direction = Direction::backward;
  const auto isOther = [&](int part) {
    const bool hasOrder = direction && hasAnyNeighbourPair(part, record.neighbourOrder, *direction),
               hasReverseOrder =
                 direction &&
                 hasAnyNeighbourPair(part, record.neighbourOrder,
                                     *direction == Direction::forward ? Direction::backward : Direction::forward);
    if (hasOrder != hasReverseOrder && (hasReverseOrder || record.kind == SubentKind::vertex))
      return hasReverseOrder;   // the order of neighbours outweighs what lies beside it now
    return resemblesOther(record, part, Certainty::clearly);
  };
  parts.erase(std::remove_if(parts.begin(), parts.end(), isOther), parts.end());
  return parts;
}

// Removes the parts that resemble one of the other entities in the record, unless all parts do. The resemblance is no proof if the
// other entity had all neighbours of the described one and some more: the described one may have got these since.
void BodyNames::removeLikelyOthers(std::vector<int>& parts, const PersSubentRecord& record) const
{
  const auto unlikely = std::stable_partition(
    parts.begin(), parts.end(), [&](int part) { return !resemblesOther(record, part, Certainty::likely); });
  if (unlikely != parts.begin())
    parts.erase(unlikely, parts.end());
}

void BodyNames::keepNear(std::vector<int>& parts, const ExplicitIds& further) const
{
  const std::vector<std::set<ExplicitId>> names = namesBeyond(parts);
  std::vector<int> near;
  for (size_t i = 0; i < parts.size(); ++i)
    if (std::any_of(further.begin(), further.end(), [&](const ExplicitId& name) { return names[i].count(name); }))
      near.push_back(parts[i]);
  if (!near.empty())
    parts = near;
}

}   // namespace PersSubentNaming
