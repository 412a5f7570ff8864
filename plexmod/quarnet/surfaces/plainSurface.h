// plainSurface.h
//
// Surfaces that forget how they were made.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

// A plain surface of the same shape and look takes the place of one that keeps its profiles. WrongKind for any other
// object, InvalidInput without a body. Null is allowed.
QUARNET_API Velt::ErrorStatus vxdbiConvertToPlainSurface(const VxDbObjectId& surface);
