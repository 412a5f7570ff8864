/*
 * Looks up an object by its key in the named-objects dictionary, or makes one and enters it there,
 * preferring to revive an erased object of exactly that class.
 */
#include "namedManager.h"

#include "dbDatabase.h"
#include "dbDictionary.h"

using Velt::ErrorStatus;

ErrorStatus findNamedManager(VxDbDatabase* database, const wchar_t* key, VxDbObjectId& id)
{
  id.setNull();
  if (!database)
    return Velt::NoDatabase;
  const VxDbObjectPointer<VxDbDictionary> dictionary(database->namedObjectsDictionaryId());
  return dictionary ? dictionary->getAt(key, id) : dictionary.status();
}

namespace {

VxDbObjectId erasedObjectOf(VxDbDatabase& database, const VxRxClass* objectClass)
{
  for (VxDbHandleTableIterator walk(&database); !walk.done(); walk.step())
    if (walk.id().objectClass() == objectClass && walk.id().isErased())
      return walk.id();
  return VxDbObjectId();
}

}   // namespace

VxDbObjectId makeNamedManager(VxDbDatabase* database, const wchar_t* key, VxRxClass* managerClass)
{
  VxDbObjectPointer<VxDbDictionary> dictionary(database->namedObjectsDictionaryId(), VxDb::kForWrite);
  if (!dictionary)
    return VxDbObjectId();

  VxDbObject* manager = nullptr;
  const VxDbObjectId erased = erasedObjectOf(*database, managerClass);
  // A new object is made if none was erased, or if the erased one cannot be opened or restored.
  if (erased.isNull() || vxdbOpenObject(manager, erased, VxDb::kForWrite, true) || manager->erase(false))
  {
    if (manager)
      manager->close();
    manager = static_cast<VxDbObject*>(managerClass->create());
  }
  VxDbObjectId id;
  // If the entry fails, a revived object, which already has an id, is erased again. A new one has
  // no id and is left to vxdbCloseOrDelete.
  if (dictionary->setAt(key, manager, id) && !manager->objectId().isNull())
    manager->erase();
  vxdbCloseOrDelete(manager);
  return id;
}
