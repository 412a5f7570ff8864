#include "dbShHistory.h"

OpenedHistory::OpenedHistory(const VxDbOwnedObjectHolder& link, VxDb::OpenMode mode, bool openErased)
{
  VxDbObject* object = nullptr;
  if (link.isNull() || !VxDbShHistory::desc())
    return;
  if (link.id().isNull())
    object = VxDbObject::cast(link.object());
  else if ((m_status = vxdbOpenObject(object, link.id(), VxDbShHistory::desc(), mode, openErased)))
    return;
  m_history = vxrxCast<VxDbShHistory>(object);
  m_status = m_history ? Velt::Ok : Velt::NoObject;
  if (!m_history || m_history->isEvaluable())
    return;
  close();
  m_status = Velt::NoObject;
}

void OpenedHistory::close()
{
  if (m_history && !m_history->objectId().isNull())
    m_history->close();
  m_history = nullptr;
}
