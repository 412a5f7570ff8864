/*
 * Turns the points of profile entities into grip records, hands these to the host as grips, and
 * applies drags to them. addEntityGrips numbers the points of an entity, and a drag returns these
 * numbers through GripDrag::pointsOf to moveEntityGrips, so both must see the entity in the same
 * form. dragGrips lets the owner of the profiles rebuild itself first and only then brings the
 * dimensions up to date.
 */
#include "profileGrips.h"

#include "dbImpEntity.h"
#include "grips/gripView.h"
#include "hostHelpers.h"
#include "profileGripDimensions.h"
#include "surfaces/profiles/db3dProfileData.h"

#include <algorithm>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(SweptSurfaceAppData)
QUARNET_DEFINE_CLASS(RevolvedSurfaceAppData)

// --- what is dragged

GripDrag::GripDrag(const VxArray<void*>& appData, const VxGeVector3d& dragged, int moveFlags)
  : offset(dragged), flags(moveFlags)
{
  // The records are not owned here and must outlive the drag. Null entries are skipped, so `grips`
  // may be shorter than appData or empty.
  for (const void* const data : appData)
    if (data)
      grips.push_back(static_cast<const ShPrimitiveAppData*>(data));
}

VxArray<int> GripDrag::pointsOf(ProfileGrip::Kind kind) const
{
  VxArray<int> points;
  for (const ShPrimitiveAppData* const grip : grips)
    if (grip->profile.kind == kind)
      points.append(grip->index);
  return points;
}

const ShPrimitiveAppData* GripDrag::last(ProfileGrip::Kind kind) const
{
  // Searches from the back, so the later of two grips of the same kind wins.
  const auto found = std::find_if(grips.rbegin(), grips.rend(),
                                  [kind](const ShPrimitiveAppData* grip) { return grip->profile.kind == kind; });
  return found == grips.rend() ? nullptr : *found;
}

bool GripDrag::changesOnlySizes() const
{
  // Also true if there are no grips at all.
  return std::all_of(grips.begin(), grips.end(), [](const ShPrimitiveAppData* grip) { return grip->profile.isSize(); });
}

// --- points of entities

namespace {

void showFitPoints(VxDbEntity* entity)
{
  VxDb3dProfileData data(entity, false);
  // The entity belongs to the caller; without this, `data` would act as its owner too.
  data.setIsOwnerOfEntity(false);
  data.convertCVSpline();
}

}   // namespace

void orientMark(ShPrimitiveAppData& grip, ErrorStatus frameStatus, const Frame& frame, const VxDbEntity* entity)
{
  // An entity that defines no plane of its own takes the user's coordinate system, which counts as
  // a known frame below. After any other error the frame is unknown and the screen axes are used.
  const Frame plane = frameStatus == Velt::NotPlanar ? Frame::ofUser() : frame;
  VeltInternalServices* const services = hostInternalServices();
  const VxGiViewport* const view = services ? services->vxGetCurVP() : nullptr;
  const bool isKnown = !frameStatus || frameStatus == Velt::NotPlanar;
  if (services && (!isKnown || !view || isSeenFromEdge(plane.z, *view)))
  {
    const VxGiViewport& screen = *services->vxGetDocsCurVP(globalsOf(entity->impEntity()));
    grip.direction = screen.xAxis();
    grip.side = screen.yAxis();
    return;
  }
  grip.direction = plane.x;
  grip.side = plane.y;
}

template<class Data>
ErrorStatus addEntityGrips(const OwnEntity& entity, const ProfileGrip& grip, ErrorStatus frameStatus,
                           const Frame& frame, GripRecords& grips)
{
  // showFitPoints converts the entity it is given, so the work is done on a separate OwnEntity and
  // not on the parameter.
  const OwnEntity shown = entity;
  if (!shown)
    return Velt::InvalidInput;
  showFitPoints(shown.get());
  VxGePoint3dArray points;
  VxArray<int> snapModes, geomIds;
  if (const ErrorStatus status = shown.get()->getGripPoints(points, snapModes, geomIds))
    return status;
  // The orientation is the same for all points of the entity, so it is determined once and copied
  // into each record.
  ShPrimitiveAppData mark;
  orientMark(mark, frameStatus, frame, shown.get());
  for (int i = 0; i < points.length(); ++i)
  {
    auto own = std::make_unique<Data>();
    own->index = i;
    own->point = points[i];
    own->profile = grip;
    own->direction = mark.direction;
    own->side = mark.side;
    grips.push_back(std::move(own));
  }
  return Velt::Ok;
}

// The template is defined in this source file, so each data class that other files use with it
// needs a line here, or linking fails.
#define ENTITY_GRIPS(Data)                                                                                             \
  template ErrorStatus addEntityGrips<Data>(const OwnEntity&, const ProfileGrip&, ErrorStatus, const Frame&,           \
                                            GripRecords&);
ENTITY_GRIPS(ShPrimitiveAppData)
ENTITY_GRIPS(SweptSurfaceAppData)
ENTITY_GRIPS(RevolvedSurfaceAppData)

ErrorStatus moveEntityGrips(OwnEntity& entity, const VxArray<int>& points, const VxGeVector3d& offset)
{
  if (!entity)
    return Velt::InvalidInput;
  // The indices were given out by addEntityGrips after the same conversion. Without it, index 2
  // could mean a control point instead of the third fit point.
  showFitPoints(entity.get());
  return entity.get()->moveGripPointsAt(points, offset);
}

// --- for the host

void appendGrips(const GripRecords& records, bool arePointsDriven, bool withDimensions, VxArray<VxDbGripData*>& grips)
{
  for (const auto& own : records)
  {
    VxDbGripData& grip = appendGrip(*own, grips);
    // Point grips get no dimension callback. Size grips without dimensions keep the flags that
    // appendGrip has set.
    if (!own->profile.isSize())
      grip.flags = VxDbGripData::kMoves | (arePointsDriven ? UInt32(VxDbGripData::kDriven) : 0);
    else if (withDimensions)
    {
      grip.flags = VxDbGripData::kHasDimensions;
      grip.hoverDimensions = grip.hotGripDimensions = addSizeDimension;
    }
  }
}

ErrorStatus dragGrips(GripsOfProfiles& profiles, const GripDrag& drag)
{
  if (drag.grips.empty() || drag.offset.isZeroLength())
    return Velt::Ok;
  if (const ErrorStatus status = profiles.moveGrips(drag))
    return status;
  // The value is read after moveGrips, so the dimension shows what the rebuilt shape really has.
  // For a point grip showSize finds no dimension to change.
  if (drag.grips.size() > 1)
    std::for_each(drag.grips.begin(), drag.grips.end(), [](const ShPrimitiveAppData* grip) { grip->hideDimData(); });
  else
    showSize(*drag.grips[0], profiles.gripValue(*drag.grips[0]));
  return Velt::Ok;
}
