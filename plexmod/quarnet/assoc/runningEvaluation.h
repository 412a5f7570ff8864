// runningEvaluation.h
//
// What actions ask of the evaluation and the drag that they take part in.
#pragma once

#include "assocTypes.h"

class VxDbAssocActionBody;
class VxDbObjectId;

VxDbAssocDraggingState draggingState(const VxDbAssocActionBody& action);   // none outside an evaluation
bool isSample(VxDbAssocDraggingState state);                               // on substitutes of the dragged entities

// What follows during a drag. Needed: only if the dragged entity would look wrong without it.
enum class DragFollowers { None, Needed, All };
DragFollowers dragFollowers();   // as the user has set it
// True if the drag has rebuilt the substitute of the entity, which then lacks the edits of later actions.
bool isReshapedInDrag(const VxDbObjectId& entity);

// Must be called when an action is removed. What it edited is then brought up to date without it, after a running
// evaluation or by the next one.
void releaseObjectsOf(const VxDbAssocActionBody& action);
