#include "bodyCombination.h"

#include "dbImpShBoolean.h"
#include "kelAttribs.h"
#include "kelSolid.h"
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

}   // namespace

bool BodyCombination::canWait(VxDb::BoolOperType operation, const VxDbExtents& place) const
{
  return operation != VxDb::kBoolIntersect && std::all_of(m_tools.begin(), m_tools.end(), [&](const Tool& other) {
           return other.operation != VxDb::kBoolIntersect &&
                  ((m_isOnlySeen && other.operation == operation) || areApart(place, other.place));
         });
}

void BodyCombination::add(const VxDbImpShBoolean& step, ShOperand tool, bool isNew)
{
  Tool next{nullptr, step.operation(), VxDbExtents()};
  const bool hasPlace = !VxDbKel::getBodyExtents(tool.body.get(), next.place, false, false);
  const bool isFirstNew = isNew && !m_hasNew;
  m_hasNew = m_hasNew || isNew;
  if (!m_tools.empty() && !(!isFirstNew && hasPlace && canWait(next.operation, next.place)))
    work();

  // Where the looks of two bodies differ, the faces keep theirs. What waits is a part of the first body already.
  const auto keepLook = [&](BODY* body, const ShOperand& own) {
    VxDbKel::addColor(body, own.color, step.color());
    VxDbKel::addMaterial(body, own.material, step.ownMaterial());
  };
  keepLook(tool.body.get(), tool);
  if (m_made.body)
    keepLook(m_made.body.get(), m_made);
  for (const Tool& waiting : m_tools)
    keepLook(waiting.body.get(), m_made);
  m_made.color = step.color();
  m_made.material = step.material();

  next.body = std::move(tool.body);
  m_tools.push_back(std::move(next));
}

void BodyCombination::work()
{
  if (m_tools.size() < 2 || !workAtOnce())
    for (Tool& tool : m_tools)
      if (const Velt::ErrorStatus status =
            m_made.body ? booleanBodies(tool.operation, inOut(tool.body), inOut(m_made.body)) : Velt::NoFinalBody)
        m_status = status;
  m_tools.clear();
}

// One operation after the other. What fails, or leaves nothing in between, changes nothing.
bool BodyCombination::workAtOnce()
{
  KelOwner<BODY> made = copyOf(m_made.body.get());
  const VxDb::BoolOperType first = m_tools.front().operation;
  for (const VxDb::BoolOperType operation : {first, first == VxDb::kBoolUnite ? VxDb::kBoolSubtract : VxDb::kBoolUnite})
  {
    std::vector<KelOwner<BODY>> tools;
    for (const Tool& tool : m_tools)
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
