// The body between memory and the record in which the drawing keeps it. All that changes here, drawing threads may ask
// for at the same time: it happens under the lock of the handle table.

#include "dbImpModelerGeometry.h"

#include "dbStub.h"
#include "kelBase.h"
#include "kelTopo.h"
#include "liveCuts.h"
#include "opmx/bodyRecord.h"
#include "opmx/recordAccessor.h"

#include <mutex>

using Velt::ErrorStatus;

namespace {

std::unique_lock<VxCritRecurse> lockHandleTable()
{
  VxCritRecurse* const section = VxDbHandleTable::critObj;
  return section ? std::unique_lock(*section) : std::unique_lock<VxCritRecurse>();
}

}   // namespace

// True when the body has a record. With create, one is made where there is none.
bool VxDbImpModelerGeometry::findBodyRecord(bool create)
{
  if (m_record->holdsLiveRecord())
    return true;
  m_record->reset();
  std::vector<VxDsPtr<IVxDsRecord>> records;
  getVxDsRecords(kelDataSchemaName, records);
  if (!records.empty())
    m_record->set(records.front().get());
  else if (create && kelDataSchema)
  {
    const VxDsPtr<IVxDsRecord> made(kelDataSchema->createRecord());
    if (!attachVxDsRecord(made.get()))
      m_record->set(made.get());
  }
  return m_record->holdsLiveRecord();
}

void VxDbImpModelerGeometry::loadBody(const VxDsRecordAccessor& accessor)
{
  if (m_unreadable || accessor.data()->isEmpty())
    return;
  VxDsRecordBlobWrap blob = accessor.bodyBlob();
  ENTITY* entity = nullptr;
  vxdbRestoreKelEntityFromVxDsRecord(&blob, entity);
  if (entity && !VxModeler::Query::isEntityBody(entity))
  {
    VxModeler::Base::deleteEntity(entity);
    entity = nullptr;
  }
  m_shown.set(KelOwner<BODY>(static_cast<BODY*>(entity)));
  m_unreadable = !m_shown && blob.data->blobSize(blob.field) > 0;
  if (m_shown)
    applyWaitingStyles();
}

// False when there is a record that refuses. Bodies that live in memory alone need no accounting.
bool VxDbImpModelerGeometry::lockRecord(int mode)
{
  if (!findBodyRecord(false))
    return true;
  if (!m_accessor)
  {
    auto accessor = std::make_unique<VxDsRecordAccessor>(m_record->record(), VxDsRecordAccessor::Mode(mode));
    if (accessor->status())
    {
      m_unreadable = true;
      return false;
    }
    m_accessor = std::move(accessor);
  }
  else if (mode == VxDsRecordAccessor::Write && m_writeLocks == 0 && m_accessor->upgradeToWrite())
    return false;
  ++(mode == VxDsRecordAccessor::Write ? m_writeLocks : m_readLocks);
  if (!m_shown)
    loadBody(*m_accessor);
  return true;
}

const BODY* VxDbImpModelerGeometry::getLockedKELBody()
{
  const auto guard = lockHandleTable();
  return lockRecord(VxDsRecordAccessor::Read) ? m_shown.body() : nullptr;
}

BODY* VxDbImpModelerGeometry::getLockedWritableKELBody()
{
  const auto guard = lockHandleTable();
  return lockRecord(VxDsRecordAccessor::Write) ? m_shown.body() : nullptr;
}

void VxDbImpModelerGeometry::unlockKELBody()
{
  const auto guard = lockHandleTable();
  if (!m_accessor)
    return;
  if (m_readLocks > 1)
  {
    --m_readLocks;
    return;
  }
  m_readLocks = 0;
  if (m_writeLocks == 0)
    m_accessor.reset();
}

void VxDbImpModelerGeometry::commitWritableKELBody()
{
  giveBackWriteLock(true);
}

void VxDbImpModelerGeometry::unlockWritableKELBody()
{
  giveBackWriteLock(false);
}

void VxDbImpModelerGeometry::giveBackWriteLock(bool changed)
{
  const auto guard = lockHandleTable();
  changed = changed && !m_unreadable;
  m_bodyChanged = m_bodyChanged || changed;
  if (changed)
    forgetLiveCut(*this);
  if (!m_accessor)
    return;
  if (m_writeLocks > 1)
  {
    --m_writeLocks;
    return;
  }
  m_writeLocks = 0;
  if (m_readLocks > 0)
  {
    m_accessor->downgradeToRead();
    return;
  }
  if (changed && !m_shown)
    m_accessor->data()->setEmpty(true);
  m_accessor.reset();
}

// Without a lock: for those who copy the body at once.
void VxDbImpModelerGeometry::bringIntoMemory()
{
  if (m_shown || !findBodyRecord(false))
    return;
  const VxDsRecordAccessor accessor(m_record->record(), VxDsRecordAccessor::Read);
  if (accessor.status())
    m_unreadable = true;
  else
    loadBody(accessor);
}

KelOwner<BODY> VxDbImpModelerGeometry::copyBody()
{
  const auto guard = lockHandleTable();
  bringIntoMemory();
  return copyOf(m_shown.body());
}

ShownBody VxDbImpModelerGeometry::copyShown()
{
  const auto guard = lockHandleTable();
  bringIntoMemory();
  return m_shown;
}

bool VxDbImpModelerGeometry::isNull()
{
  const bool isNull = !getLockedKELBody();
  unlockKELBody();
  return isNull;
}

void VxDbImpModelerGeometry::dropKelBody()
{
  m_shown.take().release();
  dropRecord();
}

// What belongs to the body of before, which may still wait in its record.
void VxDbImpModelerGeometry::dropRecord()
{
  const auto guard = lockHandleTable();
  m_materials = m_visualStyles = {};
  if (findBodyRecord(false))
    detachVxDsRecord(m_record->record());
  m_record->reset();
  m_unreadable = false;
}

bool VxDbImpModelerGeometry::isShapeAtHand() const
{
  return m_extents || m_shown || !dsRecords() || dsRecords()->records().empty();
}
