// moveRecord.h
//
// A move in the undo log, in place of the object that was moved: where the matrix takes the origin and the axes.
#pragma once

#include "geMatrix.h"
#include "veltStatus.h"

class VxDbDwgFiler;
class VxDbImpObject;

// Opens the number in front of a move; other records of the same object have other numbers.
constexpr Int16 moveRecordCode = 1;
constexpr Int16 unionRecordCode = 2;   // see VxDbImpModelerGeometry::takeBeside
constexpr Int16 unionAgainRecordCode = 3;

// Whether the inverse of the matrix undoes it to the last digit that counts. Other moves need an image of the object.
bool canBeMovedBack(const VxGeMatrix3d& matrix);
// As a partial record of the object's class. Nothing where no undo is recorded.
void writeMoveRecord(VxDbImpObject& object, const VxGeMatrix3d& matrix);
// What takes the move back. The number has been read.
Velt::ErrorStatus readMoveBack(VxDbDwgFiler* filer, VxGeMatrix3d& back);
