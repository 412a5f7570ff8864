/*
 * Keeps the entity of a profile together with paths to the objects or parts of the drawing from
 * which it comes. The set overloads end in one function that replaces entity, paths and faces
 * together, and setEntity releases the previous entity if it is owned. Whether the profile is
 * closed or planar, and its type, are computed on demand in const methods and cached. Code that
 * changes the entity must therefore call forgetShape, and code that changes only the paths
 * resetProfileType.
 */
#include "db3dProfileData.h"

#include "assocActionBody.h"
#include "bodyKinds.h"
#include "db3dProfile.h"
#include "dbOpen.h"
#include "dbPolyline.h"
#include "dbSpline.h"
#include "hostHelpers.h"
#include "kernel/gatewayGeometry.h"

#include <algorithm>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDb3dProfileData)

VxDb3dProfileData::VxDb3dProfileData(VxDbEntity* entity, bool copy)
{
  VxDb3dProfileData::setEntity(entity, copy);
}

VxDb3dProfileData::VxDb3dProfileData(VxDbEntity* entity, const VxDbFullSubentPath& path, bool copy)
{
  set(entity, path, copy);
}

VxDb3dProfileData::VxDb3dProfileData(const VxDb3dProfileData& other) : VxRxObject()
{
  VxDb3dProfileData::operator=(other);
  // A constructed copy does not inherit the permission to delete the source of a part, whereas
  // assignment copies it.
  m_mayDeleteSubent = false;
}

VxDb3dProfileData& VxDb3dProfileData::operator=(const VxDb3dProfileData& other)
{
  if (this == &other)
    return *this;
  nullify();
  // Has to precede the lines below: it clears the cached shape and may put an id into m_paths, and
  // both are then overwritten with the values of the other profile.
  setEntity(other.m_entity, true);
  m_ownsEntity = true;
  m_paths = other.m_paths;
  m_facePaths = other.m_facePaths;
  m_closed = other.m_closed;
  m_planar = other.m_planar;
  m_type = other.m_type;
  m_createdEntity = other.m_createdEntity;
  m_mayDeleteSubent = other.m_mayDeleteSubent;
  return *this;
}

VxDb3dProfileData::~VxDb3dProfileData()
{
  resetEntity();
}

ErrorStatus VxDb3dProfileData::copyFrom(const VxRxObject* source)
{
  const auto* const other = vxrxCast<VxDb3dProfileData>(source);
  if (!other)
    return Velt::InvalidInput;
  VxDb3dProfileData::operator=(*other);
  return Velt::Ok;
}

bool VxDb3dProfileData::operator==(const VxDb3dProfileData& other) const
{
  const auto equal = [](const VxArray<VxDbFullSubentPath>& own, const VxArray<VxDbFullSubentPath>& theirs) {
    return std::equal(own.begin(), own.end(), theirs.begin(), theirs.end());
  };
  // Compares where the profiles come from, not their geometry. A profile without paths, such as
  // one of an entity outside a drawing, equals nothing, not even itself.
  return m_entity && other.m_entity && !m_paths.isEmpty() && equal(m_paths, other.m_paths) &&
         equal(m_facePaths, other.m_facePaths);
}

// --- the entity

void VxDb3dProfileData::setEntity(VxDbEntity* entity, bool copy)
{
  // Read from the original before anything else, since a clone is not in the drawing and has no
  // id, and resetEntity may close or delete the original.
  const VxDbObjectId id = entity ? entity->objectId() : VxDbObjectId();
  VxDbEntity* const next = copy && entity ? VxDbEntity::cast(entity->clone()) : entity;
  // Setting the entity that is already held must not release it.
  if (next != m_entity)
    resetEntity();
  m_entity = next;
  // Without a copy the flag keeps its value, so a caller that only lends the entity has to clear
  // it with setIsOwnerOfEntity.
  if (copy && entity)
    m_ownsEntity = true;
  setOriginalEntityId(id);
  forgetShape();
}

