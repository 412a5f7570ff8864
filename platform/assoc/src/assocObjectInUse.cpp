/*
 * Holds an object open for the length of a scope. While an action runs, the callback of the pass
 * may supply a substitute, which is used but not closed here.
 */
#include "assocObjectInUse.h"

#include "evaluation.h"

VxDbAssocObjectInUse::VxDbAssocObjectInUse(const VxDbObjectId& id, VxDb::OpenMode mode, VxRxClass* check) : m_id(id)
{
  if (id.isNull())
  {
    m_status = Velt::NotOpen;
    return;
  }
  if (VxDbAssocPass* pass = VxDbAssocPass::of(id.database()))
    if ((m_action = pass->runningAction()))
    {
      pass->callback()->beginActionUseObject(m_action, id, true, mode == VxDb::kForWrite, m_object);
      m_isSubstitute = m_object;
    }
  if (!m_isSubstitute)
    m_status = vxdbOpenObject(m_object, id, check, mode);
  else if (check && !m_object->isKindOf(check))
  {
    m_object = nullptr;
    m_status = Velt::WrongClass;
  }
}

VxDbAssocObjectInUse::~VxDbAssocObjectInUse()
{
  // The callback hears of the end first, while the object is still open.
  if (m_action)
    if (VxDbAssocPass* pass = VxDbAssocPass::of(m_id.database()))
      pass->callback()->endActionUseObject(m_action, m_id, m_object);
  if (m_object && !m_isSubstitute)
    m_object->close();
}
