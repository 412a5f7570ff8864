// Reads and writes files that contain only kernel bodies.

#include "body/dbBody.h"

#include "body/dbImpModelerGeometry.h"
#include "body/entityFromKernel.h"
#include "dbColor.h"
#include "dbServices.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelTopo.h"
#include "kernel/gateway.h"
#include "namingKel.h"
#include "opmx/bodyRecord.h"
#include "opmx/bodyStream.h"
#include "rxVariables.h"

using Velt::ErrorStatus;

namespace {

constexpr int kUnreadableCount = 8009;

int fileVersion()
{
  constexpr Int16 kUsual = 70;
  static const VxRxVariable* const variable = VxRxVariablesDictionary::get()->getVariable(L"KELOUTVER");
  return VxRxVariablesDictionary::getInt16(variable, kUsual);
}

// Removes the persistent names of faces and edges from a solid, because they are valid in one drawing only. Keeps them
// if the host has switched associative persistence off.
void removeNames(ENTITY* entity)
{
  const bool keepsNames = hostAppServices() && hostAppServices()->associativePersistenceOff();
  if (!keepsNames && VxModeler::Query::isEntityBody(entity) && VxModeler::Topo::VxKelBody(entity).isSolid())
    PersSubentNaming::KELInterface::removeAllExplicitIdsFromBody(static_cast<BODY*>(entity));
}

}   // namespace

// Removes names and sets colours before saving, so it works on copies: other threads may be drawing the originals, and
// nothing has to be restored.
ErrorStatus VxDbBody::kelOut(const wchar_t* fileName, const VxArray<void*>& entities)
{
  VxArray<ENTITY*> bodies;
  for (void* object : entities)
  {
    const VxDbEntity* const entity = VxDbEntity::cast(static_cast<VxRxObject*>(object));
    VxDbImpModelerGeometry* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
    BODY* const body = imp ? imp->copyBody().release() : nullptr;
    if (!body)
      continue;
    removeNames(body);
    VxDbKel::setColor(body, entity->color());
    bodies.append(body);
  }
  const ErrorStatus status = VxDbKel::saveEntities(bodies, VxString(fileName), true, nullptr, fileVersion(), true);
  deleteEntities(bodies);
  return status;
}

ErrorStatus VxDbBody::kelIn(const wchar_t* fileName, VxArray<void*>& entities)
{
  VxArray<ENTITY*> restored;
  if (const ErrorStatus status =
        VxDbKel::restoreEntities(restored, VxString(fileName), true, nullptr, true, true, true, false))
    return status;
  int left = 0;
  for (ENTITY* kelEntity : restored)
  {
    removeNames(kelEntity);
    if (VxDbEntity* const entity = kelEntity2VxDbEntity3(kelEntity, 0, true, true, nullptr, false, true))
    {
      entities.append(entity);
      continue;
    }
    VxDbKel::deleteEntity(kelEntity);
    ++left;
  }
  if (left > 0)
    showMessage(kUnreadableCount, left);
  return Velt::Ok;
}

ErrorStatus vxdbSaveBodyWithoutCopying(VxDbEntity* entity, const wchar_t* path, bool text, bool option, int saveVersion)
{
  VxDbImpModelerGeometry* imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!imp)
    return Velt::InvalidInput;
  const VxDbKelBodyLockGuard lock(*imp);
  // Saving changes nothing in the body.
  BODY* body = const_cast<BODY*>(static_cast<const BODY*>(lock.body()));
  return vxdbSaveBodyWithoutCopying(body, workingDatabase(), path, text, option, saveVersion);
}
