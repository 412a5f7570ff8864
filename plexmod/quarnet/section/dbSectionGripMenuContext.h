// dbSectionGripMenuContext.h
//
// What the grip menu of a section offers. Sections have no grips yet.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class QUARNET_API VxDbSectionGripMenuContext
{
public:
  enum State : Int32 { kPlane = 1, kSlice = 2, kBoundary = 4, kVolume = 8 };

  VxDbSectionGripMenuContext() = delete;
};
