/*
 * Answers queries about a mesh entity, sets properties of its parts and converts it to surfaces or
 * solids, mostly by handing the call to the implementation object that imp() returns. That object
 * holds two meshes, the plain one and the smooth one, and the queries differ mainly in which of
 * them they read. Counts and whole arrays treat a missing mesh as empty and return Ok, whereas
 * queries for a single item first require hasMeshData and otherwise return NoMeshData. Conversions
 * go through one helper, which lets the implementation convert and hands the caller a clone.
 */
#include "dbSubDMesh.h"

#include "dbDatabase.h"
#include "dbFile.h"
#include "dbImpSubDMesh.h"
#include "geEntities.h"
#include "meshPreferences.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbSurface.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSubDMesh, VxDbImpSubDMesh)

int vxdbiMeshGetInvalidSelectionCount(const VxDbSubDMesh* mesh)
{
  // A null mesh counts as one without failed sets.
  return mesh ? mesh->imp()->invalidSelectionCount() : 0;
}

void vxdbiSetOsnapSubEntOverride(VxDbSubDMesh* mesh, const VxDbSubentId& edge)
{
  if (mesh)
    mesh->imp()->setOsnapOverride(edge);
}

bool VxDbSubDMesh::bounds(VxDbExtents& extents) const
{
  VxGeBoundBlock3d block;
  // Without a mesh, or if the mesh has no bounds to give, `extents` is left untouched.
  if (!imp()->mesh() || !imp()->mesh()->bounds(block))
    return false;
  VxGePoint3d min, max;
  block.getMinMaxPoints(min, max);
  extents.set(min, max);
  return true;
}

// --- the meshes

namespace {

// Copies the array that a getter of either mesh returns. The getter is passed as a member pointer,
// so the null test is in one place: without a mesh `out` becomes empty, and old contents never
// remain.
template<class T, class Mesh>
ErrorStatus copyArray(VxArray<T>& out, const Mesh* mesh, const VxArray<T>& (Mesh::*array)() const)
{
  out = mesh ? (mesh->*array)() : VxArray<T>();
  return Velt::Ok;
}

// Returns the vertex at an index of the plain or the smooth mesh.
template<class Mesh>
ErrorStatus vertexOf(const VxDbImpSubDMesh& imp, const Mesh* mesh, Int64 index, VxGePoint3d& vertex)
{
  // Both meshes have to exist once hasMeshData is true, since `mesh` is used below without a null
  // test.
  if (!imp.hasMeshData())
    return Velt::NoMeshData;
  const VxArray<VxGePoint3d>& vertices = mesh->vertices();
  // The index stays 64 bits wide until it has passed this test, so a large index from a subentity
  // id is refused rather than cut down to a valid int. The -1 from vertexIndex is refused here
  // too, which is how an id of a face or an edge ends as InvalidInput.
  if (index < 0 || index >= vertices.length())
    return Velt::InvalidInput;
  vertex = vertices[int(index)];
  return Velt::Ok;
}

// Returns the index of a vertex. If the id is not that of a vertex, returns -1, which is never a valid index.
Int64 vertexIndex(const VxDbSubentId& id)
{
  return id.type() == kSdVertex ? id.index() : -1;
}

}   // namespace

