#include "dbUndo.h"

#include "dbDatabase.h"
#include "dbUndoLog.h"

Velt::ErrorStatus vxdbBeginUndoGroup(VxDbDatabase*)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus vxdbEndUndoGroup(VxDbDatabase*)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus vxdbUndo(VxDbDatabase*)
{
  return Velt::NotApplicable;
}

Velt::ErrorStatus vxdbRedo(VxDbDatabase*)
{
  return Velt::NotApplicable;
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
