// The runtime classes of this library, parents before children. A new class adds its row.

#include "dbClass.h"
#include "dbDatabase.h"
#include "dbEntity.h"
#include "dbProxy.h"
#include "giDraw.h"

#include <mutex>

namespace
{
struct Row
{
  const wchar_t* name;
  const wchar_t* parent;
  VxRxCreateFn   create = nullptr; // only for classes whose objects are filed
  const wchar_t* dxfName = nullptr;
  int            number = 0;       // by which the host knows some entity classes
};

// In rows: create<VxDbSomething>
template<class T> VxRxObject* create()
{
  return new T;
}

const Row rows[] = {
  {L"VxGiDrawable", L"VxRxObject"},
  {L"VxGiGraphicsKernel", L"VxRxObject"},
  {L"VxGsIntGraphicsKernel", L"VxGiGraphicsKernel"},
  {L"VxGiContext", L"VxRxObject"},
  {L"VxGiContextParallelDrawPE", L"VxRxObject"},
  {L"VxGiSubEntityTraits", L"VxRxObject"},
  {L"VxGiDrawableTraits", L"VxGiSubEntityTraits"},
  {L"VxGiWorldGeometry", L"VxRxObject"},
  {L"VxGiWorldGeometry2", L"VxGiWorldGeometry"},

  {L"VxDbEntityCachePE", L"VxRxObject"},
  {L"VxDbPropertyFilterCustomizationPE", L"VxRxObject"},
  {L"VxDbSubentXformationPE", L"VxRxObject"},
  {L"VxDb3dProfilePE", L"VxRxObject"},
  {L"VxDbRayIntersectPE", L"VxRxObject"},
  {L"VxDbComputeVolumePE", L"VxRxObject"},
  {L"VxDbSubEntityProvider", L"VxRxObject"},
  {L"VxDbRevisionGuidPE", L"VxRxObject"},
  {L"VxDbEntityHyperlinkPE", L"VxRxObject"},
  {L"VxDbPlaneCoordinateSystemPE", L"VxRxObject"},
  {L"VxDbSubEntity", L"VxRxObject"},

  {L"VxDbDwgFiler", L"VxRxObject"},
  {L"VxDbDxfFiler", L"VxRxObject"},
  {L"VxRxEventReactor", L"VxRxObject"},
  {L"VxDbDatabase", L"VxRxObject"},
  {L"VxDbObject", L"VxGiDrawable"},
  {L"VxDbEntity", L"VxDbObject"},
  {L"VxDbProxyObject", L"VxDbObject", create<VxDbProxyObject>, L"PROXY_OBJECT"},
  {L"VxDbProxyEntity", L"VxDbEntity", create<VxDbProxyEntity>, L"PROXY_ENTITY"},
};

void registerClasses()
{
  constexpr int oldestVersion = 19; // that drawings are written for
  vxrxBeginClassObjectInitialization();
  for (const Row& row : rows)
  {
    VxRxClass* cls = newVxRxClass(row.name, row.parent, oldestVersion, 0, 0, row.create, row.dxfName,
                                  L"Drawing Database", nullptr);
    if (row.number)
      vxrxSetClassId(cls, row.number);
  }
  vxrxEndClassObjectInitialization();
}
}

void vxdbStartHost()
{
  static std::once_flag once;
  std::call_once(once, registerClasses);
}
