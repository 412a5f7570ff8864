#include "helix/dbHelix.h"
#include "memberOverrules.h"
#include "moduleProperty.h"
#include "valueTypes.h"

namespace {

// Inherited members that a helix does not show, most of them because its curve is computed from its parameters.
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

Velt::ErrorStatus moveTo(VxDbHelix& helix, const VxGePoint3d& axisPoint)
{
  return helix.setAxisPoint(axisPoint, true);
}

constexpr const wchar_t* geometry = L"Geometry";

using Helix = VxDbHelix;
using namespace MemberUnit;

const MemberRow members[] = {
  {L"TurnSlope", member<Helix, &Helix::turnSlope>, angle, 565, 6034, geometry, 12},
  {L"TotalLength", member<Helix, &Helix::totalLength>, length, 566, 6035, geometry, 13, viewerMarker},
  {L"Height", member<Helix, &Helix::height, &Helix::setHeight>, length, 128, 2654, geometry, 6, viewerMarker},
  {L"BaseRadius", member<Helix, &Helix::baseRadius, &Helix::setBaseRadius>, length, 533, 2656, geometry, 9,
   viewerMarker},
  {L"AxisVector", member<Helix, &Helix::axisVector, &Helix::setAxisVector>},
  {L"TopRadius", member<Helix, &Helix::topRadius, &Helix::setTopRadius>, length, 534, 2658, geometry, 10, viewerMarker},
  {L"Twist", member<Helix, &Helix::twist, &Helix::setTwist>, none, 1249, 2666, geometry, 11},
  {L"Position", member<Helix, &Helix::axisPoint, moveTo>, none, 929, 2664, geometry, 4},
  {L"Constrain", member<Helix, &Helix::constrain, &Helix::setConstrain>, none, 563, 6033, geometry, 5},
  {L"Turns", member<Helix, &Helix::turns, &Helix::setTurns>, plain, 535, 2660, geometry, 7},
  {L"TurnHeight", member<Helix, &Helix::turnHeight, &Helix::setTurnHeight>, length, 536, 2662, geometry, 8},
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
