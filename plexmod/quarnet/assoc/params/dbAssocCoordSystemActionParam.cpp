/*
 * Keeps a coordinate system as an action input and computes its present position on request.
 * `setCoordSystem` stores the matrix and adds child parameters for what it refers to, and their
 * number later tells `getCoordSystem` how to compute: none for a constant, one for a face or an
 * object, three for points. For an object, its own system at the time of the reference is kept
 * too, so that later movement can be measured. `evaluateCoordSystem` adds a memory of the last
 * result, by which an action learns whether anything has changed. The three matrices are filed
 * only in binary form.
 */
#include "dbAssocCoordSystemActionParam.h"

#include "assocManager.h"
#include "assocObjectInUse.h"
#include "body/dbImpModelerGeometry.h"
#include "dbAssocFaceActionParam.h"
#include "dbImpAssocCoordSystemActionParam.h"
#include "gePlane.h"
#include "kelMeasure.h"
#include "kelTopo.h"

using Velt::ErrorStatus;
using Imp = VxDbImpAssocCoordSystemActionParam;
using Param = VxDbAssocCoordSystemActionParam;
using ObjectSystems = VxDbAssocObjectCoordSystemPE;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocCoordSystemActionParam, VxDbImpAssocCoordSystemActionParam)

QUARNET_FORWARD(ErrorStatus Param::getCoordSystem(VxGeMatrix3d& matrix) const, getCoordSystem(matrix))
QUARNET_FORWARD(ErrorStatus Param::evaluateCoordSystem(VxGeMatrix3d& matrix, bool& changed),
                evaluateCoordSystem(matrix, changed))
QUARNET_FORWARD(ErrorStatus Param::setCoordSystem(const VxDbCoordSystemRef& reference), setCoordSystem(reference))

// --- references

namespace {

const VxString ownSystem;   // objects store their own coordinate system under an empty name

// Returns the coordinate system that belongs to the object and moves with it. The object gets one if it has none.
ErrorStatus systemOfObject(const VxDbObjectId& id, VxGeMatrix3d& matrix)
{
  const VxDbObjectPointer<VxDbEntity> entity(id);
  if (!entity)
    return entity.status();
  // The object is opened for writing only if its system is missing. A new system starts as
  // identity, since only its movement from now on matters.
  if (!ObjectSystems::hasObjectCoordSystem(entity.object(), ownSystem))
  {
    // Declared before the writing pointer so that it outlives it: notifications are still off when
    // the entity is closed.
    const VxDbAssocDependencyNotificationDisabler quiet(true);   // the shape of the entity does not change
    if (const VxDbObjectPointer<VxDbEntity> writing(id, VxDb::kForWrite); writing)
      ObjectSystems::setObjectCoordSystem(writing.object(), ownSystem, VxGeMatrix3d::kIdentity);
  }
  return ObjectSystems::getObjectCoordSystem(entity.object(), ownSystem, matrix);
}

}   // namespace

// Adds an object parameter that reads but does not write, then records where the object is now.
// `getCoordSystem` measures its movement from there.
ErrorStatus Imp::tieTo(const VxDbObjectId& object)
{
  VxDbObjectId id;
  int index = -1;
  if (const ErrorStatus status = addParam(VxString(), VxDbAssocObjectActionParam::desc(), id, index))
    return status;
  const VxDbObjectPointer<VxDbAssocObjectActionParam> param(id, VxDb::kForWrite);
  if (const ErrorStatus status =
        param ? param->setObject(VxDbCompoundObjectId(object), true, false, 0) : param.status())
    return status;
  return systemOfObject(object, m_objectBefore);
}

