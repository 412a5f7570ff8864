// Names and records that every drawing may have.

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbEntity.h"
#include "dbSymbolTables.h"

#include <cwchar>

// The numbers have gaps, and callers pass them directly, so an entry must keep its number.
const wchar_t* vxdbGetReservedString(int number, bool)
{
  switch (number)
  {
  case 0: return L"ByLayer";
  case 1: return L"ByBlock";
  case 9: return L"ByColor";
  case 11: return L"Global";
  default: return L"";
  }
}

bool vxdbIsReservedString(const wchar_t* name, int number)
{
  const wchar_t* reserved = vxdbGetReservedString(number, false);
  // The test of *reserved keeps a number without a name from matching an empty `name`.
  return name && *reserved && !vxWcsicmp(name, reserved);
}

const VxDbSymbolUtilities::Services* VxDbSymbolUtilities::servicesPtr106()
{
  static const Services services;
  return &services;
}

// Accepts 1 to 255 characters. Asterisks are refused everywhere, so a caller that permits a
// leading one has to skip it first, as VxDbSymbolTableRecord::setName() does. "A|B" passes only
// with allowVerticalBar.
Velt::ErrorStatus VxDbSymbolUtilities::validateSymbolName(const wchar_t* name, bool allowVerticalBar)
{
  constexpr size_t kLongest = 255;
  if (!name || !*name || std::wcslen(name) > kLongest)
    return Velt::InvalidInput;
  // The loop ends before the terminating zero, which wcschr() would otherwise find in the list.
  for (; *name; ++name)
    if (*name < L' ' || (std::wcschr(L"<>/\\\":;?*|,=`", *name) && !(allowVerticalBar && *name == L'|')))
      return Velt::InvalidInput;
  return Velt::Ok;
}

// --- records made on demand

namespace {
const wchar_t* kDefpointsName = L"Defpoints";
const wchar_t* kBackupName = L"*VX_BACKUP_ENTITIES";

// Gives a null id both when the name is absent and when the table cannot be opened.
VxDbObjectId findIn(const VxDbObjectId& tableId, const wchar_t* name)
{
  VxDbObjectPointer<VxDbSymbolTable> table(tableId);
  VxDbObjectId id;
  if (table)
    table->getAt(name, id);
  return id;
}

// Finds the record of that name or makes it; `prepare` is called with a new one.
template<class Record, class Prepare>
Velt::ErrorStatus findOrMake(const VxDbObjectId& tableId, const wchar_t* name, VxDbObjectId& id, Prepare prepare)
{
  // Looks with read access first, so the table is opened for writing only if a record has to be
  // made. findIn() has closed the table again by then.
  id = findIn(tableId, name);
  if (!id.isNull())
    return Velt::Ok;
  VxDbObjectPointer<VxDbSymbolTable> table(tableId, VxDb::kForWrite);
  if (!table)
    return table.status();
  auto* record = new Record;
  Velt::ErrorStatus status = record->setName(name);
  // Runs before the record is added, so it enters the table with its settings in place. A record
  // that already existed is returned as it is, without this call.
  prepare(*record);
  if (status == Velt::Ok)
    status = table->add(record, id);
  // Reached on success and on failure, because the record was allocated here and nobody else
  // disposes of it if it was not added.
  vxdbCloseOrDelete(record);
  return status;
}
}   // namespace

bool VxDbSymbolUtilities::isHiddenLayer(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbLayerTableRecord> layer(id);
  // A layer that cannot be opened counts as not hidden.
  return layer && layer->isHidden();
}

Velt::ErrorStatus VxDbSymbolUtilities::makeDefpointsLayer(VxDbDatabase* database, VxDbObjectId& id)
{
  id.setNull();
  return !database ? Velt::NoDatabase
                   : findOrMake<VxDbLayerTableRecord>(database->layerTableId(), kDefpointsName, id,
                                                      [](VxDbLayerTableRecord& layer) { layer.setIsPlottable(false); });
}

VxDbObjectId VxDbSymbolUtilities::layerDefpointsId(const VxDbDatabase* database)
{
  return database ? findIn(database->layerTableId(), kDefpointsName) : VxDbObjectId();
}

VxDbObjectId VxDbBackupLayer::getBackupEntityLayer(VxDbDatabase* database, bool create)
{
  VxDbObjectId id;
  // The asterisk in this name is accepted because setName() skips a leading one. Hidden and frozen
  // are set only on a new layer.
  if (database && create)
    findOrMake<VxDbLayerTableRecord>(database->layerTableId(), kBackupName, id, [](VxDbLayerTableRecord& layer) {
      layer.setIsHidden(true);
      layer.setIsFrozen(true);
    });
  else if (database)
    id = findIn(database->layerTableId(), kBackupName);
  return id;
}

Velt::ErrorStatus regAppName(VxDbDatabase* database, const wchar_t* name)
{
  VxDbObjectId id;
  return !database
           ? Velt::NoDatabase
           : findOrMake<VxDbRegAppTableRecord>(database->regAppTableId(), name, id, [](VxDbRegAppTableRecord&) {});
}

Velt::ErrorStatus registerXdataApp(VxDbDatabase* database, const wchar_t* name)
{
  return regAppName(database, name);
}

// An entity outside a database refers to the layers and styles of the one that it was made for.
VxDbDatabase* intendedDatabase(const VxDbObject* object)
{
  if (!object)
    return nullptr;
  // The owner decides if there is one; only without it do the references of an entity count.
  if (VxDbDatabase* owner = object->ownerId().database())
    return owner;
  const VxDbEntity* entity = VxDbEntity::cast(object);
  if (!entity)
    return nullptr;
  // Takes the first id whose database still exists, so a stale layer id does not stop the search.
  for (const VxDbObjectId& id : {entity->layerId(), entity->linetypeId(), entity->materialId()})
    if (id.isValid())
      return id.database();
  return nullptr;
}
