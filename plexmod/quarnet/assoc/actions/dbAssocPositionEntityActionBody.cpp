/*
 * Moves or mirrors a list of entities according to a source and a target coordinate system, which
 * are stored as named parameters of the action. An evaluation reads both systems, derives one
 * matrix from them and applies it to the entities that are due. Entities that can no longer be
 * opened are dropped from the list, and the action asks to be erased when none is left. Changing
 * the list or the mirror mode marks the action or its target parameter as changed, which the next
 * evaluation takes into account.
 */
#include "dbAssocPositionEntityActionBody.h"

#include "assoc/actionMaking.h"
#include "assoc/actionParamNames.h"
#include "assoc/copiedTogether.h"
#include "assoc/params/dbAssocCoordSystemActionParam.h"
#include "assocObjectInUse.h"
#include "dbEntity.h"
#include "dbImpAssocPositionEntityActionBody.h"
#include "gePlane.h"

using Velt::ErrorStatus;
using Body = VxDbAssocPositionEntityActionBody;
using Imp = VxDbImpAssocPositionEntityActionBody;
using SystemPtr = VxDbObjectPointer<VxDbAssocCoordSystemActionParam>;
using Status = VxDbAssocStatus;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocPositionEntityActionBody, VxDbImpAssocPositionEntityActionBody)

QUARNET_FORWARD(int Body::positionedEntityCount() const, positionedEntityCount())
QUARNET_FORWARD(VxDbObjectId Body::getPositionedEntity(int index) const, getPositionedEntity(index))
QUARNET_FORWARD(ErrorStatus Body::addPositionedEntity(const VxDbObjectId& entity, int& index),
                addPositionedEntity(entity, false, index))
QUARNET_FORWARD(ErrorStatus Body::removePositionedEntity(int index), removePositionedEntity(index))
QUARNET_FORWARD_COORD_SYSTEMS(Body)

namespace {

// A `System` value serves as the index, so the order of the names must agree with that
// enumeration.
const wchar_t* const kSystemNames[] = {ActionParam::kSourceCoordSystem, ActionParam::kTargetCoordSystem};

}   // namespace

// --- entities and coordinate systems

ErrorStatus Imp::addPositionedEntity(const VxDbObjectId& entity, bool writeOnly, int& index)
{
  index = -1;
  if (entity.isNull() || entity.isErased())
    return Velt::NullId;
  const ErrorStatus status =
    m_positioned.addObject(publicSelf(), entity, !writeOnly, true, writeOnly ? VxDbAssocDependency::kFirst : 0, index);
  return status ? status : publicSelf()->setStatus(Status::changedDirectly);
}

ErrorStatus Imp::removePositionedEntity(int index)
{
  return m_positioned.removeAt(publicSelf(), index);
}

ErrorStatus Imp::getCoordSystem(System which, VxGeMatrix3d& matrix) const
{
  // Set first, so that the caller also gets the identity if the parameter exists but cannot be
  // opened.
  matrix.setToIdentity();
  const VxDbObjectId id = paramAtName(kSystemNames[which]);
  if (id.isNull())
    return Velt::Ok;
  const SystemPtr param(id);
  return param ? param->getCoordSystem(matrix) : param.status();
}

ErrorStatus Imp::setCoordSystem(System which, const VxDbCoordSystemRef& reference)
{
  VxDbObjectId id = paramAtName(kSystemNames[which]);
  int index = -1;
  // The parameter is created when its system is first set. Later calls find it by name and only
  // replace the reference.
  if (id.isNull())
    if (const ErrorStatus status =
          publicSelf()->addParam(kSystemNames[which], VxDbAssocCoordSystemActionParam::desc(), id, index))
      return status;
  const SystemPtr param(id, VxDb::kForWrite);
  return param ? param->setCoordSystem(reference) : param.status();
}

ErrorStatus Imp::setCoordSystems(const VxDbCoordSystemRef& source, const VxDbCoordSystemRef& target)
{
  // If the target fails, the source that was set just before stays in place.
  const ErrorStatus status = setCoordSystem(kSource, source);
  return status ? status : setCoordSystem(kTarget, target);
}

ErrorStatus Imp::setIsMirror(bool mirror)
{
  if (mirror == m_isMirror)
    return Velt::Ok;
  assertWriteEnabled();
  m_isMirror = mirror;
  // Marking the target makes `hasTransformChanged` return true, so the next evaluation treats all
  // entities in the new mode and not just those that changed themselves.
  const SystemPtr target(paramAtName(kSystemNames[kTarget]));
  return target ? target->setStatus(Status::changedDirectly) : Velt::Ok;
}

bool Imp::hasTransformChanged() const
{
  // A parameter that is missing or cannot be opened counts as changed.
  for (const wchar_t* const name : kSystemNames)
    if (const SystemPtr param(paramAtName(name)); !param || param->status(true) != Status::upToDate)
      return true;
  return false;
}

