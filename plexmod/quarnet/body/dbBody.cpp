#include "dbImpBody.h"

#include "kelDraw.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbBody, VxDbImpBody)

VxDbBody::VxDbBody()
{
  makeImp<VxDbImpBody>(this);
}

VxDbImpBody* VxDbBody::body() const
{
  return static_cast<VxDbImpBody*>(imp());
}

bool VxDbBody::usesGraphicsCache() const
{
  return true;
}
bool VxDbBody::isNull() const
{
  return body()->isNull();
}
BODY* VxDbBody::KELBodyCopy(bool) const
{
  return body()->copyBody().release();
}
const BODY* VxDbBody::getLockedKELBody()
{
  return body()->getLockedKELBody();
}
void VxDbBody::unlockKELBody()
{
  body()->unlockKELBody();
}
BODY* VxDbBody::getLockedWritableKELBody()
{
  return body()->getLockedWritableKELBody();
}
void VxDbBody::commitWritableKELBody()
{
  body()->commitWritableKELBody();
}
VxDbSubentId VxDbBody::internalSubentId(void* entity)
{
  return body()->kelSubentId(static_cast<ENTITY*>(entity));
}
ENTITY* VxDbBody::internalSubentPtr(const VxDbSubentId& id) const
{
  return body()->kelSubentPtr(id);
}
UInt32 VxDbBody::numChanges() const
{
  return body()->changeCount();
}
void VxDbBody::invalidateCachedBodySubentIds()
{
  body()->bodyChanged();
}

ErrorStatus VxDbBody::setKELBody(const void* kelBody)
{
  return body()->setKELBody(static_cast<BODY*>(const_cast<void*>(kelBody)));
}
