// The members of values that consist of several parts: the options of sweeps and lofts, and the trims of a surface.
// Objects that have such a value show these members as their own.

#include "moduleProperty.h"
#include "valueTypes.h"

namespace {

constexpr const wchar_t* kGeometry = L"Geometry";

using Sweep = VxDbSweepOptions;
using Loft = VxDbLoftOptions;
using Trim = VxDbSurfaceTrimEdgeElement;
using namespace MemberUnit;

const MemberRow kSweepMembers[] = {
  {L"DraftAngle", member<Sweep, &Sweep::draftAngle, &Sweep::setDraftAngle>, angle, 681, 6080, kGeometry, 3},
  {L"TwistAngle", member<Sweep, &Sweep::twistAngle, &Sweep::setTwistAngle>, angle, 684, 6083, kGeometry, 4, nullptr,
   L"Twist"},
  {L"ScaleFactor", member<Sweep, &Sweep::scaleFactor, &Sweep::setScaleFactor>, plain, 685, 6084, kGeometry, 3, nullptr,
   L"scale"},
  {L"AlignAngle", member<Sweep, &Sweep::alignAngle, &Sweep::setAlignAngle>, angle, 699, 6106, kGeometry, 2},
  {L"Bank", member<Sweep, &Sweep::bank, &Sweep::setBank>, none, 683, 6082, kGeometry, 5},
  {L"StartDraftDistance", member<Sweep, &Sweep::startDraftDist, &Sweep::setStartDraftDist>},
  {L"EndDraftDistance", member<Sweep, &Sweep::endDraftDist, &Sweep::setEndDraftDist>},
  {L"AlignStart", member<Sweep, &Sweep::alignStart, &Sweep::setAlignStart>},
};

// A loft that is closed in a palette is expected to be smooth everywhere, so it also becomes periodic.
void closeSmoothly(Loft& options, bool closed)
{
  closed ? options.setPeriodic(true) : options.setClosed(false);
}

const MemberRow kLoftMembers[] = {
  {L"Closed", member<Loft, &Loft::closed, closeSmoothly>, none, 698, 6095, L"Misc", 22},
  {L"Periodic", member<Loft, &Loft::periodic, &Loft::setPeriodic>, none, 792, 7175, L"Misc", 23},
  {L"StartDraftMagnitude", member<Loft, &Loft::draftStartMag, &Loft::setDraftStartMag>, length, 695, 6107, kGeometry,
   7},
  {L"EndDraftMagnitude", member<Loft, &Loft::draftEndMag, &Loft::setDraftEndMag>, length, 697, 6108, kGeometry, 8},
  {L"StartDraftAngle", member<Loft, &Loft::draftStart, &Loft::setDraftStart>, angle, 694, 6093, kGeometry, 5},
  {L"EndDraftAngle", member<Loft, &Loft::draftEnd, &Loft::setDraftEnd>, angle, 696, 6094, kGeometry, 6},
};

}   // namespace

QUARNET_MEMBERS(VxDbSweepOptions, kSweepMembers)
QUARNET_MEMBERS(VxDbLoftOptions, kLoftMembers)

void VxDbSurfaceTrimEdgeElement::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  addMember(builder, {L"ObjectId", member<Trim, &Trim::objectId, &Trim::objectId>});

  // For trims, palettes need the placement in front of the name, so the attributes are added here and not by addMember.
  VxRxMember* const associative = member<Trim, &Trim::associativity, &Trim::associativity>(L"IsAssociativeTrim");
  if (associative)
  {
    associative->attributes().add(new VxRxUiPlacementAttribute(L"Trims", 1));
    associative->attributes().add(new VxRxLocalizedNameAttribute(817));
  }
  builder.add(associative);
}
