#include "dbGroup.h"

#include "dbDxf.h"
#include "dbEntity.h"
#include "dbImpObject.h"
#include "dbMemoryFiler.h"
#include "dbOpen.h"

namespace
{
const wchar_t* groupMarker = L"VxDbGroup";
constexpr int  memberCode = 340;

class ImpGroup : public VxDbImpObject
{
public:
  using VxDbImpObject::VxDbImpObject;

  VxArray<VxDbObjectId> members;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dwgOutFields(filer))
      return status;
    filer->writeUInt32(UInt32(members.length()));
    for (const VxDbObjectId& id : members)
      filer->writeHardPointerId(id);
    return filer->filerStatus();
  }
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    if (const Velt::ErrorStatus status = VxDbImpObject::dwgInFields(filer))
      return status;
    members.removeAll();
    UInt32 count = 0;
    filer->readUInt32(count);
    for (UInt32 i = 0; i < count && filer->filerStatus() == Velt::Ok; ++i)
    {
      VxDbObjectId id;
      if (filer->readHardPointerId(id) == Velt::Ok && !id.isNull())
        members.append(id);
    }
    return filer->filerStatus();
  }
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    VxDbImpObject::dxfOutFields(filer);
    filer->writeItem(100, groupMarker);
    for (const VxDbObjectId& id : members)
      if (!id.isErased())
        filer->writeItem(memberCode, id);
    return filer->filerStatus();
  }
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    const Velt::ErrorStatus status = VxDbImpObject::dxfInFields(filer);
    if (status || !filer->atSubclassData(groupMarker))
      return status;
    members.removeAll();
    resbuf item;
    while (filer->readItem(&item) == Velt::Ok)
      if (const VxDbObjectId id = filer->objectId(item); item.type == memberCode && !id.isNull())
        members.append(id);
    return filer->filerStatus();
  }
};

VxArray<VxDbObjectId>& membersOf(const VxDbGroup* group)
{
  return static_cast<ImpGroup*>(group->imp())->members;
}
}

VXDB_DEFINE_CLASS_WITH_IMP(VxDbGroup, ImpGroup)

VxDbGroup::VxDbGroup()
{
  makeImp<ImpGroup>(this);
}

Velt::ErrorStatus VxDbGroup::append(const VxDbObjectId& entity)
{
  if (objectId().isNull())
    return Velt::NotInDatabase;
  if (has(entity))
    return Velt::AlreadyExists;
  VxDbObjectPointer<VxDbEntity> member(entity);
  if (!member)
    return member.status();
  assertWriteEnabled();
  membersOf(this).append(entity);
  return member->addPersistentReactor(objectId());
}

Velt::ErrorStatus VxDbGroup::remove(const VxDbObjectId& entity)
{
  const int place = membersOf(this).find(entity);
  if (place < 0)
    return Velt::NotFound;
  assertWriteEnabled();
  membersOf(this).removeAt(place);
  VxDbObjectPointer<VxDbEntity> member(entity, VxDb::kForRead, true);
  return member ? member->removePersistentReactor(objectId()) : member.status();
}

bool VxDbGroup::has(const VxDbObjectId& entity) const
{
  assertReadEnabled();
  return membersOf(this).contains(entity);
}

void VxDbGroup::allEntityIds(VxArray<VxDbObjectId>& entities) const
{
  assertReadEnabled();
  entities.removeAll();
  for (const VxDbObjectId& id : membersOf(this))
    if (!id.isErased())
      entities.append(id);
}

void VxDbDwgShallowCloneFiler::cleanItOfAllGroups(VxDbObject* object)
{
  VxArray<VxDbObjectId>       persistent;
  VxArray<VxDbObjectReactor*> transient;
  object->reactors(persistent, transient);
  for (const VxDbObjectId& id : persistent)
    if (id.objectClass() && id.objectClass()->isDerivedFrom(VxDbGroup::desc()))
    {
      VxDbObjectPointer<VxDbGroup> group(id, VxDb::kForWrite);
      if (group && group->has(object->objectId()))
        group->remove(object->objectId());
      object->removePersistentReactor(id); // of a copy that is no member
    }
}
