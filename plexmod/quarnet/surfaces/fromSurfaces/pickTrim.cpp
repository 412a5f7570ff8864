/*
 * Trims the picked one of several blanks in two phases. First the bodies of blanks and tools are
 * locked and the curves become kernel wires, so that the kernel can report which blank was picked
 * and which tools bound the picked piece. Its records name the tools by body pointer, and these
 * are translated back to object ids before the locks end. Then the action factory creates the trim
 * from ids alone. The translation relies on body and wire arrays having the same order as the id
 * arrays.
 */
#include "pickTrim.h"

#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocManager.h"
#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "convert/entityConversion.h"
#include "dbCurves.h"
#include "dbOpen.h"
#include "dbSurfaceTrimInfo.h"
#include "hostHelpers.h"
#include "kelSurf.h"
#include "kernel/kernelRuntime.h"

#include <deque>
#include <vector>

using Velt::ErrorStatus;

namespace {

// Locks the bodies of surfaces and regions in the drawing as long as this object exists.
class LentBodies
{
public:
  ErrorStatus take(const VxArray<VxDbObjectId>& ids)
  {
    for (const VxDbObjectId& id : ids)
    {
      // A deque does not move its elements when it grows at the end, so this reference and the
      // locks taken earlier stay in place.
      const Lent& lent = m_lent.emplace_back(id);
      if (lent.entity.status())
        return lent.entity.status();
      // The entity is open but is neither a surface nor a region, so no lock was made for it.
      if (!lent.lock)
        return Velt::InvalidInput;
      // One body is appended for each id, so a body has the same position here as its id has in
      // ids.
      m_bodies.append(const_cast<BODY*>(lent.lock->body()));
    }
    return Velt::Ok;
  }
  const VxArray<BODY*>& bodies() const { return m_bodies; }

private:
  struct Lent
  {
    explicit Lent(const VxDbObjectId& id) : entity(id)
    {
      const BodyKind kind = bodyKindOf(entity.object());
      if (kind == BodyKind::Surface || kind == BodyKind::Region)
        lock.emplace(*VxDbImpModelerGeometry::getImpModelerGeometry(entity.object()));
    }
    // Members are destroyed in reverse order, so the lock must stay declared after the entity.
    VxDbObjectPointer<VxDbObject> entity;
    std::optional<VxDbKelBodyLockGuard> lock;   // unlocked before the entity is closed
  };
  std::deque<Lent> m_lent;
  VxArray<BODY*> m_bodies;
};

// Kernel wires made from curves of the drawing.
class CurveWires
{
public:
  ErrorStatus take(const VxArray<VxDbObjectId>& ids)
  {
    for (const VxDbObjectId& id : ids)
    {
      const VxDbObjectPointer<VxDbCurve> curve(id);
      if (!curve)
        return Velt::InvalidInput;
      // m_owned keeps the wire alive, while m_wires has the same pointer for the kernel. Both
      // follow the order of ids.
      m_owned.emplace_back(vxdbEntity2KelEntity(curve.object()));
      m_wires.append(static_cast<BODY*>(m_owned.back().get()));
    }
    return Velt::Ok;
  }
  const VxArray<BODY*>& wires() const { return m_wires; }

private:
  std::vector<KelOwner<ENTITY>> m_owned;
  VxArray<BODY*> m_wires;
};

// Returns the positions in `among`, in the order of ids, and drops ids that do not occur there.
// With among = A, B, C and ids = C, X, A the result is 2, 0.
VxArray<int> placesOf(const VxArray<VxDbObjectId>& ids, const VxArray<VxDbObjectId>& among)
{
  VxArray<int> places;
  for (const VxDbObjectId& id : ids)
    if (const int place = among.find(id); place >= 0)
      places.append(place);
  return places;
}

}   // namespace

ErrorStatus vxdbTrimSurfaceByPickPoint(const VxArray<VxDbObjectId>& blankIds, const VxArray<VxDbObjectId>& toolIds,
                                       const VxArray<VxDbObjectId>& curveIds,
                                       const VxArray<VxArray<VxDbObjectId>>& curveBlankIds,
                                       VxArray<VxGeVector3d> projectionVectors, const VxGePoint3d& pickPoint,
                                       const VxGeVector3d& viewDirection, bool kernelFlag, bool associative)
{
  // Both arrays are read with the index of a curve, so they need an entry for each one.
  if (curveBlankIds.length() != curveIds.length() || projectionVectors.length() != curveIds.length())
    return Velt::InvalidInput;
  if (!kernelReady())
    return Velt::KernelFailure;

  // These two outlive the block below, because the trim is created from them after the locks have
  // ended.
  int blank = -1;
  VxArray<VxDbSurfaceTrimInfo> trims;
  {
    LentBodies blanks, tools;
    CurveWires curves;
    ErrorStatus status = blanks.take(blankIds);
    // Ok counts as false, so each group is taken only if the ones before it succeeded.
    if (!status)
      status = tools.take(toolIds);
    if (!status)
      status = curves.take(curveIds);
    if (status)
      return status;
    VxArray<VxArray<int>> blanksOfCurves;
    for (const VxArray<VxDbObjectId>& ids : curveBlankIds)
      blanksOfCurves.append(placesOf(ids, blankIds));

    VxArray<VxModeler::TrimRecord> records;
    if (const ErrorStatus collected = VxModeler::VxApp::trimSurfaceCollectTrimInfo(
          blanks.bodies(), tools.bodies(), curves.wires(), blanksOfCurves, projectionVectors, pickPoint, viewDirection,
          kernelFlag, 0, blank, records))
      return collected;

    // The bodies are locked only within this block, so the trims refer to the entities instead.
    for (const VxModeler::TrimRecord& record : records)
    {
      VxDbSurfaceTrimInfo trim;
      const auto relation = static_cast<VxDbSurfaceTrimInfo::TrimRelation>(record.relation);
      auto* const tool = static_cast<BODY*>(record.tool);
      if (record.isCurve)
      {
        // The position of the wire is also the index of its curve id and its projection vector.
        const int curve = curves.wires().find(tool);
        trim.setTrimInfo(VxDbCompoundObjectId(curveIds[curve]), projectionVectors[curve], relation);
      }
      else
        trim.setTrimInfo(VxDbCompoundObjectId(toolIds[tools.bodies().find(tool)]), relation,
                         VxDbSubentId(VxDb::kFaceSubentType, record.toolFace));
      trims.append(trim);
    }
  }
  if (blank < 0 || blank >= blankIds.length() || trims.isEmpty())
    return Velt::Ok;   // no surface was picked, or nothing bounds the picked piece

  VxArray<VxDbObjectId> actions;
  const ErrorStatus status =
    VxDbAssocSurfaceActionFactory::createTrimSurfaceAction(blankIds[blank], trims, kernelFlag, actions, associative);
  // The status returned is that of creating the action. The evaluation does not change it.
  VxDbAssocManager::evaluateTopLevelNetwork(workingDatabase());
  return status;
}
