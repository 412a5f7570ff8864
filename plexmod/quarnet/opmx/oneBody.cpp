/*
 * Reads one body from either kind of filer into an owner. Both overloads restore a raw entity and
 * hand it, with the status, to takeBody, which checks its type and passes on the ownership.
 */
#include "oneBody.h"

#include "bodyStream.h"
#include "bodyText.h"
#include "dbDxf.h"
#include "kelTopo.h"

using Velt::ErrorStatus;

namespace {

ErrorStatus takeBody(ErrorStatus restored, ENTITY* entity, KelOwner<BODY>& body)
{
  // The local owner deletes the entity on each early return. `body` loses its old content even if
  // reading failed.
  KelOwner<ENTITY> read(entity);
  body.reset();
  if (restored)
    return restored;
  if (read && !VxModeler::Query::isEntityBody(read.get()))
    return Velt::BadBodyStream;
  body.reset(static_cast<BODY*>(read.release()));
  return Velt::Ok;
}

// True if the data of a body follows. An object without a body writes none.
bool isAtBodyText(VxDbDxfFiler* filer)
{
  constexpr int kFlagCode = 70;
  resbuf item;
  if (filer->readItem(&item))
    return false;
  // The group is put back even if it is the flag, since the restoring function reads the flag
  // itself.
  filer->pushBackItem();
  return item.type == kFlagCode;
}

}   // namespace

ErrorStatus readOneBody(VxDbDwgFiler* filer, KelOwner<BODY>& body)
{
  ENTITY* entity = nullptr;
  const ErrorStatus status = vxdbModelerRestoreEntityFromDwgFiler(filer, entity, nullptr, kRestoreAsUsual);
  return takeBody(status, entity, body);
}

ErrorStatus readOneBody(VxDbDxfFiler* filer, KelOwner<BODY>& body)
{
  ENTITY* entity = nullptr;
  const ErrorStatus status =
    isAtBodyText(filer) ? vxdbModelerRestoreEntityFromDxfFiler(filer, entity, nullptr, kRestoreAsUsual) : Velt::Ok;
  return takeBody(status, entity, body);
}
