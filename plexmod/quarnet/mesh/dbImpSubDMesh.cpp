/*
 * Keeps an editable polygon mesh and the smooth mesh subdivided from it at the current level. Most
 * edits pass through change(), which edits a clone, subdivides it and takes it over only if both
 * succeed, so that a failure leaves the plain mesh, its level and its property records as they
 * were. Edits that replace faces carry the records along as tags on the faces. During a drag,
 * transformBy starts each time from a copy made at the beginning, and dragStatus finally puts that
 * copy's mesh back.
 */
#include "dbImpSubDMesh.h"

#include "hostHelpers.h"
#include "meshPreferences.h"

using Velt::ErrorStatus;

namespace {

// Affects only smooth meshes that are made after initPSCInternalUse; it is never cleared.
bool hostUsesSmoothing = false;

// Attaches to each face that has properties the key of its record, as a value that the subdivision library passes on to all faces
// made from that face. No key is 0, so 0 means that a face has no properties.
ErrorStatus tagFaces(ZqSdPolygonMesh& mesh, const VxDbSubDMeshSubentRecords& records, int& tags)
{
  // The clone tagged in an earlier edit may have become the current mesh, so its arrays are
  // dropped first.
  mesh.deletePerFaceDataArrays();
  const Int64 none = 0;
  if (const ErrorStatus status = mesh.addPerFaceDataArray(&none, sizeof none, tags))
    return status;
  // Records of edges and vertices get no tag, so a change of kind kFaces drops them.
  for (const auto& [key, properties] : records)
    if (MeshKey::typeOf(key) == kSdFace)
      mesh.setPerFaceData(&key, tags, int(MeshKey::indexOf(key)));
  return Velt::Ok;
}

// Builds new records from the tags that the edited faces carry. If a face with a record was split
// into faces 8 to 11, each of these four gets its own record with the same properties.
VxDbSubDMeshSubentRecords recordsByTags(const ZqSdPolygonMesh& mesh, const VxDbSubDMeshSubentRecords& old, int tags)
{
  VxDbSubDMeshSubentRecords records;
  for (int face = 0; face < mesh.faceCount(); ++face)
  {
    Int64 key = 0;
    if (!mesh.getPerFaceData(&key, tags, face) || key == 0)
      continue;
    if (const auto found = old.find(key); found != old.end())
      records.emplace_hint(records.end(), MeshKey::of(kSdFace, face), found->second);
  }
  return records;
}

ErrorStatus select(ZqSdPolygonMesh& mesh, const VxArray<VxDbFullSubentPath>& parts)
{
  // refineFaces relies on this to refuse a list that contains no face.
  if (parts.isEmpty())
    return Velt::InvalidInput;
  // One list for each type, indexed by its distance from kSdFace. This needs the types from
  // kSdFace to kSdVertex to be consecutive. All parts are checked before the selection of the mesh
  // is touched.
  VxArray<int> indices[3];
  for (const VxDbFullSubentPath& path : parts)
  {
    const VxDbSubentId& id = path.subentId();
    if (id.type() < kSdFace || id.type() > kSdVertex)
      return Velt::WrongSubentType;
    if (!VxDbImpSubDMesh::isPartOf(mesh, id))
      return Velt::InvalidInput;
    indices[id.type() - kSdFace].append(int(id.index()));
  }
  mesh.clearSelectionSet();
  for (int type = kSdFace; type <= kSdVertex; ++type)
    if (const ErrorStatus status = mesh.appendToSelectionSet(type, indices[type - kSdFace]))
      return status;
  return Velt::Ok;
}

}   // namespace

bool initPSCInternalUse()
{
  return hostUsesSmoothing = true;
}

VxDbImpSubDMesh::VxDbImpSubDMesh(VxDbSubDMesh* self) : VxDbImpEntity(self)
{}
VxDbImpSubDMesh::~VxDbImpSubDMesh() = default;

// --- the whole mesh

void VxDbImpSubDMesh::resetMesh()
{
  // Leaves m_level alone; create and copyFrom set it themselves.
  m_partEntities.clear();
  m_conversions.clear();
  m_drawables.reset();
  m_records.clear();
  m_mesh.reset();
  m_smoothMesh.reset();
}

std::unique_ptr<ZqSdSubDMesh> VxDbImpSubDMesh::newSmoothMesh() const
{
  constexpr int kAlgorithm = 1;
  std::unique_ptr<ZqSdSubDMesh> made(ZqSdCreateSubDMesh(kAlgorithm));
  if (made)
  {
    made->setSubdivisionFlag(m_subdivisionFlag);
    made->setProcessFlag(hostUsesSmoothing);
  }
  return made;
}

