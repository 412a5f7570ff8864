// subDMeshCreaseType.h
//
// How long a part of a mesh stays sharp while the mesh is smoothed: not at all, for ever, or for some levels.
#pragma once

#include "veltStatus.h"

enum SubDMeshCreaseType : Int32 { kMeshCreaseNone = 0, kMeshCreaseAlways = 1, kMeshCreaseByLevel = 2 };
