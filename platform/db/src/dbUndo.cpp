/*
 * Gives callers access to the undo log of a database and checks for a null database first. Groups
 * nest, so each begin needs its end. The two helper classes do their work in constructor and
 * destructor, and the database must outlive them.
 */
#include "dbUndo.h"

#include "dbDatabase.h"
#include "dbEvent.h"
#include "dbUndoLog.h"
#include "vxStatusOf.h"

Velt::ErrorStatus vxdbBeginUndoGroup(VxDbDatabase* database)
{
  if (!database)
    return Velt::NoDatabase;
  database->undoLog().beginGroup();
  return Velt::Ok;
}

// The event is sent only at depth 1, when the outermost group is about to end, and before
// endGroup() closes it.
Velt::ErrorStatus vxdbEndUndoGroup(VxDbDatabase* database)
{
  if (!database)
    return Velt::NoDatabase;
  // What the listeners change belongs to the group.
  if (database->undoLog().depth() == 1)
    VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::commandEnded, database);
  return database->undoLog().endGroup();
}

Velt::ErrorStatus vxdbUndo(VxDbDatabase* database)
{
  return database ? vxStatusOf([=] { return database->undoLog().undo(); }) : Velt::NoDatabase;
}

Velt::ErrorStatus vxdbRedo(VxDbDatabase* database)
{
  return database ? vxStatusOf([=] { return database->undoLog().redo(); }) : Velt::NoDatabase;
}

VxDbDisableUndoRecordingHelper::VxDbDisableUndoRecordingHelper(VxDbDatabase* database) : m_database(database)
{
  if (m_database)
    m_database->undoLog().disable();
}

VxDbDisableUndoRecordingHelper::~VxDbDisableUndoRecordingHelper()
{
  if (m_database)
    m_database->undoLog().enable();
}

VxDbUndoTrial::VxDbUndoTrial(VxDbDatabase* database) : m_database(database)
{
  if (m_database)
    m_mark = m_database->undoLog().beginTrial();
}

VxDbUndoTrial::~VxDbUndoTrial()
{
  // Takes back all that was recorded since the mark, so no recorded change outlasts the trial.
  if (m_database)
    m_database->undoLog().endTrial(m_mark);
}
