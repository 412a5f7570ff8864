/*
 * Keeps a copy of an entity on the backup layer and puts it back before later edits of that entity
 * run. setBackupEntityFromControlledEntity fills the copy and ties the action to the entity by one
 * write dependency. If that dependency also reads, the backup is an intermediate state, otherwise
 * the initial one, and evaluateOverride decides by this flag and by its status whether to restore
 * the entity or take the backup afresh. The place of the action among the writers of the entity
 * decides which backup serves a drag and which copies survive a deep clone.
 */
#include "dbImpAssocRestoreEntityStateActionBody.h"

#include "assoc/dbImpAssocSurfaceActionBody.h"
#include "assoc/runningEvaluation.h"
#include "assocClone.h"
#include "assocDrag.h"
#include "assocManager.h"
#include "assocObjectInUse.h"
#include "body/dbImpModelerGeometry.h"
#include "dbDatabase.h"
#include "dbResbuf.h"
#include "dbSymbolTables.h"
#include "hostHelpers.h"
#include "naming/partLooks.h"
#include "openedOnAnyLayer.h"

#include <algorithm>

using Velt::ErrorStatus;
using Body = VxDbAssocRestoreEntityStateActionBody;
using Imp = VxDbImpAssocRestoreEntityStateActionBody;
using Status = VxDbAssocStatus;

namespace {

// Set only while transformBackupEntity moves a backup. It is shared by all actions of this kind,
// and each call puts back the value that it found.
bool isTransforming = false;

// Entities of locked layers are restored, too.
using Opened = OpenedOnAnyLayer<VxDbEntity>;

ErrorStatus putOnBackupLayer(VxDbEntity& backup)
{
  return backup.setLayer(VxDbBackupLayer::getBackupEntityLayer(backup.database(), true), false, true);
}

// Removes reactors and extended data from a backup, so that nobody is notified of its changes.
void detachFromOthers(VxDbEntity& backup)
{
  // The reactors are collected first and removed afterwards, so the removal does not disturb the
  // list that is being read.
  VxArray<VxDbObjectId> persistent;
  VxArray<VxDbObjectReactor*> transient;
  backup.reactors(persistent, transient);
  for (const VxDbObjectId& id : persistent)
    backup.removePersistentReactor(id);
  for (VxDbObjectReactor* reactor : transient)
    backup.removeReactor(reactor);
  backup.discardXData();
}

// The callers take the position in this array as the order in which the actions write the entity.
// It stays empty if the entity cannot be opened, so isFirstWriter and isFirstBackup are then
// false.
VxArray<VxDbObjectId> writersOn(const VxDbObjectId& id)
{
  VxArray<VxDbObjectId> writers;
  if (const VxDbObjectPointer<VxDbObject> entity(id); entity)
    VxDbAssocAction::getActionsDependentOnObject(entity.object(), false, true, writers);
  return writers;
}

// Takes the id of an action, not of its body. The class is read from the id of the body, and an
// action without one counts as no backup.
bool isBackup(const VxDbObjectId& action)
{
  const VxRxClass* const cls = VxDbAssocAction::actionBody(action).objectClass();
  return cls && cls->isDerivedFrom(VxDbAssocRestoreEntityStateActionBody::desc());
}

}   // namespace

bool VxDbAssocRestoreEntityStateActionBody::isTransformingBackupEntity()
{
  return isTransforming;
}

// --- the entity

VxDbObjectId Imp::controlledEntityDep() const
{
  // Only dependencies that write are asked for, and control removes the old one before it adds
  // another, so the first is the controlled entity. The result is null until control has run.
  VxArray<VxDbObjectId> writers;
  publicSelf()->getDependencies(false, true, writers);
  return writers.isEmpty() ? VxDbObjectId() : writers.first();
}

VxDbObjectId Imp::controlledEntity() const
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(controlledEntityDep());
  return dependency ? dependency->dependentOnObject() : VxDbObjectId();
}

// The read flag is the only mark of an intermediate state. Without a dependency the answer is
// false, as for an initial state.
bool Imp::isIntermediateStateBackup() const
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(controlledEntityDep());
  return dependency && dependency->isReadDependency();
}

bool Imp::isFirstWriter() const
{
  const VxArray<VxDbObjectId> writers = writersOn(controlledEntity());
  return !writers.isEmpty() && writers.first() == publicSelf()->parentAction();
}

bool Imp::isFirstBackup() const
{
  const VxArray<VxDbObjectId> writers = writersOn(controlledEntity());
  const auto first = std::find_if(writers.begin(), writers.end(), isBackup);
  return first != writers.end() && *first == publicSelf()->parentAction();
}

