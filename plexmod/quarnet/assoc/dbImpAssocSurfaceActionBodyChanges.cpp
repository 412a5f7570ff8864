// Finds out what has changed since the action ran, from the status of its dependencies.

#include "actionParamNames.h"
#include "actions/dbAssocRestoreEntityStateActionBody.h"
#include "assocDrag.h"
#include "assocEvaluationObjectPointer.h"
#include "assocParams.h"
#include "dbEntity.h"
#include "dbImpAssocSurfaceActionBody.h"
#include "hostHelpers.h"
#include "kelSolid.h"
#include "kernel/kernelRuntime.h"
#include "surfaces/dbImpSurface.h"

#include <algorithm>
#include <cmath>
#include <vector>

using Velt::ErrorStatus;
using Status = VxDbAssocStatus;

namespace {

// Opens the dependencies, and skips those that cannot be opened.
std::vector<VxDbObjectPointer<VxDbAssocDependency>> openDependencies(const VxDbAssocActionBody& body, bool readers,
                                                                     bool writers)
{
  VxArray<VxDbObjectId> ids;
  body.getDependencies(readers, writers, ids);
  std::vector<VxDbObjectPointer<VxDbAssocDependency>> open;
  for (const VxDbObjectId& id : ids)
    if (VxDbObjectPointer<VxDbAssocDependency> dependency(id); dependency)
      open.push_back(std::move(dependency));
  return open;
}

template<class List, class Test>
bool anyOf(const List& list, const Test& test)
{
  return std::any_of(list.begin(), list.end(), [&](const auto& one) { return test(*one.object()); });
}

// True if the present drag moves the entity by `moves`, as far as its extents show. False for a curve that the drag
// stretches, even if it moves the surface.
bool isDraggedBy(const VxGeMatrix3d& moves, const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbEntity> entity(id);
  const VxDbAssocEvaluationObjectPointer<VxDbEntity> image(id);
  const std::unique_ptr<VxDbEntity> moved(entity && image ? VxDbEntity::cast(entity->clone()) : nullptr);
  VxDbExtents expected, found;
  const VxGeTol rounding(1e-6, 1e-6);
  return moved && !moved->transformBy(moves) && !moved->getGeomExtents(expected) && !image->getGeomExtents(found) &&
         expected.minPoint().isEqualTo(found.minPoint(), rounding) &&
         expected.maxPoint().isEqualTo(found.maxPoint(), rounding);
}

}   // namespace

bool VxDbImpAssocSurfaceActionBody::hasWriteOnlyDependency() const
{
  return anyOf(openDependencies(*publicSelf(), false, true), [](const VxDbAssocDependency& dependency) {
    return !vxdbAssocIsInactive(dependency.status()) && !dependency.isReadDependency();
  });
}

bool VxDbImpAssocSurfaceActionBody::isInputSurfaceChanged()
{
  for (const VxDbObjectId& id : publicSelf()->ownedParams())
  {
    VxArray<VxDbObjectId> dependencies;
    if (isObjectOfClass(id, L"VxDbAssocKelBodyActionParam"))
      VxDbObjectPointer<VxDbAssocActionParam>(id)->getDependencies(true, true, dependencies);
    const VxDbObjectPointer<VxDbAssocDependency> first(dependencies.isEmpty() ? VxDbObjectId() : dependencies[0]);
    if (first && vxdbAssocNeedsEvaluation(first->status()))
      return true;
  }
  return false;
}

// A surface that was moved together with all its inputs does not count as changed.
bool VxDbImpAssocSurfaceActionBody::isResultingSurfaceDirectlyChanged()
{
  const VxDbObjectPointer<VxDbAssocDependency> result(resultingSurfaceDep(false, false));
  return !result || (result->status() == Status::changedDirectly &&
                     !(isResultingSurfaceTransformed() && areInputEntitiesTransformed(true)));
}

