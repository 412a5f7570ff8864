// surfaceToolsProvider.h
//
// Which of the host's tools fit a surface: that is decided by the actions that made and edited it, and by the selected
// parts. The items of the tools are appended. InvalidInput for other entities, and while the host keeps no associated
// objects in step.
#pragma once

#include "giInteract.h"
#include "moduleClass.h"

class QUARNET_API VxDbSurfaceToolsProviderPE : public VxDbEntityToolsProviderPE
{
  QUARNET_CLASS(VxDbSurfaceToolsProviderPE);
  Velt::ErrorStatus getTools(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>* selected,
                             std::vector<VxRxObject*>& tools) override;
};
