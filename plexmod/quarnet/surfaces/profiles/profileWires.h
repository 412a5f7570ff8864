// profileWires.h
//
// What kernel operations take: wires of curves, edges and coedges of bodies, and the way back. Other modules call these.
//
// Lists are appended to, and keep what was found before a failure. Wires are new bodies, the caller's; edges and coedges
// belong to the body that has them.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

#include <memory>
#include <vector>

class ENTITY;
class VxDbEntity;
class VxDbObject;
class VxDbSurface;

// KernelFailure for what has no wire.
QUARNET_API Velt::ErrorStatus vxdbMakeWireBody(VxDbEntity* entity, VxArray<void*>& wires, VxArray<void*>& edges);
QUARNET_API Velt::ErrorStatus vxdbMakeWireList(const VxArray<VxDbEntity*>& entities, VxArray<void*>& wires,
                                               VxArray<void*>& edges);
// Objects that cannot be opened are passed over.
QUARNET_API Velt::ErrorStatus vxdbMakeWireList(const VxArray<VxDbObjectId>& ids, VxArray<void*>& wires,
                                               VxArray<void*>& edges);
// The boundary up to which something is extended. Single curves and the outer segments of open polylines may be
// lengthened to meet it, everything else is fixed. What is no boundary is passed over.
QUARNET_API Velt::ErrorStatus vxdbMakeWireListForExtendBoundary(const VxArray<VxDbEntity*>& entities,
                                                                VxArray<void*>& wires, VxArray<void*>& extendableEdges,
                                                                VxArray<void*>& fixedEdges, bool lengthenSplines);

// An edge is taken as the border of its face where there is one face for each edge.
QUARNET_API Velt::ErrorStatus vxdbMakeEdgeList(const VxArray<VxDbFullSubentPath>& edgePaths,
                                               const VxArray<VxDbFullSubentPath>& facePaths, VxArray<void*>& edges,
                                               VxArray<void*>& coedges);
// Where the edges are seen: those inside blocks come from copies of their bodies, which live as long as the edges do.
using BodiesInPlace = std::vector<std::shared_ptr<ENTITY>>;
Velt::ErrorStatus makeEdgeListInPlace(const VxArray<VxDbFullSubentPath>& edgePaths,
                                      const VxArray<VxDbFullSubentPath>& facePaths, VxArray<void*>& edges,
                                      VxArray<void*>& coedges, BodiesInPlace& copies);
QUARNET_API Velt::ErrorStatus vxdbGetDefaultFaceIdPath(const VxDbFullSubentPath& edgePath,
                                                       VxDbFullSubentPath& facePath);
// A new curve, the caller's, where the edge is seen: outside the blocks of the path.
QUARNET_API Velt::ErrorStatus vxdbExtractCurveFromEdge(const VxDbFullSubentPath& edgePath, VxDbEntity*& curve);

// A new surface that has the shape of another and knows nothing of how that was made. InvalidInput for one that does
// not either.
QUARNET_API Velt::ErrorStatus vxdbConvertToSurface(VxDbSurface* source, VxDbSurface*& newSurface);

QUARNET_API VxDbObjectId vxdbGetActionBodyId(const VxDbObject* object);   // of the action that made it
