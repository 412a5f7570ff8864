#include "plainSurface.h"

#include "dbImpSurface.h"
#include "dbOpen.h"
#include "profileSurfaces.h"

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
  VxDbImpSurface& made = *surface->imp();
  KelOwner<BODY> body = made.copyBody();
  if (!body)
    return Velt::InvalidInput;
  auto plain = std::make_unique<VxDbSurface>();
  VxDbImpSurface& copy = *plain->imp();
  copy.setPropertiesFrom(surface.object(), true);
  copy.setUIsolineDensity(made.uIsolineDensity());
  copy.setVIsolineDensity(made.vIsolineDensity());
  copy.setWireframeType(made.getWireframeType());
  copy.setBody(std::move(body));
  const ErrorStatus status = surface->handOverTo(plain.get(), true, true);
  if (!status)
    plain.release();
  return status;
}
