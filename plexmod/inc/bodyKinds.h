// bodyKinds.h
//
// The kinds of entities that hold a kernel body. The classes stand in rooms above most that deal with them: whoever must
// tell the kinds apart, or make an entity of one, does it here and needs no class. Nothing else lists them.
#pragma once

#include <memory>

class VxDbEntity;
class VxRxClass;
class VxRxObject;

enum class BodyKind { None, Solid, Region, Surface, Body };

constexpr BodyKind allBodyKinds[] = {BodyKind::Solid, BodyKind::Region, BodyKind::Surface, BodyKind::Body};

BodyKind bodyKindOf(const VxRxObject* object);   // None for null and for everything that holds no body
BodyKind bodyKindOfClass(const VxRxClass* objectClass);
VxRxClass* classOf(BodyKind kind);   // null before the module has registered its classes
std::unique_ptr<VxDbEntity> newEntity(BodyKind kind);
