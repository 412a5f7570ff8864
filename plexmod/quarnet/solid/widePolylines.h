// widePolylines.h
//
// The areas that polylines cover when they are drawn with a width.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class VxDbCurve;
class VxDbRegion;

// Whether a lightweight or 2D polyline has one width everywhere, which may be 0 for lightweight ones only. A status other
// than 0 means that it has not, or that the curve is something else.
QUARNET_API Velt::ErrorStatus vxdbiAnalyzeWidePolylineForConstantWidth(const VxDbCurve* curve, bool& constant,
                                                                       double& width, double& thickness);
// The area as a new region, in no database and the caller's. NotApplicable for a polyline whose width changes.
QUARNET_API Velt::ErrorStatus vxdbiCreateRegionFromWidePolyline(VxDbCurve* curve, VxDbRegion*& region);
