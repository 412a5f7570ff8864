// entityConversion.h
//
// What the kernel makes of entities of the drawing; the way back is body/entityFromKernel.h. What comes out is new and the
// caller's, null when the entity has no counterpart.
//
//   entity                                   kernel
//   curves                                   wires; endless ones as far as the drawing reaches
//   points                                   bodies of one vertex
//   3D faces, 2D solids, traces              closed wires
//   regions, surfaces, bodies                copies of their bodies
//
// 3D solids are not taken for their body.
#pragma once

#include "quarnetApi.h"

class ENTITY;
class VxDbBody;
class VxDbEntity;
namespace VxModeler {
struct EntityBridge;
}

QUARNET_API ENTITY* vxdbEntity2KelEntity(const VxDbEntity* entity);

// A body entity around what the entity turns into.
QUARNET_API VxDbBody* vxdbVxDbEntity2VxDbBody(const VxDbEntity* entity);

// How the kernel reaches the bodies inside entities.
const VxModeler::EntityBridge& entityBridge();
