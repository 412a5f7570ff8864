// memberLookup.h
//
// For conditions that ask another member of the same object, such as "applies to closed lofts only":
//
//     bool isClosedLoft(const VxRxObject* object)
//     {
//       static const MemberLookup closed(object, L"LoftOptions/Closed");
//       return closed.value(object) == VxRxValue(true);
//     }
//
// The member is looked up once, through the object that asks first; if that one has no such member, there is none for
// anybody. So ask only for objects of the class that the condition belongs to.
#pragma once

#include "rxQuery.h"

class MemberLookup
{
public:
  MemberLookup(const VxRxObject* firstObject, const wchar_t* nameOrPath);

  // VxRxValue::varies(), which equals no constant, where the member is missing or cannot be read.
  VxRxValue value(const VxRxObject* object) const;

private:
  const VxRxProperty* m_member = nullptr;
};
