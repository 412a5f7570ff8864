/*
 * Follows an action's dependencies to the entities behind them, and from each copied entity to the
 * next action that edits it, until the actions reached have passed or one has failed. The two
 * methods call each other: holdsFor checks one action, and laterEditsCome picks the following one.
 * They share the set of actions asked so far, so each query needs a new object.
 */
#include "copiedTogether.h"

#include "assocActionBody.h"
#include "assocClone.h"
#include "dbEntity.h"
#include "dbOpen.h"

#include <algorithm>
#include <set>

namespace {

class CopiedTogether
{
public:
  explicit CopiedTogether(const VxDbIdMapping& mapping) : m_mapping(mapping) {}

  bool holdsFor(const VxDbAssocActionBody& body)
  {
    // The true is not a final answer: if the earlier check of this action fails, its false still
    // travels up through the callers. This also ends cycles.
    if (!m_asked.insert(body.objectId()).second)
      return true;   // is being checked already
    VxArray<VxDbObjectId> dependencies;
    body.getDependencies(true, true, dependencies);
    return std::all_of(dependencies.begin(), dependencies.end(), [&](const VxDbObjectId& id) {
      const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
      const VxDbObjectId object = dependency ? dependency->dependentOnObject() : VxDbObjectId();
      const VxRxClass* const kind = object.objectClass();
      if (!kind || !kind->isDerivedFrom(VxDbEntity::desc()))
        return dependency.status() == Velt::Ok;
      const VxDbObjectId copy = VxDbAssocDeepCloning::getCloneOf(object, m_mapping, true);
      if (!copy.isNull())
        return !copy.isErased() && laterEditsCome(*dependency.object());
      // No copy was made, so only a reader may go on, and only with an entity that the mapping
      // names.
      const VxDbObjectId other = VxDbAssocDeepCloning::getCloneOf(object, m_mapping, false);
      return !dependency->isWriteDependency() && !other.isNull() && !other.isErased();
    });
  }

private:
  // True if the next action that edits the object is copied, too; it checks the actions after it in the same way. Only the backups
  // of later edits have the state of the object with which this action works.
  bool laterEditsCome(const VxDbAssocDependency& dependency)
  {
    VxArray<VxDbObjectId> chain;
    const VxDbObjectPointer<VxDbObject> object(dependency.dependentOnObject(), VxDb::kForRead, true);
    VxDbAssocDependency::getDependenciesOnObject(object.object(), true, true, chain);
    const int place = chain.find(dependency.objectId());
    // With place 1 in a chain of 4, the search tests 2 and then 3, and stops at the first writer
    // whose body opens.
    for (int i = place + 1; place >= 0 && i < chain.length(); ++i)
    {
      const VxDbObjectPointer<VxDbAssocDependency> later(chain[i]);
      const VxDbObjectPointer<VxDbAssocActionBody> body(
        later->isWriteDependency() ? VxDbAssocAction::actionBody(later->owningAction()) : VxDbObjectId());
      if (body)
        return holdsFor(*body.object());
    }
    return true;
  }

  const VxDbIdMapping& m_mapping;
  std::set<VxDbObjectId> m_asked;
};

}   // namespace

bool isCopiedWithAllEntities(const VxDbAssocActionBody& body, const VxDbIdMapping& mapping)
{
  return CopiedTogether(mapping).holdsFor(body);
}
