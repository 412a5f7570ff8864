// The grips of the shapes from which a solid was made. Dragging a grip changes the sizes and the position of its shape, and the
// history rebuilds the solid. A solid made from several shapes has a single grip, which moves it.

#include "dbDatabase.h"
#include "dbImp3dSolid.h"
#include "grips/gripView.h"
#include "hostHelpers.h"
#include "kernel/gatewayGeometry.h"
#include "solhist/dbImpShHistory.h"
#include "solhist/nodes/dbImpShPrimitive.h"
#include "solhist/nodes/dbShBrep.h"
#include "solhist/nodes/dbShSphere.h"
#include "solhist/nodes/dbShTorus.h"
#include "solidParts.h"
#include "surfaces/fromProfiles/profileGrips.h"

#include <algorithm>

using Velt::ErrorStatus;

// --- offering

// Null if there are several shapes, or no usable history.
VxRxClass* VxDbImp3dSolid::kindOfOnlyShape()
{
  const OpenedStep step(*this, idOfStep(), VxDb::kForRead);
  // Hands out the class and not the step, which is open only until this method returns.
  return VxDbShPrimitive::cast(step.get()) ? step->isA() : nullptr;
}

ErrorStatus VxDbImp3dSolid::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                          const VxGeVector3d& viewDir, int flags)
{
  if (m_history.isNull())
    return Velt::NothingToOffer;
  // With persistence off the step is not even opened. The null then leads to the position grip, as
  // it does for several shapes.
  const VxRxClass* const shape = associativePersistenceIsOff() ? nullptr : kindOfOnlyShape();
  if (!shape || shape == VxDbShBrep::desc())   // a body without sizes can only be moved
    return offerPositionGrip(grips);
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history ? history->getGripPoints(grips, viewUnit, gripSize, viewDir, flags) : history.status();
}

VxDbGripData& VxDbImp3dSolid::addGrip(ShPrimitiveAppData* own, VxArray<VxDbGripData*>& grips)
{
  // The list takes ownership of the data first; the grip made next only refers to it. The data
  // must therefore stay in the list until forgetGrips removes it.
  m_gripData.emplace_back(own);
  VxDbGripData& grip = appendGrip(*own, grips);
  grip.flags = VxDbGripData::kMoves;
  return grip;
}

ErrorStatus VxDbImp3dSolid::offerPositionGrip(VxArray<VxDbGripData*>& grips)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::InvalidInput;
  VxDbExtents extents;
  if (const ErrorStatus status = VxDbKel::getBodyExtents(lock.body(), extents, false))
    return status;
  // No shape is set for this grip. moveGripPoints recognizes it by that and moves the whole solid
  // instead of changing a step.
  auto* const own = new ShPrimitiveAppData;
  own->index = 0;
  own->point = extents.minPoint() + (extents.maxPoint() - extents.minPoint()) * 0.5;
  // The grip goes to the middle of the base, except for a sphere or torus, where it stays in the
  // centre. A box from (0, 0, 0) to (10, 4, 6) has its centre at (5, 2, 3) and its grip at (5, 2,
  // 0). Several shapes give null, which differs from both classes, so they use the base too.
  if (const VxRxClass* const shape = kindOfOnlyShape(); shape != VxDbShSphere::desc() && shape != VxDbShTorus::desc())
    own->point.z = extents.minPoint().z;

  const VxDbDatabase* const drawing = workingDatabase();
  // TILEMODE decides between the axes of the model space UCS and those of paper space. Without a
  // drawing the world axes are used.
  const bool inModel = !drawing || drawing->tilemode();
  own->direction = !drawing ? VxGeVector3d::kXAxis : inModel ? drawing->ucsxdir() : drawing->pucsxdir();
  own->side = !drawing ? VxGeVector3d::kYAxis : inModel ? drawing->ucsydir() : drawing->pucsydir();
  const VxGiViewport* const view = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  // If the plane of the two axes is seen from its edge, it appears as a line and offers no room
  // for dragging. The axes of the view take its place.
  if (view && isSeenFromEdge(own->direction.crossProduct(own->side), *view))
  {
    own->direction = view->xAxis();
    own->side = view->yAxis();
  }
  addGrip(own, grips);
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                             VxGeVector3d& xAxis)
{
  if (!appData)
    return Velt::InvalidInput;
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history ? history->getGripEntityUCS(appData, normal, origin, xAxis) : Velt::NothingToOffer;
}

// Deletes the data of the solid's own grips. Data of grips on steps is kept by the history.
void VxDbImp3dSolid::forgetGrips(VxDb::GripStat status, const VxDbSubentId& part)
{
  if (status == VxDb::kDimDataToBeDeleted)
    m_dimensionRecords.clear();
  // Only data whose path names the given part is removed, so grips on other faces or edges remain
  // usable. The dimension records above are not kept by part and go all at once.
  if (status == VxDb::kGripsToBeDeleted)
    m_gripData.erase(std::remove_if(m_gripData.begin(), m_gripData.end(),
                                    [&](const auto& own) { return own->path.subentId() == part; }),
                     m_gripData.end());
}