ErrorStatus Imp::tieTo(const VxDbSubentRef& part)
{
  const auto* const vertex = VxDbVertexRef::cast(&part);
  const auto* const edge = VxDbEdgeRef::cast(&part);
  const auto* const face = VxDbFaceRef::cast(&part);
  VxRxClass* const kind = vertex ? VxDbAssocVertexActionParam::desc()
                          : edge ? VxDbAssocEdgeActionParam::desc()
                          : face ? VxDbAssocFaceActionParam::desc()
                                 : nullptr;
  VxDbObjectId id;
  int index = -1;
  if (const ErrorStatus status = addParam(VxString(), kind, id, index))
    return status;
  if (vertex)
    return VxDbObjectPointer<VxDbAssocVertexActionParam>(id, VxDb::kForWrite)->setVertexRef(*vertex, true, false, 0);
  if (edge)
    return VxDbObjectPointer<VxDbAssocEdgeActionParam>(id, VxDb::kForWrite)->setEdgeRef(*edge, true, false, 0);
  return VxDbObjectPointer<VxDbAssocFaceActionParam>(id, VxDb::kForWrite)->setFaceRef(*face, true, false, 0);
}

ErrorStatus Imp::setCoordSystem(const VxDbCoordSystemRef& reference)
{
  if (!reference.isValid())
    return Velt::InvalidInput;
  assertWriteEnabled();
  // Parameters of the former reference must go first, because the number of parameters decides how
  // the system is computed. Three old points plus one face would make four, which is invalid.
  removeAllParams(true);
  // Stored before the ties are made, so that it is there as a constant if one of them fails.
  m_reference = reference.matrix();
  ErrorStatus status = Velt::Ok;
  if (!reference.referenceObject().isEmpty())
    status = tieTo(reference.referenceObject().topId());
  else
    for (const VxDbSubentRef* const part : reference.subentRefs())
    {
      if (!part)
        return Velt::NullOutput;
      if ((status = tieTo(*part)))
        break;
    }
  // Drops the ties made before the failure. Two points out of three would otherwise remain and
  // give NothingToOffer from then on.
  if (status)
    makeParamEmpty(true);
  // The parent action is told even after a failure, since the matrix has changed anyway. The error
  // of the tie takes precedence over the status of telling.
  const ErrorStatus told = setChangedDirectlyStatusInParentAction();
  return status ? status : told;
}

// --- evaluation

namespace {

// The x axis leads from the first point to the second. The third point lies on the side of the positive y axis.
ErrorStatus throughPoints(const VxDbImpAssocActionParamOwner& owner, VxGeMatrix3d& matrix)
{
  VxGePoint3d points[3];
  for (int i = 0; i < 3; ++i)
  {
    const VxDbObjectPointer<VxDbAssocVertexActionParam> param(owner.paramAtIndex(i));
    VxDbVertexRef vertex;
    if (const ErrorStatus status = param ? param->getVertexRef(vertex) : param.status())
      return status;
    points[i] = vertex.point();
  }
  // For (0,0,0), (2,0,0) and (1,3,0), x is (1,0,0), z is (0,0,1) and y becomes (0,1,0). The second
  // cross product makes y perpendicular to x, although the third point is not straight above the
  // first.
  const VxGeVector3d x = (points[1] - points[0]).normal(), towards = (points[2] - points[0]).normal();
  const VxGeVector3d z = x.crossProduct(towards).normal(), y = z.crossProduct(x).normal();
  // Equal points or three points in a line have no plane, which shows as an axis of length zero.
  // The matrix is not touched then.
  for (const VxGeVector3d& axis : {x, y, z})
    if (axis.isZeroLength())
      return Velt::InvalidInput;
  matrix.setCoordSystem(points[0], x, y, z);
  return Velt::Ok;
}

ErrorStatus onFace(const VxDbFaceRef& face, VxGeMatrix3d& matrix)
{
  // The body lies in the space of the entity itself; this matrix carries the result through the
  // nested references into the world.
  VxGeMatrix3d placement;
  if (const ErrorStatus status = face.entity().getTransform(placement))
    return status;
  if (face.subentId().type() != VxDb::kFaceSubentType)
    return Velt::WrongSubentType;
  const VxDbAssocObjectInUse entity(face.entity().leafId());
  if (entity.status())
    return entity.status();
  VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity.object());
  // Without modeler geometry the face stays null and is rejected below, together with curved
  // faces.
  const VxModeler::Topo::VxKelFace flat(holder ? holder->kelSubentPtr(face.subentId()) : nullptr);
  VxGePoint3d centre;
  VxGeVector3d normal;
  if (flat.isNull() || !flat.isPlanar() || !flat.getPlanarFaceNormal(normal))
    return Velt::InvalidInput;
  if (const ErrorStatus status = VxModeler::VxApp::getCentroid(flat.entity(), centre))
    return status;
  // The origin is the centroid of the face and z its normal. The placement is applied last, thus
  // on the left.
  matrix = placement * VxGeMatrix3d::planeToWorld(VxGePlane(centre, normal));
  return Velt::Ok;
}

}   // namespace