ErrorStatus VxDbSubDMesh::subdLevel(int& level) const
{
  // On failure `level` keeps the value that the caller gave it.
  if (!imp()->hasMeshData())
    return Velt::NoMeshData;
  level = imp()->level();
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::isWatertight(bool& watertight) const
{
  if (!imp()->hasMeshData())
    return Velt::NoMeshData;
  watertight = imp()->mesh()->closed;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfFaces(int& count) const
{
  count = imp()->mesh() ? imp()->mesh()->getNumSubentId(kSdFace) : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfEdges(int& count) const
{
  count = imp()->mesh() ? imp()->mesh()->getNumSubentId(kSdEdge) : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfVertices(int& count) const
{
  count = imp()->mesh() ? imp()->mesh()->getNumSubentId(kSdVertex) : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::getVertices(VxArray<VxGePoint3d>& vertices) const
{
  return copyArray(vertices, imp()->mesh(), &ZqSdPolygonMesh::vertices);
}

ErrorStatus VxDbSubDMesh::getFaceArray(VxArray<int>& faceList) const
{
  return copyArray(faceList, imp()->mesh(), &ZqSdPolygonMesh::faceList);
}

ErrorStatus VxDbSubDMesh::getNormalArray(VxArray<VxGeVector3d>& normals) const
{
  return copyArray(normals, imp()->mesh(), &ZqSdPolygonMesh::normals);
}

ErrorStatus VxDbSubDMesh::getEdgeArray(VxArray<int>& vertexPairs) const
{
  // The edge at position i fills the elements 2i and 2i + 1, so the edges (0, 1) and (1, 2) give
  // 0, 1, 1, 2.
  vertexPairs.removeAll();
  if (imp()->mesh())
    for (const ZqSdEdge& edge : imp()->mesh()->edges())
    {
      vertexPairs.append(edge.first);
      vertexPairs.append(edge.second);
    }
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::getVertexAt(int index, VxGePoint3d& vertex) const
{
  return vertexOf(*imp(), imp()->mesh(), index, vertex);
}

ErrorStatus VxDbSubDMesh::getVertexAt(const VxDbSubentId& id, VxGePoint3d& vertex) const
{
  return vertexOf(*imp(), imp()->mesh(), vertexIndex(id), vertex);
}

ErrorStatus VxDbSubDMesh::numOfSubDividedFaces(int& count) const
{
  count = imp()->smoothMesh() ? imp()->smoothMesh()->faceCount() : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfSubDividedVertices(int& count) const
{
  count = imp()->smoothMesh() ? imp()->smoothMesh()->vertexCount() : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfSubDividedFacesAt(const VxArray<VxDbFullSubentPath>& faces, int& count) const
{
  if (!imp()->hasMeshData())
    return Velt::NoMeshData;
  count = 0;
  VxArray<int> smoothFaces;
  // Paths that are not faces, or whose id fails checkSubent, are skipped without an error. Two
  // faces with 4 smooth faces each give 8, and a face that is listed twice is counted twice.
  for (const VxDbFullSubentPath& path : faces)
    if (path.subentId().type() == kSdFace && !imp()->checkSubent(path.subentId()) &&
        !imp()->smoothMesh()->facesOf(int(path.subentId().index()), smoothFaces))
      count += smoothFaces.length();
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::getSubDividedVertices(VxArray<VxGePoint3d>& vertices) const
{
  return copyArray(vertices, imp()->smoothMesh(), &ZqSdSubDMesh::vertices);
}

ErrorStatus VxDbSubDMesh::getSubDividedFaceArray(VxArray<int>& faceList) const
{
  return copyArray(faceList, imp()->smoothMesh(), &ZqSdSubDMesh::faceList);
}

ErrorStatus VxDbSubDMesh::getSubDividedNormalArray(VxArray<VxGeVector3d>& normals) const
{
  return copyArray(normals, imp()->smoothMesh(), &ZqSdSubDMesh::normals);
}

ErrorStatus VxDbSubDMesh::getSubDividedVertexAt(int index, VxGePoint3d& vertex) const
{
  return vertexOf(*imp(), imp()->smoothMesh(), index, vertex);
}

ErrorStatus VxDbSubDMesh::getSubDividedVertexAt(const VxDbSubentId& id, VxGePoint3d& vertex) const
{
  return vertexOf(*imp(), imp()->smoothMesh(), vertexIndex(id), vertex);
}

QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::computeVolume(double& volume) const, computeVolume(volume))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::computeSurfaceArea(double& area) const, computeSurfaceArea(area))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::computeRayIntersection(
                  const VxGePoint3d& start, const VxGeVector3d& direction, VxArray<VxDbSubentId>& faces,
                  VxArray<double>& parameters, VxArray<VxGePoint3d>& points) const,
                computeRayIntersection(start, direction, faces, parameters, points))

// --- parts

namespace {

void appendPath(VxArray<VxDbFullSubentPath>& paths, unsigned type, int index)
{
  paths.append(VxDbFullSubentPath(VxArray<VxDbObjectId>(), VxDbSubentId(int(type), index)));
}

}   // namespace

ErrorStatus VxDbSubDMesh::getSubentPath(int index, unsigned type, VxArray<VxDbFullSubentPath>& paths) const
{
  if (!imp()->hasMeshData())
    return Velt::NoMeshData;
  const int count = imp()->mesh()->getNumSubentId(int(type));
  // -1 is the only negative index that passes, and it stands for all parts of the type.
  if (index < -1 || index >= count)
    return Velt::InvalidInput;
  // With 6 parts, index -1 runs from 0 to 5 and index 2 runs from 2 to 2. The paths are appended
  // to what the array already holds, whereas getAdjacentSubentPath empties it first.
  for (int i = std::max(index, 0), end = index < 0 ? count : index + 1; i < end; ++i)
    appendPath(paths, type, i);
  return Velt::Ok;
}

QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getFacePlane(const VxDbSubentId& face, VxGePlane& plane) const,
                getFacePlane(face, plane))

ErrorStatus VxDbSubDMesh::getAdjacentSubentPath(const VxDbFullSubentPath& path, unsigned type,
                                                VxArray<VxDbFullSubentPath>& paths) const
{
  if (!imp()->hasMeshData())
    return Velt::NoMeshData;
  const VxDbSubentId id = path.subentId();   // copied, because the path may be an element of `paths`
  paths.removeAll();
  const ZqSdPolygonMesh& mesh = *imp()->mesh();
  VxArray<int> found;
  // The wanted type selects the query, and the type and index of the given part are its input. For
  // a face id and kSdEdge, for example, the mesh is asked for the edges adjacent to that face.
  const ErrorStatus status = type == kSdFace     ? mesh.getSubentAdjacentFaceIdxArray(id.type(), id.index(), found)
                             : type == kSdEdge   ? mesh.getSubentAdjacentEdgeIdxArray(id.type(), id.index(), found)
                             : type == kSdVertex ? mesh.getSubentVertIdxArray(id.type(), id.index(), found)
                                                 : Velt::NotApplicable;
  // Whatever the reason for the failure, callers see NotApplicable, and `paths` is already empty
  // by then.
  if (status)
    return Velt::NotApplicable;
  for (int index : found)
    appendPath(paths, type, index);
  return Velt::Ok;
}

// --- properties of parts and arrays of vertices

using Properties = VxDbSubDMeshSubentProperties;

// One getter and one setter in the implementation serve colour, material and mapper, and the
// member pointer says which field is meant. The last argument of the setter is the value to
// compare with: a part that is given the colour of the entity ends up without a colour of its own.
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getSubentColor(const VxDbSubentId& id, VxCmColor& color) const,
                getSubentProperty(id, &Properties::color, color))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::setSubentColor(const VxDbSubentId& id, const VxCmColor& color),
                setSubentProperty(id, &Properties::color, color, imp()->color()))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const,
                getSubentProperty(id, &Properties::material, material))

ErrorStatus VxDbSubDMesh::setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material)
{
  // An object id has meaning only within its own drawing, so a material from another one is
  // refused before anything is stored.
  if (id.type() != kSdFace || DbUtil::isOfOtherDrawing(material, database()))
    return Velt::InvalidInput;
  return imp()->setSubentProperty(id, &Properties::material, material, imp()->materialId());
}

QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const,
                getSubentProperty(id, &Properties::mapper, mapper))

