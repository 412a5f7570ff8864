// Blocks: lists of entities, and the order in which they are drawn.

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbEntity.h"
#include "dbImpEntity.h"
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
    if (id.isNull() || id.isErased() || id.database() != database() || !id.objectClass() ||
        !id.objectClass()->isDerivedFrom(VxDbEntity::desc()))
      return Velt::InvalidInput;
  // All of them are open before the first one moves: then nothing is left that could be refused.
  std::vector<VxDbObject*> moving;
  Velt::ErrorStatus status = Velt::Ok;
  for (const VxDbObjectId& id : ids)
  {
    VxDbObject* entity = nullptr;
    if (id.ownerId() == objectId())
      continue;
    if ((status = vxdbOpenObjectOnLockedLayerForWrite(entity, id, VxDbEntity::desc())))
      break;
    moving.push_back(entity);
  }
  database()->undoLog().beginGroup();
  for (VxDbObject* entity : moving)
  {
    if (!status && entity->ownerId() != objectId())
    {
      if (const VxDbObjectPointer<VxDbBlockTableRecord> former(entity->ownerId(), VxDb::kForWrite); former)
        blockOf(former.object()).enterOrLeave(entity->objectId());
      entity->setOwnerId(objectId());
      blockOf(this).enterOrLeave(entity->objectId());
    }
    entity->close();
  }
  database()->undoLog().endGroup();
  return status;
}

void VxDbImpBlockTableRecord::append(const VxDbObjectId& entity)
{
  assertWriteEnabled(false, true);
  m_entities.append(entity);
}

void VxDbImpBlockTableRecord::enterOrLeave(const VxDbObjectId& entity)
{
  assertWriteEnabled(false, true);
  int place = m_entities.length();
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
void VxDbImpBlockTableRecord::toggle(const VxDbObjectId& entity, int& place)
{
  const int found = m_entities.find(entity);
  if (found < 0)
  {
    m_entities.insertAt(std::min(place, m_entities.length()), entity);
    return;
  }
  place = found;
  m_entities.removeAt(found);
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
    VxDbIdCollector held(database());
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

namespace {
bool isAtHand(const VxDbObjectId& id)
{
  if (!id.isResident())
    return false;
  const auto* entity = dynamic_cast<const VxDbImpEntity*>(id.stub()->object->imp());
  return !entity || entity->isShapeAtHand();
}
}   // namespace

// False when some of the block's entities were not read yet.
bool VxDbImpBlockTableRecord::getExtents(VxDbExtents& extents) const
{
  for (const VxDbObjectId& id : m_entities)
    if (!id.isErased() && !isAtHand(id))
      return false;
  for (const VxDbObjectId& id : m_entities)
  {
    const VxDbObjectPointer<VxDbEntity> entity(id);
    VxDbExtents one;
    if (entity && entity->getGeomExtents(one) == Velt::Ok)
      extents.addExt(one);
  }
  return true;
}

void VxDbDatabase::renewExtents()
{
  const auto extentsOf = [](const VxDbObjectId& spaceId, VxDbExtents& extents) {
    const VxDbObjectPointer<VxDbBlockTableRecord> space(spaceId.isResident() ? spaceId : VxDbObjectId());
    return space && blockOf(space.object()).getExtents(extents);
  };
  VxDbExtents model, paper;
  if (extentsOf(modelSpaceId(), model))
  {
    setExtmin(model.minPoint());
    setExtmax(model.maxPoint());
  }
  if (extentsOf(paperSpaceId(), paper))
  {
    setPextmin(paper.minPoint());
    setPextmax(paper.maxPoint());
  }
}

void VxDbImpBlockTableRecord::listFields(VxDbFields& fields)
{
  VxDbImpSymbolTableRecord::listFields(fields);
  fields.beginClass(L"VxDbBlockTableRecord");
  fields.objects(90, 360, m_entities);
}

// --- drawing order

namespace {
const wchar_t* orderName = L"VX_DRAW_ORDER";

// The order as it was when it was last changed. What joined the block later is on top.
class ImpSortentsTable : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  VxArray<VxDbObjectId> order;

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbSortentsTable");
    fields.objects(90, 330, order);
  }
};

VxArray<VxDbObjectId>& orderOf(const VxDbSortentsTable* table)
{
  return static_cast<ImpSortentsTable*>(table->imp())->order;
}
}   // namespace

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
    VxDbWriteAccessGuard access(this, true);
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

  auto* made = new VxDbSortentsTable;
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
  VxDbObjectPointer<VxDbBlockTableRecord> block(ownerId().ownerId());   // by way of its extension dictionary
  if (!block)
    return block.status();
  const VxArray<VxDbObjectId>& natural = blockOf(block.object()).entities();
  std::unordered_set<VxDbObjectId> waiting(natural.begin(), natural.end());
  for (const VxArray<VxDbObjectId>* source : {&std::as_const(orderOf(this)), &natural})
    for (const VxDbObjectId& id : *source)
      if (waiting.erase(id) && !id.isErased())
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
  assertWriteEnabled();
  VxArray<VxDbObjectId>& order = orderOf(this);
  order.removeAll();
  for (const VxDbObjectId& id : present)
  {
    if (!moving.count(id))
      order.append(id);
    if (id == target)
      for (const VxDbObjectId& moved : present)
        if (moving.count(moved))
          order.append(moved);
  }
  return Velt::Ok;
}
