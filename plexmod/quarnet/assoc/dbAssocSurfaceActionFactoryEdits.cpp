// The functions for actions that make surfaces from surfaces, or edit a surface in place. Before an edit the surface gets a backup,
// from which the edit starts at each evaluation.

#include "actionMaking.h"
#include "actionParamNames.h"
#include "actions/dbAssocImpliedSurfaceOrSolidActionBody.h"
#include "actions/dbAssocRestoreEntityStateActionBody.h"
#include "actions/dbImpAssocEdgeBlendActionBody.h"
#include "actions/dbImpAssocExtendSurfaceActionBody.h"
#include "actions/dbImpAssocFilletSurfaceActionBody.h"
#include "actions/dbImpAssocOffsetSurfaceActionBody.h"
#include "actions/dbImpAssocTrimSurfaceActionBody.h"
#include "assocManager.h"
#include "dbAssocSurfaceActionFactory.h"
#include "hostHelpers.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimInfo.h"

using Velt::ErrorStatus;
using Factory = VxDbAssocSurfaceActionFactory;

namespace {

// Sets a value parameter of the body and marks it as a distance. The unit type is set only after
// setBodyValueParam has returned Velt::Ok, because it applies to the parameter of that name.
void setDistance(VxDbAssocActionBody& body, const wchar_t* name, double distance)
{
  if (!Factory::setBodyValueParam(name, VxString(), distance, &body))
    body.setValueParamUnitType(name, VxDbAssocActionBody::kDistance);
}

// An id that can't be opened is skipped. withBackup relies on this, as its backup id may still be
// null when it cleans up.
void eraseAction(const VxDbObjectId& id)
{
  if (const VxDbObjectPointer<VxDbAssocAction> action(id, VxDb::kForWrite); action)
    action->erase();
}

// Makes a backup of the entity, then the action. On failure the backup is erased, because it would revert the next change by the
// user. The action that represents how the entity builds itself is erased, too, if it was created here.
template<class Make>
ErrorStatus withBackup(const VxDbObjectId& entity, VxDbObjectId& backup, const Make& make)
{
  // Must be asked before the backup is added, because that call can give the entity its first
  // action. Afterwards it would no longer show whether the creation action was there before.
  const bool wasAlone = VxDbAssocImpliedSurfaceOrSolidActionBody::needsToAddToEntity(entity);
  ErrorStatus status = VxDbAssocRestoreEntityStateActionBody::addToEntityIfNeeded(entity, true, VxDbObjectId(), backup);
  // `make` runs only with the backup in place, so that the edit comes after it.
  if (!status)
    status = make();
  if (!status)
    return Velt::Ok;
  eraseAction(backup);
  // The caller must not keep the id of an erased action.
  backup.setNull();
  // An entity that already had its actions keeps them. Only the creation action that appeared
  // during this call is taken away.
  if (wasAlone)
    eraseAction(
      VxDbAssocActionBody::parentAction(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(entity, false, false)));
  return status;
}

// Makes an action that edits a surface, to run at the next evaluation. Its backup is marked as up to date, because the surface is
// as it was saved. WrongClass for other entities, on which the action could never run.
template<class Make>
ErrorStatus editInPlace(const VxDbObjectId& surface, const Make& make)
{
  // Tested before anything is added, so a wrong entity is left unchanged.
  if (!isObjectOfClass(surface, L"VxDbSurface"))
    return Velt::WrongClass;
  VxDbObjectId backup;
  // After a failure withBackup has already cleaned up, so the status can be returned as it is.
  if (const ErrorStatus status = withBackup(surface, backup, make))
    return status;
  // `backup` can be null or fail to open. The edit itself is in place by then, so the result is
  // still Velt::Ok.
  if (const VxDbObjectPointer<VxDbAssocAction> made(backup, VxDb::kForWrite); made)
  {
    // The dependencies are evaluated without the action itself, and the status is set last. The
    // action then counts as up to date although its body has not run.
    made->evaluateDependencies();
    made->setStatus(VxDbAssocStatus::upToDate);
  }
  return Velt::Ok;
}

// Creates an action that fillets or chamfers edges of one surface.
template<class Body, class Fill>
ErrorStatus blendEdges(const VxArray<VxDbFullSubentPath>& edges, VxDbObjectId& action, const Fill& fill)
{
  // Cleared first, so that the caller doesn't keep an old id when the call ends before makeAction.
  action.setNull();
  // The first edge alone decides which surface gets the backup and the action. The body receives
  // the whole array.
  const VxDbObjectId surface = edges.isEmpty() ? VxDbObjectId() : edges[0].leafId();
  return surface.isNull() ? Velt::InvalidInput
                          : editInPlace(surface, [&] { return makeAction<Body>(surface, action, fill); });
}

}   // namespace

// Posts the action beside `input`, while `result` is the surface that the body fills. The input is
// not edited, so no backup is made.
ErrorStatus Factory::createOffsetSurfaceAction(const VxDbObjectId& result, const VxDbObjectId& input, double distance,
                                               VxDbObjectId& action, bool associative)
{
  using Body = VxDbAssocOffsetSurfaceActionBody;
  return makeAction<Body>(input, action, [&](VxDbImpAssocOffsetSurfaceActionBody& body) {
    body.setRepair(true);
    body.setIsSemiAssociative(!associative);
    const ErrorStatus status = body.setInputAndResultingSurface(result, input);
    setDistance(*body.publicSelf(), ActionParam::kOffsetDistance, distance);
    return status;
  });
}

