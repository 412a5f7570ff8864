// extrusionPath.h
//
// Paths along which regions are extruded to solids.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class BODY;
class VxDbCurve;
class VxDbEntity;
class VxDbRegion;

// True if the entity can be such a path; otherwise a message says why not. `wire` returns the path as a kernel wire, which belongs
// to the caller.
QUARNET_API bool pathIsValid(const VxDbEntity* path, BODY*& wire);

// Changes path and region so that the path starts on the region. It is followed from the end that is nearer to the region's
// centroid; isReversed is true if that is its last point. If this end is not on the region, the path is moved to the centroid. For
// a closed path, the region is rotated to be perpendicular to it. KernelFailure, after a message, if the path leaves within the
// region's plane.
Velt::ErrorStatus alignPathToRegion(VxDbRegion& region, VxDbCurve& path, bool& isReversed);
