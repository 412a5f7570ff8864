// hatchBoundaries.h
//
// What the outer border of a hatch encloses, as a surface and as curves. Entities that come out are new and the caller's;
// after a failure there are none.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class VxDbEntity;
class VxDbObjectId;
class VxDbPlaneSurface;

QUARNET_API Velt::ErrorStatus vxdbiMakePlanarSurfaceFromHatchOuterBoundary(const VxDbObjectId& hatch,
                                                                           VxDbPlaneSurface*& surface);
// Both edges of a band of this width around the hatch, the outer one first.
QUARNET_API Velt::ErrorStatus vxdbiMakeOffsetEdgesEntityFromHatchBoundary(const VxDbObjectId& hatch, double width,
                                                                          VxDbEntity*& first, VxDbEntity*& second);
