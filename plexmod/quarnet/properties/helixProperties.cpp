#include "helixProperties.h"

#include "memberOverrules.h"

namespace {

// What a helix inherits and does not show: how its curve is made is its own affair.
struct HiddenMember
{
  const wchar_t* name;
  bool isCollection = false;
};
const HiddenMember hidden[] = {
  {L"MaterialId"},
  {L"ShadowDisplay"},
  {L"KnotParameterization"},
  {L"SplineFrame"},
  {L"NumControlPoints"},
  {L"NumFitPoints"},
  {L"ControlPoints", true},
  {L"FitPoints", true},
  {L"FitTolerance"},
  {L"Degree"},
  {L"Type"},
  {L"IsPlanar"},
  {L"StartFitTangent"},
  {L"EndFitTangent"},
  {L"Closed"},
  {L"SplineIsPeriodic"},
};

constexpr int plain = VxRxUnitTypeAttribute::kPlain, length = VxRxUnitTypeAttribute::kLength,
              angle = VxRxUnitTypeAttribute::kAngle, noUnit = MemberRow::noUnit;
constexpr const wchar_t* geometry = L"Geometry";

const MemberRow members[] = {
  {L"TurnSlope", newMember<VxDbHelixTurnSlopeProperty>, angle, 565, 6034, geometry, 12},
  {L"TotalLength", newMember<VxDbHelixTotalLengthProperty>, length, 566, 6035, geometry, 13, viewerMarker},
  {L"Height", newMember<VxDbHelixHeightProperty>, length, 128, 2654, geometry, 6, viewerMarker},
  {L"BaseRadius", newMember<VxDbHelixBaseRadiusProperty>, length, 533, 2656, geometry, 9, viewerMarker},
  {L"AxisVector", newMember<VxDbHelixAxisVectorProperty>},
  {L"TopRadius", newMember<VxDbHelixTopRadiusProperty>, length, 534, 2658, geometry, 10, viewerMarker},
  {L"Twist", newMember<VxDbHelixTwistProperty>, noUnit, 1249, 2666, geometry, 11},
  {L"Position", newMember<VxDbHelixPositionProperty>, noUnit, 929, 2664, geometry, 4},
  {L"Constrain", newMember<VxDbHelixConstrainProperty>, noUnit, 563, 6033, geometry, 5},
  {L"Turns", newMember<VxDbHelixTurnsProperty>, plain, 535, 2660, geometry, 7},
  {L"TurnHeight", newMember<VxDbHelixTurnHeightProperty>, length, 536, 2662, geometry, 8},
};

}   // namespace

void VxDbHelix::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  for (const HiddenMember& member : hidden)
    if (member.isCollection)
      overruleInherited(builder, member.name, new HiddenCollection<VxDbHelix>);
    else
      overruleInherited(builder, member.name, new HiddenProperty<VxDbHelix>);
  addMembers(builder, members);
}
