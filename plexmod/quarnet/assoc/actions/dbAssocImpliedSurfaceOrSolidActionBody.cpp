/*
 * Keeps an action beside a surface that stores its profiles, or beside a solid built by its
 * history, and has that entity build itself again when the action is evaluated. The static
 * functions decide which entities qualify, and add or erase the action. One dependency ties the
 * action to its entity, and evaluation goes through it to find what to rebuild. An entity that has
 * just built itself leaves its change count in the action, so that the next evaluation can skip
 * the work if nothing has changed since.
 */
#include "dbAssocImpliedSurfaceOrSolidActionBody.h"

#include "assoc/actionMaking.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/copiedTogether.h"
#include "assoc/dbImpAssocSurfaceActionBody.h"
#include "assoc/runningEvaluation.h"
#include "assocManager.h"
#include "dbDatabase.h"
#include "hostHelpers.h"
#include "naming/dbAssocPersSubentManager.h"
#include "openedOnAnyLayer.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/fromProfiles/profileSurfaces.h"

#include <algorithm>
#include <utility>

using Velt::ErrorStatus;
using Body = VxDbAssocImpliedSurfaceOrSolidActionBody;
using Status = VxDbAssocStatus;

// Holds the change count and does the evaluation. The entity itself is not stored here but looked
// up through the dependency each time.
class VxDbImpAssocImpliedSurfaceOrSolidActionBody : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

  void evaluateOverride() override;
  // Adds the parent action to the objects being cloned if all its entities are copied, or if an
  // edit of the solid goes along. Otherwise the list stays as it is, and the result is still Ok.
  ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids) override
  {
    if (isCopiedWithAllEntities(*publicSelf(), mapping) || isSolidCopiedWithSomeEdit(mapping))
      ids.append(publicSelf()->parentAction());
    return Velt::Ok;
  }

  // Not among the listed fields, so an action read from a file starts at 0 and rebuilds its entity
  // unless a notification comes first.
  UInt32 builtAt = 0;   // change count of the entity when it last built itself; 0: unknown

protected:
  void listFields(VxDbFields& fields) override
  {
    // The fields of the base class come first. This order is the layout of the stored data, so it
    // must stay the same for reading and writing.
    VxDbImpAssocActionBody::listFields(fields);
    if (fields.isReading() && associativePersistenceIsOff())
      return fields.refuse(Velt::UnknownVersion);
    fields.beginClass(L"VxDbAssocImpliedSurfaceOrSolidActionBody");
    fields.version(90, UInt16(0));
  }

private:
  VxDbObjectId controlledEntity() const { return static_cast<Body*>(self())->controlledEntity(); }
  bool isSolidCopiedWithSomeEdit(const VxDbIdMapping& mapping) const;
  bool isCalledForInDrag() const;
  ErrorStatus build();
};

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocImpliedSurfaceOrSolidActionBody, VxDbImpAssocImpliedSurfaceOrSolidActionBody)

// --- which entities need this action

bool Body::isLegacySurface(const VxDbEntity* entity)
{
  return entity && isProfileSurface(entity->isA());
}

// Asks the id for the class, so the entity need not be opened.
bool Body::isLegacySurface(const VxDbObjectId& entity)
{
  return !entity.isErased() && isProfileSurface(entity.objectClass());
}

bool Body::isLegacySurfaceOrSolidWithHistory(const VxDbObjectId& entity)
{
  // Null and erased ids are turned away before the entity is opened. A profile surface qualifies
  // by its class alone, anything else only if its body is built by history.
  if (entity.isNull() || entity.isErased())
    return false;
  const VxDbObjectPointer<VxDbEntity> opened(entity);
  VxDbImpModelerGeometry* const body = VxDbImpModelerGeometry::getImpModelerGeometry(opened.object());
  return isLegacySurface(entity) || (body && body->isBuiltByHistory());
}

bool Body::needsToAddToEntity(const VxDbObjectId& entity)
{
  return isLegacySurfaceOrSolidWithHistory(entity) &&
         VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(entity, false, false).isNull();
}

// Can be called repeatedly: once the entity has a creation action, nothing is added and the result
// is Ok.
ErrorStatus Body::addToEntityIfNeeded(const VxDbObjectId& entity)
{
  if (!needsToAddToEntity(entity))
    return Velt::Ok;
  if (const OpenedOnAnyLayer<VxDbSurface> surface(entity); surface)
    VxDbAssocPersSubentManager::getStepIdForObject(surface.object(), true, true);
  VxDbObjectId action;
  return createAndPostToDatabase(entity, action);
}

