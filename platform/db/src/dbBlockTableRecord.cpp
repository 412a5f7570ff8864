// Blocks: lists of entities, and the order in which they are drawn.

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbEntity.h"
#include "dbImpNamedObjects.h"
#include "dbImpSymbolTables.h"
#include "dbMemoryFiler.h"
#include "dbSymbolTables.h"
#include "dbUndoLog.h"

#include <algorithm>
#include <unordered_set>

VXDB_DEFINE_CLASS_WITH_IMP(VxDbBlockTableRecord, VxDbImpBlockTableRecord)

VxDbBlockTableRecord::VxDbBlockTableRecord() : VxDbSymbolTableRecord(nullptr)
{
  makeImp<VxDbImpBlockTableRecord>(this);
}

static VxDbImpBlockTableRecord& blockOf(const VxDbBlockTableRecord* block)
{
  return static_cast<VxDbImpBlockTableRecord&>(*block->imp());
}

Velt::ErrorStatus VxDbBlockTableRecordIterator::getEntityId(VxDbObjectId& entity) const
{
  entity = id();
  return entity.isNull() ? Velt::NullId : Velt::Ok;
}

Velt::ErrorStatus VxDbBlockTableRecordIterator::getEntity(VxDbEntity*& entity, VxDb::OpenMode mode) const
{
  return vxdbOpenObject(entity, id(), mode);
}

Velt::ErrorStatus VxDbBlockTableRecord::newIterator(VxDbBlockTableRecordIterator*& iterator, bool atBeginning,
                                                    bool skipErased) const
{
  assertReadEnabled();
  iterator = new VxDbBlockTableRecordIterator(blockOf(this).entities(), atBeginning, skipErased);
  return Velt::Ok;
}

// --- entities come and go

Velt::ErrorStatus VxDbBlockTableRecord::appendVxDbEntity(VxDbEntity* entity)
{
  VxDbObjectId id;
  return appendVxDbEntity(id, entity);
}

