// parts.h
//
// Edges and faces of solids and surfaces.
//
//   const VxDbSubentId foot = edgeNear(solid, {10, 0, 4});
//   check(filletEdges(solid, {foot}, 3));
//   check(filletEdges(solid, edgesOf(solid, [](const auto& edge) { return edge.getMidPoint().z > 9; }), 1));
//
// An id is a number within the present body. After a change of the body it can stand for another edge or face, so search again by
// point, or keep a lasting id:
//
//   const auto hole = lastingId(solid, faceAt(solid, {5, 0, 0}));
//   check(setStepValue(solid, 1, L"Length", 60.0));
//   for (const VxDbSubentId& face : presentIds(solid, hole))
//     check(solid.setSubentColor(face, VxCmColor::fromIndex(1)));
#pragma once

#include "assocPersSubent.h"
#include "dbTypes.h"
#include "geBase.h"
#include "kelTopo.h"

#include <functional>
#include <memory>
#include <vector>

class VxDb3dSolid;
class VxDbSurface;

using LastingId = std::unique_ptr<VxDbAssocPersSubentId>;

// Find an edge or a face by a point, as users do by a click. Both return a null id if there is none.

// Returns the edge that is nearest to the point.
VxDbSubentId edgeNear(VxDb3dSolid& solid, const VxGePoint3d& point);
VxDbSubentId edgeNear(VxDbSurface& surface, const VxGePoint3d& point);

// Returns the face that contains the point.
VxDbSubentId faceAt(VxDb3dSolid& solid, const VxGePoint3d& point);
VxDbSubentId faceAt(VxDbSurface& surface, const VxGePoint3d& point);

// Returns the edges for which `isWanted` returns true, or all edges without it. kelTopo.h declares VxKelEdge.
std::vector<VxDbSubentId> edgesOf(
  VxDb3dSolid& solid, const std::function<bool(const VxModeler::Topo::VxKelEdge& edge)>& isWanted = nullptr);
// Returns InvalidInput if there are no edges. If the radius is too large for one of them, the solid stays as it was.
Velt::ErrorStatus filletEdges(VxDb3dSolid& solid, const std::vector<VxDbSubentId>& edges, double radius);
// Returns the list that functions of solids take: solid.shellBody(pointersTo(openFaces), -2).
VxArray<VxDbSubentId*> pointersTo(std::vector<VxDbSubentId>& ids);

// Returns an id by which presentIds finds the edge or face again. Null if the solid or surface is in no drawing. The drawing stores
// what the id stands for until id->release(&entity, nullptr) is called.
LastingId lastingId(VxDbEntity& entity, const VxDbSubentId& part);
// Returns several ids if the edge or face was divided, and none if it is gone.
std::vector<VxDbSubentId> presentIds(const VxDbEntity& entity, const LastingId& part);
