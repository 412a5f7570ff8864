// surfaceFromEntity.h
//
// Whether flat entities enclose anything that could become a surface (VxDbSurface::createFrom).
#pragma once

#include "geBase.h"
#include "quarnetApi.h"

// For three or four corners. More than four are taken to span an area.
QUARNET_API bool vxedIsDegeneratePlanarFace(const VxArray<VxGePoint3d>& corners);
