// parts.h
//
// Edges and faces of solids and surfaces.
//
//   const VxDbSubentId foot = edgeNear(solid, {10, 0, 4});
//   check(filletEdges(solid, {foot}, 3));
//   check(filletEdges(solid, edgesOf(solid, [](const auto& edge) { return edge.getMidPoint().z > 9; }), 1));
#pragma once

#include "dbTypes.h"
#include "geBase.h"
#include "kelTopo.h"

#include <functional>
#include <vector>

class VxDb3dSolid;
class VxDbSurface;

// Find an edge or a face by a point, as users do by a click. Both return a null id if there is none.

// Returns the edge that is nearest to the point.
VxDbSubentId edgeNear(VxDb3dSolid& solid, const VxGePoint3d& point);
VxDbSubentId edgeNear(VxDbSurface& surface, const VxGePoint3d& point);

// Returns the face that contains the point.
VxDbSubentId faceAt(VxDb3dSolid& solid, const VxGePoint3d& point);
VxDbSubentId faceAt(VxDbSurface& surface, const VxGePoint3d& point);

// Returns all edges, or those that are wanted (VxKelEdge in kelTopo.h tells what an edge is like).
std::vector<VxDbSubentId> edgesOf(
  VxDb3dSolid& solid, const std::function<bool(const VxModeler::Topo::VxKelEdge& edge)>& isWanted = nullptr);
// Returns InvalidInput if there are no edges. If the radius is too large for one of them, the solid stays as it was.
Velt::ErrorStatus filletEdges(VxDb3dSolid& solid, const std::vector<VxDbSubentId>& edges, double radius);
