// Filing of what every object has, and the copies that follow from filing.
//
// An object's data are the fields of its classes, from the base class on, and its extended data, which come first in
// binary data and last in tagged data. The fields of this class connect the object to its database. So a copy filer
// leaves them out, and a clone gets its owner from the code that makes it.

#include "dbClone.h"
#include "dbDatabase.h"
#include "dbDxf.h"
#include "dbImpObjectExtras.h"
#include "dbMemoryFiler.h"
#include "dbOpenState.h"
#include "dbResbuf.h"
#include "dbUndoLog.h"
#include "groupValues.h"

namespace {
// dxfOut writes these codes and texts and dxfIn compares with them, so both directions depend on
// the same constants.
constexpr int kControlGroup = 102;
const wchar_t* kReactorsGroup = L"{REACTORS";
const wchar_t* kDictionaryGroup = L"{XDICTIONARY";
const wchar_t* kGroupEnd = L"}";
constexpr int kOwnerCode = 330;
constexpr int kDictionaryCode = 360;
constexpr int kApplicationCode = 1001;

// Writer and reader both ask this function. If they disagreed for a filer type, every item after
// the owner would be read from the wrong place.
bool carriesOwner(const VxDbDwgFiler* filer)
{
  switch (filer->filerType())
  {
  case VxDb::kFileFiler:
  case VxDb::kPageFiler:
  case VxDb::kIdFiler:
  case VxDb::kPurgeFiler: return true;
  default: return false;   // undo has separate records for changes of the owner
  }
}

Velt::ErrorStatus readXData(VxDbImpObject& object, VxDbDwgFiler* filer)
{
  resbuf* chain = nullptr;
  if (vxdbChainIn(filer, chain))
    return filer->filerStatus();
  // The object takes the chain over, and the loop only inspects it. A foreign group stays in the
  // chain but sets BadRecord on the filer, so the read as a whole fails.
  object.replaceXData(chain);
  for (const resbuf* item = chain; item; item = item->next)
    if (!vxdbIsExtendedDataGroup(item->type))
      filer->setFilerStatus(Velt::BadRecord);
  return filer->filerStatus();
}
}   // namespace

