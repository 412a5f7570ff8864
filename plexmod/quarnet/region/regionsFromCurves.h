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

// Adds the new regions, which are in no database and the caller's, to the set, and for each the entities of a drawing
// that it was made from. InvalidInput when there is none, or when one of the loops gives none. The messages tell what
// became of the curves.
QUARNET_API Velt::ErrorStatus createRegionsFromEntities(const VxRxSet* curves, bool showMessages, VxRxSet& regions,
                                                        std::multimap<VxDbObject*, VxDbObject*>& sourcesOfRegion);

// Unless the caller is a program, the curves that went into regions are erased where the host's settings say so. It is
// one until told otherwise.
QUARNET_API void setIsCalledFromApi(bool fromApi);

// The same for programs. Also takes one region, which is copied, and one 2D solid whose outline crosses itself, which
// makes two triangles.
Velt::ErrorStatus createRegionsFromCurves(const VxRxSet& curves, VxRxSet& regions);
using RegionOwners = std::vector<std::unique_ptr<VxDbRegion>>;
Velt::ErrorStatus createRegionsFromCurves(const std::vector<const VxDbEntity*>& curves, RegionOwners& regions);
// The first one of a single entity; null, with status 0, when it bounds none.
Velt::ErrorStatus createRegionFromCurve(const VxDbEntity& curve, std::unique_ptr<VxDbRegion>& region);

// The region inside one closed flat curve; none, with status 0, when the curve crosses itself. KernelFailure for other
// curves.
QUARNET_API Velt::ErrorStatus convertEntity2Region(VxDbEntity* entity, bool postToDatabase, bool, VxDbRegion*& region);
