// faceStyles.h
//
// Materials and visual styles that the kernel keeps on faces by handle.
#pragma once

#include "dbTypes.h"

class VxDbDatabase;
class VxRxClass;

// The id of the style of this kind; null after a failure. An undo brings back the objects that a face refers to in any
// order, so it also wants erased ones.
Velt::ErrorStatus findFaceStyle(VxDbDatabase* drawing, const VxRxClass* kind, const VxDbHandle& handle, bool alsoErased,
                                VxDbObjectId& id);
