// cloning.h
//
// Cloning functions for the library itself.
#pragma once

#include "dbClone.h"

// Copies the objects, all of one drawing, into the same or another one. The copies of these objects belong to the new
// owner.
Velt::ErrorStatus vxdbCopyObjects(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& newOwner,
                                  VxDbIdMapping& mapping);
bool vxdbIsCloning();
