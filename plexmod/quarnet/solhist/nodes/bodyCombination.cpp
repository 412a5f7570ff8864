#include "bodyCombination.h"

#include "dbImpShBoolean.h"
#include "kelAttribs.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "kernel/gatewayGeometry.h"

#include <algorithm>

using VxModeler::VxApp::booleanBodies;

namespace {

constexpr double gap = 1e-5;   // between bodies that do not touch for the kernel either

bool areApart(const VxDbExtents& one, const VxDbExtents& other)
{
  const VxGeVector3d above = one.minPoint() - other.maxPoint(), below = other.minPoint() - one.maxPoint();
  return std::max({above.x, above.y, above.z, below.x, below.y, below.z}) > gap;
}

// A tool whose place is unknown, or that may change all, counts as everywhere.
VxDbExtents placeOf(VxDb::BoolOperType operation, const BODY* tool)
{
  constexpr double far = 1e20;
  VxDbExtents place;
  if (operation == VxDb::kBoolIntersect || VxDbKel::getBodyExtents(tool, place, false, false))
    place.set({-far, -far, -far}, {far, far, far});
  return place;
}

// Sides that lie in one plane may become one face.
bool areFlush(const VxDbExtents& one, const VxDbExtents& other)
{
  for (const VxGePoint3d& a : {one.minPoint(), one.maxPoint()})
    for (const VxGePoint3d& b : {other.minPoint(), other.maxPoint()})
      if (std::min({std::abs(a.x - b.x), std::abs(a.y - b.y), std::abs(a.z - b.z)}) < gap)
        return true;
  return false;
}

}   // namespace

BodyCombination::BodyCombination(ShOperand first, bool isOnlySeen) : m_made(std::move(first)), m_isOnlySeen(isOnlySeen)
{
  for (const auto& vertex : VxModeler::Topo::VxKelBody(m_made.body.get()).getVertices())
    m_lasting.push_back(vertex.getPoint());
}

// Two cuts come to the same in either order, and two additions: only a face that both have a part in would tell.
bool BodyCombination::canChangePlaces(const Tool& one, const Tool& other) const
{
  return areApart(one.place, other.place) ||
         (one.operation == other.operation && one.operation != VxDb::kBoolIntersect &&
          (m_isOnlySeen || !areFlush(one.place, other.place)));
}

bool BodyCombination::canPass(const Tool& tool, const std::vector<Tool>& row) const
{
  return std::all_of(row.begin(), row.end(), [&](const Tool& other) { return canChangePlaces(tool, other); });
}

// Once nothing is left of a body, nothing can be united with it: where that may be, no tool goes before one that was there.
size_t BodyCombination::rowFor(const Tool& tool) const
{
  size_t row = m_lasting.empty() && !m_rows.empty() ? m_rows.size() - 1 : 0;
  for (size_t i = row; i < m_rows.size(); ++i)
    if (!canPass(tool, m_rows[i]))
      row = i + 1;
  return row;
}

void BodyCombination::add(const VxDbImpShBoolean& step, ShOperand tool, bool isNew)
{
  if (isNew && !m_hasNew)
    work();
  m_hasNew = m_hasNew || isNew;

  // Where the looks of two bodies differ, the faces keep theirs. What waits is a part of the first body already.
  const auto keepLook = [&](BODY* body, const ShOperand& own) {
    VxDbKel::addColor(body, own.color, step.color());
    VxDbKel::addMaterial(body, own.material, step.ownMaterial());
  };
  keepLook(tool.body.get(), tool);
  if (m_made.body)
    keepLook(m_made.body.get(), m_made);
  for (const std::vector<Tool>& row : m_rows)
    for (const Tool& waiting : row)
      keepLook(waiting.body.get(), m_made);
  m_made.color = step.color();
  m_made.material = step.material();

  Tool next{nullptr, step.operation(), placeOf(step.operation(), tool.body.get())};
  next.body = std::move(tool.body);
  if (next.operation != VxDb::kBoolUnite)
    m_lasting.erase(std::remove_if(m_lasting.begin(), m_lasting.end(),
                                   [&](const VxGePoint3d& corner) {
                                     return !areApart({corner, corner}, next.place);
                                   }),
                    m_lasting.end());
  const size_t row = rowFor(next);
  m_rows.resize(std::max(m_rows.size(), row + 1));
  m_rows[row].push_back(std::move(next));
}

// What no other builds upon goes last: most often it is the latest step that changes, and the kernel remembers what was
// before.
void BodyCombination::delay()
{
  for (size_t from = m_rows.size(); !m_lasting.empty() && from-- > 0;)
  {
    std::vector<Tool> row = std::move(m_rows[from]);
    m_rows[from].clear();
    for (Tool& tool : row)
    {
      size_t to = from;
      while (to + 1 < m_rows.size() && canPass(tool, m_rows[to + 1]))
        ++to;
      m_rows[to].push_back(std::move(tool));
    }
  }
}

void BodyCombination::work()
{
  delay();
  for (std::vector<Tool>& row : m_rows)
    if (row.size() < 2 || !workAtOnce(row))
      for (Tool& tool : row)
        if (const Velt::ErrorStatus status =
              m_made.body ? booleanBodies(tool.operation, inOut(tool.body), inOut(m_made.body)) : Velt::NoFinalBody)
          m_status = status;
  m_rows.clear();
}

// One operation after the other. What fails, or leaves nothing in between, changes nothing.
bool BodyCombination::workAtOnce(const std::vector<Tool>& row)
{
  KelOwner<BODY> made = copyOf(m_made.body.get());
  const VxDb::BoolOperType first = row.front().operation;
  for (const VxDb::BoolOperType operation : {first, first == VxDb::kBoolUnite ? VxDb::kBoolSubtract : VxDb::kBoolUnite})
  {
    std::vector<KelOwner<BODY>> tools;
    for (const Tool& tool : row)
      if (tool.operation == operation)
        tools.push_back(copyOf(tool.body.get()));
    if (tools.empty())
      continue;
    KelOwner<BODY> all = united(std::move(tools));
    if (!made || !all || booleanBodies(operation, inOut(all), inOut(made)))
      return false;
  }
  m_made.body = std::move(made);
  return true;
}

// Pairs, and pairs of pairs: the kernel remembers what it has united, and after one tool has changed it unites only those
// that this is a part of. What stands apart it puts side by side without further ado.
KelOwner<BODY> BodyCombination::united(std::vector<KelOwner<BODY>> all)
{
  while (all.size() > 1)
  {
    for (size_t i = 0; i + 1 < all.size(); i += 2)
      if (booleanBodies(VxDb::kBoolUnite, inOut(all[i + 1]), inOut(all[i])))
        return nullptr;
    all.erase(std::remove(all.begin(), all.end(), nullptr), all.end());
  }
  return std::move(all.front());
}

Velt::ErrorStatus BodyCombination::finish(KelOwner<BODY>& result)
{
  work();
  result = std::move(m_made.body);
  return m_status;
}
