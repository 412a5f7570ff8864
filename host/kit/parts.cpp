/*
 * Finds edges and faces by their geometry and translates them from kernel entities to subentity
 * ids. The lookups by point share one template, which takes the search as a function, so that
 * locking, searching, translating and unlocking stay in one order for solids and surfaces alike.
 * Lasting ids take another path, through a protocol extension of the entity.
 */
#include "parts.h"

#include "rxQuery.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbSurface.h"

namespace {

using VxModeler::Topo::VxKelBody;
using VxModeler::Topo::VxKelEdge;
using VxModeler::Topo::VxKelFace;

// Edges whose distance cannot be found are skipped. Of two edges equally near, the earlier one in
// the body wins.
ENTITY* nearestEdge(const VxKelBody& body, const VxGePoint3d& point)
{
  ENTITY* nearest = nullptr;
  double shortest = 0;
  for (const VxKelEdge& edge : body.getEdges())
  {
    double distance = 0;
    VxGePoint3d closest;
    if (edge.distance(point, distance, closest) && (!nearest || distance < shortest))
    {
      nearest = edge.entity();
      shortest = distance;
    }
  }
  return nearest;
}

// If several faces contain the point, the first one in the body wins.
ENTITY* faceWith(const VxKelBody& body, const VxGePoint3d& point)
{
  for (const VxKelFace& face : body.getFaces())
    if (face.contains(point))
      return face.entity();
  return nullptr;
}

template<class Entity>
VxDbSubentId find(Entity& entity, ENTITY* (*partOf)(const VxKelBody&, const VxGePoint3d&), const VxGePoint3d& point)
{
  // The kernel entity is a plain pointer into the body, so it is translated to an id before the
  // body is unlocked.
  ENTITY* const part = partOf(VxKelBody(entity.getLockedKELBody()), point);
  const VxDbSubentId id = part ? entity.internalSubentId(part) : VxDbSubentId();
  entity.unlockKELBody();
  return id;
}

}   // namespace

VxDbSubentId edgeNear(VxDb3dSolid& solid, const VxGePoint3d& point)
{
  return find(solid, nearestEdge, point);
}

VxDbSubentId edgeNear(VxDbSurface& surface, const VxGePoint3d& point)
{
  return find(surface, nearestEdge, point);
}

VxDbSubentId faceAt(VxDb3dSolid& solid, const VxGePoint3d& point)
{
  return find(solid, faceWith, point);
}

VxDbSubentId faceAt(VxDbSurface& surface, const VxGePoint3d& point)
{
  return find(surface, faceWith, point);
}

std::vector<VxDbSubentId> edgesOf(VxDb3dSolid& solid, const std::function<bool(const VxKelEdge& edge)>& isWanted)
{
  std::vector<VxDbSubentId> edges;
  // An empty function must not be called, hence the test before it.
  for (const VxKelEdge& edge : VxKelBody(solid.getLockedKELBody()).getEdges())
    if (!isWanted || isWanted(edge))
      edges.push_back(solid.internalSubentId(edge.entity()));
  solid.unlockKELBody();
  return edges;
}

Velt::ErrorStatus filletEdges(VxDb3dSolid& solid, const std::vector<VxDbSubentId>& edges, double radius)
{
  // A copy, because pointersTo needs ids that can be changed. It must live until filletEdges
  // returns. The single radius serves all edges.
  std::vector<VxDbSubentId> ids = edges;
  VxArray<double> radii, noSetbacks;
  radii.append(radius);
  return solid.filletEdges(pointersTo(ids), radii, noSetbacks, noSetbacks);
}

// The pointers lead into `ids` itself, so they hold only while that vector lives and does not
// grow.
VxArray<VxDbSubentId*> pointersTo(std::vector<VxDbSubentId>& ids)
{
  VxArray<VxDbSubentId*> pointers;
  for (VxDbSubentId& id : ids)
    pointers.append(&id);
  return pointers;
}

LastingId lastingId(VxDbEntity& entity, const VxDbSubentId& part)
{
  // Without the protocol extension the result is null, which presentIds accepts and answers with
  // an empty list.
  auto* const parts = vxrxCast<VxDbAssocPersSubentIdPE>(entity.queryX(VxDbAssocPersSubentIdPE::desc()));
  return LastingId(parts ? parts->createNewPersSubent(&entity, nullptr, VxDbCompoundObjectId(), part) : nullptr);
}

std::vector<VxDbSubentId> presentIds(const VxDbEntity& entity, const LastingId& part)
{
  VxArray<VxDbSubentId> ids;
  if (part)
    part->getTransientSubentIds(&entity, nullptr, ids);
  return {ids.begin(), ids.end()};
}
