// partMoves.h
//
// Moves faces, edges and vertices of a body, while the adjacent faces follow.
#pragma once

#include "geMatrix.h"
#include "veltStatus.h"
#include "vxArray.h"

class ENTITY;

struct PartMove
{
  VxGeMatrix3d matrix;
  bool newTopology = true;   // adjacent faces may be removed or split by the move
  bool triangles = false;    // adjacent faces that cannot stay planar may be divided
};

// Moves parts of one body, which stays as it was if the kernel refuses.
Velt::ErrorStatus moveParts(const VxArray<ENTITY*>& parts, const PartMove& move);
