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
    if (!m_asked.insert(body.objectId()).second)
      return true;   // whoever asked first finds out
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
      const VxDbObjectId other = VxDbAssocDeepCloning::getCloneOf(object, m_mapping, false);
      return !dependency->isWriteDependency() && !other.isNull() && !other.isErased();
    });
  }

private:
  // What edits the object afterwards knows how it was before. Without that the copy has its last shape alone.
  bool laterEditsCome(const VxDbAssocDependency& dependency)
  {
    VxArray<VxDbObjectId> chain, edits;
    const VxDbObjectPointer<VxDbObject> object(dependency.dependentOnObject(), VxDb::kForRead, true);
    VxDbAssocDependency::getDependenciesOnObject(object.object(), true, true, chain);
    VxDbAssocDependency::getDependenciesOnObject(object.object(), false, true, edits);
    const int place = chain.find(dependency.objectId());
    return place < 0 || std::all_of(edits.begin(), edits.end(), [&](const VxDbObjectId& id) {
             if (chain.find(id) <= place)
               return true;
             const VxDbObjectPointer<VxDbAssocDependency> later(id);
             const VxDbObjectPointer<VxDbAssocActionBody> body(VxDbAssocAction::actionBody(later->owningAction()));
             return !body || holdsFor(*body.object());
           });
  }

  const VxDbIdMapping& m_mapping;
  std::set<VxDbObjectId> m_asked;
};

}   // namespace

bool isCopiedWithAllEntities(const VxDbAssocActionBody& body, const VxDbIdMapping& mapping)
{
  return CopiedTogether(mapping).holdsFor(body);
}
