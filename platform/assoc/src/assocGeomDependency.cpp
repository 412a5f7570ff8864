/*
 * Implements a dependency on part of an entity, such as a face or an edge, that has to be found
 * again after the entity changes. It stores a persistent id beside the base dependency and turns
 * it into the present transient ids on request. The entity's class can supply its own kind of id
 * through a protocol extension; otherwise type and index are kept. The public methods forward to
 * the implementation object, which also saves, loads and releases the id.
 */
#include "assocDependency.h"

#include "assocObjectInUse.h"
#include "dbDatabase.h"
#include "dbEntity.h"
#include "writeAccess.h"

using Velt::ErrorStatus;

namespace {
class ImpGeomDependency : public VxDbImpAssocDependency
{
public:
  using VxDbImpAssocDependency::VxDbImpAssocDependency;

  // Null means that the dependency is on the whole object.
  std::unique_ptr<VxDbAssocPersSubentId> id;

  ErrorStatus getTransientSubentIds(VxArray<VxDbSubentId>& ids) const
  {
    ids.removeAll();
    const VxDbObjectId object = publicSelf()->dependentOnObject();
    if (object.isNull())
      return Velt::NullId;
    if (!id)
    {
      // One null subentity stands for the whole object, so callers can tell this from an empty
      // list, where the subentity was not found.
      ids.append(VxDbSubentId());
      return Velt::Ok;
    }
    const VxDbAssocObjectInUse inUse(object);
    if (inUse.status())
      return inUse.status();
    const auto* entity = inUse.as<VxDbEntity>();
    return entity ? id->getTransientSubentIds(entity, object.database(), ids) : Velt::WrongClass;
  }

  bool isBroken() const override
  {
    VxArray<VxDbSubentId> ids;
    // Also broken if the object still exists but the persistent id leads to an error or to no
    // subentity.
    return VxDbImpAssocDependency::isBroken() || (id && (getTransientSubentIds(ids) || ids.isEmpty()));
  }

  // Tells the entity's class that the persistent id is not needed any more.
  void release()
  {
    if (!id)
      return;
    const VxDbObjectPointer<VxDbEntity> entity(publicSelf()->dependentOnObject());
    // The id itself is kept, so that a dependency whose erasing is reversed still has it.
    id->release(entity.object(), database());
  }

  ErrorStatus subErase(bool erasing) override
  {
    const ErrorStatus status = VxDbImpAssocDependency::subErase(erasing);
    // Only after the base class has accepted the erasing, and neither when it is reversed nor
    // while undo runs.
    if (status == Velt::Ok && erasing && !isUndoing())
      release();
    return status;
  }

  ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override
  {
    const ErrorStatus status = VxDbImpAssocDependency::dwgOutFields(filer);
    // Called for a null id too, because dwgInFields() reads this part in every case, directly
    // after the base fields.
    return status ? status : VxDbAssocPersSubentId::dwgOut(database(), filer, id.get());
  }
  ErrorStatus dwgInFields(VxDbDwgFiler* filer) override
  {
    const ErrorStatus status = VxDbImpAssocDependency::dwgInFields(filer);
    return status ? status : take(&VxDbAssocPersSubentId::createObjectAndDwgInFields, filer);
  }
  ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override
  {
    const ErrorStatus status = VxDbImpAssocDependency::dxfOutFields(filer);
    if (status)
      return status;
    filer->writeItem(100, kMarker);
    return VxDbAssocPersSubentId::dxfOut(database(), filer, id.get());
  }
  ErrorStatus dxfInFields(VxDbDxfFiler* filer) override
  {
    const ErrorStatus status = VxDbImpAssocDependency::dxfInFields(filer);
    // Without the marker the id stays as it was, and the status of the base fields is returned.
    return status || !filer->atSubclassData(kMarker) ? status
                                                     : take(&VxDbAssocPersSubentId::createObjectAndDxfInFields, filer);
  }

private:
  static constexpr const wchar_t* kMarker = L"VxDbAssocGeomDependency";

  VxDbAssocGeomDependency* publicSelf() const { return static_cast<VxDbAssocGeomDependency*>(self()); }

