// stepValues.h
//
// The steps in a solid's history and their sizes. Steps are counted from 1 in the order in which they were made: for a box with a
// drill subtracted, 1 is the box, 2 the drill and 3 the subtraction. A drill that did not record its history becomes a step without
// sizes, called "3D Solid". printSteps lists the names of all sizes, by which palettes know them, too.
//
//   setStepValue(solid, 1, L"Length", 60.0);   // a box as first step becomes 60 long, and the solid is rebuilt
//   setStepValues(solid, {{2, L"Radius", 8.0}, {2, L"Position", VxGePoint3d(10, 0, 0)}});   // one rebuild for both values
//   VxRxValue length;
//   getStepValue(solid, 1, L"Length", length);   // *rxvalue_cast<double>(&length) is 60
//
// Position is the centre of a body. It stays if Length or Width changes, but a new Height keeps the base and moves the centre.
// BaseRadius and TopRadius of a pyramid are measured to its sides, while createPyramid takes the radii to its corners. Its Type can
// be set to show these, but drawings do not store the Type.
//
// These functions return NotFound for a step or a name that does not exist. Those that change the solid return NotOpenForWrite
// unless it is open for writing.
#pragma once

#include "dbExtensions.h"   // points and vectors as values

#include <vector>

class VxDb3dSolid;
class VxDbEntity;

int countSteps(VxDb3dSolid& solid);   // 0 if the solid has no history
// Prints a line for each step: its number, its kind, the direction of its axis unless that is z, and its sizes.
void printSteps(VxDb3dSolid& solid);
// True for a fillet or chamfer of which the solid has nothing: it is impossible with the present sizes, or later steps have removed
// it. printSteps calls it missing.
bool isBlendMissing(VxDb3dSolid& solid, int step);

Velt::ErrorStatus getStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, VxRxValue& value);

struct StepValue
{
  int step;
  const wchar_t* name;
  VxRxValue value;
};
// Sets all values and then rebuilds the solid. Their order only matters if they contradict each other.
// MajorRadius is always the longer radius of an ellipse, and MinorRadius the shorter one. A change of one of them can exchange the
// two, so set both in one call.
//
// Returns InvalidInput for a value of another type (a length is 60.0, not 60). If a value is refused, or the solid cannot be built
// with all of them, it stays as it was.
//
// A fillet or chamfer that becomes impossible is no failure: it is left out until it is possible again.
Velt::ErrorStatus setStepValues(VxDb3dSolid& solid, const std::vector<StepValue>& values);
inline Velt::ErrorStatus setStepValue(VxDb3dSolid& solid, int step, const wchar_t* name, const VxRxValue& value)
{
  return setStepValues(solid, {{step, name, value}});
}

// Gives an extrusion or revolution another profile, and rebuilds the solid. Draw the profile as if the solid had not been moved
// since the step was made. Sides that are recognised keep their colours and fillets, even if their sizes have changed.
//
// Returns InvalidInput for steps of other kinds. If the solid cannot be built with the profile, it stays as it was.
Velt::ErrorStatus setStepProfile(VxDb3dSolid& solid, int step, const VxDbEntity& profile);

// Both leave the solid as it was if nothing would be left of it. They return InvalidInput for a boolean, which moves with its bodies
// and is deleted with one of them.

// Moves, rotates or scales the body of a step, also one without a Position. InvalidInput for fillets and chamfers.
Velt::ErrorStatus moveStep(VxDb3dSolid& solid, int step, const VxGeMatrix3d& matrix);
Velt::ErrorStatus deleteStep(VxDb3dSolid& solid, int step);   // later steps get smaller numbers
