#include "assocDependency.h"

#include "assocAction.h"
#include "assocClone.h"
#include "dbDatabase.h"
#include "dbEntity.h"
#include "dbFile.h"
#include "dbOpen.h"
#include "dependencyChain.h"
#include "evaluation.h"
#include "writeAccess.h"

#include <algorithm>

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS(VxDbAssocDependencyPE)
VXDB_DEFINE_CLASS(VxDbAssocAnnotationPE)
VXDB_DEFINE_CLASS(VxDbAssocObjectEquivalencePE)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocDependency, VxDbImpAssocDependency)

VxDbAssocDependency::VxDbAssocDependency(VxDbAssocCreateImpObject create)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<VxDbImpAssocDependency>(this);
}

VxDbImpAssocDependency* VxDbAssocDependency::impDependency() const
{
  return static_cast<VxDbImpAssocDependency*>(imp());
}

VxDbObjectReactor* VxDbAssocDependency::asReactor()
{
  return impDependency();
}

// --- kind and order

bool VxDbAssocDependency::isReadDependency() const
{
  return impDependency()->m_reads;
}

ErrorStatus VxDbAssocDependency::setIsReadDependency(bool reads)
{
  return vxdbAssocSet(*this, impDependency()->m_reads, reads);
}

bool VxDbAssocDependency::isWriteDependency() const
{
  return impDependency()->m_writes;
}

ErrorStatus VxDbAssocDependency::setIsWriteDependency(bool writes)
{
  return vxdbAssocSet(*this, impDependency()->m_writes, writes);
}

Int32 VxDbAssocDependency::order() const
{
  return impDependency()->m_order;
}

ErrorStatus VxDbAssocDependency::setOrder(Int32 order)
{
  return vxdbAssocSet(*this, impDependency()->m_order, order);
}

bool VxDbAssocDependency::isObjectStateDependent() const
{
  return impDependency()->isObjectStateDependent();
}

// --- the object

ErrorStatus VxDbAssocDependency::attachToObject(const VxDbCompoundObjectId& object)
{
  if (objectId().isNull())
    return Velt::NotInDatabase;
  VxDbObjectPointer<VxDbObject> leaf(object.leafId());
  if (!leaf)
    return leaf.status();
  VxArray<VxDbObjectId> path, others;
  object.getFullPath(path);
  if (DbUtil::isOfOtherDrawing(path[0], database()))
    return Velt::InvalidInput;
  VxDbCompoundObjectId target = object;
  if (auto* extension = static_cast<VxDbAssocDependencyPE*>(leaf->queryX(VxDbAssocDependencyPE::desc())))
  {
    VxDbObjectPointer<VxDbAssocAction> action(owningAction());
    const VxRxClass* bodyClass = action ? action->actionBody().objectClass() : nullptr;
    const VxRxClass* asking = action && !bodyClass ? action->isA() : bodyClass;
    if (!extension->allowsDependencies(leaf.object(), isWriteDependency(), asking, this, nullptr))
      return Velt::InvalidInput;
    if (const ErrorStatus status = extension->getDependentOnCompoundObject(leaf.object(), object, this, target))
      return status;
  }
  detachFromObject();
  target.getFullPath(path);
  Int32 rank = 0;
  getDependenciesOnObject(VxDbObjectPointer<VxDbObject>(target.leafId()).object(), true, true, others);
  for (const VxDbObjectId& id : others)
    rank = std::max(rank, VxDbObjectPointer<VxDbAssocDependency>(id)->impDependency()->m_rank + 1);
  for (const VxDbObjectId& id : path)
    if (VxDbObjectPointer<VxDbObject> part(id); part)
      part->addPersistentReactor(objectId());
  const VxDbAssocWriteAccess writing(*this);
  impDependency()->m_path = path;
  impDependency()->m_rank = rank;
  return Velt::Ok;
}

