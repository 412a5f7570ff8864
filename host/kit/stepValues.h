// stepValues.h
//
// The sizes of a solid's steps. A solid that records its history counts its steps from 1, in the order in which they were
// made; a step's sizes are members with names, the same that palettes show.
//
//   setStepValue(solid, 1, L"Length", 60.0);   // a box as first step becomes 60 long, and the solid is rebuilt
#pragma once

#include "rxValue.h"

class VxDb3dSolid;

// The solid is open for writing, and within a drawing. A value with which it cannot be rebuilt answers a failure and stays:
// until a better one comes, the solid is what its other steps make.
Velt::ErrorStatus setStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, const VxRxValue& value);
