/*
 * Forwards the calls on an action parameter to its implementation object, and implements
 * parameters that store nothing, hold one dependency or own other parameters. Public methods write
 * fields through vxdbAssocSet, while queries and edits of dependencies go on to virtual methods
 * whose defaults succeed without effect. A status travels down to owned parameters and up to the
 * parent action, which is found by climbing the owner chain. Dependencies are made and removed by
 * that action, so a parameter must have an owner before createDependency can work.
 */
#include "assocParams.h"

#include "dbDatabase.h"
#include "dbOpen.h"
#include "writeAccess.h"

#include <algorithm>

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocActionParam, VxDbImpAssocActionParam)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbAssocCompoundActionParam, VxDbImpAssocCompoundActionParam)

VxDbAssocActionParam::VxDbAssocActionParam(VxDbAssocCreateImpObject create)
{
  // The compound class passes the other value and makes its own implementation object, so none may
  // be made here for it.
  if (create == kVxDbAssocCreateImpObject)
    makeImp<VxDbImpAssocActionParam>(this);
}

VxDbImpAssocActionParam* VxDbAssocActionParam::impParam() const
{
  return static_cast<VxDbImpAssocActionParam*>(imp());
}

const VxString& VxDbAssocActionParam::name() const
{
  return impParam()->name;
}

ErrorStatus VxDbAssocActionParam::setName(const VxString& name)
{
  return vxdbAssocSet(*this, impParam()->name, name);
}

VxDbObjectId VxDbAssocActionParam::parentAction() const
{
  constexpr int kDeepest = 100;   // in a damaged drawing, owners may form a cycle
  VxDbObjectId id = ownerId();
  // Owners may themselves be parameters, as inside a compound, so the walk goes on until it meets
  // an action. Depth counts from 0, so 101 owners are looked at before the walk gives up with a
  // null id. A shorter chain without an action gives the id at which it ended.
  for (int depth = 0; !id.isNull() && id.objectClass(); ++depth, id = id.ownerId())
    if (id.objectClass()->isDerivedFrom(VxDbAssocAction::desc()))
      break;
    else if (depth == kDeepest)
      return VxDbObjectId();
  return id;
}

VxDbAssocStatus VxDbAssocActionParam::status(bool withDependencies) const
{
  VxDbAssocStatus status = impParam()->status;
  VxArray<VxDbObjectId> ids;
  // Without this call the list stays empty, and the stored status is returned as it is.
  if (withDependencies)
    getDependencies(true, true, ids);
  // The stronger status is worked out for the caller only; the stored one stays unchanged.
  for (const VxDbObjectId& id : ids)
    status = vxdbAssocStronger(status, VxDbObjectPointer<VxDbAssocDependency>(id)->status());
  return status;
}

ErrorStatus VxDbAssocActionParam::setStatus(VxDbAssocStatus status, bool notifyParentAction, bool setInOwnedParams)
{
  vxdbAssocSet(*this, impParam()->status, status);
  // The cast gives null for an implementation that owns no parameters, so the flag does no harm on
  // a simple one.
  if (auto* owner = setInOwnedParams ? dynamic_cast<VxDbImpAssocActionParamOwner*>(impParam()) : nullptr)
    for (const VxDbObjectId& id : owner->ownedParams())
      if (const VxDbObjectPointer<VxDbAssocActionParam> param(id); param && owner->owns(id))
        param->setStatus(status, false, true);
  // A null id leaves the pointer empty, so a call that notifies nobody ends with Ok.
  const VxDbObjectPointer<VxDbAssocAction> action(notifyParentAction ? parentAction() : VxDbObjectId());
  // Merging with the action's present status keeps a weaker status from replacing a stronger one
  // that still waits for evaluation.
  return action ? action->setStatus(vxdbAssocStronger(action->status(), status)) : Velt::Ok;
}

ErrorStatus VxDbImpAssocActionParam::setChangedDirectlyStatusInParentAction()
{
  return publicSelf()->setStatus(VxDbAssocStatus::changedDirectly);
}

ErrorStatus VxDbAssocActionParam::getDependencies(bool readers, bool writers, VxArray<VxDbObjectId>& ids) const
{
  // The list is emptied here and nowhere below, because the implementations append: a compound
  // gathers the ids of several parameters in this one list.
  ids.removeAll();
  return impParam()->getDependencies(readers, writers, ids);
}

ErrorStatus VxDbAssocActionParam::makeParamEmpty(bool eraseDependencies)
{
  return impParam()->makeParamEmpty(eraseDependencies);
}

ErrorStatus VxDbAssocActionParam::makeParamConstant()
{
  return impParam()->makeParamConstant();
}

ErrorStatus VxDbAssocActionParam::transformConstantGeometry(const VxGeMatrix3d& matrix)
{
  return impParam()->transformConstantGeometry(matrix);
}

ErrorStatus VxDbAssocActionParam::copyConstantGeometryFrom(const VxDbObjectId& otherParam)
{
  return impParam()->copyConstantGeometryFrom(otherParam);
}

// --- defaults, for a parameter that stores nothing

