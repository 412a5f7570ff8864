/*
 * Turns references to edges, vertices, faces and paths into geometry, taken from an object in a
 * drawing or from a stored copy. Objects are opened through VxDbAssocObjectInUse, so during an
 * evaluation a substitute from the callback is read in place of the stored object. The subentity
 * is extracted first, and the transformation of a compound id is applied last. Entities from the
 * createEntity methods are new and belong to the caller, and a null result means that nothing
 * could be made.
 */
#include "assocGeomRef.h"

#include "assocObjectInUse.h"
#include "assocPersSubent.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "kelBase.h"

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS(VxDbGeomRef)
VXDB_DEFINE_CLASS(VxDbSubentRef)
VXDB_DEFINE_CLASS(VxDbEdgeRef)
VXDB_DEFINE_CLASS(VxDbVertexRef)
VXDB_DEFINE_CLASS(VxDbFaceRef)
VXDB_DEFINE_CLASS(VxDbPathRef)

VxDbSubentRef::VxDbSubentRef(const VxDbFullSubentPath& path) : m_entity(path.objectIds()), m_subentId(path.subentId())
{}

namespace {

// Makes a curve from an edge of an object that was modelled elsewhere: such an object has no entities for its edges,
// but returns their geometry.
VxDbEntity* curveOfEdge(const VxDbEntity& entity, const VxDbSubentId& id)
{
  auto* const extension = static_cast<VxDbAssocPersSubentIdPE*>(entity.queryX(VxDbAssocPersSubentIdPE::desc()));
  VxGeCurve3d* geometry = nullptr;
  if (id.type() != VxDb::kEdgeSubentType || !extension || extension->getEdgeSubentityGeometry(&entity, id, geometry))
    return nullptr;
  const std::unique_ptr<VxGeCurve3d> owned(geometry);
  VxDbCurve* made = nullptr;
  vxdbConvertGelibCurveToVxDbCurve(geometry, made);
  return made;
}

}   // namespace

// A null subentity id stands for the whole object, which is cloned. Otherwise subentPtr is asked
// first, and curveOfEdge steps in for objects that return none.
VxDbEntity* VxDbSubentRef::createEntity() const
{
  if (m_entity.isEmpty())
    return nullptr;
  const VxDbAssocObjectInUse inUse(m_entity.leafId());
  const auto* entity = inUse.as<VxDbEntity>();
  if (!entity)
    return nullptr;
  VxDbEntity* made = m_subentId.isNull() ? VxDbEntity::cast(entity->clone())
                                         : entity->subentPtr(VxDbFullSubentPath(m_entity.leafId(), m_subentId));
  if (!made)
    made = curveOfEdge(*entity, m_subentId);
  VxGeMatrix3d transform;
  // Both calls return zero on success. If either fails, the entity would lie in the wrong place,
  // so it is deleted below. A null or simple case skips the matrix.
  const bool isInPlace =
    !made || m_entity.isSimple() || (!m_entity.getTransform(transform) && !made->transformBy(transform));
  if (isInPlace)
    return made;
  delete made;
  return nullptr;
}

// --- edges

namespace {
std::unique_ptr<VxGeCurve3d> curveOf(const VxDbEntity* entity)
{
  const auto* curve = VxDbCurve::cast(entity);
  VxGeCurve3d* geometry = nullptr;
  if (curve)
    curve->getGelibCurve(geometry);
  return std::unique_ptr<VxGeCurve3d>(geometry);
}
}   // namespace

// An entity with an object id is kept by that id alone, so later reads follow its changes. Without
// an id its curve is copied now, as there is nothing to open later.
VxDbEdgeRef::VxDbEdgeRef(const VxDbEntity* entity)
  : VxDbSubentRef(entity && !entity->objectId().isNull() ? VxDbCompoundObjectId(entity->objectId())
                                                         : VxDbCompoundObjectId(),
                  VxDbSubentId())
{
  if (VxDbSubentRef::isEmpty())
    m_curve = curveOf(entity);
}

VxDbEdgeRef::VxDbEdgeRef(const VxDbCompoundObjectId& entity, const VxDbSubentId& edge, const VxDbSubentId& face,
                         const VxGeCurve3d* curve)
  : VxDbSubentRef(entity, edge), m_face(face), m_curve(curve ? curve->copy() : nullptr)
{}

