// Moving an entity with its body. The undo log gets the move instead of the body.

#include "dbImpModelerGeometry.h"

#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "dbFiler.h"
#include "moveRecord.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImpModelerGeometry::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  if (recordClass != self()->isA())
    return VxDbImpEntity::applyPartialUndo(filer, recordClass);
  m_namingCheck = false;
  Int16 code = 0;
  filer->readInt16(code);
  if (code == VxDbRevisionGuid::kUndoCode)
    return m_revisionGuid.applyPartialUndo(self(), filer);
  if (code == kUnionRecordCode)
    return undoUnion(filer);
  if (code == kUnionRedoRecordCode)
    return redoUnion(filer);
  VxGeMatrix3d back;
  if (code != kMoveRecordCode)
    return filer->filerStatus();
  const ErrorStatus status = readMoveBack(filer, back);
  // An entity whose body another one has taken is empty. An older undo image will restore it where it was.
  return status || isNull() ? status : withoutExtendedData([&] { return transformBy(back); });
}

bool VxDbImpModelerGeometry::staysInPlace() const
{
  using StateBackup = VxDbAssocRestoreEntityStateActionBody;
  return !isUndoing() && !StateBackup::isTransformingBackupEntity() && StateBackup::isBackupEntity(self());
}

ErrorStatus VxDbImpModelerGeometry::transformBy(const VxGeMatrix3d& matrix)
{
  if (staysInPlace())
    return Velt::Ok;
  if (!matrix.isUniScaledOrtho(VxGeContext::gTol))
    return Velt::NotUniform;
  // A transformation of extended data may not be reversible by a matrix.
  const bool needsImage = (xData() && m_xdataFollowsTransform) || !canBeMovedBack(matrix);
  assertWriteEnabled(needsImage, true);
  const bool isMoved = getLockedWritableKELBody() && m_stored.inMemory().transformBy(matrix);
  isMoved ? commitWritableKELBody() : unlockWritableKELBody();
  if (!isMoved)
    return Velt::KernelFailure;
  if (!isResident())
    m_transformSinceCopy.preMultBy(matrix);
  modified(false, false, true);
  if (!needsImage)
    writeMoveRecord(*this, matrix);   // last, so that an undo ends with the former revision
  return m_xdataFollowsTransform ? xDataTransformBy(matrix) : Velt::Ok;
}
