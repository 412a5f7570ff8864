/*
 * Keeps persistent ids and sub-entities as the nodes of a graph, and finds them by content through
 * two sorted maps. The graph's hooks nodeEntered and nodeLeaves maintain these maps. Creating and
 * synchronising ids asks the manager and connects id nodes to sub-entity nodes, and the lookups
 * follow these edges. A node that is already in the graph is backed up here before its reference
 * count or flags change, so that undo can restore them.
 */
#include "dbAssocSubentIdTable.h"

#include "dbAssocExternalPersSubentIdManager.h"
#include "dbOpen.h"

using Velt::ErrorStatus;
using Table = VxDbAssocSubentIdTable;

// Registers the class with its namespace as a part of the name.
#define DEFINE_NODE_CLASS(Name)                                                                                        \
  static VxRxClass* holderOf##Name = nullptr;                                                                          \
  static const wchar_t* const nameOf##Name = L"VxDbAssocSubentIdTableNamespace::" L## #Name;                           \
  VxRxClass* Name::desc()                                                                                              \
  {                                                                                                                    \
    return vxrxDesc(holderOf##Name, nameOf##Name);                                                                     \
  }                                                                                                                    \
  VxRxClass* Name::rxInit()                                                                                            \
  {                                                                                                                    \
    return registerModuleClass(holderOf##Name, nameOf##Name);                                                          \
  }                                                                                                                    \
  VxRxClass* Name::isA() const                                                                                         \
  {                                                                                                                    \
    return desc();                                                                                                     \
  }

QUARNET_DEFINE_CLASS(VxDbAssocPersSubentIdSuspendCallback)
QUARNET_DEFINE_CLASS(VxDbAssocSubentIdTable)

namespace VxDbAssocSubentIdTableNamespace {

DEFINE_NODE_CLASS(PersIdNode)
DEFINE_NODE_CLASS(TransIdNode)

// --- filing

namespace {

// Files the class by its name, because a pointer would mean nothing in another session. When
// reading, the three locals are filled first, and the id is then rebuilt from them.
void listSubentId(VxDbFields& fields, VxDbSubentId& id)
{
  Int32 type = id.type();
  Int64 index = id.index();
  VxString className = id.typeClass() ? id.typeClass()->name() : L"";
  fields.value(90, type);
  fields.value(160, index);
  fields.value(1, className);
  if (fields.isReading())
    id = VxDbSubentId(type, index, className.isEmpty() ? nullptr : vxrxFindVxRxClass(className));
}

}   // namespace

// Serves both directions: when writing, the locals carry the parts of the id out, and when
// reading, they are overwritten and the id is rebuilt. The order of the calls is the file format,
// so changing it would misread existing drawings.
void PersIdNode::listFields(VxDbFields& fields)
{
  VxGraphNode::listFields(fields);
  UInt32 type = UInt32(id.subentType(nullptr, nullptr)), index = id.index();
  fields.value(90, type);
  fields.value(90, index);
  if (fields.isReading())
    id = Id(type, index);
  fields.value(90, references);
  fields.value(70, flags);
}

void EdgeVertexSubentData::listFields(VxDbFields& fields)
{
  listSubentId(fields, start);
  listSubentId(fields, end);
  // All three lists are filed with the same group code, so only their order tells them apart.
  for (VxArray<VxDbSubentId>* const ids : {&others, &controlPoints, &fitPoints})
    fields.list(90, *ids, [&](VxDbSubentId& id) { listSubentId(fields, id); });
}

void SilhouetteCacheData::listFields(VxDbFields& fields)
{
  fields.value(10, firstPoint);
  fields.value(10, secondPoint);
  fields.value(10, vector);
  fields.value(290, flag);
  fields.list(90, silhouettes, [&](Silhouette& one) {
    fields.value(90, one.id);
    one.curve.listFields(fields);
  });
}

void TransIdNode::listFields(VxDbFields& fields)
{
  VxGraphNode::listFields(fields);
  listSubentId(fields, id);
  geometry.listFields(fields);
  // Filed in front of the optional data, so that the reader knows whether vertex fields follow.
  // Reading makes a new object instead of filling the present one, which other owners of the
  // shared pointer would see change.
  bool hasVertices = vertices != nullptr;
  fields.value(290, hasVertices);
  if (fields.isReading())
    vertices = hasVertices ? std::make_shared<EdgeVertexSubentData>() : nullptr;
  if (vertices)
    vertices->listFields(fields);
  fields.list(90, silhouettes, [&](SilhouetteCacheData& one) { one.listFields(fields); });
}

// Drops the results but keeps the node and its edges, so that persistent ids still stand for this
// sub-entity.
void TransIdNode::forgetAnswers()
{
  geometry.invalidate();
  vertices.reset();
  silhouettes.removeAll();
}

}   // namespace VxDbAssocSubentIdTableNamespace

// --- finding nodes

void Table::nodeEntered(VxGraphNode& node)
{
  // The node number at the end of the key lets several nodes with the same content exist side by
  // side, sorted by number.
  if (auto* const pers = vxrxCast<PersIdNode>(&node))
    m_persIds[{pers->id.subentType(nullptr, nullptr), pers->id.index(), node.nodeId()}] = pers;
  else if (auto* const trans = vxrxCast<TransIdNode>(&node))
    m_transIds[{trans->id.type(), trans->id.index(), trans->id.typeClass(), node.nodeId()}] = trans;
}

void Table::nodeLeaves(VxGraphNode& node)
{
  // Rebuilds the key to find the entry. The id must therefore be the same as when the node
  // entered, or a pointer to the departed node would stay in the map.
  if (const auto* const pers = vxrxCast<PersIdNode>(&node))
    m_persIds.erase({pers->id.subentType(nullptr, nullptr), pers->id.index(), node.nodeId()});
  else if (const auto* const trans = vxrxCast<TransIdNode>(&node))
    m_transIds.erase({trans->id.type(), trans->id.index(), trans->id.typeClass(), node.nodeId()});
}

Table::PersIdNode* Table::findPersIdNode(const PersId& id) const
{
  // Node number 0 sorts before any higher one, so this lands on the first node with this id, if
  // there is one. With the keys (1, 7, 3) and (1, 7, 9), a search for type 1 and index 7 finds
  // node 3. A search for index 8 runs past both, which is why the result is compared with the id
  // again.
  const auto found = m_persIds.lower_bound({id.subentType(nullptr, nullptr), id.index(), 0});
  return found != m_persIds.end() && found->second->id.index() == id.index() &&
             found->second->id.subentType(nullptr, nullptr) == id.subentType(nullptr, nullptr)
           ? found->second
           : nullptr;
}

Table::TransIdNode* Table::findTransIdNode(const VxDbSubentId& id) const
{
  const auto found = m_transIds.lower_bound({id.type(), id.index(), id.typeClass(), 0});
  return found != m_transIds.end() && found->second->id == id ? found->second : nullptr;
}

Table::TransIdNode* Table::findOrAddTransIdNode(const VxDbSubentId& id)
{
  TransIdNode* const known = findTransIdNode(id);
  if (known || id.isNull())
    return known;
  // The local pointer deletes the node if add() fails. After success the node belongs to the
  // graph, and release() gives it up.
  auto made = std::make_unique<TransIdNode>(id);
  return add(made.get()) ? nullptr : made.release();
}

Table::PersIdNode* Table::findExclusivePersIdNode(const VxDbSubentId& subent) const
{
  // An id with several neighbours also stands for other parts, and is skipped. If one id stands
  // for faces 4 and 5, and another for face 4 alone, a search for face 4 returns the second.
  for (VxGraphNode* const neighbour : adjacentNodes(findTransIdNode(subent)))
    if (auto* const node = vxrxCast<PersIdNode>(neighbour); node && adjacentNodes(node).length() == 1)
      return node;
  return nullptr;
}

// --- ids and their sub-entities

ErrorStatus Table::getTransientSubentIds(const PersId& id, Ids& subents) const
{
  subents.removeAll();
  const PersIdNode* const node = findPersIdNode(id);
  if (!node)
    return Velt::NotFound;
  // An id without edges, such as a suspended one after a synchronisation, gives Ok and an empty
  // list. NotFound is only for ids that have no node.
  for (const VxGraphNode* const neighbour : adjacentNodes(node))
    if (const auto* const trans = vxrxCast<TransIdNode>(neighbour); trans && !subents.contains(trans->id))
      subents.append(trans->id);
  return Velt::Ok;
}

ErrorStatus Table::getPersistentSubentIds(const VxDbSubentId& subent, VxArray<PersId>& ids) const
{
  ids.removeAll();
  const TransIdNode* const node = findTransIdNode(subent);
  if (!node)
    return Velt::NotFound;
  for (const VxGraphNode* const neighbour : adjacentNodes(node))
    if (const auto* const pers = vxrxCast<PersIdNode>(neighbour))
      ids.append(pers->id);
  return Velt::Ok;
}

// --- creating and releasing ids

Table::PersId Table::createNewPersSubent(const VxDbObjectId& managerId, const VxDbSubentId& subent)
{
  // An id that stands for this part alone is reused and just counted, without opening the manager.
  PersIdNode* node = findExclusivePersIdNode(subent);
  if (!node)
  {
    const VxDbObjectPointer<Manager> manager(managerId, VxDb::kForWrite);
    const PersId id = manager ? manager->createNewPersSubent(subent) : PersId();
    if (id.isNull())
      return id;
    // The manager may return an id that the table already has, for example one that stands for
    // several parts. Then neither a node nor an edge is added, and only the count rises.
    node = findPersIdNode(id);
    TransIdNode* const place = node ? nullptr : findOrAddTransIdNode(subent);
    if (place)
    {
      auto made = std::make_unique<PersIdNode>(id);
      // Notes geometry that was cached before the id existed. If it is cached later, the holder's
      // getSubentityGeometry sets the flag.
      made->flags = place->geometry.subentType() ? PersIdNode::kHasGeometry : 0;
      if (!add(made.get()))
        connect(node = made.release(), place);
    }
    if (!node)
      return PersId();
  }
  node->backup();
  ++node->references;
  return node->id;
}

ErrorStatus Table::releasePersSubent(const VxDbObjectId& managerId, const PersId& id)
{
  // An id without a node has nothing left to release, so this is no error, and the manager is not
  // called.
  PersIdNode* const node = findPersIdNode(id);
  if (!node)
    return Velt::Ok;
  // A count of 2 drops to 1 and the function returns; a count of 1 drops to 0 and the node is
  // removed. A count that is already 0 is not lowered further, and leads to removal as well.
  if (node->references > 0)
  {
    node->backup();
    if (--node->references > 0)
      return Velt::Ok;
  }
  const PersId released = id;   // `id` may be a part of the node that is removed
  remove(node, true);
  const VxDbObjectPointer<Manager> manager(managerId, VxDb::kForWrite);
  return manager ? manager->releasePersSubent(released) : manager.status();
}

// --- synchronisation with the external object

void Table::removeTransIdNodes()
{
  // all() returns a separate array of pointers, so removing nodes does not disturb the loop.
  for (TransIdNode* const node : all<TransIdNode>())
    remove(node, true);
}

// Only adds edges. Both callers therefore remove the old ones first, or the id would keep its
// former sub-entities beside the present ones.
ErrorStatus Table::resolve(PersIdNode& node, Manager& manager)
{
  Ids subents;
  if (const ErrorStatus status = manager.getTransientSubentIds(node.id, subents))
    return status;
  // A null id from the manager yields no node, and is passed over.
  for (const VxDbSubentId& subent : subents)
    if (TransIdNode* const place = findOrAddTransIdNode(subent))
      connect(&node, place);
  return Velt::Ok;
}

ErrorStatus Table::syncWithManager(Manager* manager)
{
  if (!manager)
    return Velt::NoObject;
  // Takes the cached results and the edges of all ids along. Since the loop below leaves out
  // suspended ids, these end up without any sub-entity. A missing manager is reported before this
  // point, so that it costs no stored results.
  removeTransIdNodes();
  ErrorStatus result = Velt::Ok;
  for (PersIdNode* const node : all<PersIdNode>())
    if (!node->isSuspended())
    {
      const ErrorStatus status = resolve(*node, *manager);
      // Velt::Ok is zero, so the first failure sticks: Ok, NotFound and InvalidInput in turn give
      // NotFound.
      result = result ? result : status;
    }
  return result;
}

bool Table::suspendPersIdNodes(VxDbAssocPersSubentIdSuspendCallback* callback, VxArray<const PersId*>& ids)
{
  bool isAny = false;
  if (callback)
    for (PersIdNode* const node : all<PersIdNode>())
    {
      Ids subents;
      getTransientSubentIds(node->id, subents);
      // Ids that stand for nothing at present are not offered to the callback.
      if (subents.isEmpty() || !callback->shouldSuspend(node->id, subents))
        continue;
      node->backup();
      node->flags |= PersIdNode::kSuspended;
      // Points into the node, and so is valid only as long as the node exists.
      ids.append(&node->id);
      isAny = true;
    }
  return isAny;
}

ErrorStatus Table::resumeAndSyncWithManager(Manager* manager)
{
  if (!manager)
    return Velt::NoObject;
  ErrorStatus result = Velt::Ok;
  for (PersIdNode* const node : all<PersIdNode>())
    if (node->isSuspended())
    {
      // The old edges are still there if no synchronisation took place since the id was suspended.
      disconnectFromAll(node);
      node->backup();
      // Clears one bit only: flags of 3 become 1, which keeps kHasGeometry. This happens before
      // the manager is asked, so an id for which it fails is resumed too, but has no sub-entities.
      node->flags &= ~PersIdNode::kSuspended;
      const ErrorStatus status = resolve(*node, *manager);
      result = result ? result : status;
    }
  return result;
}
