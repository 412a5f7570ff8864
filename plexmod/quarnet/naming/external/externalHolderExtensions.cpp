/*
 * Gives outside code access to a holder through plain entity pointers. A call wraps its entity in
 * an AskedHolder, which checks the class and tries to get write access, then forwards to the
 * holder and turns the answer into what the caller may keep. Geometry is copied and moved by the
 * holder's transform on the way out, and the copies belong to the caller. Requests to change or
 * move parts are refused, because the shape is that of the external object. The revision calls
 * cast the object themselves and ask for no write access.
 */
#include "externalHolderExtensions.h"

#include "dbImpAssocExternalPersSubentIdHolder.h"
#include "gePlane.h"

using Velt::ErrorStatus;
using Extension = VxDbAssocExternalPersSubentIdHolderPE;
using RevisionExtension = VxDbAssocExternalPersSubentIdHolderRevisionGuidPE;
using Holder = VxDbAssocExternalPersSubentIdHolder;
using PersId = VxDbAssocExternalIndexPersSubentId;
using Projector = VxDbAssocGeometryProjector;

QUARNET_DEFINE_CLASS(VxDbAssocExternalPersSubentIdHolderPE)
QUARNET_DEFINE_CLASS(VxDbAssocExternalPersSubentIdHolderRevisionGuidPE)

namespace {

// Gives a holder write access for the duration of a query. This is impossible on a locked layer, but the query works
// without it.
class AskedHolder
{
public:
  // An entity of another class leaves m_holder null, so test the holder before using the arrow.
  // The const is cast away because queries come with const entities, yet the holder may have to be
  // opened for write.
  explicit AskedHolder(const VxDbObject* object) : m_holder(Holder::cast(const_cast<VxDbObject*>(object)))
  {
    // A failure to get access is not reported here. Queries go on without it and merely cache
    // nothing; calls that must change the holder ask isChangeable() afterwards.
    if (m_holder && !m_holder->isWriteEnabled())
      m_access.acquire(m_holder, true);
  }

  explicit operator bool() const { return m_holder; }
  Holder* operator->() const { return m_holder; }
  // Looks at the holder and not at the guard, so it is also true when the caller had opened the
  // holder for write already.
  bool isChangeable() const { return m_holder && m_holder->isWriteEnabled(); }

  // Checks the class first, then the type, and only then asks the holder, so a mismatch leaves the
  // answer untouched. An edge id given to the vertex query, for example, ends with
  // WrongSubentType.
  ErrorStatus geometry(const VxDbSubentId& id, VxDb::SubentType type, VxDbAssocSubentGeomCache& answer) const
  {
    if (!m_holder)
      return Velt::WrongClass;
    return id.type() == type ? m_holder->imp()->getSubentityGeometry(id, answer) : Velt::WrongSubentType;
  }

private:
  Holder* m_holder = nullptr;
  VxDbWriteAccessGuard m_access;
};

// Null for an id of another kind. The callers report that as WrongClass.
const PersId* known(const VxDbAssocPersSubentId* id)
{
  return vxrxCast<PersId>(id);
}

// Callers of the extension get null instead of an object that holds a null id. Otherwise they get
// a copy on the heap, which they must delete.
VxDbAssocPersSubentId* newOrNull(const PersId& id)
{
  return id.isNull() ? nullptr : new PersId(id);
}

// Returns a copy of the shape, transformed into the drawing. It belongs to the caller.
template<class Shape>
ErrorStatus placed(const Shape* shape, const VxGeMatrix3d& transform, Shape*& copy)
{
  if (!shape)
    return Velt::NullOutput;
  // The unique pointer frees the copy if the transform fails. The output is set only on success,
  // so a caller that has set it to null before finds null after an error.
  std::unique_ptr<Shape> made(shape->copy());
  // With an identity transform the shape is passed on as it is, without a chance to fail.
  if (!transform.isEqualTo(VxGeMatrix3d::kIdentity) && !made->transformBy(transform))
    return Velt::InvalidInput;
  copy = made.release();
  return Velt::Ok;
}

}   // namespace

// --- ids

VxDbAssocPersSubentId* Extension::createNewPersSubent(VxDbEntity* entity, VxDbDatabase*, const VxDbCompoundObjectId&,
                                                      const VxDbSubentId& id)
{
  const AskedHolder holder(entity);
  // Unlike a query, this cannot do without write access. On a locked layer, where the upgrade
  // fails, the result is null.
  return holder.isChangeable() ? newOrNull(holder->createNewPersSubent(id)) : nullptr;
}