bool VxDbImpAssocSurfaceActionBody::isResultingSurfaceTransformed() const
{
  const VxDbObjectPointer<VxDbAssocDependency> result(m_resultingSurfaceDep);
  return result && result->transformMark() != 0;
}

bool VxDbImpAssocSurfaceActionBody::isResultingSurfaceMovedAlone() const
{
  return isResultingSurfaceTransformed() && !areInputEntitiesTransformed(false);
}

VxGeMatrix3d VxDbImpAssocSurfaceActionBody::movesOf(const VxDbObjectId& dependency)
{
  const VxDbObjectPointer<VxDbAssocDependency> open(dependency);
  return open ? static_cast<VxDbImpAssocDependency*>(open->imp())->moves() : VxGeMatrix3d();
}

bool VxDbImpAssocSurfaceActionBody::areInputEntitiesTransformed(bool allOfThem) const
{
  int inputs = 0, transformed = 0;
  for (const auto& dependency : openDependencies(*publicSelf(), true, false))
    if (!dependency->isWriteDependency())
    {
      ++inputs;
      transformed += dependency->transformMark() != 0;
    }
  return allOfThem ? transformed == inputs : transformed > 0 || inputs == 0;
}

bool VxDbImpAssocSurfaceActionBody::areInputAndResultingSurfaceAllChanged()
{
  return !anyOf(openDependencies(*publicSelf(), true, true),
                [](const VxDbAssocDependency& dependency) { return !vxdbAssocNeedsEvaluation(dependency.status()); });
}

bool VxDbImpAssocSurfaceActionBody::isChangingAgainstAssociativity()
{
  VxArray<VxDbAssocEvaluationCallback*> callbacks;
  VxDbAssocManager::getGlobalEvaluationCallbacks(callbacks);
  const bool isDragging = std::any_of(callbacks.begin(), callbacks.end(), [](const VxDbAssocEvaluationCallback* one) {
    const auto* const drag = dynamic_cast<const VxDbAssocDeferEraseDuringDraggingEvaluationCallback*>(one);
    return drag && drag->defersErase();
  });
  if (!isDragging || isGripEditingResultingSurface() || !isResultingSurfaceDirectlyChanged())
    return false;
  return anyOf(openDependencies(*publicSelf(), true, false), [](const VxDbAssocDependency& dependency) {
    const VxRxClass* const kind = dependency.dependentOnObject().objectClass();
    return kind && kind->isDerivedFrom(VxDbEntity::desc()) && dependency.status() != Status::changedDirectly;
  });
}

// A surface that is dragged together with its inputs needs no rebuild. A rebuild would remove the result of edits that
// do not run in this drag, and would leave constant inputs behind.
bool VxDbImpAssocSurfaceActionBody::isDraggedWithItsInputs() const
{
  const VxDbObjectPointer<VxDbAssocDependency> result(m_resultingSurfaceDep);
  if (!result || result->isReadDependency() || result->status() != Status::changedDirectly ||
      isGripEditingResultingSurface() ||
      VxDbAssocDeferUpdateDragData::directlyModifiedDuringDragging(publicSelf()->parentAction()))
    return false;
  const VxDbAssocEvaluationObjectPointer<VxDbSurface> image(resultingSurface());
  const VxGeMatrix3d moves = image ? image->imp()->transformSinceCopy() : VxGeMatrix3d();
  const bool isMoved = !moves.isEqualTo(VxGeMatrix3d::kIdentity);   // otherwise it was reshaped in place
  return !anyOf(openDependencies(*publicSelf(), true, false), [&](const VxDbAssocDependency& dependency) {
    const VxDbObjectId input = dependency.dependentOnObject();
    return isObjectOfClass(input, L"VxDbEntity") && !(isMoved && isDraggedBy(moves, input));
  });
}

bool VxDbImpAssocSurfaceActionBody::isLastActionOnSurface() const
{
  const VxDbObjectPointer<VxDbEntity> surface(resultingSurface());
  VxArray<VxDbObjectId> actions;
  if (surface)
    VxDbAssocAction::getActionsDependentOnObject(surface.object(), false, true, actions);
  return !actions.isEmpty() && actions.last() == publicSelf()->parentAction();
}

