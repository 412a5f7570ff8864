/*
 * Keeps the state of a naming manager: the engine, sets of ids, and records of clones made by long
 * transactions. Changes to the engine are enclosed in an undo transaction object, while changes to
 * the sets go through changeIds, which writes a small record of its own. applyPartialUndo tells
 * the two apart by the class at the head of the record. One function, listFields, describes the
 * data for both reading and writing.
 */
#include "dbImpAssocPersSubentManager.h"

#include "dbAssocFileReadPersIdsCollector.h"
#include "dbAssocPersSubentManager.h"
#include "dbAssocPersSubentManagerPE.h"
#include "dbAssocPersSubentManagerReactor.h"
#include "dbPersSubentManager.h"
#include "kernel/kernelRuntime.h"
#include "longTransactionIds.h"

#include <algorithm>

using Velt::ErrorStatus;

VxDbImpAssocPersSubentManager::VxDbImpAssocPersSubentManager(VxDbObject* self) : VxDbImpFieldsObject(self), m_engine(3)
{
  if (associativePersistenceIsOff())
    return;
  modelerStart();
  VxDbAssocPersSubentManagerReactor::attach();
  LongTransactionIds::listen();
}

// --- ids

UInt32 VxDbImpAssocPersSubentManager::keepNewId(UInt32 id, bool purgeable)
{
  makeIdPurgeable(id, purgeable);
  // While a file is read, new ids must count as used, or purgeIdsUnusedByFile could remove them.
  VxDbAssocPersSubentManager::addToFileReadIdCollector(database(), id);
  return id;
}

UInt32 VxDbImpAssocPersSubentManager::createNewStep(bool purgeable)
{
  if (status() != VxDbAssocPersSubentManager::kFull)
    return 0;
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*this);
  return keepNewId(m_engine.createNewStep(), purgeable);
}

void VxDbImpAssocPersSubentManager::deleteStep(UInt32 id)
{
  // A refusal is silent. Steps must survive while copies or a long transaction may still refer to
  // them.
  if (id == 0 || status() != VxDbAssocPersSubentManager::kFull || VxDbAssocPersSubentManagerReactor::isCloning() ||
      LongTransactionIds::isStillNeeded(objectId(), id))
    return;
  {
    const VxDbAssocPersSubentManagerUndoTransaction transaction(*this);
    m_engine.deleteStep(id);
  }
  // The id must also leave the sets, because purgeIdsUnusedByFile counts their members as used.
  makeIdPurgeable(id, true);
  changeIds(SolidIds, id, false);
}

void VxDbImpAssocPersSubentManager::reportSolidId(UInt32 id)
{
  if (changeIds(SolidIds, id, true))
    VxDbPersSubentManager::createIfItDoesNotExist(database());
}

size_t VxDbImpAssocPersSubentManager::purgeIdsUnusedByFile()
{
  const VxDbAssocFileReadPersIdsCollector* const collector = VxDbAssocFileReadPersIdsCollector::of(database());
  // Without collected ids every step would look unused, so nothing is purged.
  if (!collector || collector->ids().empty())
    return 0;
  std::vector<uint32_t> used = collector->ids();
  // Members of the sets survive even if no object reported them. With 4 and 7 collected and 9 in a
  // set, steps 4, 7 and 9 stay and step 5 can go.
  for (const Ids& kept : m_ids)
    used.insert(used.end(), kept.begin(), kept.end());
  const VxDbAssocPersSubentManagerUndoTransaction transaction(*this);
  return m_engine.purgeUnusedIds(used);
}

size_t VxDbImpAssocPersSubentManager::purgeUnusedSolidIds(const Ids& used)
{
  // The ids are gathered first because deleteStep erases from the set that would otherwise be
  // iterated. With solids 2, 5, 8 and 5 in use, 2 and 8 are deleted. The difference needs both
  // sets in ascending order.
  std::vector<UInt32> unused;
  std::set_difference(solidIds().begin(), solidIds().end(), used.begin(), used.end(), std::back_inserter(unused));
  for (const UInt32 id : unused)
    deleteStep(id);
  return unused.size() + purgeIdsUnusedByFile();
}

// --- objects of long transactions

