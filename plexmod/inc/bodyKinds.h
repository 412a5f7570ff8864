// bodyKinds.h
//
// The kinds of entities that hold a kernel body. Most folders that work with such entities are not allowed to include their classes
// (ARCHITECTURE.md). With these functions, they can distinguish the kinds and create entities without them. The kinds are listed
// only here.
#pragma once

#include <memory>

class VxDbEntity;
class VxRxClass;
class VxRxObject;

enum class BodyKind { None, Solid, Region, Surface, Body };

constexpr BodyKind kAllBodyKinds[] = {BodyKind::Solid, BodyKind::Region, BodyKind::Surface, BodyKind::Body};

BodyKind bodyKindOf(const VxRxObject* object);   // None for null and for everything that holds no body
BodyKind bodyKindOfClass(const VxRxClass* objectClass);
VxRxClass* classOf(BodyKind kind);   // null before the module has registered its classes
std::unique_ptr<VxDbEntity> newEntity(BodyKind kind);
