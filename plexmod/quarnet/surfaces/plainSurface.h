// plainSurface.h
//
// Conversion of surfaces to plain ones, which do not store how they were made.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

// Replaces a surface that stores its profiles by a plain one with the same shape and properties. WrongKind for any
// other object, InvalidInput if the surface has no body. Does nothing if the id is null.
QUARNET_API Velt::ErrorStatus vxdbiConvertToPlainSurface(const VxDbObjectId& surface);
