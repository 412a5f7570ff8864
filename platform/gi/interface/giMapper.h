// giMapper.h
//
// How the texture of a material is mapped onto an object: the projection, whether it follows the object, how it
// repeats, and where it is placed.
#pragma once

#include "geMatrix.h"
#include "veltStatus.h"

struct VxGiMapper
{
  Int16 projection = 1;   // 1 planar, 2 box, 3 cylinder, 4 sphere
  Int16 uTiling = 1;
  Int16 vTiling = 1;
  Int16 autoTransform = 1;
  VxGeMatrix3d transform;

  static const VxGiMapper kIdentity;

  bool operator==(const VxGiMapper& other) const
  {
    return projection == other.projection && uTiling == other.uTiling && vTiling == other.vTiling &&
           autoTransform == other.autoTransform && transform.isEqualTo(other.transform);
  }
  bool operator!=(const VxGiMapper& other) const { return !(*this == other); }
};

inline const VxGiMapper VxGiMapper::kIdentity{};
