/*
 * Supplies a modeler body to an action, either one that the parameter owns or the one of an entity
 * on which it depends. `body` decides between them by whether a dependency exists, while the
 * `setBody` overloads establish one or the other. Replacing the owned body goes through a single
 * overload, which handles ownership, names and telling the parent action. The naming methods, the
 * transformation and the filing concern the owned body only.
 */
#include "dbAssocKelBodyActionParam.h"

#include "assocObjectInUse.h"
#include "body/dbImpModelerGeometry.h"
#include "dbImpAssocKelBodyActionParam.h"
#include "hostHelpers.h"
#include "naming/dbAssocPersSubentManager.h"
#include "naming/dbAssocPersSubentManagerCloner.h"
#include "namingKel.h"
#include "opmx/bodyStream.h"
#include "opmx/bodyText.h"
#include "opmx/oneBody.h"

using Velt::ErrorStatus;
using Imp = VxDbImpAssocKelBodyActionParam;
using Param = VxDbAssocKelBodyActionParam;
namespace Naming = PersSubentNaming::KELInterface;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocKelBodyActionParam, VxDbImpAssocKelBodyActionParam)

QUARNET_FORWARD(ErrorStatus Param::setBody(BODY* body, bool makeCopy), setBody(body, makeCopy, true))
QUARNET_FORWARD(ErrorStatus Param::setBody(const VxDbObjectId& entity, bool reads, bool writes, int order),
                setBody(VxDbCompoundObjectId(entity), reads, writes, order))
QUARNET_FORWARD(ErrorStatus Param::setBody(VxDbEntity* entity, bool reads, bool writes, int order),
                setBody(entity, reads, writes, order))
QUARNET_FORWARD(BODY* Param::body(bool makeCopy) const, body(makeCopy))
QUARNET_FORWARD(ErrorStatus Param::getDependentOnCompoundObject(VxDbCompoundObjectId& object) const,
                getDependentOnCompoundObject(object))

// --- the body

ErrorStatus Imp::setBody(BODY* body, bool makeCopy, bool ensureNames)
{
  // Emptying an empty parameter is no change, so nothing is written.
  if (!body && !m_body)
    return Velt::Ok;
  KelOwner<BODY> taken;
  if (makeCopy)
    taken = copyOf(body);
  else if (body != m_body.get())
    taken.reset(body);
  else
    taken = std::move(m_body);
  // Tested before anything is written, so a failed copy leaves the old body in place.
  if (body && !taken)
    return Velt::KernelFailure;
  assertWriteEnabled();
  m_body = std::move(taken);
  // An emptied parameter needs no names, and the parent action is not told from here.
  if (!m_body)
    return Velt::Ok;
  if (ensureNames)
    VxDbAssocPersSubentManager::insureBodyHasMandatoryPersSubentNamingData(m_body.get(), objectId(),
                                                                           publicSelf()->parentAction());
  return setChangedDirectlyStatusInParentAction();
}

ErrorStatus Imp::setBody(VxDbEntity* entity, bool reads, bool writes, int order)
{
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
  if (!holder || holder->isNull())
    return Velt::InvalidInput;
  // Only an entity in a database has an id to depend on. The body of any other is copied and kept
  // as a constant.
  if (entity->database())
    return setBody(VxDbCompoundObjectId(entity->objectId()), reads, writes, order);
  KelOwner<BODY> copy = holder->copyBody();
  if (!copy)
    return Velt::KernelFailure;
  // The copy exists already, so a failure to make it leaves the parameter alone. Emptying must
  // come before storing, because it discards the owned body.
  makeParamEmpty(true);
  return setBody(copy.release(), false, true);
}

ErrorStatus Imp::setBody(const VxDbCompoundObjectId& entity, bool reads, bool writes, int order)
{
  assertWriteEnabled();
  return createDependency(entity, VxDbSubentId::kNull, false, reads, writes, order);
}

