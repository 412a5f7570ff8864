// liveSection.h
//
// The live section of a drawing: the one section that cuts the displayed model while it is switched on.
#pragma once

#include "dbOpen.h"
#include "dbSection.h"

class VxDbDatabase;
class VxDbImpObject;

// Returns the live section that cuts the object, open for read. It is that of the object's drawing. For an object outside drawings
// or in an external reference, it is that of the working drawing. Null if the object is hidden in the viewport, or if the section's
// layer is frozen.
VxDbObjectPointer<VxDbSection> liveSectionOf(const VxDbImpObject& drawn, VxDbDatabase* itsDrawing);
