// sdTypes.h
//
// Types that the polygon mesh, the smoothed mesh and their callers share.
//
// A face list is a sequence of numbers: how many corners the first face has, then its vertex indices, then the next
// face. Seen from outside, the corners run counter-clockwise.
#pragma once

#include "geBase.h"
#include "veltStatus.h"

enum ZqSdSubentType : int { kSdFace = 1, kSdEdge = 2, kSdVertex = 3 };

struct ZqSdEdge
{
  Int32 first = 0;
  Int32 second = 0;
};

// The crease of an edge: for how many levels of subdivision it stays sharp. A fraction makes it partly sharp in one
// more level.
namespace SdCrease {
constexpr double none = 0.0;
constexpr double always = -1.0;
}   // namespace SdCrease
