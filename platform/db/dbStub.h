// dbStub.h
//
// The fixed place of an object in its database. References point to the stub and not to the object. Therefore the
// class, handle and owner of an id are known without opening the object, a record can stay on disk until the object is
// first opened, and two objects are exchanged by exchanging two pointers.
//
// A stub never moves and is never freed. It outlives its database; then `database` is null.
#pragma once

#include "dbTypes.h"
#include "vxSystem.h"

#include <atomic>
#include <unordered_map>
#include <vector>

class VxDbObject;

class VxDbStub
{
public:
  static constexpr UInt32 kNoRecord = ~0u;

  VxDbHandle handle;
  VxDbDatabase* database = nullptr;
  VxDbStub* owner = nullptr;
  VxRxClass* objectClass = nullptr;
  VxDbObject* object = nullptr;   // null until its record has been read
  UInt32 record = kNoRecord;      // number of the unread record with the database's record source

  // Opens, which any number of callers may hold at a time. Changed under VxDbHandleTable::critObj, read anywhere.
  std::atomic<UInt16> reads{0};
  std::atomic<UInt16> writes{0};
  std::atomic<UInt16> notifies{0};

  bool erased = false;
  bool closing = false;   // subClose is running

  bool isOpen() const { return reads || writes || notifies; }
  std::atomic<bool> hiddenInView{false};   // by the user, in the current view
  bool vpVis() const { return hiddenInView; }
};

// Reads the records of a drawing's objects when they are first needed.
class VxDbRecordSource
{
public:
  virtual ~VxDbRecordSource() = default;
  // Makes the object of the id, connects it to its stub and fills it. The object is connected before it is filled, so
  // two records that need each other find the half-read object. Velt::BadRecord when the record cannot be read.
  virtual Velt::ErrorStatus load(const VxDbObjectId& id) = 0;
};

// All stubs of one database.
class VxDbHandleTable
{
public:
  // Guards the open counters, the first reading of records and the creation of stubs. Modules and drawing threads lock
  // it too.
  static VxCritRecurse* critObj;

  explicit VxDbHandleTable(VxDbDatabase* database) : m_database(database) {}
  VxDbHandleTable(const VxDbHandleTable&) = delete;
  VxDbHandleTable& operator=(const VxDbHandleTable&) = delete;
  ~VxDbHandleTable();   // the stubs stay, without database

  VxDbStub* find(VxDbHandle handle) const;
  VxDbStub* insert(VxDbHandle handle);   // returns the existing stub, or else a new one
  VxDbStub* insertNext();                // under the next free handle

  VxDbHandle nextHandle() const { return m_next; }   // greater than all handles in use
  void reserveHandles(VxDbHandle next);              // new handles will not be below this one
  void reserveRoom(size_t stubs);                    // for this total number; check a number from a file first

  int count() const { return int(m_stubs.size()); }
  int countOf(const VxRxClass* cls) const;   // living objects of exactly this class
  const std::vector<VxDbStub*>& inHandleOrder();

private:
  VxDbDatabase* m_database = nullptr;
  UInt64 m_next = 1;
  std::unordered_map<UInt64, VxDbStub*> m_byHandle;
  std::vector<VxDbStub*> m_stubs;
  bool m_sorted = true;
};

// Iterates over the ids that a database has when the iterator is made, in the order of their handles, including erased
// objects.
class VxDbHandleTableIterator
{
public:
  explicit VxDbHandleTableIterator(VxDbDatabase* database);

  Velt::ErrorStatus status() const { return m_status; }   // Velt::NoHandleTable when there is nothing to walk
  bool done() const { return m_next >= m_stubs.size(); }
  void step() { ++m_next; }
  VxDbObjectId id() const { return done() ? VxDbObjectId() : VxDbObjectId(m_stubs[m_next]); }

private:
  std::vector<VxDbStub*> m_stubs;
  size_t m_next = 0;
  Velt::ErrorStatus m_status = Velt::Ok;
};
