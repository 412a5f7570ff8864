// rayIntersection.h
//
// Where a ray meets an entity with a body, for the extensions by which other modules ask.
#pragma once

#include "bodyKinds.h"
#include "dbTypes.h"

// Parameters are multiples of the direction's length. InvalidInput if the entity is not of this kind.
Velt::ErrorStatus intersectRay(VxDbEntity* entity, BodyKind kind, const VxGePoint3d& start,
                               const VxGeVector3d& direction, VxArray<VxDbSubentId>& subents, VxArray<double>& params,
                               VxArray<VxGePoint3d>& points);