// --- evaluation

void Imp::evaluateOverride()
{
  VxGeMatrix3d source, target;
  if (reportEvaluationError(getCoordSystem(kSource, source)) || reportEvaluationError(getCoordSystem(kTarget, target)))
    return;
  // Asked before any entity moves, because the source system may belong to one of the entities.
  const bool changed = hasTransformChanged();
  // With unrotated systems at x = 1 (source) and x = 5 (target), the inverse takes off 1 and the
  // target adds 5, so entities move by 4. When the source has arrived at 5 as well, the product is
  // the identity and nothing moves.
  VxGeMatrix3d transform = target * source.inverse();
  if (m_isMirror)
  {
    // The mirror plane passes through the target's origin, with x cross y as its normal. The
    // source has no part in the matrix here, but a change of it still triggers the mirroring.
    VxGePoint3d origin;
    VxGeVector3d x, y, z;
    target.getCoordSystem(origin, x, y, z);
    transform = VxGeMatrix3d::mirroring(VxGePlane(origin, x.crossProduct(y)));
  }
  const bool movesAnything = m_isMirror || !transform.isEqualTo(VxGeMatrix3d::kIdentity);

  bool isAnyGone = false, hasFailed = false;
  // Runs backwards, so that removing an entry does not shift those still to be visited.
  for (int i = positionedEntityCount(); i-- > 0;)
  {
    const VxDbObjectId id = getPositionedEntity(i);
    if (const VxDbAssocObjectInUse entity(id); entity.status() || !entity.as<VxDbEntity>())
    {
      removePositionedEntity(i);
      isAnyGone = true;
      continue;
    }
    const VxDbObjectPointer<VxDbAssocDependency> dependency(positionedEntityDepIds()[i]);
    // If a system changed, every entity is due. Otherwise only those whose own dependency needs
    // evaluation are: when one of three mirrored entities was edited, that one alone is mirrored
    // again.
    if (!movesAnything || !dependency || !(changed || vxdbAssocNeedsEvaluation(dependency->status())))
      continue;
    // The opening for reading above has ended with its `if`. Entities that are not due never get
    // opened for writing.
    const VxDbAssocObjectInUse entity(id, VxDb::kForWrite);
    // A failure is remembered, but the other entities still get their turn.
    hasFailed |=
      reportEvaluationError(entity.status() ? entity.status() : entity.as<VxDbEntity>()->transformBy(transform));
  }
  // If one of three entities is gone, two remain and the status is left as it was. If the only one
  // is gone, the action is to be erased.
  if (!isAnyGone && !hasFailed)
    publicSelf()->setStatus(Status::upToDate);
  else if (positionedEntityCount() == 0)
    publicSelf()->setStatus(Status::toErase);
}

ErrorStatus Imp::addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, VxArray<VxDbObjectId>& ids)
{
  // The list receives the action that owns this body, not the body itself.
  if (isCopiedWithAllEntities(*publicSelf(), mapping))
    ids.append(publicSelf()->parentAction());
  return Velt::Ok;
}

// Tagged data has no fields for the entities and the mirror mode, so an action that was read from it positions nothing.
void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocActionBody::listFields(fields);
  if (!fields.dwgFiler())
    return;
  fields.version(90, UInt16(0));
  m_positioned.listFields(fields);
  fields.value(290, m_isMirror);
}

// --- creation

ErrorStatus Imp::checkEntity(const VxDbObjectId& id, std::set<VxDbObjectId>& seen)
{
  const VxRxClass* const kind = id.objectClass();
  // The insertion comes last, so only valid entities are recorded. For the list A, B, A, the third
  // insertion finds A present and the result is InvalidInput.
  return kind && !id.isErased() && kind->isDerivedFrom(VxDbEntity::desc()) && seen.insert(id).second
           ? Velt::Ok
           : Velt::InvalidInput;
}

ErrorStatus Body::createInstance(const VxArray<VxDbObjectId>& entities, const VxDbCoordSystemRef& source,
                                 const VxDbCoordSystemRef& target, VxDbObjectId& action)
{
  action.setNull();
  std::set<VxDbObjectId> seen;
  // All entities are checked before anything is created. The test for an empty list must also come
  // before `entities[0]` is used.
  for (const VxDbObjectId& id : entities)
    if (const ErrorStatus status = Imp::checkEntity(id, seen))
      return status;
  if (entities.isEmpty())
    return Velt::InvalidInput;
  return makeAction<Body>(entities[0], action, [&](Imp& body) {
    ErrorStatus status = body.setCoordSystems(source, target);
    int index = -1;
    for (int i = 0; i < entities.length() && !status; ++i)
      status = body.addPositionedEntity(entities[i], false, index);
    return status;
  });
}