ErrorStatus Extension::releasePersSubent(VxDbEntity* entity, VxDbDatabase*, const VxDbAssocPersSubentId* id)
{
  const AskedHolder holder(entity);
  // The class of both entity and id is checked before access, so a foreign id gives WrongClass
  // even if the holder could not be changed anyway.
  if (!holder || !known(id))
    return Velt::WrongClass;
  return holder.isChangeable() ? holder->releasePersSubent(*known(id)) : Velt::NotOpenForWrite;
}

ErrorStatus Extension::getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase*, const VxDbAssocPersSubentId* id,
                                             Ids& ids)
{
  // Emptied before the checks, so that an entity of another class does not leave the ids of an
  // earlier call in the list.
  ids.removeAll();
  const AskedHolder holder(entity);
  return holder && known(id) ? holder->getTransientSubentIds(*known(id), ids) : Velt::WrongClass;
}

ErrorStatus Extension::getAllSubentities(const VxDbEntity* entity, int type, Ids& ids)
{
  ids.removeAll();
  const AskedHolder holder(entity);
  return holder ? holder->getAllSubentities(type, ids) : Velt::WrongClass;
}

ErrorStatus Extension::getEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge, VxDbSubentId& start,
                                                VxDbSubentId& end, Ids& others)
{
  const AskedHolder holder(entity);
  if (!holder)
    return Velt::WrongClass;
  Ids controlPoints, fitPoints;
  const ErrorStatus status = holder->getEdgeVertexSubentities(edge, start, end, others, controlPoints, fitPoints);
  // The caller has one list only, so the points follow the other vertices: others 7, control
  // points 8 and 9 and fit point 10 become 7, 8, 9, 10. This happens whatever the status is, so
  // look at the status before using the list.
  others.append(controlPoints);
  others.append(fitPoints);
  return status;
}

ErrorStatus Extension::getSplineEdgeVertexSubentities(const VxDbEntity* entity, const VxDbSubentId& edge,
                                                      VxDbSubentId& start, VxDbSubentId& end, Ids& controlPoints,
                                                      Ids& fitPoints)
{
  const AskedHolder holder(entity);
  // Needed for the call only. This query has no output for vertices that are neither ends, control
  // points nor fit points, so they are dropped.
  Ids others;
  return holder ? holder->getEdgeVertexSubentities(edge, start, end, others, controlPoints, fitPoints)
                : Velt::WrongClass;
}

// --- geometry

ErrorStatus Extension::getVertexSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id, VxGePoint3d& point)
{
  // A caller whose request fails finds the origin and not an old point.
  point = VxGePoint3d::kOrigin;
  const AskedHolder holder(entity);
  VxDbAssocSubentGeomCache answer;
  const ErrorStatus status = holder.geometry(id, VxDb::kVertexSubentType, answer);
  // The answer is in the coordinates of the external object. With a transform that moves by 10
  // along x, the point 1, 2, 3 is returned as 11, 2, 3.
  if (!status && answer.getPoint(point))
    point.transformBy(holder->transform());
  return status;
}

ErrorStatus Extension::getEdgeSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id, VxGeCurve3d*& curve)
{
  curve = nullptr;
  const AskedHolder holder(entity);
  VxDbAssocSubentGeomCache answer;
  const ErrorStatus status = holder.geometry(id, VxDb::kEdgeSubentType, answer);
  // The answer lives only until the end of this call, so the caller gets a curve of its own.
  return status ? status : placed(answer.curve(), holder->transform(), curve);
}

ErrorStatus Extension::getFaceSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id, VxGeSurface*& surface)
{
  surface = nullptr;
  const AskedHolder holder(entity);
  VxDbAssocSubentGeomCache answer;
  const ErrorStatus status = holder.geometry(id, VxDb::kFaceSubentType, answer);
  return status ? status : placed(answer.surface(), holder->transform(), surface);
}

ErrorStatus Extension::setVertexSubentityGeometry(VxDbEntity*, const VxDbSubentId&, const VxGePoint3d&)
{
  // This status is the same for every entity, holder or not, here and in the two setters below.
  return Velt::NothingToOffer;
}

