#include "dbSubDMesh.h"

#include "dbImpSubDMesh.h"
#include "geEntities.h"
#include "meshPreferences.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbSurface.h"

#include <climits>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSubDMesh, VxDbImpSubDMesh)

int vxdbiMeshGetInvalidSelectionCount(const VxDbSubDMesh* mesh)
{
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
  if (!imp()->mesh() || !imp()->mesh()->bounds(block))
    return false;
  VxGePoint3d min, max;
  block.getMinMaxPoints(min, max);
  extents.set(min, max);
  return true;
}

// --- creation

namespace {

struct Count
{
  int value;
  int least;
  int most;
};

ErrorStatus createShape(VxDbImpSubDMesh& mesh, std::initializer_list<Count> counts, int level,
                        const VxDbImpSubDMesh::Builder& build)
{
  for (const Count& count : counts)
    if (count.value < count.least || count.value > count.most)
      return Velt::InvalidInput;
  return mesh.create(level, build);
}

VxGeMatrix3d scaling(double x, double y, double z)
{
  return VxGeScale3d(x, y, z).getMatrix();
}

}   // namespace

ErrorStatus VxDbSubDMesh::setSubDMesh(const VxArray<VxGePoint3d>& vertices, const VxArray<int>& faceList, int level)
{
  if (vertices.isEmpty() || faceList.isEmpty())
    return Velt::InvalidInput;
  return imp()->create(level, [&](ZqSdPolygonMesh& mesh) {
    unsigned repairs = 0;
    return mesh.setMeshValidate(vertices, faceList, repairs);
  });
}

ErrorStatus VxDbSubDMesh::setSphere(const VxGeMatrix3d& matrix, int around, int bands, int level)
{
  return createShape(*imp(), {{around, 3, 512}, {bands, 2, 1024}}, level,
                     [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshSphere(around, bands, matrix); });
}

ErrorStatus VxDbSubDMesh::setCylinder(const VxGeMatrix3d& matrix, int around, int rings, int bands, int level)
{
  return createShape(*imp(), {{around, 3, 256}, {rings, 1, 256}, {bands, 1, 256}}, level,
                     [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshCylinder(around, rings, bands, matrix); });
}

ErrorStatus VxDbSubDMesh::setCone(const VxGeMatrix3d& matrix, int around, int rings, int bands, double topRadius,
                                  int level)
{
  return createShape(*imp(), {{around, 3, 256}, {rings, 1, 256}, {bands, 1, 256}}, level,
                     [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshCone(around, rings, bands, topRadius, matrix); });
}

ErrorStatus VxDbSubDMesh::setTorus(const VxGeMatrix3d& matrix, int around, int aroundTube, double radius,
                                   double tubeRadius, int level)
{
  return createShape(*imp(), {{around, 3, 512}, {aroundTube, 3, 512}}, level, [&](ZqSdPolygonMesh& mesh) {
    return mesh.setMeshTorus(around, aroundTube, radius, tubeRadius, matrix);
  });
}

ErrorStatus VxDbSubDMesh::setBox(const VxGeMatrix3d& matrix, int alongX, int alongY, int alongZ, int level)
{
  return createShape(*imp(), {{alongX, 1, 256}, {alongY, 1, 256}, {alongZ, 1, 256}}, level,
                     [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshBox(alongX, alongY, alongZ, matrix); });
}

ErrorStatus VxDbSubDMesh::setWedge(const VxGeMatrix3d& matrix, int bottom, int width, int upright, int slope, int rings,
                                   int level)
{
  return createShape(
    *imp(), {{bottom, 1, 64}, {width, 1, 64}, {upright, 1, 64}, {slope, 1, 64}, {rings, 1, 64}}, level,
    [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshWedge(bottom, width, upright, slope, rings, matrix); });
}

ErrorStatus VxDbSubDMesh::setPyramid(const VxGeMatrix3d& matrix, int alongSide, int rings, int bands, int sides,
                                     double topRadius, int level)
{
  return createShape(
    *imp(), {{alongSide, 1, 256}, {rings, 1, 256}, {bands, 1, 256}, {sides, 3, INT_MAX}}, level,
    [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshPyramid(sides, alongSide, rings, bands, topRadius, matrix); });
}

// Unit shapes with a radius have the height 2.

ErrorStatus VxDbSubDMesh::setSphere(double radius, int around, int bands, int level)
{
  return setSphere(scaling(radius, radius, radius), around, bands, level);
}

