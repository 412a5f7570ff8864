// dragData.h
//
// Applies the moves of actions' grips that a drag has stored for the next pass (assocDrag.h).
#pragma once

class VxDbDatabase;

void vxdbAssocApplyDragData(VxDbDatabase* database);
// From now on, actions are evaluated while objects are dragged by their grips.
void vxdbAssocObserveGrips();