auto VxDbImpAssocPersSubentManager::cloneRecordOf(const VxDbObjectId& transaction) -> CloneRecord*
{
  // The pointer returned goes into the array and must not be kept when records are added or
  // removed.
  for (CloneRecord& record : m_cloneRecords)
    if (record.transaction == transaction)
      return &record;
  return nullptr;
}

void VxDbImpAssocPersSubentManager::noteClone(const VxDbObjectId& transaction, UInt32 source, UInt32 clone)
{
  assertWriteEnabled();
  CloneRecord* record = cloneRecordOf(transaction);
  if (!record)
  {
    // The address is taken after appending, since the array may move its elements when it grows.
    record = &m_cloneRecords[m_cloneRecords.append(CloneRecord())];
    record->transaction = transaction;
  }
  record->pairs.append(CloneRecord::Pair{source, clone});
}

// Not recorded for undo, because it is only needed until the transaction ends.
void VxDbImpAssocPersSubentManager::noteClonedBack(const VxDbObjectId& transaction, UInt32 clone)
{
  if (CloneRecord* const record = cloneRecordOf(transaction))
    record->clonedBack.append(clone);
}

void VxDbImpAssocPersSubentManager::dropCloneRecord(const VxDbObjectId& transaction)
{
  const CloneRecord* const record = cloneRecordOf(transaction);
  if (!record)
    return;
  assertWriteEnabled();
  m_cloneRecords.removeAt(int(record - m_cloneRecords.begin()));
}

// --- undo. A record belongs to the engine, or it contains a single changed id: a number for the set and for whether
// the id was inserted or removed, then the id.

bool VxDbImpAssocPersSubentManager::changeIds(IdSet set, UInt32 id, bool insert)
{
  Ids& ids = m_ids[set];
  // Zero and changes without effect write no record. Otherwise undoing the insertion of an id that
  // was already there would remove it.
  if (id == 0 || insert == (ids.count(id) > 0))
    return false;
  assertWriteEnabled(false, true);
  if (VxDbDwgFiler* const record = undoFiler())
  {
    record->writeAddress(VxDbAssocPersSubentManagerPE::desc());
    // The lowest bit is 1 for a removal. Removing from set 1 gives 2 * 1 + 1 = 3, which
    // applyPartialUndo splits into set 3 / 2 = 1 and an odd remainder, and so inserts the id
    // again.
    record->writeUInt16(UInt16(2 * set + !insert));
    record->writeUInt32(id);
  }
  if (insert)
    ids.insert(id);
  else
    ids.erase(id);
  return true;
}

ErrorStatus VxDbImpAssocPersSubentManager::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  if (recordClass == VxDbAssocPersSubentManager::desc())
  {
    // The streams read the old record and also offer the engine an output, so that the reversal
    // can be recorded in turn.
    NamingUndoStreams streams(*this, filer);
    m_engine.applyPartialUndo(&streams);
    return streams.isFailed() ? Velt::InvalidInput : Velt::Ok;
  }
  if (recordClass != VxDbAssocPersSubentManagerPE::desc())
    return VxDbImpFieldsObject::applyPartialUndo(filer, recordClass);

  UInt16 change = 0;
  UInt32 id = 0;
  filer->readUInt16(change);
  if (const ErrorStatus status = filer->readUInt32(id))
    return status;
  // Keeps the index into m_ids within its range.
  if (change >= 2 * IdSets)
    return Velt::InvalidInput;
  const bool wasInserted = change % 2 == 0;
  // Going through changeIds records the opposite change, which makes redo possible.
  changeIds(IdSet(change / 2), id, !wasInserted);
  return Velt::Ok;
}

NamingUndoStreams::NamingUndoStreams(VxDbImpAssocPersSubentManager& manager, VxDbDwgFiler* record) : m_manager(manager)
{
  // A transaction passes no record, because it only writes.
  if (record)
    m_input = std::make_unique<NamingRecord<NamingInputStream>>(VxDbFields::reader(record));
}

PersSubentNaming::InputStream* NamingUndoStreams::inputStream()
{
  return m_input ? &m_input->stream : nullptr;
}

