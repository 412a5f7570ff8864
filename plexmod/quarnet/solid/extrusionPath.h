// extrusionPath.h
//
// Curves along which regions are drawn out to solids.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

class BODY;
class VxDbCurve;
class VxDbEntity;
class VxDbRegion;

// Whether an entity can be such a path; if not, a message tells why. The path as a kernel wire is the caller's.
QUARNET_API bool pathIsValid(const VxDbEntity* path, BODY*& wire);

// Brings both together, each of them a copy that may be moved: the path leaves from the end that is nearer to the region,
// and a path that starts elsewhere is moved to its centroid. A closed path turns the region upright to itself.
// KernelFailure, after a message, for a path that starts within the region's plane.
Velt::ErrorStatus alignPathToRegion(VxDbRegion& region, VxDbCurve& path, bool& isReversed);
