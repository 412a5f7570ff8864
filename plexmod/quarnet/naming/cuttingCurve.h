// cuttingCurve.h
//
// By what numbers names know the edges of a curve that cuts. Whoever cuts with it only sees what it has become since, so the
// line of the last time is kept beside the numbers, in the extended data of the owner.
#pragma once

#include "profileEdgeNumbers.h"

#include <vector>

class BODY;
class VxDbObject;

// For each edge; a curve that is drawn anew goes on from the one before. `isSample`: it may still change, and is not kept.
std::vector<VxArray<UInt32>> numbersOfCuttingCurve(VxDbObject& owner, const BODY* curve, bool isSample);