ErrorStatus VxDbSubDMesh::setCylinder(double xRadius, double yRadius, double height, int around, int rings, int bands,
                                      int level)
{
  return setCylinder(scaling(xRadius, yRadius, height / 2.0), around, rings, bands, level);
}

ErrorStatus VxDbSubDMesh::setCone(double xRadius, double yRadius, double height, int around, int rings, int bands,
                                  double topRadius, int level)
{
  return setCone(scaling(xRadius, yRadius, height / 2.0), around, rings, bands, topRadius, level);
}

ErrorStatus VxDbSubDMesh::setTorus(double scale, int around, int aroundTube, double radius, double tubeRadius,
                                   int level)
{
  return setTorus(scaling(scale, scale, scale), around, aroundTube, radius, tubeRadius, level);
}

ErrorStatus VxDbSubDMesh::setBox(double xLength, double yLength, double zLength, int alongX, int alongY, int alongZ,
                                 int level)
{
  return setBox(scaling(xLength, yLength, zLength), alongX, alongY, alongZ, level);
}

ErrorStatus VxDbSubDMesh::setWedge(double xLength, double yLength, double zLength, int bottom, int width, int upright,
                                   int slope, int rings, int level)
{
  return setWedge(scaling(xLength, yLength, zLength), bottom, width, upright, slope, rings, level);
}

ErrorStatus VxDbSubDMesh::setPyramid(double radius, double height, int alongSide, int rings, int bands, int sides,
                                     double topRadius, int level)
{
  return setPyramid(scaling(radius, radius, height / 2.0), alongSide, rings, bands, sides, topRadius, level);
}

// --- the meshes

namespace {

template<class T, class Mesh>
ErrorStatus copyArray(VxArray<T>& out, const Mesh* mesh, const VxArray<T>& (Mesh::*array)() const)
{
  out = mesh ? (mesh->*array)() : VxArray<T>();
  return Velt::Ok;
}

// The vertex with an index, of either mesh.
template<class Mesh>
ErrorStatus vertexOf(const VxDbImpSubDMesh& imp, const Mesh* mesh, Int64 index, VxGePoint3d& vertex)
{
  if (!imp.hasMeshData())
    return Velt::NoMeshData;
  const VxArray<VxGePoint3d>& vertices = mesh->vertices();
  if (index < 0 || index >= vertices.length())
    return Velt::InvalidInput;
  vertex = vertices[int(index)];
  return Velt::Ok;
}

// An index that no part has, when the id is not that of a vertex.
Int64 vertexIndex(const VxDbSubentId& id)
{
  return id.type() == kSdVertex ? id.index() : -1;
}

}   // namespace

ErrorStatus VxDbSubDMesh::subdLevel(int& level) const
{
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
  if (index < -1 || index >= count)
    return Velt::InvalidInput;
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
  const VxDbSubentId id = path.subentId();   // the path may be among the old ones
  paths.removeAll();
  const ZqSdPolygonMesh& mesh = *imp()->mesh();
  VxArray<int> found;
  const ErrorStatus status = type == kSdFace     ? mesh.getSubentAdjacentFaceIdxArray(id.type(), id.index(), found)
                             : type == kSdEdge   ? mesh.getSubentAdjacentEdgeIdxArray(id.type(), id.index(), found)
                             : type == kSdVertex ? mesh.getSubentVertIdxArray(id.type(), id.index(), found)
                                                 : Velt::NotApplicable;
  if (status)
    return Velt::NotApplicable;
  for (int index : found)
    appendPath(paths, type, index);
  return Velt::Ok;
}

// --- editing

QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::subdDivideUp(), raiseLevel())
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::subdDivideDown(), lowerLevel())
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::subdRefine(), refineAll())
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::subdRefine(const VxArray<VxDbFullSubentPath>& faces), refineFaces(faces))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::mergeFaces(const VxArray<VxDbFullSubentPath>& faces), mergeFaces(faces))

namespace {

using Mesh = ZqSdPolygonMesh;

constexpr auto kShape = VxDbImpSubDMesh::kShape;
constexpr auto kFaces = VxDbImpSubDMesh::kFaces;
constexpr auto kNever = VxDbImpSubDMesh::kNever;
constexpr auto kMayBe = VxDbImpSubDMesh::kMayBe;

bool isFace(const Mesh& mesh, const VxDbSubentId& id)
{
  return id.type() == kSdFace && VxDbImpSubDMesh::isPartOf(mesh, id);
}

bool isEdge(const Mesh& mesh, const VxDbSubentId& id)
{
  return id.type() == kSdEdge && VxDbImpSubDMesh::isPartOf(mesh, id);
}

}   // namespace

