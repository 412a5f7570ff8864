// subDMeshExtensions.h
//
// Protocol extensions that let callers compute volumes and ray intersections without knowing the class of the mesh.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class QUARNET_API SubDMeshComputeVolumePE : public VxDbComputeVolumePE
{
  QUARNET_CLASS(SubDMeshComputeVolumePE);
  Velt::ErrorStatus computeVolume(VxDbEntity* entity, double& volume) override;   // WrongClass if the entity is no mesh
};

class QUARNET_API SubDMeshRayIntersectPE : public VxDbRayIntersectPE
{
  QUARNET_CLASS(SubDMeshRayIntersectPE);
  Velt::ErrorStatus rayIntersect(VxDbEntity* entity, const VxGePoint3d& start, const VxGeVector3d& direction,
                                 VxArray<VxDbSubentId>& subents, VxArray<double>& params,
                                 VxArray<VxGePoint3d>& points) override;   // InvalidInput if the entity is no mesh
};
