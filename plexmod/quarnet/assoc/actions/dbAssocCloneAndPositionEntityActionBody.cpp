/*
 * Keeps clones equal to their source entities and places them by a pair of coordinate systems. The
 * pairs are stored as two parallel lists, the clones in the base class and the sources here, so
 * both lists must grow and shrink together. An evaluation reads the coordinate systems, drops the
 * pairs that have lost a member, copies sources over the clones that are due, and then lets the
 * base class do the positioning. The status of a clone's dependency carries the choice from the
 * copying step to the positioning step.
 */
#include "dbAssocCloneAndPositionEntityActionBody.h"

#include "assoc/actionMaking.h"
#include "assocClone.h"
#include "assocGeomRef.h"
#include "assocObjectInUse.h"
#include "dbEntity.h"
#include "dbImpAssocPositionEntityActionBody.h"
#include "openedOnAnyLayer.h"

using Velt::ErrorStatus;
using Body = VxDbAssocCloneAndPositionEntityActionBody;
using Imp = VxDbImpAssocCloneAndPositionEntityActionBody;
using Status = VxDbAssocStatus;

// The clones are the positioned entities of the base class. A second list has their sources, with the same indices.
class VxDbImpAssocCloneAndPositionEntityActionBody : public VxDbImpAssocPositionEntityActionBody
{
public:
  using VxDbImpAssocPositionEntityActionBody::VxDbImpAssocPositionEntityActionBody;

  ErrorStatus getEntityPair(int index, VxDbObjectId& source, VxDbObjectId& clone) const;
  ErrorStatus addEntityPair(const VxDbObjectId& source, const VxDbObjectId& clone, int& index);
  ErrorStatus removePositionedEntity(int index) override;
  bool hasTransformChanged() const override
  {
    // During placing, a changed transform is reported as unchanged. Otherwise clones that were not
    // copied again could be taken as due and be moved a second time.
    return !m_isPlacing && VxDbImpAssocPositionEntityActionBody::hasTransformChanged();
  }
  void evaluateOverride() override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  void removeLostPairs();
  bool hasPairChanged(int index) const;
  ErrorStatus renew(int index, bool& done);

  VxDbAssocDependencyArray m_sources;
  bool m_isPlacing = false;   // only the clones that were renewed are being positioned
};

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocCloneAndPositionEntityActionBody, VxDbImpAssocCloneAndPositionEntityActionBody)

QUARNET_FORWARD(int Body::entityPairCount() const, positionedEntityCount())
QUARNET_FORWARD(ErrorStatus Body::getEntityPair(int index, VxDbObjectId& source, VxDbObjectId& clone) const,
                getEntityPair(index, source, clone))
QUARNET_FORWARD(ErrorStatus Body::addEntityPair(const VxDbObjectId& source, const VxDbObjectId& clone, int& index),
                addEntityPair(source, clone, index))
QUARNET_FORWARD(ErrorStatus Body::removeEntityPair(int index), removePositionedEntity(index))
QUARNET_FORWARD_COORD_SYSTEMS(Body)

// --- pairs

ErrorStatus Imp::getEntityPair(int index, VxDbObjectId& source, VxDbObjectId& clone) const
{
  source = m_sources.getObject(index);
  clone = getPositionedEntity(index);
  // Only a null id gives NullId. An erased entity is not tested for here, so callers must ask
  // isErased themselves.
  return source.isNull() || clone.isNull() ? Velt::NullId : Velt::Ok;
}

ErrorStatus Imp::addEntityPair(const VxDbObjectId& source, const VxDbObjectId& clone, int& index)
{
  // Stays -1 on failure and is set only when both lists have the new entry.
  index = -1;
  if (source.isNull() || source.isErased())
    return Velt::NullId;
  int place = -1, sourcePlace = -1;
  if (const ErrorStatus status = addPositionedEntity(clone, true, place))
    return status;
  if (const ErrorStatus status = m_sources.addObject(publicSelf(), source, true, false, 0, sourcePlace))
  {
    // Calls the base version on purpose: the override would also remove an entry from m_sources,
    // where nothing has been added yet.
    VxDbImpAssocPositionEntityActionBody::removePositionedEntity(place);
    return status;
  }
  index = place;
  return Velt::Ok;
}

ErrorStatus Imp::removePositionedEntity(int index)
{
  const ErrorStatus status = VxDbImpAssocPositionEntityActionBody::removePositionedEntity(index);
  if (status == Velt::OutOfRange)
    return status;
  // The source is removed even if the base class reported another error, to keep the indices of
  // the two lists equal. OutOfRange alone leaves both as they are. The first error is the one
  // returned.
  const ErrorStatus ofSource = m_sources.removeAt(publicSelf(), index);
  return status ? status : ofSource;
}

// --- evaluation