ErrorStatus VxDbImpAssocActionParam::getDependencies(bool, bool, VxArray<VxDbObjectId>&) const
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionParam::makeParamEmpty(bool)
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionParam::makeParamConstant()
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionParam::transformConstantGeometry(const VxGeMatrix3d&)
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionParam::copyConstantGeometryFrom(const VxDbObjectId&)
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionParam::collectPersSubentNamingDataOverride(VxArray<UInt32>&, VxArray<UInt32>&)
{
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocActionParam::clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner*)
{
  return Velt::Ok;
}

void VxDbImpAssocActionParam::listFields(VxDbFields& fields)
{
  // The same calls serve reading and writing, so their order and codes are the stored format and
  // can't be rearranged.
  fields.beginClass(L"VxDbAssocActionParam");
  fields.version(90, 1);
  fields.value(1, name);
  vxdbAssocStatusField(fields, status);
}

// --- parameters with one dependency

ErrorStatus VxDbImpAssocSingleDependencyActionParam::createDependency(const VxDbCompoundObjectId& object,
                                                                      const VxDbSubentId& subent, bool isGeomDependency,
                                                                      bool reads, bool writes, Int32 order)
{
  // The dependency will belong to the parent action, so nothing can be made for a parameter that
  // has none.
  const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction());
  if (!action)
    return Velt::NoObject;
  VxDbObjectId id;
  const VxRxClass* cls = isGeomDependency ? VxDbAssocGeomDependency::desc() : VxDbAssocDependency::desc();
  if (const ErrorStatus status = action->addDependency(cls, nullptr, reads, writes, order, id))
    return status;
  ErrorStatus status = Velt::Ok;
  {
    // The block ends the life of this pointer, opened for write, before the dependency may be
    // removed below.
    const VxDbObjectPointer<VxDbAssocDependency> made(id, VxDb::kForWrite);
    status = isGeomDependency ? static_cast<VxDbAssocGeomDependency*>(made.object())->attachToObject(object, subent)
                              : made->attachToObject(object);
  }
  if (status)
  {
    // A dependency that could not be attached is taken out of the action again. m_dependency has
    // not been touched yet, so the parameter keeps its former one.
    action->removeDependency(id, true);
    return status;
  }
  makeParamEmpty(true);   // the former dependency is only removed once the new one is attached
  // This must follow makeParamEmpty, which sets m_dependency to null and would otherwise remove
  // the new dependency.
  vxdbAssocSet(*self(), m_dependency, id);
  return setChangedDirectlyStatusInParentAction();
}

bool VxDbImpAssocSingleDependencyActionParam::hasGeomDependency() const
{
  // The class is asked of the id, so the dependency need not be opened. A null id has no class and
  // gives false.
  const VxRxClass* cls = m_dependency.objectClass();
  return cls && cls->isDerivedFrom(VxDbAssocGeomDependency::desc());
}

ErrorStatus VxDbImpAssocSingleDependencyActionParam::getDependentOnCompoundObject(VxDbCompoundObjectId& object) const
{
  // Nulled first, so that a failure leaves a null object. dependentOnLeafObject relies on this, as
  // it ignores the status and just returns the leaf id.
  object.setNull();
  const VxDbObjectPointer<VxDbAssocDependency> dependency(m_dependency);
  return dependency ? dependency->dependentOnCompoundObject(object) : dependency.status();
}

VxDbObjectId VxDbImpAssocSingleDependencyActionParam::dependentOnLeafObject() const
{
  VxDbCompoundObjectId object;
  getDependentOnCompoundObject(object);
  return object.leafId();
}

ErrorStatus VxDbImpAssocSingleDependencyActionParam::getTransientSubentIds(VxArray<VxDbSubentId>& ids) const
{
  ids.removeAll();
  const VxDbObjectPointer<VxDbAssocGeomDependency> dependency(m_dependency);
  return dependency ? dependency->getTransientSubentIds(ids) : dependency.status();
}

