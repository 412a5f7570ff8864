// patchSurfaces.h
//
// Surfaces that fill a closed boundary: edges of bodies, whose faces they can continue, or curves. They also pass through
// constraints, curves and points.
//
// Continuity counts where the boundary is made of edges: 0 ends at them, anything above joins their faces smoothly. The
// more bulge, the higher the patch stands where it leaves them. Constraints that cannot be opened are passed over.
// Cancelled when the user breaks off.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

class ENTITY;
class VxDb3dProfileData;
class VxDbEntity;
class VxDbSurface;

// A new surface, the caller's. One face for each edge tells which side of it counts.
QUARNET_API Velt::ErrorStatus vxdbCreatePatchSurface(const VxArray<VxDbFullSubentPath>& edges,
                                                     const VxArray<VxDbFullSubentPath>& faces,
                                                     const VxArray<VxDbObjectId>& constraints, int continuity,
                                                     double bulge, VxDbSurface*& surface);
QUARNET_API Velt::ErrorStatus vxdbCreatePatchSurface(const VxArray<VxDbObjectId>& curves,
                                                     const VxArray<VxDbObjectId>& constraints, VxDbSurface*& surface);

// Gives a surface a new shape. A profile of edges comes before the curves. boundary, where it is given, becomes what the
// kernel was given: edges of others, or wires that are the caller's.
QUARNET_API Velt::ErrorStatus vxdbUpdatePatchSurface(const VxDb3dProfileData* profile,
                                                     const VxArray<VxDbEntity*>& curves,
                                                     const VxArray<VxDbEntity*>& constraints, int continuity,
                                                     double bulge, VxDbSurface* surface,
                                                     VxArray<ENTITY*>* boundary = nullptr);
