// toolsProviders.h
//
// Which of the host's tools fit a solid: that is decided by how it, or the selected step, was made. The items of the
// tools are appended. InvalidInput for other entities, and while the host keeps no associated objects in step.
#pragma once

#include "giInteract.h"
#include "moduleClass.h"

// A history's steps are selected by class ids; without a selection its first step counts.
class QUARNET_API VxDb3dSolidToolsProviderPE : public VxDbEntityToolsProviderPE
{
  QUARNET_CLASS(VxDb3dSolidToolsProviderPE);
  Velt::ErrorStatus getTools(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>* selected,
                             std::vector<VxRxObject*>& tools) override;
};

// Only its name is known: nothing is offered for splines.
class QUARNET_API VxDbSplineToolsProviderPE : public VxDbEntityToolsProviderPE
{
  QUARNET_CLASS(VxDbSplineToolsProviderPE);
};
