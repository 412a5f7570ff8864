// Picking, highlighting, moving and deleting single faces, edges and vertices of a mesh.

#include "dbImpSubDMesh.h"
#include "hostHelpers.h"
#include "subDMeshSubentGrip.h"

using Velt::ErrorStatus;

// --- markers

namespace {

// Must stay outside the range of the real subentity types, since getGsMarkersAtSubentPath
// recognizes it before it checks that range.
constexpr int kFaceWithEdges = 100;   // the subentity type under which a face is highlighted together with its edges

}   // namespace

ErrorStatus VxDbImpSubDMesh::getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d&, const VxGeMatrix3d&,
                                                      int& count, VxDbFullSubentPath*& paths, int, const VxDbObjectId*)
{
  // Set first, so that each error return leaves the caller without an array.
  count = 0;
  paths = nullptr;
  if (!m_mesh || m_drawnAsLiveSection)
    return Velt::NoMeshData;
  // Markers are the same keys that identify parts in m_records, so type and index can be read
  // straight from the number.
  const VxDbSubentId marked = MeshKey::subentOf(marker);
  if (type < kSdFace || type > kSdVertex || !isPartOf(*m_mesh, marked))
    return Velt::WrongSubentType;
  VxArray<int> indices;
  // A marker of the requested type stands for itself. An edge marker also answers a request for
  // faces: an edge between two faces gives two paths. Other combinations find nothing and are
  // refused.
  if (marked.type() == type)
    indices.append(int(marked.index()));
  else if (type == kSdFace && marked.type() == kSdEdge)
    m_mesh->getSubentAdjacentFaceIdxArray(kSdEdge, marked.index(), indices);
  if (indices.isEmpty())
    return Velt::WrongSubentType;
  // The caller becomes the owner and must free it with delete[].
  paths = new VxDbFullSubentPath[size_t(indices.length())];
  for (const int index : indices)
    paths[count++] = VxDbFullSubentPath(objectId(), VxDbSubentId(type, index));
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers)
{
  const VxDbSubentId& id = path.subentId();
  const bool isWithEdges = id.type() == kFaceWithEdges;
  if (!isWithEdges && (id.type() < kSdFace || id.type() > kSdVertex))
    return Velt::WrongSubentType;
  VeltInternalServices* const host = hostInternalServices();
  // The edges are added if the path asks for them through the special type, or if the host wants
  // them for an ordinary face. A quadrilateral then gives five markers: four edges, then the face.
  if (m_mesh && (isWithEdges || (id.type() == kSdFace && host && host->faceMarkersIncludeEdges(path))))
  {
    VxArray<int> edges;
    m_mesh->getSubentAdjacentEdgeIdxArray(kSdFace, id.index(), edges);
    for (const int edge : edges)
      markers.append(MeshKey::of(kSdEdge, edge));
  }
  // The special type is turned back into that of a face, as no part has a marker under
  // kFaceWithEdges.
  markers.append(MeshKey::of(isWithEdges ? int(kSdFace) : id.type(), id.index()));
  return Velt::Ok;
}

namespace {

// Faces are exchanged for the type that includes their edges; edges and vertices pass unchanged.
// Highlighting and its removal must both use this, or the edges of a face would stay highlighted.
VxDbFullSubentPath highlightedPath(const VxDbFullSubentPath& path)
{
  const VxDbSubentId& id = path.subentId();
  return id.type() == kSdFace ? VxDbFullSubentPath(path.objectIds(), VxDbSubentId(kFaceWithEdges, id.index())) : path;
}

}   // namespace

ErrorStatus VxDbImpSubDMesh::highlight(const VxDbFullSubentPath& path, bool all)
{
  return VxDbImpEntity::highlight(highlightedPath(path), all);
}

ErrorStatus VxDbImpSubDMesh::unhighlight(const VxDbFullSubentPath& path, bool all)
{
  return VxDbImpEntity::unhighlight(highlightedPath(path), all);
}

// --- grips. During a drag they stay at their positions from before it.

bool VxDbImpSubDMesh::cloneMeForDragging()
{
  return globalsOf(this)->cloneForDragging;
}

ErrorStatus VxDbImpSubDMesh::getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds)
{
  if (m_dragStart)
    return m_dragStart->imp()->getGripPoints(points, snapModes, geomIds);
  VxDbExtents extents;
  if (const ErrorStatus status = geomExtents(extents))
    return status;
  // The one grip of the whole mesh is the center of its extents: corners (0,0,0) and (4,2,6) give
  // (2,1,3).
  points.append(extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2.0);
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  // There is a single grip, so it matters only whether it was chosen, not which index was passed.
  return indices.isEmpty() ? Velt::Ok : transformBy(VxGeMatrix3d::translation(offset));
}

