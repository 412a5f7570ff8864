// Counts entities that nothing else tells apart, such as the two rims of a hole through a sphere: both lie between the same two
// faces.
//
// The order of the body depends on positions on its first face, which change if the hole moves around on the sphere. So the rims
// are counted along a parameter line of a face beside them: here along the wall of the hole, which moves with it.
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

// Returns the face on which the part is measured: the part itself, if it is a face, or the adjacent face that has the names in
// `record.around[side]`. Null if there is none.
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

// Returns the parameters of a vertex, or of several points along an edge. The results are kept: on a spline surface each takes long
// to find, and they are needed again for every entity that is counted with this one.
const std::vector<BodyNames::FaceParameters>& BodyNames::parametersOn(const ENTITY* face, int part) const
{
  constexpr int kSteps = 4;
  const auto [known, isNew] = m_parameters.try_emplace({face, part});
  std::vector<FaceParameters>& all = known->second;
  if (!isNew)
    return all;
  const auto add = [&](const VxGePoint3d& point) {
    if (FaceParameters at; VxKelFace(face).paramOf(point, at.u, at.v))
      all.push_back(at);
  };
  if (m_parts[part].kind == SubentKind::vertex)
    add(VxKelVertex(m_parts[part].entity).getPoint());
  const VxKelEdge edge(m_parts[part].entity);
  double first = 0, last = 0;
  VxGePoint3d point;
  if (m_parts[part].kind == SubentKind::edge && edge.getParamRange(first, last))
    for (int i = 0; i <= kSteps; ++i)
      if (edge.evaluate(first + (last - first) * i / kSteps, point) >= 0)
        add(point);
  return all;
}

// Finds the extent of the group along a parameter line. Lines 1 and 2 are u and v of the face at side 0, lines 3 and 4 those at
// side 1, and so on. Periodic directions are left out, because they have no beginning to count from.
void BodyNames::measure(Group& group, const PersSubentRecord& record, uint32_t line) const
{
  const bool isAlongV = line % 2 == 0;
  for (const int part : group.parts)
  {
    const VxKelFace face(faceBeside(part, record, (line - 1) / 2));
    if (face.isNull() || (isAlongV ? face.getPeriodV() : face.getPeriodU()) > 0)
      continue;
    for (const int number : m_parts[part].kind == SubentKind::face ? m_parts[part].contextVia : std::vector<int>{part})
      for (const FaceParameters& at : parametersOn(face.entity(), number))
      {
        group.low = std::min(group.low, isAlongV ? at.v : at.u);
        group.high = std::max(group.high, isAlongV ? at.v : at.u);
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

// Chooses the parameter line that separates the entities by the widest gaps.
void BodyNames::countAlongLine(const ENTITY* entity, PersSubentRecord& record) const
{
  const int number = numberOf(entity);
  const std::vector<int> tied = closest(candidatesFor(record), record);
  if (tied.size() < 2 || tied.size() > kMostCounted || !contains(tied, number))   // others may match its record better
    return;
  double widest = 0.01;   // least gap, as a share of the whole extent
  const size_t sides = record.kind == SubentKind::face ? 1 : record.around.size();
  for (uint32_t line = 1; line <= 2 * sides; ++line)
  {
    const std::vector<Group> groups = groupsAlong(line, tied, record);
    double gap = groups.size() > 1 ? HUGE_VAL : 0;
    for (size_t i = 1; i < groups.size(); ++i)
      gap = std::min(gap, groups[i].low - groups[i - 1].high);
    const double whole = groups.back().high - groups.front().low;
    if (whole <= 0 || gap <= widest * whole)   // also avoids a division by zero, which the host may trap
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

// Keeps the part with the recorded rank among the tied ones or, if their number has changed, those of the recorded chain. Keeps all
// if the number of chains has changed as well.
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

// Groups the edges into connected chains. A rim may consist of several edges, because the seam of a face divides it at an arbitrary
// place.
std::vector<std::vector<int>> BodyNames::runsOf(const std::vector<int>& edges) const
{
  std::map<int, std::vector<int>> edgesAt;
  for (int edge : edges)
    for (int end : m_parts[edge].contextVia)
      edgesAt[end].push_back(edge);
  std::vector<std::vector<int>> runs;
  for (std::set<int> left(edges.begin(), edges.end()); !left.empty(); std::sort(runs.back().begin(), runs.back().end()))
  {
    std::vector<int>& run = runs.emplace_back(1, *left.begin());
    left.erase(run[0]);
    for (size_t i = 0; i < run.size(); ++i)
      for (int end : m_parts[run[i]].contextVia)
        for (int other : edgesAt[end])
          if (left.erase(other))
            run.push_back(other);
  }
  return runs;
}

}   // namespace PersSubentNaming
