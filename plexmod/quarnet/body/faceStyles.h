// faceStyles.h
//
// Materials and visual styles that the kernel keeps on faces by handle.
#pragma once

#include "dbTypes.h"

class VxDbDatabase;
class VxRxClass;

// Finds the material or visual style that a face refers to by handle. After a failure the id is null. During an undo, a
// style may be restored later than the face, so callers then also accept erased ones.
Velt::ErrorStatus findFaceStyle(VxDbDatabase* drawing, const VxRxClass* kind, const VxDbHandle& handle, bool alsoErased,
                                VxDbObjectId& id);