ErrorStatus VxDbAssocDependency::detachFromObject()
{
  VxArray<VxDbObjectId>& path = impDependency()->m_path;
  if (path.isEmpty())
    return Velt::Ok;
  for (const VxDbObjectId& id : path)
    if (VxDbObjectPointer<VxDbObject> part(id, VxDb::kForRead, true); part)
      part->removePersistentReactor(objectId());
  const VxDbAssocWriteAccess writing(*this);
  path.removeAll();
  return Velt::Ok;
}

VxDbObjectId VxDbAssocDependency::dependentOnObject() const
{
  const VxArray<VxDbObjectId>& path = impDependency()->m_path;
  return path.isEmpty() ? VxDbObjectId() : path.last();
}

ErrorStatus VxDbAssocDependency::dependentOnCompoundObject(VxDbCompoundObjectId& object) const
{
  object = VxDbCompoundObjectId(impDependency()->m_path);
  return object.isEmpty() ? Velt::NullId : Velt::Ok;
}

// --- the chain

ErrorStatus VxDbImpAssocDependency::getDependencyPersistentReactorsOnObject(const VxDbObject* object, bool alsoErased,
                                                                            VxArray<VxDbObjectId>& ids)
{
  ids.removeAll();
  if (!object)
    return Velt::NoObject;
  VxArray<VxDbObjectId> reactors;
  VxArray<VxDbObjectReactor*> transient;
  object->reactors(reactors, transient);
  for (const VxDbObjectId& id : reactors)
    if (const VxRxClass* cls = id.objectClass();
        cls && cls->isDerivedFrom(VxDbAssocDependency::desc()) && (alsoErased || !id.isErased()))
      ids.append(id);
  return Velt::Ok;
}

namespace {
std::map<std::tuple<const VxDbObject*, bool, bool>, VxArray<VxDbObjectId>>* chainCache = nullptr;
}

VxDbAssocChainCache::VxDbAssocChainCache()
{
  chainCache = &m_chains;
}

VxDbAssocChainCache::~VxDbAssocChainCache()
{
  chainCache = nullptr;
}

ErrorStatus VxDbAssocDependency::getDependenciesOnObject(const VxDbObject* object, bool readers, bool writers,
                                                         VxArray<VxDbObjectId>& ids)
{
  const auto asked = std::make_tuple(object, readers, writers);
  if (chainCache && chainCache->count(asked))
  {
    ids = chainCache->at(asked);
    return Velt::Ok;
  }
  if (const ErrorStatus status = VxDbImpAssocDependency::getDependencyPersistentReactorsOnObject(object, false, ids))
    return status;
  std::vector<std::tuple<Int32, Int32, VxDbObjectId>> chain;
  for (const VxDbObjectId& id : ids)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    if (!dependency || dependency->dependentOnObject() != object->objectId() ||
        !((readers && dependency->isReadDependency()) || (writers && dependency->isWriteDependency())))
      continue;
    // An action that is to be erased no longer counts, although it is only erased after the evaluation.
    const VxDbObjectPointer<VxDbAssocAction> action(dependency->owningAction());
    if (!action || action->status() != VxDbAssocStatus::toErase)
      chain.emplace_back(dependency->order(), dependency->impDependency()->m_rank, id);
  }
  std::stable_sort(chain.begin(), chain.end(), [](const auto& a, const auto& b) {
    return std::tie(std::get<0>(a), std::get<1>(a)) < std::tie(std::get<0>(b), std::get<1>(b));
  });
  ids.removeAll();
  for (const auto& link : chain)
    ids.append(std::get<2>(link));
  if (chainCache)
    chainCache->emplace(asked, ids);
  return Velt::Ok;
}

std::vector<ChainLink> vxdbAssocChain(const VxDbObjectId& object)
{
  std::vector<ChainLink> chain;
  VxArray<VxDbObjectId> ids;
  VxDbAssocDependency::getDependenciesOnObject(VxDbObjectPointer<VxDbObject>(object, VxDb::kForRead, true).object(),
                                               true, true, ids);
  for (const VxDbObjectId& id : ids)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    const VxDbObjectPointer<VxDbAssocAction> action(dependency->owningAction());
    if (action && !vxdbAssocIsInactive(action->status()) && !vxdbAssocIsInactive(dependency->status()) &&
        dependency->isObjectStateDependent())
      chain.push_back({id, action->objectId(), dependency->isReadDependency(), dependency->isWriteDependency()});
  }
  return chain;
}

