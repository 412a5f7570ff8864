// stepValues.h
//
// The sizes of a solid's steps. A solid that records its history counts its steps from 1, in the order in which they were
// made: of a box with a drill subtracted, 1 is the box, 2 the drill and 3 the subtraction. A step's sizes are members with
// names, the same that palettes show: stepProperties.cpp and profileStepProperties.cpp in plexmod/quarnet/properties. What
// belongs to options is named with them: L"SweepOptions/ScaleFactor" of a sweep.
//
//   setStepValue(solid, 1, L"Length", 60.0);   // a box as first step becomes 60 long, and the solid is rebuilt
#pragma once

#include "rxValue.h"

class VxDb3dSolid;

// NotOpenForWrite unless the solid is open for writing, InvalidInput for a value of another type: a length is 60.0, not 60.
// NotFound for a step that is not there; but a solid that begins with a single step takes such a number for that one.
// A value with which the solid cannot be rebuilt answers a failure and stays: until a better one comes, the solid is what
// its other steps make.
Velt::ErrorStatus setStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, const VxRxValue& value);