void VxDbImp3dSolid::gripStatus(VxDb::GripStat status)
{
  // A default id stands for the solid as a whole, and so matches the position grip, whose path is
  // never set. Grips on parts are released through subentGripStatus.
  forgetGrips(status, VxDbSubentId());
  if (const OpenedHistory history(m_history, VxDb::kForRead, true); history)
    history->gripStatus(status);
}

// --- dragging

ErrorStatus VxDbImp3dSolid::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  assertWriteEnabled();
  if (appData.isEmpty() || offset.isZeroLength())
    return Velt::Ok;
  // Has to come before the cast below, which reads the first entry.
  if (appData.contains(nullptr))
    return Velt::InvalidInput;
  // The first entry decides for the whole call: without a shape the solid is moved as an entity,
  // otherwise the history changes the steps and makes a new body.
  if (!static_cast<const ShPrimitiveAppData*>(appData.first())->shape)
    return VxDbEntity::cast(self())->transformBy(VxGeMatrix3d::translation(offset));
  return changeByHistory(
    [&](VxDbShHistory& history, BODY*& made) { return history.moveGripPointsAt(appData, offset, flags, made); });
}

void VxDbImp3dSolid::takeTypedValue(const ShPrimitiveAppData& grip, double value)
{
  // The change is paired with the grip it belongs to. The function refers to the arguments of this
  // call, so it may only be used until reshape returns.
  reshape({{&grip, [&](VxDbImpShPrimitive& step) { return step.gripsOfProfiles()->setGripValue(grip, value); }}});
}

ErrorStatus VxDbImp3dSolid::reshape(const StepChanges& changes)
{
  return changeByHistory([&](VxDbShHistory& history, BODY*& made) {
    KelOwner<BODY> body;
    const ErrorStatus status = history.imp()->reshape(changes, body);
    // Until here KelOwner holds the new body, so it is freed if reshape is left early. From here
    // on, changeByHistory is responsible for it.
    made = body.release();
    return status;
  });
}

ErrorStatus VxDbImp3dSolid::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  const ErrorStatus status =
    withoutExtendedData([&] { return VxDbImpModelerGeometry::moveStretchPoints(indices, offset); });
  setNamingCheckMark();
  return status;
}

// --- single steps and parts

ErrorStatus VxDbImp3dSolid::getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                                      double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                                      int flags)
{
  constexpr int kToolTipsWanted = 8;
  const VxDbSubentId id = path.subentId();
  // The comparison relies on the numbers of the face, edge and vertex types following one another.
  // Of the flags only the bit for tool tips is passed on: 12 becomes 8, and 4 becomes 0.
  if (id.type() >= VxDb::kFaceSubentType && id.type() <= VxDb::kVertexSubentType)
    return offerPartGrip(path, grips, viewDir, flags & kToolTipsWanted);
  // Steps are addressed by class, with the index of the id telling which step is meant.
  if (id.typeClass() != VxDbShHistoryNode::desc())
    return Velt::InvalidInput;
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history ? history->getGripPointsAtSubentPath(id.index(), grips, viewUnit, gripSize, viewDir, flags)
                 : Velt::InvalidInput;
}

ErrorStatus VxDbImp3dSolid::moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths,
                                                        const VxArray<void*>& appData, const VxGeVector3d& offset,
                                                        int flags)
{
  assertWriteEnabled();
  const SubentPathKinds kinds = classifySubentPaths(paths);
  // Steps can be dragged only while the history is recorded. Otherwise they reach the test below,
  // which accepts nothing but parts, and are refused.
  if (kinds == SubentPathKinds::Steps && recordHistory())
    return changeByHistory([&](VxDbShHistory& history, BODY*& made) {
      return history.moveGripPointsAtSubentPaths(primitiveIndicesOf(paths), appData, offset, flags, made);
    });
  if (kinds != SubentPathKinds::Parts || appData.isEmpty() || appData.contains(nullptr))
    return Velt::InvalidInput;
  VxArray<VxDbFullSubentPath> parts;
  // The parts to move come from the data of the dragged grips; the paths served only to tell steps
  // from parts. The test above has made sure that no entry is null.
  for (const void* const data : appData)
    parts.append(static_cast<const ShPrimitiveAppData*>(data)->path);
  return transformSubentPaths(parts, VxGeMatrix3d::translation(offset), true);
}

void VxDbImp3dSolid::subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path)
{
  forgetGrips(status, path.subentId());
  // Grips on faces, edges and vertices belong to the solid itself and are dealt with by now. Only
  // paths to steps concern the history.
  if (path.subentId().type() != VxDb::kClassSubentType)
    return;
  if (const OpenedHistory history(m_history, VxDb::kForRead, true); history)
    history->subentGripStatus(status, path);
}
