/*
 * Combines entities by a boolean operation and repeats this whenever they change. setup checks the
 * operands, hides the tools, has the target's shape kept as a backup and adds one dependency for
 * each operand. An evaluation reads the operands back from the dependencies, turns them into steps
 * and runs these on the entities. The position of a dependency and the counts are all that tell a
 * target from a tool, so the order must be kept everywhere. When the action is erased or set up
 * again, its tools are shown.
 */
#include "dbAssocBoolOperActionBody.h"

#include "assoc/actionMaking.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/copiedTogether.h"
#include "assoc/runningEvaluation.h"
#include "assocManager.h"
#include "booleanSteps.h"
#include "dbAssocRestoreEntityStateActionBody.h"
#include "dbDatabase.h"
#include "naming/dbAssocPersSubentManager.h"
#include "openedOnAnyLayer.h"

#include <algorithm>

using Velt::ErrorStatus;
using Body = VxDbAssocBoolOperActionBody;
using Imp = VxDbImpAssocBoolOperActionBody;
using Ids = VxArray<VxDbObjectId>;
using Status = VxDbAssocStatus;

// The operands are the dependencies of the action, in the order in which they were added: the first set, then the second.
class VxDbImpAssocBoolOperActionBody : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

  // Here and below, operands and sets point to two arrays, the first set and the second.
  ErrorStatus setup(VxDb::BoolOperType operation, const Ids* operands);
  ErrorStatus getDependencySets(Ids* sets) const;
  ErrorStatus getEntitySets(Ids* sets) const;
  VxDb::BoolOperType boolOperType() const { return VxDb::BoolOperType(m_operation); }
  // True if the entity no longer has its own shape because a step of this action has it as target.
  bool hasChanged(const VxDbObjectId& entity) const;

  void evaluateOverride() override;
  ErrorStatus addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, Ids& ids) override;
  ErrorStatus subErase(bool erasing) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  ErrorStatus addOperand(const VxDbObjectId& entity);
  Ids tools() const;
  void showTools() const;
  void releaseOperands() const;

  Int32 m_operation = VxDb::kBoolUnite;
  // Number of operands in each set. With counts of 2 and 3, dependencies 0 and 1 form the first
  // set, and 2 to 4 the second.
  Int32 m_counts[2] = {0, 0};
  bool m_wasNeverEvaluated = false;   // while true, the target has its original shape
};

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocBoolOperActionBody, VxDbImpAssocBoolOperActionBody)

QUARNET_FORWARD(ErrorStatus Body::setup(VxDb::BoolOperType operation, const Ids* operands), setup(operation, operands))
QUARNET_FORWARD(ErrorStatus Body::getDependencySets(Ids* sets) const, getDependencySets(sets))
QUARNET_FORWARD(ErrorStatus Body::getEntitySets(Ids* sets) const, getEntitySets(sets))
QUARNET_FORWARD(VxDb::BoolOperType Body::boolOperType() const, boolOperType())
QUARNET_FORWARD(bool Body::hasChanged(const VxDbObjectId& entity) const, hasChanged(entity))

// --- operands

ErrorStatus Imp::addOperand(const VxDbObjectId& entity)
{
  VxDbObjectId id;
  // Target and tools get the same kind of dependency, so nothing in the dependency itself tells
  // them apart.
  if (const ErrorStatus status = publicSelf()->addDependency(nullptr, nullptr, true, true, 0, id))
    return status;
  const VxDbObjectPointer<VxDbAssocDependency> dependency(id, VxDb::kForWrite);
  return dependency ? dependency->attachToObject(VxDbCompoundObjectId(entity)) : dependency.status();
}

