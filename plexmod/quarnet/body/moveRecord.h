// moveRecord.h
//
// The undo record of a transformation. It does not contain the object, but only where the matrix moves the origin and
// the axes.
#pragma once

#include "geMatrix.h"
#include "veltStatus.h"

class VxDbDwgFiler;
class VxDbImpObject;

// Undo records begin with one of these codes, which tell the records of an object apart.
constexpr Int16 kMoveRecordCode = 1;
constexpr Int16 kUnionRecordCode = 2;   // see VxDbImpModelerGeometry::uniteDisjoint
constexpr Int16 kUnionRedoRecordCode = 3;

// True if the inverse of the matrix restores the object exactly enough. Other moves need an image of the object in the
// undo log.
bool canBeMovedBack(const VxGeMatrix3d& matrix);
// Writes a partial undo record under the object's class. Does nothing if no undo is recorded.
void writeMoveRecord(VxDbImpObject& object, const VxGeMatrix3d& matrix);
// Returns the matrix that reverses the move. The caller must have read the code of the record.
Velt::ErrorStatus readMoveBack(VxDbDwgFiler* filer, VxGeMatrix3d& back);