ErrorStatus VxDbSubDMesh::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper)
{
  if (id.type() != kSdFace)
    return Velt::InvalidInput;
  // The identity mapper takes the place that the entity's own value has in the setters for colour
  // and material, so setting it removes the mapper of the face.
  return imp()->setSubentProperty(id, &Properties::mapper, mapper, VxGiMapper::kIdentity);
}

// The element type of the array selects the instance of setVertexArray or getVertexArray, and with
// it the record that is used: vectors are normals, points are texture coordinates, and entity
// colours are colours.
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::setVertexNormalArray(VxArray<VxGeVector3d>& normals), setVertexArray(normals))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getVertexNormalArray(VxArray<VxGeVector3d>& normals) const,
                getVertexArray(normals))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::setVertexTextureArray(VxArray<VxGePoint3d>& coordinates),
                setVertexArray(coordinates))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getVertexTextureArray(VxArray<VxGePoint3d>& coordinates) const,
                getVertexArray(coordinates))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::setVertexColorArray(VxArray<VxCmEntityColor>& colors), setVertexArray(colors))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getVertexColorArray(VxArray<VxCmEntityColor>& colors) const,
                getVertexArray(colors))

// --- conversion

namespace {

// Returns a copy of the converted entity, because the mesh keeps the original for later calls.
template<class Entity>
ErrorStatus convertTo(Entity*& entity, VxDbImpSubDMesh& mesh, VxDbImpSubDMesh::Conversion wanted)
{
  // Cleared first, so that the caller never gets a stale pointer together with an error.
  entity = nullptr;
  const int threshold = MeshPreferences::smoothConversionThreshold();
  // Above the threshold a conversion of the whole mesh is smooth even if the caller asked for flat
  // faces. With a threshold of 2, level 3 is affected and level 2 is not, and a threshold of 0 or
  // less turns the rule off. A single face, which has an index of 0 or more, follows the caller's
  // choice. `wanted` is a copy, so the change stays in this call.
  if (wanted.face < 0 && threshold > 0 && mesh.level() > threshold)
    wanted.smooth = true;
  return vxStatusOf([&]() -> ErrorStatus {
    VxDbEntity* kept = nullptr;
    if (const ErrorStatus status = mesh.convert(wanted, kept))
      return status;
    entity = Entity::cast(kept->clone());
    return entity ? Velt::Ok : Velt::OutOfMemory;
  });
}

}   // namespace