ErrorStatus Imp::setup(VxDb::BoolOperType operation, const Ids* operands)
{
  // All steps are checked before anything is changed, so unsuitable operands leave the action as
  // it was.
  for (const BooleanStep& step : booleanStepsOf(operation, operands))
  {
    if (const ErrorStatus status = checkBooleanStep(step))
      return status;
    // Tools must be hidden, which needs write access.
    if (const VxDbObjectPointer<VxDbEntity> tool(step.tool, VxDb::kForWrite); !tool)
      return tool.status();
  }
  assertWriteEnabled();
  // This must come before the dependencies are removed and the counts reset, because the former
  // tools are found from both.
  releaseOperands();
  publicSelf()->removeAllDependencies(true);
  // The count still belongs to the former operands here. It is 0 only at the first setup.
  m_wasNeverEvaluated = m_counts[0] == 0;   // otherwise it was evaluated with its former operands
  m_operation = operation;
  m_counts[0] = m_counts[1] = 0;
  for (int set = 0; set < 2; ++set)
  {
    m_counts[set] = operands[set].length();
    for (int i = 0; i < operands[set].length(); ++i)
    {
      const VxDbObjectId& id = operands[set][i];
      if (const bool isTarget = set == 0 && i == 0; isTarget)
      {
        // Every evaluation starts from the target's own shape, so this is kept as a backup.
        VxDbObjectId backup;
        // Steps change the target in place. Without the backup, a hole cut by a tool would remain
        // after the tool has moved, and the next evaluation would add another one.
        if (const ErrorStatus status = VxDbAssocRestoreEntityStateActionBody::addToEntityIfNeeded(
              id, true, publicSelf()->parentAction(), backup))
          return status;
      }
      else
      {
        // The block closes the entity again before addOperand attaches a dependency to it.
        const VxDbObjectPointer<VxDbEntity> entity(id, VxDb::kForWrite);
        if (!entity)
          return entity.status();
        entity->setVisibility(VxDb::kInvisible, true);
      }
      if (const ErrorStatus status = addOperand(id))
        return status;
    }
  }
  // No step is run here. The status requests an evaluation, which does that.
  publicSelf()->setStatus(Status::changedDirectly);
  return Velt::Ok;
}

ErrorStatus Imp::getDependencySets(Ids* sets) const
{
  Ids all;
  sets[0].removeAll();
  sets[1].removeAll();
  const ErrorStatus status = publicSelf()->getDependencies(true, true, all);
  // Whatever could be read is sorted into the sets even if the status is an error.
  for (int i = 0; i < all.length(); ++i)
    sets[i < m_counts[0] ? 0 : 1].append(all[i]);
  return status;
}

ErrorStatus Imp::getEntitySets(Ids* sets) const
{
  const ErrorStatus status = getDependencySets(sets);
  for (int set = 0; set < 2; ++set)
    for (VxDbObjectId& id : sets[set])
    {
      const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
      // A lost entity leaves a null id in its place. If it were removed, the next entity would
      // move up and could become the target.
      id = dependency && dependency->status() != Status::toErase ? dependency->dependentOnObject() : VxDbObjectId();
    }
  return status;
}

bool Imp::hasChanged(const VxDbObjectId& entity) const
{
  if (m_wasNeverEvaluated)
    return false;
  Ids sets[2];
  getEntitySets(sets);
  const std::vector<BooleanStep> steps = booleanStepsOf(m_operation, sets);
  // For a subtraction this holds for the first entity of the first set alone. A union of {A, B}
  // with {C, D} changes A and also C.
  return std::any_of(steps.begin(), steps.end(), [&](const BooleanStep& step) { return step.target == entity; });
}

// --- evaluation

void Imp::evaluateOverride()
{
  if (publicSelf()->hasAnyErasedOrBrokenDependencies())
  {
    // An operand is gone, so the result can no longer be built. Erasing the action then releases
    // the other operands through subErase.
    publicSelf()->setStatus(Status::toErase);
    return;
  }
  // The dependencies are brought up to date before the operands are read from them.
  publicSelf()->evaluateDependencies();
  Ids sets[2];
  const ErrorStatus status = getEntitySets(sets);
  if (isSample(draggingState(*publicSelf())))
  {
    const VxDbObjectId target = sets[0].isEmpty() ? VxDbObjectId() : sets[0][0];
    // While dragging, the operation is skipped unless all followers are shown or the target itself
    // is being reshaped. The action counts as up to date, but m_wasNeverEvaluated stays as it is,
    // because no step was run.
    if (dragFollowers() != DragFollowers::All && !isReshapedInDrag(target))
    {
      publicSelf()->setStatus(Status::upToDate);
      return;
    }
    // A target that grips have just reshaped has no names yet. It gets them before the cut, because the entities that depend on it
    // would otherwise have it built again for its names, and without the cut.
    if (const VxDbAssocEvaluationObjectPointer<VxDbEntity> image(target); image)
      VxDbAssocPersSubentManager::insureBodyHasMandatoryPersSubentNamingData(database(), image.object(), false);
  }
  if (reportEvaluationError(status))
    return;
  // Cleared before the first step, because a later step may fail when the target has already been
  // changed.
  m_wasNeverEvaluated = false;
  // The first error ends the evaluation, and the action does not become up to date. What earlier
  // steps did to their targets is not taken back here.
  for (const BooleanStep& step : booleanStepsOf(m_operation, sets))
    if (reportEvaluationError(runBooleanStep(step)))
      return;
  publicSelf()->setStatus(Status::upToDate);
}

