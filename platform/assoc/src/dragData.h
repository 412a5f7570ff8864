// dragData.h
//
// Applies the moves of actions' grips that a drag has stored for the next pass (assocDrag.h).
#pragma once

class VxDbDatabase;

void vxdbAssocApplyDragData(VxDbDatabase* database);
// Makes drags by grips evaluate actions from now on.
void vxdbAssocObserveGrips();
