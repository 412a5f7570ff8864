// dbOpenState.h
//
// The counters of an open object and what happens when they run out. All ways to open and close end here.
#pragma once

#include "dbStub.h"

namespace VxDbOpenState {
enum class Kind { Read, Write, Notify };

// The object of the stub, read from its record when nobody needed it before. Velt::BadRecord, NoObject.
Velt::ErrorStatus resident(VxDbStub& stub, VxDbObject*& object);

void take(VxDbStub& stub, Kind kind);
// Ends the write session with the last write, and the open with the last of all. The answer is that of subClose.
Velt::ErrorStatus giveBack(VxDbStub& stub, Kind kind);
// Gives back one write and keeps a read in its place.
Velt::ErrorStatus writeToRead(VxDbStub& stub);
}   // namespace VxDbOpenState
