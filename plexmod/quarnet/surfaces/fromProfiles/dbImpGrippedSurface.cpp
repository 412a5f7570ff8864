/*
 * Turns the inputs of a surface into grips and feeds grip edits back into those inputs.
 * getGripPoints collects records in m_grips until gripStatus clears them. Edits follow a fixed
 * order: enable writing, announce sizes where needed, change the inputs through gripsOfProfiles,
 * and pass the sizes on only if that succeeded.
 */
#include "dbImpGrippedSurface.h"

#include "assoc/dbAssocSurfaceActionBody.h"
#include "dbOpen.h"
#include "drivingAction.h"
#include "hostHelpers.h"

using Velt::ErrorStatus;

// If the surface follows its profiles, their points are shown as driven: they move with the curves in the drawing.
ErrorStatus VxDbImpGrippedSurface::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                                 const VxGeVector3d& viewDir, int flags)
{
  if (associativePersistenceIsOff())
    return Velt::NothingToOffer;
  GripRecords records;
  if (const ErrorStatus status = gripsOfProfiles().getGrips({viewUnit * gripSize, viewDir, {}}, records))
    return status;
  // Needs the records before the next line moves them into m_grips, which also keeps those of
  // earlier calls.
  appendGrips(records, followsItsProfiles(*self()), flags & VxDbGripData::kWithDimensions, grips);
  std::move(records.begin(), records.end(), std::back_inserter(m_grips));
  return Velt::Ok;
}

// Tells the action that makes the surface to take over the sizes that are now changed by grips. Otherwise it would
// restore the old ones.
void VxDbImpGrippedSurface::announceSizes()
{
  // A surface that is not resident names its original to the action; if that cannot be opened, it
  // names itself.
  const VxDbObjectPointer<VxDbSurface> original(isResident() ? VxDbObjectId() : originalObject());
  VxDbAssocSurfaceActionBodyUtils::setAllowGripEditingResultingEntity(original ? original.object() : publicSelf());
}

ErrorStatus VxDbImpGrippedSurface::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags)
{
  assertWriteEnabled();
  const GripDrag drag(appData, offset, flags);
  // Other drags are not announced, but they too pass their sizes on below when they succeed.
  if (drag.changesOnlySizes())
    announceSizes();
  const ErrorStatus status = dragGrips(gripsOfProfiles(), drag);
  if (!status)
    passSizesToAction();
  return status;
}

void VxDbImpGrippedSurface::takeTypedValue(const ShPrimitiveAppData& grip, double value)
{
  assertWriteEnabled();
  announceSizes();
  // A status of zero is success; a refused value is not passed on.
  if (!gripsOfProfiles().setGripValue(grip, value))
    passSizesToAction();
}

ErrorStatus VxDbImpGrippedSurface::getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                                    VxGeVector3d& xAxis)
{
  Frame frame;
  // A null grip becomes InvalidInput before the cast. The three results are written only on
  // success.
  const ErrorStatus status =
    appData ? gripsOfProfiles().getGripSystem(*static_cast<const ShPrimitiveAppData*>(appData), frame)
            : ErrorStatus(Velt::InvalidInput);
  if (status)
    return status;
  normal = frame.z;
  origin = frame.origin;
  xAxis = frame.x;
  return Velt::Ok;
}

void VxDbImpGrippedSurface::gripStatus(VxDb::GripStat status)
{
  if (status == VxDb::kGripsToBeDeleted)
    m_grips.clear();
  if (status == VxDb::kDimDataToBeDeleted)
    m_dimensionRecords.clear();
}
