// solidGripDimensions.h
//
// The dimensions beside the grips of a solid's shapes: the sizes that a grip changes, shown while the pointer rests on it,
// and taking values while it is dragged.
#pragma once

#include "grips/solidGripData.h"

// Callbacks of the grips.
void addSolidHoverDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all);
void addSolidEditDimensions(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all);

// After a drag of one grip, with the lengths of its pulls. The solid has no id while it is a copy.
void updateSolidDimensions(const VxDbObjectId& solid, const ShPrimitiveAppData& grip,
                           const std::vector<double>& lengths);
