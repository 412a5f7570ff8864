// profileGripDimensions.h
//
// The dimension beside a grip that changes a size of something made from profiles: a length or an angle, which takes typed
// values.
#pragma once

#include "grips/solidGripData.h"

// Callback that gives a grip its dimension. Of type VxDbGripData::Dimensions.
void addSizeDimension(VxDbGripData* grip, const VxDbObjectId& id, double scale, VxArray<VxDbDimData*>& all);

void showSize(const ShPrimitiveAppData& grip, double value);
