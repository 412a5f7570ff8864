// dbSymbolTables.h
//
// The named things that entities refer to: blocks, layers, linetypes, and the applications with extended data. A table
// finds its records by name, without regard to case; a record knows its own name. The database has one table of each
// kind.
//
// A block is a list of entities that it owns. Model space and paper space are blocks, and every entity of a drawing
// lies in one.
#pragma once

#include "dbColor.h"
#include "dbOpen.h"

class VxDbEntity;
class VxDbSortentsTable;

// Iterates over the objects that existed when the iterator was made. Objects may be added, erased and replaced
// meanwhile.
class VxDbOwnedObjectsIterator
{
public:
  VxDbOwnedObjectsIterator(const VxArray<VxDbObjectId>& ids, bool atBeginning, bool skipErased);

  void start(bool atBeginning = true, bool skipErased = true);
  bool done() const { return m_place < 0 || m_place >= m_ids.length(); }
  void step(bool forward = true, bool skipErased = true);

protected:
  VxDbObjectId id() const { return done() ? VxDbObjectId() : m_ids[m_place]; }

private:
  void pass(int direction, bool skipErased);

  VxArray<VxDbObjectId> m_ids;
  int m_place = 0;
};

// --- tables and records

class VxDbSymbolTableRecord : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbSymbolTableRecord)
public:
  const VxString& name() const;
  Velt::ErrorStatus getName(VxString& name) const;
  // Velt::NameTaken when another record of the table has it; InvalidInput for what is no symbol name.
  Velt::ErrorStatus setName(const wchar_t* name);

protected:
  VxDbSymbolTableRecord();
  explicit VxDbSymbolTableRecord(VxDbSystemInternals*);
};

class VxDbSymbolTableIterator : public VxDbOwnedObjectsIterator
{
public:
  using VxDbOwnedObjectsIterator::VxDbOwnedObjectsIterator;
  VxDbObjectId getRecordId() const { return id(); }
  template<class T>
  Velt::ErrorStatus getRecord(T*& record, VxDb::OpenMode mode = VxDb::kForRead) const
  {
    return vxdbOpenObject(record, id(), mode);
  }
};

class VxDbSymbolTable : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbSymbolTable)
public:
  Velt::ErrorStatus getAt(const wchar_t* name, VxDbObjectId& id) const;   // Velt::NotFound
  template<class T>
  Velt::ErrorStatus getAt(const wchar_t* name, T*& record, VxDb::OpenMode mode = VxDb::kForRead) const
  {
    VxDbObjectId id;
    record = nullptr;
    const Velt::ErrorStatus status = getAt(name, id);
    return status ? status : vxdbOpenObject(record, id, mode);
  }
  bool has(const wchar_t* name) const;

  // Adds a new record, which stays open for write. A block named "*U" gets the next free name "*U<n>".
  Velt::ErrorStatus add(VxDbSymbolTableRecord* record);
  Velt::ErrorStatus add(VxDbSymbolTableRecord* record, VxDbObjectId& id);

  Velt::ErrorStatus newIterator(VxDbSymbolTableIterator*& iterator, bool atBeginning = true,
                                bool skipErased = true) const;

protected:
  VxDbSymbolTable();
};

class VxDbLayerTable : public VxDbSymbolTable
{
  VXDB_CLASS(VxDbLayerTable)
};

class VxDbLinetypeTable : public VxDbSymbolTable
{
  VXDB_CLASS(VxDbLinetypeTable)
};

class VxDbRegAppTable : public VxDbSymbolTable
{
  VXDB_CLASS(VxDbRegAppTable)
};

class VxDbBlockTable : public VxDbSymbolTable
{
  VXDB_CLASS(VxDbBlockTable)
};

class VxDbLinetypeTableRecord : public VxDbSymbolTableRecord
{
  VXDB_CLASS(VxDbLinetypeTableRecord)
};

class VxDbRegAppTableRecord : public VxDbSymbolTableRecord
{
  VXDB_CLASS(VxDbRegAppTableRecord)
};

class VxDbLayerTableRecord : public VxDbSymbolTableRecord
{
  VXDB_CLASS_WITH_IMP(VxDbLayerTableRecord)
public:
  VxDbLayerTableRecord();

  bool isOff() const { return is(kOff); }
  bool isFrozen() const { return is(kFrozen); }
  bool isLocked() const { return is(kLocked); }   // see vxdbOpenObjectOnLockedLayerForWrite
  bool isHidden() const { return is(kHidden); }   // not offered to users
  bool isPlottable() const { return !is(kNotPlotted); }
  void setIsOff(bool on) { set(kOff, on); }
  void setIsFrozen(bool on) { set(kFrozen, on); }
  void setIsLocked(bool on) { set(kLocked, on); }
  void setIsHidden(bool on) { set(kHidden, on); }
  void setIsPlottable(bool on) { set(kNotPlotted, !on); }

