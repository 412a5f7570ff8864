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

// The records stay: builders do not run again, and what is detached already is passed over next time.
void removeMemberOverrules()
{
  VxRxMemberOverrule::removeOverrules(memberOverruleRecords());
}
