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
#include <set>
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

// --- adding and moving entities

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
  // Open all of them before the first one moves, so that nothing can be refused halfway.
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
  return !entity || entity->isShapeLoaded();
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

void VxDbDatabase::recomputeExtents()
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
const wchar_t* kOrderName = L"VX_DRAW_ORDER";

// The drawing order at its last change, with erased entities. Entities that joined the block later are drawn on top.
class ImpSortentsTable : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  const VxArray<VxDbObjectId>& order() const { return m_order; }
  // Records only the part that differs: of thousands of entities few change places.
  void setOrder(const VxArray<VxDbObjectId>& order);

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbSortentsTable");
    fields.objects(90, 330, m_order);
  }

private:
  using Piece = std::vector<VxDbObjectId>;
  void exchange(int start, Piece& piece, int& length);

  VxArray<VxDbObjectId> m_order;
};

void ImpSortentsTable::setOrder(const VxArray<VxDbObjectId>& order)
{
  const auto start = std::mismatch(this->order().begin(), this->order().end(), order.begin(), order.end());
  const VxDbObjectId *before = m_order.end(), *after = order.end();
  while (before != start.first && after != start.second && before[-1] == after[-1])
  {
    --before;
    --after;
  }
  const int place = int(start.first - m_order.begin());
  int length = int(before - start.first);
  Piece piece(start.second, after);
  exchange(place, piece, length);
  database()->undoLog().recordExchange(
    [at = stub(), place, piece, length]() mutable {
      static_cast<ImpSortentsTable&>(*at->object->imp()).exchange(place, piece, length);
    },
    {stub()});
}

// Replaces `length` entities from `start` on by those of `piece`, and stores the old ones there, so that the next call
// reverses this.
void ImpSortentsTable::exchange(int start, Piece& piece, int& length)
{
  assertWriteEnabled(false, true);
  const VxDbObjectId *const from = m_order.begin() + start, *const to = from + length;
  VxArray<VxDbObjectId> order(m_order.length() - length + int(piece.size()));
  const auto append = [&order](const VxDbObjectId& id) { order.append(id); };
  std::for_each(m_order.begin(), m_order.begin() + start, append);
  std::for_each(piece.begin(), piece.end(), append);
  std::for_each(to, std::as_const(m_order).end(), append);
  Piece out(from, to);
  m_order = std::move(order);
  length = int(piece.size());
  piece.swap(out);
}

ImpSortentsTable& tableOf(const VxDbSortentsTable* table)
{
  return *static_cast<ImpSortentsTable*>(table->imp());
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
  const Velt::ErrorStatus status = dictionary->getAt(kOrderName, table, mode);
  if (status != Velt::NotFound || !create)
    return status;

  auto* made = new VxDbSortentsTable;
  VxDbObjectId id;
  if (const Velt::ErrorStatus failure = dictionary->setAt(kOrderName, made, id))
  {
    vxdbCloseOrDelete(made);
    return failure;
  }
  made->close();
  return vxdbOpenObject(table, id, mode);
}

namespace {
// Returns the whole drawing order, with erased entities: the known order, then all others in the order of the block.
VxArray<VxDbObjectId> fullOrder(const VxArray<VxDbObjectId>& known, const VxArray<VxDbObjectId>& natural)
{
  VxArray<VxDbObjectId> full;
  std::unordered_set<VxDbObjectId> waiting(natural.begin(), natural.end());
  for (const VxArray<VxDbObjectId>* source : {&known, &natural})
    for (const VxDbObjectId& id : *source)
      if (waiting.erase(id))
        full.append(id);
  return full;
}

// Returns the same as fullOrder at little cost if only entities at the end of the block are new.
VxArray<VxDbObjectId> withNewest(VxArray<VxDbObjectId> order, const VxArray<VxDbObjectId>& natural)
{
  int known = order.isEmpty() ? 0 : natural.length();
  while (known > 0 && !order.contains(natural[known - 1]))
    --known;
  for (int i = known; i < natural.length(); ++i)
    order.append(natural[i]);
  return order;
}
}   // namespace

Velt::ErrorStatus VxDbSortentsTable::getFullDrawOrder(VxArray<VxDbObjectId>& entities) const
{
  assertReadEnabled();
  entities.removeAll();
  // The owner is the block's extension dictionary.
  const VxDbObjectPointer<VxDbBlockTableRecord> block(ownerId().ownerId());
  if (!block)
    return block.status();
  for (const VxDbObjectId& id : fullOrder(tableOf(this).order(), blockOf(block.object()).entities()))
    if (!id.isErased())
      entities.append(id);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbSortentsTable::moveAbove(const VxArray<VxDbObjectId>& entities, const VxDbObjectId& target)
{
  assertReadEnabled();
  const VxDbObjectPointer<VxDbBlockTableRecord> block(ownerId().ownerId());
  if (!block)
    return block.status();
  const auto isHere = [&](const VxDbObjectId& id) {
    return !id.isNull() && !id.isErased() && id.ownerId() == block->objectId();
  };
  if (!isHere(target) || entities.contains(target))
    return Velt::InvalidInput;

  const VxArray<VxDbObjectId>& natural = blockOf(block.object()).entities();
  VxArray<VxDbObjectId> order = withNewest(tableOf(this).order(), natural);
  const auto isMissing = [&](const VxDbObjectId& id) { return isHere(id) && !order.contains(id); };
  if (isMissing(target) || std::any_of(entities.begin(), entities.end(), isMissing))
    order = fullOrder(order, natural);

  std::set<int> places;
  for (const VxDbObjectId& id : entities)
    if (isHere(id))
      places.insert(order.find(id));
  std::vector<VxDbObjectId> moving;
  for (const int place : places)
    moving.push_back(order[place]);
  std::for_each(places.rbegin(), places.rend(), [&](int place) { order.removeAt(place); });
  int above = order.find(target);
  for (const VxDbObjectId& id : moving)
    order.insertAt(++above, id);
  tableOf(this).setOrder(order);
  return Velt::Ok;
}
