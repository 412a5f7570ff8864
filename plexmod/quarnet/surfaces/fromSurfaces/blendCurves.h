// blendCurves.h
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class VxDbCurve;
class VxDbSpline;

// A new spline, the caller's, from one end of a curve to one end of another. Continuity 0 only meets them, 1 leaves and
// arrives in their directions, 2 bends there as they do.
QUARNET_API Velt::ErrorStatus vxdbCreateBlendCurve(VxDbCurve* first, VxDbCurve* second, int continuity,
                                                   bool atEndOfFirst, bool atEndOfSecond, VxDbSpline*& spline);
