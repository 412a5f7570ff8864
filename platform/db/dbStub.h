// dbStub.h
//
// The fixed place of an object in its database. What every reference points to is the stub, not the object: so an id
// answers class, handle, owner and erasure without opening anything, a record can wait on disk until somebody opens
// it, and exchanging two objects is exchanging two pointers.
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
  // Guards counters, first reading of records and the making of stubs. Drawing threads take it, and so do modules.
  static VxCritRecurse* critObj;

  explicit VxDbHandleTable(VxDbDatabase* database) : m_database(database) {}
  VxDbHandleTable(const VxDbHandleTable&) = delete;
  VxDbHandleTable& operator=(const VxDbHandleTable&) = delete;
  ~VxDbHandleTable();   // the stubs stay, without database

  VxDbStub* find(VxDbHandle handle) const;
  VxDbStub* insert(VxDbHandle handle);   // the one there is, else a new one
  VxDbStub* insertNext();                // under the next free handle

  VxDbHandle nextHandle() const { return m_next; }   // above every handle there is
  void reserveHandles(VxDbHandle next);              // later ones start here at least
  void reserveRoom(size_t stubs);                    // for this number in all; it must not come unchecked from a file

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

// Walks the ids that a database has at the start, in the order of their handles, erased ones included.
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
