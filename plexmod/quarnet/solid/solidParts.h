// solidParts.h
//
// Faces, edges and vertices of a solid and of the steps of its history, which ids and markers tell apart by the place of the
// step (solhist/primitiveIndex.h).
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

class ENTITY;
class VxDb3dSolid;

// The id by which a part of the solid's body can be moved (VxDbEntity::transformSubentPathsBy): where there are several
// steps, that of the part of a step that it comes from.
QUARNET_API VxDbSubentId internalSubentId(VxDb3dSolid* solid, ENTITY* part);
// The place in the solid's body of what was drawn under a marker; 0 when nothing is left of it.
QUARNET_API UInt64 gsMarkerToSolidIndex(VxDb3dSolid* solid, Int64 marker);

enum class SubentPathKinds { None, Steps, Parts, Both };
SubentPathKinds classifySubentPaths(const VxArray<VxDbFullSubentPath>& paths);
VxArray<Int64> placesOf(const VxArray<VxDbFullSubentPath>& paths);   // of the steps that these mean
