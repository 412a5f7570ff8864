// dbUndo.h
//
// Undo and redo of a database. What happens between the begin and the end of a group is undone together; an edit outside a
// group is undone alone, from its first change until no object is open for writing any more. What follows other objects, as
// a surface does its curves, is brought up to date when a group ends, and not by an edit outside one. Objects record their
// changes by themselves (VxDbImpObject::assertWriteEnabled and undoFiler).
#pragma once

#include "veltStatus.h"

#include <cstddef>

class VxDbDatabase;

Velt::ErrorStatus vxdbBeginUndoGroup(VxDbDatabase* database);   // groups may be nested: the outermost counts
Velt::ErrorStatus vxdbEndUndoGroup(VxDbDatabase* database);     // first tells the listeners that the command has ended
Velt::ErrorStatus vxdbUndo(VxDbDatabase* database);             // Velt::NotFound when there is nothing to undo
Velt::ErrorStatus vxdbRedo(VxDbDatabase* database);

// Nothing is recorded in this scope. Only for changes that leave the drawing as the undo log knows it.
class VxDbDisableUndoRecordingHelper
{
public:
  explicit VxDbDisableUndoRecordingHelper(VxDbDatabase* database);
  ~VxDbDisableUndoRecordingHelper();
  VxDbDisableUndoRecordingHelper(const VxDbDisableUndoRecordingHelper&) = delete;
  VxDbDisableUndoRecordingHelper& operator=(const VxDbDisableUndoRecordingHelper&) = delete;

private:
  VxDbDatabase* m_database = nullptr;
};

// A trial: everything that is changed in this scope is undone at its end, without a trace in the undo log. State outside the
// database is not restored.
class VxDbUndoTrial
{
public:
  explicit VxDbUndoTrial(VxDbDatabase* database);
  ~VxDbUndoTrial();
  VxDbUndoTrial(const VxDbUndoTrial&) = delete;
  VxDbUndoTrial& operator=(const VxDbUndoTrial&) = delete;

private:
  VxDbDatabase* m_database = nullptr;
  size_t m_mark = 0;
};
