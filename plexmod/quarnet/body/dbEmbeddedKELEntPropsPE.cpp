/*
 * Passes the embedded mark to the implementation, which exists only for objects of the
 * body-holding kinds.
 */
#include "dbEmbeddedKELEntPropsPE.h"

#include "dbImpModelerGeometry.h"

QUARNET_DEFINE_CLASS(VxDbEmbeddedKELEntPropsPE)

void VxDbEmbeddedKELEntPropsPE::setIsEmbeddedEnt(VxDbObject* object, bool embedded)
{
  if (VxDbImpModelerGeometry* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(object))
    imp->setEmbedded(embedded);
}
