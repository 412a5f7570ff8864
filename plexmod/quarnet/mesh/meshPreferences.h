// meshPreferences.h
//
// The user's settings for meshes. The host may change them at any time, so each call reads the value anew.
#pragma once

namespace MeshPreferences {
int maxLevel();   // highest smoothness level
int maxSmoothFaces();
int smoothConversionThreshold();   // above this level, meshes are always converted smoothly; 0: only on request
}   // namespace MeshPreferences
