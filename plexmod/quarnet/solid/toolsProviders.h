// toolsProviders.h
//
// Offers the host's tools for lofts, fillets and chamfers of a solid, according to how the solid or its selected steps
// were made. InvalidInput for other entities, and while associative persistence is switched off.
#pragma once

#include "giInteract.h"
#include "moduleClass.h"

// Appends the tools. Steps of the history are selected by class ids. Without a selection, the tools are those for the
// first shape of the history.
class QUARNET_API VxDb3dSolidToolsProviderPE : public VxDbEntityToolsProviderPE
{
  QUARNET_CLASS(VxDb3dSolidToolsProviderPE);
  Velt::ErrorStatus getTools(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>* selected,
                             std::vector<VxRxObject*>& tools) override;
};

// Exists only because the host expects the class by name: it offers nothing for splines.
class QUARNET_API VxDbSplineToolsProviderPE : public VxDbEntityToolsProviderPE
{
  QUARNET_CLASS(VxDbSplineToolsProviderPE);
};
