// cuttingCurve.h
//
// Compares a cutting curve with its state at the last cut. So its edges keep their numbers, from which the names of the cut edges
// are made, and callers learn whether the curve was reversed. The last state and the numbers are stored in the extended data of the
// owner. The boundary curves of planar surfaces have such numbers, too.
#pragma once

#include "profileEdgeNumbers.h"

class VxGeMatrix3d;
class VxGeVector3d;

struct CuttingCurve
{
  std::vector<VxArray<UInt32>> numbers;   // numbers of each edge
  bool isTurned = false;                  // what was on its left, seen along the projection, is on its right now
};

// isSample: the curve may still change, and is not kept. `moves`: the transformation that both the curve and what it cuts have
// undergone since the last cut.
CuttingCurve followCuttingCurve(VxDbObject& owner, const BODY* curve, const VxGeVector3d& projection, bool isSample,
                                const VxGeMatrix3d& moves);
