#include "bodyCombination.h"

#include "dbShBoolean.h"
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
  return operation == m_operation && operation != VxDb::kBoolIntersect &&
         (m_isOnlySeen || std::all_of(m_places.begin(), m_places.end(),
                                      [&](const VxDbExtents& other) { return areApart(place, other); }));
}

void BodyCombination::add(const VxDbImpShBoolean& step, ShOperand tool)
{
  VxDbExtents place;
  const bool hasPlace = !VxDbKel::getBodyExtents(tool.body.get(), place, false, false);
  if (!m_tools.empty() && !(hasPlace && canWait(step.operation(), place)))
    work();
  m_operation = step.operation();

  // Where the looks of two bodies differ, the faces keep theirs. What waits is a part of the first body already.
  const auto keepLook = [&](BODY* body, const ShOperand& own) {
    VxDbKel::addColor(body, own.color, step.color());
    VxDbKel::addMaterial(body, own.material, step.ownMaterial());
  };
  keepLook(tool.body.get(), tool);
  if (m_made.body)
    keepLook(m_made.body.get(), m_made);
  for (const KelOwner<BODY>& waiting : m_tools)
    keepLook(waiting.get(), m_made);
  m_made.color = step.color();
  m_made.material = step.material();

  m_tools.push_back(std::move(tool.body));
  m_places.push_back(place);
}

void BodyCombination::work()
{
  if (m_tools.size() < 2 || !workAtOnce())
    for (KelOwner<BODY>& tool : m_tools)
      if (const Velt::ErrorStatus status =
            m_made.body ? booleanBodies(m_operation, inOut(tool), inOut(m_made.body)) : Velt::NoFinalBody)
        m_status = status;
  m_tools.clear();
  m_places.clear();
}

// Pairs, and pairs of pairs: the kernel remembers what it has united, and after one tool has changed it unites only those
// that this is a part of. What stands apart it puts side by side without further ado.
bool BodyCombination::workAtOnce()
{
  std::vector<KelOwner<BODY>> all;
  for (const KelOwner<BODY>& tool : m_tools)
    all.push_back(copyOf(tool.get()));
  while (all.size() > 1)
  {
    for (size_t i = 0; i + 1 < all.size(); i += 2)
      if (booleanBodies(VxDb::kBoolUnite, inOut(all[i + 1]), inOut(all[i])))
        return false;
    all.erase(std::remove(all.begin(), all.end(), nullptr), all.end());
  }
  return m_made.body && !booleanBodies(m_operation, inOut(all[0]), inOut(m_made.body));
}

Velt::ErrorStatus BodyCombination::finish(KelOwner<BODY>& result)
{
  work();
  result = std::move(m_made.body);
  return m_status;
}
