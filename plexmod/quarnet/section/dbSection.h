// dbSection.h
//
// What a section cuts: everything at a plane, within a boundary or within a volume. There are no sections yet.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class QUARNET_API VxDbSection
{
public:
  enum State : Int32 { kPlane = 1, kBoundary = 2, kVolume = 4 };

  VxDbSection() = delete;
};