PersSubentNaming::OutputStream* NamingUndoStreams::outputStream()
{
  VxDbDwgFiler* const record = m_manager.undoFiler();
  if (!record)
    return nullptr;
  // The class comes first, because applyPartialUndo is chosen by it. Without an undo filer the
  // engine gets no stream at all.
  record->writeAddress(VxDbAssocPersSubentManager::desc());
  m_output = std::make_unique<NamingRecord<NamingOutputStream>>(VxDbFields::writer(record));
  return &m_output->stream;
}

bool NamingUndoStreams::isFailed() const
{
  return (m_input && m_input->stream.isFailed()) || (m_output && m_output->stream.isFailed());
}

VxDbAssocPersSubentManagerUndoTransaction::VxDbAssocPersSubentManagerUndoTransaction(
  VxDbImpAssocPersSubentManager& manager)
  : m_manager(manager), m_streams(manager)
{
  manager.assertWriteEnabled(false, true);
  manager.engine().beginUndoRecording(&m_streams);
}

VxDbAssocPersSubentManagerUndoTransaction::~VxDbAssocPersSubentManagerUndoTransaction()
{
  // The streams are members and are destroyed after this body, so the engine can still write to
  // them here.
  m_manager.engine().endUndoRecording();
}

// --- filing

void VxDbImpAssocPersSubentManager::listIds(VxDbFields& fields, IdSet set, bool isWritten)
{
  VxArray<UInt32> ids;
  if (isWritten)
    for (const UInt32 id : m_ids[set])
      ids.append(id);
  fields.requiredList(90, 90, ids);
  if (!fields.isReading())
    return;
  m_ids[set] = Ids(ids.begin(), ids.end());
  // Zero means no id and must not enter a set, whatever the file contains.
  m_ids[set].erase(0);
}

void VxDbImpAssocPersSubentManager::listFields(VxDbFields& fields)
{
  enum Version : UInt16 { OfBeta2, WithoutSolids, Whole, Missing };
  const bool isReading = fields.isReading();
  const bool isInFile = fields.filerType() == VxDb::kFileFiler;
  constexpr int kLastWithoutSolids = 29;
  // A drawing file of version 29 or less is written without solids, version 30 and other filers
  // get everything. When reading, Missing remains if no version could be read.
  UInt16 version = isReading ? Missing : isInFile && fields.dwgVersion() <= kLastWithoutSolids ? WithoutSolids : Whole;

  if (!fields.beginClass(L"VxDbAssocPersSubentManager"))
    return;
  fields.value(90, version);
  if (version == Missing)
    return fields.refuse(Velt::ForeignGroup);
  if (version > Whole || (isReading && associativePersistenceIsOff()))
    return fields.refuse(Velt::UnknownVersion);

  if (isReading)
  {
    // Cleared here because older data has no list for NotPurgeable, whose previous ids would
    // otherwise remain.
    for (Ids& ids : m_ids)
      ids.clear();
    NamingInputStream stream(fields);
    m_engine.read(&stream);
    if (stream.isFailed())
      return fields.refuse(Velt::ForeignGroup);
  }
  else
  {
    NamingOutputStream stream(fields);
    SolidIdFilter withoutSolids(solidIds(), false);   // earlier releases find those elsewhere (dbPersSubentManager.h)
    m_engine.write(&stream, version == Whole ? nullptr : &withoutSolids);
  }
  // The list is present in every version and is written empty where solids are left out, so that
  // the order of the fields stays the same.
  listIds(fields, SolidIds, version == Whole);
  if (version == Whole)
    listIds(fields, NotPurgeable, true);
  // Clone records matter only during a session, so they go through undo and copying but not into
  // drawing files.
  if (!isInFile && fields.filerType() != VxDb::kBagFiler)
    fields.list(90, m_cloneRecords, [&](CloneRecord& record) {
      fields.value(330, record.transaction);
      fields.list(90, record.pairs, [&](CloneRecord::Pair& pair) {
        fields.value(90, pair.source);
        fields.value(90, pair.clone);
      });
      fields.list(90, 90, record.clonedBack);
    });
  if (version == OfBeta2)
    m_createdInBeta2 = true;
  else
    fields.value(290, m_createdInBeta2);
}
