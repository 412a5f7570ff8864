// The grips of primitives, and what happens when they are dragged.

#include "dbImpShPrimitive.h"
#include "giViewport.h"
#include "grips/gripView.h"
#include "solhist/solidGripDimensions.h"
#include "surfaces/fromProfiles/profileGrips.h"

using Velt::ErrorStatus;

std::unique_ptr<ShPrimitiveAppData> VxDbImpShPrimitive::newGripData() const
{
  return std::make_unique<ShPrimitiveAppData>();
}

ErrorStatus VxDbImpShPrimitive::getGripPoints(double gripLength, const VxGeVector3d& viewDir, bool withDimensions,
                                              GripRecords& records, VxArray<VxDbGripData*>& grips)
{
  constexpr UInt32 kReshapes = 4;   // flag of a grip
  if (const GripsOfProfiles* const profiles = gripsOfProfiles())
  {
    GripRecords ofProfiles;
    if (const ErrorStatus status = profiles->getGrips({gripLength, viewDir, {}}, ofProfiles))
      return status;
    // The grips refer to the records themselves, not to the list. Moving the owning pointers to
    // the caller's list below leaves the records at their addresses.
    appendGrips(ofProfiles, false, withDimensions, grips);
    for (auto& own : ofProfiles)
    {
      own->shape = self()->isA();
      records.push_back(std::move(own));
    }
    return Velt::Ok;
  }
  const ShapeGrips offered = this->grips(gripLength);
  if (offered.empty())
    return Velt::NothingToOffer;
  const VxGeMatrix3d system = measures().place;
  const VxGeVector3d axis = system * VxGeVector3d::kZAxis;
  const VxGiViewport* const view = hostInternalServices() ? hostInternalServices()->vxGetCurVP() : nullptr;
  // Without a current viewport both flags are false, so grips that are shown only with the base or
  // the axis are left out.
  const bool seesBase = view && !isSeenFromEdge(axis, *view);
  const bool seesAxis = view && !isSeenFromEnd(axis, *view);

  for (const ShapeGrip& one : offered)
  {
    if ((one.shown == ShapeGrip::WithBase && !seesBase) || (one.shown == ShapeGrip::WithAxis && !seesAxis))
      continue;
    // A grip that pulls no length can only move the shape; moveGripPoints makes the same
    // distinction.
    const bool moves = one.pulls.empty();
    auto* const own = newGripData().release();
    own->index = one.index;
    own->shape = self()->isA();
    own->grip = one;
    own->place = system;
    own->point = system * one.point;
    own->direction = system * one.direction;
    own->side = one.side.isZeroLength() ? axis.crossProduct(viewDir) : system * one.side;
    if (moves && !seesBase)   // its symbol lies in the plane of the base, and would be seen edge-on
    {
      // The side is worked out first, because without a viewport it depends on the direction
      // before that is replaced.
      own->side = view ? view->yAxis() : own->direction.crossProduct(viewDir);
      own->direction = view ? view->xAxis() : own->direction;
    }

    // The list takes ownership here, before a grip is made that refers to the record.
    records.emplace_back(own);
    VxDbGripData& grip = appendGrip(*own, grips);
    grip.flags = moves ? UInt32(VxDbGripData::kMoves) : kReshapes;
    // A moving grip without a size has nothing to show as a dimension.
    if (!withDimensions || (moves && one.size.isZeroLength()))
      continue;
    grip.flags |= VxDbGripData::kHasDimensions;
    grip.hoverDimensions = addSolidHoverDimensions;
    grip.hotGripDimensions = addSolidEditDimensions;
  }
  return Velt::Ok;
}

// A single grip changes sizes of a shape; several together move it.
ErrorStatus VxDbImpShPrimitive::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags,
                                               std::vector<double>& lengths)
{
  // The last record stands for the whole selection, so appData must not be empty. If it belongs to
  // a profile, the step must have gripsOfProfiles.
  const auto& grip = *static_cast<const ShPrimitiveAppData*>(appData.last());
  if (grip.profile.kind != ProfileGrip::None)
    return dragGrips(*gripsOfProfiles(), GripDrag(appData, offset, flags));
  const std::vector<GripPull>& pulls = grip.grip.pulls;
  // Leaves one length per pull for a single grip, and none for several. A single grip without
  // pulls also ends with an empty list, and so moves the shape.
  lengths.resize(appData.length() > 1 ? 0 : pulls.size());
  return reshape([&](ShapeMeasures& measures) {
    if (lengths.empty())
      measures.place.preMultBy(VxGeMatrix3d::translation(offset));
    for (size_t i = 0; i < lengths.size(); ++i)
    {
      // Place and point come from the record, so the offset counts from where the grip was when it
      // was made. A refusal ends the change before reshape has stored anything, even if earlier
      // pulls were accepted.
      if (const ErrorStatus refused = pulls[i].drag(grip.place, grip.point, offset, flags, lengths[i]))
        return refused;
      // All pulls of the grip work on the same copy of the measures, which reshape then checks and
      // builds once.
      pulls[i].resize(measures, lengths[i]);
    }
    return ErrorStatus(Velt::Ok);
  });
}
