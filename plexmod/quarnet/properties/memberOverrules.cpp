#include "memberOverrules.h"

namespace {

VxArray<VxRxMemberOverrule::Record>& memberOverruleRecords()
{
  static auto& records = *new VxArray<VxRxMemberOverrule::Record>;
  return records;
}

}   // namespace

int addOverruleRecord(const VxRxMemberOverrule::Record& record)
{
  return memberOverruleRecords().append(record);
}

void overruleInherited(VxRxMemberCollectionBuilder& builder, const wchar_t* name, VxRxMemberOverrule* overrule)
{
  VxRxMember* const member = VxRxMemberQueryEngine::theEngine()->find(builder.owner()->myParent(), name, nullptr);
  VxRxMemberOverrule::addOverrule(member, overrule, false);
  addOverruleRecord({member, overrule});
}

void restoreMemberOverrules()
{
  for (const VxRxMemberOverrule::Record& record : memberOverruleRecords())
    VxRxMemberOverrule::addOverrule(record.member, record.overrule, false);
}

// Keeps the records for restoreMemberOverrules.
void removeMemberOverrules()
{
  VxRxMemberOverrule::removeOverrules(memberOverruleRecords());
}