ErrorStatus Extension::setEdgeSubentityGeometry(VxDbEntity*, const VxDbSubentId&, const VxGeCurve3d*)
{
  return Velt::NothingToOffer;
}

ErrorStatus Extension::setFaceSubentityGeometry(VxDbEntity*, const VxDbSubentId&, const VxGeSurface*)
{
  return Velt::NothingToOffer;
}

ErrorStatus Extension::transformEntity(VxDbEntity*, const VxGeMatrix3d&)
{
  return Velt::NotApplicable;
}

// --- silhouettes

ErrorStatus Extension::getFaceSilhouetteGeometry(const VxDbEntity* entity, const VxDbObject* context,
                                                 const VxDbSubentId& face, const VxGeMatrix3d* matrix,
                                                 const Projector* projector, VxArray<Int32>& silhouettes,
                                                 VxArray<VxGeCurve3d*>& curves)
{
  curves.removeAll();
  const AskedHolder holder(entity);
  if (!holder)
    return Velt::WrongClass;
  if (face.type() != VxDb::kFaceSubentType)
    return Velt::WrongSubentType;
  // The list is input and output. The holder works on a copy, so the caller's list changes only if
  // all curves could be placed too.
  VxArray<Int32> ids(silhouettes);
  VxArray<VxGeCurve3d*> found;
  if (const ErrorStatus status = holder->getFaceSilhouetteGeometry(face, context, matrix, projector, ids, found))
    return status;
  ErrorStatus status = Velt::Ok;
  // The found curves belong to this method, so the loop runs to the end even after a failure. If
  // the second of three cannot be placed, the first has a copy, the other two get none, and all
  // three originals are deleted.
  for (const VxGeCurve3d* const curve : found)
  {
    VxGeCurve3d* copy = nullptr;
    if (!status)
      status = placed(curve, holder->transform(), copy);
    if (copy)
      curves.append(copy);
    delete curve;
  }
  if (!status)
  {
    silhouettes = ids;
    return Velt::Ok;
  }
  // All or nothing: copies made before the failure are deleted here, because the list holds bare
  // pointers and the caller is to get none of them.
  for (const VxGeCurve3d* const curve : curves)
    delete curve;
  curves.removeAll();
  return status;
}

VxDbAssocPersSubentId* Extension::createNewPersFaceSilhouetteId(VxDbEntity* entity, VxDbDatabase*,
                                                                const VxDbObject* context, const VxDbCompoundObjectId&,
                                                                const VxDbSubentId& face, const VxGeMatrix3d* matrix,
                                                                const Projector* projector, Int32 silhouette)
{
  const AskedHolder holder(entity);
  // A null id from the holder comes out as a null pointer, just as for an entity that is no
  // holder.
  return holder ? newOrNull(holder->createNewPersFaceSilhouetteId(face, context, matrix, projector, silhouette))
                : nullptr;
}

ErrorStatus Extension::getTransientFaceSilhouetteIds(const VxDbEntity* entity, VxDbDatabase*, const VxDbObject* context,
                                                     const VxDbSubentId& face, const VxGeMatrix3d* matrix,
                                                     const Projector* projector, const VxDbAssocPersSubentId* id,
                                                     VxArray<Int32>& silhouettes)
{
  silhouettes.removeAll();
  const AskedHolder holder(entity);
  return holder && known(id)
           ? holder->getTransientFaceSilhouetteIds(face, context, matrix, projector, *known(id), silhouettes)
           : Velt::WrongClass;
}

// --- revisions

bool RevisionExtension::isEnabled(VxDbObject* object)
{
  // Cast directly and not through AskedHolder: asking about the revision must not open the holder
  // for write.
  const auto* const holder = Holder::cast(object);
  return holder && holder->isTrackingExternalObjectChanges();
}

GUID RevisionExtension::revisionGuid(VxDbObject* object)
{
  const auto* const holder = Holder::cast(object);
  // The null GUID has two meanings: the object is no holder, or the holder has no manager.
  return holder ? holder->imp()->managerRevision() : GUID{};
}

ErrorStatus RevisionExtension::enable(VxDbObject* object, bool on)
{
  auto* const holder = Holder::cast(object);
  if (!holder)
    return Velt::WrongClass;
  holder->enableExternalObjectChangeTracking(on);
  return Velt::Ok;
}

ErrorStatus RevisionExtension::generateDifferent(VxDbObject*)
{
  return Velt::NotApplicable;
}
