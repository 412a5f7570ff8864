// The public entity: every operation goes to the implementation.

#include "dbEntity.h"

#include "dbImpEntity.h"
#include "dbReactor.h"
#include "dbUnits.h"
#include "vxStatusOf.h"

VXDB_DEFINE_CLASS(VxDbEntity)

VxDbEntity::VxDbEntity() = default;
VxDbEntity::VxDbEntity(VxDbSystemInternals* none) : VxDbObject(none)
{}

// The cast is unchecked, so an entity must have been built with an implementation derived from
// VxDbImpEntity; with another kind, calls through this pointer have undefined behaviour.
VxDbImpEntity* VxDbEntity::impEntity() const
{
  return static_cast<VxDbImpEntity*>(imp());
}

// --- properties

VxCmColor VxDbEntity::color() const
{
  // Getters that return a value call the implementation directly; with no status to return,
  // whatever it throws goes on to the caller.
  return impEntity()->color();
}

UInt16 VxDbEntity::colorIndex() const
{
  return impEntity()->colorIndex();
}

VxCmEntityColor VxDbEntity::entityColor() const
{
  // Derived from the full colour on each call, so there is no second value to keep in step.
  return impEntity()->color().entityColor();
}

Velt::ErrorStatus VxDbEntity::setColor(const VxCmColor& color, bool doSubents, VxDbDatabase* database)
{
  // The call is handed to vxStatusOf as a lambda, and what vxStatusOf returns is the status the
  // caller gets. The lambda captures the parameters by reference, so it must run before this
  // method returns and must not be kept. The other operations that return a status have the same
  // form.
  return vxStatusOf([&] { return impEntity()->setColor(color, doSubents, database); });
}

Velt::ErrorStatus VxDbEntity::setColorIndex(UInt16 index, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setColorIndex(index, doSubents); });
}

VxDbObjectId VxDbEntity::layerId() const
{
  return impEntity()->layerId();
}

Velt::ErrorStatus VxDbEntity::setLayer(const VxDbObjectId& id, bool doSubents, bool allowHidden)
{
  return vxStatusOf([&] { return impEntity()->setLayer(id, doSubents, allowHidden); });
}

VxDbObjectId VxDbEntity::linetypeId() const
{
  return impEntity()->linetypeId();
}

Velt::ErrorStatus VxDbEntity::setLinetype(const VxDbObjectId& id, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setLinetype(id, doSubents); });
}

double VxDbEntity::linetypeScale() const
{
  return impEntity()->linetypeScale();
}

Velt::ErrorStatus VxDbEntity::setLinetypeScale(double scale, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setLinetypeScale(scale, doSubents); });
}

VxDb::LineWeight VxDbEntity::lineWeight() const
{
  return impEntity()->lineWeight();
}

Velt::ErrorStatus VxDbEntity::setLineWeight(VxDb::LineWeight weight, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setLineWeight(weight, doSubents); });
}

VxString VxDbEntity::plotStyleName() const
{
  return impEntity()->plotStyleName();
}

// The name goes on as a raw pointer, so it must stay valid until the call returns.
Velt::ErrorStatus VxDbEntity::setPlotStyleName(const wchar_t* name, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setPlotStyleName(name, doSubents); });
}

VxCmTransparency VxDbEntity::transparency() const
{
  return impEntity()->transparency();
}

Velt::ErrorStatus VxDbEntity::setTransparency(const VxCmTransparency& transparency, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setTransparency(transparency, doSubents); });
}

VxDb::Visibility VxDbEntity::visibility() const
{
  return impEntity()->visibility();
}

Velt::ErrorStatus VxDbEntity::setVisibility(VxDb::Visibility visibility, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setVisibility(visibility, doSubents); });
}

VxDbObjectId VxDbEntity::materialId() const
{
  return impEntity()->materialId();
}

Velt::ErrorStatus VxDbEntity::setMaterial(const VxDbObjectId& id, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setMaterial(id, doSubents); });
}

// The name is passed on as it is, without being turned into an id here, so both overloads need
// their counterpart in the implementation.
Velt::ErrorStatus VxDbEntity::setMaterial(const wchar_t* name, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setMaterial(name, doSubents); });
}

Velt::ErrorStatus VxDbEntity::setMaterialMapper(const VxGiMapper& mapper, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setMaterialMapper(mapper, doSubents); });
}

// The source is passed on as a public entity, not as its implementation, and without a null check
// at this level.
Velt::ErrorStatus VxDbEntity::setPropertiesFrom(const VxDbEntity* source, bool doSubents)
{
  return vxStatusOf([&] { return impEntity()->setPropertiesFrom(source, doSubents); });
}

// --- shape

static void (*transformHook)(VxDbEntity*, const VxGeMatrix3d&) = nullptr;

