// solidParts.h
//
// Faces, edges and vertices of a solid and of the steps of its history, which ids and markers tell apart by the index of the
// step (solhist/primitiveIndex.h).
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

class ENTITY;
class VxDb3dSolid;

// Returns the id by which a part of the solid's body can be moved (VxDbEntity::transformSubentPathsBy). In a solid with several
// steps, this is the id of the step's part from which it comes.
QUARNET_API VxDbSubentId internalSubentId(VxDb3dSolid* solid, ENTITY* part);
// Returns the index in the solid's body of the part that was drawn with the marker. 0 if nothing is left of it.
QUARNET_API UInt64 gsMarkerToSolidIndex(VxDb3dSolid* solid, Int64 marker);

enum class SubentPathKinds { None, Steps, Parts, Both };
SubentPathKinds classifySubentPaths(const VxArray<VxDbFullSubentPath>& paths);
VxArray<Int64> primitiveIndicesOf(const VxArray<VxDbFullSubentPath>& paths);   // indices of the steps among the paths
