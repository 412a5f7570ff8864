#include "hostHelpers.h"

#include "dbDatabase.h"
#include "dbImpObject.h"

VxDbHostApplicationServices* hostAppServices()
{
  static VxDbHostApplicationServices** const reference = VxDbHostApplicationServices::getRefPtr();
  return reference ? *reference : nullptr;
}

VeltInternalServices* hostInternalServices()
{
  VxDbHostApplicationServices* host = hostAppServices();
  return host ? host->internalServices() : nullptr;
}

bool associativePersistenceIsOff()
{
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

VxDbDatabase* databaseOf(const VxDbImpObject* object)
{
  return object ? object->database() : nullptr;
}

VxDbHeader* databaseHeaderOf(const VxDbImpObject* object)
{
  VxDbDatabase* db = databaseOf(object);
  if (!db && hostAppServices())
    db = hostAppServices()->workingDatabase();
  return db ? db->header() : nullptr;
}

VxDbGlobals* globalsOf(const VxDbImpObject* object)
{
  if (VxDbDatabase* db = databaseOf(object))
    return db->globals();
  VxDbHostApplicationServices* host = hostAppServices();
  return host ? host->globals() : getDefaultGlobals();
}