// Chooses between a new surface and an edit in place. Both ways use the same `make`; only the edit
// in place wraps it in a class test and a backup.
ErrorStatus Factory::createExtendSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& edges,
                                               double distance, Int32 option, VxDbObjectId& action, bool associative)
{
  using Body = VxDbAssocExtendSurfaceActionBody;
  // The sign is tested first because a negative number has its high bits set. For example, -1 has
  // every bit set and would pass the mask test alone.
  const bool makesSurface = option > 0 && option & VxDbSurface::kNewSurface;
  const auto make = [&] {
    return makeAction<Body>(surface, action, [&](VxDbImpAssocExtendSurfaceActionBody& body) {
      // An edit in place is never semi-associative, whatever the caller asks for.
      body.setIsSemiAssociative(makesSurface && !associative);
      const ErrorStatus status = body.setSurfaceAndInput(surface, edges, option);
      setDistance(*body.publicSelf(), ActionParam::kExtendDistance, distance);
      return status;
    });
  };
  action.setNull();
  // A negative option makes no new surface by the test above, yet it also skips the class test and
  // the backup.
  if (makesSurface || option < 0)
    return make();
  return editInPlace(surface, make);
}

// Doesn't use editInPlace, because regions are allowed here and the caller needs the id of the
// backup as well.
ErrorStatus Factory::createTrimSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbSurfaceTrimInfo>& trims,
                                             bool trimFlag, VxArray<VxDbObjectId>& actions, bool associative)
{
  using Body = VxDbAssocTrimSurfaceActionBody;
  actions.removeAll();
  if (!isObjectOfClass(surface, L"VxDbSurface") && !isObjectOfClass(surface, L"VxDbRegion"))
    return Velt::WrongClass;
  VxDbObjectId backup, action;
  const ErrorStatus status = withBackup(surface, backup, [&] {
    return makeAction<Body>(surface, action, [&](VxDbImpAssocTrimSurfaceActionBody& body) {
      ErrorStatus filled = body.setResultingSurface(surface, false);
      if (!filled)
        filled = body.setTrimInfo(trims, trimFlag);
      // An error or an associative trim ends here with the status so far. With `filled` at
      // Velt::Ok and `associative` false, the trim is also made permanent.
      return filled || associative ? filled : body.makeTrimPermanent();
    });
  });
  if (status)
    return status;
  // Success doesn't guarantee a new backup, so a null id is kept out of the list. The backup goes
  // before the trim because the edit starts from it.
  if (!backup.isNull())
    actions.append(backup);
  actions.append(action);
  return Velt::Ok;
}

ErrorStatus Factory::createFilletSurfaceAction(const VxDbObjectId& result, const VxDbObjectId& first,
                                               const VxGePoint3d& firstPick, const VxDbObjectId& second,
                                               const VxGePoint3d& secondPick, double radius,
                                               VxDb::FilletTrimMode trimMode, const VxGeVector3d& projectionDirection,
                                               VxDbObjectId& action, bool associative)
{
  using Body = VxDbAssocFilletSurfaceActionBody;
  // This evaluation comes before makeAction, so the new fillet action takes no part in it.
  if (VxDbImpSurface::refreshInputSurface(first) || VxDbImpSurface::refreshInputSurface(second))
    VxDbAssocManager::evaluateTopLevelNetwork(result.database());
  return makeAction<Body>(result, action, [&](VxDbImpAssocFilletSurfaceActionBody& body) {
    const VxGePoint3d picks[] = {firstPick, secondPick};
    body.setIsSemiAssociative(!associative);
    ErrorStatus status = body.setInputAndResultingSurfaces(trimMode, first, second, result);
    if (!status)
      status = body.setRadius(radius, VxString(), VxString());
    // The unit type and the picks are set only when the surfaces and the radius were accepted.
    if (status)
      return status;
    body.publicSelf()->setValueParamUnitType(ActionParam::kFilletRadius, Body::kDistance);
    return body.setHintPoints(picks, projectionDirection);
  });
}

ErrorStatus Factory::createEdgeFilletAction(const VxArray<VxDbFullSubentPath>& edges, double radius,
                                            VxDbObjectId& action, bool)
{
  return blendEdges<VxDbAssocEdgeFilletActionBody>(edges, action, [&](VxDbImpAssocEdgeFilletActionBody& body) {
    setBodyValueParam(ActionParam::kFilletRadius, VxString(), radius, body.publicSelf());
    return body.setInputEdges(edges);
  });
}

ErrorStatus Factory::createEdgeChamferAction(const VxArray<VxDbFullSubentPath>& edges, const VxDbSubentId& baseFace,
                                             double baseDistance, double otherDistance, VxDbObjectId& action, bool)
{
  return blendEdges<VxDbAssocEdgeChamferActionBody>(edges, action, [&](VxDbImpAssocEdgeChamferActionBody& body) {
    // The setters used below belong to the public class, so the body is reached through self()
    // instead of the implementation passed in.
    auto& chamfer = *static_cast<VxDbAssocEdgeChamferActionBody*>(body.self());
    ErrorStatus status = chamfer.setInput(edges, baseFace);
    if (!status)
      status = chamfer.setBaseDistance(baseDistance);
    // Each setter runs only if the one before succeeded, so the first error is the one returned.
    return status ? status : chamfer.setOtherDistance(otherDistance);
  });
}
