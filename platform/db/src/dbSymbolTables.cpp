#include "dbSymbolTables.h"

#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbImpNamedObjects.h"
#include "dbImpSymbolTables.h"

VXDB_DEFINE_CLASS_WITH_IMP(VxDbSymbolTable, VxDbImpNamedObjects)
VXDB_DEFINE_CLASS(VxDbLayerTable)
VXDB_DEFINE_CLASS(VxDbLinetypeTable)
VXDB_DEFINE_CLASS(VxDbRegAppTable)
VXDB_DEFINE_CLASS(VxDbBlockTable)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbSymbolTableRecord, VxDbImpSymbolTableRecord)
VXDB_DEFINE_CLASS(VxDbLinetypeTableRecord)
VXDB_DEFINE_CLASS(VxDbRegAppTableRecord)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbLayerTableRecord, VxDbImpLayerTableRecord)

// --- iterators

VxDbOwnedObjectsIterator::VxDbOwnedObjectsIterator(std::vector<VxDbObjectId> ids, bool atBeginning, bool skipErased)
  : m_ids(std::move(ids))
{
  start(atBeginning, skipErased);
}

void VxDbOwnedObjectsIterator::start(bool atBeginning, bool skipErased)
{
  m_place = atBeginning ? 0 : Int64(m_ids.size()) - 1;
  pass(atBeginning ? 1 : -1, skipErased);
}

bool VxDbOwnedObjectsIterator::done() const
{
  return m_place < 0 || m_place >= Int64(m_ids.size());
}

void VxDbOwnedObjectsIterator::step(bool forward, bool skipErased)
{
  m_place += forward ? 1 : -1;
  pass(forward ? 1 : -1, skipErased);
}

void VxDbOwnedObjectsIterator::pass(int direction, bool skipErased)
{
  while (skipErased && !done() && id().isErased())
    m_place += direction;
}

// --- tables

VxDbSymbolTable::VxDbSymbolTable()
{
  makeImp<VxDbImpNamedObjects>(this);
}

static VxDbImpNamedObjects& entriesOf(const VxDbSymbolTable* table)
{
  return static_cast<VxDbImpNamedObjects&>(*table->imp());
}

Velt::ErrorStatus VxDbSymbolTable::getAt(const wchar_t* name, VxDbObjectId& id) const
{
  assertReadEnabled();
  id = entriesOf(this).find(name);
  return id.isNull() ? Velt::NotFound : Velt::Ok;
}

bool VxDbSymbolTable::has(const wchar_t* name) const
{
  VxDbObjectId id;
  return getAt(name, id) == Velt::Ok;
}

Velt::ErrorStatus VxDbSymbolTable::add(VxDbSymbolTableRecord* record)
{
  VxDbObjectId id;
  return add(record, id);
}

Velt::ErrorStatus VxDbSymbolTable::add(VxDbSymbolTableRecord* record, VxDbObjectId& id)
{
  id.setNull();
  if (!record)
    return Velt::NullOutput;
  if (record->name().isEmpty())
    return Velt::InvalidInput;
  if (!record->objectId().isNull())
    return Velt::AlreadyInDatabase;
  VxDbImpNamedObjects& entries = entriesOf(this);
  if (record->name().compareNoCase(L"*U") == 0)
  {
    size_t number = entries.entries().size();
    while (entries.entries().count(VxString::format(L"*U%zu", number)))
      ++number;
    record->setName(VxString::format(L"*U%zu", number));
  }
  if (!entries.find(record->name()).isNull())
    return Velt::NameTaken;
  const Velt::ErrorStatus status = vxdbAdopt(entries, record, id);
  if (status == Velt::Ok)
    entries.enter(record->name(), id);
  return status;
}

Velt::ErrorStatus VxDbSymbolTable::newIterator(VxDbSymbolTableIterator*& iterator, bool atBeginning, bool skipErased) const
{
  assertReadEnabled();
  std::vector<VxDbObjectId> ids;
  for (const auto& entry : entriesOf(this).entries())
    ids.push_back(entry.second);
  iterator = new VxDbSymbolTableIterator(std::move(ids), atBeginning, skipErased);
  return Velt::Ok;
}

// --- records

VxDbSymbolTableRecord::VxDbSymbolTableRecord()
{
  makeImp<VxDbImpSymbolTableRecord>(this);
}

VxDbSymbolTableRecord::VxDbSymbolTableRecord(VxDbSystemInternals* none) : VxDbObject(none) {}

static VxDbImpSymbolTableRecord& recordOf(const VxDbSymbolTableRecord* record)
{
  return static_cast<VxDbImpSymbolTableRecord&>(*record->imp());
}

const VxString& VxDbSymbolTableRecord::name() const
{
  assertReadEnabled();
  return recordOf(this).name;
}

Velt::ErrorStatus VxDbSymbolTableRecord::getName(VxString& out) const
{
  out = name();
  return Velt::Ok;
}

Velt::ErrorStatus VxDbSymbolTableRecord::setName(const wchar_t* newName)
{
  const bool isReserved = newName && *newName == L'*'; // spaces and anonymous blocks
  if (const Velt::ErrorStatus status = VxDbSymbolUtilities::validateSymbolName(newName + isReserved, true))
    return status;
  const VxString& present = recordOf(this).name;
  if (present == newName)
    return Velt::Ok;

  VxDbObjectPointer<VxDbSymbolTable> table;
  if (!objectId().isNull() && !ownerId().isNull())
  {
    if (const Velt::ErrorStatus status = table.open(ownerId(), VxDb::kForWrite))
      return status;
    const VxDbObjectId other = entriesOf(table.object()).find(newName);
    if (!other.isNull() && other != objectId())
      return Velt::NameTaken;
  }
  assertWriteEnabled();
  if (table)
  {
    entriesOf(table.object()).enter(present, VxDbObjectId());
    entriesOf(table.object()).enter(newName, objectId());
  }
  recordOf(this).name = newName;
  return Velt::Ok;
}