  VxCmColor color() const;
  Velt::ErrorStatus setColor(const VxCmColor& color);
  Velt::ErrorStatus setLinetypeObjectId(const VxDbObjectId& id);

private:
  friend class VxDbImpLayerTableRecord;
  enum Bit { kFrozen = 1, kOff = 2, kLocked = 4, kHidden = 8, kNotPlotted = 16 };
  bool is(Bit bit) const;
  void set(Bit bit, bool on);
};

// --- blocks

class VxDbBlockTableRecordIterator : public VxDbOwnedObjectsIterator
{
public:
  using VxDbOwnedObjectsIterator::VxDbOwnedObjectsIterator;
  Velt::ErrorStatus getEntityId(VxDbObjectId& entity) const;
  Velt::ErrorStatus getEntity(VxDbEntity*& entity, VxDb::OpenMode mode = VxDb::kForRead) const;
};

class VxDbBlockTableRecord : public VxDbSymbolTableRecord
{
  VXDB_CLASS_WITH_IMP(VxDbBlockTableRecord)
public:
  VxDbBlockTableRecord();

  // The entity stays open. One that is in the database already must have no owner yet.
  Velt::ErrorStatus appendVxDbEntity(VxDbEntity* entity);
  Velt::ErrorStatus appendVxDbEntity(VxDbObjectId& id, VxDbEntity* entity);
  // Moves entities of other blocks of this database to the end of this one.
  Velt::ErrorStatus takeOwnershipOf(const VxArray<VxDbObjectId>& entities);
  Velt::ErrorStatus newIterator(VxDbBlockTableRecordIterator*& iterator, bool atBeginning = true,
                                bool skipErased = true) const;

  // Returns the table of the drawing order, if that differs from the order in the block. Velt::NotFound if there is no
  // such table.
  Velt::ErrorStatus getSortentsTable(VxDb::OpenMode mode, bool create, VxDbSortentsTable*& table);
  // The block references that show this block.
  Velt::ErrorStatus getBlockReferenceIds(VxArray<VxDbObjectId>& references) const;
};

// The drawing order of a block, if that differs from the order of its entities.
class VxDbSortentsTable : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbSortentsTable)
public:
  VxDbSortentsTable();

  // Draws the entities right after the target and keeps their order among themselves. Entities of other blocks are
  // ignored. Velt::InvalidInput if the target is in another block or is one of the entities.
  Velt::ErrorStatus moveAbove(const VxArray<VxDbObjectId>& entities, const VxDbObjectId& target);
  // Returns all entities of the block that are not erased, the lowest one first.
  Velt::ErrorStatus getFullDrawOrder(VxArray<VxDbObjectId>& entities) const;
};

// --- names and records that every drawing may have

// 0 "ByLayer", 1 "ByBlock", 9 "ByColor", 11 "Global"; an empty text for other numbers. Drawings hold the plain form,
// users see the localized one.
const wchar_t* vxdbGetReservedString(int number, bool localized);
bool vxdbIsReservedString(const wchar_t* name, int number);

namespace VxDbSymbolUtilities {
class Services
{
public:
  const wchar_t* layerZeroName() const { return L"0"; }
  const wchar_t* linetypeContinuousName() const { return L"Continuous"; }
  const wchar_t* blockModelSpaceName() const { return L"*Model_Space"; }
  const wchar_t* blockPaperSpaceName() const { return L"*Paper_Space"; }
};
const Services* servicesPtr106();

// Velt::InvalidInput for an empty name, for one of more than 255 characters, and for one with a control character or
// one of < > / \ " : ; ? * | , = `.
Velt::ErrorStatus validateSymbolName(const wchar_t* name, bool allowVerticalBar = false);

bool isHiddenLayer(const VxDbObjectId& id);

// The layer that is never plotted.
Velt::ErrorStatus makeDefpointsLayer(VxDbDatabase* database, VxDbObjectId& id);
VxDbObjectId layerDefpointsId(const VxDbDatabase* database);   // null when the drawing has none
}   // namespace VxDbSymbolUtilities

// The hidden and frozen layer for backup entities, which keep an earlier state of other entities.
class VxDbBackupLayer
{
public:
  static VxDbObjectId getBackupEntityLayer(VxDbDatabase* database, bool create);
};

// Returns the database for which an object outside a database is intended. Null if that is not known.
VxDbDatabase* intendedDatabase(const VxDbObject* object);
