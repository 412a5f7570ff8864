/*
 * Finds or creates the naming manager of a drawing and puts rules for status, undo and the id 0 in
 * front of the naming engine. Callers first get the manager's object id, from a drawing or through
 * an object, and then call the opened manager. The functions written out here that change engine
 * data construct an undo transaction before the change and keep it until they return. The audit
 * functions reuse the validity checks and turn their answer into an error status.
 */
#include "dbAssocPersSubentManager.h"

#include "dbAssocPersSubentManagerPE.h"
#include "dbEntity.h"
#include "dbFile.h"
#include "dbImpAssocPersSubentManager.h"
#include "dbOpen.h"
#include "dbPersSubentManager.h"
#include "namedManager.h"
#include "namingKel.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocPersSubentManager, VxDbImpAssocPersSubentManager)

// --- the manager of a drawing

VxDbObjectId VxDbAssocPersSubentManager::getInstanceFromDatabase(VxDbDatabase* database, bool createIfNotFound,
                                                                 const VxString& key)
{
  if (associativePersistenceIsOff())
    return VxDbObjectId();
  // The name points into `key`, so `key` must outlive the lookup and the creation below. Each
  // other key stands for a manager of its own beside the usual one.
  const wchar_t* const name = key.isEmpty() ? L"VELT_ASSOCPERSSUBENTMANAGER" : key.c_str();
  VxDbObjectId id;
  const ErrorStatus status = findNamedManager(database, name, id);
  // Only NotFound leads to creation. After any other failure no second manager is made, and the
  // caller gets the id as the lookup left it.
  return status == Velt::NotFound && createIfNotFound ? makeNamedManager(database, name, desc()) : id;
}

VxDbObjectId VxDbAssocPersSubentManager::getInstanceFromObject(const VxDbObjectId& id, bool createIfNotFound,
                                                               const VxString& key)
{
  if (associativePersistenceIsOff() || !id.isValid())
    return VxDbObjectId();
  const VxRxClass* const objectClass = id.objectClass();
  auto* const extension =
    objectClass ? vxrxCast<VxDbAssocPersSubentManagerPE>(objectClass->queryX(VxDbAssocPersSubentManagerPE::desc()))
                : nullptr;
  // A class without the extension uses the manager of the object's drawing. With an extension, the
  // object has to be opened first, and if that fails the result is null, without falling back to
  // the drawing.
  if (!extension)
    return getInstanceFromDatabase(id.database(), createIfNotFound, key);
  const VxDbObjectPointer<VxDbObject> object(id, VxDb::kForRead, true);
  return object ? extension->getManagerInstance(object.object(), createIfNotFound, key) : VxDbObjectId();
}

bool VxDbAssocPersSubentManager::hasManager(const VxDbDatabase* database)
{
  // The cast only satisfies the signature: with `false`, nothing is created in the drawing.
  return !getInstanceFromDatabase(const_cast<VxDbDatabase*>(database), false).isNull() ||
         !VxDbPersSubentManager::getInstanceFromDatabase(database).isNull();
}

QUARNET_FORWARD(UInt32 VxDbAssocPersSubentManager::status() const, status())

void VxDbAssocPersSubentManager::setStatus(UInt32 status)
{
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*imp());
  imp()->engine().setStatus(status);
}

// --- ids

QUARNET_FORWARD(UInt32 VxDbAssocPersSubentManager::createNewStep(bool purgeable), createNewStep(purgeable))
QUARNET_FORWARD(void VxDbAssocPersSubentManager::deleteStep(UInt32 id), deleteStep(id))
QUARNET_FORWARD(void VxDbAssocPersSubentManager::makeIdPurgeable(UInt32 id, bool purgeable),
                makeIdPurgeable(id, purgeable))
QUARNET_FORWARD(void VxDbAssocPersSubentManager::reportSolidId(UInt32 stepId), reportSolidId(stepId))
QUARNET_FORWARD(bool VxDbAssocPersSubentManager::isSolidId(UInt32 stepId) const, solidIds().count(stepId) > 0)

UInt32 VxDbAssocPersSubentManager::createNewPersSubent(BODY*& body, ENTITY*& entity, VxDbEntity* owner, bool purgeable)
{
  if (status() != kFull || !body || !entity)
    return 0;
  // Must come before the engine call, because it may replace `body` and `entity`. A nonzero status
  // means failure and gives the id 0.
  if (owner && imp()->insureEntityIsNamed(owner, body, entity, VxDbImpAssocPersSubentManager::MayRebuild))
    return 0;
  // An owner that is in no drawing yet does not count as foreign.
  const bool isOfOtherDatabase = owner && owner->database() && owner->database() != database();
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*imp());
  const UInt32 id =
    PersSubentNaming::SolidPersSubentManager::createNewPersSubent(&imp()->engine(), body, entity, isOfOtherDatabase);
  return imp()->keepNewId(id, purgeable);
}

bool VxDbAssocPersSubentManager::isIdPurgeable(UInt32 id) const
{
  // The set holds the exceptions, so an unlisted id is purgeable. If it holds only 5, the result
  // is false for 5, true for 6 and false for 0.
  return id != 0 && !imp()->notPurgeableIds().count(id);
}

void VxDbAssocPersSubentManager::insureStepIdExists(UInt32 stepId)
{
  // Only kOff stops this. Under kNoNewIds the step is still registered, since its id was given by
  // the caller and is not a new one.
  if (status() == kOff)
    return;
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*imp());
  imp()->engine().insureStepIdExists(stepId);
}

void VxDbAssocPersSubentManager::insureStepIdsInBodyExist(const BODY* body)
{
  if (status() == kOff || !body)
    return;
  std::vector<uint32_t> steps;
  PersSubentNaming::KELInterface::getAllStepIdsFromBody(body, steps);
  // One transaction covers all steps of the body.
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*imp());
  for (const uint32_t step : steps)
    imp()->engine().insureStepIdExists(step);
}

bool VxDbAssocPersSubentManager::isGeneratedId(UInt32 id) const
{
  // 0 means that there is no id, so it is accepted without asking the engine.
  return id == 0 || imp()->engine().isGeneratedId(id);
}

bool VxDbAssocPersSubentManager::isValidStep(UInt32 id) const
{
  return id == 0 || imp()->engine().isValidStep(id);
}

bool VxDbAssocPersSubentManager::isValidPersSubent(UInt32 id) const
{
  return id == 0 || imp()->engine().isValidPersSubent(id);
}

// --- audit. Errors cannot be repaired, because it is unknown what a wrong id meant

namespace {

// Without `info`, an error is returned but not counted. Otherwise it counts once, and the result
// is CannotFix if repair was requested, ErrorsLeft if not.
ErrorStatus report(bool isValid, VxDbAuditInfo* info)
{
  if (isValid)
    return Velt::Ok;
  if (!info)
    return Velt::ErrorsLeft;
  info->errorsFound(1);
  return info->fixErrors() ? Velt::CannotFix : Velt::ErrorsLeft;
}

}   // namespace

ErrorStatus VxDbAssocPersSubentManager::auditStep(UInt32 id, VxDbAuditInfo* info) const
{
  return report(isValidStep(id), info);
}

ErrorStatus VxDbAssocPersSubentManager::auditPersSubent(UInt32 id, VxDbAuditInfo* info) const
{
  return report(isValidPersSubent(id), info);
}

ErrorStatus VxDbAssocPersSubentManager::auditBody(const BODY* body, VxDbAuditInfo* info) const
{
  return report(PersSubentNaming::SolidPersSubentManager::isValidBody(&imp()->engine(), body), info);
}
