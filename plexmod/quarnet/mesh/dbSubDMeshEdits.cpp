// Edits of an existing mesh. Each is one call of VxDbImpSubDMesh::change (dbImpSubDMesh.h).

#include "dbImpSubDMesh.h"

using Velt::ErrorStatus;

QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::subdDivideUp(), raiseLevel())
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::subdDivideDown(), lowerLevel())
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::subdRefine(), refineAll())
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::subdRefine(const VxArray<VxDbFullSubentPath>& faces), refineFaces(faces))
QUARNET_FORWARD(ErrorStatus VxDbSubDMesh::mergeFaces(const VxArray<VxDbFullSubentPath>& faces), mergeFaces(faces))

namespace {

using Mesh = ZqSdPolygonMesh;

constexpr auto kShape = VxDbImpSubDMesh::kShape;
constexpr auto kFaces = VxDbImpSubDMesh::kFaces;
constexpr auto kNotInDrags = VxDbImpSubDMesh::kNotInDrags;
constexpr auto kAlsoInDrags = VxDbImpSubDMesh::kAlsoInDrags;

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
  return imp()->change(kFaces, kAlsoInDrags, [&](Mesh& mesh) {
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
  return imp()->changeSelected(faces, kFaces, kAlsoInDrags, [&](Mesh& mesh) {
    return mesh.extrudeFacesUsingSelectionSet(height, direction, taper);
  });
}

ErrorStatus VxDbSubDMesh::extrudeFaces(const VxArray<VxDbFullSubentPath>& faces, const VxArray<VxGePoint3d>& path,
                                       double taper)
{
  return imp()->changeSelected(faces, kFaces, kAlsoInDrags,
                               [&](Mesh& mesh) { return mesh.extrudeFacesAlongPath(path, taper); });
}

ErrorStatus VxDbSubDMesh::extrudeConnectedFaces(const VxArray<VxDbFullSubentPath>& faces, double height,
                                                const VxGeVector3d& direction, double taper)
{
  return imp()->changeSelected(faces, kFaces, kAlsoInDrags, [&](Mesh& mesh) {
    return mesh.extrudeConnectedFacesUsingSelectionSet(height, direction, taper, false);
  });
}

ErrorStatus VxDbSubDMesh::extrudeConnectedFaces(const VxArray<VxDbFullSubentPath>& faces,
                                                const VxArray<VxGePoint3d>& path, double taper)
{
  return imp()->changeSelected(faces, kFaces, kAlsoInDrags,
                               [&](Mesh& mesh) { return mesh.extrudeConnectedFacesAlongPath(path, taper); });
}

ErrorStatus VxDbSubDMesh::collapse(const VxDbSubentId& id)
{
  return imp()->change(kFaces, kNotInDrags, [&](Mesh& mesh) {
    return isFace(mesh, id)   ? mesh.collapseFace(int(id.index()))
           : isEdge(mesh, id) ? mesh.collapseEdge(int(id.index()), false, VxGePoint3d::kOrigin)
                              : Velt::InvalidInput;
  });
}

ErrorStatus VxDbSubDMesh::cap(const VxArray<VxDbFullSubentPath>& borderEdges)
{
  return imp()->changeSelected(borderEdges, kFaces, kNotInDrags,
                               [](Mesh& mesh) { return mesh.addFacesUsingSelectionSet(); });
}

ErrorStatus VxDbSubDMesh::spin(const VxDbSubentId& edge)
{
  if (edge.type() != kSdEdge)
    return Velt::InvalidInput;   // also if there is no mesh
  return imp()->change(kFaces, kNotInDrags, [&](Mesh& mesh) {
    return isEdge(mesh, edge) ? mesh.flipTriEdge(int(edge.index())) : Velt::InvalidInput;
  });
}

ErrorStatus VxDbSubDMesh::setVertexAt(int index, const VxGePoint3d& position)
{
  return setVertexAt(VxDbSubentId(kSdVertex, index), position);
}

ErrorStatus VxDbSubDMesh::setVertexAt(const VxDbSubentId& id, const VxGePoint3d& position)
{
  return imp()->change(kShape, kAlsoInDrags, [&](Mesh& mesh) {
    // A drawing with an infinite coordinate could not be read again.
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
  constexpr double kDiffers = -2.0;
  creases.removeAll();
  for (const VxDbFullSubentPath& path : paths)
  {
    double crease = 0.0;
    creases.append(imp()->getCrease(path.subentId(), crease) ? kDiffers : crease);
  }
  return Velt::Ok;
}

ErrorStatus VxDbSubDMesh::setCrease(const VxArray<VxDbFullSubentPath>& paths, double crease)
{
  return imp()->changeSelected(paths, kShape, kNotInDrags,
                               [&](Mesh& mesh) { return mesh.setEdgeCreaseUsingSelection(crease); });
}

ErrorStatus VxDbSubDMesh::setCrease(double crease)
{
  return imp()->change(kShape, kNotInDrags, [&](Mesh& mesh) {
    mesh.clearSelectionSet();
    const ErrorStatus status = mesh.selectAllSelectionSet(kSdEdge);
    return status ? status : mesh.setEdgeCreaseUsingSelection(crease);
  });
}