namespace {
VxDbObjectId neighbour(const VxDbAssocDependency* dependency, int step)
{
  VxArray<VxDbObjectId> chain;
  const VxDbObjectPointer<VxDbObject> object(dependency->dependentOnObject(), VxDb::kForRead, true);
  VxDbAssocDependency::getDependenciesOnObject(object.object(), true, true, chain);
  const int place = chain.find(dependency->objectId());
  const int there = place + step;
  return place < 0 || there < 0 || there >= chain.length() ? VxDbObjectId() : chain[there];
}
}   // namespace

VxDbObjectId VxDbAssocDependency::nextDependencyOnObject() const
{
  return neighbour(this, 1);
}

VxDbObjectId VxDbAssocDependency::prevDependencyOnObject() const
{
  return neighbour(this, -1);
}

ErrorStatus VxDbImpAssocDependency::positionBeforeOtherDependency(const VxDbObjectId& other)
{
  const VxDbObjectPointer<VxDbAssocDependency> next(other);
  if (!next)
    return next.status();
  const VxDbObjectId object = publicSelf()->dependentOnObject();
  if (next.object() == self() || object.isNull() || next->dependentOnObject() != object)
    return Velt::InvalidInput;
  publicSelf()->setOrder(std::min(m_order, next->order()));
  VxArray<VxDbObjectId> chain;
  VxDbAssocDependency::getDependenciesOnObject(VxDbObjectPointer<VxDbObject>(object).object(), true, true, chain);
  chain.removeAt(chain.find(objectId()));
  chain.insertAt(chain.find(other), objectId());
  Int32 rank = 0;
  for (const VxDbObjectId& id : chain)
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    vxdbAssocSet(*dependency.object(), static_cast<VxDbImpAssocDependency*>(dependency->imp())->m_rank, rank++);
  }
  return Velt::Ok;
}

// --- status and notifications

VxDbAssocStatus VxDbAssocDependency::status() const
{
  return impDependency()->m_status;
}

ErrorStatus VxDbAssocDependency::setStatus(VxDbAssocStatus status, bool notifyOwningAction)
{
  vxdbAssocSet(*this, impDependency()->m_status, status);
  if (!notifyOwningAction || status == VxDbAssocStatus::upToDate)
    return Velt::Ok;
  const VxDbObjectPointer<VxDbAssocAction> action(owningAction());
  if (!action)
    return Velt::Ok;   // not in an action yet
  const VxDbAssocStatus told = status == VxDbAssocStatus::toErase ? VxDbAssocStatus::changedDirectly : status;
  return action->setStatus(vxdbAssocStronger(action->status(), told));
}

int VxDbAssocDependency::transformMark() const
{
  return impDependency()->m_transformMark;
}

void VxDbImpAssocDependency::noteTransform(const VxGeMatrix3d& matrix)
{
  m_moves = matrix * m_moves;
  // A second mirroring cancels the first.
  const bool isMirrored = (m_transformMark == VxDbAssocDependency::kMirrored) != (matrix.det() < 0);
  vxdbAssocSet(*publicSelf(), m_transformMark,
               Int16(isMirrored ? VxDbAssocDependency::kMirrored : VxDbAssocDependency::kTransformed));
}

void VxDbImpAssocDependency::clearMarks()
{
  if (vxdbAssocNeedsEvaluation(m_status))
    vxdbAssocSet(*publicSelf(), m_status, VxDbAssocStatus::upToDate);
  vxdbAssocSet(*publicSelf(), m_transformMark, Int16(VxDbAssocDependency::kNotTransformed));
  m_moves = VxGeMatrix3d();
}

