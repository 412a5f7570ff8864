/*
 * Connects the public body entity to its implementation by forwarding each call. Ownership crosses
 * here as bare pointers: KELBodyCopy releases its copy to the caller, who must delete it, and
 * setKELBody casts const away because the entity takes over the body itself, not a copy.
 */
#include "dbImpBody.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbBody, VxDbImpBody)

QUARNET_FORWARD(bool VxDbBody::isNull() const, isNull())
QUARNET_FORWARD(BODY* VxDbBody::KELBodyCopy(bool) const, copyBody().release())
QUARNET_FORWARD(const BODY* VxDbBody::getLockedKELBody(), getLockedKELBody())
QUARNET_FORWARD(void VxDbBody::unlockKELBody(), unlockKELBody())
QUARNET_FORWARD(BODY* VxDbBody::getLockedWritableKELBody(), getLockedWritableKELBody())
QUARNET_FORWARD(void VxDbBody::commitWritableKELBody(), commitWritableKELBody())
QUARNET_FORWARD(VxDbSubentId VxDbBody::internalSubentId(void* entity), kelSubentId(static_cast<ENTITY*>(entity)))
QUARNET_FORWARD(ENTITY* VxDbBody::internalSubentPtr(const VxDbSubentId& id) const, kelSubentPtr(id))
QUARNET_FORWARD(UInt32 VxDbBody::numChanges() const, changeCount())
QUARNET_FORWARD(void VxDbBody::invalidateCachedBodySubentIds(), bodyChanged())
QUARNET_FORWARD(ErrorStatus VxDbBody::setKELBody(const void* kelBody),
                setKELBody(static_cast<BODY*>(const_cast<void*>(kelBody))))
