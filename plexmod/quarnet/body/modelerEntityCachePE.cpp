/*
 * Drops the picture of a body and its cached live section pieces together; entities without a
 * modeler body give NotApplicable.
 */
#include "modelerEntityCachePE.h"

#include "dbImpModelerGeometry.h"
#include "liveCuts.h"

QUARNET_DEFINE_CLASS(ModelerEntityCachePE)

Velt::ErrorStatus ModelerEntityCachePE::invalidateCache(VxDbEntity* entity)
{
  VxDbImpModelerGeometry* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!imp)
    return Velt::NotApplicable;
  imp->discardPicture();
  forgetLiveCut(*imp);
  return Velt::Ok;
}
