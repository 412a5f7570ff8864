#include "dbImpDatabase.h"

#include "dbAdaptors.h"
#include "dbDatabase.h"

std::atomic<bool> VxDbImpLock::s_disabled{false};

void VxDbImpLock::lock()
{
  m_mutex.lock();
  if (m_depth++ == 0)
    m_owner = std::this_thread::get_id();
}

void VxDbImpLock::unlock()
{
  if (--m_depth == 0)
    m_owner = std::thread::id();
  m_mutex.unlock();
}

VxAxDocLock::VxAxDocLock(VxDbDatabase* database, int)
  : m_lock(database && !VxDbImpLock::isLockingDisabled() ? database->imp()->lock() : nullptr)
{
  if (m_lock)
    m_lock->lock();
}

VxAxDocLock::~VxAxDocLock()
{
  if (m_lock)
    m_lock->unlock();
}

Velt::ErrorStatus VxDbImpDatabase::getSectionManager(VxDbObjectId& id, bool create)
{
  id.setNull();
  if (IVxDbSectionHost* host = VxDbSectionServices::host())
    host->getSectionManagerId(id, m_database, create);
  return id.isNull() ? Velt::NotFound : Velt::Ok;
}

Velt::ErrorStatus VxDbImpDatabase::getSectionManager(VxDbSectionManager*& manager, VxDb::OpenMode mode, bool create)
{
  manager = nullptr;
  IVxDbSectionHost* host = VxDbSectionServices::host();
  return host ? host->getSectionManager(m_database, manager, mode, create) : Velt::NotFound;
}

void VxDbImpDatabase::rebuildSectionManager(bool create)
{
  if (IVxDbSectionHost* host = VxDbSectionServices::host())
    host->rebuildSectionManager(m_database, create);
}
