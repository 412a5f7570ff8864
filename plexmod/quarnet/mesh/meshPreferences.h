// meshPreferences.h
//
// What the host's user has set for meshes. The host may change its preferences at any time, so each value is read anew.
#pragma once

namespace MeshPreferences {
int maxLevel();   // of smoothness
int maxSmoothFaces();
}   // namespace MeshPreferences
