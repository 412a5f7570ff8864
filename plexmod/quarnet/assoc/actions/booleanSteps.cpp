/*
 * Turns a boolean operation on two sets into single steps, checks whether a step is possible, and
 * runs it. Two solids or two regions are combined directly through their bodies, other pairs by
 * the protocol extension of the target. The steps must run in the order of the list, because later
 * ones use targets that earlier ones have changed.
 */
#include "booleanSteps.h"

#include "assocObjectInUse.h"
#include "body/booleanExtensions.h"
#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "dbOpen.h"
#include "kelSolid.h"

using Velt::ErrorStatus;

std::vector<BooleanStep> booleanStepsOf(int operation, const VxArray<VxDbObjectId>* sets)
{
  const bool subtracts = operation == VxDb::kBoolSubtract;
  std::vector<BooleanStep> steps;
  // A union of {A, B} with {C, D, E} gives the steps A+B, C+D and C+E. A subtraction of the same
  // sets gives A+B, then A-C, A-D and A-E.
  for (int i = 1; i < sets[0].length(); ++i)
    steps.push_back({subtracts ? int(VxDb::kBoolUnite) : operation, sets[0][0], sets[0][i]});
  const VxArray<VxDbObjectId>& targets = sets[subtracts ? 0 : 1];
  // A subtraction starts at 0, because even the first entity of the second set is a tool. Without
  // a target there are no steps.
  for (int i = subtracts ? 0 : 1; i < sets[1].length() && !targets.isEmpty(); ++i)
    steps.push_back({operation, targets[0], sets[1][i]});
  return steps;
}

namespace {

template<class Extension>
Extension* extensionOf(const VxDbEntity& entity)
{
  return vxrxCast<Extension>(entity.queryX(Extension::desc()));
}

// True for two solids or two regions, which are combined without a protocol extension.
bool haveLikeBodies(const VxDbEntity& target, const VxDbEntity& tool)
{
  const BodyKind kind = bodyKindOf(&target);
  return (kind == BodyKind::Solid || kind == BodyKind::Region) && bodyKindOf(&tool) == kind;
}

// Changes only the body of the target. The history of a solid remains, and builds the solid again before the next
// evaluation.
ErrorStatus combineBodies(int operation, VxDbEntity& target, VxDbEntity& tool)
{
  // The operation works on a copy, so that the tool keeps its own body for later evaluations.
  KelOwner<BODY> used = VxDbImpModelerGeometry::getImpModelerGeometry(&tool)->copyBody();
  return VxDbImpModelerGeometry::getImpModelerGeometry(&target)->changeBody([&](BODY*& body) {
    if (!body || !used)
      return ErrorStatus(Velt::NullBody);
    // The two functions take target and tool in opposite order.
    return bodyKindOf(&target) == BodyKind::Region ? VxModeler::VxApp::booleanRegions(operation, body, inOut(used))
                                                   : VxModeler::VxApp::booleanBodies(operation, inOut(used), body);
  });
}

// Copies the shape of `made` into the target. Surfaces that store how they were made need this: their protocol
// extension does not change them, but returns a new surface.
ErrorStatus takeShapeOf(VxDbEntity* made, VxDbEntity& target)
{
  // Takes ownership, so that the new entity is deleted on every return.
  const std::unique_ptr<VxDbEntity> owned(made);
  VxDbImpModelerGeometry* const from = VxDbImpModelerGeometry::getImpModelerGeometry(made);
  VxDbImpModelerGeometry* const to = VxDbImpModelerGeometry::getImpModelerGeometry(&target);
  // Having no new entity is no error, since an extension may have changed the target itself.
  if (!from || !to)
    return made ? Velt::InvalidInput : Velt::Ok;
  KelOwner<BODY> body = from->copyBody();
  if (!body)
    return Velt::KernelFailure;
  to->setBody(std::move(body));
  return Velt::Ok;
}

ErrorStatus combineByExtension(int operation, VxDbEntity& target, VxDbEntity& tool)
{
  VxDbEntity* made = nullptr;
  // This status remains if the target has no extension for the operation.
  ErrorStatus status = Velt::InvalidInput;
  if (operation == VxDb::kBoolIntersect)
  {
    VxArray<VxDbEntity*> results;
    if (auto* const extension = extensionOf<VxDbIntersectPE>(target))
      status = extension->intersect(&target, &tool, results);
    // An intersection may return several entities. Only the first is used, and takeShapeOf deletes
    // that one.
    for (int i = 1; i < results.length(); ++i)
      delete results[i];
    made = results.isEmpty() ? nullptr : results[0];
  }
  else if (operation == VxDb::kBoolSubtract)
  {
    if (auto* const extension = extensionOf<VxDbSubtractPE>(target))
      status = extension->subtract(&target, &tool, made);
  }
  else if (auto* const extension = extensionOf<VxDbUnionPE>(target))
    status = extension->unite(&target, &tool, made);
  // Called even after a failure, so that an entity returned nevertheless is deleted. The status of
  // the extension takes precedence.
  const ErrorStatus taken = takeShapeOf(made, target);
  return status ? status : taken;
}

}   // namespace

ErrorStatus checkBooleanStep(const BooleanStep& step)
{
  const VxDbObjectPointer<VxDbEntity> target(step.target), tool(step.tool);
  if (!target || !tool)
    return target ? tool.status() : target.status();
  if (step.target == step.tool || step.target.database() != step.tool.database())
    return Velt::InvalidInput;   // the tool would be hidden without any effect
  const VxRxClass* const extension = step.operation == VxDb::kBoolIntersect  ? VxDbIntersectPE::desc()
                                     : step.operation == VxDb::kBoolSubtract ? VxDbSubtractPE::desc()
                                                                             : VxDbUnionPE::desc();
  // One of the two ways in runBooleanStep is enough. The shapes are not examined, so a step that
  // passes can still fail when it is run.
  return target->queryX(extension) || haveLikeBodies(*target.object(), *tool.object()) ? Velt::Ok : Velt::InvalidInput;
}

ErrorStatus runBooleanStep(const BooleanStep& step)
{
  // The tool may be on a locked layer.
  const VxDbAssocObjectInUse target(step.target, VxDb::kForWrite), tool(step.tool);
  if (target.status() || tool.status())
    return target.status() ? target.status() : tool.status();
  VxDbEntity *const first = target.as<VxDbEntity>(), *const second = tool.as<VxDbEntity>();
  if (!first || !second)
    return Velt::WrongClass;
  // Like bodies are tried first, so an extension is used for two solids or two regions in no case.
  return haveLikeBodies(*first, *second) ? combineBodies(step.operation, *first, *second)
                                         : combineByExtension(step.operation, *first, *second);
}
