// The course of an evaluation around `rebuild`: whether the action may run now, what must be prepared, and how errors are reported.

#include "actions/dbAssocRestoreEntityStateActionBody.h"
#include "assocDrag.h"
#include "assocEvaluationObjectPointer.h"
#include "assocParams.h"
#include "body/dbImpModelerGeometry.h"
#include "dbDatabase.h"
#include "dbImpAssocSurfaceActionBody.h"
#include "naming/openNamingManager.h"
#include "runningEvaluation.h"
#include "surfaces/surfaceNames.h"

#include <algorithm>

using Velt::ErrorStatus;
using Status = VxDbAssocStatus;

namespace {

// The status that was reported last, by any action. It is not reported again until another one was, or the next action begins.
ErrorStatus lastReported = Velt::Ok;

bool isLivingEntity(const VxDbObjectId& id)
{
  const VxRxClass* const kind = id.objectClass();
  return kind && !id.isErased() && kind->isDerivedFrom(VxDbEntity::desc());
}

// The destructor runs on each way out of `evaluateOverride`, the early returns included, so the
// state left by grip editing never outlasts one evaluation. Copying is forbidden because a copy
// would reset it a second time, and too early.
class GripEditingEnd
{
public:
  explicit GripEditingEnd(const VxDbImpAssocSurfaceActionBody& body) : m_body(body) {}
  ~GripEditingEnd() { m_body.resetGripEditingResultingSurface(); }
  GripEditingEnd(const GripEditingEnd&) = delete;
  GripEditingEnd& operator=(const GripEditingEnd&) = delete;

private:
  const VxDbImpAssocSurfaceActionBody& m_body;
};

}   // namespace

void VxDbImpAssocSurfaceActionBody::evaluateOverride()
{
  const GripEditingEnd inTheEnd(*this);
  const VxDbAssocDraggingState state = draggingState(*publicSelf());
  // This check comes first because it may mark the action for erasure or as up to date. In those
  // cases nothing below may run.
  if (checkConditionsAndRemoveAssociativityIfNeeded(state))
    return;
  // Must come before the dependencies are read: it forgets the old error and gives the inputs the
  // names by which their parts are found.
  beginEvaluation();
  // An action that edits an existing surface has to run again once the drag has reshaped that
  // surface, since its edit is no longer in it. The question below is then not asked at all, so
  // `skipEvaluation` cannot mark the action as done.
  const bool isEditMissing = isSample(state) && isReshapedInDrag(resultingSurface()) && !hasWriteOnlyDependency();
  if (!isEditMissing && !shouldEvaluateThisActionDuringDragging(true))
    return;
  // The local lives until the function returns and therefore spans `rebuild`. A temporary would be
  // gone before the surface is built.
  const SurfaceNames::MirroredProfile mirrored(takeMirrorOfProfile());
  publicSelf()->evaluateDependencies();
  if (publicSelf()->status() == Status::failed)
    return;   // an expression has failed, which is reported already
  if (resultingSurface().isNull())
  {
    reportEvaluationError(Velt::NullId);
    return;
  }
  // `reportEvaluationError` returns true for everything but Ok, so this one condition both reports
  // the error and stops.
  if (reportEvaluationError(publicSelf()->updateAllObjectsControlledByValueParams()))
    return;
  // Three outcomes: no value leaves the status as `rebuild` left it, Ok marks the action as up to
  // date, and an error is reported.
  const std::optional<ErrorStatus> status = rebuild();
  if (status && !reportEvaluationError(*status))
    publicSelf()->setStatus(Status::upToDate);
}

void VxDbImpAssocSurfaceActionBody::beginEvaluation()
{
  // Without this, an error equal to the last one of the previous action would be kept from the
  // callback.
  lastReported = Velt::Ok;
  // The object is changed only if an error is stored, so an evaluation without an earlier error
  // does not write here.
  if (m_lastError)
  {
    assertWriteEnabled();
    m_lastError = 0;
  }
  // Backups and names are needed only if the action is about to run on a surface that exists.
  if (!vxdbAssocNeedsEvaluation(publicSelf()->status()) || resultingSurface().isNull() || resultingSurface().isErased())
    return;
  // Samples that are being dragged get no backup; the state is asked for again because the caller
  // does not pass it on.
  if (!isSample(draggingState(*publicSelf())))
    insureInitialStatesAreKept();
  insureInputsAreNamed();
}

