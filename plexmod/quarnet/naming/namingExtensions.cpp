/*
 * Lets the naming manager reach the ids that different kinds of objects carry. Collecting adds
 * step ids and ids of persistent parts to two lists; cloning replaces the ids in the object by
 * those that a cloner supplies. Both must cover the same ids, or a copied object would go on using
 * numbers of its original. The equivalence test is built on collecting, and the revision extension
 * passes its calls on to the revision kept with the kernel body.
 */
#include "namingExtensions.h"

#include "assocActionBody.h"
#include "assocParams.h"
#include "body/dbImpModelerGeometry.h"
#include "dbAssocKelBasedEntityPersSubentId.h"
#include "dbAssocPersSubentManager.h"
#include "dbAssocPersSubentManagerCloner.h"

#include <map>

using Velt::ErrorStatus;
using Manager = VxDbAssocPersSubentManager;
using Ids = VxArray<UInt32>;

QUARNET_DEFINE_CLASS(VxDbAssocGeomDependencyPersSubentManagerPE)
QUARNET_DEFINE_CLASS(VxDbAssocActionPersSubentManagerPE)
QUARNET_DEFINE_CLASS(VxDbAssocActionBodyPersSubentManagerPE)
QUARNET_DEFINE_CLASS(VxDbAssocActionParamPersSubentManagerPE)
QUARNET_DEFINE_CLASS(VxDbAssocKelBasedEntityPersSubentManagerPE)
QUARNET_DEFINE_CLASS(VxDbAssocSolidPersSubentManagerPE)
QUARNET_DEFINE_CLASS(VxDbAssocKelBasedEntityEquivalencePE)
QUARNET_DEFINE_CLASS(VxDbKelBasedEntityRevisionGuidPE)

// --- dependencies. Other entities than those with a kernel body have ids of their own kind.

ErrorStatus VxDbAssocGeomDependencyPersSubentManagerPE::collectPersSubentNamingData(const VxDbObject* object, Ids&,
                                                                                    Ids& persSubentIds)
{
  const auto* const dependency = VxDbAssocGeomDependency::cast(object);
  if (!dependency)
    return Velt::WrongClass;
  const auto* const id = vxrxCast<VxDbAssocKelBasedEntityPersSubentId>(dependency->persistentSubentId());
  // Zero means that the dependency names no part. It adds nothing to the list, and that is no
  // error.
  if (id && id->persId())
    persSubentIds.append(id->persId());
  return Velt::Ok;
}

ErrorStatus VxDbAssocGeomDependencyPersSubentManagerPE::clonePersSubentNamingData(
  VxDbObject* object, VxDbAssocPersSubentManagerCloner* cloner)
{
  auto* const dependency = VxDbAssocGeomDependency::cast(object);
  if (!dependency)
    return Velt::WrongClass;
  auto* const id = vxrxCast<VxDbAssocKelBasedEntityPersSubentId>(dependency->persistentSubentId());
  if (!id || !id->persId())
    return Velt::Ok;
  // The id is changed in place, behind the back of the dependency, so the dependency has to be
  // asked for write access first. This comes after the early return, so that one without an id to
  // clone is left alone.
  dependency->assertWriteEnabled();
  // If the cloner answers 12 for part 7, the dependency refers to 12 from now on.
  id->setPersId(cloner->clonePersSubent(id->persId()));
  return Velt::Ok;
}

// --- actions

ErrorStatus VxDbAssocActionPersSubentManagerPE::collectPersSubentNamingData(const VxDbObject* object, Ids& stepIds,
                                                                            Ids&)
{
  // Read into a list of its own and then appended, so that ids collected from other objects stay
  // in the caller's list. An action adds steps only.
  Ids used;
  Manager::getUsedIdsAtObject(object, used, VxString());
  stepIds.append(used);
  return Velt::Ok;
}

ErrorStatus VxDbAssocActionPersSubentManagerPE::clonePersSubentNamingData(VxDbObject* object,
                                                                          VxDbAssocPersSubentManagerCloner* cloner)
{
  Manager::cloneUsedIdsAtObject(object, cloner, VxString());
  return Velt::Ok;
}

namespace {

// The static_cast checks nothing, so the class is tested through the public type first. Imp must
// be the implementation class that belongs to Object; the compiler does not notice a wrong pair.
template<class Imp, class Object>
Imp* impOf(const VxDbObject* object)
{
  return Object::cast(object) ? static_cast<Imp*>(object->imp()) : nullptr;
}

}   // namespace

ErrorStatus VxDbAssocActionBodyPersSubentManagerPE::collectPersSubentNamingData(const VxDbObject* object, Ids& stepIds,
                                                                                Ids& persSubentIds)
{
  auto* const body = impOf<VxDbImpAssocActionBody, VxDbAssocActionBody>(object);
  // An object that is no action body has nothing to collect and gives Ok, whereas the extension
  // for parameters below answers WrongClass.
  return body ? body->collectPersSubentNamingDataOverride(stepIds, persSubentIds) : Velt::Ok;
}

ErrorStatus VxDbAssocActionBodyPersSubentManagerPE::clonePersSubentNamingData(VxDbObject* object,
                                                                              VxDbAssocPersSubentManagerCloner* cloner)
{
  if (auto* const body = impOf<VxDbImpAssocActionBody, VxDbAssocActionBody>(object))
    body->clonePersSubentNamingDataOverride(cloner);
  return Velt::Ok;
}

