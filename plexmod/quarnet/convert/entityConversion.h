// entityConversion.h
//
// Between entities of the drawing and entities of the kernel. What comes out is new, in no database, and the caller's;
// null when the entity has no counterpart.
//
//   entity                                   kernel
//   curves                                   wires; endless ones as far as the drawing reaches
//   points                                   bodies of one vertex
//   3D faces, 2D solids, traces              closed wires
//   regions, surfaces, bodies                copies of their bodies
//
// and back, where single edges and chains of segments and arcs become curves, flat sheets regions and everything else with
// faces surfaces. 3D solids are not taken for their body, and a closed body turns into one only on demand.
#pragma once

#include "quarnetApi.h"

class ENTITY;
class VxDbBody;
class VxDbEntity;
class VxGeVector3d;
namespace VxModeler {
struct EntityBridge;
}

QUARNET_API ENTITY* vxdbEntity2KelEntity(const VxDbEntity* entity);

// consume: the kernel entity goes into the new one or is deleted; without a new one it stays the caller's. A normal says
// from which side flat curves are seen.
QUARNET_API VxDbEntity* kelEntity2VxDbEntity3(ENTITY* kelEntity, unsigned, bool consume, bool allowSolid,
                                              const VxGeVector3d* normal, bool copyColor, bool makeCurves);
QUARNET_API VxDbEntity* kelEntity2VxDbEntity2(ENTITY* kelEntity, bool consume, bool allowSolid,
                                              const VxGeVector3d* normal, bool copyColor, bool makeCurves);
QUARNET_API VxDbEntity* kelEntity2VxDbEntity(ENTITY* kelEntity, bool consume, bool allowSolid,
                                             const VxGeVector3d* normal, bool makeCurves);

// A body entity around what the entity turns into.
QUARNET_API VxDbBody* vxdbVxDbEntity2VxDbBody(const VxDbEntity* entity);

// What an operation keeps of the entity that it was given: a copy without thickness. Null when the entity is not open.
VxDbEntity* makeProfileEntityCopy(const VxDbEntity* entity);

// How the kernel reaches the bodies inside entities.
const VxModeler::EntityBridge& entityBridge();
