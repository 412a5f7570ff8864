// The members that a class has of its own, in the order of its builder and by name.
#pragma once

#include <string_view>
#include <unordered_map>
#include <vector>

class VxRxMember;

class ClassMembers
{
public:
  void add(VxRxMember* member);   // of several members with the same name, find returns the first
  VxRxMember* find(std::wstring_view name) const;
  const std::vector<VxRxMember*>& inOrder() const { return m_inOrder; }

private:
  std::vector<VxRxMember*> m_inOrder;
  std::unordered_map<std::wstring_view, VxRxMember*> m_byName;
};
