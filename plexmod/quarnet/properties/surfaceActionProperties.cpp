// Shows the values of an action that makes surfaces as members of the surface that it has made.

#include "assoc/actions/dbAssocExtendSurfaceActionBody.h"
#include "assoc/actions/dbAssocFilletSurfaceActionBody.h"
#include "assoc/actions/dbAssocOffsetSurfaceActionBody.h"
#include "assoc/actions/dbAssocPatchSurfaceActionBody.h"
#include "dbOpen.h"
#include "dbSurfaceFacetProvider.h"
#include "moduleProperty.h"
#include "surfaceKinds.h"
#include "valueTypes.h"

using Velt::ErrorStatus;

namespace {

using OpenAction = VxDbObjectPointer<VxDbAssocSurfaceActionBody>;

// Setting a value only marks the action: the surface is open at that time, and is rebuilt when the command ends. A copy
// outside the drawing reads the action of its original, and never changes it.
template<class Member>
class ActionProperty : public Member
{
public:
  using Member::Member;

protected:
  ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    const auto* const surface = vxrxCast<VxDbSurface>(object);
    if (!surface)
      return Velt::WrongClass;
    const OpenAction action(activeCreationActionBody(*surface));
    return action ? Member::subGetValue(action.object(), value) : action.status();
  }

  ErrorStatus subSetValue(VxRxObject* object, const VxRxValue& value) const override
  {
    const auto* const surface = vxrxCast<VxDbSurface>(object);
    if (!surface)
      return Velt::WrongClass;
    const OpenAction action(surface->objectId().isNull() ? VxDbObjectId() : activeCreationActionBody(*surface),
                            VxDb::kForWrite);
    return action ? Member::subSetValue(action.object(), value) : action.status();
  }
};

// Setting a value (below) removes the expression from which it was computed.
template<class T, class Action, auto read>
T valueOf(const Action& action)
{
  VxString expression, evaluatorId;
  return static_cast<T>((action.*read)(expression, evaluatorId));
}
template<class T, class Action, auto write>
ErrorStatus setValueOf(Action& action, const T& value)
{
  return (action.*write)(value, VxString(), VxString());
}

template<class T, class Action, auto read, auto write>
VxRxMember* actionValue(const wchar_t* name)
{
  return new ActionProperty<ModuleProperty<Action, T, valueOf<T, Action, read>, setValueOf<T, Action, write>>>(name);
}

constexpr const wchar_t* kGeometry = L"Geometry";
using namespace MemberUnit;
using Extend = VxDbAssocExtendSurfaceActionBody;
using Fillet = VxDbAssocFilletSurfaceActionBody;
using Offset = VxDbAssocOffsetSurfaceActionBody;
using Patch = VxDbAssocPatchSurfaceActionBody;

const MemberRow kExtendMembers[] = {
  {L"ExtensionDistance", actionValue<double, Extend, &Extend::distance, &Extend::setDistance>, length, 810, 7205,
   kGeometry, 10},
};
const MemberRow kOffsetMembers[] = {
  {L"OffsetDistance", actionValue<double, Offset, &Offset::distance, &Offset::setDistance>, length, 1033, 7313,
   kGeometry, 10},
};
const MemberRow kFilletMembers[] = {
  {L"FilletRadius", actionValue<double, Fillet, &Fillet::radius, &Fillet::setRadius>, length, 1042, 7322, kGeometry,
   10},
};
const MemberRow kPatchMembers[] = {
  {L"PatchContinuity", actionValue<ContinuityEnum, Patch, &Patch::continuity, &Patch::setContinuity>, none, 1034, 7314,
   kGeometry, 10},
  {L"PatchBulge", actionValue<double, Patch, &Patch::bulge, &Patch::setBulge>, plain, 1035, 7315, kGeometry, 11},
};

}   // namespace

QUARNET_MEMBERS(VxDbAssocExtendSurfaceActionBody, kExtendMembers)
QUARNET_MEMBERS(VxDbAssocOffsetSurfaceActionBody, kOffsetMembers)
QUARNET_MEMBERS(VxDbAssocFilletSurfaceActionBody, kFilletMembers)
QUARNET_MEMBERS(VxDbAssocPatchSurfaceActionBody, kPatchMembers)

void VxDbSurfaceFacetProvider::getFacets(const VxRxObject* object, const VxRxMemberQueryContext*,
                                         VxArray<VxRxClass*>& facets)
{
  const auto* const surface = vxrxCast<VxDbSurface>(object);
  const VxDbObjectId action = surface ? activeCreationActionBody(*surface) : VxDbObjectId();
  if (!action.isNull())
    facets.append(action.objectClass());
}
