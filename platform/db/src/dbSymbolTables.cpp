/*
 * Implements symbol tables, their records and the iterators over them. A table maps names to ids
 * in its implementation object, while each record also stores its own name, so add() and setName()
 * must keep the two in step. Both refuse a name that another record has before they change the
 * table. Layers add flags, a colour and a linetype to the plain record, and report their changes
 * to the section services when they are closed.
 */
#include "dbSymbolTables.h"

#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbFile.h"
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

VxDbOwnedObjectsIterator::VxDbOwnedObjectsIterator(const VxArray<VxDbObjectId>& ids, bool atBeginning, bool skipErased)
  : m_ids(ids)
{
  start(atBeginning, skipErased);
}

void VxDbOwnedObjectsIterator::start(bool atBeginning, bool skipErased)
{
  // With three ids a backward walk starts at 2; with none it starts at -1, and a forward walk at
  // 0, so both are past the end at once.
  m_place = atBeginning ? 0 : m_ids.length() - 1;
  pass(atBeginning ? 1 : -1, skipErased);
}

void VxDbOwnedObjectsIterator::step(bool forward, bool skipErased)
{
  m_place += forward ? 1 : -1;
  pass(forward ? 1 : -1, skipErased);
}

void VxDbOwnedObjectsIterator::pass(int direction, bool skipErased)
{
  // Skips in the direction of the walk, and tests done() first, because there is no id to ask
  // beyond the ends.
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
  // A name that is not found leaves the caller's id null, not at its former value.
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
  // A record named "*U" asks for a generated name. It gets one before the check for duplicates,
  // and setName() does not look for a table here, because the record has no id yet.
  if (record->name().compareNoCase(L"*U") == 0)
    record->setName(entries.nextAnonymousName());
  if (!entries.find(record->name()).isNull())
    return Velt::NameTaken;
  const Velt::ErrorStatus status = vxdbAdopt(entries, record, id);
  // Entered only after the adoption, which supplies the id.
  if (status == Velt::Ok)
    entries.enter(record->name(), id);
  return status;
}

Velt::ErrorStatus VxDbSymbolTable::newIterator(VxDbSymbolTableIterator*& iterator, bool atBeginning,
                                               bool skipErased) const
{
  assertReadEnabled();
  // The ids are collected now, so records added later do not appear in this iteration.
  VxArray<VxDbObjectId> ids;
  for (const auto& entry : entriesOf(this).entries())
    ids.append(entry.second);
  iterator = new VxDbSymbolTableIterator(ids, atBeginning, skipErased);
  return Velt::Ok;
}

// --- records

VxDbSymbolTableRecord::VxDbSymbolTableRecord()
{
  makeImp<VxDbImpSymbolTableRecord>(this);
}

// For derived classes that make their own implementation object, as the layer record does; the
// default constructor would make the plain one.
VxDbSymbolTableRecord::VxDbSymbolTableRecord(VxDbSystemInternals* none) : VxDbObject(none)
{}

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
  const bool isReserved = newName && *newName == L'*';   // spaces and anonymous blocks
  // A leading asterisk is skipped, because the validation refuses it: "*U12" is checked as "U12",
  // and "*" alone fails as an empty name. Null is passed on as null and refused.
  if (const Velt::ErrorStatus status = VxDbSymbolUtilities::validateSymbolName(newName + isReserved, true))
    return status;
  const VxString& present = recordOf(this).name;
  if (present == newName)
    return Velt::Ok;

  // Stays empty for a record outside a table, which has no entry to move. Otherwise it keeps the
  // table open for writing until the end.
  VxDbObjectPointer<VxDbSymbolTable> table;
  if (!objectId().isNull() && !ownerId().isNull())
  {
    if (const Velt::ErrorStatus status = table.open(ownerId(), VxDb::kForWrite))
      return status;
    const VxDbObjectId other = entriesOf(table.object()).find(newName);
    // Finding this very record is no clash.
    if (!other.isNull() && other != objectId())
      return Velt::NameTaken;
  }
  assertWriteEnabled();
  if (table)
  {
    // The old entry goes first, so that the id survives if both names lead to the same entry.
    // `present` refers to the stored name, so this must also happen before that name is
    // overwritten below.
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
  Int16& bits = layerOf(this).bits;
  // With bits 5, switching 4 off gives 1, and switching 2 on gives 7. The cast is needed because
  // the operators yield int.
  bits = Int16(on ? bits | bit : bits & ~bit);
}

VxCmColor VxDbLayerTableRecord::color() const
{
  assertReadEnabled();
  return layerOf(this).color;
}

Velt::ErrorStatus VxDbLayerTableRecord::setColor(const VxCmColor& color)
{
  if (color.isByLayer() || color.isByBlock())
    return Velt::InvalidInput;   // a layer has nothing to take its colour from
  assertWriteEnabled();
  layerOf(this).color = color;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbLayerTableRecord::setLinetypeObjectId(const VxDbObjectId& id)
{
  if (DbUtil::isOfOtherDrawing(id, database()))
    return Velt::InvalidInput;
  assertWriteEnabled();
  layerOf(this).linetype = id;
  return Velt::Ok;
}

bool VxDbImpLayerTableRecord::locksEntities()
{
  return bits & VxDbLayerTableRecord::kLocked;   // without assertReadEnabled, because the layer need not be open
}

Velt::ErrorStatus VxDbImpLayerTableRecord::subClose()
{
  // Only a write session that modified the layer is reported, and nothing is while the drawing is
  // being read.
  if (isWriteSession() && isModified() && VxDbSectionServices::host() && !database()->isReading())
    VxDbSectionServices::host()->layerChanged(database(), objectId());
  return VxDbImpSymbolTableRecord::subClose();
}

// --- filing

void VxDbImpSymbolTableRecord::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbSymbolTableRecord");
  fields.value(2, name);
}

void VxDbImpLayerTableRecord::listFields(VxDbFields& fields)
{
  // The fields of the base class come first. The order is the file layout for reading and writing
  // alike.
  VxDbImpSymbolTableRecord::listFields(fields);
  fields.beginClass(L"VxDbLayerTableRecord");
  fields.value(70, bits);
  fields.value(340, linetype);
  fields.value(62, color);
}
