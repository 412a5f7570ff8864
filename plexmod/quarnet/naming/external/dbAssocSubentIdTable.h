// dbAssocSubentIdTable.h
//
// A graph that stores for which faces, edges and vertices of an external object the persistent ids of a holder stand at
// present. It has a node for each persistent id, a node for each sub-entity that was queried, and edges from each id to
// its sub-entities. The nodes of sub-entities also cache the results of the external manager.
//
// If several nodes match, the first one in the order of the graph is used. Managers that are passed to the table are
// those of the holder.
#pragma once

#include "assocPersSubent.h"
#include "dbGraph.h"
#include "moduleClass.h"

#include <tuple>

class VxDbAssocExternalPersSubentIdManager;

// Selects the ids that suspendPersIdNodes suspends.
class QUARNET_API VxDbAssocPersSubentIdSuspendCallback : public VxRxObject
{
  QUARNET_CLASS(VxDbAssocPersSubentIdSuspendCallback);

public:
  virtual bool shouldSuspend(const VxDbAssocExternalIndexPersSubentId& id, const VxArray<VxDbSubentId>& subents) = 0;
};

namespace VxDbAssocSubentIdTableNamespace {

class PersIdNode : public VxGraphNode
{
  QUARNET_CLASS(PersIdNode);

public:
  using Id = VxDbAssocExternalIndexPersSubentId;
  // With kHasGeometry, the geometry of a part for which the id stands is cached.
  enum Flag : UInt16 { kHasGeometry = 1, kSuspended = 2 };

  explicit PersIdNode(const Id& id = Id()) : id(id) {}

  bool isSuspended() const { return flags & kSuspended; }

  Id id;
  Int32 references = 0;   // number of references that have not been released
  UInt16 flags = 0;

protected:
  void listFields(VxDbFields& fields) override;
};

struct EdgeVertexSubentData
{
  VxDbSubentId start, end;
  VxArray<VxDbSubentId> others, controlPoints, fitPoints;

  void listFields(VxDbFields& fields);
};

// Cached silhouettes. This module never makes any, but keeps those that a drawing contains.
struct SilhouetteCacheData
{
  struct Silhouette
  {
    Int32 id = 0;
    VxDbAssocSubentGeomCache curve;
  };
  VxGePoint3d firstPoint, secondPoint;
  VxGeVector3d vector;
  bool flag = false;
  VxArray<Silhouette> silhouettes;

  void listFields(VxDbFields& fields);
};

class TransIdNode : public VxGraphNode
{
  QUARNET_CLASS(TransIdNode);

public:
  explicit TransIdNode(const VxDbSubentId& id = VxDbSubentId()) : id(id) {}

  void forgetAnswers();

  VxDbSubentId id;
  VxDbAssocSubentGeomCache geometry;
  std::shared_ptr<EdgeVertexSubentData> vertices;   // for an edge; null until they are queried
  VxArray<SilhouetteCacheData> silhouettes;

protected:
  void listFields(VxDbFields& fields) override;
};

}   // namespace VxDbAssocSubentIdTableNamespace

class VxDbAssocSubentIdTable : public VxGraph
{
  QUARNET_CLASS(VxDbAssocSubentIdTable);

public:
  using PersIdNode = VxDbAssocSubentIdTableNamespace::PersIdNode;
  using TransIdNode = VxDbAssocSubentIdTableNamespace::TransIdNode;
  using PersId = VxDbAssocExternalIndexPersSubentId;
  using Ids = VxArray<VxDbSubentId>;
  using Manager = VxDbAssocExternalPersSubentIdManager;

  explicit VxDbAssocSubentIdTable(VxDbObject* holder = nullptr) { setOwningObject(holder); }

  // --- nodes, null when there is none

  PersIdNode* findPersIdNode(const PersId& id) const;
  TransIdNode* findTransIdNode(const VxDbSubentId& id) const;
  TransIdNode* findOrAddTransIdNode(const VxDbSubentId& id);               // null only for the null id
  PersIdNode* findExclusivePersIdNode(const VxDbSubentId& subent) const;   // id that stands for this sub-entity alone
  template<class Node>
  VxArray<Node*> all() const
  {
    VxArray<Node*> found;
    for (const auto& [id, node] : nodes())
      if (Node* const one = vxrxCast<Node>(node))
        found.append(one);
    return found;
  }

  // --- ids and their sub-entities. Velt::NotFound if the id is not in the table.

  Velt::ErrorStatus getTransientSubentIds(const PersId& id, Ids& subents) const;
  Velt::ErrorStatus getPersistentSubentIds(const VxDbSubentId& subent, VxArray<PersId>& ids) const;

  // --- creating and releasing ids. References are counted: the manager is called only for the first and the last one.

  // Null if the part cannot be named.
  PersId createNewPersSubent(const VxDbObjectId& manager, const VxDbSubentId& subent);
  Velt::ErrorStatus releasePersSubent(const VxDbObjectId& manager, const PersId& id);

  // --- synchronisation with the external object. If it fails for some ids, it continues with the others, and the first
  // failure is returned.

  void removeTransIdNodes();
  Velt::ErrorStatus syncWithManager(Manager* manager);   // except suspended ids, which then stand for nothing
  // Appends pointers to the suspended ids in the table. False if no id was suspended.
  bool suspendPersIdNodes(VxDbAssocPersSubentIdSuspendCallback* callback, VxArray<const PersId*>& ids);
  Velt::ErrorStatus resumeAndSyncWithManager(Manager* manager);   // only for suspended ids

protected:
  void nodeEntered(VxGraphNode& node) override;
  void nodeLeaves(VxGraphNode& node) override;

private:
  // Keys of the maps below: what a node holds, followed by its node number.
  using PersKey = std::tuple<UInt32, UInt32, UInt32>;
  using TransKey = std::tuple<int, Int64, const VxRxClass*, UInt32>;

  Velt::ErrorStatus resolve(PersIdNode& node, Manager& manager);

  std::map<PersKey, PersIdNode*> m_persIds;
  std::map<TransKey, TransIdNode*> m_transIds;
};
