/*
 * Translates between body kinds and runtime classes, which are looked up by name so that no entity
 * header is needed. Both directions and the creation of entities rely on classOf.
 */
#include "bodyKinds.h"

#include "dbEntity.h"

VxRxClass* classOf(BodyKind kind)
{
  // The value of a BodyKind is the index, so the order must match the enumerators: Region is 2 and
  // gives VxDbRegion.
  static const wchar_t* const names[] = {nullptr, L"VxDb3dSolid", L"VxDbRegion", L"VxDbSurface", L"VxDbBody"};
  static VxRxClass* classes[std::size(names)];
  const auto place = static_cast<size_t>(kind);
  return kind == BodyKind::None ? nullptr : vxrxDesc(classes[place], names[place]);
}

BodyKind bodyKindOf(const VxRxObject* object)
{
  return object ? bodyKindOfClass(object->isA()) : BodyKind::None;
}

BodyKind bodyKindOfClass(const VxRxClass* objectClass)
{
  for (const BodyKind kind : kAllBodyKinds)
    if (const VxRxClass* const holder = objectClass ? classOf(kind) : nullptr;
        holder && objectClass->isDerivedFrom(holder))
      return kind;
  return BodyKind::None;
}

std::unique_ptr<VxDbEntity> newEntity(BodyKind kind)
{
  VxRxClass* const holder = classOf(kind);
  return std::unique_ptr<VxDbEntity>(holder ? VxDbEntity::cast(holder->create()) : nullptr);
}