// With `makeCopy` the caller owns the result and must delete it. Otherwise the body still belongs
// to this parameter or to the entity. Null means that there is no body.
BODY* Imp::body(bool makeCopy) const
{
  if (dependency().isNull())
    return makeCopy ? copyOf(m_body.get()).release() : m_body.get();
  const VxDbAssocObjectInUse entity(dependentOnLeafObject());
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity.object());
  if (!holder)
    return nullptr;
  return makeCopy ? holder->copyBody().release() : const_cast<BODY*>(VxDbKelBodyLockGuard(*holder).body());
}

ErrorStatus Imp::makeParamEmpty(bool eraseDependencies)
{
  if (const ErrorStatus status = setBody(nullptr, false, false))
    return status;
  return VxDbImpAssocSingleDependencyActionParam::makeParamEmpty(eraseDependencies);
}

ErrorStatus Imp::makeParamConstant()
{
  // The body is fetched through the dependency while that still exists, and stored before the base
  // class makes the parameter constant. Without a dependency the owned body is already the
  // constant.
  if (BODY* const present = dependency().isNull() ? nullptr : body(true))
    setBody(present, false, true);
  return VxDbImpAssocSingleDependencyActionParam::makeParamConstant();
}

ErrorStatus Imp::transformConstantGeometry(const VxGeMatrix3d& matrix)
{
  // Identity would move nothing but still mark the parent action as changed.
  if (!m_body || matrix.isEqualTo(VxGeMatrix3d::kIdentity))
    return Velt::Ok;
  assertWriteEnabled();
  return VxModeler::Base::transformBody(m_body.get(), matrix) ? setChangedDirectlyStatusInParentAction()
                                                              : Velt::KernelFailure;
}

// --- names on the owned body

ErrorStatus Imp::collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds, VxArray<UInt32>&)
{
  std::vector<uint32_t> steps;
  // Steps are read from the owned body alone; a body that is reached through a dependency belongs
  // to its entity.
  if (m_body && !associativePersistenceIsOff())
    Naming::getAllStepIdsFromBody(m_body.get(), steps);
  for (const uint32_t step : steps)
    stepIds.append(step);
  return Velt::Ok;
}

ErrorStatus Imp::clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner)
{
  // A body without explicit ids has nothing to remap and is not opened for writing.
  if (!m_body || associativePersistenceIsOff() || !Naming::doesBodyHaveSomeExplicitIds(m_body.get()))
    return Velt::Ok;
  assertWriteEnabled();
  cloner->remapStepIdsInClonedBody(m_body.get());
  return Velt::Ok;
}

// --- filing

namespace {

constexpr int kFittingVersion = -1;

// False for filers that only look for ids.
bool carriesBody(VxDb::FilerType type)
{
  return type != VxDb::kIdXlateFiler && type != VxDb::kIdFiler && type != VxDb::kPurgeFiler;
}

}   // namespace

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocSingleDependencyActionParam::listFields(fields);
  if (!fields.beginClass(L"VxDbAssocKelBodyActionParam"))
    return;
  fields.version(90, UInt16(0));
  // The flag is filed even for filers that skip the body, as the test for them comes after it.
  bool hasBody = m_body != nullptr;
  fields.value(290, hasBody);
  if (fields.status() || !carriesBody(fields.filerType()))
    return;
  VxDbDwgFiler* const binary = fields.dwgFiler();
  if (!fields.isReading())
  {
    if (hasBody)
      if (const ErrorStatus status =
            binary ? vxdbModelerSaveEntityToDwgFiler(binary, m_body.get(), database(), kFittingVersion)
                   : vxdbModelerSaveEntityToDxfFiler(fields.dxfFiler(), m_body.get(), database(), kFittingVersion))
        fields.refuse(status);
    return;
  }
  // Read into a local first, so that a failed read keeps the present body. If the flag is false,
  // the local stays empty and the assignment below removes the body.
  KelOwner<BODY> read;
  if (hasBody)
    if (const ErrorStatus status = binary ? readOneBody(binary, read) : readOneBody(fields.dxfFiler(), read))
      return fields.refuse(status);
  m_body = std::move(read);
}
