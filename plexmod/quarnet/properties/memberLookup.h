// memberLookup.h
//
// Reads another member of the same object, for conditions such as "applies to closed lofts only":
//
//     bool isClosedLoft(const VxRxObject* object)
//     {
//       static const MemberLookup closed(L"LoftOptions/Closed");
//       return closed.value(object) == VxRxValue(true);
//     }
//
// The member is looked up once, in the first object that has it, and then used for all others.
#pragma once

#include "rxQuery.h"

#include <atomic>

class MemberLookup
{
public:
  explicit MemberLookup(const wchar_t* nameOrPath) : m_nameOrPath(nameOrPath) {}

  // Returns VxRxValue::varies(), which is equal to no constant, if the member is missing or cannot be read.
  VxRxValue value(const VxRxObject* object) const;

private:
  const wchar_t* m_nameOrPath;
  mutable std::atomic<const VxRxProperty*> m_member{nullptr};
};
