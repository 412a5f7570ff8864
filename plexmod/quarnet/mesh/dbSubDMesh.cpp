#include "dbSubDMesh.h"

#include "dbImpSubDMesh.h"
#include "geEntities.h"

#include <climits>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSubDMesh, VxDbImpSubDMesh)

VxDbSubDMesh::VxDbSubDMesh()
{
  makeImp<VxDbImpSubDMesh>(this);
}

VxDbImpSubDMesh* VxDbSubDMesh::impMesh() const
{
  return static_cast<VxDbImpSubDMesh*>(imp());
}

int vxdbiMeshGetInvalidSelectionCount(const VxDbSubDMesh* mesh)
{
  return mesh ? mesh->impMesh()->invalidSelectionCount() : 0;
}

ErrorStatus VxDbSubDMesh::subGetClassID(GUID* id) const
{
  if (!id)
    return Velt::NullOutput;
  *id = GUID{0x8f0b6a17, 0x2c94, 0x4d5e, {0xb3, 0x68, 0x71, 0x0c, 0xe9, 0x42, 0xda, 0x35}};
  return Velt::Ok;
}

bool VxDbSubDMesh::bounds(VxDbExtents& extents) const
{
  VxGeBoundBlock3d block;
  if (!impMesh()->mesh() || !impMesh()->mesh()->bounds(block))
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
  return impMesh()->create(level, [&](ZqSdPolygonMesh& mesh) {
    unsigned repairs = 0;
    return mesh.setMeshValidate(vertices, faceList, repairs);
  });
}

ErrorStatus VxDbSubDMesh::setSphere(const VxGeMatrix3d& matrix, int around, int bands, int level)
{
  return createShape(*impMesh(), {{around, 3, 512}, {bands, 2, 1024}}, level,
                     [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshSphere(around, bands, matrix); });
}

ErrorStatus VxDbSubDMesh::setCylinder(const VxGeMatrix3d& matrix, int around, int rings, int bands, int level)
{
  return createShape(*impMesh(), {{around, 3, 256}, {rings, 1, 256}, {bands, 1, 256}}, level,
                     [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshCylinder(around, rings, bands, matrix); });
}

ErrorStatus VxDbSubDMesh::setCone(const VxGeMatrix3d& matrix, int around, int rings, int bands, double topRadius,
                                  int level)
{
  return createShape(*impMesh(), {{around, 3, 256}, {rings, 1, 256}, {bands, 1, 256}}, level,
                     [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshCone(around, rings, bands, topRadius, matrix); });
}

ErrorStatus VxDbSubDMesh::setTorus(const VxGeMatrix3d& matrix, int around, int aroundTube, double radius,
                                   double tubeRadius, int level)
{
  return createShape(*impMesh(), {{around, 3, 512}, {aroundTube, 3, 512}}, level, [&](ZqSdPolygonMesh& mesh) {
    return mesh.setMeshTorus(around, aroundTube, radius, tubeRadius, matrix);
  });
}

ErrorStatus VxDbSubDMesh::setBox(const VxGeMatrix3d& matrix, int alongX, int alongY, int alongZ, int level)
{
  return createShape(*impMesh(), {{alongX, 1, 256}, {alongY, 1, 256}, {alongZ, 1, 256}}, level,
                     [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshBox(alongX, alongY, alongZ, matrix); });
}

ErrorStatus VxDbSubDMesh::setWedge(const VxGeMatrix3d& matrix, int bottom, int width, int upright, int slope, int rings,
                                   int level)
{
  return createShape(
    *impMesh(), {{bottom, 1, 64}, {width, 1, 64}, {upright, 1, 64}, {slope, 1, 64}, {rings, 1, 64}}, level,
    [&](ZqSdPolygonMesh& mesh) { return mesh.setMeshWedge(bottom, width, upright, slope, rings, matrix); });
}

