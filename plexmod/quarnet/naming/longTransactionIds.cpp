/*
 * Remembers which steps are in use while long transactions bring objects back. A listener adds an
 * entry to a list shared by the whole process when protection starts and removes it when
 * protection ends; isStillNeeded() searches that list. Nothing is protected until listen() has
 * been called.
 */
#include "longTransactionIds.h"

#include "dbAssocPersSubentManager.h"
#include "dbImpAssocPersSubentManager.h"
#include "dbLongTransaction.h"
#include "dbOpen.h"

#include <algorithm>
#include <vector>

namespace {

using Manager = VxDbAssocPersSubentManager;

struct BroughtBack
{
  VxDbObjectId transaction, manager;
  std::set<UInt32> steps;
};

std::vector<BroughtBack>& underWay()
{
  // Never destroyed, so it can still be used while the program shuts down.
  static auto& all = *new std::vector<BroughtBack>;
  return all;
}

class Listener final : public VxDbAssocPersSubentLongTransactionReactor
{
public:
  void protectClonedBackIds(const VxDbObjectId& id) override
  {
    const VxDbObjectPointer<VxDbLongTransaction> transaction(id);
    if (!transaction)
      return;
    const VxDbObjectId origin = Manager::getInstanceFromDatabase(transaction->originBlock().database(), false);
    const VxDbObjectPointer<Manager> working(Manager::getInstanceFromObject(transaction->destinationBlock(), false));
    const auto* const record = working ? working->imp()->cloneRecordOf(id) : nullptr;
    if (origin.isNull() || !record)
      return;
    BroughtBack back{id, origin, {}};
    // Only steps that really come back count: of the sources 5, 6 and 7, with 5 and 7 cloned back,
    // 5 and 7 are kept.
    for (const auto& pair : record->pairs)
      if (record->clonedBack.contains(pair.source))
        back.steps.insert(pair.source);
    if (!back.steps.empty())
      underWay().push_back(std::move(back));
  }
  void releaseProtectedIds(const VxDbObjectId& id) override
  {
    auto& all = underWay();
    all.erase(std::remove_if(all.begin(), all.end(), [&](const BroughtBack& one) { return one.transaction == id; }),
              all.end());
  }
  void dropCloneRecord(const VxDbObjectId& id) override
  {
    const VxDbObjectPointer<Manager> manager(Manager::getInstanceFromDatabase(id.database(), false), VxDb::kForWrite);
    if (manager)
      manager->imp()->dropCloneRecord(id);
  }
};

}   // namespace

void LongTransactionIds::listen()
{
  // One listener for all calls, so each call adds the same pointer.
  static auto& listener = *new Listener;
  VxDbAssocPersSubentLongTransactionNotifier::add(&listener);
}

bool LongTransactionIds::isStillNeeded(const VxDbObjectId& manager, UInt32 step)
{
  // Step numbers mean something only together with their manager, so both must match.
  return std::any_of(underWay().begin(), underWay().end(),
                     [&](const BroughtBack& one) { return one.manager == manager && one.steps.count(step); });
}
