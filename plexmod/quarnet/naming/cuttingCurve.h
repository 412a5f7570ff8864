// cuttingCurve.h
//
// A curve that cuts, as it goes on from what it was at the last cut: by what numbers names know its edges, and whether it has
// been turned around. Whoever cuts with it only sees what it has become, so the line of the last time is kept beside the
// numbers, in the extended data of the owner. Curves around flat surfaces have such numbers, too.
#pragma once

#include "profileEdgeNumbers.h"

class VxGeMatrix3d;
class VxGeVector3d;

struct CuttingCurve
{
  std::vector<VxArray<UInt32>> numbers;   // for each edge
  bool isTurned = false;                  // what was on its left, seen along the projection, is on its right now
};

// `isSample`: it may still change, and is not kept. `moves`: the curve has gone there with what it cuts.
CuttingCurve followCuttingCurve(VxDbObject& owner, const BODY* curve, const VxGeVector3d& projection, bool isSample,
                                const VxGeMatrix3d& moves);
