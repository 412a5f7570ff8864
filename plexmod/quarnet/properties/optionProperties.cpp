#include "optionProperties.h"

namespace {

constexpr int plain = VxRxUnitTypeAttribute::kPlain, length = VxRxUnitTypeAttribute::kLength,
              angle = VxRxUnitTypeAttribute::kAngle, noUnit = MemberRow::noUnit;
constexpr const wchar_t* geometry = L"Geometry";

const MemberRow sweepMembers[] = {
  {L"DraftAngle", newMember<VxDbSweepOptionsDraftAngleProperty>, angle, 681, 6080, geometry, 3},
  {L"TwistAngle", newMember<VxDbSweepOptionsTwistAngleProperty>, angle, 684, 6083, geometry, 4, nullptr, L"Twist"},
  {L"ScaleFactor", newMember<VxDbSweepOptionsScaleFactorProperty>, plain, 685, 6084, geometry, 3, nullptr, L"scale"},
  {L"AlignAngle", newMember<VxDbSweepOptionsAlignAngleProperty>, angle, 699, 6106, geometry, 2},
  {L"Bank", newMember<VxDbSweepOptionsBankProperty>, noUnit, 683, 6082, geometry, 5},
  {L"StartDraftDistance", newMember<VxDbSweepOptionsStartDraftDistanceProperty>},
  {L"EndDraftDistance", newMember<VxDbSweepOptionsEndDraftDistanceProperty>},
  {L"AlignStart", newMember<VxDbSweepOptionsAlignStartProperty>},
};

const MemberRow loftMembers[] = {
  {L"Closed", newMember<VxDbLoftOptionsClosedProperty>, noUnit, 698, 6095, L"Misc", 22},
  {L"Periodic", newMember<VxDbLoftOptionsPeriodicProperty>, noUnit, 792, 7175, L"Misc", 23},
  {L"StartDraftMagnitude", newMember<VxDbLoftOptionsStartDraftMagnitudeProperty>, length, 695, 6107, geometry, 7},
  {L"EndDraftMagnitude", newMember<VxDbLoftOptionsEndDraftMagnitudeProperty>, length, 697, 6108, geometry, 8},
  {L"StartDraftAngle", newMember<VxDbLoftOptionsStartDraftAngleProperty>, angle, 694, 6093, geometry, 5},
  {L"EndDraftAngle", newMember<VxDbLoftOptionsEndDraftAngleProperty>, angle, 696, 6094, geometry, 6},
};

}   // namespace

void VxDbSweepOptions::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  addMembers(builder, sweepMembers);
}

void VxDbLoftOptions::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  addMembers(builder, loftMembers);
}

void VxDbSurfaceTrimEdgeElement::makeMembers(VxRxMemberCollectionBuilder& builder, void*)
{
  addMember(builder, {L"ObjectId", newMember<VxDbSurfaceTrimEdgeElementObjectIdProperty>});

  // Palettes group trims before they name them, so here the place comes first.
  VxRxMember* const associative = newMember<VxDbSurfaceTrimEdgeElementIsAssociativeTrimProperty>(L"IsAssociativeTrim");
  if (associative)
  {
    associative->attributes().add(new VxRxUiPlacementAttribute(L"Trims", 1));
    associative->attributes().add(new VxRxLocalizedNameAttribute(817));
  }
  builder.add(associative);
}
