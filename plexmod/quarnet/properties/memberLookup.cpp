#include "memberLookup.h"

VxRxValue MemberLookup::value(const VxRxObject* object) const
{
  const VxRxProperty* member = m_member;
  if (!member)
  {
    const VxRxMemberQueryEngine* const engine = VxRxMemberQueryEngine::theEngine();
    m_member = member = vxrxCast<VxRxProperty>(engine->find(object, m_nameOrPath, engine->promotingContext()));
  }
  VxRxValue value = VxRxValue::varies();
  return member && !member->getValue(object, value) ? value : VxRxValue::varies();
}