void VxDb3dProfileData::resetEntity()
{
  // Only an owned entity is released. The flag itself is not reset and applies to the next entity
  // too.
  if (m_ownsEntity)
    vxdbCloseOrDelete(m_entity);
  m_entity = nullptr;
}

void VxDb3dProfileData::nullify()
{
  resetEntity();
  m_paths.removeAll();
  m_facePaths.removeAll();
  m_createdEntity = VxDbObjectId();
  forgetShape();
  m_kelEntity = nullptr;
  forgetEdges();
}

void VxDb3dProfileData::forgetShape()
{
  m_closed.reset();
  m_planar.reset();
  resetProfileType();
}

// --- the parts

namespace {

VxArray<VxDbFullSubentPath> listOf(const VxDbFullSubentPath& path, bool isThere)
{
  VxArray<VxDbFullSubentPath> list;
  // A path without object ids leads nowhere and is dropped, so that an empty list reliably means
  // that no source is known.
  if (isThere && !path.objectIds().isEmpty())
    list.append(path);
  return list;
}

}   // namespace

void VxDb3dProfileData::set(VxDbEntity* entity, const VxDbFullSubentPath& path, bool copy)
{
  set(entity, listOf(path, true), VxArray<VxDbFullSubentPath>(), copy);
}

void VxDb3dProfileData::set(VxDbEntity* entity, const VxDbFullSubentPath& edge, const VxDbFullSubentPath& face,
                            bool copy)
{
  set(entity, listOf(edge, !edge.subentId().isNull()), listOf(face, !face.subentId().isNull()), copy);
}

void VxDb3dProfileData::set(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>& paths, bool copy)
{
  set(entity, paths, VxArray<VxDbFullSubentPath>(), copy);
}

void VxDb3dProfileData::set(VxDbEntity* entity, const VxArray<VxDbFullSubentPath>& paths,
                            const VxArray<VxDbFullSubentPath>& faces, bool copy)
{
  // The arguments may be the profile's own arrays.
  const VxArray<VxDbFullSubentPath> newPaths = paths, newFaces = faces;
  // Emptied before setEntity, which can then enter the id of the new entity.
  m_paths.removeAll();
  m_facePaths.removeAll();
  setEntity(entity, copy);
  // If no paths are given, the id entered by setEntity remains as the only path.
  if (!newPaths.isEmpty())
    m_paths = newPaths;
  // Faces belong to paths by index, so a list of another length is ignored: two edges with one
  // face leave no faces.
  if (newFaces.length() == m_paths.length())
    m_facePaths = newFaces;
  forgetShape();
}

void VxDb3dProfileData::setSubentPathArray(const VxArray<VxDbFullSubentPath>& paths)
{
  m_paths = paths;
  // The closed and planar results depend on the entity, which stays the same, so only the type is
  // forgotten.
  resetProfileType();
}

VxDbObjectId VxDb3dProfileData::originalEntityId() const
{
  return m_paths.isEmpty() ? VxDbObjectId() : m_paths.first().leafId();
}

void VxDb3dProfileData::setOriginalEntityId(const VxDbObjectId& id)
{
  // Never replaces existing paths, so a reference to a part survives when the entity is exchanged
  // for another shape.
  if (m_paths.isEmpty() && !id.isNull())
    m_paths.append(VxDbFullSubentPath(id, VxDbSubentId()));
}

