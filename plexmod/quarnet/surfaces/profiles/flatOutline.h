// flatOutline.h
//
// The corners of a 3D face, a 2D solid or a trace, in the order in which its outline passes them. An outline of four corners may
// cross itself, and then runs round two triangles that touch at the crossing.
#pragma once

#include "geBase.h"

#include <array>

class VxDbEntity;

struct FlatOutline
{
  using Triangle = std::array<VxGePoint3d, 3>;

  VxGePoint3d corners[4];   // a triangle repeats one

  struct Crossing
  {
    VxGePoint3d point;
    Triangle triangles[2];
  };
  bool findCrossing(Crossing& crossing) const;   // false if the outline does not cross itself
};

bool getFlatOutline(const VxDbEntity* entity, FlatOutline& outline);   // false for other entities
