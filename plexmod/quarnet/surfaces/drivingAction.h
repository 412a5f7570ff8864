// drivingAction.h
//
// Surfaces of a drawing may be made by an action, which has their sizes as values of its own.
#pragma once

class VxDbObject;

// The surface has another size now: the action that makes it must have it too, or would take it back. An expression goes
// unless it gives just this value.
void tellDrivingAction(VxDbObject& surface, const wchar_t* valueName, double value);
