// Creates meshes from lists of vertices and faces, and as basic shapes.

#include "dbImpSubDMesh.h"

#include <climits>

using Velt::ErrorStatus;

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

// The unit cylinder, cone and pyramid have radius 1 and height 2, so heights are halved.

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
