// The functions of profiles that deal with the kernel: for the edges of bodies to which a profile refers, and for the
// kernel entity that is made from it.

#include "assocGeomRef.h"
#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "db3dProfileData.h"
#include "dbCurves.h"
#include "dbOpen.h"
#include "kelBase.h"
#include "kelTopo.h"
#include "namingKel.h"
#include "profileWires.h"

using Velt::ErrorStatus;

// --- edges of bodies in a drawing

bool VxDb3dProfileData::set(const VxDbFullSubentPath& path)
{
  // The profile is changed only by the last call, so it stays as it was if false is returned. A
  // path without a subentity stands for the whole entity; any other must lead to an edge.
  const VxDbObjectPointer<VxDbEntity> source(path.leafId());
  EDGE* edge = nullptr;
  if (!source || (!path.subentId().isNull() && getEdgeFromSubent(source.object(), path, edge)))
    return false;
  std::unique_ptr<VxDbEntity> shape(VxDbEdgeRef(path).createEntity());   // transformed if the path leads through blocks
  if (!shape || (edge && !VxDbCurve::cast(shape.get())))
    return false;
  VxArray<FACE*> faces;
  if (edge)
    VxModeler::Query::getAllEdgeFaces(edge, faces, false);
  VxArray<VxDbFullSubentPath> paths, facePaths;
  paths.append(path);
  // With a single adjacent face the choice is clear. With two, nothing here tells which one the
  // profile should follow, so the list stays empty.
  if (faces.length() == 1)
    facePaths.append(VxDbFullSubentPath(
      path.objectIds(), VxDbImpModelerGeometry::getImpModelerGeometry(source.object())->kelSubentId(faces[0])));
  set(shape.release(), paths, facePaths, false);
  return true;
}

// The edge still belongs to the body of the entity, and the caller must not delete it. On failure
// `edge` is null.
ErrorStatus VxDb3dProfileData::getEdgeFromSubent(const VxDbEntity* entity, const VxDbFullSubentPath& path, EDGE*& edge)
{
  VxDbImpModelerGeometry* const owner = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  const bool isEdge = owner && path.subentId().type() == VxDb::kEdgeSubentType;
  edge = isEdge ? static_cast<EDGE*>(owner->internalSubentPtr(path.subentId())) : nullptr;
  return edge ? Velt::Ok : Velt::InvalidInput;
}

// An edge between two faces is listed once for each: two squares with a common side give 8 paths
// for 7 edges. A curve gives one path with a null subentity.
void VxDb3dProfileData::getAllSubentPaths(const VxDbObjectId& id, VxArray<VxDbFullSubentPath>& paths)
{
  paths.removeAll();
  const VxDbObjectPointer<VxDbEntity> source(id);
  if (VxDbCurve::cast(source.object()))
    paths.append(VxDbFullSubentPath(id, VxDbSubentId()));
  const BodyKind kind = bodyKindOf(source.object());
  if (kind == BodyKind::None || kind == BodyKind::Body)
    return;
  VxDbImpModelerGeometry& owner = *VxDbImpModelerGeometry::getImpModelerGeometry(source.object());
  const VxDbKelBodyLockGuard lock(owner);
  VxArray<FACE*> faces;
  if (lock.body())
    VxModeler::Query::getAllFaces(lock.body(), faces, false);
  for (const FACE* const face : faces)
  {
    std::vector<EDGE*> edges;
    PersSubentNaming::KELInterface::getAllFaceEdges(face, edges);
    for (const EDGE* const edge : edges)
      paths.append(VxDbFullSubentPath(id, owner.kelSubentId(edge)));
  }
}

// --- the kernel entity of a profile

ErrorStatus VxDb3dProfileData::setKelEntity(ENTITY* entity)
{
  m_kelEntity = entity;
  if (!entity)
    return Velt::Ok;
  // The lists refer to the previous kernel entity or bodies.
  forgetEdges();
  // For edges of bodies the lists come from these bodies, not from `entity`. They must have one
  // entry for each path, as callers match them by index.
  if (isEdge())
  {
    const bool isComplete = !makeEdgeListInPlace(m_paths, m_facePaths, m_edges, m_coedges, m_bodiesInPlace) &&
                            m_edges.length() == m_paths.length() && m_coedges.length() == m_paths.length();
    return isComplete ? Velt::Ok : Velt::InvalidInput;
  }
  VxArray<EDGE*> edges;
  // The cast to BODY is valid only after this test.
  ErrorStatus status = VxModeler::Query::isEntityBody(entity)
                         ? VxModeler::Query::getAllWireEdges(static_cast<BODY*>(entity), edges, false)
                         : Velt::InvalidInput;
  if (!status)
    status = edges.isEmpty() ? Velt::KernelFailure : VxModeler::Query::orderWireEdges(edges);
  if (status)
    return status;
  // Both lists grow together, so an edge and its coedge have the same index.
  for (EDGE* const edge : edges)
  {
    m_edges.append(edge);
    m_coedges.append(VxModeler::Topo::VxKelEdge(edge).getCoedge({}).entity());
  }
  return Velt::Ok;
}

// Matrices that are not orthogonal with uniform scale leave the entity unchanged. Bodies in the
// drawing are not moved.
void VxDb3dProfileData::transformKelEntity(const VxGeMatrix3d& matrix)
{
  if (m_kelEntity && matrix.isUniScaledOrtho())
    VxModeler::Base::transformBody(static_cast<BODY*>(m_kelEntity), matrix);
}

void VxDb3dProfileData::deleteKelEntity()
{
  if (m_kelEntity)
    VxModeler::Base::deleteEntity(m_kelEntity);
  m_kelEntity = nullptr;
  // For a profile that is not made of edges, the lists point into the entity just deleted.
  forgetEdges();
}

void VxDb3dProfileData::forgetEdges()
{
  m_coedges.removeAll();
  m_edges.removeAll();
  // Released after the lists are emptied, since these copies may own edges that were listed.
  m_bodiesInPlace.clear();
}