// Clearing the read flag makes the backup initial. It must then also come before the other
// writers, because restoring later would wipe out their results.
ErrorStatus Imp::makeInitialStateBackup()
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(controlledEntityDep(), VxDb::kForWrite);
  if (!dependency)
    return dependency.status();
  dependency->setIsReadDependency(false);
  return dependency->setOrder(VxDbAssocDependency::kFirst);
}

// Reuses the dependency if it already belongs to this entity, otherwise replaces it. An initial
// backup gets a dependency that only writes and comes first, an intermediate one reads and writes
// and can be placed before a given dependency.
ErrorStatus Imp::control(const VxDbObjectId& entity, const VxDbObjectId& before)
{
  VxDbObjectId id = controlledEntityDep();
  if (!id.isNull() && controlledEntity() != entity)
  {
    const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction(), VxDb::kForWrite);
    if (action)
      action->removeDependency(id, true);
    id.setNull();
  }
  if (id.isNull())
  {
    const bool isInitial = VxDbAssocRestoreEntityStateActionBody::needsToAddInitialStateBackupToEntity(entity);
    auto* const dependency = new VxDbAssocDependency;
    // The running evaluation has just saved this state, so there is nothing to restore.
    if (VxDbAssocManager::isActionEvaluationInProgress(database()))
      dependency->setStatus(Status::upToDate);
    dependency->setIsReadDependency(!isInitial);
    dependency->setIsWriteDependency(true);
    if (isInitial)
      dependency->setOrder(VxDbAssocDependency::kFirst);
    database()->addVxDbObject(dependency, id);
    // It is closed here because it is opened again by its id below.
    dependency->close();
    if (const ErrorStatus status = publicSelf()->addDependency(id))
      return status;
  }
  const VxDbObjectPointer<VxDbAssocDependency> dependency(id, VxDb::kForWrite);
  if (!dependency)
    return dependency.status();
  // A dependency that is already attached keeps its place, and `before` is ignored.
  if (dependency->isAttached())
    return Velt::Ok;
  if (const ErrorStatus status = dependency->attachToObject(VxDbCompoundObjectId(entity)))
    return status;
  return before.isNull()
           ? Velt::Ok
           : static_cast<VxDbImpAssocDependency*>(dependency->imp())->positionBeforeOtherDependency(before);
}

// --- the backup

// Copies the entity into the present backup if that is of the same class, otherwise into a new one, which is erased on
// failure.
ErrorStatus Imp::copyIntoBackup(const VxDbObjectId& id, VxDbObjectId& backupId) const
{
  const VxDbObjectPointer<VxDbEntity> entity(id);
  if (!entity)
    return entity.status();
  // The classes must be identical, as a derived class is not enough for copyFrom into the old
  // object. On success backupId names the new backup, and the caller sees by the changed id that
  // the old one has to go.
  const bool isNew = backupId.isNull() || backupId.isErased() || backupId.objectClass() != entity->isA();
  if (isNew)
  {
    VxRxObject* const made = entity->isA()->create();
    std::unique_ptr<VxDbEntity> copy(VxDbEntity::cast(made));
    if (!copy)
    {
      delete made;
      return Velt::WrongClass;
    }
    // The backup goes into the block that owns the entity. Until the append has succeeded the
    // unique_ptr still owns the copy and deletes it on an early return.
    const VxDbObjectPointer<VxDbBlockTableRecord> block(entity->ownerId(), VxDb::kForWrite);
    if (!block)
      return block.status();
    if (const ErrorStatus status = block->appendVxDbEntity(backupId, copy.get()))
      return status;
    copy.release()->close();
  }
  const Opened backup(backupId);
  if (!backup)
    return backup.status();
  // The copy brings along the layer of the entity, so the backup layer can only be set afterwards.
  ErrorStatus status = backup->copyFrom(entity.object());
  detachFromOthers(*backup.object());
  if (!status)
    status = putOnBackupLayer(*backup.object());
  if (VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(backup.object()))
    holder->modified(true, false, true);
  // Only a backup made in this call is erased. One that existed before stays, since m_backup still
  // refers to it.
  if (status && isNew)
    backup->erase();
  return status;
}

void Imp::releaseBackup()
{
  if (m_backup.isNull())
    return;
  const VxDbObjectId id = m_backup;
  assertWriteEnabled();
  // The member is cleared before the erase, so nothing that the erase sets off can find the old id
  // here. If the owning block is erased, the backup is left to it.
  m_backup.setNull();
  if (id.ownerId().isErased())
    return;
  if (const Opened backup(id); backup)
    backup->erase();
}

