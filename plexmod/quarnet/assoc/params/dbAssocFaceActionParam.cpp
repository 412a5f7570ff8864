/*
 * Stores a reference to a face and resolves it into present faces on request. `setFaceRef` either
 * creates a dependency on an entity or keeps a copy of a body with a face index, and the other
 * methods branch on which of the two exists. `getFaceRef` looks the face up again at each call, so
 * its result follows changes of the entity. `setFaceSubentityGeometry` works in the opposite
 * direction and hands a new surface to the entity.
 */
#include "dbAssocFaceActionParam.h"

#include "assocObjectInUse.h"
#include "dbImpAssocFaceActionParam.h"

using Velt::ErrorStatus;
using Imp = VxDbImpAssocFaceActionParam;
using Param = VxDbAssocFaceActionParam;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocFaceActionParam, VxDbImpAssocFaceActionParam)

QUARNET_FORWARD(ErrorStatus Param::setFaceRef(const VxDbFaceRef& face, bool reads, bool writes, int order),
                setFaceRef(face, reads, writes, order))
QUARNET_FORWARD(ErrorStatus Param::getFaceRef(VxArray<VxDbFaceRef>& faces) const, getFaceRef(faces))
QUARNET_FORWARD(ErrorStatus Param::setFaceSubentityGeometry(const VxGeSurface* surface),
                setFaceSubentityGeometry(surface))
QUARNET_FORWARD(ErrorStatus Param::getDependentOnCompoundObject(VxDbCompoundObjectId& object) const,
                getDependentOnCompoundObject(object))

ErrorStatus Imp::setFaceRef(const VxDbFaceRef& face, bool reads, bool writes, int order)
{
  KelOwner<BODY> constant = copyOf(face.body());   // `face` may refer to the body that this parameter owns
  if (face.body() && !constant)
    return Velt::KernelFailure;
  assertWriteEnabled();
  const VxDbSubentId part = face.subentId();
  // A reference without an entity drops the existing dependency, so the parameter becomes
  // constant.
  const ErrorStatus status =
    face.entity().isEmpty() ? makeParamEmpty(true) : createDependency(face.entity(), part, true, reads, writes, order);
  if (status)
    return status;
  // Must follow `makeParamEmpty`, which also discards the owned body and would take the new one
  // with it. For a reference to an entity without a body, this clears the constant that was kept
  // before.
  setBody(constant.release(), false, true);
  // Reset first, so that no index of a former face survives if the sub-entity turns out to be of
  // the wrong type.
  m_faceIndex = 0;
  if (!part.isNull() && part.type() != VxDb::kFaceSubentType)
    return Velt::WrongSubentType;
  m_faceIndex = static_cast<Int32>(part.index());
  return setChangedDirectlyStatusInParentAction();
}

ErrorStatus Imp::getFaceRef(VxArray<VxDbFaceRef>& faces) const
{
  faces.removeAll();
  // A reference to a whole entity has no geometry dependency either and comes here as well; `body`
  // then returns the body of that entity. The pointer is borrowed, so the returned reference does
  // not own it.
  if (!hasGeomDependency())
  {
    if (const BODY* const constant = body(false))
      faces.append(VxDbFaceRef(VxDbCompoundObjectId(), VxDbSubentId(VxDb::kFaceSubentType, m_faceIndex), constant));
    return Velt::Ok;
  }
  VxDbCompoundObjectId entity;
  VxArray<VxDbSubentId> parts;
  if (const ErrorStatus status = getDependentOnCompoundObject(entity))
    return status;
  if (const ErrorStatus status = getTransientSubentIds(parts))
    return status;
  for (const VxDbSubentId& part : parts)
    faces.append(VxDbFaceRef(entity, part));
  return Velt::Ok;
}

ErrorStatus Imp::setFaceSubentityGeometry(const VxGeSurface* surface)
{
  if (!surface)
    return Velt::NullOutput;
  // There is no entity that could take the shape, so the constant is dropped without adding names
  // or telling the parent action.
  if (dependency().isNull())
  {
    assertWriteEnabled();
    setBody(nullptr, false, false);
    m_faceIndex = 0;
    return Velt::NothingToOffer;
  }
  if (hasGeomDependency())
  {
    VxArray<VxGeSurface*> surfaces;
    surfaces.append(const_cast<VxGeSurface*>(surface));
    const VxDbObjectPointer<VxDbAssocGeomDependency> open(dependency());
    return open ? open->setFaceSubentityGeometry(surfaces) : open.status();
  }
  // A reference to a whole entity means its only face.
  const VxDbAssocObjectInUse inUse(dependentOnLeafObject(), VxDb::kForWrite);
  if (inUse.status())
    return inUse.status();
  auto* const entity = inUse.as<VxDbEntity>();
  auto* const extension =
    entity ? vxrxCast<VxDbAssocPersSubentIdPE>(entity->queryX(VxDbAssocPersSubentIdPE::desc())) : nullptr;
  if (!extension)
    return Velt::MissingSection;
  VxArray<VxDbSubentId> faces;
  if (const ErrorStatus status = extension->getAllSubentities(entity, VxDb::kFaceSubentType, faces))
    return status;
  // The face is unambiguous only if there is exactly one. An entity with none or with two gives
  // CannotEvaluate and is not changed.
  return faces.length() == 1 ? extension->setFaceSubentityGeometry(entity, faces[0], surface) : Velt::CannotEvaluate;
}

ErrorStatus Imp::copyConstantGeometryFrom(const VxDbObjectId& otherParam)
{
  // The block closes the other parameter before this one is changed. The status of a failed
  // opening or lookup is passed on, and an empty result leaves this parameter as it is.
  VxArray<VxDbFaceRef> faces;
  {
    const VxDbObjectPointer<VxDbAssocFaceActionParam> other(otherParam);
    if (const ErrorStatus status = other ? other->getFaceRef(faces) : other.status())
      return status;
  }
  return faces.isEmpty()
           ? Velt::Ok
           : setFaceRef(VxDbFaceRef(VxDbCompoundObjectId(), VxDbSubentId::kNull, faces[0].body()), true, false, 0);
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocKelBodyActionParam::listFields(fields);
  fields.beginClass(L"VxDbAssocFaceActionParam");
  fields.version(90, UInt16(0));
  // Filed after the fields of the base class; reading and writing share this order, so it must not
  // be changed.
  fields.required(90, m_faceIndex);
}
