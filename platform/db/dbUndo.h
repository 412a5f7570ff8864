// dbUndo.h
//
// Undo and redo of a database. All changes between the begin and the end of a group are undone together. An edit
// outside a group is undone alone; it lasts from its first change until no object is open for write any more. Objects
// that depend on others, as an associative surface does on its curves, are updated when a group ends, but not after an
// edit outside a group. Objects record their changes by themselves (VxDbImpObject::assertWriteEnabled and undoFiler).
#pragma once

#include "veltStatus.h"

#include <cstddef>

class VxDbDatabase;

Velt::ErrorStatus vxdbBeginUndoGroup(VxDbDatabase* database);   // groups may be nested: the outermost counts
Velt::ErrorStatus vxdbEndUndoGroup(VxDbDatabase* database);     // first tells the listeners that the command has ended
Velt::ErrorStatus vxdbUndo(VxDbDatabase* database);             // Velt::NotFound when there is nothing to undo
Velt::ErrorStatus vxdbRedo(VxDbDatabase* database);

// Switches the recording of undo off in this scope. Only for changes after which the undo log still fits the drawing.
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
