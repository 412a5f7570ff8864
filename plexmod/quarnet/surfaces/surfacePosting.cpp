/*
 * Hands a new surface over to the drawing, and then either evaluates its action or takes the
 * surface out again. The surface is posted first, because evaluateOrErase finds it by its id.
 */
#include "surfacePosting.h"

#include "assocAction.h"
#include "assocManager.h"
#include "dbConvert.h"
#include "dbOpen.h"
#include "profiles/db3dProfileData.h"

using Velt::ErrorStatus;

ErrorStatus postToDatabaseAndClose(std::unique_ptr<VxDbEntity> entity, VxDbObjectId& id)
{
  id.setNull();
  // On failure the unique_ptr still owns the entity and deletes it.
  if (const ErrorStatus status = vxdbPostToDb(entity.get()))
    return status;
  // From here on the database owns the entity, so it is closed, not deleted.
  VxDbEntity* const posted = entity.release();
  id = posted->objectId();
  return posted->close();
}

void evaluateNewAction(const VxDbObjectId& action)
{
  if (const VxDbObjectPointer<VxDbAssocAction> opened(action); opened)
    VxDbAssocManager::evaluateTopLevelNetwork(opened->database());
}

ErrorStatus evaluateOrErase(ErrorStatus factoryStatus, const VxDbObjectId& action, VxDbObjectId& surface)
{
  if (!factoryStatus)
    evaluateNewAction(action);
  else if (const VxDbObjectPointer<VxDbEntity> made(surface, VxDb::kForWrite); made)
  {
    made->erase();
    surface.setNull();
  }
  return factoryStatus;
}

bool isReferenced(const VxDb3dProfileData* profile)
{
  return profile && !profile->getSubentPathArray().isEmpty() && profile->originalEntityId().isValid();
}
