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

using Maker = VxDbObjectPointer<VxDbAssocSurfaceActionBody>;

// Setting a value only marks the action: the surface is open at that time, and is rebuilt when the command ends. A copy
// outside the drawing reads the action of its original, and never changes it.
template<class Member>
class MakerProperty : public Member
{
public:
  using Member::Member;

protected:
  ErrorStatus subGetValue(const VxRxObject* object, VxRxValue& value) const override
  {
    const auto* const surface = vxrxCast<VxDbSurface>(object);
    if (!surface)
      return Velt::WrongClass;
    const Maker maker(activeMakerOf(*surface));
    return maker ? Member::subGetValue(maker.object(), value) : maker.status();
  }

  ErrorStatus subSetValue(VxRxObject* object, const VxRxValue& value) const override
  {
    const auto* const surface = vxrxCast<VxDbSurface>(object);
    if (!surface)
      return Velt::WrongClass;
    const Maker maker(surface->objectId().isNull() ? VxDbObjectId() : activeMakerOf(*surface), VxDb::kForWrite);
    return maker ? Member::subSetValue(maker.object(), value) : maker.status();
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
VxRxMember* makerValue(const wchar_t* name)
{
  return new MakerProperty<ModuleProperty<Action, T, valueOf<T, Action, read>, setValueOf<T, Action, write>>>(name);
}

constexpr const wchar_t* geometry = L"Geometry";
using namespace MemberUnit;
using Extend = VxDbAssocExtendSurfaceActionBody;
using Fillet = VxDbAssocFilletSurfaceActionBody;
using Offset = VxDbAssocOffsetSurfaceActionBody;
using Patch = VxDbAssocPatchSurfaceActionBody;

const MemberRow extendMembers[] = {
  {L"ExtensionDistance", makerValue<double, Extend, &Extend::distance, &Extend::setDistance>, length, 810, 7205,
   geometry, 10},
};
const MemberRow offsetMembers[] = {
  {L"OffsetDistance", makerValue<double, Offset, &Offset::distance, &Offset::setDistance>, length, 1033, 7313, geometry,
   10},
};
const MemberRow filletMembers[] = {
  {L"FilletRadius", makerValue<double, Fillet, &Fillet::radius, &Fillet::setRadius>, length, 1042, 7322, geometry, 10},
};
const MemberRow patchMembers[] = {
  {L"PatchContinuity", makerValue<ContinuityEnum, Patch, &Patch::continuity, &Patch::setContinuity>, none, 1034, 7314,
   geometry, 10},
  {L"PatchBulge", makerValue<double, Patch, &Patch::bulge, &Patch::setBulge>, plain, 1035, 7315, geometry, 11},
};

}   // namespace

QUARNET_MEMBERS(VxDbAssocExtendSurfaceActionBody, extendMembers)
QUARNET_MEMBERS(VxDbAssocOffsetSurfaceActionBody, offsetMembers)
QUARNET_MEMBERS(VxDbAssocFilletSurfaceActionBody, filletMembers)
QUARNET_MEMBERS(VxDbAssocPatchSurfaceActionBody, patchMembers)

void VxDbSurfaceFacetProvider::getFacets(const VxRxObject* object, const VxRxMemberQueryContext*,
                                         VxArray<VxRxClass*>& facets)
{
  const auto* const surface = vxrxCast<VxDbSurface>(object);
  const VxDbObjectId maker = surface ? activeMakerOf(*surface) : VxDbObjectId();
  if (!maker.isNull())
    facets.append(maker.objectClass());
}