  template<class Filer>
  ErrorStatus take(ErrorStatus (*read)(VxDbDatabase*, Filer*, VxDbAssocPersSubentId*&), Filer* filer)
  {
    VxDbAssocPersSubentId* made = nullptr;
    // A dependency that is not yet in a drawing has no database, so the filer's is used.
    const ErrorStatus status = read(database() ? database() : filer->database(), filer, made);
    // Takes ownership even if reading failed, so that an object made halfway is not leaked.
    id.reset(made);
    return status;
  }
};

ImpGeomDependency& impOf(const VxDbAssocGeomDependency* dependency)
{
  // The cast is not checked. Whoever constructs the dependency without an implementation object
  // has to supply an ImpGeomDependency.
  return *static_cast<ImpGeomDependency*>(dependency->imp());
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocGeomDependency, ImpGeomDependency)

VxDbAssocGeomDependency::VxDbAssocGeomDependency(VxDbAssocCreateImpObject create)
  : VxDbAssocDependency(kVxDbAssocDoNotCreateImpObject)
{
  if (create == kVxDbAssocCreateImpObject)
    makeImp<ImpGeomDependency>(this);
}

ErrorStatus VxDbAssocGeomDependency::attachToObject(const VxDbCompoundObjectId& object, const VxDbSubentId& subent)
{
  std::unique_ptr<VxDbAssocPersSubentId> id;
  // The new id is made before anything is attached, so if that fails, the dependency keeps its old
  // object and id.
  if (!subent.isNull())
  {
    // The object is opened because its class may write to it or to the drawing when it makes the persistent id.
    const VxDbAssocObjectInUse inUse(object.leafId());
    if (inUse.status())
      return inUse.status();
    auto* entity = inUse.as<VxDbEntity>();
    if (!entity)
      return Velt::WrongClass;
    // A class with the extension decides alone: if it returns null, there is no second try with
    // type and index.
    if (auto* extension = static_cast<VxDbAssocPersSubentIdPE*>(entity->queryX(VxDbAssocPersSubentIdPE::desc())))
      id.reset(extension->createNewPersSubent(entity, database(), object, subent));
    else
      id = std::make_unique<VxDbAssocIndexPersSubentId>(UInt32(subent.type()), UInt32(subent.index()));
    if (!id)
      return Velt::SubentNotFound;
  }
  if (const ErrorStatus status = attachToObject(object))
    return status;
  const VxDbAssocWriteAccess writing(*this);
  impOf(this).release();
  impOf(this).id = std::move(id);
  return Velt::Ok;
}

VxDbAssocPersSubentId* VxDbAssocGeomDependency::persistentSubentId() const
{
  // The dependency keeps ownership. Attaching or loading again deletes the returned id.
  return impOf(this).id.get();
}

ErrorStatus VxDbAssocGeomDependency::getTransientSubentIds(VxArray<VxDbSubentId>& ids) const
{
  return impOf(this).getTransientSubentIds(ids);
}

ErrorStatus VxDbAssocGeomDependency::setFaceSubentityGeometry(const VxArray<VxGeSurface*>& surfaces)
{
  VxArray<VxDbSubentId> ids;
  if (const ErrorStatus status = getTransientSubentIds(ids))
    return status;
  // Surface i goes to subentity i, so the counts must agree: two faces and three surfaces are
  // refused before anything is written.
  if (ids.length() != surfaces.length())
    return Velt::InvalidInput;
  const VxDbAssocObjectInUse inUse(dependentOnObject(), VxDb::kForWrite);
  if (inUse.status())
    return inUse.status();
  auto* entity = inUse.as<VxDbEntity>();
  auto* extension =
    entity ? static_cast<VxDbAssocPersSubentIdPE*>(entity->queryX(VxDbAssocPersSubentIdPE::desc())) : nullptr;
  if (!extension)
    return Velt::NotApplicable;
  // Stops at the first failure. Faces that were set before it keep their new surfaces.
  for (int i = 0; i < ids.length(); ++i)
    if (const ErrorStatus status = extension->setFaceSubentityGeometry(entity, ids[i], surfaces[i]))
      return status;
  return Velt::Ok;
}