ErrorStatus Imp::setBackupEntityFromControlledEntity(const VxDbObjectId& entity, const VxDbObjectId& before)
{
  if (!isResident())
    return Velt::NoDatabase;
  const VxDbAssocDeepCloning::Disable alone(true);
  if (entity.isNull())
  {
    releaseBackup();
    return Velt::NullId;
  }
  // For another entity the search starts from null, which forces a new backup even if the class is
  // the same. For the same entity the present backup is refilled, its id stays equal to m_backup
  // and this object need not be written.
  VxDbObjectId backup = controlledEntity() == entity ? m_backup : VxDbObjectId();
  if (const ErrorStatus status = copyIntoBackup(entity, backup))
    return status;
  if (backup != m_backup)
  {
    // The old backup is released only now that the new one is complete, so a failed copy leaves
    // the action as it was.
    releaseBackup();
    assertWriteEnabled();
    m_backup = backup;
  }
  return control(entity, before);
}

// An entity without modeler geometry is copied as a whole, and its own layer and extended data are
// put back. One with modeler geometry gets only the body, so its other properties stay as they
// are. The entity must be of exactly the class of the backup, otherwise the result is
// InvalidInput.
ErrorStatus Imp::setEntityFromBackupEntity(VxDbEntity* entity) const
{
  const VxDbObjectPointer<VxDbEntity> backup(m_backup);
  if (!backup)
    return backup.status();
  if (!entity || entity->isA() != backup->isA())
    return Velt::InvalidInput;
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!holder)
  {
    const VxDbObjectId layer = entity->layerId();
    const VxResbufOwner xdata(entity->xData());
    if (const ErrorStatus status = entity->copyFrom(backup.object()))
      return status;
    if (xdata)
      entity->setXData(xdata.get());
    return entity->setLayer(layer, false, true);
  }
  VxDbImpModelerGeometry& kept = *VxDbImpModelerGeometry::getImpModelerGeometry(backup.object());
  KelOwner<BODY> body = kept.copyBody();
  // A missing copy is an error only if the backup has a body. An empty backup makes the entity
  // empty.
  if (!body && !kept.isNull())
    return Velt::KernelFailure;
  holder->setBody(std::move(body));
  return Velt::Ok;
}

// Only initial states are moved. An intermediate one is taken from the entity again by a normal
// evaluation, so moving it here is not needed.
ErrorStatus Imp::transformBackupEntity(const VxGeMatrix3d& matrix)
{
  if (m_backup.isNull() || matrix.isEqualTo(VxGeMatrix3d::kIdentity) || isIntermediateStateBackup())
    return Velt::Ok;
  const Opened backup(m_backup);
  if (!backup)
    return backup.status();
  const bool before = isTransforming;
  isTransforming = true;
  putOnBackupLayer(*backup.object());
  const ErrorStatus status = backup->transformBy(matrix);
  isTransforming = before;
  return status;
}

// --- evaluation

// Edits start from the backup, so colours and materials that were set after them are copied into it.
void Imp::copyColorsAndMaterials() const
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(controlledEntityDep());
  if (!dependency || dependency->status() != Status::changedDirectly)
    return;
  // Declared outside the block because the backup is open for reading inside it. It must be closed
  // again before it can be opened for writing below.
  KelOwner<BODY> body;
  {
    const VxDbObjectPointer<VxDbEntity> entity(controlledEntity()), backup(m_backup);
    VxDbImpModelerGeometry* const shown = VxDbImpModelerGeometry::getImpModelerGeometry(entity.object());
    VxDbImpModelerGeometry* const kept = VxDbImpModelerGeometry::getImpModelerGeometry(backup.object());
    if (!shown || !kept)
      return;
    body = kept->copyBody();
    const VxDbKelBodyLockGuard lock(*shown);
    if (!copyPartLooks(lock.body(), body.get(), true))
      return;
  }
  if (const Opened backup(m_backup); backup)
    VxDbImpModelerGeometry::getImpModelerGeometry(backup.object())->setBody(std::move(body));
}

ErrorStatus Imp::restore() const
{
  const VxDbAssocObjectInUse entity(controlledEntity(), VxDb::kForWrite);
  return entity.status() ? entity.status() : setEntityFromBackupEntity(entity.as<VxDbEntity>());
}

