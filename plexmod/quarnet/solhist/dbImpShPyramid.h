// dbImpShPyramid.h
//
// Whether the polygon of a pyramid was drawn around a circle or into one. Pyramids keep no history yet.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class QUARNET_API VxDbImpShPyramid
{
public:
  enum PyramidType : Int32 { kCircumscribed = 0, kInscribed = 1 };

  VxDbImpShPyramid() = delete;
};
