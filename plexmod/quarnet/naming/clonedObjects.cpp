#include "clonedObjects.h"

#include "assocClone.h"
#include "dbAssocPersSubentManager.h"
#include "dbAssocPersSubentManagerCloner.h"
#include "dbAssocPersSubentManagerPE.h"
#include "dbOpen.h"
#include "openedOnAnyLayer.h"

#include <vector>

namespace {

using Manager = VxDbAssocPersSubentManager;
using ManagerPtr = VxDbObjectPointer<Manager>;
using Cloner = VxDbAssocPersSubentManagerCloner;

VxDbAssocPersSubentManagerPE* extensionOf(const VxDbObjectId& id)
{
  const VxRxClass* const objectClass = id.objectClass();
  return objectClass ? vxrxCast<VxDbAssocPersSubentManagerPE>(objectClass->queryX(VxDbAssocPersSubentManagerPE::desc()))
                     : nullptr;
}

struct UsedIds
{
  VxArray<UInt32> steps, persSubents;

  bool collectFrom(const VxDbObjectId& id)
  {
    const VxDbObjectPointer<VxDbObject> object(id);
    return object && !extensionOf(id)->collectPersSubentNamingData(object.object(), steps, persSubents);
  }
};

// Pairs of an id and its clone. If an original is mapped to an object that existed before, the ids of that object are
// the clones. All other clones are 0, and are created later.
class IdsToClone
{
public:
  void add(const VxArray<UInt32>& ids)
  {
    for (const UInt32 id : ids)
      m_ids.emplace_back(id, 0);
  }
  void add(const VxArray<UInt32>& ids, const VxArray<UInt32>& existing)
  {
    if (ids.length() != existing.length())
      return add(ids);   // it is unknown which ids correspond
    for (int i = 0; i < ids.length(); ++i)
      m_ids.emplace_back(ids[i], existing[i]);
  }
  bool isEmpty() const { return m_ids.empty(); }
  void cloneBy(Cloner& cloner) const
  {
    for (const auto& [id, clone] : m_ids)
      clone ? cloner.setStepClone(id, clone) : void(cloner.cloneStep(id));
  }

private:
  std::vector<std::pair<UInt32, UInt32>> m_ids;
};

}   // namespace

void giveClonesNewIds(const VxDbIdMapping& mapping)
{
  const VxDbObjectId source = Manager::getInstanceFromDatabase(mapping.origin(), false);
  // If the whole drawing is copied, its manager is copied, too, and all ids remain valid.
  if (source.isNull() || !VxDbAssocDeepCloning::getCloneOf(source, mapping, true).isNull())
    return;

  IdsToClone all;
  std::vector<VxDbObjectId> copies;
  for (const VxDbIdPair& pair : mapping.pairs())
  {
    const VxDbObjectId original = pair.key(), copy = pair.value();
    const bool isMapped =
      !pair.isCloned() && !copy.isNull() && VxDbAssocDeepCloning::getExplicitlyMappedObject(original) == copy;
    UsedIds ids, existing;
    if (original.isErased() || copy.isErased() || !(pair.isCloned() || isMapped) || !extensionOf(original) ||
        !ids.collectFrom(original) || (isMapped && !existing.collectFrom(copy)))
      continue;
    if (isMapped)
    {
      all.add(ids.steps, existing.steps);
      all.add(ids.persSubents, existing.persSubents);
      continue;
    }
    all.add(ids.steps);
    all.add(ids.persSubents);
    copies.push_back(copy);
  }
  if (all.isEmpty())
    return;

  const ManagerPtr from(source), to(Manager::getInstanceFromDatabase(mapping.destination(), true), VxDb::kForWrite);
  if (!from || !to)
    return;
  auto cloner = std::make_unique<Cloner>(from.object(), to.object());
  all.cloneBy(*cloner);
  cloner->prepareRemapping();
  for (const VxDbObjectId& id : copies)
    if (const OpenedOnAnyLayer<VxDbObject> copy(id); copy)
      extensionOf(id)->clonePersSubentNamingData(copy.object(), cloner.get());
  cloner->prepareRemapping();   // also for ids that were cloned only in this loop
  Cloner::keepIfWanted(std::move(cloner));
}