// Makes backups of entities that are edited in place, so that they can be restored.
void VxDbImpAssocSurfaceActionBody::insureInitialStatesAreKept()
{
  VxArray<VxDbObjectId> writers;
  publicSelf()->getDependencies(false, true, writers);
  for (const VxDbObjectId& id : writers)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    if (!dependency)
      return;
    // The list holds dependencies that write. Those that also read stand for entities edited in
    // place; a write-only one has no earlier state worth keeping.
    if (vxdbAssocIsInactive(dependency->status()) || !dependency->isObjectStateDependent() ||
        !dependency->isReadDependency())
      continue;
    const VxDbObjectId object = dependency->dependentOnObject();
    VxDbObjectId backup;
    if (isLivingEntity(object) &&
        VxDbImpModelerGeometry::getImpModelerGeometry(VxDbObjectPointer<VxDbEntity>(object).object()))
      VxDbAssocRestoreEntityStateActionBody::addToEntityIfNeeded(object, false, VxDbObjectId(), backup);
  }
}

// Visits the entities that the action reads and has missing names added to their bodies. It runs
// from `beginEvaluation`, and for samples already from the check of conditions, so it must be
// harmless to repeat.
void VxDbImpAssocSurfaceActionBody::insureInputsAreNamed()
{
  VxArray<VxDbObjectId> readers;
  publicSelf()->getDependencies(true, false, readers);
  for (const VxDbObjectId& id : readers)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    const VxDbObjectId object = dependency ? dependency->dependentOnObject() : VxDbObjectId();
    if (!isLivingEntity(object))
      continue;
    // Opens the object that stands for the entity in this evaluation, which during dragging can be
    // a substitute instead of the entity itself.
    if (const VxDbAssocEvaluationObjectPointer<VxDbEntity> entity(object); entity)
      VxDbAssocPersSubentManager::insureBodyHasMandatoryPersSubentNamingData(database(), entity.object(),
                                                                             dependency->isWriteDependency());
  }
}

// Returns the mirroring that the profile has undergone without the surface, which follows it now. Also applies it to the names of
// the surface, and notes it for the actions that read the surface.
VxGeMatrix3d VxDbImpAssocSurfaceActionBody::takeMirrorOfProfile()
{
  const auto isMirrored = [](const VxDbObjectId& id) {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    return dependency && dependency->transformMark() == VxDbAssocDependency::kMirrored;
  };
  const auto impOf = [](const VxDbObjectId& id) {
    return static_cast<VxDbImpAssocDependency*>(VxDbObjectPointer<VxDbAssocDependency>(id)->imp());
  };
  const VxArray<VxDbObjectId>& params = publicSelf()->ownedParams();
  const VxDbObjectPointer<VxDbAssocActionParam> profile(params.isEmpty() ? VxDbObjectId() : params[0]);
  VxArray<VxDbObjectId> inputs, readers;
  // There is nothing to take over if no profile exists, if the action does not create the surface,
  // or if the surface was mirrored as well and so already agrees with its profile.
  if (!profile || !hasWriteOnlyDependency() || isMirrored(m_resultingSurfaceDep))
    return {};
  profile->getDependencies(true, false, inputs);
  const VxDbObjectId* const input = std::find_if(inputs.begin(), inputs.end(), isMirrored);
  if (input == inputs.end())
    return {};
  // Read before the loop, because the loop also changes the dependency from which the matrix
  // comes.
  const VxGeMatrix3d mirror = impOf(*input)->moves();
  for (const VxDbObjectId& id : inputs)
    if (isMirrored(id))
      impOf(id)->noteTransform(mirror.inverse());   // the mirroring is handled here
  // The names on the surface contain the step ids of the actions that built it, so these steps are
  // mirrored along with the geometry.
  VxArray<UInt32> steps;
  VxDbAssocPersSubentManager::collectPersStepIdsFromObjectAndItsActions(resultingSurface(), steps);
  if (const OpenNamingManager names(database()); names)
    names->mirrorStepIds(steps, false);
  VxDbAssocDependency::getDependenciesOnObject(VxDbObjectPointer<VxDbObject>(resultingSurface()).object(), true, false,
                                               readers);
  // A reader that is already marked as mirrored is passed over; noting the matrix again would add
  // a second mirroring.
  for (const VxDbObjectId& id : readers)
    if (!isMirrored(id))
      impOf(id)->noteTransform(mirror);
  return mirror;
}