ErrorStatus VxDbImpAssocSingleDependencyActionParam::getDependencies(bool readers, bool writers,
                                                                     VxArray<VxDbObjectId>& ids) const
{
  const VxDbObjectPointer<VxDbAssocDependency> dependency(m_dependency);
  // One test for both roles, so a dependency that reads and writes is appended once even when the
  // caller asks for both.
  if (dependency && ((readers && dependency->isReadDependency()) || (writers && dependency->isWriteDependency())))
    ids.append(m_dependency);
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocSingleDependencyActionParam::makeParamEmpty(bool eraseDependencies)
{
  if (m_dependency.isNull())
    return Velt::Ok;
  // The id is kept aside and the field cleared first, so the parameter no longer refers to the
  // dependency while the action removes it.
  const VxDbObjectId id = m_dependency;
  vxdbAssocSet(*self(), m_dependency, VxDbObjectId());
  const VxDbObjectPointer<VxDbAssocAction> action(publicSelf()->parentAction(), VxDb::kForRead, true);
  if (action && eraseDependencies)
    action->removeDependency(id, true);
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocSingleDependencyActionParam::makeParamConstant()
{
  // The qualified name skips any override, so a derived class that clears more in makeParamEmpty
  // keeps that data when it becomes constant.
  return VxDbImpAssocSingleDependencyActionParam::makeParamEmpty(true);
}

ErrorStatus VxDbImpAssocSingleDependencyActionParam::subErase(bool erasing)
{
  // Undo must neither remove the dependency a second time nor be refused when it brings the
  // parameter back.
  if (isUndoing())
    return Velt::Ok;
  // Erasing gives up the dependency, so a plain unerase is refused: the parameter would return
  // without it.
  return erasing ? VxDbImpAssocSingleDependencyActionParam::makeParamEmpty(true) : Velt::CannotUnerase;
}

void VxDbImpAssocSingleDependencyActionParam::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDbAssocSingleDependencyActionParam");
  fields.version(90, 1);
  // Here the derived part is filed ahead of the base part, the reverse of the compound class. Both
  // orders are part of the format.
  fields.value(330, m_dependency);
  VxDbImpAssocActionParam::listFields(fields);
}

// --- compound parameters

VxDbAssocCompoundActionParam::VxDbAssocCompoundActionParam(VxDbAssocCreateImpObject create)
  : VxDbAssocActionParam(kVxDbAssocDoNotCreateImpObject)
{
  // The base constructor was told to make nothing, so this is the one implementation object, and
  // impOf() can cast to it.
  if (create == kVxDbAssocCreateImpObject)
    makeImp<VxDbImpAssocCompoundActionParam>(this);
}

namespace {
VxDbImpAssocCompoundActionParam& impOf(const VxDbAssocCompoundActionParam* param)
{
  return *static_cast<VxDbImpAssocCompoundActionParam*>(param->imp());
}

// Calls each owned parameter, and returns the first failure.
template<class Call>
ErrorStatus eachParam(const VxDbImpAssocActionParamOwner& owner, const Call& call)
{
  ErrorStatus result = Velt::Ok;
  for (const VxDbObjectId& id : owner.ownedParams())
  {
    if (!owner.owns(id))
      continue;
    const VxDbObjectPointer<VxDbAssocActionParam> param(id, VxDb::kForWrite);
    const ErrorStatus status = param ? call(*param.object()) : param.status();
    // A failure does not stop the loop. If three parameters give Ok, A and B, all three are called
    // and A is returned.
    result = result ? result : status;
  }
  return result;
}
}   // namespace

ErrorStatus VxDbAssocCompoundActionParam::addParam(const VxDbObjectId& param, int& index)
{
  return impOf(this).addParam(param, index);
}

ErrorStatus VxDbAssocCompoundActionParam::removeAllParams(bool alsoErase)
{
  return impOf(this).removeAllParams(alsoErase);
}

const VxArray<VxDbObjectId>& VxDbAssocCompoundActionParam::ownedParams() const
{
  return impOf(this).ownedParams();
}

VxDbObjectId VxDbAssocCompoundActionParam::paramAtName(const VxString& name, int index) const
{
  return impOf(this).paramAtName(name, index);
}

VxDbObjectId VxDbAssocCompoundActionParam::paramAtIndex(int index) const
{
  return impOf(this).paramAtIndex(index);
}

ErrorStatus VxDbImpAssocCompoundActionParam::getDependencies(bool readers, bool writers,
                                                             VxArray<VxDbObjectId>& ids) const
{
  // Calls the implementation and not the public method, which would empty ids and lose what
  // earlier parameters had appended.
  for (const VxDbObjectId& id : ownedParams())
    if (const VxDbObjectPointer<VxDbAssocActionParam> param(id); param && owns(id))
      static_cast<VxDbImpAssocActionParam*>(param->imp())->getDependencies(readers, writers, ids);
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocCompoundActionParam::makeParamEmpty(bool eraseDependencies)
{
  // Emptying a compound means giving up its parameters, so the flag for dependencies is passed on
  // as the choice to erase those parameters.
  return removeAllParams(eraseDependencies);
}

ErrorStatus VxDbImpAssocCompoundActionParam::makeParamConstant()
{
  return eachParam(*this, [](VxDbAssocActionParam& param) { return param.makeParamConstant(); });
}

ErrorStatus VxDbImpAssocCompoundActionParam::transformConstantGeometry(const VxGeMatrix3d& matrix)
{
  return eachParam(*this, [&](VxDbAssocActionParam& param) { return param.transformConstantGeometry(matrix); });
}

ErrorStatus VxDbImpAssocCompoundActionParam::subErase(bool erasing)
{
  if (isUndoing())
    return Velt::Ok;
  // Checked before eraseParams(), so a refused unerase leaves the owned parameters alone.
  if (!erasing)
    return Velt::CannotUnerase;
  eraseParams();
  return Velt::Ok;
}

void VxDbImpAssocCompoundActionParam::listFields(VxDbFields& fields)
{
  VxDbImpAssocActionParam::listFields(fields);
  fields.beginClass(L"VxDbAssocCompoundActionParam");
  fields.version(90, 1);
  listParams(fields);
}