// Marks the action if the object has changed. Undo restores marks itself. Changes by the running action are ignored,
// because all that depends on its results was marked before it ran.
void VxDbImpAssocDependency::notify(int what, bool byUndo, VxDbObject* source, VxDbObject*)
{
  if (what == kCopied || byUndo || VxDbAssocDependencyNotificationDisabler::isDisabled() ||
      VxDbAssocDeepCloning::isInProgress())   // copies keep the status of their originals
    return;
  if (what == VxDbObjectReactor::kModified && !isObjectStateDependent())
    return;   // a variable marks its dependents itself if its value changes
  if (const VxDbAssocPass* pass = VxDbAssocPass::of(database()); pass && pass->isOwnChange(source->objectId()))
    return;
  if (!vxdbAssocIsInactive(m_status))
    publicSelf()->setStatus(VxDbAssocStatus::changedDirectly);
}

bool VxDbAssocDependency::isBroken() const
{
  return impDependency()->isBroken();
}

bool VxDbImpAssocDependency::isBroken() const
{
  if (m_status == VxDbAssocStatus::toErase)
    return true;
  return std::any_of(m_path.begin(), m_path.end(),
                     [](const VxDbObjectId& id) { return id.isNull() || id.isEffectivelyErased(); });
}

void VxDbAssocDependency::evaluate()
{
  if (isBroken())
    setStatus(VxDbAssocStatus::toErase, false);
}

// --- erasing and fields

ErrorStatus VxDbImpAssocDependency::subErase(bool erasing)
{
  if (isUndoing())
    return Velt::Ok;
  if (!erasing)
    return Velt::CannotUnerase;
  // Keep the path, because dependentOnObject may still be called.
  for (const VxDbObjectId& id : m_path)
    if (VxDbObjectPointer<VxDbObject> part(id, VxDb::kForRead, true); part)
      part->removePersistentReactor(objectId());
  return Velt::Ok;
}

void VxDbImpAssocDependency::listFields(VxDbFields& fields)
{
  constexpr Int32 kFirstWithMoves = 2;
  Int32 version = kFirstWithMoves;
  fields.beginClass(L"VxDbAssocDependency");
  fields.value(90, version);
  if (version > kFirstWithMoves)
    fields.refuse(Velt::UnknownVersion);
  fields.list(90, 330, m_path);
  fields.value(290, m_reads);
  fields.value(290, m_writes);
  fields.value(90, m_order);
  fields.value(90, m_rank);
  vxdbAssocStatusField(fields, m_status);
  fields.value(70, m_transformMark);
  if (fields.isReading())
    m_moves = VxGeMatrix3d();
  if (version >= kFirstWithMoves && m_transformMark != VxDbAssocDependency::kNotTransformed)
    fields.value(40, m_moves);
}

// --- values of variables

namespace {
class ImpValueDependency : public VxDbImpAssocDependency
{
public:
  using VxDbImpAssocDependency::VxDbImpAssocDependency;
  bool isObjectStateDependent() const override { return false; }
};
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocValueDependency, ImpValueDependency)

VxDbAssocValueDependency::VxDbAssocValueDependency(VxDbAssocCreateImpObject create)
  : VxDbAssocDependency(kVxDbAssocDoNotCreateImpObject)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<ImpValueDependency>(this);
}

// --- defaults of the extensions

bool VxDbAssocDependencyPE::allowsDependencies(const VxDbObject*, bool, const VxRxClass*, const VxDbAssocDependency*,
                                               const VxDbObject*)
{
  return true;
}

ErrorStatus VxDbAssocDependencyPE::getDependentOnCompoundObject(const VxDbObject*, const VxDbCompoundObjectId& id,
                                                                const VxDbAssocDependency*,
                                                                VxDbCompoundObjectId& dependentOn)
{
  dependentOn = id;
  return Velt::Ok;
}

bool VxDbAssocObjectEquivalencePE::isEquivalentWith(const VxDbObject* first, const VxDbObject* second,
                                                    const VxDbObject*)
{
  return first == second;
}
