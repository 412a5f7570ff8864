// While a NURBS surface shows its control points, each of them is a grip and a part that can be selected.

#include "dbImpNurbSurface.h"
#include "dbNurbSurfaceCVGrip.h"
#include "hostHelpers.h"
#include "kelBase.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

// Shared by all surfaces, because a drag moves copies, and each of them would otherwise report the
// failure anew.
bool hasToldOfFailure = false;   // the user has been told of a failure in the current drag

}   // namespace

// --- getting grips

void VxDbImpNurbSurface::addCvGrip(const VxGePoint3d& point, const VxDbSubentId& id, int u, int v, int flags,
                                   VxArray<VxDbGripData*>& grips)
{
  grips.append(new VxDbGripData);
  grips.last()->point = point;
  // cvGripOf knows these objects by their address, which must not change while the grip is shown.
  // Each is therefore held by a pointer of its own, as the vector moves its elements when it
  // grows.
  if (flags != VxDbGripData::kPointsOnly)
    m_cvGrips->push_back(std::make_unique<VxDbNurbSurfaceCVGrip>(*grips.last(), id, u, v));
}

ErrorStatus VxDbImpNurbSurface::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                              const VxGeVector3d& viewDir, int flags)
{
  int uCount = 0, vCount = 0;
  Points points;
  // False asks for the surface's own rows, since the indices kept in the grips go to
  // setControlPointAt. Points run along v first: with 3 in v, point 7 has u = 2 and v = 1.
  if (m_showsHull && !getControlPoints(uCount, vCount, points, false))
    for (int i = 0; i < points.length(); ++i)
      addCvGrip(points[i], controlPointId(i / vCount, i % vCount), i / vCount, i % vCount, flags, grips);
  return VxDbFiledByList::getGripPoints(grips, viewUnit, gripSize, viewDir, flags);
}

ErrorStatus VxDbImpNurbSurface::getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                                          double, int, const VxGeVector3d&, int flags)
{
  const VxDbSubentId& id = path.subentId();
  int u = 0, v = 0;
  VxGePoint3d point;
  controlPointOf(id, u, v);
  if (m_showsHull && id.type() == VxDb::kVertexSubentType && !getControlPointAt(u, v, point, false))
    addCvGrip(point, id, u, v, flags, grips);
  return Velt::Ok;
}

void VxDbImpNurbSurface::gripStatus(VxDb::GripStat status)
{
  if (status == VxDb::kGripsToBeDeleted)
    m_cvGrips->clear();
}

void VxDbImpNurbSurface::subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path)
{
  if (status != VxDb::kGripsToBeDeleted)
    return;
  const auto gone = std::find_if(m_cvGrips->begin(), m_cvGrips->end(),
                                 [&](const auto& grip) { return grip->subentId() == path.subentId(); });
  if (gone != m_cvGrips->end())
    m_cvGrips->erase(gone);
}

// --- moving grips

// A drag is shown on copies, which are moved by the grips of their original.
VxDbObject* VxDbImpNurbSurface::clone()
{
  VxDbObject* const copy = VxDbFiledByList::clone();
  if (VxDbNurbSurface* const surface = VxDbNurbSurface::cast(copy))
  {
    // The copy refers to these grips only weakly. They stay owned by the original and can go while
    // the copy lives.
    surface->imp()->m_gripsOfOriginal = m_cvGrips;
    surface->imp()->m_isCopy = true;
  }
  return copy;
}

const VxDbNurbSurfaceCVGrip* VxDbImpNurbSurface::cvGripOf(const void* appData) const
{
  // appData is compared and not read, so it may also be the pointer of a grip of another kind.
  for (const std::shared_ptr<CvGrips>& grips : {m_cvGrips, m_gripsOfOriginal.lock()})
    if (grips)
      for (const auto& grip : *grips)
        if (grip.get() == appData)
          return grip.get();
  return nullptr;
}

// Moves a control point from where it was when its grip appeared. If that fails, the point stays, and the user is told
// once in each drag.
void VxDbImpNurbSurface::moveCvGrip(const VxDbNurbSurfaceCVGrip& grip, const VxGeMatrix3d& matrix)
{
  // Turns error output off and keeps the former setting, which must be put back before the early
  // return below.
  const bool reports = VxModeler::outputErrorString(false);
  // The matrix is applied to the stored point, so moves do not add up: offsets of 1 and then 3
  // leave the control point 3 away and not 4.
  const ErrorStatus status = setControlPointAt(grip.u(), grip.v(), matrix * grip.point());
  VxModeler::outputErrorString(reports);
  if (!status || hasToldOfFailure)
    return;
  hasToldOfFailure = true;
  if (VeltInternalServices* const services = hostInternalServices())
    services->nurbsEditNotice();
}

ErrorStatus VxDbImpNurbSurface::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  // The base class gets just the grips that are not control points, and is not called when there
  // are none. A control point that fails to move does not change the status.
  VxArray<void*> others;
  for (void* const one : appData)
    if (const VxDbNurbSurfaceCVGrip* const grip = cvGripOf(one))
      moveCvGrip(*grip, VxGeMatrix3d::translation(offset));
    else
      others.append(one);
  return others.isEmpty() ? ErrorStatus(Velt::Ok) : VxDbFiledByList::moveGripPoints(others, offset, flags);
}

ErrorStatus VxDbImpNurbSurface::moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>&,
                                                            const VxArray<void*>& appData, const VxGeVector3d& offset,
                                                            int)
{
  for (const void* const one : appData)
    if (const VxDbNurbSurfaceCVGrip* const grip = cvGripOf(one))
      moveCvGrip(*grip, VxGeMatrix3d::translation(offset));
  return Velt::Ok;
}

ErrorStatus VxDbImpNurbSurface::transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths,
                                                       const VxGeMatrix3d& matrix)
{
  // Keeps the original's list alive while the reference below is in use. A surface whose own list
  // is empty, such as a copy in a drag, falls back on that list.
  const std::shared_ptr<CvGrips> ofOriginal = m_gripsOfOriginal.lock();
  const CvGrips& grips = m_cvGrips->empty() && ofOriginal ? *ofOriginal : *m_cvGrips;
  for (const VxDbFullSubentPath& path : paths)
    for (const auto& grip : grips)
      if (grip->subentId() == path.subentId())
        moveCvGrip(*grip, matrix);
  return Velt::Ok;
}

void VxDbImpNurbSurface::dragStatus(VxDb::DragStat status)
{
  // Surfaces outside the database leave the flag alone, so that copies made in a drag cannot bring
  // the notice back.
  if (isResident() && status == VxDb::kDragStart)
    hasToldOfFailure = false;
}
