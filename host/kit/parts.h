// parts.h
//
// Find an edge or a face by a point, as users do by a click. Both return a null id if there is none.
//
//   VxDbSubentId foot = edgeNear(solid, {10, 0, 4});
#pragma once

#include "dbTypes.h"
#include "geBase.h"

class VxDb3dSolid;
class VxDbSurface;

// Returns the edge that is nearest to the point.
VxDbSubentId edgeNear(VxDb3dSolid& solid, const VxGePoint3d& point);
VxDbSubentId edgeNear(VxDbSurface& surface, const VxGePoint3d& point);

// Returns the face that contains the point.
VxDbSubentId faceAt(VxDb3dSolid& solid, const VxGePoint3d& point);
VxDbSubentId faceAt(VxDbSurface& surface, const VxGePoint3d& point);
