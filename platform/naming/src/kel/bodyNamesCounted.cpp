// What nothing else tells apart is counted: both rims of a hole through a ball lie between the same two faces.
//
// The order of the body goes by places on its first face, and a hole may move around on a ball. So the rims are counted along a
// line on one of the faces beside them, here along the wall of the hole, which takes its lines with it wherever it goes.
#include "bodyNames.h"
#include "entityNames.h"

#include <algorithm>
#include <cmath>
#include <map>

using namespace VxModeler::Topo;

namespace PersSubentNaming {
namespace {

constexpr size_t kMostCounted = 16;

bool contains(const std::vector<int>& parts, int part)
{
  return std::find(parts.begin(), parts.end(), part) != parts.end();
}

}   // namespace

// Its own, or the one beside it that the record speaks of in this place.
const ENTITY* BodyNames::faceBeside(int number, const PersSubentRecord& record, size_t side) const
{
  const Part& part = m_parts[number];
  if (part.kind == SubentKind::face)
    return part.entity;
  const ExplicitIds wanted = side < record.around.size() ? record.around[side] : ExplicitIds();
  for (const int other : part.around)
    for (const ExplicitId& name : m_parts[other].names)
      if (m_parts[other].kind == SubentKind::face && !isOfCorner(name) &&
          std::find(wanted.begin(), wanted.end(), name) != wanted.end())
        return m_parts[other].entity;
  return nullptr;
}

// Of an edge some along it. On a free form each takes long to find, and all that are counted together ask for those of the others.
const std::vector<BodyNames::Place>& BodyNames::placesOn(const ENTITY* face, int part) const
{
  constexpr int steps = 4;   // along an edge
  const auto [known, isNew] = m_places.try_emplace({face, part});
  std::vector<Place>& places = known->second;
  if (!isNew)
    return places;
  const auto add = [&](const VxGePoint3d& point) {
    if (Place place; VxKelFace(face).paramOf(point, place.u, place.v))
      places.push_back(place);
  };
  if (m_parts[part].kind == SubentKind::vertex)
    add(VxKelVertex(m_parts[part].entity).getPoint());
  const VxKelEdge edge(m_parts[part].entity);
  double first = 0, last = 0;
  VxGePoint3d point;
  if (m_parts[part].kind == SubentKind::edge && edge.getParamRange(first, last))
    for (int i = 0; i <= steps; ++i)
      if (edge.evaluate(first + (last - first) * i / steps, point) >= 0)
        add(point);
  return places;
}

// Lines are those of u and v on each side in turn, from 1. One that runs in a circle begins nowhere.
void BodyNames::measure(Group& group, const PersSubentRecord& record, uint32_t line) const
{
  const bool isAlongV = line % 2 == 0;
  for (const int part : group.parts)
  {
    const VxKelFace face(faceBeside(part, record, (line - 1) / 2));
    if (face.isNull() || (isAlongV ? face.getPeriodV() : face.getPeriodU()) > 0)
      continue;
    for (const int number : m_parts[part].kind == SubentKind::face ? m_parts[part].next : std::vector<int>{part})
      for (const Place& place : placesOn(face.entity(), number))
      {
        group.low = std::min(group.low, isAlongV ? place.v : place.u);
        group.high = std::max(group.high, isAlongV ? place.v : place.u);
      }
  }
}

std::vector<BodyNames::Group> BodyNames::groupsAlong(uint32_t line, const std::vector<int>& tied,
                                                     const PersSubentRecord& record) const
{
  std::vector<Group> groups;
  if (record.kind == SubentKind::edge)
    for (std::vector<int>& run : runsOf(tied))
      groups.push_back({std::move(run)});
  else
    for (const int part : tied)
      groups.push_back({{part}});
  for (Group& group : groups)
    measure(group, record, line);
  std::stable_sort(groups.begin(), groups.end(),
                   [](const Group& one, const Group& other) { return one.low < other.low; });
  return groups;
}

// The line on which they lie farthest apart.
void BodyNames::countAlongLine(const ENTITY* entity, PersSubentRecord& record) const
{
  const int number = numberOf(entity);
  const std::vector<int> tied = closest(candidatesFor(record), record);
  if (tied.size() < 2 || tied.size() > kMostCounted || !contains(tied, number))   // others may fit its names better
    return;
  double widest = 0.01;   // as a share of the whole
  const size_t sides = record.kind == SubentKind::face ? 1 : record.around.size();
  for (uint32_t line = 1; line <= 2 * sides; ++line)
  {
    const std::vector<Group> groups = groupsAlong(line, tied, record);
    double gap = groups.size() > 1 ? HUGE_VAL : 0;
    for (size_t i = 1; i < groups.size(); ++i)
      gap = std::min(gap, groups[i].low - groups[i - 1].high);
    const double whole = groups.back().high - groups.front().low;
    if (whole <= 0 || gap <= widest * whole)   // the host may have traps for a division by nothing
      continue;
    widest = gap / whole;
    record.line = line;
    record.runs = static_cast<uint32_t>(groups.size());
    record.rank = 0;
    for (record.rankOfRun = 0; !contains(groups[record.rankOfRun].parts, number); ++record.rankOfRun)
      record.rank += static_cast<uint32_t>(groups[record.rankOfRun].parts.size());
    const std::vector<int>& own = groups[record.rankOfRun].parts;
    record.rank += static_cast<uint32_t>(std::find(own.begin(), own.end(), number) - own.begin());
  }
}

// By its place among those that have the same around them.
void BodyNames::keepRanked(std::vector<int>& parts, std::vector<int> tied, const PersSubentRecord& record) const
{
  std::vector<std::vector<int>> runs;
  if (record.line)
  {
    const std::vector<Group> groups = groupsAlong(record.line, tied, record);
    tied.clear();
    for (const Group& group : groups)
    {
      runs.push_back(group.parts);
      tied.insert(tied.end(), group.parts.begin(), group.parts.end());
    }
  }
  else if (record.runs)
    runs = runsOf(tied);
  std::vector<int> ranked;
  if (runs.size() != record.runs)
    return;
  if (tied.size() == record.ties && record.rank < record.ties)
    ranked = {tied[record.rank]};
  else if (record.runs > 1 && record.rankOfRun < record.runs)
    ranked = runs[record.rankOfRun];
  ranked.erase(std::remove_if(ranked.begin(), ranked.end(), [&](int part) { return !contains(parts, part); }),
               ranked.end());
  if (!ranked.empty())
    parts = ranked;
}

// The seam of a face cuts a rim into several edges, wherever it happens to cross it.
std::vector<std::vector<int>> BodyNames::runsOf(const std::vector<int>& edges) const
{
  std::map<int, std::vector<int>> edgesAt;
  for (int edge : edges)
    for (int end : m_parts[edge].next)
      edgesAt[end].push_back(edge);
  std::vector<std::vector<int>> runs;
  for (std::set<int> left(edges.begin(), edges.end()); !left.empty(); std::sort(runs.back().begin(), runs.back().end()))
  {
    std::vector<int>& run = runs.emplace_back(1, *left.begin());
    left.erase(run[0]);
    for (size_t i = 0; i < run.size(); ++i)
      for (int end : m_parts[run[i]].next)
        for (int other : edgesAt[end])
          if (left.erase(other))
            run.push_back(other);
  }
  return runs;
}

}   // namespace PersSubentNaming
