// dbShBrep.h
//
// An explicit body: a step that holds its body instead of sizes to build it from. The body is the one that a solid had before it
// recorded its history, or the result of editing faces, edges and vertices of a primitive.
#pragma once

#include "dbShPrimitive.h"

class VxDbImpShBrep;

class QUARNET_API VxDbShBrep : public VxDbShPrimitive
{
  QUARNET_CLASS_WITH_IMP(VxDbShBrep, VxDbShPrimitive, VxDbImpShBrep)
};
