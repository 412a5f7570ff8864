// dbLoftedSurface.h
//
// The vocabulary of surfaces drawn through cross sections. There are no such surfaces yet.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class QUARNET_API VxDbLoftedSurface
{
public:
  enum LoftSurfaceType : Int32 { kLoftSurf = 0, kLoftBlendSurf = 1, kLoftNetworkSurf = 2 };

  VxDbLoftedSurface() = delete;
};

// Where the surface leaves the cross sections at right angles: a VxDbLoftOptions::NormalOption, or ruled.
enum LoftedSurfaceNormalEnum : Int32 {
  kLoftedSurfaceSmooth = 0,
  kLoftedSurfaceFirstNormal = 1,
  kLoftedSurfaceLastNormal = 2,
  kLoftedSurfaceEndsNormal = 3,
  kLoftedSurfaceAllNormal = 4,
  kLoftedSurfaceUseDraftAngles = 5,
  kLoftedSurfaceRuled = 6
};

// How smoothly the surface goes on from the faces next to it. After a point there is no curvature to follow.
enum ContinuityEnum : Int32 { kPositionG0 = 0, kTangentG1 = 1, kCurvatureG2 = 2 };
enum class ContinuityNoG2Enum : Int32 { kPositionG0 = 0, kTangentG1 = 1 };
