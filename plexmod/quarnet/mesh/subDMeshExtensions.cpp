#include "subDMeshExtensions.h"

#include "dbSubDMesh.h"

QUARNET_DEFINE_CLASS(SubDMeshComputeVolumePE)

Velt::ErrorStatus SubDMeshComputeVolumePE::computeVolume(VxDbEntity* entity, double& volume)
{
  const VxDbSubDMesh* mesh = VxDbSubDMesh::cast(entity);
  return mesh ? mesh->computeVolume(volume) : Velt::WrongClass;
}
