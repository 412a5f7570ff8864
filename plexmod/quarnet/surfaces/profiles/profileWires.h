// profileWires.h
//
// Exported functions that convert curves, and edges of bodies, into the wires, edges and coedges that kernel operations
// need, and back.
//
// They append to the lists. After a failure, these keep what was found before. Wires are new bodies, which the caller owns;
// edges and coedges belong to their bodies.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

#include <memory>
#include <vector>

class ENTITY;
class VxDbEntity;
class VxDbObject;
class VxDbSurface;

// KernelFailure if an entity cannot be converted to a wire.
QUARNET_API Velt::ErrorStatus vxdbMakeWireBody(VxDbEntity* entity, VxArray<void*>& wires, VxArray<void*>& edges);
QUARNET_API Velt::ErrorStatus vxdbMakeWireList(const VxArray<VxDbEntity*>& entities, VxArray<void*>& wires,
                                               VxArray<void*>& edges);
// Ignores objects that cannot be opened.
QUARNET_API Velt::ErrorStatus vxdbMakeWireList(const VxArray<VxDbObjectId>& ids, VxArray<void*>& wires,
                                               VxArray<void*>& edges);
// Converts the boundary up to which something is extended. Single curves, and the first and last segment of open polylines,
// are extendable: they may be lengthened to meet it. All other edges are fixed. Ignores entities that cannot be a boundary.
QUARNET_API Velt::ErrorStatus vxdbMakeWireListForExtendBoundary(const VxArray<VxDbEntity*>& entities,
                                                                VxArray<void*>& wires, VxArray<void*>& extendableEdges,
                                                                VxArray<void*>& fixedEdges, bool lengthenSplines);

// If facePaths has a face for each edge, the coedges are those in these faces.
QUARNET_API Velt::ErrorStatus vxdbMakeEdgeList(const VxArray<VxDbFullSubentPath>& edgePaths,
                                               const VxArray<VxDbFullSubentPath>& facePaths, VxArray<void*>& edges,
                                               VxArray<void*>& coedges);
// Like vxdbMakeEdgeList, but with edges where the drawing shows them. Edges within blocks belong to transformed copies of
// their bodies. These are returned, and must exist as long as the edges are used.
using BodiesInPlace = std::vector<std::shared_ptr<ENTITY>>;
Velt::ErrorStatus makeEdgeListInPlace(const VxArray<VxDbFullSubentPath>& edgePaths,
                                      const VxArray<VxDbFullSubentPath>& facePaths, VxArray<void*>& edges,
                                      VxArray<void*>& coedges, BodiesInPlace& copies);
QUARNET_API Velt::ErrorStatus vxdbGetDefaultFaceIdPath(const VxDbFullSubentPath& edgePath,
                                                       VxDbFullSubentPath& facePath);
// Creates a curve from an edge. If the path leads through blocks, the curve is transformed to where these show the edge.
// The caller owns it.
QUARNET_API Velt::ErrorStatus vxdbExtractCurveFromEdge(const VxDbFullSubentPath& edgePath, VxDbEntity*& curve);

// Creates a plain surface with the shape of another one. InvalidInput if that is a plain surface itself.
QUARNET_API Velt::ErrorStatus vxdbConvertToSurface(VxDbSurface* source, VxDbSurface*& newSurface);

QUARNET_API VxDbObjectId vxdbGetActionBodyId(const VxDbObject* object);   // body of the action that made the object