VxDbEntity* VxDbEdgeRef::createEntity() const
{
  if (!VxDbSubentRef::isEmpty())
    return VxDbSubentRef::createEntity();
  VxDbCurve* made = nullptr;
  if (m_curve)
    vxdbConvertGelibCurveToVxDbCurve(m_curve.get(), made);
  return made;
}

// The stored curve counts only for an empty reference. If a referenced object yields no curve, the
// result is empty and m_curve is not used instead.
std::unique_ptr<VxGeCurve3d> VxDbEdgeRef::presentCurve() const
{
  if (VxDbSubentRef::isEmpty())
    return std::unique_ptr<VxGeCurve3d>(m_curve ? m_curve->copy() : nullptr);
  const std::unique_ptr<VxDbEntity> entity(createEntity());
  return curveOf(entity.get());
}

// --- vertices

VxGePoint3d VxDbVertexRef::point() const
{
  const VxDbAssocObjectInUse inUse(entity().leafId());
  const auto* object = inUse.as<VxDbEntity>();
  if (!object)
    return m_point;
  VxGePoint3d point;
  auto* const extension = static_cast<VxDbAssocPersSubentIdPE*>(object->queryX(VxDbAssocPersSubentIdPE::desc()));
  const auto* place = VxDbPoint::cast(object);
  // A point object is its own vertex. For others a nonzero status from the extension leads to a
  // second try through subentPtr.
  if (place || !extension || extension->getVertexSubentityGeometry(object, subentId(), point))
  {
    const std::unique_ptr<VxDbEntity> part(
      place ? nullptr : object->subentPtr(VxDbFullSubentPath(entity().leafId(), subentId())));
    place = place ? place : VxDbPoint::cast(part.get());
    if (!place)
      return m_point;
    point = place->position();
  }
  VxGeMatrix3d transform;
  // With a block reference that moves by (10,0,0), a leaf point (1,0,0) becomes (11,0,0).
  return entity().isSimple() || entity().getTransform(transform) ? point : point.transformBy(transform);
}

VxDbEntity* VxDbVertexRef::createEntity() const
{
  return isEmpty() ? nullptr : new VxDbPoint(point());
}

// --- faces

VxDbFaceRef::VxDbFaceRef(const VxDbCompoundObjectId& entity, const VxDbSubentId& face, const BODY* body)
  : VxDbSubentRef(entity, face)
{
  ENTITY* copy = nullptr;
  // The copy comes from the modeler, so the deleter returns it there instead of using delete.
  if (body && VxModeler::Base::copyWithOwner(body, copy))
    m_body.reset(static_cast<BODY*>(copy), [](BODY* owned) { VxModeler::Base::deleteEntity(owned); });
}

// --- paths

bool VxDbPathRef::isReferencePath() const
{
  for (const VxDbEdgeRef& edge : m_edges)
    if (edge.entity().isEmpty())
      return false;
  return !m_edges.isEmpty();
}

// The caller owns the entities. With skipEmpty, edges without an entity leave no gap, so positions
// may differ from those in m_edges. Otherwise one such edge discards everything made so far.
ErrorStatus VxDbPathRef::getEntityArray(VxArray<VxDbEntity*>& entities, bool skipEmpty) const
{
  entities.removeAll();
  for (const VxDbEdgeRef& edge : m_edges)
  {
    if (VxDbEntity* entity = edge.createEntity())
      entities.append(entity);
    else if (!skipEmpty)
    {
      for (VxDbEntity* made : entities)
        delete made;
      entities.removeAll();
      return Velt::InvalidInput;
    }
  }
  return Velt::Ok;
}

VxDbEntity* VxDbPathRef::createEntity() const
{
  return m_edges.length() == 1 ? m_edges[0].createEntity() : nullptr;
}

// --- coordinate systems

VxDbCoordSystemRef::VxDbCoordSystemRef(const VxGeMatrix3d& matrix, const VxArray<VxDbSubentRef*>& subents)
  : m_matrix(matrix), m_isValid(true)
{
  // Null entries are kept, so that positions still match those of the given array.
  for (const VxDbSubentRef* subent : subents)
    m_subents.emplace_back(subent ? static_cast<VxDbSubentRef*>(subent->clone()) : nullptr);
}

// The pointers still belong to this object and must not be deleted by the caller.
VxArray<VxDbSubentRef*> VxDbCoordSystemRef::subentRefs() const
{
  VxArray<VxDbSubentRef*> subents;
  for (const auto& subent : m_subents)
    subents.append(subent.get());
  return subents;
}
