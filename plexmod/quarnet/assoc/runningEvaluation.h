// runningEvaluation.h
//
// What actions ask of the evaluation and the drag that they take part in.
#pragma once

#include "assocTypes.h"

class VxDbAssocActionBody;
class VxDbObjectId;

VxDbAssocDraggingState draggingState(const VxDbAssocActionBody& action);   // none outside an evaluation
bool isSample(VxDbAssocDraggingState state);                               // on stand-ins for what is dragged

enum class DragFollowers { None, Needed, All };   // Needed: where the drag itself would go wrong without them
DragFollowers dragFollowers();                    // as the user has set it
// The drag has made the entity's stand-in anew: it lacks the edits that actions have made since.
bool isReshapedInDrag(const VxDbObjectId& entity);

// The action goes: what it edited is brought up to date without it, after a running evaluation or by the next one.
void releaseObjectsOf(const VxDbAssocActionBody& action);
