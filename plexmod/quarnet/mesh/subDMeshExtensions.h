// subDMeshExtensions.h
//
// Lets callers measure a mesh without knowing its class: they ask the class for the extension.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class QUARNET_API SubDMeshComputeVolumePE : public VxDbComputeVolumePE
{
  QUARNET_CLASS(SubDMeshComputeVolumePE);
  Velt::ErrorStatus computeVolume(VxDbEntity* entity, double& volume) override;   // WrongClass for what is no mesh
};

class QUARNET_API SubDMeshRayIntersectPE : public VxDbRayIntersectPE
{
  QUARNET_CLASS(SubDMeshRayIntersectPE);
  Velt::ErrorStatus rayIntersect(VxDbEntity* entity, const VxGePoint3d& start, const VxGeVector3d& direction,
                                 VxArray<VxDbSubentId>& subents, VxArray<double>& params,
                                 VxArray<VxGePoint3d>& points) override;   // InvalidInput for what is no mesh
};
