#include "dbImpNamedObjects.h"

#include "dbDatabase.h"
#include "dbDxf.h"
#include "dbUndoLog.h"

Velt::ErrorStatus vxdbAdopt(VxDbImpObject& owner, VxDbObject* object, VxDbObjectId& id)
{
  id.setNull();
  if (!object)
    return Velt::NullOutput;
  if (!owner.database())
    return Velt::NotInDatabase;
  if (!owner.self()->isWriteEnabled())
    return Velt::NotOpenForWrite;
  if (object->database() && object->database() != owner.database())
    return Velt::InvalidInput;
  const VxDbObjectId before = object->ownerId();
  object->setOwnerId(owner.objectId()); // first, so that it knows its owner when it joins the database
  if (!object->database())
    if (const Velt::ErrorStatus status = owner.database()->addVxDbObject(object))
    {
      object->setOwnerId(before);
      return status;
    }
  id = object->objectId();
  return Velt::Ok;
}

VxDbObjectId VxDbImpNamedObjects::find(const wchar_t* name) const
{
  const auto found = m_entries.find(name ? name : L"");
  return found == m_entries.end() || found->second.isErased() ? VxDbObjectId() : found->second;
}

void VxDbImpNamedObjects::enter(const wchar_t* name, const VxDbObjectId& id)
{
  assertWriteEnabled(false, true);
  VxString     otherName = name;
  VxDbObjectId otherId = id;
  exchange(otherName, otherId);
  if (!isResident())
    return;
  // One entry, not the whole list: a large table must not make small changes dear.
  database()->undoLog().recordExchange(
    [place = stub(), otherName, otherId]() mutable {
      auto& names = static_cast<VxDbImpNamedObjects&>(*place->object->imp());
      names.assertWriteEnabled(false, true);
      names.exchange(otherName, otherId);
    },
    {stub()});
}

// Puts the entry in and hands out the one of before; a null id means that there is none.
void VxDbImpNamedObjects::exchange(VxString& name, VxDbObjectId& id)
{
  const auto   found = m_entries.find(name);
  VxString     nameBefore = name;
  VxDbObjectId idBefore;
  if (found != m_entries.end())
  {
    nameBefore = found->first;
    idBefore = found->second;
    m_entries.erase(found);
  }
  if (!id.isNull())
    m_entries.emplace(name, id);
  name = nameBefore;
  id = idBefore;
}

// --- filing. Only undo may bring an erased object back.

namespace
{
constexpr int nameCode = 3;
constexpr int idCode = 360;
}

Velt::ErrorStatus VxDbImpNamedObjects::dwgOutFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpObject::dwgOutFields(filer))
    return status;
  const bool all = filer->filerType() == VxDb::kUndoFiler;
  UInt32     count = 0;
  for (const auto& entry : m_entries)
    count += all || !entry.second.isErased();
  filer->writeUInt32(count);
  for (const auto& [name, id] : m_entries)
    if (all || !id.isErased())
    {
      filer->writeString(name);
      filer->writeHardOwnershipId(id);
    }
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpNamedObjects::dwgInFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpObject::dwgInFields(filer))
    return status;
  m_entries.clear();
  UInt32 count = 0;
  filer->readUInt32(count);
  for (UInt32 i = 0; i < count && filer->filerStatus() == Velt::Ok; ++i)
  {
    VxString     name;
    VxDbObjectId id;
    filer->readString(name);
    if (filer->readHardOwnershipId(id) == Velt::Ok && !id.isNull())
      m_entries.emplace(name, id);
  }
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpNamedObjects::dxfOutFields(VxDbDxfFiler* filer)
{
  VxDbImpObject::dxfOutFields(filer);
  filer->writeItem(100, self()->isA()->name());
  for (const auto& [name, id] : m_entries)
    if (!id.isErased())
    {
      filer->writeItem(nameCode, name);
      filer->writeItem(idCode, id);
    }
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpNamedObjects::dxfInFields(VxDbDxfFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpObject::dxfInFields(filer))
    return status;
  m_entries.clear();
  if (!filer->atSubclassData(self()->isA()->name()))
    return filer->filerStatus();
  VxString name;
  resbuf   item;
  while (filer->readItem(&item) == Velt::Ok)
  {
    const VxDbObjectId id = filer->objectId(item);
    if (item.type == nameCode && item.get<VxString>())
      name = *item.get<VxString>();
    else if (item.type == idCode && !id.isNull())
      m_entries.emplace(name, id);
  }
  return filer->filerStatus();
}
