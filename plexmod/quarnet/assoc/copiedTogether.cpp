#include "copiedTogether.h"

#include "assocActionBody.h"
#include "assocClone.h"
#include "dbEntity.h"
#include "dbOpen.h"

#include <algorithm>

bool isCopiedWithAllEntities(const VxDbAssocActionBody& body, const VxDbIdMapping& mapping)
{
  VxArray<VxDbObjectId> dependencies;
  body.getDependencies(true, true, dependencies);
  return std::all_of(dependencies.begin(), dependencies.end(), [&](const VxDbObjectId& id) {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id);
    const VxDbObjectId object = dependency ? dependency->dependentOnObject() : VxDbObjectId();
    const VxRxClass* const kind = object.objectClass();
    if (!kind || !kind->isDerivedFrom(VxDbEntity::desc()))
      return dependency.status() == Velt::Ok;
    const VxDbObjectId copy = VxDbAssocDeepCloning::getCloneOf(object, mapping, dependency->isWriteDependency());
    return !copy.isNull() && !copy.isErased();
  });
}
