// Finds the actions behind an entity and its parts, and the surfaces that depend on an object.

#include "body/dbImpModelerGeometry.h"
#include "dbEntity.h"
#include "dbImpAssocSurfaceActionBody.h"
#include "hostHelpers.h"
#include "naming/dbAssocPersSubentManager.h"

#include <set>

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;
using SurfaceBody = VxDbObjectPointer<VxDbAssocSurfaceActionBody>;

// Looks through the action that created the object and then those that edited it, and returns the
// first whose step id matches. The result is null if the step is 0, which stands for no step, if
// the bodies cannot be listed, or if none matches.
VxDbObjectId VxDbImpAssocSurfaceActionBody::findActionOnObjectByStepId(const VxDbObject* object, UInt32 step)
{
  VxDbObjectId creation;
  VxArray<VxDbObjectId> bodies;
  if (!step || VxDbAssocActionBody::getActionBodiesOnObject(object, true, false, &creation, &bodies))
    return VxDbObjectId();
  // The creation body may be null. It then fails to open in the loop and is passed over.
  bodies.insertAt(0, creation);
  for (const VxDbObjectId& id : bodies)
    if (const SurfaceBody body(id); body && body->imp()->getActionStepId(false) == step)
      return body->parentAction();
  return VxDbObjectId();
}

ErrorStatus VxDbAssocSurfaceActionBody::findActionsThatAffectedTopologicalSubentity(const VxDbEntity* entity,
                                                                                    const VxDbSubentId& subent,
                                                                                    VxArray<VxDbObjectId>& actions)
{
  // Cleared before the checks, so a caller that ignores the status finds an empty list and not the
  // result of an earlier call.
  actions.removeAll();
  if (!entity || !entity->database() || subent.isNull())
    return Velt::InvalidInput;
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!holder)
    return Velt::WrongClass;
  // The lock must last until the step ids are read, because part points into the locked body.
  const VxDbKelBodyLockGuard lock(*holder);
  const ENTITY* const part = holder->kelSubentPtr(subent);
  if (!part)
    return Velt::InvalidInput;
  VxArray<UInt32> steps;
  Manager::getStepIdsFromEntity(part, true, steps);
  // A step for which no action is found on the entity any longer is left out, so there can be
  // fewer actions than steps.
  for (const UInt32 step : steps)
    if (const VxDbObjectId action = VxDbImpAssocSurfaceActionBody::findActionOnObjectByStepId(entity, step);
        !action.isNull())
      actions.append(action);
  return Velt::Ok;
}

namespace {

// Returns the step of the names that the action has given to parts of the entity, 0 if it gives none.
UInt32 stepOfAction(const VxDbObjectId& action, const VxDbEntity* entity)
{
  const VxDbObjectId id = VxDbAssocAction::actionBody(action);
  if (const SurfaceBody body(id); body)
    return body->imp()->getActionStepId(false);
  // An implied body is not a surface action body, so the open above fails for it. Its step is
  // taken from the entity instead, and only for a surface.
  return isObjectOfClass(id, L"VxDbAssocImpliedSurfaceOrSolidActionBody") &&
             isObjectOfClass(entity->objectId(), L"VxDbSurface")
           ? Manager::getStepIdForObject(const_cast<VxDbEntity*>(entity), false, true)
           : 0;
}

}   // namespace

// The two results run in parallel: subents[i] holds the parts named by actions[i]. An entity
// without a kernel body gives Ok and two empty lists.
ErrorStatus VxDbAssocSurfaceActionBody::getTopologicalSubentitiesForActionsOnEntity(
  const VxDbEntity* entity, bool around, VxArray<VxDbObjectId>& actions, VxArray<VxArray<VxDbSubentId>>& subents)
{
  actions.removeAll();
  subents.removeAll();
  if (!entity)
    return Velt::NullBody;
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!holder)
    return Velt::Ok;
  const VxDbKelBodyLockGuard lock(*holder);
  if (!lock.body())
    return Velt::Ok;
  if (const ErrorStatus status = VxDbAssocAction::getActionsDependentOnObject(entity, false, true, actions))
    return status;
  std::vector<UInt32> steps;
  // An action without a step still gets an empty list, which keeps the indices of actions, steps
  // and subents equal.
  for (const VxDbObjectId& action : actions)
  {
    steps.push_back(stepOfAction(action, entity));
    subents.append(VxArray<VxDbSubentId>());
  }
  VxArray<KelEntityStepIds> faces, edges, vertices;
  Manager::getStepIdsFromEntities(lock.body(), around, &faces, &edges, &vertices);
  for (const auto* parts : {&faces, &edges, &vertices})
    for (const KelEntityStepIds& part : *parts)
    {
      const VxDbSubentId id = holder->kelSubentId(part.entity);
      // A part goes to each action whose step is among its names. With steps 7, 0 and 9, a face
      // that carries 7 and 9 is added to the first and third lists; the 0 is skipped, as it stands
      // for no step.
      for (int i = 0; i < actions.length(); ++i)
        if (steps[size_t(i)] && part.stepIds.contains(steps[size_t(i)]) && !subents[i].contains(id))
          subents[i].append(id);
    }
  return Velt::Ok;
}

