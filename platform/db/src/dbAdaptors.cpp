#include "dbAdaptors.h"

#include "rxClass.h"

template<class Host>
Host*& VxDbAdaptorRegistry<Host>::slot()
{
  static Host* registered = nullptr;
  return registered;
}

template class VxDbAdaptorRegistry<IVxDbCore2dKelHost>;
template class VxDbAdaptorRegistry<IVxDbSplineHost>;
template class VxDbAdaptorRegistry<IVxDbSectionHost>;
template class VxDbAdaptorRegistry<IVxDbCore2dAssocPersSubentManagerHost>;
template class VxDbAdaptorRegistry<IVxDbCore2dAssocSurfaceHost>;

void DbMain::setClassPtr(VxRxClass* rxClass, int number)
{
  vxrxSetClassId(rxClass, number);
}
