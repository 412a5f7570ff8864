// stepValues.h
//
// The steps in a solid's history and their sizes. Steps are counted from 1 in the order in which they were made: for a box with a
// drill subtracted, 1 is the box, 2 the drill and 3 the subtraction. A drill that did not record its history becomes a step without
// sizes, called "3D Solid". printSteps lists the names of all sizes, by which palettes know them, too.
//
//   setStepValue(solid, 1, L"Length", 60.0);   // a box as first step becomes 60 long, and the solid is rebuilt
//   VxRxValue length;
//   getStepValue(solid, 1, L"Length", length);   // *rxvalue_cast<double>(&length) is 60
//   setStepValue(solid, 2, L"Position", VxGePoint3d(10, 0, 0));   // moves the drill
#pragma once

#include "dbExtensions.h"   // points and vectors as values

class VxDb3dSolid;

int countSteps(VxDb3dSolid& solid);   // 0 if the solid has no history
// Prints a line for each step: its number, its kind, the direction of its axis unless that is z, and its sizes.
void printSteps(VxDb3dSolid& solid);

// Both return NotFound for a step or a name that does not exist.
Velt::ErrorStatus getStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, VxRxValue& value);
// Returns NotOpenForWrite unless the solid is open for writing, and InvalidInput for a value of another type (a length is 60.0, not
// 60).
//
// Fails if the solid cannot be rebuilt with the value. The former value is then set again, so the solid is as before. A fillet or
// chamfer that becomes impossible is no failure: it is left out until it is possible again.
Velt::ErrorStatus setStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, const VxRxValue& value);
