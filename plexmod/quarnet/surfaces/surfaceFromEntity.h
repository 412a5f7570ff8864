// surfaceFromEntity.h
//
// Finds flat entities that enclose no area, so that they cannot become surfaces (VxDbSurface::createFrom).
#pragma once

#include "geBase.h"
#include "quarnetApi.h"

// True if three or four vertices enclose no area. More than four are assumed to enclose one.
QUARNET_API bool vxedIsDegeneratePlanarFace(const VxArray<VxGePoint3d>& corners);
