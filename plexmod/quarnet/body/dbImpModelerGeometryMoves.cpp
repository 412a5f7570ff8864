// Moving an entity with its body. The undo log gets the move instead of the body.

#include "dbImpModelerGeometry.h"

#include "dbFiler.h"

using Velt::ErrorStatus;

namespace {

constexpr Int16 moved = 1;   // opens such a record; revisions have another number

}   // namespace

void VxDbImpModelerGeometry::recordMove(const VxGeMatrix3d& matrix)
{
  VxDbDwgFiler* const filer = undoFiler();
  if (!filer)
    return;
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  matrix.getCoordSystem(origin, x, y, z);
  filer->writeAddress(self()->isA());
  filer->writeInt16(moved);
  filer->writePoint3d(origin);
  for (const VxGeVector3d& axis : {x, y, z})
    filer->writeVector3d(axis);
}

ErrorStatus VxDbImpModelerGeometry::applyPartialUndo(VxDbDwgFiler* filer, VxRxClass* recordClass)
{
  if (recordClass != self()->isA())
    return VxDbImpEntity::applyPartialUndo(filer, recordClass);
  m_namingCheck = false;
  Int16 code = 0;
  filer->readInt16(code);
  if (code == VxDbRevisionGuid::kUndoCode)
    return m_revisionGuid.applyPartialUndo(self(), filer);
  if (code != moved)
    return filer->filerStatus();
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  filer->readPoint3d(origin);
  for (VxGeVector3d* axis : {&x, &y, &z})
    filer->readVector3d(*axis);
  if (filer->filerStatus())
    return filer->filerStatus();
  VxGeMatrix3d matrix;
  matrix.setCoordSystem(origin, x, y, z);
  return transformBy(matrix.inverse());
}

ErrorStatus VxDbImpModelerGeometry::transformBy(const VxGeMatrix3d& matrix)
{
  if (!matrix.isUniScaledOrtho(VxGeContext::gTol))
    return Velt::NotUniform;
  // Extended data may move in ways that no matrix takes back.
  const bool needsImage = xData() && m_xdataFollowsTransform;
  assertWriteEnabled(needsImage, true);
  const bool isMoved = getLockedWritableKELBody() && m_shown.transformBy(matrix);
  isMoved ? commitWritableKELBody() : unlockWritableKELBody();
  if (!isMoved)
    return Velt::KernelFailure;
  modified(false, false, true);
  if (!needsImage)
    recordMove(matrix);   // last, so that an undo ends with the revision of before
  return m_xdataFollowsTransform ? xDataTransformBy(matrix) : Velt::Ok;
}
