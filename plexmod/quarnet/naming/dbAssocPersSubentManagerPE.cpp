/*
 * Gives the extension its default behaviour: collecting and cloning report success and leave the
 * lists and the object untouched, so derived classes override what their objects need. The manager
 * is looked up in the object's database, and a null object gives a null id.
 */
#include "dbAssocPersSubentManagerPE.h"

#include "dbAssocPersSubentManager.h"

QUARNET_DEFINE_CLASS(VxDbAssocPersSubentManagerPE)

Velt::ErrorStatus VxDbAssocPersSubentManagerPE::collectPersSubentNamingData(const VxDbObject*, VxArray<UInt32>&,
                                                                            VxArray<UInt32>&)
{
  return Velt::Ok;
}

Velt::ErrorStatus VxDbAssocPersSubentManagerPE::clonePersSubentNamingData(VxDbObject*,
                                                                          VxDbAssocPersSubentManagerCloner*)
{
  return Velt::Ok;
}

VxDbObjectId VxDbAssocPersSubentManagerPE::getManagerInstance(const VxDbObject* object, bool createIfNotFound,
                                                              const VxString& key)
{
  return object ? VxDbAssocPersSubentManager::getInstanceFromDatabase(object->database(), createIfNotFound, key)
                : VxDbObjectId();
}
