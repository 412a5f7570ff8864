/*
 * Supplies the kernel with a table of functions that reach the bodies inside entities, and answers
 * null for conversions in both directions.
 */
#include "entityConversion.h"

#include "entities/dbImpModelerGeometry.h"
#include "kelEntities.h"

ENTITY* vxdbEntity2KelEntity(const VxDbEntity*)
{
  return nullptr;
}

VxDbEntity* kelEntity2VxDbEntity3(ENTITY*, unsigned, bool, bool, const VxGeVector3d*, bool, bool)
{
  return nullptr;
}

const VxModeler::EntityBridge& entityBridge()
{
  // Built at the first call and shared by all later ones.
  static const VxModeler::EntityBridge bridge = {
    [](const VxDbEntity* entity) -> BODY* {
      VxDbImpModelerGeometry* imp = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
      // The copy belongs to whoever calls through the bridge; null if the entity holds no body.
      return imp ? static_cast<BODY*>(imp->KELEntityCopy(false)) : nullptr;
    },
    [](const VxDbObjectId&, BODY*) { return Velt::ErrorStatus(87); }   // no surface can be written
  };
  return bridge;
}
