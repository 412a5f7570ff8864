/*
 * Installs kernel bodies in a solid and measures their area. Setting and adopting share one path,
 * which refuses an open body before the solid is touched; replacing skips this check.
 */
#include "dbImp3dSolid.h"

#include "kernel/gatewayTopology.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImp3dSolid::setClosedBody(BODY* body, bool keepHistory)
{
  if (!VxDbKel::isClosedSolid(body))
    return Velt::InvalidInput;
  // Read before takeOver, since afterwards the solid is no longer empty.
  const bool hadBody = !isNull();
  assertWriteEnabled(hadBody, hadBody);
  if (hadBody && !keepHistory)
    stopRecordingAndPurgeHistory();
  return takeOver(body);
}

ErrorStatus VxDbImp3dSolid::internalSetBody(BODY* body, bool keepHistory)
{
  const ErrorStatus status = setClosedBody(body, keepHistory);
  if (!status)
    keepEdit();
  return status;
}

ErrorStatus VxDbImp3dSolid::adoptBody(KelOwner<BODY> body, bool keepHistory)
{
  if (const ErrorStatus status = body ? setClosedBody(body.get(), keepHistory) : Velt::KernelFailure)
    return status;
  // Released only after success; until then the owner still holds a refused body.
  body.release();
  setNamingCheckMark();
  keepEdit(true);
  return Velt::Ok;
}

void VxDbImp3dSolid::replaceBody(KelOwner<BODY> body)
{
  stopRecordingAndPurgeHistory();
  setBody(std::move(body));
  shapeEdited();
}

ErrorStatus VxDbImp3dSolid::area(double& area)
{
  area = 0;
  const VxDbKelBodyLockGuard lock(*this);
  // Without a body the base class decides; an open body fails, with area left at 0.
  return lock.body() && !VxDbKel::isClosedSolid(lock.body()) ? Velt::InvalidInput : VxDbImpModelerGeometry::area(area);
}
