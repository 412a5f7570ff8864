// profileGripDimensions.h
//
// Dimensions beside grips that change a size, a length or an angle, of a surface or solid made from profiles. The user can type
// values into them.
#pragma once

#include "grips/solidGripData.h"

// Callback that gives a grip its dimension. Of type VxDbGripData::Dimensions.
void addSizeDimension(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all);

void showSize(const ShPrimitiveAppData& grip, double value);
