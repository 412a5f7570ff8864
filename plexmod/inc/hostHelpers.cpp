/*
 * Reaches the host's settings, working database and globals through hostAppServices, and gives
 * null, none or a default where a link is missing. Resource texts come from a separate instance.
 * For an implementation object, its own database comes first; the host is asked only if there is
 * none.
 */
#include "hostHelpers.h"

#include "dbDatabase.h"
#include "dbImpObject.h"
#include "rxClass.h"

VxDbHostApplicationServices* hostAppServices()
{
  // Only the address of the host's pointer is kept. The pointer itself is read on each call, so
  // services that change later are seen.
  static VxDbHostApplicationServices** const reference = VxDbHostApplicationServices::getRefPtr();
  return reference ? *reference : nullptr;
}

VeltInternalServices* hostInternalServices()
{
  VxDbHostApplicationServices* host = hostAppServices();
  return host ? host->internalServices() : nullptr;
}

std::optional<Int16> hostSetting(const wchar_t* name)
{
  constexpr int kFound = 5100;
  resbuf value;
  if (!hostInternalServices() || hostInternalServices()->getVar(name, value) != kFound)
    return {};
  const Int16* const number = value.get<Int16>();
  return number ? std::optional<Int16>(*number) : std::nullopt;
}

VxDbDatabase* workingDatabase()
{
  const VxDbHostApplicationServices* const host = hostAppServices();
  return host ? host->workingDatabase() : nullptr;
}

bool associativePersistenceIsOff()
{
  // The first call fixes the answer: if there are no host services at that moment, it stays false.
  static const bool isOff = hostAppServices() && hostAppServices()->associativePersistenceOff();
  return isOff;
}

VxString loadResourceString(int id)
{
  VxString text;
  VxDbResourceInstance& texts = vxdbResourceInstance();
  if (texts.isLoaded())
    texts.tryLoadString(id, text);
  return text;
}

bool messagesShown()
{
  const VxDbHostApplicationServices* const host = hostAppServices();
  // Without host services, messages count as shown.
  return !host || host->messagesShown();
}

bool isObjectOfClass(const VxDbObjectId& id, const wchar_t* className)
{
  const VxRxClass* const found = id.objectClass();
  const VxRxClass* const wanted = vxrxFindVxRxClass(className);
  return found && wanted && found->isDerivedFrom(wanted);
}

VxDbDatabase* databaseOf(const VxDbImpObject* object)
{
  return object ? object->database() : nullptr;
}

VxDbDatabase* ownOrWorkingDatabase(const VxDbImpObject* object)
{
  VxDbDatabase* const own = databaseOf(object);
  return own ? own : workingDatabase();
}

VxDbHeader* databaseHeaderOf(const VxDbImpObject* object)
{
  VxDbDatabase* const db = ownOrWorkingDatabase(object);
  return db ? db->header() : nullptr;
}

VxDbGlobals* globalsOf(const VxDbImpObject* object)
{
  // Unlike databaseHeaderOf, this never turns to the working database: an object in no database
  // gets the host's globals.
  if (VxDbDatabase* db = databaseOf(object))
    return db->globals();
  VxDbHostApplicationServices* host = hostAppServices();
  return host ? host->globals() : getDefaultGlobals();
}