// --- what went wrong

void VxDbImpAssocSurfaceActionBody::tellCallback(ErrorStatus status)
{
  // Only tells the callback. It neither consults nor sets `lastReported`, so the direct calls from
  // the check of conditions are not held back as repetitions.
  const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction());
  if (VxDbAssocEvaluationCallback* const callback = publicSelf()->currentEvaluationCallback())
    callback->reportActionError(action.object(), status, VxDbObjectId(), nullptr, nullptr);
}

void VxDbImpAssocSurfaceActionBody::setPreviousEvaluationStatus(ErrorStatus status)
{
  // `lastReported` is shared by the actions, while `m_lastError` belongs to this one and is
  // written only when it differs.
  lastReported = status;
  if (m_lastError == status)
    return;
  assertWriteEnabled();
  m_lastError = status;
}

// Returns true if the evaluation must stop, which is the case for every status except Ok. The
// error is told, turned into an action status and remembered, in this order, and then `handling`
// is applied.
bool VxDbImpAssocSurfaceActionBody::reportEvaluationError(ErrorStatus status, bool notifyCallback,
                                                          ActionHandlingAfterError handling)
{
  if (status == Velt::Ok)
    return false;
  // Leaves before anything is told or remembered, and `handling` has no effect.
  if (status == Velt::CannotOpenForWrite)   // neither done nor failed
  {
    publicSelf()->setStatus(Status::upToDate);
    return true;
  }
  // Has to precede `setPreviousEvaluationStatus`, which makes the two equal. If one action meets
  // the same error twice in a row, the callback hears of it once.
  if (notifyCallback && status != lastReported)
    tellCallback(status);
  // Another attempt may find enough memory.
  publicSelf()->setStatus(status == Velt::OutOfMemory ? Status::changedDirectly : Status::failed);
  setPreviousEvaluationStatus(status);
  // Comes last, since toErase must replace the status that was set above.
  if (handling == kEraseAction)
    publicSelf()->setStatus(Status::toErase);
  else if (handling == kRemoveAllActions)
    VxDbAssocAction::removeActionsControllingObject(resultingSurface());
  return true;
}

// --- actions that must not run now

void VxDbImpAssocSurfaceActionBody::skipEvaluation()
{
  // The dependencies are brought up to date first; otherwise the action would count as done while
  // they still ask for an evaluation.
  publicSelf()->evaluateDependencies();
  publicSelf()->setStatus(Status::upToDate);
}

