// dbDictionary.h
//
// Objects under names, and the plain records that applications store there. A dictionary owns its objects. Those that
// belong to the drawing as a whole are in its named-objects dictionary, or in a dictionary below it. Those that belong
// to one object are in that object's extension dictionary.
//
// Names are kept as they were written but compared without regard to case. An erased object is not found until it is
// restored.
#pragma once

#include "dbOpen.h"

#include <vector>

struct resbuf;

class VxDbDictionaryIterator;

class VxDbDictionary : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbDictionary)
public:
  VxDbDictionary();

  // Velt::NotFound without such an entry; the id is null then.
  Velt::ErrorStatus getAt(const wchar_t* name, VxDbObjectId& id) const;
  Velt::ErrorStatus getAt(const wchar_t* name, VxDbObject*& object, VxDb::OpenMode mode = VxDb::kForRead) const;
  template<class T>
  Velt::ErrorStatus getAt(const wchar_t* name, T*& object, VxDb::OpenMode mode = VxDb::kForRead) const
  {
    VxDbObjectId id;
    object = nullptr;
    const Velt::ErrorStatus status = getAt(name, id);
    return status ? status : vxdbOpenObject(object, id, mode);
  }
  bool has(const wchar_t* name) const;
  Velt::ErrorStatus nameAt(const VxDbObjectId& id, VxString& name) const;
  int numEntries() const;

  // Enters the object under the name and makes the dictionary its owner. A new object is added to the database and
  // stays open for write. An object that had the name before is erased. Velt::InvalidInput for an empty name or an
  // object of another database.
  Velt::ErrorStatus setAt(const wchar_t* name, VxDbObject* object, VxDbObjectId& id);
  Velt::ErrorStatus remove(const wchar_t* name);   // erases the object too

  // Iterates in the order of the names; the caller deletes the iterator. Entries may be added and removed meanwhile.
  VxDbDictionaryIterator* newIterator() const;

  bool areIdsInFlux() const { return false; }   // always false, because no other code runs while ids change
};

class VxDbDictionaryIterator
{
public:
  explicit VxDbDictionaryIterator(std::vector<std::pair<VxString, VxDbObjectId>> entries)
    : m_entries(std::move(entries))
  {}

  bool done() const { return m_next >= m_entries.size(); }
  void next() { ++m_next; }
  const wchar_t* name() const { return m_entries[m_next].first; }
  VxDbObjectId objectId() const { return m_entries[m_next].second; }
  Velt::ErrorStatus getObject(VxDbObject*& object, VxDb::OpenMode mode = VxDb::kForRead) const
  {
    return vxdbOpenObject(object, objectId(), mode);
  }

private:
  std::vector<std::pair<VxString, VxDbObjectId>> m_entries;
  size_t m_next = 0;
};

// A chain of values. Their group codes determine the types, and for references whether the target is owned. Codes are
// below 1000, without those that mark the parts of an object (0, 5, 100).
class VxDbXrecord : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbXrecord)
public:
  VxDbXrecord();

  Velt::ErrorStatus setData(const resbuf* chain);   // copies it; null empties the record
  resbuf* data() const;                             // a copy that the caller frees with vxutRelRb
};

// Data that an object keeps while the drawing is saved in a release that does not know them: named sections, each an
// xrecord in the object's extension dictionary. Reading a section removes it.
//
// The functions work whenever the object is open, also for read, and while it is being read from a file.
namespace VxXrecRoundTrip {
Velt::ErrorStatus putSection(VxDbObject* object, const wchar_t* name, const resbuf* chain);
Velt::ErrorStatus putSectionInt8(VxDbObject* object, const wchar_t* name, Int8 value);
Velt::ErrorStatus putSectionInt32(VxDbObject* object, const wchar_t* name, Int32 value);
Velt::ErrorStatus putSectionStr(VxDbObject* object, const wchar_t* name, const wchar_t* value);
Velt::ErrorStatus putSectionHardOwnershipId(VxDbObject* object, const wchar_t* name, const VxDbObjectId& value);

constexpr Velt::ErrorStatus kNoDictionary = Velt::ErrorStatus(4);
constexpr Velt::ErrorStatus kNoSection = Velt::ErrorStatus(6);

// Return kNoDictionary, kNoSection, or Velt::WrongKind if the section holds another type of value. The argument is
// unchanged then.
Velt::ErrorStatus yankSection(VxDbObject* object, const wchar_t* name, resbuf*& chain);   // the caller frees it
Velt::ErrorStatus yankSectionInt8(VxDbObject* object, const wchar_t* name, Int8& value);
Velt::ErrorStatus yankSectionInt32(VxDbObject* object, const wchar_t* name, Int32& value);
Velt::ErrorStatus yankSectionStr(VxDbObject* object, const wchar_t* name, VxString& value);
Velt::ErrorStatus yankSectionHardOwnershipId(VxDbObject* object, const wchar_t* name, VxDbObjectId& value);
}   // namespace VxXrecRoundTrip

// Register an application with a drawing, which is needed before objects there get extended data of that application.
// Both functions do the same. A name that is registered already is no error.
Velt::ErrorStatus regAppName(VxDbDatabase* database, const wchar_t* name);
Velt::ErrorStatus registerXdataApp(VxDbDatabase* database, const wchar_t* name);