Velt::ErrorStatus VxDbImpObject::dwgOutFields(VxDbDwgFiler* filer)
{
  vxdbChainOut(filer, xData());
  // dwgInFields leaves at the same point for the same filer type; the two exits have to be changed
  // together.
  if (filer->filerType() == VxDb::kCopyFiler)
    return filer->filerStatus();
  if (carriesOwner(filer))
    filer->writeSoftPointerId(ownerId());
  // The count goes first, as the ids have no end mark. Two reactors give 2, id, id, and then the
  // dictionary.
  filer->writeUInt32(UInt32(persistentReactors().length()));
  for (const VxDbObjectId& id : persistentReactors())
    filer->writeSoftPointerId(id);
  filer->writeHardOwnershipId(extensionDictionary());
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpObject::dwgInFields(VxDbDwgFiler* filer)
{
  // Extended data come first, because the readers of the classes use them.
  readXData(*this, filer);
  if (filer->filerType() == VxDb::kCopyFiler)
    return filer->filerStatus();
  VxDbObjectId owner, dictionary;
  if (carriesOwner(filer) && filer->readSoftPointerId(owner) == Velt::Ok)
    setOwnerId(owner);
  UInt32 count = 0;
  VxArray<VxDbObjectId> reactors;
  filer->readUInt32(count);
  // The status is tested on each pass so that a damaged count, say four billion, ends at the first
  // failed read. Null ids are skipped, so the list can be shorter than the count.
  for (UInt32 i = 0; i < count && filer->filerStatus() == Velt::Ok; ++i)
  {
    VxDbObjectId id;
    if (filer->readSoftPointerId(id) == Velt::Ok && !id.isNull())
      reactors.append(id);
  }
  filer->readHardOwnershipId(dictionary);
  // After a failure the present lists stay. Extras that exist are overwritten even with empty
  // values, because the record may describe a state without reactors; otherwise no extras are
  // created for nothing.
  if (filer->filerStatus() == Velt::Ok && (m_extras || !reactors.isEmpty() || !dictionary.isNull()))
  {
    extras().persistentReactors = reactors;
    extras().extensionDictionary = dictionary;
  }
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpObject::dxfOutFields(VxDbDxfFiler* filer)
{
  // Nothing to write here: dxfOut puts the owner, reactors and dictionary before the fields and
  // the extended data after them.
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpObject::dxfInFields(VxDbDxfFiler* filer)
{
  return filer->filerStatus();
}

// --- whole objects

Velt::ErrorStatus VxDbObject::dwgOut(VxDbDwgFiler* filer) const
{
  return filer ? dwgOutFields(filer) : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbObject::dwgIn(VxDbDwgFiler* filer)
{
  if (!filer)
    return Velt::InvalidInput;
  const Velt::ErrorStatus status = dwgInFields(filer);
  // For a shallow clone filer, another chain of extended data is read after the fields and
  // replaces the first one.
  if (status || !dynamic_cast<VxDbDwgShallowCloneFiler*>(filer))
    return status;
  return readXData(*m_imp, filer);
}

Velt::ErrorStatus VxDbObject::dxfOut(VxDbDxfFiler* filer) const
{
  if (!filer)
    return Velt::InvalidInput;
  if (!m_imp->persistentReactors().isEmpty())
  {
    filer->writeItem(kControlGroup, kReactorsGroup);
    for (const VxDbObjectId& id : m_imp->persistentReactors())
      filer->writeItem(kOwnerCode, id);
    filer->writeItem(kControlGroup, kGroupEnd);
  }
  if (!extensionDictionary().isNull())
  {
    filer->writeItem(kControlGroup, kDictionaryGroup);
    filer->writeItem(kDictionaryCode, extensionDictionary());
    filer->writeItem(kControlGroup, kGroupEnd);
  }
  // The owner ends the part before the fields; dxfIn stops its first loop at this group. It must
  // therefore follow the reactors and the dictionary.
  filer->writeItem(kOwnerCode, ownerId());
  if (const Velt::ErrorStatus status = dxfOutFields(filer))
    return status;
  for (const resbuf* item = m_imp->xData(); item; item = item->next)
    filer->writeItem(*item);
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbObject::dxfIn(VxDbDxfFiler* filer)
{
  if (!filer)
    return Velt::InvalidInput;
  VxArray<VxDbObjectId> reactors;
  VxDbObjectId dictionary;
  bool inReactors = false;
  resbuf item;
  while (filer->readItem(&item) == Velt::Ok)
  {
    const VxDbObjectId id = filer->objectId(item);
    // Code 330 stands for reactors and for the owner, and this flag tells them apart. Any other
    // control text, such as the closing brace, clears it. So 102 {REACTORS, 330 A, 330 B, 102 },
    // 330 C gives the reactors A and B and the owner C.
    if (item.type == kControlGroup)
      inReactors = item.get<VxString>() && *item.get<VxString>() == kReactorsGroup;
    else if (item.type == kDictionaryCode)
      dictionary = id;
    else if (item.type == kOwnerCode && inReactors)
      reactors.append(id);
    else if (item.type == kOwnerCode)
    {
      m_imp->setOwnerId(id);
      break;   // the fields follow
    }
    else
    {
      // The group already belongs to the fields, so it is returned for dxfInFields to read.
      filer->pushBackItem();
      break;
    }
  }
  if (!reactors.isEmpty() || !dictionary.isNull())
  {
    m_imp->extras().persistentReactors = reactors;
    m_imp->extras().extensionDictionary = dictionary;
  }

  const Velt::ErrorStatus status = dxfInFields(filer);
  // Depends on the filer and not on `status`, so extended data are still read if only the class
  // reported an error. The function returns the status of the fields; a bad group here is reported
  // through the filer.
  if (filer->filerStatus() == Velt::Ok && filer->atExtendedData())
  {
    VxResbufBuilder chain;
    while (filer->readItem(&item) == Velt::Ok)
    {
      // A copy is needed, because the next readItem fills the same item again.
      chain.addCopy(item);
      if (!vxdbIsExtendedDataGroup(item.type))
        filer->setError(Velt::BadRecord, L"Group %d does not belong to extended data", item.type);
    }
    m_imp->replaceXData(chain.take());
  }
  return status;
}

// --- copies

VxDbObject* VxDbImpObject::clone()
{
  // create() returns the general base type. If the cast fails, the object has to be deleted
  // through the original pointer.
  VxRxObject* made = m_self->isA()->create();
  VxDbObject* copy = VxDbObject::cast(made);
  if (!copy)
  {
    delete made;
    return nullptr;
  }
  VxDbCopyFiler filer(database());
  // The steps run from left to right and stop at the first error. The seek returns to the start,
  // where the copy begins to read. The result has no stub and no owner, and the caller has to
  // delete it or add it to a database.
  if (m_self->dwgOut(&filer) || filer.seek(0, 0) || copy->dwgIn(&filer))
  {
    delete copy;
    return nullptr;
  }
  return copy;
}

Velt::ErrorStatus VxDbImpObject::copyFrom(const VxRxObject* source)
{
  const VxDbObject* object = VxDbObject::cast(source);
  if (!object)
    return Velt::WrongKind;
  if (object == m_self)
    return Velt::Ok;
  VxDbCopyFiler filer(database());
  if (const Velt::ErrorStatus status = object->dwgOut(&filer))
    return status;
  // Called only after the source was written without error, so a failing source leaves this object
  // unmarked, and before dwgIn overwrites the old values. Owner, reactors and extension dictionary
  // stay, as a copy filer does not carry them.
  assertWriteEnabled();
  filer.seek(0, 0);
  return m_self->dwgIn(&filer);
}

// The mapping must already contain the id of the copy.
Velt::ErrorStatus VxDbImpObject::deepClone(VxDbObject* owner, VxDbObject*& clone, VxDbIdMapping& mapping, bool)
{
  clone = nullptr;
  VxDbIdPair pair(objectId());
  // The source must be in a database, and its pair must be marked as cloned with a target stub
  // that holds no object yet.
  if (!isResident() || !mapping.compute(pair) || !pair.isCloned() || pair.value().stub()->object)
    return Velt::InvalidInput;
  VxRxObject* made = m_self->isA()->create();
  VxDbObject* copy = VxDbObject::cast(made);
  if (!copy)
  {
    delete made;
    return Velt::WrongKind;
  }
  VxDbStub* place = pair.value().stub();
  // The copy gets its stub before it reads, so it already has its id and database. It then has to
  // be open for write, because an attached object aborts in assertWriteEnabled otherwise.
  copy->imp()->attachToStub(place);
  VxDbOpenState::take(*place, VxDbOpenState::Kind::Write);
  copy->imp()->setFlags(kModified);
  // Tells the log of the destination, not of the source, that an object was added.
  mapping.destination()->undoLog().recordAdded(*copy->imp());

  VxDbMappingFiler filer(VxDb::FilerType(mapping.kind()), database(), mapping);
  const Velt::ErrorStatus written = m_self->dwgOut(&filer);
  filer.seek(0, 0);
  // The copy reads only if writing succeeded, and the first error is returned. The clone is handed
  // out and gets its owner even then, so a caller must look at both the status and the pointer.
  const Velt::ErrorStatus status = written ? written : copy->dwgIn(&filer);
  // While it was read, the copy may have been replaced by another object.
  clone = place->object;
  if (owner)
    clone->imp()->setOwnerId(owner->objectId());
  return status;
}

// --- records of the data store

VxDsRecordSet* VxDbImpObject::dsRecords() const
{
  // Does not use extras(), which would create the structure just for a question.
  return m_extras ? m_extras->dsRecords.get() : nullptr;
}

// Having no records is no error: the list is emptied and the result is Ok.
Velt::ErrorStatus VxDbImpObject::getVxDsRecords(const wchar_t* schema, std::vector<VxDsPtr<IVxDsRecord>>& records) const
{
  records.clear();
  if (const VxDsRecordSet* all = dsRecords())
    records = all->ofSchema(schema);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpObject::attachVxDsRecord(IVxDsRecord* record)
{
  if (!extras().dsRecords)
    extras().dsRecords = std::make_unique<VxDsRecordSet>();
  return extras().dsRecords->attach(record);
}

Velt::ErrorStatus VxDbImpObject::detachVxDsRecord(IVxDsRecord* record)
{
  VxDsRecordSet* all = dsRecords();
  return all ? all->detach(record) : Velt::NotFound;
}

Velt::ErrorStatus VxDbImpObject::copyVxDsRecordsFrom(const VxDbImpObject& source)
{
  const VxDsRecordSet* theirs = source.dsRecords();
  // Returns before extras() is called, so a source without records costs this object no memory and
  // leaves its own records alone.
  if (!theirs)
    return Velt::Ok;
  if (!extras().dsRecords)
    extras().dsRecords = std::make_unique<VxDsRecordSet>();
  return extras().dsRecords->copyFrom(*theirs);
}