// True if edits that follow run in this drag as well. Otherwise restoring the entity would only remove their result.
bool Imp::isNeededInDrag() const
{
  const DragFollowers followers = dragFollowers();
  return followers == DragFollowers::All ||
         (followers == DragFollowers::Needed &&
          VxDbImpAssocSurfaceActionBody::shouldAnyModificationActionEvaluateDuringDragging(controlledEntity()));
}

// Stores the restored state with the entity, whose copies are made from it during a drag.
void Imp::keepStateForDrag(VxDbEntity& entity) const
{
  // The caller must have checked that the entity has modeler geometry. The clone takes the body of
  // the backup, and the holder receives it by release. If the body cannot be set, the clone is
  // deleted and nothing is stored.
  std::unique_ptr<VxDbEntity> state(VxDbEntity::cast(entity.clone()));
  if (state && !setEntityFromBackupEntity(state.get()))
    VxDbImpModelerGeometry::getImpModelerGeometry(&entity)->setStateBackupEntity(state.release());
}

// Outside a drag an initial backup is restored, while an intermediate one is refreshed from the
// entity, unless the status is runAgain, which restores it as well. In a drag only runAgain
// restores, and no backup is ever refreshed, so the states of the drag do not get into it.
void Imp::evaluateOverride()
{
  if (publicSelf()->hasAnyErasedOrBrokenDependencies())
  {
    publicSelf()->setStatus(Status::toErase);
    return;
  }
  publicSelf()->evaluateDependencies();
  // The action that made the entity has been removed, so the edits can only start from this state.
  if (isIntermediateStateBackup() && isFirstWriter())
    makeInitialStateBackup();
  // Read after the possible change to an initial state above, so that this same evaluation already
  // restores.
  const bool isDragged = isSample(draggingState(*publicSelf())), isIntermediate = isIntermediateStateBackup();
  if (isDragged)
  {
    if (!isNeededInDrag())
    {
      publicSelf()->setStatus(Status::upToDate);
      return;
    }
    // For any other than the first backup the null id leaves the entity unopened, so no state is
    // stored. A state that dragStatusOverride has stored at the start of the drag is kept.
    const VxDbObjectPointer<VxDbEntity> entity(isFirstBackup() ? controlledEntity() : VxDbObjectId());
    const VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity.object());
    if (holder && !holder->stateBackupEntity())
      keepStateForDrag(*entity.object());
  }
  // This has to come before restore, which replaces the body of the entity and with it the colours
  // and materials that are to be saved.
  if (!isDragged && !isIntermediate)
    copyColorsAndMaterials();
  ErrorStatus status = Velt::Ok;
  if (publicSelf()->status() == Status::runAgain || (!isDragged && !isIntermediate))
    status = restore();
  else if (!isDragged)
    status = setBackupEntityFromControlledEntity(controlledEntity(), VxDbObjectId());
  if (!reportEvaluationError(status))
    publicSelf()->setStatus(Status::upToDate);
}

// The entity will be restored, so later actions on it must run again, up to the next that writes it. Those that only
// read it and are up to date have used this very state.
ErrorStatus Imp::getDependentActionsToEvaluateOverride(VxDbAssocMarkCallback* callback)
{
  if (publicSelf()->status() != Status::runAgain)
    return Velt::NothingToOffer;
  const VxDbObjectPointer<VxDbAssocDependency> own(controlledEntityDep());
  // Without a dependency there is nothing to mark, which is no error. One that exists but cannot
  // be opened leaves the matter to the caller.
  if (!own)
    return controlledEntityDep().isNull() ? Velt::Ok : Velt::NothingToOffer;
  for (VxDbObjectId next = own->nextDependencyOnObject(); !next.isNull();)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(next);
    if (!dependency)
      break;
    const VxDbObjectId id = next;
    next = dependency->nextDependencyOnObject();
    // With a reader that is up to date, a writer and another reader after this action, the first
    // reader is skipped, the writer is marked and the loop ends. The last reader is left to the
    // writer. A writer that is inactive or does not depend on the state is passed over and does
    // not end the loop.
    const bool onlyLooks = !dependency->isWriteDependency() && dependency->status() == Status::upToDate;
    if (vxdbAssocIsInactive(dependency->status()) || !dependency->isObjectStateDependent() || onlyLooks)
      continue;
    callback->needsToEvaluate(id, Status::runAgain, true);
    if (dependency->isWriteDependency())
      break;
  }
  return Velt::Ok;
}

