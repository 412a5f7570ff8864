// Updates surfaces from which other surfaces are about to be made.

#include "assocActionBody.h"
#include "dbImpSurface.h"
#include "dbOpen.h"
#include "hostHelpers.h"

// True says that the action which made the surface was marked as changed, so its new shape comes
// with a later evaluation. Otherwise false, even when the body has just been regenerated here.
bool VxDbImpSurface::refreshInputSurface(const VxDbObjectId& id)
{
  VxDbObjectPointer<VxDbSurface> surface(id);
  if (!surface)
    return false;
  const VxDbObjectId maker = surface->creationActionBodyId();
  if (isObjectOfClass(maker, L"VxDbAssocSurfaceActionBody"))
    if (const VxDbObjectPointer<VxDbAssocActionBody> body(maker); body)
    {
      body->setStatus(VxDbAssocStatus::changedDirectly, true, false);
      return true;
    }
  if (surface->imp()->isReproducible() && !surface.upgrade())
    surface->imp()->regenerateBody();
  return false;
}
