#include "subDMeshExtensions.h"

#include "dbSubDMesh.h"

QUARNET_DEFINE_CLASS(SubDMeshComputeVolumePE)
QUARNET_DEFINE_CLASS(SubDMeshRayIntersectPE)

Velt::ErrorStatus SubDMeshComputeVolumePE::computeVolume(VxDbEntity* entity, double& volume)
{
  const VxDbSubDMesh* mesh = VxDbSubDMesh::cast(entity);
  return mesh ? mesh->computeVolume(volume) : Velt::WrongClass;
}

Velt::ErrorStatus SubDMeshRayIntersectPE::rayIntersect(VxDbEntity* entity, const VxGePoint3d& start,
                                                       const VxGeVector3d& direction, VxArray<VxDbSubentId>& subents,
                                                       VxArray<double>& params, VxArray<VxGePoint3d>& points)
{
  const VxDbSubDMesh* mesh = VxDbSubDMesh::cast(entity);
  return mesh ? mesh->computeRayIntersection(start, direction, subents, params, points) : Velt::InvalidInput;
}
