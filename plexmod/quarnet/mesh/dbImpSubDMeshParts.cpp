// Properties of single faces, edges and vertices, entities made from them, and volume, area and ray intersections of
// the smooth mesh.

#include "dbFaces.h"
#include "dbImpSubDMesh.h"
#include "dbPolyline.h"
#include "sdTriangulate.h"

using Velt::ErrorStatus;

// --- properties

const VxDbSubDMeshSubentProperties* VxDbImpSubDMesh::findSubentProperties(Int64 key) const
{
  // Looks the key up without creating a record. The pointer is valid until that record is erased.
  const auto found = m_records.find(key);
  return found == m_records.end() ? nullptr : &found->second;
}

// Drops one kind of property from all parts. A record with nothing left is erased, so m_records
// holds no empty entries after this, and erase supplies the next position because the old iterator
// is no longer valid.
void VxDbImpSubDMesh::removeFromAllSubents(VxDbSubDMeshSubentProperties::Kind kind)
{
  for (auto record = m_records.begin(); record != m_records.end();)
  {
    record->second.remove(kind);
    record = record->second.count() ? std::next(record) : m_records.erase(record);
  }
}

ErrorStatus VxDbImpSubDMesh::setColor(const VxCmColor& color, bool doSubents, VxDbDatabase* database)
{
  assertWriteEnabled();
  // The parts' own colors would otherwise hide the new one, since giveLooksOf lets them override
  // the color of the mesh.
  if (doSubents)
    removeFromAllSubents(VxDbSubDMeshSubentProperties::kColor);
  shapeChanged();
  return VxDbImpEntity::setColor(color, doSubents, database);
}

ErrorStatus VxDbImpSubDMesh::setColorIndex(UInt16 index, bool doSubents)
{
  VxCmColor color;
  const ErrorStatus status = color.setColorIndex(index);
  // An index that the color refuses returns here, before the mesh has been changed.
  return status ? status : setColor(color, doSubents, nullptr);
}

ErrorStatus VxDbImpSubDMesh::setMaterial(const VxDbObjectId& id, bool doSubents)
{
  assertWriteEnabled();
  // Runs first, so if the material is refused the parts keep their own.
  if (const ErrorStatus status = VxDbImpEntity::setMaterial(id, doSubents))
    return status;
  if (doSubents)
    removeFromAllSubents(VxDbSubDMeshSubentProperties::kMaterial);
  shapeChanged();
  return Velt::Ok;
}

// --- entities

