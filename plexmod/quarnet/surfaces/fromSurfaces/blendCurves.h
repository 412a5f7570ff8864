// blendCurves.h
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class VxDbCurve;
class VxDbSpline;

// Creates a spline from an end of one curve to an end of another. The caller owns it. Continuity 0 only connects the
// ends, 1 keeps the tangents of both curves, 2 also their curvature.
QUARNET_API Velt::ErrorStatus vxdbCreateBlendCurve(VxDbCurve* first, VxDbCurve* second, int continuity,
                                                   bool atEndOfFirst, bool atEndOfSecond, VxDbSpline*& spline);
