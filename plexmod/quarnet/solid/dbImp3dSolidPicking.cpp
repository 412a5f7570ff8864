// Picking and highlighting: finds parts and steps by the markers with which they were drawn, and markers by parts and
// steps.

#include "dbImp3dSolid.h"
#include "giMarker.h"
#include "hostHelpers.h"
#include "naming/dbAssocPersSubentManager.h"
#include "solhist/dbShHistory.h"
#include "solhist/historyGraph.h"
#include "solhist/nodes/dbShHistoryNode.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

// Returns the index of a step in the history, from the id of the step or of a part of it. 0 for the solid's own body.
Int64 placeOf(const VxDbSubentId& id)
{
  return id.type() == VxDb::kClassSubentType ? id.index() : VxDbShHistory::primitiveIndex(id);
}

}   // namespace

VxDbEntity* VxDbImp3dSolid::subentPtr(const VxDbFullSubentPath& path)
{
  const VxDbSubentId& id = path.subentId();
  // A complex index belongs to a part of a step, which the history resolves. Other ids go to the
  // base class only if they are of a type from face to vertex; whole steps give null.
  if (VxDbShHistory::isComplexIndex(id))
  {
    const OpenedHistory history(m_history, VxDb::kForRead);
    return history ? history->subentPtr(path) : nullptr;
  }
  return id.type() >= VxDb::kFaceSubentType && id.type() <= VxDb::kVertexSubentType
           ? VxDbImpModelerGeometry::subentPtr(path)
           : nullptr;
}

ErrorStatus VxDbImp3dSolid::getSubentClassId(const VxDbFullSubentPath& path, GUID* id)
{
  // Entries with a null class are matched by type alone. For steps the class of the id must also
  // be exactly that of VxDbShHistoryNode.
  const struct
  {
    int type;
    const VxRxClass* typeClass;
    GUID id;
  } kinds[] = {
    {VxDb::kFaceSubentType, nullptr, {0xD61A6445, 0x1268, 0x40D6, {0xB2, 0x50, 0xF1, 0x2D, 0xCE, 0x95, 0x45, 0xD6}}},
    {VxDb::kEdgeSubentType, nullptr, {0xE487E93F, 0x11E8, 0x4863, {0x9C, 0x43, 0x40, 0x46, 0xF8, 0xEE, 0x48, 0x5E}}},
    {VxDb::kVertexSubentType, nullptr, {0xD72202C7, 0x643E, 0x4602, {0x93, 0x7B, 0xBB, 0x0E, 0x0B, 0x2A, 0xDA, 0x36}}},
    {VxDb::kClassSubentType,
     VxDbShHistoryNode::desc(),
     {0xC94EE072, 0x3987, 0x4DB1, {0xA9, 0xED, 0xF7, 0x2E, 0x64, 0x32, 0x6D, 0x7B}}},
  };
  // A null id pointer matches no entry and so ends in InvalidInput.
  for (const auto& kind : kinds)
    if (id && path.subentId().type() == kind.type && (!kind.typeClass || path.subentId().typeClass() == kind.typeClass))
    {
      *id = kind.id;
      return Velt::Ok;
    }
  return Velt::InvalidInput;
}

ErrorStatus VxDbImp3dSolid::getSubentPathGeomExtents(const VxDbFullSubentPath& path, VxDbExtents& extents)
{
  if (path.subentId().type() != VxDb::kClassSubentType)
    return Velt::NothingToOffer;
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history ? history->getSubentPathGeomExtents(path.subentId().index(), extents) : history.status();
}

// --- markers

ErrorStatus VxDbImp3dSolid::getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick,
                                                     const VxGeMatrix3d& view, int& count, VxDbFullSubentPath*& paths,
                                                     int insertCount, const VxDbObjectId* inserts)
{
  // The results are cleared first, so each early return leaves a count of 0 and a null pointer.
  count = 0;
  paths = nullptr;
  if (!marker)
    return Velt::InvalidInput;
  if (isDrawnAsLiveSection())
    return Velt::NotApplicable;
  // Index 0 in the marker stands for the solid's own body, any other for a step that was drawn
  // itself.
  const bool isOfStep = SolidGsMarker::primitiveIndexFromGsMarker(marker) != 0;
  // Steps were asked for, but the marker is on the finished body, so the steps that made this part
  // are looked up. Other markers of the body go to the base class, and markers of steps to the
  // history.
  if (hasHistory() && type == VxDb::kClassSubentType && !isOfStep)
    return getStepsAtGsMarker(marker, count, paths);
  if (!hasHistory() || !isOfStep)
    return VxDbImpModelerGeometry::getSubentPathsAtGsMarker(type, marker, pick, view, count, paths, insertCount,
                                                            inserts);
  const OpenedHistory history(m_history, VxDb::kForRead);
  return history ? history->getSubentPathsAtGsMarker(type, marker, count, paths) : Velt::InvalidInput;
}