// Returns true if the caller must stop, after the status has been set accordingly. The tests go
// from broken dependencies, through a changed result, to the geometry, and the first that applies
// decides.
bool VxDbImpAssocSurfaceActionBody::checkConditionsAndRemoveAssociativityIfNeeded(VxDbAssocDraggingState state)
{
  if (VxArray<VxString> names; publicSelf()->dependentValueParamChangedDirectly(names))
    tellCallback(Velt::ValueChanged);
  if (isSample(state))
    insureInputsAreNamed();   // a substitute that grips have reshaped has no names yet
  if (publicSelf()->hasAnyErasedOrBrokenDependencies() && canRemoveAssociativity())
  {
    tellCallback(Velt::InputsBroken);
    // If this action creates the surface, the others that control it go too. If it only edits the
    // surface, it alone is erased.
    if (hasWriteOnlyDependency())
      VxDbAssocAction::removeActionsControllingObject(resultingSurface());
    publicSelf()->setStatus(Status::toErase);
    return true;
  }
  if (isChangingAgainstAssociativity())
  {
    if (!isSemiAssociative())
      tellCallback(Velt::ResultChanged);
    // Outside of a drag the action goes on to the geometry check. In a sample it is skipped,
    // unless it is semi-associative and its associativity must stay.
    if (isSample(state) && (!isSemiAssociative() || canRemoveAssociativity()))
    {
      skipEvaluation();
      return true;
    }
  }
  // The geometry check can remove semi-associativity, so it stands last and runs only if removal
  // is allowed and the sample has not changed as a whole.
  if (!canRemoveAssociativity() || (isSample(state) && areInputAndResultingSurfaceAllChanged()) ||
      !checkGeometriesAndRemoveSemiAssociativity())
    return false;
  skipEvaluation();
  return true;
}

bool VxDbImpAssocSurfaceActionBody::shouldEvaluateThisActionDuringDragging(bool markEvaluatedWhenNot)
{
  if (!isSample(draggingState(*publicSelf())))
    return true;
  const auto isCalledFor = [this] {
    // Any answer but Needed is final: All runs the action unless it is dragged together with its
    // inputs, and the rest refuse it. Only Needed leads to the tests below.
    if (const DragFollowers followers = dragFollowers(); followers != DragFollowers::Needed)
      return followers == DragFollowers::All && !isDraggedWithItsInputs();
    if (VxDbAssocDeferUpdateDragData::directlyModifiedDuringDragging(publicSelf()->parentAction()))
      return true;
    if (!hasWriteOnlyDependency())
      return false;
    if (isGripEditingResultingSurface() && !isGripEditingHandledBySurfaceItself())
      return true;
    VxArray<VxDbObjectId> readers;
    // If the inputs are dragged along, the list stays empty and the loop finds no reason to run.
    if (!isDraggedWithItsInputs())
      publicSelf()->getDependencies(true, false, readers);
    for (const VxDbObjectId& id : readers)
      if (const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
          dependency && dependency->status() == Status::changedDirectly)
        return true;
    // The surface must also be made anew if an action that edits it is going to run, as that edit
    // starts from the unedited surface.
    return shouldAnyModificationActionEvaluateDuringDragging(resultingSurface());
  };
  if (isCalledFor())
    return true;
  // Callers that merely ask pass false, so that the question leaves the status of the action
  // alone.
  if (markEvaluatedWhenNot)
    skipEvaluation();
  return false;
}

bool VxDbImpAssocSurfaceActionBody::shouldAnyModificationActionEvaluateDuringDragging(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbEntity> entity(id);
  VxArray<VxDbObjectId> edits;
  if (entity)
    VxDbAssocActionBodyUtils::getModificationActionBodiesOnObject(entity.object(), edits);
  // Asks with false, because these bodies decide for themselves later. One without a write-only
  // dependency answers before it would ask further, which ends the recursion.
  for (const VxDbObjectId& edit : edits)
    if (const VxDbObjectPointer<VxDbAssocSurfaceActionBody> body(edit);
        body && body->imp()->shouldEvaluateThisActionDuringDragging(false))
      return true;
  return false;
}

bool VxDbImpAssocSurfaceActionBody::isGripEditingHandledBySurfaceItself() const
{
  // The classes are compared exactly, so derived ones do not count. `kind` is tested first, since
  // a null class would otherwise equal a lookup that finds nothing.
  const VxRxClass* const kind = resultingSurface().objectClass();
  return isGripEditingResultingSurface() && kind &&
         (kind == vxrxFindVxRxClass(L"VxDbExtrudedSurface") || kind == vxrxFindVxRxClass(L"VxDbRevolvedSurface"));
}