ErrorStatus VxDbSubDMesh::setPyramid(const VxGeMatrix3d& matrix, int alongSide, int rings, int bands, int sides,
                                     double topRadius, int level)
{
  return createShape(
    *impMesh(), {{alongSide, 1, 256}, {rings, 1, 256}, {bands, 1, 256}, {sides, 3, INT_MAX}}, level,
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
  if (!impMesh()->hasMeshData())
    return Velt::NoMeshData;
  level = impMesh()->level();
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::isWatertight(bool& watertight) const
{
  if (!impMesh()->hasMeshData())
    return Velt::NoMeshData;
  watertight = impMesh()->mesh()->closed;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfFaces(int& count) const
{
  count = impMesh()->mesh() ? impMesh()->mesh()->getNumSubentId(kSdFace) : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfEdges(int& count) const
{
  count = impMesh()->mesh() ? impMesh()->mesh()->getNumSubentId(kSdEdge) : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfVertices(int& count) const
{
  count = impMesh()->mesh() ? impMesh()->mesh()->getNumSubentId(kSdVertex) : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::getVertices(VxArray<VxGePoint3d>& vertices) const
{
  return copyArray(vertices, impMesh()->mesh(), &ZqSdPolygonMesh::vertices);
}

ErrorStatus VxDbSubDMesh::getFaceArray(VxArray<int>& faceList) const
{
  return copyArray(faceList, impMesh()->mesh(), &ZqSdPolygonMesh::faceList);
}

ErrorStatus VxDbSubDMesh::getNormalArray(VxArray<VxGeVector3d>& normals) const
{
  return copyArray(normals, impMesh()->mesh(), &ZqSdPolygonMesh::normals);
}

ErrorStatus VxDbSubDMesh::getEdgeArray(VxArray<int>& vertexPairs) const
{
  vertexPairs.removeAll();
  if (impMesh()->mesh())
    for (const ZqSdEdge& edge : impMesh()->mesh()->edges())
    {
      vertexPairs.append(edge.first);
      vertexPairs.append(edge.second);
    }
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::getVertexAt(int index, VxGePoint3d& vertex) const
{
  return vertexOf(*impMesh(), impMesh()->mesh(), index, vertex);
}

ErrorStatus VxDbSubDMesh::getVertexAt(const VxDbSubentId& id, VxGePoint3d& vertex) const
{
  return vertexOf(*impMesh(), impMesh()->mesh(), vertexIndex(id), vertex);
}

ErrorStatus VxDbSubDMesh::numOfSubDividedFaces(int& count) const
{
  count = impMesh()->smoothMesh() ? impMesh()->smoothMesh()->faceCount() : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfSubDividedVertices(int& count) const
{
  count = impMesh()->smoothMesh() ? impMesh()->smoothMesh()->vertexCount() : 0;
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::numOfSubDividedFacesAt(const VxArray<VxDbFullSubentPath>& faces, int& count) const
{
  if (!impMesh()->hasMeshData())
    return Velt::NoMeshData;
  count = 0;
  VxArray<int> smoothFaces;
  for (const VxDbFullSubentPath& path : faces)
    if (path.subentId().type() == kSdFace && !impMesh()->checkSubent(path.subentId()) &&
        !impMesh()->smoothMesh()->facesOf(int(path.subentId().index()), smoothFaces))
      count += smoothFaces.length();
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::getSubDividedVertices(VxArray<VxGePoint3d>& vertices) const
{
  return copyArray(vertices, impMesh()->smoothMesh(), &ZqSdSubDMesh::vertices);
}

ErrorStatus VxDbSubDMesh::getSubDividedFaceArray(VxArray<int>& faceList) const
{
  return copyArray(faceList, impMesh()->smoothMesh(), &ZqSdSubDMesh::faceList);
}

ErrorStatus VxDbSubDMesh::getSubDividedNormalArray(VxArray<VxGeVector3d>& normals) const
{
  return copyArray(normals, impMesh()->smoothMesh(), &ZqSdSubDMesh::normals);
}

ErrorStatus VxDbSubDMesh::getSubDividedVertexAt(int index, VxGePoint3d& vertex) const
{
  return vertexOf(*impMesh(), impMesh()->smoothMesh(), index, vertex);
}

ErrorStatus VxDbSubDMesh::getSubDividedVertexAt(const VxDbSubentId& id, VxGePoint3d& vertex) const
{
  return vertexOf(*impMesh(), impMesh()->smoothMesh(), vertexIndex(id), vertex);
}

ErrorStatus VxDbSubDMesh::computeVolume(double& volume) const
{
  return impMesh()->computeVolume(volume);
}
ErrorStatus VxDbSubDMesh::computeSurfaceArea(double& area) const
{
  return impMesh()->computeSurfaceArea(area);
}

// --- parts

namespace {

void appendPath(VxArray<VxDbFullSubentPath>& paths, unsigned type, int index)
{
  paths.append(VxDbFullSubentPath(VxArray<VxDbObjectId>(), VxDbSubentId(int(type), index)));
}

}   // namespace

ErrorStatus VxDbSubDMesh::getSubentPath(int index, unsigned type, VxArray<VxDbFullSubentPath>& paths) const
{
  if (!impMesh()->hasMeshData())
    return Velt::NoMeshData;
  const int count = impMesh()->mesh()->getNumSubentId(int(type));
  if (index < -1 || index >= count)
    return Velt::InvalidInput;
  for (int i = std::max(index, 0), end = index < 0 ? count : index + 1; i < end; ++i)
    appendPath(paths, type, i);
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::getAdjacentSubentPath(const VxDbFullSubentPath& path, unsigned type,
                                                VxArray<VxDbFullSubentPath>& paths) const
{
  if (!impMesh()->hasMeshData())
    return Velt::NoMeshData;
  paths.removeAll();
  const ZqSdPolygonMesh& mesh = *impMesh()->mesh();
  const VxDbSubentId& id = path.subentId();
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

ErrorStatus VxDbSubDMesh::subdDivideUp()
{
  return impMesh()->raiseLevel();
}
ErrorStatus VxDbSubDMesh::subdDivideDown()
{
  return impMesh()->lowerLevel();
}
ErrorStatus VxDbSubDMesh::subdRefine()
{
  return impMesh()->refineAll();
}
ErrorStatus VxDbSubDMesh::subdRefine(const VxArray<VxDbFullSubentPath>& faces)
{
  return impMesh()->refineFaces(faces);
}
ErrorStatus VxDbSubDMesh::mergeFaces(const VxArray<VxDbFullSubentPath>& faces)
{
  return impMesh()->mergeFaces(faces);
}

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
  return impMesh()->change(kFaces, kMayBe, [&](Mesh& mesh) {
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
  return impMesh()->changeSelected(
    faces, kFaces, kMayBe, [&](Mesh& mesh) { return mesh.extrudeFacesUsingSelectionSet(height, direction, taper); });
}

ErrorStatus VxDbSubDMesh::extrudeFaces(const VxArray<VxDbFullSubentPath>& faces, const VxArray<VxGePoint3d>& path,
                                       double taper)
{
  return impMesh()->changeSelected(faces, kFaces, kMayBe,
                                   [&](Mesh& mesh) { return mesh.extrudeFacesAlongPath(path, taper); });
}

ErrorStatus VxDbSubDMesh::extrudeConnectedFaces(const VxArray<VxDbFullSubentPath>& faces, double height,
                                                const VxGeVector3d& direction, double taper)
{
  return impMesh()->changeSelected(faces, kFaces, kMayBe, [&](Mesh& mesh) {
    return mesh.extrudeConnectedFacesUsingSelectionSet(height, direction, taper, false);
  });
}

ErrorStatus VxDbSubDMesh::extrudeConnectedFaces(const VxArray<VxDbFullSubentPath>& faces,
                                                const VxArray<VxGePoint3d>& path, double taper)
{
  return impMesh()->changeSelected(faces, kFaces, kMayBe,
                                   [&](Mesh& mesh) { return mesh.extrudeConnectedFacesAlongPath(path, taper); });
}

ErrorStatus VxDbSubDMesh::collapse(const VxDbSubentId& id)
{
  return impMesh()->change(kFaces, kNever, [&](Mesh& mesh) {
    return isFace(mesh, id)   ? mesh.collapseFace(int(id.index()))
           : isEdge(mesh, id) ? mesh.collapseEdge(int(id.index()), false, VxGePoint3d::kOrigin)
                              : Velt::InvalidInput;
  });
}

ErrorStatus VxDbSubDMesh::cap(const VxArray<VxDbFullSubentPath>& borderEdges)
{
  return impMesh()->changeSelected(borderEdges, kFaces, kNever,
                                   [](Mesh& mesh) { return mesh.addFacesUsingSelectionSet(); });
}

ErrorStatus VxDbSubDMesh::spin(const VxDbSubentId& edge)
{
  if (edge.type() != kSdEdge)
    return Velt::InvalidInput;   // also without a mesh
  return impMesh()->change(kFaces, kNever, [&](Mesh& mesh) {
    return isEdge(mesh, edge) ? mesh.flipTriEdge(int(edge.index())) : Velt::InvalidInput;
  });
}

ErrorStatus VxDbSubDMesh::setVertexAt(int index, const VxGePoint3d& position)
{
  return setVertexAt(VxDbSubentId(kSdVertex, index), position);
}

ErrorStatus VxDbSubDMesh::setVertexAt(const VxDbSubentId& id, const VxGePoint3d& position)
{
  return impMesh()->change(kShape, kMayBe, [&](Mesh& mesh) {
    // A drawing with such a point could not be read again.
    const bool isPlace = std::isfinite(position.x) && std::isfinite(position.y) && std::isfinite(position.z);
    if (id.type() != kSdVertex || !VxDbImpSubDMesh::isPartOf(mesh, id) || !isPlace)
      return Velt::InvalidInput;
    mesh.vertices()[int(id.index())] = position;
    return Velt::Ok;
  });
}

ErrorStatus VxDbSubDMesh::getCrease(const VxDbSubentId& id, double& crease) const
{
  return impMesh()->getCrease(id, crease);
}

ErrorStatus VxDbSubDMesh::getCrease(const VxArray<VxDbFullSubentPath>& paths, VxArray<double>& creases) const
{
  if (!impMesh()->hasMeshData())
    return Velt::NoMeshData;
  constexpr double differs = -2.0;
  creases.removeAll();
  for (const VxDbFullSubentPath& path : paths)
  {
    double crease = 0.0;
    creases.append(impMesh()->getCrease(path.subentId(), crease) ? differs : crease);
  }
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::setCrease(const VxArray<VxDbFullSubentPath>& paths, double crease)
{
  return impMesh()->changeSelected(paths, kShape, kNever,
                                   [&](Mesh& mesh) { return mesh.setEdgeCreaseUsingSelection(crease); });
}

ErrorStatus VxDbSubDMesh::setCrease(double crease)
{
  return impMesh()->change(kShape, kNever, [&](Mesh& mesh) {
    mesh.clearSelectionSet();
    const ErrorStatus status = mesh.selectAllSelectionSet(kSdEdge);
    return status ? status : mesh.setEdgeCreaseUsingSelection(crease);
  });
}

// --- properties of parts and arrays of vertices

using Properties = VxDbSubDMeshSubentProperties;

ErrorStatus VxDbSubDMesh::getSubentColor(const VxDbSubentId& id, VxCmColor& color) const
{
  return impMesh()->getSubentProperty(id, &Properties::color, color);
}

ErrorStatus VxDbSubDMesh::setSubentColor(const VxDbSubentId& id, const VxCmColor& color)
{
  return impMesh()->setSubentProperty(id, &Properties::color, color, impMesh()->color());
}

ErrorStatus VxDbSubDMesh::getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const
{
  return impMesh()->getSubentProperty(id, &Properties::material, material);
}

ErrorStatus VxDbSubDMesh::setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material)
{
  if (id.type() != kSdFace)
    return Velt::InvalidInput;
  return impMesh()->setSubentProperty(id, &Properties::material, material, impMesh()->materialId());
}

ErrorStatus VxDbSubDMesh::getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const
{
  return impMesh()->getSubentProperty(id, &Properties::mapper, mapper);
}

ErrorStatus VxDbSubDMesh::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper)
{
  if (id.type() != kSdFace)
    return Velt::InvalidInput;
  return impMesh()->setSubentProperty(id, &Properties::mapper, mapper, VxGiMapper::kIdentity);
}

ErrorStatus VxDbSubDMesh::setVertexNormalArray(VxArray<VxGeVector3d>& normals)
{
  return impMesh()->setVertexArray(normals);
}

ErrorStatus VxDbSubDMesh::getVertexNormalArray(VxArray<VxGeVector3d>& normals) const
{
  return impMesh()->getVertexArray(normals);
}

ErrorStatus VxDbSubDMesh::setVertexTextureArray(VxArray<VxGePoint3d>& coordinates)
{
  return impMesh()->setVertexArray(coordinates);
}

ErrorStatus VxDbSubDMesh::getVertexTextureArray(VxArray<VxGePoint3d>& coordinates) const
{
  return impMesh()->getVertexArray(coordinates);
}

ErrorStatus VxDbSubDMesh::setVertexColorArray(VxArray<VxCmEntityColor>& colors)
{
  return impMesh()->setVertexArray(colors);
}

ErrorStatus VxDbSubDMesh::getVertexColorArray(VxArray<VxCmEntityColor>& colors) const
{
  return impMesh()->getVertexArray(colors);
}

// --- conversion

ErrorStatus VxDbSubDMesh::convertToSurface(bool, bool, VxDbSurface*& surface) const
{
  surface = nullptr;
  return impMesh()->hasMeshData() ? Velt::KernelFailure : Velt::NoMeshData;
}

ErrorStatus VxDbSubDMesh::convertToSolid(bool, bool, VxDb3dSolid*& solid) const
{
  solid = nullptr;
  return impMesh()->hasMeshData() && impMesh()->mesh()->closed ? Velt::KernelFailure : Velt::NoMeshData;
}
