// dbShBrep.h
//
// A body as it came, without numbers to make it from: what a solid had before it recorded its history, or what was edited by
// hand.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShBrep;

class QUARNET_API VxDbShBrep : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShBrep, VxDbShPrimitive, VxDbImpShBrep)
};
