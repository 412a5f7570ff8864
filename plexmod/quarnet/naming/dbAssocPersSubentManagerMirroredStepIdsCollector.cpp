/*
 * Gathers step ids in one set for each drawing and passes them to its naming manager in a single
 * mirroring call. A process-wide map leads from the database to its collector, so the static
 * functions need only the database. The constructor registers the collector and the destructor
 * removes it.
 */
#include "dbAssocPersSubentManagerMirroredStepIdsCollector.h"

#include "dbAssocPersSubentManager.h"
#include "dbOpen.h"

#include <map>

using Collector = VxDbAssocPersSubentManagerMirroredStepIdsCollector;

namespace {

std::map<const VxDbDatabase*, Collector*>& collectors()
{
  static auto& all = *new std::map<const VxDbDatabase*, Collector*>;
  return all;
}

Collector* collectorOf(const VxDbDatabase* database)
{
  const auto found = collectors().find(database);
  return found == collectors().end() ? nullptr : found->second;
}

}   // namespace

Collector::VxDbAssocPersSubentManagerMirroredStepIdsCollector(VxDbDatabase* database) : m_database(database)
{
  // An existing entry stays as it is, because emplace does not overwrite.
  if (database)
    collectors().emplace(database, this);
}

Collector::~VxDbAssocPersSubentManagerMirroredStepIdsCollector()
{
  // A later collector of the same drawing was never registered and must not remove the entry of
  // the first.
  if (collectorOf(m_database) == this)
    collectors().erase(m_database);
}

bool Collector::existsForDatabase(const VxDbDatabase* database)
{
  return collectorOf(database);
}

void Collector::collectStepId(VxDbDatabase* database, UInt32 id)
{
  Collector* const collector = collectorOf(database);
  if (collector && id != 0)
    collector->m_stepIds.insert(id);
}

void Collector::collectStepIdsFromEntity(const VxDbObjectId& entity)
{
  VxArray<UInt32> ids;
  // A status other than Ok counts as true, so nothing is collected from an entity that fails.
  if (existsForDatabase(entity.database()) &&
      !VxDbAssocPersSubentManager::collectPersStepIdsFromObjectAndItsActions(entity, ids))
    for (const UInt32 id : ids)
      collectStepId(entity.database(), id);
}

Velt::ErrorStatus Collector::letAssocPersSubentManagerMirrorCollectedStepIds(VxDbDatabase* database)
{
  Collector* const collector = collectorOf(database);
  if (!collector)
    return Velt::InvalidInput;
  if (collector->m_stepIds.empty())
    return Velt::Ok;
  const VxDbObjectPointer<VxDbAssocPersSubentManager> manager(
    VxDbAssocPersSubentManager::getInstanceFromDatabase(database, false), VxDb::kForWrite);
  if (!manager)
    return manager.status();
  VxArray<UInt32> ids;
  for (const UInt32 id : collector->m_stepIds)
    ids.append(id);
  manager->mirrorStepIds(ids, false);
  // Emptied so that a second call does not mirror the same steps again.
  collector->m_stepIds.clear();
  return Velt::Ok;
}
