// entityConversion.h
//
// Between entities of the drawing and entities of the kernel. What comes out is new, in no database, and the caller's;
// null when the entity has no counterpart. No entity is converted yet.
#pragma once

#include "quarnetApi.h"

class ENTITY;
class VxDbEntity;
class VxGeVector3d;
namespace VxModeler { struct EntityBridge; }

QUARNET_API ENTITY* vxdbEntity2KelEntity(const VxDbEntity* entity);

// consume: the kernel entity goes into the new one or is deleted; without a new one it stays the caller's. A normal says
// from which side flat curves are seen.
QUARNET_API VxDbEntity* kelEntity2VxDbEntity3(ENTITY* kelEntity, unsigned, bool consume, bool allowSolid,
                                              const VxGeVector3d* normal, bool copyColor, bool makeCurves);

// How the kernel reaches the bodies inside entities.
const VxModeler::EntityBridge& entityBridge();
