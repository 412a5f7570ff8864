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
const HiddenMember kHidden[] = {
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

constexpr const wchar_t* kGeometry = L"Geometry";

using Helix = VxDbHelix;
using namespace MemberUnit;

const MemberRow kMembers[] = {
  {L"TurnSlope", member<Helix, &Helix::turnSlope>, angle, 565, 6034, kGeometry, 12},
  {L"TotalLength", member<Helix, &Helix::totalLength>, length, 566, 6035, kGeometry, 13, viewerMarker},
  {L"Height", member<Helix, &Helix::height, &Helix::setHeight>, length, 128, 2654, kGeometry, 6, viewerMarker},
  {L"BaseRadius", member<Helix, &Helix::baseRadius, &Helix::setBaseRadius>, length, 533, 2656, kGeometry, 9,
   viewerMarker},
  {L"AxisVector", member<Helix, &Helix::axisVector, &Helix::setAxisVector>},
  {L"TopRadius", member<Helix, &Helix::topRadius, &Helix::setTopRadius>, length, 534, 2658, kGeometry, 10,
   viewerMarker},
  {L"Twist", member<Helix, &Helix::twist, &Helix::setTwist>, none, 1249, 2666, kGeometry, 11},
  {L"Position", member<Helix, &Helix::axisPoint, moveTo>, none, 929, 2664, kGeometry, 4},
  {L"Constrain", member<Helix, &Helix::constrain, &Helix::setConstrain>, none, 563, 6033, kGeometry, 5},
  {L"Turns", member<Helix, &Helix::turns, &Helix::setTurns>, plain, 535, 2660, kGeometry, 7},
  {L"TurnHeight", member<Helix, &Helix::turnHeight, &Helix::setTurnHeight>, length, 536, 2662, kGeometry, 8},
};

}   // namespace

void VxDbHelix::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  for (const HiddenMember& member : kHidden)
    if (member.isCollection)
      overruleInherited(builder, member.name, new HiddenCollection<VxDbHelix>);
    else
      overruleInherited(builder, member.name, new HiddenProperty<VxDbHelix>);
  addMembers(builder, kMembers);
}