// One slot serves all entities: a new hook replaces the one before, and null turns the calls off.
// The earlier hook is not returned, so a caller that wants to restore it must remember it.
void vxdbSetTransformHook(void (*hook)(VxDbEntity*, const VxGeMatrix3d&))
{
  transformHook = hook;
}

Velt::ErrorStatus VxDbEntity::transformBy(const VxGeMatrix3d& matrix)
{
  // The hook runs first, so it sees the entity before the matrix is applied. It is called even
  // when the transformation then fails, so the call is no proof of a change. It also runs outside
  // vxStatusOf.
  if (transformHook)
    transformHook(this, matrix);
  return vxStatusOf([&] { return impEntity()->transformBy(matrix); });
}

// The copy parameter is a reference to the caller's own pointer, which the implementation can set.
// Unlike transformBy, this method does not call the transform hook.
Velt::ErrorStatus VxDbEntity::getTransformedCopy(const VxGeMatrix3d& matrix, VxDbEntity*& copy) const
{
  return vxStatusOf([&] { return impEntity()->getTransformedCopy(matrix, copy); });
}

void VxDbEntity::getEcs(VxGeMatrix3d& matrix) const
{
  impEntity()->getEcs(matrix);
}

// The array goes on without being cleared, so entries already in it are still there when the
// implementation starts.
Velt::ErrorStatus VxDbEntity::explode(VxDbVoidPtrArray& entities) const
{
  return vxStatusOf([&] { return impEntity()->explode(entities); });
}

Velt::ErrorStatus VxDbEntity::getPlane(VxGePlane& plane, VxDb::Planarity& planarity) const
{
  return vxStatusOf([&] { return impEntity()->getPlane(plane, planarity); });
}

bool VxDbEntity::isPlanar() const
{
  return impEntity()->isPlanar();
}

// Reduces the status of getGeomExtents to yes or no. Where the reason for a failure matters, call
// getGeomExtents instead; after false, do not rely on the extents.
bool VxDbEntity::bounds(VxDbExtents& extents) const
{
  return getGeomExtents(extents) == Velt::Ok;
}

Velt::ErrorStatus VxDbEntity::getGeomExtents(VxDbExtents& extents) const
{
  return vxStatusOf([&] { return impEntity()->geomExtents(extents); });
}

// Only this entity's implementation is asked. The other one is passed as a public entity, so the
// answer for the pair depends on what this side does with it.
Velt::ErrorStatus VxDbEntity::intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                            Int64 thisMarker, Int64 otherMarker) const
{
  return vxStatusOf([&] { return impEntity()->intersectWith(other, type, points, thisMarker, otherMarker); });
}

Velt::ErrorStatus VxDbEntity::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                            const VxGePlane& projectionPlane, VxGePoint3dArray& points,
                                            Int64 thisMarker, Int64 otherMarker) const
{
  return vxStatusOf(
    [&] { return impEntity()->intersectWith(other, type, projectionPlane, points, thisMarker, otherMarker); });
}

// --- parts

VxDbEntity* VxDbEntity::subentPtr(const VxDbFullSubentPath& path) const
{
  return impEntity()->subentPtr(path);
}

// The count and the paths are references, so the implementation writes straight into the caller's
// variables. Check the status before using them.
Velt::ErrorStatus VxDbEntity::getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick,
                                                       const VxGeMatrix3d& view, int& count, VxDbFullSubentPath*& paths,
                                                       int insertCount, const VxDbObjectId* inserts) const
{
  return vxStatusOf([&] {
    return impEntity()->getSubentPathsAtGsMarker(type, marker, pick, view, count, paths, insertCount, inserts);
  });
}

Velt::ErrorStatus VxDbEntity::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers) const
{
  return vxStatusOf([&] { return impEntity()->getGsMarkersAtSubentPath(path, markers); });
}

Velt::ErrorStatus VxDbEntity::getSubentClassId(const VxDbFullSubentPath& path, GUID* id) const
{
  return vxStatusOf([&] { return impEntity()->getSubentClassId(path, id); });
}

Velt::ErrorStatus VxDbEntity::getSubentPathGeomExtents(const VxDbFullSubentPath& path, VxDbExtents& extents) const
{
  return vxStatusOf([&] { return impEntity()->getSubentPathGeomExtents(path, extents); });
}

// One status covers the whole array, so the caller cannot tell from it which path failed.
Velt::ErrorStatus VxDbEntity::deleteSubentPaths(const VxArray<VxDbFullSubentPath>& paths)
{
  return vxStatusOf([&] { return impEntity()->deleteSubentPaths(paths); });
}

