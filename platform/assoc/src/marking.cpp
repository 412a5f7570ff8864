#include "marking.h"

#include "dbAdaptors.h"
#include "dbOpen.h"

#include <algorithm>
#include <set>

namespace {
using Status = VxDbAssocStatus;

// True if the action restores a stored state of an object, whatever its present state.
bool restoresState(const VxDbAssocAction& action)
{
  const auto* host = VxDbCore2dAssocSurfaceServices::host();
  const VxRxClass* bodyClass = action.actionBody().objectClass();
  const VxRxClass* restoring =
    host ? const_cast<IVxDbCore2dAssocSurfaceHost*>(host)->restoreEntityStateActionBodyClass() : nullptr;
  return restoring && bodyClass && bodyClass->isDerivedFrom(restoring);
}

VxArray<VxDbObjectId> dependenciesOf(const VxDbAssocAction& action, bool readers, bool writers)
{
  VxArray<VxDbObjectId> ids;
  action.getDependencies(readers, writers, ids);
  return ids;
}
}   // namespace

std::pair<const std::vector<ChainLink>&, size_t> VxDbAssocMarking::chainAround(const VxDbObjectId& dependency)
{
  const VxDbObjectPointer<VxDbAssocDependency> opened(dependency);
  const VxDbObjectId object = opened ? opened->dependentOnObject() : VxDbObjectId();
  auto known = m_chains.find(object);
  if (known == m_chains.end())
    known = m_chains.emplace(object, vxdbAssocChain(object)).first;
  const auto& chain = known->second;
  const auto place =
    std::find_if(chain.begin(), chain.end(), [&](const ChainLink& link) { return link.dependency == dependency; });
  return {chain, size_t(place - chain.begin())};
}

void VxDbAssocMarking::follow(const VxDbAssocAction& action, Status status)
{
  forward(action, status);
  backward(action, status);
}

VxArray<VxDbObjectId> VxDbAssocMarking::spread(const VxArray<VxDbObjectId>& marked)
{
  VxArray<VxDbObjectId> toRun;
  std::set<VxDbObjectId> met;
  m_open.assign(marked.begin(), marked.end());
  while (!m_open.empty())
  {
    const VxDbObjectPointer<VxDbAssocAction> action(m_open.back());
    m_open.pop_back();
    if (!action || !vxdbAssocNeedsEvaluation(action->status()))
      continue;
    if (met.insert(action->objectId()).second && !action->owningNetwork().isNull())
      toRun.append(action->objectId());
    follow(*action.object(), action->status());
  }
  return toRun;
}

void VxDbAssocMarking::mark(const VxDbObjectId& id, Status status)
{
  const VxDbObjectPointer<VxDbAssocAction> action(id);
  if (!action)
    return;
  const Status before = action->status(), after = vxdbAssocStronger(before, status);
  if (after == before)
    return;
  action->setStatus(after);
  m_open.push_back(id);
}

void VxDbAssocMarking::needsToEvaluate(const VxDbObjectId& id, Status status, bool)
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
  if (!dependency)
    return;
  dependency->setStatus(vxdbAssocStronger(dependency->status(), status), false);
  if (!dependency->owningAction().isNull())
    mark(dependency->owningAction(), status);
}

void VxDbAssocMarking::forward(const VxDbAssocAction& action, Status status)
{
  if (const VxDbObjectPointer<VxDbAssocActionBody> body(action.actionBody(), VxDb::kForRead, true); body)
    if (body->getDependentActionsToEvaluateOverride(this) == Velt::Ok)
      return;
  // The action itself may be a variable that others use.
  VxArray<VxDbObjectId> users;
  VxDbAssocDependency::getDependenciesOnObject(&action, true, false, users);
  for (const VxDbObjectId& id : users)
    needsToEvaluate(id, status, false);
  for (const VxDbObjectId& id : dependenciesOf(action, false, true))
  {
    const auto& [chain, place] = chainAround(id);
    for (size_t i = place + 1; i < chain.size(); ++i)
    {
      const ChainLink& link = chain[i];
      if (link.action == action.objectId())
        continue;
      // The object will be the same as before, so actions that only read it need not run.
      if (status == Status::runAgain && !link.writes &&
          VxDbObjectPointer<VxDbAssocDependency>(link.dependency)->status() == Status::upToDate)
        continue;
      needsToEvaluate(link.dependency, status == Status::runAgain ? Status::runAgain : Status::changedThroughAction,
                      false);
      if (link.writes)
        break;   // marks spread further from that action
    }
  }
}

void VxDbAssocMarking::backward(const VxDbAssocAction& action, Status status)
{
  if (status == Status::runAgain && restoresState(action))
    return;
  for (const VxDbObjectId& id : dependenciesOf(action, true, false))
  {
    const auto& [chain, place] = chainAround(id);
    if (place >= chain.size())
      continue;
    // If the object has been written since the state from which this action starts, the writer before it must run
    // again.
    const bool isOverwritten = chain[place].writes || std::any_of(chain.begin() + place + 1, chain.end(),
                                                                  [](const ChainLink& link) { return link.writes; });
    for (size_t i = place; isOverwritten && i-- > 0;)
      if (chain[i].writes && chain[i].action != action.objectId())
      {
        mark(chain[i].action, Status::runAgain);
        break;
      }
  }
}
