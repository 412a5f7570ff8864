// subDMeshCreaseType.h
//
// How long a face, edge or vertex stays sharp while the mesh is smoothed: not at all, at all levels, or for a given
// number of levels.
#pragma once

#include "veltStatus.h"

enum SubDMeshCreaseType : Int32 { kMeshCreaseNone = 0, kMeshCreaseAlways = 1, kMeshCreaseByLevel = 2 };