// Returns the steps that made the part of the solid's body with this marker.
ErrorStatus VxDbImp3dSolid::getStepsAtGsMarker(Int64 marker, int& count, VxDbFullSubentPath*& paths)
{
  const int type = SolidGsMarker::gsMarkerType(marker);
  if (type == SolidGsMarker::kNone || associativePersistenceIsOff())
    return Velt::InvalidInput;
  if (!ownOrWorkingDatabase(this))
    return Velt::NoDatabase;
  // The lock keeps the body in place while a pointer into it is used.
  const VxDbKelBodyLockGuard lock(*this);
  VxArray<UInt32> steps;
  if (const ENTITY* const part = kelSubentPtr(VxDbSubentId(type, static_cast<Int64>(gsMarkerToSolidIndex(marker)))))
    VxDbAssocPersSubentManager::getStepIdsFromEntity(part, true, steps);
  const OpenedHistory history(m_history, VxDb::kForRead);
  VxArray<VxDbFullSubentPath> found;
  for (const UInt32 step : steps)
    if (const int place = history ? history->primitiveIndexAtStepId(step) : 0)
      found.append(VxDbFullSubentPath(objectId(), idOfStep(place)));
  // A part without known steps is no error: the caller gets Ok with a count of 0.
  if (found.isEmpty())
    return Velt::Ok;
  count = found.length();
  // The array passes to the caller, who has to release it with delete[].
  paths = new VxDbFullSubentPath[static_cast<size_t>(count)];
  std::copy(found.begin(), found.end(), paths);
  return Velt::Ok;
}

ErrorStatus VxDbImp3dSolid::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers)
{
  if (isDrawnAsLiveSection())
    return Velt::NotApplicable;
  const VxDbSubentId& id = path.subentId();
  const bool isStep = id.type() == VxDb::kClassSubentType;
  // Parts of the solid's own body need no history and are left to the base class.
  if (!isStep && !VxDbShHistory::isComplexIndex(id))
    return VxDbImpModelerGeometry::getGsMarkersAtSubentPath(path, markers);
  if (isStep && !hasHistory())
    return Velt::NotApplicable;
  const VxDbKelBodyLockGuard lock(*this);
  const OpenedHistory history(m_history, VxDb::kForRead);
  if (!history)
    return Velt::InvalidInput;
  // A step on the list of highlighted steps is drawn with markers of its own, and so are parts of
  // steps. For a step that is not drawn, the markers of what it made on the solid's body are
  // taken; only if that fails is the history asked for the step's own.
  const bool isDrawnItself = !isStep || m_highlightedPrimitives.contains(id.index());
  return !isDrawnItself && !history->getGsMarkersFromStepId(path, markers, lock.body())
           ? Velt::Ok
           : history->getGsMarkersAtSubentPath(path, markers, lock.body());
}

// --- highlighting

// Highlights the selected parts once more, since a solid that is drawn anew has lost its highlighting.
void VxDbImp3dSolid::highlightAgain()
{
  // The loop runs over a copy, so it is not disturbed if the list changes while parts are
  // highlighted.
  for (const VxDbSubentId& id : VxArray<VxDbSubentId>(m_highlightedSubents))
    VxDbImpModelerGeometry::highlight(VxDbFullSubentPath(objectId(), id), false);
}

ErrorStatus VxDbImp3dSolid::highlight(const VxDbFullSubentPath& path, bool all)
{
  const VxDbSubentId& id = path.subentId();
  const Int64 place = placeOf(id);
  // Place 0 means the solid's own body, which is drawn anyway. Only a step that is not yet on the
  // list calls for a new drawing.
  const bool isNewlyDrawn = place && !m_highlightedPrimitives.contains(place) && hostInternalServices() &&
                            !hostInternalServices()->highlightSuppressed();
  if (isNewlyDrawn)
  {
    // The step must be on the list before the cache is cleared, so that the next drawing includes
    // it. Clearing loses the present highlighting, which highlightAgain then restores.
    m_highlightedPrimitives.append(place);
    m_primitivesHighlighted = true;
    clearGraphicsCache();
    highlightAgain();
  }
  // A null id empties the list of remembered parts. Any other id is stored once, so that
  // unhighlight has just one entry to remove. The new id is added after highlightAgain, because
  // the call below highlights it.
  if (id.isNull())
    m_highlightedSubents.removeAll();
  else if (!m_highlightedSubents.contains(id))
    m_highlightedSubents.append(id);
  return VxDbImpModelerGeometry::highlight(path, all);
}

ErrorStatus VxDbImp3dSolid::unhighlight(const VxDbFullSubentPath& path, bool all)
{
  const VxDbSubentId& id = path.subentId();
  if (id.isNull())
    m_highlightedSubents.removeAll();
  else if (const int known = m_highlightedSubents.find(id); known >= 0)
    m_highlightedSubents.removeAt(known);
  // This comes before the step is taken off the list, while it is still drawn with its own
  // markers.
  const ErrorStatus status = VxDbImpModelerGeometry::unhighlight(path, all);

  const Int64 place = placeOf(id);
  const int drawn = place ? m_highlightedPrimitives.find(place) : -1;
  // A step stays drawn as long as another highlighted part needs it. If a face and an edge of step
  // 3 are highlighted and the face is released, the edge still gives place 3, and the step stays.
  // Once the edge is released too, it goes.
  const bool isStillUsed = std::any_of(m_highlightedSubents.begin(), m_highlightedSubents.end(),
                                       [place](const VxDbSubentId& other) { return placeOf(other) == place; });
  // For a part of the solid's own body drawn is -1, so nothing needs to be drawn anew.
  if (drawn < 0 || isStillUsed || !hostInternalServices() || hostInternalServices()->highlightSuppressed())
    return status;
  m_highlightedPrimitives.removeAt(drawn);
  // The flag follows the list, so it stays set while other steps are still highlighted.
  m_primitivesHighlighted = !m_highlightedPrimitives.isEmpty();
  clearGraphicsCache();
  // The drawing was thrown away for one step, so the parts that remain selected have to be
  // highlighted again.
  highlightAgain();
  return status;
}
