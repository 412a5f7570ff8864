// Grips of surfaces, highlighting, and deletion of faces and edges. A plain surface has one grip, in its middle, which
// moves it. A surface that was made by an action has the grips of that action; drags of these are stored until the action
// is next evaluated.

#include "assoc/dbAssocSurfaceActionBody.h"
#include "assocDrag.h"
#include "dbImpSurface.h"
#include "dbOpen.h"
#include "dbPlaneSurface.h"
#include "giGrip.h"
#include "nurbs/dbNurbSurface.h"

using Velt::ErrorStatus;
using SurfaceAction = VxDbObjectPointer<VxDbAssocSurfaceActionBody>;
using Action = VxDbObjectPointer<VxDbAssocAction>;

namespace {

// Returns the centre of the surface's extents. Nothing if it has no shape.
std::optional<VxGePoint3d> middleOf(VxDbImpSurface& surface)
{
  VxDbExtents extents;
  if (surface.isNull() || surface.geomExtents(extents))
    return std::nullopt;
  return extents.minPoint() + (extents.maxPoint() - extents.minPoint()) * 0.5;
}

// Returns the body of the action that made the surface. Null for kinds that store profiles: they have their own grips.
VxDbObjectId makerOf(const VxDbImpSurface& surface)
{
  const VxRxClass* const kind = surface.self()->isA();
  const bool keepsNothing =
    kind == VxDbSurface::desc() || kind == VxDbNurbSurface::desc() || kind == VxDbPlaneSurface::desc();
  return keepsNothing ? VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(surface.self(), true, false)
                      : VxDbObjectId();
}

// Returns the action that made the surface. Null if there is none or if it does not belong to surfaces.
VxDbObjectId actionOf(const VxDbImpSurface& surface)
{
  const SurfaceAction maker(makerOf(surface));
  return maker ? maker->parentAction() : VxDbObjectId();
}

}   // namespace

// --- getting grips

ErrorStatus VxDbImpSurface::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                          const VxGeVector3d& viewDir, int flags)
{
  if (const SurfaceAction maker(makerOf(*this)); maker)
    return maker->getGripPoints(grips, viewUnit, gripSize, viewDir, flags);
  if (const std::optional<VxGePoint3d> middle = middleOf(*this))
  {
    grips.append(new VxDbGripData);
    grips.last()->point = *middle;
    grips.last()->flags = flags == VxDbGripData::kPointsOnly ? 0 : UInt32(VxDbGripData::kMoves);
  }
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds)
{
  if (originalObjectDatabase())
    if (const SurfaceAction maker(makerOf(*this)); maker)
      return maker->getGripPoints(points, snapModes, geomIds);
  if (const std::optional<VxGePoint3d> middle = middleOf(*this))
    points.append(*middle);
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                             VxGeVector3d& xAxis)
{
  const SurfaceAction maker(makerOf(*this));
  return maker ? maker->getGripEntityUCS(appData, normal, origin, xAxis)
               : VxDbImpModelerGeometry::getGripEntityUCS(appData, normal, origin, xAxis);
}

void VxDbImpSurface::gripStatus(VxDb::GripStat status)
{
  const SurfaceAction maker(makerOf(*this));
  maker ? maker->gripStatus(status) : VxDbImpModelerGeometry::gripStatus(status);
}

// --- moving grips

ErrorStatus VxDbImpSurface::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  const Action action(actionOf(*this));
  if (!action)
    return VxDbImpModelerGeometry::moveGripPoints(appData, offset, flags);
  VxDbAssocDeferUpdateDragData::addDragData(action.object(), appData, offset, flags);
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  const Action action(actionOf(*this));
  if (!action)
    return VxDbImpModelerGeometry::moveGripPoints(indices, offset);
  VxDbAssocDeferUpdateDragData::addDragData(action.object(), indices, offset, false);
  return Velt::Ok;
}

ErrorStatus VxDbImpSurface::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  const Action action(actionOf(*this));
  if (!action)
    return VxDbImpModelerGeometry::moveStretchPoints(indices, offset);
  VxDbAssocDeferUpdateDragData::addDragData(action.object(), indices, offset, true);
  return Velt::Ok;
}

// --- highlighting. The entities from which an action makes the surface are highlighted with it, but only once if highlight
// is called repeatedly.

ErrorStatus VxDbImpSurface::highlight(const VxDbFullSubentPath& path, bool all)
{
  constexpr int kInputStyle = 2;
  VxArray<VxDbObjectId> inputs;
  const SurfaceAction maker(VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(self(), true, true));
  if (maker && !maker->isSemiAssociative())
    VxDbImpAssocActionBody::getAllInputEntitiesToHighlight(self(), false, inputs);
  for (const VxDbObjectId& input : inputs)
    if (const VxDbObjectPointer<VxDbEntity> entity(input); entity && !m_highlightedInputs.contains(input))
    {
      entity->pushHighlight(VxDbFullSubentPath(input, VxDbSubentId()), kInputStyle);
      m_highlightedInputs.append(input);
    }
  return VxDbImpModelerGeometry::highlight(path, all);
}

ErrorStatus VxDbImpSurface::unhighlight(const VxDbFullSubentPath& path, bool all)
{
  for (const VxDbObjectId& input : m_highlightedInputs)
    if (const VxDbObjectPointer<VxDbEntity> entity(input); entity)
      entity->popHighlight(VxDbFullSubentPath(input, VxDbSubentId()));
  m_highlightedInputs.removeAll();
  return VxDbImpModelerGeometry::unhighlight(path, all);
}

// --- parts

VxDbEntity* VxDbImpSurface::subentPtr(const VxDbFullSubentPath& path)
{
  const int type = path.subentId().type();
  const bool isPart = type == VxDb::kFaceSubentType || type == VxDb::kEdgeSubentType || type == VxDb::kVertexSubentType;
  return isPart ? VxDbImpModelerGeometry::subentPtr(path) : nullptr;
}

// Deletes faces and edges by erasing the actions that made them. Those that no action made stay.
ErrorStatus VxDbImpSurface::deleteSubentPaths(const VxArray<VxDbFullSubentPath>& paths)
{
  VxArray<VxDbObjectId> makers, found, edits;
  for (const VxDbFullSubentPath& path : paths)
  {
    const int type = path.subentId().type();
    if ((type == VxDb::kFaceSubentType || type == VxDb::kEdgeSubentType) &&
        !VxDbAssocSurfaceActionBody::findActionsThatAffectedTopologicalSubentity(self(), path.subentId(), found))
      makers.append(found);
  }
  if (makers.isEmpty())
    return Velt::Ok;
  if (const ErrorStatus status =
        VxDbAssocActionBodyUtils::getModificationActionBodiesOnObject(self(), edits, true, true))
    return status;
  for (int i = edits.length() - 1; i >= 0; --i)
  {
    const VxDbObjectId id = VxDbAssocActionBody::parentAction(edits[i]);
    if (!makers.contains(id))
      continue;
    if (const Action action(id, VxDb::kForWrite); action)
      action->erase();
  }
  return Velt::Ok;
}

// --- closing

ErrorStatus VxDbImpSurface::subClose()
{
  const bool checksNaming = hasNamingCheckMark();
  if (const ErrorStatus status = VxDbImpModelerGeometry::subClose())
    return status;
  if (isModifyingWriteClose() && database())
  {
    revisionGuid().enable(self(), true);
    revisionGuid().generateDifferent(self());
  }
  if (checksNaming)
    insureNamingDataOnClose();
  return Velt::Ok;
}