// An object that loses its actions keeps its final shape. An action that used an earlier state of it has never worked
// with that shape.
bool VxDbImpAssocSurfaceActionBody::hasInputWithoutItsActions() const
{
  return anyOf(openDependencies(*publicSelf(), true, false), [](const VxDbAssocDependency& dependency) {
    const VxDbObjectPointer<VxDbEntity> input(dependency.dependentOnObject());
    VxArray<VxDbObjectId> actions;
    return dependency.status() == Status::changedThroughAction && input &&
           !VxDbAssocAction::getActionsDependentOnObject(input.object(), false, true, actions) && actions.isEmpty();
  });
}

// If other actions have edited the object since, their backup has the state in which this action left it.
VxDbObjectId VxDbImpAssocSurfaceActionBody::stateAfterThisAction(const VxDbObjectId& object) const
{
  using Restore = VxDbAssocRestoreEntityStateActionBody;
  const VxDbObjectPointer<Restore> next(VxDbAssocAction::actionBody(
    Restore::getPrecedingOrFollowingTheGivenAction(object, publicSelf()->parentAction(), true)));
  return next ? next->backupEntity() : object;
}

bool VxDbImpAssocSurfaceActionBody::removeActionsIfSurfaceDiffers(const BODY* made)
{
  const VxDbObjectId result = resultingSurface();
  if (const VxDbAssocEvaluationObjectPointer<VxDbSurface> left(stateAfterThisAction(result)); left)
  {
    const VxDbKelBodyLockGuard lock(*left->imp());
    // A backup from before later edits does not move with the surface, so a surface that was moved alone is detected
    // first.
    m_isSatisfied = !(isSemiAssociative() && isResultingSurfaceMovedAlone()) &&
                    VxModeler::VxApp::areIdenticalBodies(made, lock.body());
    if (m_isSatisfied)
      return false;
  }
  if (hasInputWithoutItsActions())
    return !VxDbAssocAction::removeActionsControllingObject(result);
  bool removed = false;
  removeUnsatisfiedSemiAssociativityFromObject(result, removed);
  return removed;
}

// True if the surface follows curves or other surfaces, which may not have been scaled with it.
static bool isHeldByInputs(const VxDbObjectId& surface)
{
  const VxDbObjectPointer<VxDbAssocSurfaceActionBody> maker(
    VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(surface));
  VxArray<VxDbObjectId> inputs;
  if (maker && !maker->isSemiAssociative())
    maker->getDependencies(true, false, inputs);
  return !inputs.isEmpty();
}

// Constants and sizes of the action are transformed together with the surface. Otherwise the next rebuild would undo
// the move.
ErrorStatus VxDbImpAssocSurfaceActionBody::notificationOverride(VxDbAssocNotificationData* notification)
{
  const auto* const move = dynamic_cast<VxDbAssocTransformByNotificationData*>(notification);
  if (!move || !move->object() || move->object()->objectId() != resultingSurface() || !move->isForObjectItself() ||
      !kernelReady())   // without a kernel, the surface does not move
    return Velt::Ok;
  const VxDbObjectPointer<VxDbObject> writing(objectId(), VxDb::kForWrite);
  if (!writing)
    return writing.status();
  publicSelf()->transformAllConstantGeometryParams(move->matrix());
  const double scale = move->matrix().isUniScaledOrtho() ? move->matrix().scale() : 1;
  if (std::abs(scale - 1) <= VxGeContext::gTol.equalVector())
    return Velt::Ok;
  if (!isHeldByInputs(resultingSurface()))
    for (const wchar_t* const size : {ActionParam::kFilletRadius, ActionParam::kChamferDistance})
      // Drawings do not store that these values are distances.
      publicSelf()->setValueParamUnitType(size, VxDbAssocActionBody::kDistance);
  return publicSelf()->scaleAllDistanceValueParams(scale);
}