void Imp::removeLostPairs()
{
  // Runs backwards, because a removal shifts the entries behind it. With three pairs the order is
  // 2, 1, 0, and removing 1 leaves 0 where it was.
  for (int i = positionedEntityCount(); i-- > 0;)
  {
    VxDbObjectId source, cloneId;
    const bool isWhole = getEntityPair(i, source, cloneId) == Velt::Ok && !cloneId.isErased();
    if (isWhole && !source.isErased())
      continue;
    // The clone is erased only if both ids were found and just the source is erased. In the other
    // cases a null id is passed below, so no clone is opened and only the pair goes.
    removePositionedEntity(i);
    if (const OpenedOnAnyLayer<VxDbEntity> clone(isWhole ? cloneId : VxDbObjectId()); clone)
      clone->erase();
  }
}

bool Imp::hasPairChanged(int index) const
{
  // Either side counts: a changed source must be copied again, and a clone that was itself changed
  // is set back to its source.
  for (const VxDbObjectId& id : {m_sources.dependencyIds()[index], positionedEntityDepIds()[index]})
    if (const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
        dependency && vxdbAssocNeedsEvaluation(dependency->status()))
      return true;
  return false;
}

// Copies the source into the clone, which must be positioned afterwards. Does nothing if one of the two cannot be
// opened now.
ErrorStatus Imp::renew(int index, bool& done)
{
  done = false;
  VxDbObjectId sourceId, cloneId;
  if (getEntityPair(index, sourceId, cloneId))
    return Velt::Ok;
  const VxDbAssocObjectInUse source(sourceId), clone(cloneId, VxDb::kForWrite);
  if (!source.as<VxDbEntity>() || !clone.as<VxDbEntity>())
    return Velt::Ok;
  const VxDbAssocDeepCloning::Disable alone(true);
  // Overwrites the existing clone instead of making a new entity, so the id in the pair stays
  // valid.
  const ErrorStatus status = clone.object()->copyFrom(source.object());
  done = !status;
  return status;
}

void Imp::evaluateOverride()
{
  VxGeMatrix3d matrix;
  // Both references are resolved before any pair is touched, so an error here leaves the clones as
  // they were. The matrix itself is not used.
  if (reportEvaluationError(getCoordSystem(kSource, matrix)) || reportEvaluationError(getCoordSystem(kTarget, matrix)))
    return;
  // Noted before the removal, so that only an action that loses its last pair in this run is
  // marked for erasing, not one that had none to begin with.
  const bool hadPairs = positionedEntityCount() > 0;
  removeLostPairs();
  // An action that must run again renews all clones, because other actions have changed them since.
  const bool renewsAll = hasTransformChanged() || publicSelf()->status() == Status::runAgain;
  for (int i = 0; i < positionedEntityCount(); ++i)
  {
    bool isRenewed = false;
    if ((renewsAll || hasPairChanged(i)) && reportEvaluationError(renew(i, isRenewed)))
      return;
    // A fresh copy lies where its source lies and still has to be moved, the others are in place
    // already. If only source 1 of three has changed, clone 1 gets changedThroughAction, and
    // clones 0 and 2 get upToDate.
    if (const VxDbObjectPointer<VxDbAssocDependency> dependency(positionedEntityDepIds()[i]); dependency)
      dependency->setStatus(isRenewed ? Status::changedThroughAction : Status::upToDate, false);
  }
  m_isPlacing = true;
  VxDbImpAssocPositionEntityActionBody::evaluateOverride();
  m_isPlacing = false;
  if (hadPairs && positionedEntityCount() == 0)
    publicSelf()->setStatus(Status::toErase);
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocPositionEntityActionBody::listFields(fields);
  if (!fields.dwgFiler())
    return;
  // Reached only with a DWG filer; other listings end with the fields of the base class.
  fields.version(90, UInt16(0));
  m_sources.listFields(fields);
}

// --- creation

ErrorStatus Body::createInstance(const VxArray<VxDbObjectId>& sources, const VxArray<VxDbObjectId>& clones,
                                 const VxDbCoordSystemRef& source, const VxDbCoordSystemRef& target, bool mirror,
                                 VxDbObjectId& action)
{
  action.setNull();
  if (sources.isEmpty() || sources.length() != clones.length())
    return Velt::InvalidInput;
  // One set serves both lists, so checkEntity still knows the sources when it gets to the clones.
  std::set<VxDbObjectId> seen;
  for (const auto* const ids : {&sources, &clones})
    for (const VxDbObjectId& id : *ids)
      if (const ErrorStatus status = Imp::checkEntity(id, seen))
        return status;
  // clones[0] exists, because the lists are equally long and not empty. The function stops at the
  // first error and returns it to makeAction.
  return makeAction<Body>(clones[0], action, [&](Imp& body) {
    ErrorStatus status = body.setCoordSystems(source, target);
    if (!status)
      status = body.setIsMirror(mirror);
    int index = -1;
    for (int i = 0; i < sources.length() && !status; ++i)
      status = body.addEntityPair(sources[i], clones[i], index);
    return status;
  });
}
