/*
 * Loads a body from its record on demand, counts the locks on it and writes it back. All locks
 * share one accessor: the first opens it, a writer raises it to write access, and the last unlock
 * closes it. Changes set `m_isNewer`, from which `save` learns that the record is out of date.
 */
#include "storedBody.h"

#include "dbImpObject.h"
#include "dbStub.h"
#include "kelBase.h"
#include "kelTopo.h"

#include <mutex>

using Velt::ErrorStatus;

namespace {

std::unique_lock<VxCritRecurse> lockHandleTable()
{
  VxCritRecurse* const section = VxDbHandleTable::critObj;
  return section ? std::unique_lock(*section) : std::unique_lock<VxCritRecurse>();
}

}   // namespace

// True if the body has a record. With `create`, creates a missing record.
bool StoredBody::findRecord(bool create)
{
  if (m_record.holdsLiveRecord())
    return true;
  m_record.reset();
  std::vector<VxDsPtr<IVxDsRecord>> records;
  m_owner.getVxDsRecords(kKelDataSchemaName, records);
  if (!records.empty())
    m_record.set(records.front().get());
  else if (create && kelDataSchema)
  {
    const VxDsPtr<IVxDsRecord> made(kelDataSchema->createRecord());
    if (!m_owner.attachVxDsRecord(made.get()))
      m_record.set(made.get());
  }
  return m_record.holdsLiveRecord();
}

void StoredBody::load(const VxDsRecordAccessor& accessor)
{
  // A record that gave no body is not read again until `replace` clears the flag.
  if (m_isUnreadable || accessor.data()->isEmpty())
    return;
  VxDsRecordBlobWrap blob = accessor.bodyBlob();
  ENTITY* entity = nullptr;
  vxdbRestoreKelEntityFromVxDsRecord(&blob, entity);
  if (entity && !VxModeler::Query::isEntityBody(entity))
  {
    // Nothing owns the restored entity yet, so one that is not a body must be deleted here.
    VxModeler::Base::deleteEntity(entity);
    entity = nullptr;
  }
  m_shown.set(KelOwner<BODY>(static_cast<BODY*>(entity)));
  // Only a record with data counts as unreadable; one of size 0 is simply empty.
  m_isUnreadable = !m_shown && blob.data->blobSize(blob.field) > 0;
  if (m_shown)
    m_whenLoaded();
}

// False if there is a record that cannot be opened. Without a record, locks need not be counted.
bool StoredBody::lock(VxDsRecordAccessor::Mode mode)
{
  if (!findRecord())
    return true;
  if (!m_accessor)
  {
    m_accessor.emplace(m_record.record(), mode);
    m_isOutOfReach = m_accessor->status() != Velt::Ok;
    if (m_isOutOfReach)
    {
      // Without an accessor, the matching unlock returns early, and the next lock tries to open
      // the record again.
      m_accessor.reset();
      return false;
    }
  }
  else if (mode == VxDsRecordAccessor::Write && m_writers == 0 && m_accessor->upgradeToWrite())
    return false;
  ++(mode == VxDsRecordAccessor::Write ? m_writers : m_readers);
  if (!m_shown)
    load(*m_accessor);
  return true;
}

const BODY* StoredBody::lockToRead()
{
  const auto guard = lockHandleTable();
  return lock(VxDsRecordAccessor::Read) ? m_shown.body() : nullptr;
}

BODY* StoredBody::lockToWrite()
{
  const auto guard = lockHandleTable();
  return lock(VxDsRecordAccessor::Write) ? m_shown.body() : nullptr;
}

void StoredBody::unlockToRead()
{
  const auto guard = lockHandleTable();
  if (!m_accessor)
    return;
  if (m_readers > 1)
  {
    --m_readers;
    return;
  }
  m_readers = 0;
  if (m_writers == 0)
    m_accessor.reset();
}

void StoredBody::unlockToWrite(bool changed)
{
  const auto guard = lockHandleTable();
  // An unreadable body looks like a removed one. If its change counted, the record could be marked
  // as empty below and its data given up.
  changed = changed && !isUnreadable();
  m_isNewer = m_isNewer || changed;
  if (!m_accessor)
    return;
  if (m_writers > 1)
  {
    --m_writers;
    return;
  }
  m_writers = 0;
  // With one reader left, the record stays open, but only for reading.
  if (m_readers > 0)
  {
    m_accessor->downgradeToRead();
    return;
  }
  // `save` writes only bodies that exist, so a removed body must be noted in the record here.
  if (changed && !m_shown)
    m_accessor->data()->setEmpty(true);
  m_accessor.reset();
}

bool StoredBody::isEmpty()
{
  // Loads the body if necessary. The unlock is due even if the lock returned null.
  const bool isEmpty = !lockToRead();
  unlockToRead();
  return isEmpty;
}

bool StoredBody::isAtHand() const
{
  return m_shown || !m_owner.dsRecords() || m_owner.dsRecords()->records().empty();
}

// Loads the body without locking it, for callers that copy it at once.
void StoredBody::bringIntoMemory()
{
  if (m_shown || !findRecord())
    return;
  // A separate accessor, which closes the record at the end of this function and leaves the lock
  // counts alone.
  const VxDsRecordAccessor accessor(m_record.record(), VxDsRecordAccessor::Read);
  m_isOutOfReach = accessor.status() != Velt::Ok;
  if (!m_isOutOfReach)
    load(accessor);
}

ShownBody StoredBody::copy()
{
  const auto guard = lockHandleTable();
  bringIntoMemory();
  return m_shown;
}

KelOwner<BODY> StoredBody::copyBody()
{
  const auto guard = lockHandleTable();
  bringIntoMemory();
  return copyOf(m_shown.body());
}

void StoredBody::replace(ShownBody body)
{
  const auto guard = lockHandleTable();
  if (findRecord())
    m_owner.detachVxDsRecord(m_record.record());
  m_record.reset();
  // Both flags describe the former record, which no longer belongs to the entity.
  m_isUnreadable = m_isOutOfReach = false;
  m_shown = std::move(body);
  m_isNewer = true;
}

void StoredBody::leaveToRecord()
{
  m_shown.set(nullptr);
  m_isNewer = false;
}

ErrorStatus StoredBody::save(int version, int maintenance)
{
  // A record in the format of the current release can be kept without reading it.
  const bool isCurrent = version == VxDb::kCurrentDwgVersion && maintenance == VxDb::kCurrentMaintenanceVersion;
  // For another release, `isEmpty` also brings the body into memory, where the code below needs
  // it.
  const bool isNeeded = m_isNewer || (!isCurrent && !isEmpty());
  if (!isNeeded)
    return Velt::Ok;
  if (m_shown)
  {
    if (!findRecord(true))
      return Velt::NotOpenForWrite;
    const VxDsRecordAccessor accessor(m_record.record(), VxDsRecordAccessor::Write);
    if (accessor.status())
      return Velt::NotOpenForWrite;
    VxDsRecordBlobWrap blob = accessor.bodyBlob();
    if (const ErrorStatus status =
          vxdbSaveKelEntityToVxDsRecord(m_shown.body(), m_owner.database(), &blob, m_owner.self(), version))
      return status;
    if (const ErrorStatus status = accessor.data()->setEmpty(false))
      return status;
  }
  // Not reached after an error, so the body still counts as newer and a later call tries again.
  m_isNewer = false;
  return Velt::Ok;
}
