// Ids of the naming manager on objects of the drawing. They are extended data of one application, newest first.

#include "dbAssocPersSubentManager.h"

#include "assocActionBody.h"
#include "dbAssocPersSubentManagerCloner.h"
#include "dbAssocPersSubentManagerPE.h"
#include "dbDictionary.h"
#include "dbImpAssocPersSubentManager.h"
#include "dbResbuf.h"
#include "namesOnObjects.h"
#include "openNamingManager.h"
#include "xdataCodes.h"

#include <algorithm>

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;

namespace {

const wchar_t* nameOf(const VxString& application)
{
  return application.isEmpty() ? kUsedIdsApplication : application.c_str();
}

// Takes the complete new list. Functions that add, remove or clone ids therefore read all of them
// first and write all of them back.
ErrorStatus writeIds(VxDbObject* object, const VxArray<UInt32>& ids, const VxString& application)
{
  if (!object->isWriteEnabled())
    return Velt::NotOpenForWrite;
  // Extended data needs an application that is registered in the drawing. An object outside a
  // database has no place to register it yet.
  if (object->database())
    regAppName(object->database(), nameOf(application));
  VxResbufBuilder items;
  items.add(XDataCode::Application, nameOf(application));
  // Extended data has only signed 32-bit integers. The id 4294967295 is stored as -1, and
  // getUsedIdsAtObject casts it back.
  for (const UInt32 id : ids)
    items.add(XDataCode::Int32, Int32(id));
  return object->setXData(VxResbufOwner(items.take()).get());
}

}   // namespace

ErrorStatus Manager::setUsedIdsToObject(VxDbObject* object, const VxArray<UInt32>& ids, const VxString& application)
{
  return object ? writeIds(object, ids, application) : Velt::NoObject;
}

ErrorStatus Manager::getUsedIdsAtObject(const VxDbObject* object, VxArray<UInt32>& ids, const VxString& application)
{
  ids.removeAll();
  if (!object)
    return Velt::NoObject;
  const VxResbufOwner chain(object->xData(nameOf(application)));
  // The type test skips the application name at the head of the chain. An object without such data
  // gives an empty list and Ok.
  for (const resbuf* item = chain.get(); item; item = item->next)
    if (const Int32* const id = item->type == XDataCode::Int32 ? item->get<Int32>() : nullptr)
      ids.append(UInt32(*id));
  return Velt::Ok;
}

ErrorStatus Manager::addUsedIdToObject(VxDbObject* object, UInt32 id, const VxString& application)
{
  VxArray<UInt32> ids;
  const ErrorStatus status = getUsedIdsAtObject(object, ids, application);
  if (status || id == 0)
    return status;
  // The front is the place of the newest id, and getStepIdForObject relies on it by returning the
  // first one. Duplicates are not looked for.
  ids.insertAt(0, id);
  return writeIds(object, ids, application);
}

ErrorStatus Manager::removeUsedIdFromObject(VxDbObject* object, UInt32 id, const VxString& application)
{
  VxArray<UInt32> ids;
  const ErrorStatus status = getUsedIdsAtObject(object, ids, application);
  if (status || id == 0)
    return status;
  // Separates an object that has no data of this application from one whose list lacks the id,
  // which gives OutOfRange below.
  if (!object->hasXData(nameOf(application)))
    return Velt::NoExtendedData;
  if (!ids.contains(id))
    return Velt::OutOfRange;
  // One occurrence is removed, so an id that was added twice must be removed twice.
  ids.removeAt(ids.find(id));
  return writeIds(object, ids, application);
}

ErrorStatus Manager::cloneUsedIdsAtObject(VxDbObject* object, VxDbAssocPersSubentManagerCloner* cloner,
                                          const VxString& application)
{
  VxArray<UInt32> ids;
  const ErrorStatus status = getUsedIdsAtObject(object, ids, application);
  // An object without data is left alone instead of being given an empty entry. Beyond this point
  // the cloner must not be null if there are ids.
  if (status || !object->hasXData(nameOf(application)))
    return status;
  // Ids are replaced in place, which keeps their order and so the step that getStepIdForObject
  // returns.
  for (UInt32& id : ids)
    id = cloner->cloneStep(id);
  return writeIds(object, ids, application);
}

ErrorStatus Manager::cloneStepIdAtObject(VxDbObject* object, VxDbAssocPersSubentManagerCloner* cloner)
{
  return cloneUsedIdsAtObject(object, cloner, kStepIdApplication);
}

UInt32 Manager::getStepIdForObject(VxDbObject* object, bool create, bool purgeable)
{
  VxArray<UInt32> ids;
  if (getUsedIdsAtObject(object, ids, kStepIdApplication))
    return 0;
  if (!ids.isEmpty())
    return ids.first();
  if (!create || !object->database())
    return 0;
  const OpenNamingManager manager(object->database());
  const UInt32 id = manager ? manager->createNewStep(purgeable) : 0;
  // Without a new id there is nothing to store and 0 is returned. A nonzero id implies that the
  // manager is open, so it can be used below.
  if (id == 0 || addUsedIdToObject(object, id, kStepIdApplication) == Velt::Ok)
    return id;
  manager->deleteStep(id);   // the next call could not find it
  return 0;
}

ErrorStatus Manager::removeStepIdFromObject(VxDbObject* object)
{
  // Nothing is created here, so the last argument has no effect. An object without a step gives id
  // 0, for which removeUsedIdFromObject changes nothing and returns Ok.
  return removeUsedIdFromObject(object, getStepIdForObject(object, false, true), kStepIdApplication);
}

namespace {

ErrorStatus collect(const VxDbObject* object, VxArray<UInt32>& stepIds)
{
  // Objects whose class has no extension add nothing and count as successful. Only the steps are
  // wanted, so the second list is dropped.
  auto* const extension = vxrxCast<VxDbAssocPersSubentManagerPE>(object->queryX(VxDbAssocPersSubentManagerPE::desc()));
  VxArray<UInt32> persSubentIds;
  return extension ? extension->collectPersSubentNamingData(object, stepIds, persSubentIds) : Velt::Ok;
}

}   // namespace

ErrorStatus Manager::collectPersStepIdsFromObjectAndItsActions(const VxDbObjectId& id, VxArray<UInt32>& ids)
{
  ids.removeAll();
  if (associativePersistenceIsOff())
    return Velt::Ok;
  const VxDbObjectPointer<VxDbObject> object(id);
  if (!object)
    return object.status();
  // A failure at the object itself ends the collection, whereas an action body that cannot be
  // opened or read is skipped below.
  if (const ErrorStatus status = collect(object.object(), ids))
    return status;
  VxArray<VxDbObjectId> actions;
  if (const ErrorStatus status = VxDbAssocAction::getActionsDependentOnObject(object.object(), false, true, actions))
    return status;
  for (const VxDbObjectId& action : actions)
  {
    const VxDbObjectPointer<VxDbAssocActionBody> body(VxDbAssocAction::actionBody(action));
    VxArray<UInt32> steps;
    if (body && !collect(body.object(), steps))
      for (const UInt32 step : steps)
        if (step)
          ids.append(step);
  }
  return Velt::Ok;
}
