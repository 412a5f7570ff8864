// rayIntersection.h
//
// Intersects a ray with an entity that has a body. Protocol extensions for other modules use this.
#pragma once

#include "bodyKinds.h"
#include "dbTypes.h"

// Parameters are multiples of the direction's length. InvalidInput if the entity is not of this kind.
Velt::ErrorStatus intersectRay(VxDbEntity* entity, BodyKind kind, const VxGePoint3d& start,
                               const VxGeVector3d& direction, VxArray<VxDbSubentId>& subents, VxArray<double>& params,
                               VxArray<VxGePoint3d>& points);