namespace {

VxDb3dProfileData::Profile3dType typeOf(const VxDbFullSubentPath& path)
{
  // A path without objects is handled like one without a subentity and counts as an entity.
  switch (path.objectIds().isEmpty() ? VxDb::kNullSubentType : path.subentId().type())
  {
  case VxDb::kFaceSubentType: return VxDb3dProfileData::kFace;
  case VxDb::kVertexSubentType: return VxDb3dProfileData::kVertex;
  case VxDb::kEdgeSubentType: break;
  default: return VxDb3dProfileData::kEntity;
  }
  const VxRxClass* const owner = path.leafId().objectClass();
  if (path.subentId().index() == 0 || !owner)
    return VxDb3dProfileData::kEntity;
  // Edges of bodies and segments of polylines have types of their own. An edge of any other
  // object, such as a circle, stands for the whole entity.
  if (bodyKindOfClass(owner) != BodyKind::None)
    return VxDb3dProfileData::kEdge;
  const bool isPolyline = owner->isDerivedFrom(VxDbPolyline::desc()) || owner->isDerivedFrom(VxDb2dPolyline::desc()) ||
                          owner->isDerivedFrom(VxDb3dPolyline::desc());
  return isPolyline ? VxDb3dProfileData::kPolylineEdge : VxDb3dProfileData::kEntity;
}

}   // namespace

// A face or vertex among the parts decides the type. If edges are of different kinds, the profile counts as an entity.
VxDb3dProfileData::Profile3dType VxDb3dProfileData::profileType() const
{
  if (m_type != kNotComputed)
    return m_type;
  m_type = kEntity;
  for (int i = 0; i < m_paths.length(); ++i)
  {
    const Profile3dType type = typeOf(m_paths[i]);
    if (type == kFace || type == kVertex)
      return m_type = type;
    if (m_paths[i].objectIds().isEmpty())
      return m_type = kEntity;
    // The first part sets the type and a different one later turns it into kEntity, which then
    // stays unless a face or vertex follows. An edge, a polyline edge and another edge thus give
    // kEntity.
    m_type = i == 0 || type == m_type ? type : kEntity;
  }
  return m_type;
}

// --- its shape

bool VxDb3dProfileData::isClosed() const
{
  return isClosed(VxGeTol(VxDbKel::resabs()));
}

bool VxDb3dProfileData::isClosed(const VxGeTol& tol) const
{
  // Regions, surfaces and points count as closed. For a curve, the distance of its end points
  // decides, and its own isClosed is asked only if it cannot supply both points.
  if (!m_closed && m_entity)
  {
    const BodyKind kind = bodyKindOf(m_entity);
    const VxDbCurve* const curve = VxDbCurve::cast(m_entity);
    VxGePoint3d start, end;
    if (kind == BodyKind::Region || kind == BodyKind::Surface || VxDbPoint::cast(m_entity))
      m_closed = true;
    else if (getEndPoints(start, end))
      m_closed = start.isEqualTo(end, tol);
    else if (curve)
      m_closed = curve->isClosed();
  }
  return m_closed.value_or(false);
}

bool VxDb3dProfileData::isPlanar() const
{
  if (!m_planar && m_entity)
  {
    const BodyKind kind = bodyKindOf(m_entity);
    // The qualified call uses the version of this class for regions and surfaces, even if a
    // derived class overrides planarity(). Other entities get the override.
    m_planar = kind == BodyKind::Region || kind == BodyKind::Surface ? VxDb3dProfileData::planarity() : planarity();
  }
  return m_planar.value_or(VxDb::kNonPlanar) != VxDb::kNonPlanar;
}

VxDb::Planarity VxDb3dProfileData::planarity() const
{
  VxGePlane plane;
  if (!m_planar && m_entity)
    m_planar = planarity(plane);
  return m_planar.value_or(VxDb::kNonPlanar);
}

VxDb::Planarity VxDb3dProfileData::planarity(VxGePlane& plane) const
{
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  if (m_entity)
    m_entity->getPlane(plane, planarity);
  return planarity;
}

bool VxDb3dProfileData::getEndPoints(VxGePoint3d& start, VxGePoint3d& end) const
{
  const VxDbCurve* const curve = VxDbCurve::cast(m_entity);
  // The getters return zero on success, so true means that both points are filled.
  return curve && !curve->getStartPoint(start) && !curve->getEndPoint(end);
}

// --- what was made from it

