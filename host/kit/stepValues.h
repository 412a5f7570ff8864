// stepValues.h
//
// Changes the sizes of the steps in a solid's history. Steps are counted from 1 in the order in which they were made: for a box
// with a drill subtracted, 1 is the box, 2 the drill and 3 the subtraction. The sizes are the named members that palettes show;
// stepProperties.cpp and profileStepProperties.cpp in plexmod/quarnet/properties list them. Members of an options object are named
// with it: L"SweepOptions/ScaleFactor" of a sweep.
//
//   setStepValue(solid, 1, L"Length", 60.0);   // a box as first step becomes 60 long, and the solid is rebuilt
#pragma once

#include "rxValue.h"

class VxDb3dSolid;

// Returns NotOpenForWrite unless the solid is open for writing, InvalidInput for a value of another type (a length is 60.0, not
// 60), and NotFound for a step that does not exist. But if all steps build on a single first one, such a number means that first
// step.
//
// Fails if the solid cannot be rebuilt with the value. The value is kept all the same, and the solid consists of its other steps
// until a valid value is set.
Velt::ErrorStatus setStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, const VxRxValue& value);
