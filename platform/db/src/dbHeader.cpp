#include "dbHeader.h"

#include "dbDatabase.h"
#include "dbUndoLog.h"

void VxDbHeader::recordChange(std::function<void()> exchange)
{
  m_database->undoLog().recordExchange(std::move(exchange));
}