// --- copying, erasing and filing

ErrorStatus Imp::addMoreObjectsToDeepCloneOverride(VxDbIdMapping& mapping, Ids& ids)
{
  // The action is added only if all its entities are copied too, since a copy needs operands of
  // its own.
  if (isCopiedWithAllEntities(*publicSelf(), mapping))
    ids.append(publicSelf()->parentAction());
  return Velt::Ok;
}

// All operands but the one that becomes the result.
VxArray<VxDbObjectId> Imp::tools() const
{
  Ids sets[2];
  getEntitySets(sets);
  if (!sets[0].isEmpty())
    sets[0].removeAt(0);
  sets[0].append(sets[1]);
  return sets[0];
}

// Shows the tools again, because hidden entities cannot be selected once this action is gone. Tools that another boolean action
// uses stay hidden.
void Imp::showTools() const
{
  // Showing a tool modifies it, which would otherwise notify the actions that depend on it.
  const VxDbAssocDependencyNotificationDisabler quiet(true);
  for (const VxDbObjectId& id : tools())
  {
    const OpenedOnAnyLayer<VxDbEntity> tool(id);
    // A tool that cannot be opened is skipped, so that the remaining ones are still shown.
    if (!tool)
      continue;
    Ids actions;
    VxDbAssocAction::getActionsDependentOnObject(tool.object(), false, true, actions);
    const bool isUsed = std::any_of(actions.begin(), actions.end(), [&](const VxDbObjectId& action) {
      const VxDbObjectPointer<Body> body(VxDbAssocAction::actionBody(action));
      // An action that has the entity as its target does not count, because its result must be
      // visible. If B is a tool of this action and of another one, it stays hidden until the other
      // one releases it too.
      return body && body->imp() != this && body->imp()->tools().contains(id);
    });
    if (!isUsed)
      tool->setVisibility(VxDb::kVisible, true);
  }
}

// Shows the tools again, and has the operands brought back to their state without this action.
void Imp::releaseOperands() const
{
  showTools();
  releaseObjectsOf(*publicSelf());
}

ErrorStatus Imp::subErase(bool erasing)
{
  // The tools must be found while the dependencies still exist, hence before the base class
  // erases. During undo nothing is released, because undo itself brings back the entities.
  if (erasing && !isUndoing())
    releaseOperands();
  return VxDbImpAssocActionBody::subErase(erasing);
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocActionBody::listFields(fields);
  fields.beginClass(L"VxDbAssocBoolOperActionBody");
  fields.version(90, UInt16(0));
  // m_wasNeverEvaluated is not filed, so it keeps its default of false in a body that is read from
  // a file.
  for (Int32* const number : {&m_operation, &m_counts[0], &m_counts[1]})
    fields.required(90, *number);
}

ErrorStatus Body::createAndPostToDatabase(VxDb::BoolOperType operation, const Ids* operands, VxDbObjectId& action,
                                          VxDbObjectId& body)
{
  action.setNull();
  body.setNull();
  // The first operand is the target, and also determines the network in which the action is
  // created.
  if (operands[0].isEmpty())
    return Velt::InvalidInput;
  const ErrorStatus status =
    makeAction<Body>(operands[0].first(), action, [&](Imp& made) { return made.setup(operation, operands); });
  // After a failed setup, makeAction has erased the action and set its id to null, so both ids
  // remain null.
  if (!status)
    body = VxDbAssocAction::actionBody(action);
  return status;
}
