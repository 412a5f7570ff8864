// liveSection.h
//
// The one section of a drawing that cuts what is shown while it is switched on.
#pragma once

#include "dbOpen.h"
#include "dbSection.h"

class VxDbDatabase;
class VxDbImpObject;

// The section that cuts this object where it is drawn now, open for read: that of its own drawing. What is in none, or in
// one that is shown inside others, goes with the drawing that the user works in. None while the object is hidden in the
// view or the section's layer is frozen.
VxDbObjectPointer<VxDbSection> liveSectionOf(const VxDbImpObject& drawn, VxDbDatabase* itsDrawing);