ErrorStatus VxDbAssocActionParamPersSubentManagerPE::collectPersSubentNamingData(const VxDbObject* object, Ids& stepIds,
                                                                                 Ids& persSubentIds)
{
  auto* const param = impOf<VxDbImpAssocActionParam, VxDbAssocActionParam>(object);
  if (!param)
    return Velt::WrongClass;
  param->collectPersSubentNamingDataOverride(stepIds, persSubentIds);
  return Velt::Ok;
}

ErrorStatus VxDbAssocActionParamPersSubentManagerPE::clonePersSubentNamingData(VxDbObject* object,
                                                                               VxDbAssocPersSubentManagerCloner* cloner)
{
  auto* const param = impOf<VxDbImpAssocActionParam, VxDbAssocActionParam>(object);
  if (!param)
    return Velt::WrongClass;
  param->clonePersSubentNamingDataOverride(cloner);
  return Velt::Ok;
}

// --- entities with a kernel body

ErrorStatus VxDbAssocKelBasedEntityPersSubentManagerPE::collectPersSubentNamingData(const VxDbObject* object,
                                                                                    Ids& stepIds, Ids& persSubentIds)
{
  // This lookup decides whether the object has a kernel body at all; null becomes WrongClass here
  // and in the clone method.
  auto* const entity = VxDbImpModelerGeometry::getImpModelerGeometry(object);
  if (!entity)
    return Velt::WrongClass;
  entity->collectPersSubentNamingData(stepIds, persSubentIds);
  return Velt::Ok;
}

ErrorStatus VxDbAssocKelBasedEntityPersSubentManagerPE::clonePersSubentNamingData(
  VxDbObject* object, VxDbAssocPersSubentManagerCloner* cloner)
{
  auto* const entity = VxDbImpModelerGeometry::getImpModelerGeometry(object);
  if (!entity)
    return Velt::WrongClass;
  entity->clonePersSubentNamingData(cloner);
  return Velt::Ok;
}

bool VxDbAssocKelBasedEntityEquivalencePE::isEquivalentWith(const VxDbObject* first, const VxDbObject* second,
                                                            const VxDbObject*)
{
  // The classes must be identical, not just related, because the extension of the first object is
  // used to read both.
  if (!first || !second || first->isA() != second->isA())
    return false;
  auto* const extension = vxrxCast<VxDbAssocPersSubentManagerPE>(first->queryX(VxDbAssocPersSubentManagerPE::desc()));
  Ids ids[2], others[2];
  // An object whose ids cannot be collected is not equivalent to anything.
  if (!extension || extension->collectPersSubentNamingData(first, ids[0], ids[1]) ||
      extension->collectPersSubentNamingData(second, others[0], others[1]))
    return false;
  // The numbers themselves may differ, as they do after cloning, but an id must have the same
  // counterpart wherever it occurs. The ids 5, 5, 8 match 9, 9, 3; the ids 5, 5 do not match 9, 4,
  // because 5 already stands for 9. Zero is paired with zero from the start.
  std::map<UInt32, UInt32> counterparts{{0, 0}};
  for (int list = 0; list < 2; ++list)
  {
    // Ids are paired by position, first the steps and then the parts, so both objects must supply
    // them in the same order and number.
    if (ids[list].length() != others[list].length())
      return false;
    for (int i = 0; i < ids[list].length(); ++i)
    {
      const UInt32 id = ids[list][i], other = others[list][i];
      // The first test lets zero match only zero. For a new id emplace stores the pair; for a
      // known one it changes nothing and returns the earlier entry, whose counterpart is then
      // compared.
      if ((id == 0) != (other == 0) || counterparts.emplace(id, other).first->second != other)
        return false;
    }
  }
  return true;
}

// --- revisions

bool VxDbKelBasedEntityRevisionGuidPE::isEnabled(VxDbObject* object)
{
  auto* const entity = VxDbImpModelerGeometry::getImpModelerGeometry(object);
  return entity && entity->revisionGuid().isEnabled();
}

GUID VxDbKelBasedEntityRevisionGuidPE::revisionGuid(VxDbObject* object)
{
  auto* const entity = VxDbImpModelerGeometry::getImpModelerGeometry(object);
  // The null GUID tells that the object has no kernel body, since this method has no status to
  // return.
  return entity ? entity->revisionGuid().guid() : GUID{};
}

ErrorStatus VxDbKelBasedEntityRevisionGuidPE::enable(VxDbObject* object, bool on)
{
  auto* const entity = VxDbImpModelerGeometry::getImpModelerGeometry(object);
  if (!entity)
    return Velt::WrongClass;
  entity->revisionGuid().enable(object, on);
  return Velt::Ok;
}

ErrorStatus VxDbKelBasedEntityRevisionGuidPE::generateDifferent(VxDbObject* object)
{
  auto* const entity = VxDbImpModelerGeometry::getImpModelerGeometry(object);
  if (!entity)
    return Velt::WrongClass;
  // Possible here, unlike for an external holder, because the shape and its revision belong to
  // this entity.
  entity->revisionGuid().generateDifferent(object);
  return Velt::Ok;
}
