/*
 * Makes a plain copy of the surface, lets it take the place of the original and then informs the
 * host, so a failure at any step returns before the host hears of it.
 */
#include "plainSurface.h"

#include "dbImpSurface.h"
#include "dbOpen.h"
#include "fromProfiles/profileSurfaces.h"
#include "hostHelpers.h"

using Velt::ErrorStatus;

ErrorStatus vxdbiConvertToPlainSurface(const VxDbObjectId& id)
{
  if (id.isNull())
    return Velt::Ok;
  if (!isProfileSurface(id.objectClass()))
    return Velt::WrongKind;
  const VxDbObjectPointer<VxDbSurface> surface(id, VxDb::kForWrite);
  if (!surface)
    return surface.status();
  std::unique_ptr<VxDbSurface> plain = surface->imp()->plainCopy();
  if (plain->imp()->isNull())
    return Velt::InvalidInput;
  if (const ErrorStatus status = surface->handOverTo(plain.get(), true, true))
    return status;
  // After the handover the drawing owns the new object. On the earlier returns the pointer still
  // deletes it.
  plain.release();
  if (VeltInternalServices* const services = hostInternalServices())
    services->surfaceBecamePlain(id);
  return Velt::Ok;
}