ErrorStatus VxDbSubDMesh::splitFace(const VxDbSubentId& face, const VxDbSubentId& from, const VxGePoint3d& fromPoint,
                                    const VxDbSubentId& to, const VxGePoint3d& toPoint)
{
  return imp()->change(kFaces, kMayBe, [&](Mesh& mesh) {
    if (!isFace(mesh, face) || !VxDbImpSubDMesh::isPartOf(mesh, from) || !VxDbImpSubDMesh::isPartOf(mesh, to) ||
        fromPoint.isEqualTo(toPoint))
      return Velt::InvalidInput;
    return mesh.splitFace(int(face.index()), from.type(), int(from.index()), fromPoint, to.type(), int(to.index()),
                          toPoint);
  });
}

ErrorStatus VxDbSubDMesh::extrudeFaces(const VxArray<VxDbFullSubentPath>& faces, double height,
                                       const VxGeVector3d& direction, double taper)
{
  return imp()->changeSelected(
    faces, kFaces, kMayBe, [&](Mesh& mesh) { return mesh.extrudeFacesUsingSelectionSet(height, direction, taper); });
}

ErrorStatus VxDbSubDMesh::extrudeFaces(const VxArray<VxDbFullSubentPath>& faces, const VxArray<VxGePoint3d>& path,
                                       double taper)
{
  return imp()->changeSelected(faces, kFaces, kMayBe,
                               [&](Mesh& mesh) { return mesh.extrudeFacesAlongPath(path, taper); });
}

ErrorStatus VxDbSubDMesh::extrudeConnectedFaces(const VxArray<VxDbFullSubentPath>& faces, double height,
                                                const VxGeVector3d& direction, double taper)
{
  return imp()->changeSelected(faces, kFaces, kMayBe, [&](Mesh& mesh) {
    return mesh.extrudeConnectedFacesUsingSelectionSet(height, direction, taper, false);
  });
}

ErrorStatus VxDbSubDMesh::extrudeConnectedFaces(const VxArray<VxDbFullSubentPath>& faces,
                                                const VxArray<VxGePoint3d>& path, double taper)
{
  return imp()->changeSelected(faces, kFaces, kMayBe,
                               [&](Mesh& mesh) { return mesh.extrudeConnectedFacesAlongPath(path, taper); });
}

ErrorStatus VxDbSubDMesh::collapse(const VxDbSubentId& id)
{
  return imp()->change(kFaces, kNever, [&](Mesh& mesh) {
    return isFace(mesh, id)   ? mesh.collapseFace(int(id.index()))
           : isEdge(mesh, id) ? mesh.collapseEdge(int(id.index()), false, VxGePoint3d::kOrigin)
                              : Velt::InvalidInput;
  });
}

ErrorStatus VxDbSubDMesh::cap(const VxArray<VxDbFullSubentPath>& borderEdges)
{
  return imp()->changeSelected(borderEdges, kFaces, kNever,
                               [](Mesh& mesh) { return mesh.addFacesUsingSelectionSet(); });
}

ErrorStatus VxDbSubDMesh::spin(const VxDbSubentId& edge)
{
  if (edge.type() != kSdEdge)
    return Velt::InvalidInput;   // also without a mesh
  return imp()->change(kFaces, kNever, [&](Mesh& mesh) {
    return isEdge(mesh, edge) ? mesh.flipTriEdge(int(edge.index())) : Velt::InvalidInput;
  });
}

ErrorStatus VxDbSubDMesh::setVertexAt(int index, const VxGePoint3d& position)
{
  return setVertexAt(VxDbSubentId(kSdVertex, index), position);
}

ErrorStatus VxDbSubDMesh::setVertexAt(const VxDbSubentId& id, const VxGePoint3d& position)
{
  return imp()->change(kShape, kMayBe, [&](Mesh& mesh) {
    // A drawing with such a point could not be read again.
    const bool isPlace = std::isfinite(position.x) && std::isfinite(position.y) && std::isfinite(position.z);
    if (id.type() != kSdVertex || !VxDbImpSubDMesh::isPartOf(mesh, id) || !isPlace)
      return Velt::InvalidInput;
    mesh.vertices()[int(id.index())] = position;
    VxArray<int> moved;
    moved.append(int(id.index()));
    mesh.clearSelectionSet();
    return mesh.appendToSelectionSet(kSdVertex, moved);
  });
}

QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getCrease(const VxDbSubentId& id, double& crease) const,
                getCrease(id, crease))

ErrorStatus VxDbSubDMesh::getCrease(const VxArray<VxDbFullSubentPath>& paths, VxArray<double>& creases) const
{
  if (!imp()->hasMeshData())
    return Velt::NoMeshData;
  constexpr double differs = -2.0;
  creases.removeAll();
  for (const VxDbFullSubentPath& path : paths)
  {
    double crease = 0.0;
    creases.append(imp()->getCrease(path.subentId(), crease) ? differs : crease);
  }
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::setCrease(const VxArray<VxDbFullSubentPath>& paths, double crease)
{
  return imp()->changeSelected(paths, kShape, kNever,
                               [&](Mesh& mesh) { return mesh.setEdgeCreaseUsingSelection(crease); });
}

ErrorStatus VxDbSubDMesh::setCrease(double crease)
{
  return imp()->change(kShape, kNever, [&](Mesh& mesh) {
    mesh.clearSelectionSet();
    const ErrorStatus status = mesh.selectAllSelectionSet(kSdEdge);
    return status ? status : mesh.setEdgeCreaseUsingSelection(crease);
  });
}

// --- properties of parts and arrays of vertices

using Properties = VxDbSubDMeshSubentProperties;

QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getSubentColor(const VxDbSubentId& id, VxCmColor& color) const,
                getSubentProperty(id, &Properties::color, color))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::setSubentColor(const VxDbSubentId& id, const VxCmColor& color),
                setSubentProperty(id, &Properties::color, color, imp()->color()))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const,
                getSubentProperty(id, &Properties::material, material))

ErrorStatus VxDbSubDMesh::setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material)
{
  if (id.type() != kSdFace)
    return Velt::InvalidInput;
  return imp()->setSubentProperty(id, &Properties::material, material, imp()->materialId());
}

QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const,
                getSubentProperty(id, &Properties::mapper, mapper))

ErrorStatus VxDbSubDMesh::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper)
{
  if (id.type() != kSdFace)
    return Velt::InvalidInput;
  return imp()->setSubentProperty(id, &Properties::mapper, mapper, VxGiMapper::kIdentity);
}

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

// The solid or surface is a copy: what the mesh made stays with it.
template<class Entity>
ErrorStatus convertTo(Entity*& entity, VxDbImpSubDMesh& mesh, VxDbImpSubDMesh::Conversion wanted)
{
  entity = nullptr;
  const int threshold = MeshPreferences::smoothConversionThreshold();
  if (wanted.face < 0 && threshold > 0 && mesh.level() > threshold)
    wanted.smooth = true;
  VxDbEntity* kept = nullptr;
  if (const ErrorStatus status = mesh.convert(wanted, kept))
    return status;
  VxRxObject* const copy = kept->clone();
  entity = Entity::cast(copy);
  if (!entity)
    delete copy;
  return entity ? Velt::Ok : Velt::OutOfMemory;
}

}   // namespace

ErrorStatus VxDbSubDMesh::convertToSurface(bool smooth, bool optimise, VxDbSurface*& surface) const
{
  return convertTo(surface, *imp(), {false, smooth, optimise});
}

ErrorStatus VxDbSubDMesh::convertToSurface(bool smooth, const VxDbSubentId& face, VxDbSurface*& surface) const
{
  surface = nullptr;
  if (const ErrorStatus status = imp()->checkSubent(face))
    return status;
  return face.type() == kSdFace ? convertTo(surface, *imp(), {false, smooth, false, face.index()}) : Velt::InvalidInput;
}

ErrorStatus VxDbSubDMesh::convertToSolid(bool smooth, bool optimise, VxDb3dSolid*& solid) const
{
  return convertTo(solid, *imp(), {true, smooth, optimise});
}

ErrorStatus vxdbiMeshGetSmoothConversionFailureSubentPaths(const VxDbSubDMesh* mesh, VxArray<VxDbFullSubentPath>& paths)
{
  paths.removeAll();
  return mesh ? mesh->imp()->getSmoothConversionFailureVertices(paths) : Velt::Ok;
}
