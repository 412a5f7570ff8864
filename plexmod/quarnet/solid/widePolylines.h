// widePolylines.h
//
// The areas that polylines cover when they are drawn with a width.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class VxDbCurve;
class VxDbRegion;

// Returns in `constant` whether a lightweight or 2D polyline has the same width everywhere; for a 2D polyline, the width must also
// be above 0. If the width varies, the function can also fail.
QUARNET_API Velt::ErrorStatus vxdbiAnalyzeWidePolylineForConstantWidth(const VxDbCurve* curve, bool& constant,
                                                                       double& width, double& thickness);
// Returns the area as a new region, which is in no database and belongs to the caller. NotApplicable if the width varies.
QUARNET_API Velt::ErrorStatus vxdbiCreateRegionFromWidePolyline(VxDbCurve* curve, VxDbRegion*& region);
