// meshPreferences.h
//
// What the host's user has set for meshes. The host may change its preferences at any time, so each value is read anew.
#pragma once

namespace MeshPreferences {
int maxLevel();   // of smoothness
int maxSmoothFaces();
int smoothConversionThreshold();   // conversions of meshes above this level are smooth; 0: only when asked
}   // namespace MeshPreferences