// Builds and smooths the new mesh in local objects, so a failure leaves the present one untouched.
// The level is checked before subdividing, because each level multiplies the faces by four.
ErrorStatus VxDbImpSubDMesh::create(int level, const Builder& build)
{
  assertWriteEnabled();
  auto made = std::make_unique<ZqSdPolygonMesh>();
  std::unique_ptr<ZqSdSubDMesh> smooth = newSmoothMesh();
  ErrorStatus status = smooth ? build(*made) : Velt::OutOfMemory;
  if (!status)
    status = checkSubdLevel(*made, level);
  if (!status)
    status = smooth->subdivide(*made, level);
  if (status)
    return status;
  resetMesh();
  shapeChanged();
  m_mesh = std::move(made);
  m_smoothMesh = std::move(smooth);
  m_level = level;
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::checkSubdLevel(const ZqSdPolygonMesh& mesh, int level) const
{
  if (level < 0 || level > MeshPreferences::maxLevel())
    return Velt::NotApplicable;
  constexpr int kBeyondAllLimits = 16;   // 4^16 smooth faces for each plain one
  // The shift is twice the level: 6 faces at level 3 give 6 << 6 = 384. As it is at most 32, the
  // product of an int count cannot overflow Int64.
  const Int64 faces = Int64(mesh.faceCount()) << 2 * std::min(level, kBeyondAllLimits);
  return faces > MeshPreferences::maxSmoothFaces() ? Velt::SizeOutOfRange : Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::copyFrom(const VxRxObject* source)
{
  // Otherwise resetMesh would empty the source before it is copied.
  if (source == self())
    return Velt::Ok;
  assertWriteEnabled();
  const VxDbSubDMesh* other = VxDbSubDMesh::cast(source);
  if (!other)
    return Velt::InvalidInput;
  const VxDbImpSubDMesh& from = *other->imp();
  resetMesh();
  shapeChanged();
  if (const ErrorStatus status = setPropertiesFrom(other, true))
    return status;
  // Must be set before takeMesh, which subdivides at this level.
  m_level = from.m_level;
  m_records = from.m_records;
  return from.m_mesh ? takeMesh(from.meshArrays()) : Velt::Ok;
}

VxDbImpSubDMesh::MeshArrays VxDbImpSubDMesh::meshArrays() const
{
  return m_mesh ? MeshArrays{m_mesh->vertices(), m_mesh->faceList(), m_mesh->edges(), m_mesh->creases()} : MeshArrays();
}

// Smooths the mesh at the current level. A mesh with too many faces for that level is accepted without a smooth shape: it was saved
// or copied in that state, and refusing it would lose it.
ErrorStatus VxDbImpSubDMesh::takeMesh(const MeshArrays& arrays)
{
  m_mesh = std::make_unique<ZqSdPolygonMesh>();
  m_smoothMesh = newSmoothMesh();
  ErrorStatus status = m_smoothMesh ? m_mesh->setMesh(arrays.vertices, arrays.faceList) : Velt::OutOfMemory;
  if (!status)
    status = m_mesh->setEdgeCreaseArray(arrays.edges, arrays.creases);
  if (!status)
    status = m_smoothMesh->subdivide(*m_mesh, m_level);
  return status == Velt::SizeOutOfRange ? Velt::Ok : status;
}

ErrorStatus VxDbImpSubDMesh::checkSubent(const VxDbSubentId& id) const
{
  if (!hasMeshData())
    return Velt::NoMeshData;
  return isPartOf(*m_mesh, id) ? Velt::Ok : Velt::InvalidInput;
}

bool VxDbImpSubDMesh::isPartOf(const ZqSdPolygonMesh& mesh, const VxDbSubentId& id)
{
  return id.index() >= 0 && id.index() < mesh.getNumSubentId(id.type());
}

ErrorStatus VxDbImpSubDMesh::geomExtents(VxDbExtents& extents)
{
  if (!hasShape())
    return Velt::NoMeshData;
  extents = VxDbExtents();
  for (const VxGePoint3d& vertex : m_smoothMesh->vertices())
    extents.addPoint(vertex);
  return Velt::Ok;
}

// --- changes

void VxDbImpSubDMesh::shapeChanged()
{
  // The drawables are not dropped here, because change() can keep them when only some faces have
  // moved.
  m_partEntities.clear();
  m_conversions.clear();
  setFlags(kGeometryModified);
}

ErrorStatus VxDbImpSubDMesh::change(ChangeKind kind, DragUse use, int level, const Builder& edit)
{
  // In a drag, the edit applies to the mesh as it was at the start, so steps do not add up: a move
  // by 5 followed by one by 8 leaves the mesh moved by 8, not 13. Such a step changes this object
  // without asserting that it is open for writing.
  const VxDbImpSubDMesh& start = use == kAlsoInDrags && m_dragStart ? *m_dragStart->imp() : *this;
  if (&start == this)
    assertWriteEnabled();
  if (!hasMeshData() || !start.hasMeshData())
    return Velt::NoMeshData;
  std::unique_ptr<ZqSdPolygonMesh> changed = start.m_mesh->clone();
  if (!changed)
    return Velt::OutOfMemory;

  int tags = -1;
  // The tags must be attached before the edit, since it passes them on to the faces it makes.
  ErrorStatus status = kind == kFaces ? tagFaces(*changed, start.m_records, tags) : Velt::Ok;
  if (!status)
    status = edit(*changed);
  if (!status)
    status = m_smoothMesh->subdivide(*changed, level);
  if (status)
  {
    m_smoothMesh->subdivide(*m_mesh, m_level);   // the failed edit may have overwritten the smooth mesh
    return status;
  }
  // With other kinds the faces keep their numbers, so the records stay valid. In a drag they are
  // taken from the start, like the mesh they belong to.
  if (kind == kFaces)
    m_records = recordsByTags(*changed, start.m_records, tags);
  else if (&start != this)
    m_records = start.m_records;
  // `changed` is empty from here on, so its tags must have been read before.
  m_mesh = std::move(changed);
  // With new faces or another level, the drawn ranges no longer match the smooth mesh and are
  // dropped as a whole.
  if (kind == kFaces || level != m_level)
    m_drawables.reset();
  else
    reportAffectedFaces(*m_mesh, 2);
  m_level = level;
  shapeChanged();
  return Velt::Ok;
}

// Reports the changed faces to the ranges in which a large mesh is drawn. A moved vertex also changes the smooth faces around its
// neighbours, so the selection grows by two rings of faces.
void VxDbImpSubDMesh::reportAffectedFaces(ZqSdPolygonMesh& mesh, int rounds)
{
  if (!m_drawables)
    return;
  // Both calls return a status, in which 0 means success. If the affected faces cannot be found or
  // reported, all drawables are dropped instead.
  const bool isKnown = !mesh.updateAffectedFaces() && !mesh.dilateAffectedFaces(rounds);
  if (!isKnown || !m_drawables->reportModified(mesh.affectedFaces()))
    m_drawables.reset();
}

ErrorStatus VxDbImpSubDMesh::changeSelected(const VxArray<VxDbFullSubentPath>& parts, ChangeKind kind, DragUse use,
                                            const Builder& edit)
{
  // The selection is made in the clone, so rejected parts do not disturb the selection of m_mesh.
  return change(kind, use, [&](ZqSdPolygonMesh& mesh) {
    const ErrorStatus status = select(mesh, parts);
    return status ? status : edit(mesh);
  });
}

ErrorStatus VxDbImpSubDMesh::raiseLevel()
{
  // The edit changes nothing and only checks the new level, before change() subdivides at it.
  // m_level still has the old value at that time.
  return change(kShape, kNotInDrags, m_level + 1,
                [this](ZqSdPolygonMesh& mesh) { return checkSubdLevel(mesh, m_level + 1); });
}

// Works also from a level above the host's limit, and from one at which the mesh has too many faces to be smoothed.
ErrorStatus VxDbImpSubDMesh::lowerLevel()
{
  // At level 0 the edit refuses before change() could subdivide at level -1. The limits are not
  // checked here, so that a level above them can be left.
  const ErrorStatus status = change(kShape, kNotInDrags, m_level - 1,
                                    [this](ZqSdPolygonMesh&) { return m_level > 0 ? Velt::Ok : Velt::NotApplicable; });
  if (status != Velt::SizeOutOfRange)
    return status;
  // The mesh still has too many faces at the lower level, so only the number changes. If level 5
  // is the highest that can be smoothed, two calls from level 8 just count down to 6, and the
  // third produces a smooth shape.
  --m_level;
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::refine(ZqSdPolygonMesh& mesh)
{
  VxArray<ZqSdEdge> edges;
  VxArray<double> creases;
  // The refined mesh is read back from m_smoothMesh, which therefore needs the subdivision that
  // change() performs afterwards. The creases are set last, as they belong to edges of the new
  // mesh.
  ErrorStatus status = m_smoothMesh->refine(mesh, m_level, edges, creases);
  if (!status)
    status = mesh.setMesh(m_smoothMesh->vertices(), m_smoothMesh->faceList());
  return status ? status : mesh.setEdgeCreaseArray(edges, creases);
}

ErrorStatus VxDbImpSubDMesh::refineAll()
{
  assertWriteEnabled();
  if (!hasMeshData())
    return Velt::NoMeshData;
  if (m_level == 0)
    return Velt::Ok;
  // The new level is 0, because the refined faces replace the smooth ones: 6 faces at level 2
  // become 96 at level 0.
  return change(kFaces, kNotInDrags, 0, [this](ZqSdPolygonMesh& mesh) {
    mesh.clearSelectionSet();
    return refine(mesh);
  });
}

ErrorStatus VxDbImpSubDMesh::refineFaces(const VxArray<VxDbFullSubentPath>& parts)
{
  VxArray<VxDbFullSubentPath> faces;
  for (const VxDbFullSubentPath& path : parts)
    if (path.subentId().type() == kSdFace)
      faces.append(path);
  // At level 0 the faces are only checked and selected. The kind is then kShape, which keeps all
  // records.
  return changeSelected(faces, m_level > 0 ? kFaces : kShape, kNotInDrags,
                        [this](ZqSdPolygonMesh& mesh) { return m_level > 0 ? refine(mesh) : Velt::Ok; });
}

ErrorStatus VxDbImpSubDMesh::mergeFaces(const VxArray<VxDbFullSubentPath>& faces)
{
  // Reset first, so that no earlier count remains if the selection fails before the merge.
  m_invalidSelectionCount = 0;
  return changeSelected(faces, kFaces, kNotInDrags, [this](ZqSdPolygonMesh& mesh) {
    return mesh.mergeFacesUsingSelectionSet(m_invalidSelectionCount);
  });
}

ErrorStatus VxDbImpSubDMesh::getCrease(const VxDbSubentId& id, double& crease) const
{
  // Without mesh data this test is skipped, so that checkSubent reports NoMeshData whatever the
  // type.
  if (hasMeshData() && (id.type() < kSdFace || id.type() > kSdVertex))
    return Velt::WrongSubentType;
  if (const ErrorStatus status = checkSubent(id))
    return status;
  const VxArray<double>& creases = m_mesh->creases();
  if (id.type() == kSdEdge)
  {
    crease = creases[int(id.index())];
    return Velt::Ok;
  }
  VxArray<int> edges;
  m_mesh->getSubentAdjacentEdgeIdxArray(id.type(), id.index(), edges);
  // A face or vertex has a crease only if all its adjacent edges agree. Edges with 2, 2 and 3 give
  // NotApplicable, although `crease` has then been set to 2. Without edges, the result is
  // SdCrease::none.
  crease = edges.isEmpty() ? SdCrease::none : creases[edges.first()];
  for (int edge : edges)
    if (!(creases[edge] == crease))
      return Velt::NotApplicable;
  return Velt::Ok;
}

// --- moving and dragging

ErrorStatus VxDbImpSubDMesh::transformBy(const VxGeMatrix3d& matrix)
{
  VeltInternalServices* host = hostInternalServices();
  // While the host drags parts of entities, the whole mesh stays where it is, and this counts as
  // success.
  if (host && host->dragTransform() && host->dragTransformOfSubents())
    return Velt::Ok;
  if (matrix.det() < 0.0)
    m_drawables.reset();   // a mirroring reverses the order of the vertices in each face
  const ErrorStatus status = change(kShape, kAlsoInDrags, [&](ZqSdPolygonMesh& mesh) {
    mesh.clearSelectionSet();
    const ErrorStatus selected = mesh.selectAllSelectionSet(kSdVertex);
    return selected ? selected : mesh.transform(matrix);
  });
  // The normals and extended data are not reset between drag steps, so transforming them at each
  // step would add the steps up.
  if (status || m_dragStart)
    return status;
  transformVertexNormals(matrix);
  return xDataTransformBy(matrix);
}

void VxDbImpSubDMesh::dragStatus(VxDb::DragStat status)
{
  if (!isResident())
    return;
  if (status == VxDb::kDragStart)
  {
    m_dragStart.reset(VxDbSubDMesh::cast(clone()));
    return;
  }
  if (!m_dragStart)
    return;
  // Any status but kDragStart ends the drag. Emptying m_dragStart makes later transformations
  // start from this object again, and the restored mesh keeps the drag steps from being applied in
  // addition to them.
  const std::unique_ptr<VxDbSubDMesh> start = std::move(m_dragStart);
  VxDbImpSubDMesh& before = *start->imp();
  if (hasMeshData() && before.hasMeshData())
  {
    m_mesh = std::move(before.m_mesh);
    m_smoothMesh->subdivide(*m_mesh, m_level);
  }
  m_records = std::move(before.m_records);
  m_drawables.reset();
  shapeChanged();
}