// --- layers

VxDbLayerTableRecord::VxDbLayerTableRecord() : VxDbSymbolTableRecord(nullptr)
{
  makeImp<VxDbImpLayerTableRecord>(this);
}

static VxDbImpLayerTableRecord& layerOf(const VxDbLayerTableRecord* layer)
{
  return static_cast<VxDbImpLayerTableRecord&>(*layer->imp());
}

bool VxDbLayerTableRecord::is(Bit bit) const
{
  assertReadEnabled();
  return layerOf(this).bits & bit;
}

void VxDbLayerTableRecord::set(Bit bit, bool on)
{
  assertWriteEnabled();
  UInt16& bits = layerOf(this).bits;
  bits = UInt16(on ? bits | bit : bits & ~bit);
}

VxCmColor VxDbLayerTableRecord::color() const
{
  assertReadEnabled();
  return layerOf(this).color;
}

Velt::ErrorStatus VxDbLayerTableRecord::setColor(const VxCmColor& color)
{
  if (color.isByLayer() || color.isByBlock())
    return Velt::InvalidInput; // there is nobody else to ask
  assertWriteEnabled();
  layerOf(this).color = color;
  return Velt::Ok;
}

VxDbObjectId VxDbLayerTableRecord::linetypeObjectId() const
{
  assertReadEnabled();
  return layerOf(this).linetype;
}

Velt::ErrorStatus VxDbLayerTableRecord::setLinetypeObjectId(const VxDbObjectId& id)
{
  assertWriteEnabled();
  layerOf(this).linetype = id;
  return Velt::Ok;
}

bool VxDbImpLayerTableRecord::locksEntities()
{
  return bits & VxDbLayerTableRecord::kLocked; // asked without an open
}

Velt::ErrorStatus VxDbImpLayerTableRecord::subClose()
{
  if (isWriteSession() && isModified() && VxDbSectionServices::host() && !database()->isReading())
    VxDbSectionServices::host()->layerChanged(database(), objectId());
  return VxDbImpSymbolTableRecord::subClose();
}

// --- filing

namespace
{
const wchar_t* recordMarker = L"VxDbSymbolTableRecord";
const wchar_t* layerMarker = L"VxDbLayerTableRecord";
constexpr int  nameCode = 2, bitsCode = 70, colorCode = 62, linetypeCode = 340;
}

Velt::ErrorStatus VxDbImpSymbolTableRecord::dwgOutFields(VxDbDwgFiler* filer)
{
  const Velt::ErrorStatus status = VxDbImpObject::dwgOutFields(filer);
  return status ? status : filer->writeString(name);
}

Velt::ErrorStatus VxDbImpSymbolTableRecord::dwgInFields(VxDbDwgFiler* filer)
{
  const Velt::ErrorStatus status = VxDbImpObject::dwgInFields(filer);
  return status ? status : filer->readString(name);
}

Velt::ErrorStatus VxDbImpSymbolTableRecord::dxfOutFields(VxDbDxfFiler* filer)
{
  VxDbImpObject::dxfOutFields(filer);
  filer->writeItem(100, recordMarker);
  return filer->writeItem(nameCode, name);
}

Velt::ErrorStatus VxDbImpSymbolTableRecord::dxfInFields(VxDbDxfFiler* filer)
{
  const Velt::ErrorStatus status = VxDbImpObject::dxfInFields(filer);
  if (status || !filer->atSubclassData(recordMarker))
    return status;
  return VxDbDxfUtils::readString(filer, name, nameCode);
}

Velt::ErrorStatus VxDbImpLayerTableRecord::dwgOutFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpSymbolTableRecord::dwgOutFields(filer))
    return status;
  filer->writeUInt16(bits);
  color.dwgOut(filer);
  return filer->writeHardPointerId(linetype);
}

Velt::ErrorStatus VxDbImpLayerTableRecord::dwgInFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpSymbolTableRecord::dwgInFields(filer))
    return status;
  filer->readUInt16(bits);
  color.dwgIn(filer);
  return filer->readHardPointerId(linetype);
}

Velt::ErrorStatus VxDbImpLayerTableRecord::dxfOutFields(VxDbDxfFiler* filer)
{
  VxDbImpSymbolTableRecord::dxfOutFields(filer);
  filer->writeItem(100, layerMarker);
  filer->writeItem(bitsCode, bits);
  filer->writeItem(linetypeCode, linetype);
  return color.dxfOut(filer);
}

Velt::ErrorStatus VxDbImpLayerTableRecord::dxfInFields(VxDbDxfFiler* filer)
{
  const Velt::ErrorStatus status = VxDbImpSymbolTableRecord::dxfInFields(filer);
  if (status || !filer->atSubclassData(layerMarker))
    return status;
  resbuf item;
  while (filer->readItem(&item) == Velt::Ok)
    if (item.type == bitsCode && item.get<Int16>())
      bits = UInt16(*item.get<Int16>());
    else if (item.type == linetypeCode)
      linetype = filer->objectId(item);
    else if (item.type == colorCode)
      color.dxfIn(filer);
  return filer->filerStatus();
}
