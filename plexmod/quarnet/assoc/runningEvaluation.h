// runningEvaluation.h
//
// The state of the running evaluation and drag, for the actions that take part in it.
#pragma once

#include "assocTypes.h"

class VxDbAssocActionBody;
class VxDbObjectId;

VxDbAssocDraggingState draggingState(const VxDbAssocActionBody& action);   // none outside an evaluation
bool isSample(VxDbAssocDraggingState state);   // the action works on substitutes of the dragged entities

// The actions that run during a drag. Needed: only those without which the dragged entity would look wrong.
enum class DragFollowers { None, Needed, All };
DragFollowers dragFollowers();   // setting of the user
// True if the drag has rebuilt the substitute of the entity, which then lacks the edits of later actions.
bool isReshapedInDrag(const VxDbObjectId& entity);

// Must be called when an action is removed. The objects that it edited are then updated without it, after a running
// evaluation or by the next one.
void releaseObjectsOf(const VxDbAssocActionBody& action);
