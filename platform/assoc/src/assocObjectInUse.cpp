#include "assocObjectInUse.h"

#include "evaluation.h"

VxDbAssocObjectInUse::VxDbAssocObjectInUse(const VxDbObjectId& id, VxDb::OpenMode mode) : m_id(id)
{
  if (VxDbAssocPass* pass = VxDbAssocPass::of(id.database()))
    if ((m_action = pass->runningAction()))
    {
      pass->callback()->beginActionUseObject(m_action, id, true, mode == VxDb::kForWrite, m_object);
      m_isSubstitute = m_object;
    }
  if (!m_isSubstitute)
    m_status = vxdbOpenObject(m_object, id, mode);
}

VxDbAssocObjectInUse::~VxDbAssocObjectInUse()
{
  if (m_action)
    if (VxDbAssocPass* pass = VxDbAssocPass::of(m_id.database()))
      pass->callback()->endActionUseObject(m_action, m_id, m_object);
  if (m_object && !m_isSubstitute)
    m_object->close();
}