ErrorStatus VxDbSubDMesh::convertToSurface(bool smooth, bool optimise, VxDbSurface*& surface) const
{
  // The first value says whether a solid is wanted: false here and true in convertToSolid. No face
  // is given, so the whole mesh is converted and the threshold in convertTo applies.
  return convertTo(surface, *imp(), {false, smooth, optimise});
}

ErrorStatus VxDbSubDMesh::convertToSurface(bool smooth, const VxDbSubentId& face, VxDbSurface*& surface) const
{
  // The checks below can return before convertTo is reached, so the pointer has to be cleared here
  // as well.
  surface = nullptr;
  if (const ErrorStatus status = imp()->checkSubent(face))
    return status;
  // checkSubent also accepts ids of other types than faces, hence the separate test. `optimise` is
  // false, as there are no other faces of the mesh to join with.
  return face.type() == kSdFace ? convertTo(surface, *imp(), {false, smooth, false, face.index()}) : Velt::InvalidInput;
}

ErrorStatus VxDbSubDMesh::convertToSolid(bool smooth, bool optimise, VxDb3dSolid*& solid) const
{
  return convertTo(solid, *imp(), {true, smooth, optimise});
}

ErrorStatus vxdbiMeshGetSmoothConversionFailureSubentPaths(const VxDbSubDMesh* mesh, VxArray<VxDbFullSubentPath>& paths)
{
  // Emptied before the null test, so a null mesh gives Ok and no paths.
  paths.removeAll();
  return mesh ? mesh->imp()->getSmoothConversionFailureVertices(paths) : Velt::Ok;
}
