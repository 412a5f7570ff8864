#include "dbImpDatabase.h"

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

VxAxDocLock::VxAxDocLock(VxDbDatabase* database, int) : m_lock(database ? database->imp()->lock() : nullptr)
{
  if (m_lock)
    m_lock->lock();
}

VxAxDocLock::~VxAxDocLock()
{
  if (m_lock)
    m_lock->unlock();
}