// Erases the parent action, not just the body. Nothing happens while the entity can still be
// reproduced, or if either object cannot be opened.
void Body::removeIfIdle(const VxDbObjectId& entity)
{
  const VxDbObjectPointer<Body> body(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(entity, false, false));
  const VxDbObjectPointer<VxDbEntity> opened(entity);
  if (!body || !opened || VxDbImpModelerGeometry::getImpModelerGeometry(opened.object())->isReproducible())
    return;
  if (const VxDbObjectPointer<VxDbAssocAction> action(body->parentAction(), VxDb::kForWrite); action)
    action->erase();
}

ErrorStatus Body::createAndPostToDatabase(const VxDbObjectId& entity, VxDbObjectId& action)
{
  // Cleared first, so that a refused entity leaves a null id and not the caller's old value.
  action.setNull();
  if (!isLegacySurfaceOrSolidWithHistory(entity))
    return Velt::WrongClass;
  return makeAction<Body>(entity, action, [&](VxDbImpAssocImpliedSurfaceOrSolidActionBody& body) {
    return static_cast<Body*>(body.self())->setControlledEntity(entity);
  });
}

// Ignores copies outside the drawing, because they have change counts of their own.
void Body::notifyAboutControlledEntityJustEvaluated(const VxDbObject* object)
{
  if (!object || object->objectId().isNull())
    return;
  const VxDbObjectPointer<Body> body(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(object));
  const VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(object);
  // Only notes the count. The comparison is made in build(), which rebuilds if the entity has
  // changed in the meantime.
  if (body && holder)
    body->imp()->builtAt = holder->changeCount();
}

// --- one action

VxDbObjectId Body::controlledEntityDep(bool createIfNone)
{
  // Gives the first dependency found, or creates one on request. A new one is not attached to an
  // entity yet; setControlledEntity() does that. Without a database the result is a null id.
  VxArray<VxDbObjectId> ids;
  if (!database())
    return VxDbObjectId();
  getDependencies(false, true, ids);
  if (!ids.isEmpty() || !createIfNone)
    return ids.isEmpty() ? VxDbObjectId() : ids[0];
  VxDbObjectId id;
  addDependency(nullptr, nullptr, false, true, VxDbAssocDependency::kFirst, id);
  // An action that is created during an evaluation has nothing to do yet: the entity is still as it built itself.
  if (VxDbAssocManager::isActionEvaluationInProgress(database()))
    if (const VxDbObjectPointer<VxDbAssocDependency> dependency(id, VxDb::kForWrite); dependency)
    {
      dependency->setStatus(Status::upToDate);
      setStatus(Status::upToDate);
    }
  return id;
}

VxDbObjectId Body::controlledEntity() const
{
  // Casting away const is harmless here, because with false the call creates nothing.
  const VxDbObjectPointer<VxDbAssocDependency> dependency(const_cast<Body*>(this)->controlledEntityDep(false));
  return dependency ? dependency->dependentOnObject() : VxDbObjectId();
}

ErrorStatus Body::setControlledEntity(const VxDbObjectId& entity)
{
  // Checked before the dependency is requested, so that a refused entity does not leave an
  // unattached dependency behind. An existing dependency is attached anew, not joined by a second
  // one.
  if (!isLegacySurfaceOrSolidWithHistory(entity))
    return Velt::InvalidInput;
  const VxDbObjectPointer<VxDbAssocDependency> dependency(controlledEntityDep(true), VxDb::kForWrite);
  return dependency ? dependency->attachToObject(VxDbCompoundObjectId(entity)) : dependency.status();
}

// --- evaluation

void VxDbImpAssocImpliedSurfaceOrSolidActionBody::evaluateOverride()
{
  VxDbAssocActionBody& body = *publicSelf();
  // Without its entity the action has no purpose, so it is marked for erasing and nothing is
  // built.
  if (body.hasAnyErasedOrBrokenDependencies())
  {
    body.setStatus(Status::toErase);
    return;
  }
  body.evaluateDependencies();
  // The order of the two tests matters: build() runs only if the drag calls for it. A skipped
  // build counts as up to date, while a reported error leaves the status alone.
  if (!isCalledForInDrag() || !reportEvaluationError(build()))
    body.setStatus(Status::upToDate);
}