ErrorStatus VxDbImpSubDMesh::getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                                       double, int, const VxGeVector3d&, int flags)
{
  const VxDbImpSubDMesh& shown = m_dragStart ? *m_dragStart->imp() : *this;
  const VxDbSubentId& id = path.subentId();
  // A part that does not exist simply has no grips, which is not reported as an error.
  if (!shown.hasShape() || !isPartOf(*shown.m_mesh, id))
    return Velt::Ok;
  const ZqSdPolygonMesh& mesh = *shown.m_mesh;
  const ZqSdSubDMesh& smoothMesh = *shown.m_smoothMesh;
  const int index = int(id.index());
  VxGePoint3d point;
  VxGeVector3d direction;
  if (id.type() == kSdFace)
  {
    if (smoothMesh.pointOfFace(index, point))
      return Velt::Ok;
    direction = mesh.normals()[index];
  }
  else if (id.type() == kSdEdge)
  {
    if (smoothMesh.pointOfEdge(index, point))
      return Velt::Ok;
    const ZqSdEdge& edge = mesh.edges()[index];
    // The ends of an original edge index the smooth mesh directly, because its vertex list begins
    // with the vertices of the original mesh. getStretchPoints depends on the same order.
    direction = smoothMesh.vertices()[edge.second] - smoothMesh.vertices()[edge.first];
  }
  else
    point = smoothMesh.vertices()[index];

  auto grip = std::make_unique<VxDbGripData>();
  grip->flags |= VxDbGripData::kMoves;
  grip->point = point;
  // The mesh keeps its own grip object for the part, unless the caller asks for positions alone.
  // It is built before the release below, while the data is still held here.
  if (flags != VxDbGripData::kPointsOnly)
    m_grips.push_back(std::make_unique<VxDbSubDMeshSubentGrip>(*grip, id, direction));
  grips.append(grip.release());
  return Velt::Ok;
}

void VxDbImpSubDMesh::subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path)
{
  if (status != VxDb::kGripsToBeDeleted)
    return;
  // Each call removes one entry, the first for this part. If grips were requested twice, the
  // second entry remains until its own notice arrives.
  const auto gone =
    std::find_if(m_grips.begin(), m_grips.end(), [&](const auto& grip) { return grip->subentId() == path.subentId(); });
  if (gone != m_grips.end())
    m_grips.erase(gone);
}

ErrorStatus VxDbImpSubDMesh::moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths,
                                                         const VxArray<void*>&, const VxGeVector3d& offset, int)
{
  return transformSubentPathsBy(paths, VxGeMatrix3d::translation(offset));
}

ErrorStatus VxDbImpSubDMesh::transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths,
                                                    const VxGeMatrix3d& matrix)
{
  // Grip moves and stretching end here as well. The change is allowed during drags, unlike
  // deletion, and is marked as one of shape.
  return changeSelected(paths, kShape, kAlsoInDrags,
                        [&](ZqSdPolygonMesh& mesh) { return mesh.transformSelection(matrix); });
}

ErrorStatus VxDbImpSubDMesh::getStretchPoints(VxGePoint3dArray& points)
{
  if (m_dragStart)
    return m_dragStart->imp()->getStretchPoints(points);
  if (!hasShape())
    return Velt::NoMeshData;
  // One point per original vertex, in order, at its place on the smooth surface. moveStretchPoints
  // uses the positions in this list as vertex numbers, so no point may be left out.
  for (int vertex = 0; vertex < m_mesh->vertices().length(); ++vertex)
    points.append(m_smoothMesh->vertices()[vertex]);
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  VxArray<VxDbFullSubentPath> vertices;
  for (const int index : indices)
    vertices.append(VxDbFullSubentPath(objectId(), VxDbSubentId(kSdVertex, index)));
  return transformSubentPathsBy(vertices, VxGeMatrix3d::translation(offset));
}

// --- deleting and exploding

// Deletes the selected faces and all faces at the selected edges and vertices. Erases the mesh if no face would be
// left.
ErrorStatus VxDbImpSubDMesh::deleteSubentPaths(const VxArray<VxDbFullSubentPath>& paths)
{
  bool isNothingLeft = false;
  const ErrorStatus status = changeSelected(paths, kFaces, kNotInDrags, [&](ZqSdPolygonMesh& mesh) {
    if (const ErrorStatus selected = mesh.updateAffectedFaces())
      return selected;
    // Opposite corners of a cube touch three faces each, together all six, so selecting these two
    // vertices erases the whole mesh.
    isNothingLeft = mesh.affectedFaces().length() == mesh.faceCount();
    // The error makes the change end without a result. It does not reach the caller, because the
    // erasure below replaces it.
    return isNothingLeft ? Velt::NotApplicable : mesh.deleteAffectedFaces();
  });
  return isNothingLeft ? self()->erase() : status;
}

ErrorStatus VxDbImpSubDMesh::explode(VxDbVoidPtrArray& entities)
{
  if (!hasShape())
    return Velt::NoMeshData;
  // Each face is first made into a polyface mesh, which then adds its pieces to the list. Those
  // meshes stay in m_partEntities and are not handed out. A face that cannot be built is skipped,
  // and the others are still exploded.
  for (int face = 0; face < m_mesh->faceCount(); ++face)
    if (VxDbEntity* part = nullptr; !getSubentEntity(VxDbSubentId(kSdFace, face), part))
      part->explode(entities);
  return Velt::Ok;
}
