/*
 * Answers questions about the running evaluation and drag from the evaluation callback, the user's
 * drag setting and the marks on a body, and passes on the objects of a removed action. It keeps no
 * state of its own.
 */
#include "runningEvaluation.h"

#include "assocAction.h"
#include "assocActionBody.h"
#include "assocEvaluationObjectPointer.h"
#include "assocManager.h"
#include "body/dbImpModelerGeometry.h"
#include "dbAssocSurfaceActionFactory.h"

VxDbAssocDraggingState draggingState(const VxDbAssocActionBody& action)
{
  const VxDbAssocEvaluationCallback* const callback = action.currentEvaluationCallback();
  return callback ? callback->draggingState() : VxDbAssocDraggingState::none;
}

bool isSample(VxDbAssocDraggingState state)
{
  return state == VxDbAssocDraggingState::firstSample || state == VxDbAssocDraggingState::laterSample;
}

DragFollowers dragFollowers()
{
  const Int32 option = VxDbAssocSurfaceActionFactory::instance()->draggingOption();
  // Option 1 gives Needed, 2 and above give All, and 0 or a negative value gives None.
  if (option == 1)
    return DragFollowers::Needed;
  return option > 1 ? DragFollowers::All : DragFollowers::None;
}

bool isReshapedInDrag(const VxDbObjectId& entity)
{
  if (dragFollowers() != DragFollowers::Needed)
    return false;
  // During a drag this pointer opens the substitute and not the entity in the drawing, so the
  // marks below are those of the substitute.
  const VxDbAssocEvaluationObjectPointer<VxDbEntity> image(entity);
  const VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(image.object());
  return holder && !holder->isResident() && holder->hasNamingCheckMark();
}

void releaseObjectsOf(const VxDbAssocActionBody& action)
{
  // A running evaluation has already collected its actions, so the entities are only remembered
  // for its callback. Otherwise the dependent actions are marked for the next evaluation.
  if (VxDbAssocManager::isActionEvaluationInProgress(action.database()))
    VxDbAssocPurgeRedundantNoOpActionsEvaluationCallback::rememberEntitiesControlledByAction(action.parentAction());
  else
    VxDbAssocAction::markDependentActionsToEvaluate(action.parentAction());
}
