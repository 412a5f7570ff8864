// dbImpBlendOptions.h
//
// The settings of a blend. The object that stores them also files them, with its own data.
#pragma once

#include "dbBlendOptions.h"

#include <optional>

struct VxDbImpBlendOptions
{
  bool simplify = true;
  bool reservedFlag = false;   // only exists in files; without effect
  bool solid = false;
  UInt32 quality = 3;
  std::optional<VxGePoint3d> coplanarPoint;
  std::optional<VxGeVector3d> coplanarDirection;
  VxDbBlendOptions::DriveModeType driveMode = VxDbBlendOptions::kDriveMode2;
};