// True if an edit of the solid is copied with it. Then this action is needed, too: later steps of the solid's history
// must take effect before that edit.
bool VxDbImpAssocImpliedSurfaceOrSolidActionBody::isSolidCopiedWithSomeEdit(const VxDbIdMapping& mapping) const
{
  // For a surface this pointer stays empty, so there are no writers and the answer is false.
  const VxDbObjectPointer<VxDb3dSolid> solid(controlledEntity());
  VxArray<VxDbObjectId> writers;
  if (solid)
    VxDbAssocAction::getActionsDependentOnObject(solid.object(), false, true, writers);
  return std::any_of(writers.begin(), writers.end(), [&](const VxDbObjectId& id) {
    const VxDbObjectPointer<VxDbAssocActionBody> edit(VxDbAssocAction::actionBody(id));
    return edit && isCopiedWithAllEntities(*edit.object(), mapping);
  });
}

namespace {

// True if a drag leaves behind any of the entities with which these edits cut the dragged one.
bool isAnyToolLeftBehind(const VxArray<VxDbObjectId>& edits)
{
  VxArray<VxDbObjectId> all, some;
  // An edit whose dependencies cannot be read adds nothing to the list. Dependencies on objects
  // that are not entities are passed over below.
  for (const VxDbObjectId& edit : edits)
    if (const VxDbObjectPointer<VxDbAssocActionBody> body(edit); body && !body->getDependencies(true, true, some))
      all.append(some);
  return std::any_of(all.begin(), all.end(), [](const VxDbObjectId& id) {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    return dependency && isObjectOfClass(dependency->dependentOnObject(), L"VxDbEntity") &&
           dependency->status() != Status::changedDirectly;
  });
}

}   // namespace

bool VxDbImpAssocImpliedSurfaceOrSolidActionBody::isCalledForInDrag() const
{
  // Outside a drag sample the entity is always built. Within one, the general setting for
  // followers decides first, and only Needed leads to the tests on this entity.
  if (!isSample(draggingState(*publicSelf())))
    return true;
  if (const DragFollowers followers = dragFollowers(); followers != DragFollowers::Needed)
    return followers == DragFollowers::All;
  const VxDbObjectPointer<VxDbAssocDependency> dependency(static_cast<Body*>(self())->controlledEntityDep(false));
  const VxDbObjectPointer<VxDbEntity> entity(dependency ? dependency->dependentOnObject() : VxDbObjectId());
  if (!entity)
    return false;
  // An entity that is dragged together with all its tools has its final shape already.
  VxArray<VxDbObjectId> edits;
  VxDbAssocActionBodyUtils::getModificationActionBodiesOnObject(entity.object(), edits);
  // Three separate reasons to build: the entity is dragged itself and has no edits or leaves a
  // tool behind, the drag reshapes it, or one of its edits must run during the drag.
  return (dependency->status() == Status::changedDirectly && (edits.isEmpty() || isAnyToolLeftBehind(edits))) ||
         isReshapedInDrag(entity->objectId()) ||
         VxDbImpAssocSurfaceActionBody::shouldAnyModificationActionEvaluateDuringDragging(entity->objectId());
}

ErrorStatus VxDbImpAssocImpliedSurfaceOrSolidActionBody::build()
{
  const VxDbObjectId id = controlledEntity();
  // The count is used up by this call. If 7 was noted and the entity still has 7, nothing is
  // built; at 8 it is rebuilt. Either way builtAt is 0 afterwards, so another evaluation without a
  // new notification rebuilds.
  if (const UInt32 before = std::exchange(builtAt, 0))
  {
    // Opened for reading in this block only, so that it is closed again before the entity is
    // opened for writing below.
    const VxDbAssocEvaluationObjectPointer<VxDbEntity> entity(id);
    if (!entity)
      return entity.status();
    const VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity.object());
    if (holder && holder->changeCount() == before)
      return Velt::Ok;
  }
  if (!isObjectOfClass(id, L"VxDbSurface") && !isObjectOfClass(id, L"VxDb3dSolid"))
    return Velt::InvalidInput;
  const VxDbAssocEvaluationObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite);
  return entity ? VxDbImpModelerGeometry::getImpModelerGeometry(entity.object())->regenerateBody() : entity.status();
}