ErrorStatus VxDbAssocSurfaceActionBody::getSurfacesDirectlyDependentOnObject(const VxDbObject* object,
                                                                             VxArray<VxDbObjectId>& surfaces)
{
  surfaces.removeAll();
  VxArray<VxDbObjectId> edits, bodies;
  if (const ErrorStatus status = getActionBodiesOnObject(object, true, true, nullptr, &edits, &bodies))
    return status;
  // Bodies that only read the object come first and those that edit it after them, which sets the
  // order of the surfaces.
  for (const VxDbObjectId& edit : edits)
    bodies.append(edit);
  // Several bodies can name the same surface, which is listed once. Bodies of other kinds and
  // erased surfaces are passed over.
  for (const VxDbObjectId& id : bodies)
    if (const SurfaceBody body(id); body)
      if (const VxDbObjectId surface = body->resultingSurface();
          !surface.isNull() && !surface.isErased() && !surfaces.contains(surface))
        surfaces.append(surface);
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocSurfaceActionBody::removeUnsatisfiedSemiAssociativityFromObject(const VxDbObjectId& object,
                                                                                        bool& removed)
{
  removed = false;
  const VxDbObjectPointer<VxDbObject> open(object);
  if (!open)
    return open.status();
  const SurfaceBody body(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(open.object()));
  // An object that no surface action created, or whose semi-associativity is absent or still
  // satisfied, is left alone: the result is Ok and removed stays false.
  if (!body || !body->isSemiAssociative() || body->isSemiAssociativitySatisfiedOverride())
    return Velt::Ok;
  const ErrorStatus status = VxDbAssocAction::removeActionsControllingObject(object);
  if (const SurfaceBody writing(body->objectId(), VxDb::kForWrite); writing)
    writing->imp()->setIsSemiAssociative(false);
  removed = true;
  return status;
}

// Searches backwards, level by level, from an action to those that wrote its inputs, and stops at
// the first that failed. The status of the first action itself is not tested. If C reads what B
// wrote, and B reads what a failed A wrote, the answer for C is true only with transitively.
bool VxDbImpAssocSurfaceActionBody::dependsOnActionThatFailedToEvaluate(const VxDbObjectId& first, bool transitively)
{
  std::vector<VxDbObjectId> waiting{first};
  // Actions already met are not queued again, which ends the search even if actions depend on each
  // other in a circle. The first action is entered too, so its own earlier edits of an input do
  // not count.
  std::set<VxDbObjectId> met{first};
  for (size_t i = 0; i < waiting.size() && (i == 0 || transitively); ++i)
  {
    const VxDbObjectPointer<VxDbAssocAction> action(waiting[i]);
    VxArray<VxDbObjectId> inputs;
    if (action && !vxdbAssocIsInactive(action->status()))
      action->getDependencies(true, false, inputs);
    for (const VxDbObjectId& input : inputs)
    {
      // The state that this action uses was written by the actions before it in the chain.
      VxDbObjectId earlier = VxDbObjectPointer<VxDbAssocDependency>(input)->prevDependencyOnObject();
      while (!earlier.isNull())
      {
        const VxDbObjectPointer<VxDbAssocDependency> dependency(earlier);
        // The step back comes before the tests, since a continue would otherwise leave earlier
        // unchanged and the loop would not end.
        earlier = dependency->prevDependencyOnObject();
        if (!dependency->isWriteDependency() || vxdbAssocIsInactive(dependency->status()) ||
            !met.insert(dependency->owningAction()).second)
          continue;
        const VxDbObjectPointer<VxDbAssocAction> writer(dependency->owningAction());
        if (writer && writer->status() == VxDbAssocStatus::failed)
          return true;
        waiting.push_back(dependency->owningAction());
      }
    }
  }
  return false;
}

ErrorStatus VxDbAssocSurfaceActionBodyUtils::setAllowGripEditingResultingEntity(const VxDbEntity* entity)
{
  const SurfaceBody body(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(entity));
  if (body)
    body->imp()->setGripEditingResultingSurface();
  // If there is no creation body of the surface kind, the caller gets the status of the failed
  // open.
  return body.status();
}
