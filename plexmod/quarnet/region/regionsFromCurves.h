// regionsFromCurves.h
//
// Regions of everything that curves enclose. Closed curves make one each; open ones that meet at their ends make one for
// each loop (curveLoops.h). Curves that cannot bound a region are passed over.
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

// Adds new regions to the set; they are in no database, and the caller's. sourcesOfRegion gets the entities of a drawing from which
// each of them was made. InvalidInput if there is no region, or if a loop yields none. The messages report what has become of the
// curves.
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
// Returns the first region that a single entity bounds. Null, with status 0, if it bounds none.
Velt::ErrorStatus createRegionFromCurve(const VxDbEntity& curve, std::unique_ptr<VxDbRegion>& region);

// The region inside one closed flat curve; none, with status 0, when the curve crosses itself. KernelFailure for other
// curves.
QUARNET_API Velt::ErrorStatus convertEntity2Region(VxDbEntity* entity, bool postToDatabase, bool, VxDbRegion*& region);
