// partMoves.h
//
// Faces, edges and corners of a body moved while the rest follows.
#pragma once

#include "geMatrix.h"
#include "veltStatus.h"
#include "vxArray.h"

class ENTITY;

struct PartMove
{
  VxGeMatrix3d matrix;
  bool newTopology = true;   // faces around may be cut off or cut open by it
  bool triangles = false;    // those that cannot stay flat may be divided
};

// Of one body, which stays as it was when the kernel refuses.
Velt::ErrorStatus moveParts(const VxArray<ENTITY*>& parts, const PartMove& move);
