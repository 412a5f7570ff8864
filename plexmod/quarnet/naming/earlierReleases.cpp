// Releases before 30 know only a part of the naming manager's data. For them, the names of solids' histories are saved in an object
// of their own (dbPersSubentManager.h), and the ids that must not be purged as the used ids of a placeholder action. Both are moved
// back into the manager when such a drawing is opened.

#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "dbAssocPersSubentManager.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbImpAssocPersSubentManager.h"
#include "dbImpPersSubentManager.h"
#include "dbPersSubentManager.h"
#include "namedManager.h"
#include "openNamingManager.h"

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;
using ManagerPtr = VxDbObjectPointer<Manager>;

namespace {

constexpr int kLastEarlierRelease = 29;
constexpr const wchar_t* kPlaceholderKey = L"VELT_ASSOCPERSSUBENTMANAGER_NOT_PURGEABLE_IDS";

ErrorStatus makePlaceholder(VxDbDatabase* database, VxDbObjectId& id)
{
  VxDbObjectPointer<VxDbDictionary> dictionary(database->namedObjectsDictionaryId(), VxDb::kForWrite);
  if (!dictionary)
    return dictionary.status();
  auto* action = new VxDbAssocAction;
  ErrorStatus status = dictionary->setAt(kPlaceholderKey, action, id);
  if (!status)
  {
    VxDbObject* body = new VxDbAssocRestoreEntityStateActionBody;
    VxDbObjectId bodyId;
    status = database->addVxDbObject(body, bodyId);
    vxdbCloseOrDelete(body);
    if (!status)
      status = action->setActionBody(bodyId);
  }
  vxdbCloseOrDelete(action);
  return status;
}

}   // namespace

// Changes the copy of the drawing that is written. The drawing itself never contains the placeholder.
ErrorStatus VxDbImpAssocPersSubentManager::decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                                            VxDbObjectId& replacementId, bool&)
{
  replacement = nullptr;
  replacementId.setNull();
  if (version > kLastEarlierRelease)
    return Velt::Ok;
  if (!isResident())
    return Velt::NullOutput;
  if (notPurgeableIds().empty())
    return Velt::Ok;
  VxDbObjectId id;
  ErrorStatus status = findNamedManager(database(), kPlaceholderKey, id);
  if (status == Velt::NotFound)
    status = makePlaceholder(database(), id);
  if (status)
    return status;
  const VxDbObjectPointer<VxDbObject> placeholder(id, VxDb::kForWrite);
  if (!placeholder)
    return placeholder.status();
  VxArray<UInt32> ids;
  for (const UInt32 one : notPurgeableIds())
    ids.append(one);
  return Manager::setUsedIdsToObject(placeholder.object(), ids, VxString());
}

// --- after reading

void VxDbImpAssocPersSubentManager::takeOverSolids(Engine& other)
{
  assertWriteEnabled(false, true);
  std::vector<uint32_t> ids;
  other.getAllStepIds(ids);
  m_ids[SolidIds].insert(ids.begin(), ids.end());
  m_engine.takeOver(other);
}

namespace {

void takeBackSolids(VxDbDatabase* database)
{
  const VxDbObjectPointer<VxDbPersSubentManager> keeper(VxDbPersSubentManager::getInstanceFromDatabase(database),
                                                        VxDb::kForWrite);
  if (!keeper)
    return;
  const OpenNamingManager manager(database);
  if (manager && !keeper->imp()->engine().isEmpty())
  {
    keeper->assertWriteEnabled(false, true);
    manager->imp()->takeOverSolids(keeper->imp()->engine());
  }
}

void takeBackNotPurgeableIds(VxDbDatabase* database)
{
  const int version = database->lastSavedAsVersion();
  VxDbObjectId id;
  if (version == 0 || version > kLastEarlierRelease || findNamedManager(database, kPlaceholderKey, id))
    return;
  const ManagerPtr manager(Manager::getInstanceFromDatabase(database, false), VxDb::kForWrite);
  const VxDbObjectPointer<VxDbAssocAction> placeholder(id, VxDb::kForWrite);
  if (!manager || !placeholder || placeholder->ownerId() != database->namedObjectsDictionaryId())
    return;   // a damaged dictionary may name anything
  VxArray<UInt32> ids;
  Manager::getUsedIdsAtObject(placeholder.object(), ids, VxString());
  for (const UInt32 one : ids)
    manager->makeIdPurgeable(one, false);
  placeholder->erase();
}

}   // namespace

ErrorStatus Manager::recomposeAfterFileRead(VxDbDatabase* database)
{
  if (database && !associativePersistenceIsOff())
  {
    takeBackSolids(database);
    takeBackNotPurgeableIds(database);
  }
  return Velt::Ok;
}
