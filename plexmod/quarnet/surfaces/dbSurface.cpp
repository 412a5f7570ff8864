#include "dbImpSurface.h"

#include "kelTopo.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbSurface, VxDbImpSurface)

VxDbSurface::VxDbSurface()
{
  makeImp<VxDbImpSurface>(this);
}

VxDbImpSurface* VxDbSurface::surface() const
{
  return static_cast<VxDbImpSurface*>(imp());
}

ErrorStatus VxDbSurface::subGetClassID(GUID* id) const
{
  if (!id)
    return Velt::NullOutput;
  *id = {0x53326B74, 0xD48C, 0x47F5, {0xB3, 0x43, 0x42, 0x3A, 0x58, 0x98, 0x11, 0xE7}};
  return Velt::Ok;
}

ErrorStatus VxDbSurface::getArea(double& area) const
{
  return surface()->area(area);
}
BODY* VxDbSurface::KELBodyCopy(bool) const
{
  return surface()->copyBody().release();
}
const BODY* VxDbSurface::getLockedKELBody()
{
  return surface()->getLockedKELBody();
}
void VxDbSurface::unlockKELBody()
{
  surface()->unlockKELBody();
}
BODY* VxDbSurface::getLockedWritableKELBody()
{
  return surface()->getLockedWritableKELBody();
}
void VxDbSurface::commitWritableKELBody()
{
  surface()->commitWritableKELBody();
}
VxDbSubentId VxDbSurface::internalSubentId(void* entity)
{
  return surface()->kelSubentId(static_cast<ENTITY*>(entity));
}
ENTITY* VxDbSurface::internalSubentPtr(const VxDbSubentId& id) const
{
  return surface()->kelSubentPtr(id);
}

ErrorStatus VxDbSurface::setKELBody(const void* body)
{
  return surface()->setKELBody(static_cast<ENTITY*>(const_cast<void*>(body)), false);
}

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
