// dbImpDatabase.h
//
// State and services of a database that are not part of the drawing: work that waits for the end of a read, counters of
// data that could not be restored, access to managers in other libraries, and the document lock.
#pragma once

#include "dbTypes.h"

#include <atomic>
#include <mutex>
#include <thread>

class VxDbAssocFileReadPersIdsCollector;
class VxDbSectionManager;

// A recursive lock that knows which thread holds it.
class VxDbImpLock
{
public:
  void lock();
  void unlock();
  bool slowIsMyLock() const { return m_owner.load() == std::this_thread::get_id(); }

  static bool isLockingDisabled() { return s_disabled; }
  static void setLockingDisabled(bool disabled) { s_disabled = disabled; }

private:
  static std::atomic<bool> s_disabled;

  std::recursive_mutex m_mutex;
  std::atomic<std::thread::id> m_owner{};
  int m_depth = 0;
};

// Holds the document's lock, unless the host has switched locking off. There is one type of lock.
class VxAxDocLock
{
public:
  explicit VxAxDocLock(VxDbDatabase* database, int type = 0);
  ~VxAxDocLock();
  VxAxDocLock(const VxAxDocLock&) = delete;
  VxAxDocLock& operator=(const VxAxDocLock&) = delete;

private:
  VxDbImpLock* m_lock = nullptr;
};

class VxDbImpDatabase
{
public:
  explicit VxDbImpDatabase(VxDbDatabase* database) : m_database(database) {}

  VxDbDatabase* self() const { return m_database; }
  VxDbImpLock* lock() { return &m_lock; }

  // Does nothing: all classes are registered at the start.
  void populateInternalClasses3d() {}

  UInt32 failedBodyRestores = 0;
  UInt32 bodiesLostWithDataStore = 0;
  int fileLocks = 0;   // number of VxDbXrefFileLocker objects for this drawing
  // Revision numbers change only while both flags are 0.
  UInt8 revisionTrackingOff[2] = {0, 0};

  VxDbAssocFileReadPersIdsCollector* getAssocFileReadPersIdsCollector() const { return m_persIdsCollector; }
  void setAssocFileReadPersIdsCollector(VxDbAssocFileReadPersIdsCollector* collector)
  {
    m_persIdsCollector = collector;
  }

  // Return the section manager, which belongs to another library (IVxDbSectionHost). Velt::NotFound if there is none.
  Velt::ErrorStatus getSectionManager(VxDbObjectId& id, bool create);
  Velt::ErrorStatus getSectionManager(VxDbSectionManager*& manager, VxDb::OpenMode mode, bool create);
  void rebuildSectionManager(bool create);

private:
  VxDbDatabase* m_database = nullptr;
  VxDbAssocFileReadPersIdsCollector* m_persIdsCollector = nullptr;
  VxDbImpLock m_lock;
};