Velt::ErrorStatus VxDbBlockTableRecord::appendVxDbEntity(VxDbObjectId& id, VxDbEntity* entity)
{
  id.setNull();
  const bool isNew = entity && entity->objectId().isNull();
  if (entity && !isNew && !entity->ownerId().isNull())
    return Velt::AlreadyInDatabase;
  if (const Velt::ErrorStatus status = vxdbAdopt(blockOf(this), entity, id))
    return status;
  if (isNew)
    blockOf(this).append(id);
  else
    blockOf(this).enterOrLeave(id);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbBlockTableRecord::takeOwnershipOf(const VxArray<VxDbObjectId>& ids)
{
  if (!isWriteEnabled())
    return Velt::NotOpenForWrite;
  for (const VxDbObjectId& id : ids)
    if (id.isNull() || id.isErased() || id.database() != database() || !id.objectClass()
        || !id.objectClass()->isDerivedFrom(VxDbEntity::desc()))
      return Velt::InvalidInput;
  for (const VxDbObjectId& id : ids)
  {
    if (id.ownerId() == objectId())
      continue;
    VxDbObject* entity = nullptr;
    if (const Velt::ErrorStatus status = vxdbOpenObjectOnLockedLayerForWrite(entity, id, VxDbEntity::desc()))
      return status;
    VxDbObjectPointer<VxDbBlockTableRecord> former(id.ownerId(), VxDb::kForWrite);
    if (former)
      blockOf(former.object()).enterOrLeave(id);
    entity->setOwnerId(objectId());
    blockOf(this).enterOrLeave(id);
    entity->close();
  }
  return Velt::Ok;
}

std::vector<VxDbObjectId> VxDbImpBlockTableRecord::livingEntities() const
{
  std::vector<VxDbObjectId> living;
  std::copy_if(m_entities.begin(), m_entities.end(), std::back_inserter(living),
               [](const VxDbObjectId& id) { return !id.isErased(); });
  return living;
}

void VxDbImpBlockTableRecord::append(const VxDbObjectId& entity)
{
  assertWriteEnabled(false, true);
  m_entities.push_back(entity);
}

void VxDbImpBlockTableRecord::enterOrLeave(const VxDbObjectId& entity)
{
  assertWriteEnabled(false, true);
  size_t place = m_entities.size();
  toggle(entity, place);
  database()->undoLog().recordExchange(
    [at = stub(), entity, place]() mutable {
      auto& block = static_cast<VxDbImpBlockTableRecord&>(*at->object->imp());
      block.assertWriteEnabled(false, true);
      block.toggle(entity, place);
    },
    {stub()});
}

// Takes the entity out and notes its place, or puts it back there.
void VxDbImpBlockTableRecord::toggle(const VxDbObjectId& entity, size_t& place)
{
  const auto found = std::find(m_entities.begin(), m_entities.end(), entity);
  if (found == m_entities.end())
  {
    m_entities.insert(m_entities.begin() + Int64(std::min(place, m_entities.size())), entity);
    return;
  }
  place = size_t(found - m_entities.begin());
  m_entities.erase(found);
}

Velt::ErrorStatus VxDbBlockTableRecord::getBlockReferenceIds(VxArray<VxDbObjectId>& references) const
{
  references.removeAll();
  const VxRxClass* referenceClass = vxrxFindVxRxClass(L"VxDbBlockReference");
  for (VxDbHandleTableIterator all(database()); referenceClass && !all.done(); all.step())
  {
    const VxDbObjectId id = all.id();
    if (id.isErased() || !id.objectClass() || !id.objectClass()->isDerivedFrom(referenceClass))
      continue;
    VxDbObjectPointer<VxDbEntity> reference(id);
    VxDbIdCollector               held(database());
    if (!reference || reference->dwgOut(&held))
      continue;
    const auto isThisBlock = [this](const VxDbIdCollector::Reference& one) {
      return one.kind == VxDb::IdKind::hardPointer && one.id == objectId();
    };
    if (std::any_of(held.references().begin(), held.references().end(), isThisBlock))
      references.append(id);
  }
  return Velt::Ok;
}

// --- filing. Only undo may bring an erased entity back.

namespace
{
const wchar_t* blockMarker = L"VxDbBlockTableRecord";
const wchar_t* orderMarker = L"VxDbSortentsTable";
constexpr int  ownedCode = 360, listedCode = 330;
}

Velt::ErrorStatus VxDbImpBlockTableRecord::dwgOutFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpSymbolTableRecord::dwgOutFields(filer))
    return status;
  const std::vector<VxDbObjectId> list = filer->filerType() == VxDb::kUndoFiler ? m_entities : livingEntities();
  filer->writeUInt32(UInt32(list.size()));
  for (const VxDbObjectId& id : list)
    filer->writeHardOwnershipId(id);
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpBlockTableRecord::dwgInFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpSymbolTableRecord::dwgInFields(filer))
    return status;
  m_entities.clear();
  UInt32 count = 0;
  filer->readUInt32(count);
  for (UInt32 i = 0; i < count && filer->filerStatus() == Velt::Ok; ++i)
  {
    VxDbObjectId id;
    if (filer->readHardOwnershipId(id) == Velt::Ok && !id.isNull())
      m_entities.push_back(id);
  }
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpBlockTableRecord::dxfOutFields(VxDbDxfFiler* filer)
{
  VxDbImpSymbolTableRecord::dxfOutFields(filer);
  filer->writeItem(100, blockMarker);
  for (const VxDbObjectId& id : livingEntities())
    filer->writeItem(ownedCode, id);
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpBlockTableRecord::dxfInFields(VxDbDxfFiler* filer)
{
  const Velt::ErrorStatus status = VxDbImpSymbolTableRecord::dxfInFields(filer);
  if (status || !filer->atSubclassData(blockMarker))
    return status;
  m_entities.clear();
  resbuf item;
  while (filer->readItem(&item) == Velt::Ok)
    if (const VxDbObjectId id = filer->objectId(item); item.type == ownedCode && !id.isNull())
      m_entities.push_back(id);
  return filer->filerStatus();
}

// --- drawing order

namespace
{
const wchar_t* orderName = L"VX_DRAW_ORDER";

// The order as it was when it was last changed. What joined the block later is on top.
class ImpSortentsTable : public VxDbImpObject
{
public:
  using VxDbImpObject::VxDbImpObject;

  std::vector<VxDbObjectId> order;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dwgOutFields(filer))
      return status;
    filer->writeUInt32(UInt32(order.size()));
    for (const VxDbObjectId& id : order)
      filer->writeSoftPointerId(id);
    return filer->filerStatus();
  }
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dwgInFields(filer))
      return status;
    order.clear();
    UInt32 count = 0;
    filer->readUInt32(count);
    for (UInt32 i = 0; i < count && filer->filerStatus() == Velt::Ok; ++i)
    {
      VxDbObjectId id;
      if (filer->readSoftPointerId(id) == Velt::Ok && !id.isNull())
        order.push_back(id);
    }
    return filer->filerStatus();
  }
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    VxDbImpObject::dxfOutFields(filer);
    filer->writeItem(100, orderMarker);
    for (const VxDbObjectId& id : order)
      filer->writeItem(listedCode, id);
    return filer->filerStatus();
  }
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    const Velt::ErrorStatus status = VxDbImpObject::dxfInFields(filer);
    if (status || !filer->atSubclassData(orderMarker))
      return status;
    order.clear();
    resbuf item;
    while (filer->readItem(&item) == Velt::Ok)
      if (const VxDbObjectId id = filer->objectId(item); item.type == listedCode && !id.isNull())
        order.push_back(id);
    return filer->filerStatus();
  }
};
}

