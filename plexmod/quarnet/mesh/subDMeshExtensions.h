// subDMeshExtensions.h
//
// Lets callers measure a mesh without knowing its class: they ask the class for the extension.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class SubDMeshComputeVolumePE : public VxDbComputeVolumePE
{
  QUARNET_CLASS(SubDMeshComputeVolumePE);
  Velt::ErrorStatus computeVolume(VxDbEntity* entity, double& volume) override;   // 46 for what is no mesh
};
