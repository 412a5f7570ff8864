// cloning.h
//
// Copies for the library itself, where the caller says who owns them.
#pragma once

#include "dbClone.h"

// Copies the objects, all of one drawing, into the same or another one. The copies of these objects get the owner.
Velt::ErrorStatus vxdbCopyObjects(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& newOwner,
                                  VxDbIdMapping& mapping);
bool vxdbIsCloning();