ErrorStatus Imp::getCoordSystem(VxGeMatrix3d& matrix) const
{
  // Failures below return without setting the matrix, so the caller receives identity.
  matrix.setToIdentity();
  switch (ownedParams().length())
  {
  case 0: matrix = m_reference; return Velt::Ok;
  case 1: break;
  case 2: return Velt::NothingToOffer;
  case 3: return throughPoints(*this, matrix);
  default: return Velt::InvalidInput;
  }
  const VxDbObjectPointer<VxDbAssocActionParam> param(paramAtIndex(0));
  if (const auto* const face = vxrxCast<VxDbAssocFaceActionParam>(param.object()))
  {
    VxArray<VxDbFaceRef> faces;
    const ErrorStatus status = face->getFaceRef(faces);
    // A face that was split yields several; the first one is used.
    return status ? status : faces.isEmpty() ? Velt::InvalidInput : onFace(faces[0], matrix);
  }
  const auto* const object = VxDbAssocObjectActionParam::cast(param.object());
  if (!object)
    return param ? Velt::InvalidInput : param.status();
  VxDbCompoundObjectId id;
  if (const ErrorStatus status = object->getObject(id))
    return status;
  const VxDbAssocObjectInUse entity(id.topId());
  if (entity.status())
    return entity.status();
  VxGeMatrix3d present;
  ObjectSystems::getObjectCoordSystem(entity.object(), ownSystem, present);
  // Applies the movement of the object since the reference was made. If the object stood at x = 10
  // and the system at x = 12, moving the object to x = 15 gives 15 - 10 + 12 = 17.
  matrix = present * m_objectBefore.inverse() * m_reference;
  return Velt::Ok;
}

ErrorStatus Imp::evaluateCoordSystem(VxGeMatrix3d& matrix, bool& changed)
{
  // Stays true if the system cannot be computed, so a failure counts as a change although the last
  // matrix is returned.
  changed = true;
  if (const ErrorStatus status = getCoordSystem(matrix))
  {
    matrix = m_lastEvaluated;
    return status;
  }
  changed = !matrix.isEqualTo(m_lastEvaluated);
  // An unchanged system causes no write to the parameter.
  if (changed)
  {
    assertWriteEnabled();
    m_lastEvaluated = matrix;
  }
  return Velt::Ok;
}

ErrorStatus Imp::transformConstantGeometry(const VxGeMatrix3d& matrix)
{
  assertWriteEnabled();
  // The child parameters are transformed first; if that fails, the stored matrix remains as it
  // was.
  if (const ErrorStatus status = VxDbImpAssocCompoundActionParam::transformConstantGeometry(matrix))
    return status;
  m_reference.preMultBy(matrix);
  return Velt::Ok;
}

// --- filing. Tagged data has no place for the matrices.

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocCompoundActionParam::listFields(fields);
  fields.beginClass(L"VxDbAssocCoordSystemActionParam");
  fields.version(90, UInt16(0));
  if (!fields.dwgFiler())
    return;
  for (VxGeMatrix3d* matrix : {&m_reference, &m_lastEvaluated, &m_objectBefore})
  {
    // Identity is filed as a flag alone. When reading, `value` replaces the flag by the one in the
    // file, and a false one resets the matrix, which may hold something else.
    bool isAny = !matrix->isEqualTo(VxGeMatrix3d::kIdentity);
    fields.value(290, isAny);
    if (isAny)
      fields.value(40, *matrix);
    else if (fields.isReading())
      matrix->setToIdentity();
  }
}
