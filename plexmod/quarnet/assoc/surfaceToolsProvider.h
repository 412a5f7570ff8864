// surfaceToolsProvider.h
//
// Finds the tools of the host that fit a surface. They depend on the actions that made and edited the surface, and on
// the selected parts. Their items are appended. InvalidInput for other entities, and if associativity is switched off
// in the host.
#pragma once

#include "giInteract.h"
#include "moduleClass.h"

class QUARNET_API VxDbSurfaceToolsProviderPE : public VxDbEntityToolsProviderPE
{
  QUARNET_CLASS(VxDbSurfaceToolsProviderPE);
  Velt::ErrorStatus getTools(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>* selected,
                             std::vector<VxRxObject*>& tools) override;
};
