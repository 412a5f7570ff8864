// entityConversion.h
//
// Converts entities of the drawing to kernel entities; body/entityFromKernel.h does the reverse. The result is new and owned by the
// caller, or null if the entity has no counterpart in the kernel.
//
//   entity                                   kernel
//   curves                                   wires; infinite ones as far as the drawing reaches
//   points                                   bodies of one vertex
//   3D faces, 2D solids, traces              closed wires
//   regions, surfaces, bodies                copies of their bodies
//
// 3D solids are not converted, although they have a body: the result is null.
#pragma once

#include "quarnetApi.h"

class ENTITY;
class VxDbBody;
class VxDbEntity;
namespace VxModeler {
struct EntityBridge;
}

QUARNET_API ENTITY* vxdbEntity2KelEntity(const VxDbEntity* entity);

// Converts the entity and puts the result into a new body entity. Null if it has no counterpart in the kernel.
QUARNET_API VxDbBody* vxdbVxDbEntity2VxDbBody(const VxDbEntity* entity);

// The functions through which the kernel reads and replaces the bodies of entities.
const VxModeler::EntityBridge& entityBridge();