// Several backups can belong to one entity, but the holder keeps one state, so only the first
// backup handles it. It is stored at the start if all followers run and the entity itself is
// dragged, and dropped at any other status. Otherwise evaluateOverride stores it when it is
// needed.
ErrorStatus Imp::dragStatusOverride(VxDb::DragStat status)
{
  const DragFollowers followers = dragFollowers();
  if (followers == DragFollowers::None || !isFirstBackup())
    return Velt::Ok;
  const VxDbObjectPointer<VxDbEntity> entity(controlledEntity());
  if (!entity)
    return entity.status();
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity.object());
  if (!holder)
    return Velt::WrongClass;
  const VxDbAssocDragInterface* const drag = VxDbAssocDragInterface::instance();
  if (status != VxDb::kDragStart)
    holder->setStateBackupEntity(nullptr);
  else if (followers == DragFollowers::All && drag && drag->isMember(entity->objectId()))   // all edits will run
    keepStateForDrag(*entity.object());
  return Velt::Ok;
}

// --- copies

ErrorStatus Imp::addMoreObjectsToDeepCloneOverride(VxDbIdMapping&, VxArray<VxDbObjectId>& ids)
{
  // The action and its backup are copied together, so postProcessAfterDeepCloneOverride can look
  // up the clones of both in the mapping.
  ids.append(publicSelf()->parentAction());
  ids.append(m_backup);
  return Velt::Ok;
}

ErrorStatus Imp::postProcessAfterDeepCloneOverride(VxDbIdMapping& mapping)
{
  const VxDbObjectId actionId = publicSelf()->parentAction(), entity = controlledEntity();
  const VxDbObjectId clone = VxDbAssocDeepCloning::getCloneOf(actionId, mapping, true);
  const VxArray<VxDbObjectId> writers = writersOn(VxDbAssocDeepCloning::getCloneOf(entity, mapping, true));
  const int place = writers.find(clone);
  // The copied action is kept only if an edit directly follows it. With the writers maker, backup,
  // edit its place is 1 and the edit follows, so it stays. With maker, backup the place is 1 and 1
  // + 1 equals the length 2, so it is erased.
  if (place < 0 || place + 1 == writers.length() || isBackup(writers[place + 1]))
  {
    // The edit for which this backup was made has not been copied.
    const VxDbObjectPointer<VxDbAssocAction> idle(clone, VxDb::kForWrite);
    return idle ? idle->erase() : Velt::Ok;
  }
  // If the action that made the entity has not been copied either, this is the initial state of the copy, which must
  // move with it.
  if (std::all_of(writers.begin(), writers.begin() + place, isBackup))
    if (const VxDbObjectPointer<Body> first(VxDbAssocAction::actionBody(clone), VxDb::kForWrite); first)
      first->imp()->makeInitialStateBackup();
  VxDbObjectId network;
  VxDbAssocDeepCloning::addClonedActionToSameBTRNetworkAsClonedEntity(actionId, entity, network, mapping);
  const VxDbObjectId copy = VxDbAssocDeepCloning::getCloneOf(m_backup, mapping, true);
  // Each failed step passes a null id to the next, so the single test of the block below covers
  // them all.
  const VxDbObjectPointer<VxDbAssocNetwork> open(copy.isErased() ? VxDbObjectId() : network);
  const VxDbObjectPointer<VxDbBlockTableRecord> block(open ? open->objectThatOwnsNetworkInstance() : VxDbObjectId(),
                                                      VxDb::kForWrite);
  if (copy.isNull() || !block)
    return Velt::Ok;
  // The copy of the backup can have landed in another block than the network of the copied action.
  // It is moved, so that both are in the same block.
  if (copy.ownerId() != block->objectId())
  {
    VxArray<VxDbObjectId> moved;
    moved.append(copy);
    block->takeOwnershipOf(moved);
  }
  if (const Opened backup(copy); backup)
    putOnBackupLayer(*backup.object());
  return Velt::Ok;
}

// --- erasing and filing

ErrorStatus Imp::subErase(bool erasing)
{
  // Undo restores the backup by its own records, so it must not be erased here a second time.
  if (isUndoing())
    return Velt::Ok;
  // The backup was erased together with the action, so there would be nothing left to restore
  // from.
  if (!erasing)
    return Velt::CannotUnerase;
  releaseBackup();
  return VxDbImpAssocActionBody::subErase(erasing);
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocActionBody::listFields(fields);
  // Refused before any field is read, so m_backup keeps its value.
  if (fields.isReading() && associativePersistenceIsOff())
    return fields.refuse(Velt::UnknownVersion);
  fields.beginClass(L"VxDbAssocRestoreEntityStateActionBody");
  fields.version(90, UInt16(0));
  fields.value(330, m_backup);
}
