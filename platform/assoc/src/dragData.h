// dragData.h
//
// Grips of actions that were moved while their objects were dragged: kept until the next pass.
#pragma once

class VxDbDatabase;

void vxdbAssocApplyDragData(VxDbDatabase* database);
// Grip sessions drive drags of actions from now on.
void vxdbAssocObserveGrips();
