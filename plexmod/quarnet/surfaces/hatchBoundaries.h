// hatchBoundaries.h
//
// Converts the outer boundary of a hatch to a surface, and to curves along it. The caller owns the new entities. If a
// function fails, there are none.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class VxDbEntity;
class VxDbObjectId;
class VxDbPlaneSurface;

QUARNET_API Velt::ErrorStatus vxdbiMakePlanarSurfaceFromHatchOuterBoundary(const VxDbObjectId& hatch,
                                                                           VxDbPlaneSurface*& surface);
// Returns the two edges of a band of this width along the boundary, the outer one first.
QUARNET_API Velt::ErrorStatus vxdbiMakeOffsetEdgesEntityFromHatchBoundary(const VxDbObjectId& hatch, double width,
                                                                          VxDbEntity*& first, VxDbEntity*& second);
