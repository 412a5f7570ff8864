// solidCheck.h
//
// The user's setting whether the results of edits are checked.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class BODY;

// The host variable "SOLIDCHECK": 0 leaves the results of edits unchecked. 1 when it cannot be read.
QUARNET_API Int16 getSolidCheckValue();
QUARNET_API Velt::ErrorStatus setSolidCheckValue(Int16 value);
bool passesSolidCheck(const BODY* body);   // also checks whether faces intersect
