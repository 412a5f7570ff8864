#include "memberLookup.h"

MemberLookup::MemberLookup(const VxRxObject* firstObject, const wchar_t* nameOrPath)
{
  const VxRxMemberQueryEngine* const engine = VxRxMemberQueryEngine::theEngine();
  m_member = vxrxCast<VxRxProperty>(engine->find(firstObject, nameOrPath, engine->promotingContext()));
}

VxRxValue MemberLookup::value(const VxRxObject* object) const
{
  VxRxValue value = VxRxValue::varies();
  return m_member && !m_member->getValue(object, value) ? value : VxRxValue::varies();
}