VXDB_DEFINE_CLASS_WITH_IMP(VxDbSortentsTable, ImpSortentsTable)

VxDbSortentsTable::VxDbSortentsTable()
{
  makeImp<ImpSortentsTable>(this);
}

Velt::ErrorStatus VxDbBlockTableRecord::getSortentsTable(VxDb::OpenMode mode, bool create, VxDbSortentsTable*& table)
{
  table = nullptr;
  if (create)
  {
    VxDbWriteAccessGuard    access(this, true);
    const Velt::ErrorStatus made = access.status() ? access.status() : createExtensionDictionary();
    if (made && made != Velt::AlreadyExists)
      return made;
  }
  if (extensionDictionary().isNull())
    return Velt::NotFound;
  VxDbObjectPointer<VxDbDictionary> dictionary(extensionDictionary(), create ? VxDb::kForWrite : VxDb::kForRead);
  if (!dictionary)
    return dictionary.status();
  const Velt::ErrorStatus status = dictionary->getAt(orderName, table, mode);
  if (status != Velt::NotFound || !create)
    return status;

  auto*        made = new VxDbSortentsTable;
  VxDbObjectId id;
  if (const Velt::ErrorStatus failure = dictionary->setAt(orderName, made, id))
  {
    vxdbCloseOrDelete(made);
    return failure;
  }
  made->close();
  return vxdbOpenObject(table, id, mode);
}

Velt::ErrorStatus VxDbSortentsTable::getFullDrawOrder(VxArray<VxDbObjectId>& entities) const
{
  assertReadEnabled();
  entities.removeAll();
  VxDbObjectPointer<VxDbBlockTableRecord> block(ownerId().ownerId()); // by way of its extension dictionary
  if (!block)
    return block.status();
  const std::vector<VxDbObjectId>  living = blockOf(block.object()).livingEntities();
  std::unordered_set<VxDbObjectId> waiting(living.begin(), living.end());
  for (const std::vector<VxDbObjectId>& source : {static_cast<ImpSortentsTable*>(imp())->order, living})
    for (const VxDbObjectId& id : source)
      if (waiting.erase(id))
        entities.append(id);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbSortentsTable::moveAbove(const VxArray<VxDbObjectId>& entities, const VxDbObjectId& target)
{
  VxArray<VxDbObjectId> present;
  if (const Velt::ErrorStatus status = getFullDrawOrder(present))
    return status;
  const std::unordered_set<VxDbObjectId> moving(entities.begin(), entities.end());
  if (!present.contains(target) || moving.count(target))
    return Velt::InvalidInput;
  std::vector<VxDbObjectId> moved, order;
  for (const VxDbObjectId& id : present)
    (moving.count(id) ? moved : order).push_back(id);
  order.insert(std::find(order.begin(), order.end(), target) + 1, moved.begin(), moved.end());
  assertWriteEnabled();
  static_cast<ImpSortentsTable*>(imp())->order = std::move(order);
  return Velt::Ok;
}
