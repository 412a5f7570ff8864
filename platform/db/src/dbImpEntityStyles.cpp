// Layers, linetypes and materials of an entity as records of its own database.

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbImpEntity.h"
#include "dbServices.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"
#include "entityStyles.h"

namespace {
// Returns the database in which names for an object are looked up.
VxDbDatabase* databaseFor(const VxDbObject* object)
{
  // The object's own database comes first, then the one it is intended for, then the working
  // database of the host. The result is null if none of them exists, which callers have to check.
  if (VxDbDatabase* database = object->database())
    return database;
  if (VxDbDatabase* database = intendedDatabase(object))
    return database;
  VxDbHostApplicationServices* services = *VxDbHostApplicationServices::getRefPtr();
  return services ? services->workingDatabase() : nullptr;
}

// Works for symbol tables and dictionaries alike, because both offer getAt with a name and an id.
// If the container cannot be opened, the status of the pointer is returned and `id` stays as it
// was.
template<class Table>
Velt::ErrorStatus find(const VxDbObjectId& tableId, const wchar_t* name, VxDbObjectId& id)
{
  const VxDbObjectPointer<Table> table(tableId);
  return table ? table->getAt(name, id) : table.status();
}

// Returns the record of the same name in the table or dictionary, or the fallback if there is none. Returns `id` itself
// if it belongs to the same database already.
template<class Table>
VxDbObjectId counterpart(const VxDbObjectId& id, const VxDbObjectId& tableId, const VxDbObjectId& fallback)
{
  if (id.isValid() && id.database() == tableId.database())
    return id;
  VxString name;
  VxDbObjectId found;
  // A material's name is known only to the dictionary that owns it, so the owner is opened. Layers
  // and linetypes carry the name in their own record.
  if constexpr (std::is_same_v<Table, VxDbDictionary>)
  {
    if (const VxDbObjectPointer<VxDbDictionary> dictionary(id.ownerId()); dictionary)
      dictionary->nameAt(id, name);
  }
  else if (const VxDbObjectPointer<VxDbSymbolTableRecord> record(id); record)
    name = record->name();
  // With a layer "Walls" from another drawing, the result is the "Walls" of this drawing if it has
  // one, otherwise the fallback. A record that cannot be opened leaves the name empty and leads to
  // the fallback too.
  return !name.isEmpty() && find<Table>(tableId, name, found) == Velt::Ok ? found : fallback;
}
}   // namespace

// Returns a converted set and leaves this one unchanged. Without a drawing, or with one that has
// no layer table yet, there is nothing to look names up in, so the ids are returned as they are.
EntityStyles EntityStyles::in(const VxDbDatabase* drawing) const
{
  if (!drawing || drawing->layerTableId().isNull())
    return *this;
  VxDbObjectId byLayer;
  // The status is not needed: if the search fails, byLayer stays null and the linetype falls back
  // to a null id.
  find<VxDbLinetypeTable>(drawing->linetypeTableId(), vxdbGetReservedString(0, false), byLayer);
  return {
    counterpart<VxDbLayerTable>(layer, drawing->layerTableId(), drawing->clayer()),
    counterpart<VxDbLinetypeTable>(linetype, drawing->linetypeTableId(), byLayer),
    counterpart<VxDbDictionary>(material, drawing->materialDictionaryId(), drawing->byLayerMaterial()),
  };
}

// For an entity without a database the three ids stay the same, because in() then returns its own
// values.
void VxDbImpEntity::useStylesOfDatabase()
{
  const EntityStyles styles = EntityStyles{m_layer, m_linetype, m_material}.in(database());
  m_layer = styles.layer;
  m_linetype = styles.linetype;
  m_material = styles.material;
}

void VxDbImpEntity::setDatabaseDefaults(VxDbDatabase& drawing)
{
  // Has to precede the first assignment, because an undo image must show the old values.
  assertWriteEnabled();
  keepColor(drawing.cecolor());
  m_layer = drawing.clayer();
  m_linetype = drawing.celtype();
  m_material = drawing.cmaterial();
  setFlags(kColorModified | kLayerModified);
}

void VxDbEntity::setDatabaseDefaults(VxDbDatabase* drawing)
{
  // A null argument is replaced by the result of databaseFor. If that is null as well, the entity
  // silently keeps its values.
  if (drawing || (drawing = databaseFor(this)))
    impEntity()->setDatabaseDefaults(*drawing);
}

// --- by name

Velt::ErrorStatus VxDbEntity::setLayer(const wchar_t* name, bool doSubents, bool allowHidden)
{
  // The name is only turned into an id here; the overload for ids makes the change. An unknown
  // name returns the status of the search and leaves the entity alone.
  VxDbObjectId id;
  VxDbDatabase* const drawing = databaseFor(this);
  if (!drawing)
    return Velt::NoDatabase;
  const Velt::ErrorStatus status = find<VxDbLayerTable>(drawing->layerTableId(), name, id);
  return status ? status : setLayer(id, doSubents, allowHidden);
}

Velt::ErrorStatus VxDbEntity::setLinetype(const wchar_t* name, bool doSubents)
{
  VxDbObjectId id;
  VxDbDatabase* const drawing = databaseFor(this);
  if (!drawing)
    return Velt::NoDatabase;
  const Velt::ErrorStatus status = find<VxDbLinetypeTable>(drawing->linetypeTableId(), name, id);
  return status ? status : setLinetype(id, doSubents);
}

// Differs from the layer and linetype setters in that it searches a dictionary, not a symbol
// table.
Velt::ErrorStatus VxDbImpEntity::setMaterial(const wchar_t* name, bool doSubents)
{
  VxDbObjectId id;
  VxDbDatabase* const drawing = databaseFor(self());
  if (!drawing)
    return Velt::NoDatabase;
  const Velt::ErrorStatus status = find<VxDbDictionary>(drawing->materialDictionaryId(), name, id);
  return status ? status : setMaterial(id, doSubents);
}

Velt::ErrorStatus VxDbImpEntity::setMaterialMapper(const VxGiMapper& mapper, bool)
{
  return vxdbSetMaterialMapper(self(), mapper, databaseFor(self()));
}