void VxDb3dProfileData::setCreatedEntityId(const VxDbObjectId& id)
{
  // A merged profile passes the id on to its sources and keeps none itself. Sources that were
  // merged in turn do the same.
  if (m_mergedFrom.isEmpty())
    m_createdEntity = id;
  for (VxDb3dProfileData* const source : m_mergedFrom)
    source->setCreatedEntityId(id);
}

bool VxDb3dProfileData::isOkToDeleteCreationGeometry() const
{
  const VxDbObjectId id = originalEntityId();
  // Without a source in the drawing there is nothing to protect.
  if (id.isNull())
    return true;
  // Deleting the source of a part would remove the whole object, so this needs explicit
  // permission.
  if (isSubent() && !m_mayDeleteSubent)
    return false;
  if (bodyKindOfClass(id.objectClass()) == BodyKind::Solid)
    return false;
  const VxDbObjectPointer<VxDbEntity> source(id);
  VxArray<VxDbObjectId> readers;
  if (source)
    VxDbAssocActionBody::getActionBodiesOnObject(source.object(), true, false, nullptr, nullptr, &readers);
  // A surface action that still reads the source forbids deletion. If nothing reads it, the list
  // is empty and none_of gives true.
  return std::none_of(readers.begin(), readers.end(), [](const VxDbObjectId& reader) {
    return isObjectOfClass(reader, L"VxDbAssocSurfaceActionBody");
  });
}

// Lets the user edit a smooth spline by fit points instead of control points.
void VxDb3dProfileData::convertCVSpline()
{
  VxDbSpline* const spline = VxDbSpline::cast(m_entity);
  VxGeCurve3d* curve = nullptr;
  // A spline with an object id is in a drawing and is left alone.
  if (!spline || spline->type() != VxDbSpline::kControlPoints || !spline->objectId().isNull() ||
      spline->getGelibCurve(curve))
    return;
  // The curve is a new object, which is owned from here on.
  const std::unique_ptr<VxGeCurve3d> owner(curve);
  VxArray<double> kinks;
  const bool isSpline = curve->type() == VxGe::kSplineEnt3d;
  // The type test comes first because it makes the cast valid. A spline with a break in its
  // tangent direction keeps its control points; if no breaks are found, it is converted.
  if (!isSpline || !static_cast<VxGeNurbCurve3d*>(curve)->getParamsOfG1Discontinuity(kinks) || kinks.isEmpty())
    spline->setType(VxDbSpline::kFitPoints);
}

void VxDb3dProfileData::showHighlighted(bool on) const
{
  const auto show = [on](const VxDbEntity& entity, const VxDbFullSubentPath& path, bool all) {
    on ? entity.highlight(path, all) : entity.unhighlight(path, all);
  };
  // The source in the drawing takes precedence over the profile's own entity, which may be a copy
  // that is not displayed. A non-null id implies at least one path, so first() is valid; of
  // several parts, only the first is shown.
  if (const VxDbObjectId id = originalEntityId(); !id.isNull())
  {
    if (const VxDbObjectPointer<VxDbEntity> source(id); source)
      show(*source.object(), isSubent() ? m_paths.first() : VxDbFullSubentPath(), true);
  }
  else if (m_entity && !m_entity->objectId().isNull())
    show(*m_entity, {}, false);
}

void VxDb3dProfileData::highlight() const
{
  showHighlighted(true);
}

void VxDb3dProfileData::unhighlight() const
{
  showHighlighted(false);
}

// --- conversion from and to the public class

VxDb3dProfileData* VxDb3dProfileData::profileData(const VxDb3dProfile* profile)
{
  // The profile remains the owner of the result.
  return profile ? profile->m_data.get() : nullptr;
}

void VxDb3dProfileData::assignTo(VxDb3dProfile* profile)
{
  // Passes ownership of this object to the profile and deletes the profile's former data, so it
  // must be on the heap and have no other owner. Without the comparison, resetting to the same
  // pointer would delete this object and leave the profile with a dangling pointer.
  if (profile && profile->m_data.get() != this)
    profile->m_data.reset(this);
}
