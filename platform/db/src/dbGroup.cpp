#include "dbGroup.h"

#include "dbEntity.h"
#include "dbImpFieldsObject.h"
#include "dbMemoryFiler.h"
#include "dbOpen.h"

namespace {
class ImpGroup : public VxDbImpFieldsObject
{
public:
  using VxDbImpFieldsObject::VxDbImpFieldsObject;

  VxArray<VxDbObjectId> members;

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbGroup");
    fields.objects(90, 340, members);
  }
};

VxArray<VxDbObjectId>& membersOf(const VxDbGroup* group)
{
  return static_cast<ImpGroup*>(group->imp())->members;
}
}   // namespace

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
  VxArray<VxDbObjectId> persistent;
  VxArray<VxDbObjectReactor*> transient;
  object->reactors(persistent, transient);
  for (const VxDbObjectId& id : persistent)
    if (id.objectClass() && id.objectClass()->isDerivedFrom(VxDbGroup::desc()))
    {
      VxDbObjectPointer<VxDbGroup> group(id, VxDb::kForWrite);
      if (group && group->has(object->objectId()))
        group->remove(object->objectId());
      object->removePersistentReactor(id);   // a copied object has the reactor without being a member of the group
    }
}
