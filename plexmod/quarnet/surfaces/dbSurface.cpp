#include "dbImpSurface.h"

#include "kelTopo.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSurface, VxDbImpSurface)

QUARNET_FORWARD(ErrorStatus VxDbSurface::getArea(double& area) const, area(area))
QUARNET_FORWARD(BODY* VxDbSurface::KELBodyCopy(bool) const, copyBody().release())
QUARNET_FORWARD(const BODY* VxDbSurface::getLockedKELBody(), getLockedKELBody())
QUARNET_FORWARD(void VxDbSurface::unlockKELBody(), unlockKELBody())
QUARNET_FORWARD(BODY* VxDbSurface::getLockedWritableKELBody(), getLockedWritableKELBody())
QUARNET_FORWARD(void VxDbSurface::commitWritableKELBody(), commitWritableKELBody())
QUARNET_FORWARD(VxDbSubentId VxDbSurface::internalSubentId(void* entity), kelSubentId(static_cast<ENTITY*>(entity)))
QUARNET_FORWARD(ENTITY* VxDbSurface::internalSubentPtr(const VxDbSubentId& id) const, kelSubentPtr(id))
QUARNET_FORWARD(ErrorStatus VxDbSurface::setKELBody(const void* body),
                setKELBody(static_cast<ENTITY*>(const_cast<void*>(body)), false))

VxDbImpSurface::VxDbImpSurface(VxDbEntity* self) : VxDbImpModelerGeometry(self)
{
  setDrawOption(1);
}

ErrorStatus VxDbImpSurface::setKELBody(ENTITY* body, bool deleteOld)
{
  const bool hasBody = !isNull();
  assertWriteEnabled(hasBody, hasBody);
  if (!body || !VxModeler::Query::isEntityBody(body))
    return Velt::InvalidInput;
  if (!deleteOld)
    dropKelBody();
  setBody(KelOwner<BODY>(static_cast<BODY*>(body)));
  return Velt::Ok;
}