// Unlike transformBy, this does not call the transform hook, so a hook cannot be relied on to see
// every change of shape.
Velt::ErrorStatus VxDbEntity::transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths,
                                                     const VxGeMatrix3d& matrix)
{
  return vxStatusOf([&] { return impEntity()->transformSubentPathsBy(paths, matrix); });
}

Velt::ErrorStatus VxDbEntity::highlight(const VxDbFullSubentPath& path, bool all) const
{
  return vxStatusOf([&] { return impEntity()->highlight(path, all); });
}

Velt::ErrorStatus VxDbEntity::unhighlight(const VxDbFullSubentPath& path, bool all) const
{
  return vxStatusOf([&] { return impEntity()->unhighlight(path, all); });
}

// --- snaps and grips

Velt::ErrorStatus VxDbEntity::getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                             const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                             const VxGeMatrix3d& insertion) const
{
  return vxStatusOf(
    [&] { return impEntity()->getOsnapPoints(mode, marker, pick, last, view, points, geomIds, insertion); });
}

// Two overloads share this name: here grips come as pointers to grip objects, in the next one as
// points with two integer arrays. Each asks the implementation's overload of the same form, with
// no fallback from one to the other at this level.
Velt::ErrorStatus VxDbEntity::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                            const VxGeVector3d& viewDir, int flags) const
{
  return vxStatusOf([&] { return impEntity()->getGripPoints(grips, viewUnit, gripSize, viewDir, flags); });
}

Velt::ErrorStatus VxDbEntity::getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes,
                                            VxArray<int>& geomIds) const
{
  return vxStatusOf([&] { return impEntity()->getGripPoints(points, snapModes, geomIds); });
}

// The element type of the first array picks the overload: void pointers here, integers in the
// next. In the implementation the operation is named moveGripPoints, without the At.
Velt::ErrorStatus VxDbEntity::moveGripPointsAt(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  return vxStatusOf([&] { return impEntity()->moveGripPoints(appData, offset, flags); });
}

Velt::ErrorStatus VxDbEntity::moveGripPointsAt(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  return vxStatusOf([&] { return impEntity()->moveGripPoints(indices, offset); });
}

Velt::ErrorStatus VxDbEntity::getStretchPoints(VxGePoint3dArray& points) const
{
  return vxStatusOf([&] { return impEntity()->getStretchPoints(points); });
}

Velt::ErrorStatus VxDbEntity::moveStretchPointsAt(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  return vxStatusOf([&] { return impEntity()->moveStretchPoints(indices, offset); });
}

void VxDbEntity::gripStatus(VxDb::GripStat status)
{
  impEntity()->gripStatus(status);
}

Velt::ErrorStatus VxDbEntity::getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                               VxGeVector3d& xAxis) const
{
  return vxStatusOf([&] { return impEntity()->getGripEntityUCS(appData, normal, origin, xAxis); });
}

Velt::ErrorStatus VxDbEntity::getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                                        double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                                        int flags) const
{
  return vxStatusOf(
    [&] { return impEntity()->getGripPointsAtSubentPath(path, grips, viewUnit, gripSize, viewDir, flags); });
}

// The paths and the application data are separate arrays, and their lengths are not compared here.
Velt::ErrorStatus VxDbEntity::moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths,
                                                          const VxArray<void*>& appData, const VxGeVector3d& offset,
                                                          int flags)
{
  return vxStatusOf([&] { return impEntity()->moveGripPointsAtSubentPaths(paths, appData, offset, flags); });
}

void VxDbEntity::subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path)
{
  impEntity()->subentGripStatus(status, path);
}

void VxDbEntity::dragStatus(VxDb::DragStat status)
{
  impEntity()->dragStatus(status);
}

bool VxDbEntity::cloneMeForDragging() const
{
  return impEntity()->cloneMeForDragging();
}

bool VxDbEntity::hideMeForDragging() const
{
  return impEntity()->hideMeForDragging();
}

// --- display

bool VxDbEntity::usesGraphicsCache() const
{
  // Answered here without asking the implementation, so a change there has no effect on it.
  return false;
}

void VxDbEntity::list() const
{
  // Must be a named object: it lives until the end of the method and so spans the call to list,
  // while an unnamed temporary would be gone before it.
  const VxDbUnitsInTexts units(database());
  impEntity()->list();
}

const wchar_t* VxDbEntity::descriptionText() const
{
  // Only the pointer is returned, not a copy of the text, so how long it stays valid is up to the
  // implementation.
  return impEntity()->descriptionText();
}

void VxDbEntity::saveAs(VxGiWorldDraw* draw, int type) const
{
  impEntity()->saveAs(draw, type);
}

void VxDbEntity::recordGraphicsModified(bool modified)
{
  impEntity()->recordGraphicsModified(modified);
}
