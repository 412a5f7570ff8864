// regionsFromCurves.h
//
// Creates regions from the areas that curves enclose: one for each closed curve, and one for each loop of open curves that meet at
// their ends (curveLoops.h). Skips curves that cannot bound a region.
#pragma once

#include "quarnetApi.h"
#include "veltStatus.h"

#include <map>
#include <memory>
#include <vector>

class VxDbEntity;
class VxDbObject;
class VxDbRegion;
class VxRxSet;

// Adds new regions to the set. They are in no database and belong to the caller. sourcesOfRegion maps each region to the entities
// of the drawing from which it was made. InvalidInput if there is no region, or if any loop gives none. With showMessages, the
// result is reported to the user.
QUARNET_API Velt::ErrorStatus createRegionsFromEntities(const VxRxSet* curves, bool showMessages, VxRxSet& regions,
                                                        std::multimap<VxDbObject*, VxDbObject*>& sourcesOfRegion);

// Says whether regions are made for a program, which is assumed by default, or for a command of the user. In the latter case, the
// curves that have become regions are erased if the host's settings say so.
QUARNET_API void setIsCalledFromApi(bool fromApi);

// The same for programs. Also takes one region, which is copied, and one 2D solid whose outline crosses itself, which
// makes two triangles.
Velt::ErrorStatus createRegionsFromCurves(const VxRxSet& curves, VxRxSet& regions);
using RegionOwners = std::vector<std::unique_ptr<VxDbRegion>>;
Velt::ErrorStatus createRegionsFromCurves(const std::vector<const VxDbEntity*>& curves, RegionOwners& regions);
// Returns the first region that a single entity bounds. If there is none, `region` is null and the status Ok.
Velt::ErrorStatus createRegionFromCurve(const VxDbEntity& curve, std::unique_ptr<VxDbRegion>& region);

// Creates the region inside a closed planar curve. If the curve intersects itself, `region` is null and the status Ok.
// KernelFailure for other curves.
QUARNET_API Velt::ErrorStatus convertEntity2Region(VxDbEntity* entity, bool postToDatabase, bool, VxDbRegion*& region);
