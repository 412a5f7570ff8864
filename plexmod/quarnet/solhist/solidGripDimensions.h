// solidGripDimensions.h
//
// Dimensions next to the grips of a solid's steps. They show the sizes that a grip changes while the pointer rests on it, and
// accept values while it is dragged.
#pragma once

#include "grips/solidGripData.h"

// Callbacks of the grips.
void addSolidHoverDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all);
void addSolidEditDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all);

// Updates the dimensions after a single grip was dragged. `lengths` are the sizes that it has set. `solid` is null for a copy
// outside the drawing.
void updateSolidDimensions(const VxDbObjectId& solid, const ShPrimitiveAppData& grip,
                           const std::vector<double>& lengths);
