// patchSurfaces.h
//
// Patches: surfaces that fill a closed boundary of curves or of edges of bodies. They can also pass through further curves
// and points, the constraints.
//
// Continuity and bulge are only used for a boundary of edges. With continuity 0 the patch just meets the edges, with any other
// value it is tangent to the faces beside them. The larger the bulge, the higher the patch rises there. Constraints that cannot be
// opened are ignored. The status is Cancelled if the user interrupts.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

class ENTITY;
class VxDb3dProfileData;
class VxDbEntity;
class VxDbSurface;

// Creates a new surface, which the caller owns. `faces` has a face for each edge: the one that the patch continues there.
QUARNET_API Velt::ErrorStatus vxdbCreatePatchSurface(const VxArray<VxDbFullSubentPath>& edges,
                                                     const VxArray<VxDbFullSubentPath>& faces,
                                                     const VxArray<VxDbObjectId>& constraints, int continuity,
                                                     double bulge, VxDbSurface*& surface);
QUARNET_API Velt::ErrorStatus vxdbCreatePatchSurface(const VxArray<VxDbObjectId>& curves,
                                                     const VxArray<VxDbObjectId>& constraints, VxDbSurface*& surface);

// Rebuilds a patch in an existing surface. `curves` are only used if the profile has no edges. boundary, if not null,
// returns what the kernel has used as the boundary: edges, which their bodies own, or wires, which the caller owns.
QUARNET_API Velt::ErrorStatus vxdbUpdatePatchSurface(const VxDb3dProfileData* profile,
                                                     const VxArray<VxDbEntity*>& curves,
                                                     const VxArray<VxDbEntity*>& constraints, int continuity,
                                                     double bulge, VxDbSurface* surface,
                                                     VxArray<ENTITY*>* boundary = nullptr);
