/*
 * Turns a matrix into a short undo record, and such a record back into the matrix that reverses
 * the move. The reader must take the values in the order in which they are written: origin, then
 * x, y and z axis.
 */
#include "moveRecord.h"

#include "dbFiler.h"
#include "dbImpObject.h"

bool canBeMovedBack(const VxGeMatrix3d& matrix)
{
  constexpr double kLargestScale = 1e3, kLongestWay = 1e6;
  const double scale = matrix.scale();
  // The scale limits are reciprocal: 1000 passes and so does 0.001, while 2000 and 0.0005 are
  // refused.
  return scale >= 1 / kLargestScale && scale <= kLargestScale && matrix.translation().length() <= kLongestWay;
}

void writeMoveRecord(VxDbImpObject& object, const VxGeMatrix3d& matrix)
{
  VxDbDwgFiler* const filer = object.undoFiler();
  if (!filer)
    return;
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  matrix.getCoordSystem(origin, x, y, z);
  filer->writeAddress(object.self()->isA());
  filer->writeInt16(kMoveRecordCode);
  filer->writePoint3d(origin);
  for (const VxGeVector3d& axis : {x, y, z})
    filer->writeVector3d(axis);
}

Velt::ErrorStatus readMoveBack(VxDbDwgFiler* filer, VxGeMatrix3d& back)
{
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  filer->readPoint3d(origin);
  for (VxGeVector3d* axis : {&x, &y, &z})
    filer->readVector3d(*axis);
  // Checked before `back` is assigned, so a failed read leaves it as it was.
  if (filer->filerStatus())
    return filer->filerStatus();
  VxGeMatrix3d matrix;
  matrix.setCoordSystem(origin, x, y, z);
  back = matrix.inverse();
  return Velt::Ok;
}
