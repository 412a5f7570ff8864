// dbOpenState.h
//
// The numbers of read, write and notify opens of an object, and the work to do when the last of them ends. All
// functions that open or close objects use these.
#pragma once

#include "dbStub.h"

namespace VxDbOpenState {
enum class Kind { Read, Write, Notify };

// Returns the object of the stub. Reads it from its record first if that has not been done yet. Velt::BadRecord,
// NoObject.
Velt::ErrorStatus resident(VxDbStub& stub, VxDbObject*& object);

void take(VxDbStub& stub, Kind kind);
// Ends one open. If it is the last write open, the write session ends; if it is the last of all, the object is closed.
// Returns the status of subClose.
Velt::ErrorStatus giveBack(VxDbStub& stub, Kind kind);
// Gives back one write and keeps a read in its place.
Velt::ErrorStatus writeToRead(VxDbStub& stub);
}   // namespace VxDbOpenState
