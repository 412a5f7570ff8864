/*
 * Keeps the stubs of a database, findable by handle and listable in handle order. Stubs come from
 * one store for the whole process, and a table that dies only empties its own, so an id kept
 * elsewhere still points to a stub and sees that the database is gone. One recursive lock, shared
 * by all tables, guards both that store and the lookups.
 */
#include "dbStub.h"

#include "dbDatabase.h"

#include <algorithm>
#include <deque>

VxCritRecurse* VxDbHandleTable::critObj = new VxCritRecurse;

namespace {
// Stubs of all databases there ever were: ids may be kept anywhere, for as long as the process lives.
VxDbStub* newStub()
{
  static std::deque<VxDbStub>& all = *new std::deque<VxDbStub>;
  // A deque does not move its elements when it grows at the end, so pointers to earlier stubs stay
  // valid.
  return &all.emplace_back();
}
}   // namespace

VxDbHandleTable::~VxDbHandleTable()
{
  for (VxDbStub* stub : m_stubs)
  {
    stub->database = nullptr;
    stub->object = nullptr;
    stub->record = VxDbStub::kNoRecord;
  }
}

VxDbStub* VxDbHandleTable::find(VxDbHandle handle) const
{
  std::lock_guard<VxCritRecurse> guard(*critObj);
  auto found = m_byHandle.find(handle);
  return found == m_byHandle.end() ? nullptr : found->second;
}

VxDbStub* VxDbHandleTable::insert(VxDbHandle handle)
{
  std::lock_guard<VxCritRecurse> guard(*critObj);
  VxDbStub*& stub = m_byHandle[handle];
  if (stub)
    return stub;
  stub = newStub();
  stub->handle = handle;
  stub->database = m_database;
  // Stays true only while handles arrive in rising order: 5 after 9 clears it, and inHandleOrder()
  // then has to sort.
  m_sorted = m_sorted && (m_stubs.empty() || m_stubs.back()->handle < handle);
  m_stubs.push_back(stub);
  // Keeps the next free handle above every handle inserted: after 0x2F it is at least 0x30.
  m_next = std::max<UInt64>(m_next, handle + 1);
  return stub;
}

VxDbStub* VxDbHandleTable::insertNext()
{
  std::lock_guard<VxCritRecurse> guard(*critObj);
  // insert() takes the same lock again, which works because it is recursive.
  return insert(m_next);
}

void VxDbHandleTable::reserveHandles(VxDbHandle next)
{
  m_next = std::max<UInt64>(m_next, next);
}

void VxDbHandleTable::reserveRoom(size_t stubs)
{
  std::lock_guard<VxCritRecurse> guard(*critObj);
  m_byHandle.reserve(stubs);
  m_stubs.reserve(stubs);
}

const std::vector<VxDbStub*>& VxDbHandleTable::inHandleOrder()
{
  std::lock_guard<VxCritRecurse> guard(*critObj);
  if (!m_sorted)
    std::sort(m_stubs.begin(), m_stubs.end(),
              [](const VxDbStub* a, const VxDbStub* b) { return a->handle < b->handle; });
  m_sorted = true;
  return m_stubs;
}

int VxDbHandleTable::countOf(const VxRxClass* cls) const
{
  std::lock_guard<VxCritRecurse> guard(*critObj);
  // Compares the exact class, so objects of derived classes are not counted.
  return int(std::count_if(m_stubs.begin(), m_stubs.end(),
                           [cls](const VxDbStub* stub) { return stub->objectClass == cls && !stub->erased; }));
}

VxDbHandleTableIterator::VxDbHandleTableIterator(VxDbDatabase* database)
{
  if (database)
    m_stubs = database->handleTable().inHandleOrder();
  else
    m_status = Velt::NoHandleTable;
}
