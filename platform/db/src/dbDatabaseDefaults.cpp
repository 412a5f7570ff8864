// The objects and settings of every new drawing.

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbStyle.h"
#include "dbSymbolTables.h"

namespace {
// Adds the object and closes it. These objects are the first of their database, so nothing here can be refused.
VxDbObjectId add(VxDbDatabase& database, VxDbObject* object)
{
  VxDbObjectId id;
  database.addVxDbObject(object, id);
  object->close();
  return id;
}

// The dictionary is opened just for this call and closed by the pointer's destructor, so several
// entries can be added one after another.
VxDbObjectId addTo(const VxDbObjectId& dictionaryId, const wchar_t* name, VxDbObject* object)
{
  VxDbObjectPointer<VxDbDictionary> dictionary(dictionaryId, VxDb::kForWrite);
  VxDbObjectId id;
  dictionary->setAt(name, object, id);
  object->close();
  return id;
}

// Creates a named record in a symbol table and closes it; Record selects the kind, and the table
// is opened through its base class.
template<class Record>
VxDbObjectId addRecord(const VxDbObjectId& tableId, const wchar_t* name)
{
  VxDbObjectPointer<VxDbSymbolTable> table(tableId, VxDb::kForWrite);
  auto* record = new Record;
  VxDbObjectId id;
  // The name is set first, so the record already carries it when the table takes it in.
  record->setName(name);
  table->add(record, id);
  record->close();
  return id;
}

// The same reserved string serves as the material's own name and as its key in the dictionary, so
// the two agree.
VxDbObjectId addMaterial(const VxDbObjectId& dictionary, int reservedName)
{
  const wchar_t* name = vxdbGetReservedString(reservedName, false);
  auto* material = new VxDbMaterial;
  material->setName(name);
  return addTo(dictionary, name, material);
}
}   // namespace

// Builds from the outside in: tables and the root dictionary, then the dictionaries inside it,
// then records and materials. Each step uses ids stored by an earlier one. Every added object
// takes the next handle, so changing the order changes the handles in new drawings.
void VxDbDatabase::buildDefaults()
{
  const VxDbSymbolUtilities::Services* const names = VxDbSymbolUtilities::servicesPtr106();

  m_known.blocks = add(*this, new VxDbBlockTable);
  m_known.layers = add(*this, new VxDbLayerTable);
  m_known.linetypes = add(*this, new VxDbLinetypeTable);
  m_known.applications = add(*this, new VxDbRegAppTable);
  m_known.namedObjects = add(*this, new VxDbDictionary);
  m_known.materials = addTo(m_known.namedObjects, L"MATERIALS", new VxDbDictionary);
  m_known.visualStyles = addTo(m_known.namedObjects, L"VISUAL_STYLES", new VxDbDictionary);
  m_known.plotStyles = addTo(m_known.namedObjects, L"PLOT_STYLES", new VxDbDictionary);
  m_known.groups = addTo(m_known.namedObjects, L"GROUPS", new VxDbDictionary);

  m_known.modelSpace = addRecord<VxDbBlockTableRecord>(m_known.blocks, names->blockModelSpaceName());
  m_known.paperSpace = addRecord<VxDbBlockTableRecord>(m_known.blocks, names->blockPaperSpaceName());

  // The first linetype made also becomes the current one.
  setCeltype(addRecord<VxDbLinetypeTableRecord>(m_known.linetypes, vxdbGetReservedString(0, false)));
  addRecord<VxDbLinetypeTableRecord>(m_known.linetypes, vxdbGetReservedString(1, false));
  // Kept because the first layer needs its id below; linetypes therefore come before layers.
  const VxDbObjectId continuous =
    addRecord<VxDbLinetypeTableRecord>(m_known.linetypes, names->linetypeContinuousName());
  setClayer(addRecord<VxDbLayerTableRecord>(m_known.layers, names->layerZeroName()));
  // The temporary pointer opens the layer for this statement and closes it at the end of it.
  VxDbObjectPointer<VxDbLayerTableRecord>(clayer(), VxDb::kForWrite)->setLinetypeObjectId(continuous);

  setByLayerMaterial(addMaterial(m_known.materials, 0));
  setByBlockMaterial(addMaterial(m_known.materials, 1));
  setGlobalMaterial(addMaterial(m_known.materials, 11));
  // Needs the ByLayer material, which was set three lines earlier.
  setCmaterial(byLayerMaterial());
}