ErrorStatus VxDbImpSubDMesh::getFacePlane(const VxDbSubentId& face, VxGePlane& plane) const
{
  if (!hasMeshData())
    return Velt::NoMeshData;
  if (face.type() != kSdFace || !isPartOf(*m_mesh, face))
    return Velt::InvalidInput;
  VxGePoint3d point;
  if (const ErrorStatus status = m_smoothMesh->pointOfFace(int(face.index()), point))
    return status;
  // The point lies on the smooth mesh, while the normal is that of the original face. The plane
  // thus touches the visible surface but keeps the direction of the unsmoothed face.
  plane.set(point, m_mesh->normals()[int(face.index())]);
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::getSubentEntity(const VxDbSubentId& id, VxDbEntity*& entity)
{
  entity = nullptr;
  // The lookup creates an empty slot for a new key, and the builders below fill it through this
  // reference. Later requests for the same part get the same entity.
  std::unique_ptr<VxDbEntity>& kept = m_partEntities[MeshKey::of(id)];
  if (!kept)
  {
    const ErrorStatus status = id.type() == kSdFace     ? buildFacePolyFaceMesh(id.index(), kept)
                               : id.type() == kSdEdge   ? buildEdgePolyline(id.index(), kept)
                               : id.type() == kSdVertex ? buildVertexPoint(id.index(), kept)
                                                        : Velt::InvalidInput;
    if (status)
    {
      // Removes the empty slot again. The reference is invalid after this, so the function must
      // return without using it.
      m_partEntities.erase(MeshKey::of(id));
      return status;
    }
  }
  // The entity still belongs to m_partEntities, so callers must not delete it. subentPtr makes a
  // clone for callers that want their own.
  entity = kept.get();
  return Velt::Ok;
}

VxDbEntity* VxDbImpSubDMesh::subentPtr(const VxDbFullSubentPath& path)
{
  VxDbEntity* kept = nullptr;
  return getSubentEntity(path.subentId(), kept) ? nullptr : VxDbEntity::cast(kept->clone());
}

ErrorStatus VxDbImpSubDMesh::getSubentPathGeomExtents(const VxDbFullSubentPath& path, VxDbExtents& extents)
{
  VxDbEntity* part = nullptr;
  // Whatever the reason for the failure, the caller gets NotApplicable.
  return getSubentEntity(path.subentId(), part) ? Velt::NotApplicable : part->getGeomExtents(extents);
}

ErrorStatus VxDbImpSubDMesh::getSubentClassId(const VxDbFullSubentPath& path, GUID* id)
{
  constexpr GUID kClasses[] = {{0x5D0E3B71, 0x1A9C, 0x4E27, {0x9B, 0x42, 0x6C, 0x85, 0xF1, 0x30, 0xDE, 0x17}},
                               {0x2F84C6A9, 0x7B35, 0x4D10, {0x8E, 0xC3, 0x19, 0xA7, 0x54, 0xEB, 0x02, 0x6D}},
                               {0xB1973E5C, 0x40D8, 0x4FA6, {0xA7, 0x0F, 0xE2, 0x3D, 0x98, 0x61, 0x7C, 0x54}}};
  const int type = path.subentId().type();
  // A null pointer or a type outside the range writes nothing, and the result is still Ok. The
  // table starts with the face type and ends with the vertex type, so its order must follow
  // theirs.
  if (id && type >= kSdFace && type <= kSdVertex)
    *id = kClasses[type - kSdFace];
  return Velt::Ok;
}

// Applies the properties of the mesh first and then those of the part. A part with its own
// material but no color keeps the color of the mesh.
void VxDbImpSubDMesh::giveLooksOf(Int64 part, VxDbEntity& made) const
{
  made.setPropertiesFrom(self());
  const VxDbSubDMeshSubentProperties* const own = findSubentProperties(part);
  if (own && own->color)
    made.setColor(*own->color);
  if (own && own->material)
    made.setMaterial(*own->material);
}

// Makes a polyface mesh of the smooth faces that belong to the face. Faces with more than four corners are divided into
// triangles.
ErrorStatus VxDbImpSubDMesh::buildFacePolyFaceMesh(Int64 face, std::unique_ptr<VxDbEntity>& entity) const
{
  if (const ErrorStatus status = checkSubent(VxDbSubentId(kSdFace, face)))
    return status;
  auto mesh = std::make_unique<VxDbPolyFaceMesh>();
  // Face records number their vertices from 1, hence the added one: corners 0, 1, 2 become 1, 2,
  // 3. If the record refuses a number, that face is left out and the others are still added.
  const auto add = [&mesh](std::initializer_list<int> corners) {
    VxDbFaceRecord record;
    int at = 0;
    for (const int corner : corners)
      if (record.setVertexAt(at++, corner + 1))
        return;
    mesh->appendFaceRecord(record);
  };
  // Limits the smooth mesh to the faces that came from this one. The corner numbers in its list
  // refer to its own vertex selection, which is why the points are fetched in that order and can
  // be indexed directly.
  const VxDbSubDMeshFacesDrawable range(*static_cast<const VxDbSubDMesh*>(self()), *m_smoothMesh, int(face), 1);
  VxGePoint3dArray points;
  if (const ErrorStatus status = m_smoothMesh->positionsOf(range.vertices(), points))
    return status;
  for (const VxGePoint3d& point : points)
    mesh->appendVertex(VxDbPolyFaceMeshVertex(point));
  const VxArray<int>& faces = range.faceList();
  // Steps over the corner count and the corners. For the list 4 0 1 2 3 3 0 2 4 the position goes
  // from 0 to 5 to 9: one quadrilateral, then one triangle.
  for (int at = 0; at < faces.length(); at += faces[at] + 1)
    if (faces[at] == 4)
      add({faces[at + 1], faces[at + 2], faces[at + 3], faces[at + 4]});
    else
      forEachTriangle(points.asArrayPtr(), faces.asArrayPtr() + at, [&](int a, int b, int c) { add({a, b, c}); });
  giveLooksOf(MeshKey::of(kSdFace, face), *mesh);
  // Handed over at the end, so a failure leaves the caller's pointer untouched.
  entity = std::move(mesh);
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::buildVertexPoint(Int64 vertex, std::unique_ptr<VxDbEntity>& entity) const
{
  if (!hasShape())
    return Velt::NoMeshData;
  // Checked against the same array that is indexed below, that of the smooth mesh.
  if (vertex < 0 || vertex >= m_smoothMesh->vertices().length())
    return Velt::InvalidInput;
  entity = std::make_unique<VxDbPoint>(m_smoothMesh->vertices()[int(vertex)]);
  return entity->setPropertiesFrom(self());
}

ErrorStatus VxDbImpSubDMesh::buildEdgePolyline(Int64 edge, std::unique_ptr<VxDbEntity>& entity) const
{
  if (const ErrorStatus status = checkSubent(VxDbSubentId(kSdEdge, edge)))
    return status;
  // Smoothing can divide an edge into several pieces. The chain lists the smooth vertices along
  // it, so the polyline follows the visible curve and not the straight line between the two ends.
  VxArray<int> chain;
  VxGePoint3dArray points;
  if (const ErrorStatus status = m_smoothMesh->edgeChain(int(edge), chain))
    return status;
  if (const ErrorStatus status = m_smoothMesh->positionsOf(chain, points))
    return status;
  auto polyline = std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, points);
  giveLooksOf(MeshKey::of(kSdEdge, edge), *polyline);
  entity = std::move(polyline);
  return Velt::Ok;
}

// --- measures

namespace {

// Sums a function of three points over the triangles of all faces.
template<class F>
double sumOverTriangles(const ZqSdSubDMesh& mesh, F&& amount)
{
  const VxGePoint3d* const points = mesh.vertices().asArrayPtr();
  const VxArray<int>& faces = mesh.faceList();
  double sum = 0.0;
  for (int at = 0; at < faces.length(); at += faces[at] + 1)
    forEachTriangle(points, faces.asArrayPtr() + at,
                    [&](int a, int b, int c) { sum += amount(points[a], points[b], points[c]); });
  return sum;
}

}   // namespace

ErrorStatus VxDbImpSubDMesh::computeVolume(double& volume) const
{
  if (!hasShape())
    return Velt::NoMeshData;
  // The sum below gives a volume only if the surface has no gaps.
  if (!m_mesh->closed)
    return Velt::InvalidInput;
  // Measure from a vertex of the mesh. If the mesh is far from the world origin, rounding errors would otherwise exceed
  // a small volume.
  const VxGePoint3d origin = m_mesh->vertices().first();
  // Adds the signed volumes of tetrahedra between the origin and each triangle. With corners at
  // distance 1 on the three axes, one contributes 1/6. Triangles that face the origin count
  // negatively and cancel what lies outside the mesh, so the sign of the result depends on the
  // order of the corners.
  volume = sumOverTriangles(*m_smoothMesh, [&](const VxGePoint3d& a, const VxGePoint3d& b, const VxGePoint3d& c) {
    return (a - origin).dotProduct((b - origin).crossProduct(c - origin)) / 6.0;
  });
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::computeSurfaceArea(double& area) const
{
  if (!hasShape())
    return Velt::NoMeshData;
  area = sumOverTriangles(*m_smoothMesh, [](const VxGePoint3d& a, const VxGePoint3d& b, const VxGePoint3d& c) {
    // The cross product is the area of a parallelogram, twice that of the triangle: perpendicular
    // sides of 3 and 4 give 12 / 2 = 6. An open mesh is allowed here.
    return (b - a).crossProduct(c - a).length() / 2.0;
  });
  return Velt::Ok;
}

// --- rays

namespace {

// One meeting of the ray with a triangle. The parameter is in multiples of the direction vector,
// which need not have unit length.
struct Hit
{
  int smoothFace;
  double parameter;
  VxGePoint3d point;
};

// Solves start + t * direction = a + u * ab + v * ac. For a = (0,0,0), b = (1,0,0), c = (0,1,0), a
// start of (0.25,0.25,1) and direction (0,0,-1), det is 1, u and v are 0.25 and t is 1: a hit.
bool meetsTriangle(const VxGePoint3d& start, const VxGeVector3d& direction, const VxGePoint3d& a, const VxGePoint3d& b,
                   const VxGePoint3d& c, double& parameter)
{
  constexpr double kAlongFace = 1e-10;   // relative to the size of the triangle
  constexpr double kBeside = 1e-8;       // tolerance at the edges, so that no ray passes between two adjacent triangles
  const VxGeVector3d ab = b - a, ac = c - a, from = start - a;
  const VxGeVector3d across = direction.crossProduct(ac), over = from.crossProduct(ab);
  const double det = ab.dotProduct(across);
  // Excludes rays parallel to the triangle before the division. A triangle with a side of length
  // zero or a zero direction makes both sides 0, which is why equality counts as a miss too.
  if (std::abs(det) <= kAlongFace * ab.length() * ac.length() * direction.length())
    return false;
  const double u = from.dotProduct(across) / det, v = direction.dotProduct(over) / det;
  // May be negative: points behind the start are hits as well, and callers that want only one
  // direction must filter them. It is also set on a miss, so the result has to be tested first.
  parameter = ac.dotProduct(over) / det;
  return u >= -kBeside && v >= -kBeside && u + v <= 1.0 + kBeside;
}

}   // namespace

ErrorStatus VxDbImpSubDMesh::computeRayIntersection(const VxGePoint3d& start, const VxGeVector3d& direction,
                                                    VxArray<VxDbSubentId>& faces, VxArray<double>& parameters,
                                                    VxArray<VxGePoint3d>& points) const
{
  if (!hasShape())
    return Velt::NoMeshData;
  // The three arrays run in parallel: entry i of each describes the same hit. Earlier contents are
  // dropped, but not if the mesh has no shape.
  faces.removeAll();
  parameters.removeAll();
  points.removeAll();
  const VxGePoint3d* const vertices = m_smoothMesh->vertices().asArrayPtr();
  const VxArray<int>& list = m_smoothMesh->faceList();
  std::vector<Hit> hits;
  int smoothFace = 0;
  // The face number advances together with the list position, because the list itself holds no
  // face numbers. All triangles of one face report the same number.
  for (int at = 0; at < list.length(); at += list[at] + 1, ++smoothFace)
    forEachTriangle(vertices, list.asArrayPtr() + at, [&](int a, int b, int c) {
      double parameter = 0.0;
      if (meetsTriangle(start, direction, vertices[a], vertices[b], vertices[c], parameter))
        hits.push_back({smoothFace, parameter, start + direction * parameter});
    });
  // Orders the hits along the ray, those behind the start first. Equal parameters stay in face
  // order, so the result is repeatable. Hits are not merged: a ray through a shared edge can meet
  // both triangles.
  std::stable_sort(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) { return a.parameter < b.parameter; });
  for (const Hit& hit : hits)
  {
    // Callers know the original faces, not the smooth ones. A hit that cannot be traced back is
    // left out of all three arrays, which keeps them aligned.
    int face = 0;
    if (m_smoothMesh->level0FaceOf(hit.smoothFace, face))
      continue;
    faces.append(VxDbSubentId(kSdFace, face));
    parameters.append(hit.parameter);
    points.append(hit.point);
  }
  return Velt::Ok;
}
