// Grips of lofts and networks, and the changes that drags make to their inputs.

#include "gePlane.h"
#include "loftInputs.h"
#include "surfaces/fromProfiles/profileOutline.h"

using Velt::ErrorStatus;

namespace {

// A profile without a usable frame does not end the loop. Its status goes to addEntityGrips
// together with the frame, and only an error from there is returned.
ErrorStatus addGrips(const LoftInputs& inputs, const VxArray<OwnEntity>& profiles, ProfileGrip::Kind kind,
                     GripRecords& grips)
{
  for (int i = 0; i < profiles.length(); ++i)
  {
    ProfileGrip grip;
    grip.kind = kind;
    // moveNetworkGrips uses this index to find the profile again, so the order of the profiles
    // must not change in between.
    grip.place = i;
    Frame frame;
    const ErrorStatus frameStatus = inputs.getGripSystem(grip, frame);
    if (const ErrorStatus status = addEntityGrips<ShPrimitiveAppData>(profiles[i], grip, frameStatus, frame, grips))
      return status;
  }
  return Velt::Ok;
}

}   // namespace

ErrorStatus LoftInputs::getGrips(const GripView&, GripRecords& grips) const
{
  ErrorStatus status = addGrips(*this, sections, ProfileGrip::Section, grips);
  if (status || !path)
    return status;
  ProfileGrip ofPath;
  // The place is left alone, because getGripSystem ignores it for the path.
  ofPath.kind = ProfileGrip::LoftPath;
  Frame frame;
  status = getGripSystem(ofPath, frame);
  return addEntityGrips<ShPrimitiveAppData>(path, ofPath, status, frame, grips);
}

ErrorStatus LoftInputs::getNetworkGrips(GripRecords& grips) const
{
  const ErrorStatus status = addGrips(*this, sections, ProfileGrip::Section, grips);
  return status ? status : addGrips(*this, guides, ProfileGrip::Guide, grips);
}

// A planar entity supplies its own plane, a line borrows the user's, and anything else gives
// NotPlanar. The frame is not set in that last case.
ErrorStatus LoftInputs::getGripSystem(const ProfileGrip& grip, Frame& frame) const
{
  if (grip.kind != ProfileGrip::Section && grip.kind != ProfileGrip::Guide && grip.kind != ProfileGrip::LoftPath)
    return Velt::NotApplicable;
  const VxDbEntity* const entity = grip.kind == ProfileGrip::LoftPath ? path.get()
                                   : grip.kind == ProfileGrip::Guide  ? entityAt(guides, grip.place)
                                                                      : entityAt(sections, grip.place);
  if (!entity)
    return Velt::InvalidInput;
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  const ErrorStatus status = entity->getPlane(plane, planarity);
  if (planarity == VxDb::kPlanar)
    frame = Frame(plane.pointOnPlane(), plane.normal().perpVector(), plane.normal());
  if (planarity != VxDb::kLinear)
    return planarity == VxDb::kPlanar ? status : ErrorStatus(Velt::NotPlanar);
  // The entity is a line: use the plane of the user's coordinate system, with the x axis along the line.
  const Frame user = Frame::ofUser();
  const ProfileOutline line(entity);
  // Projects the direction of the line into the user's xy plane. With z = (0, 0, 1), a direction
  // of (3, 4, 5) becomes (3, 4, 0) and then (0.6, 0.8, 0). A line parallel to z leaves no length,
  // so the user's x axis is taken instead.
  const VxGeVector3d along = line.farthest(user.x, user.z).tangent.orthoProject(user.z).normal();
  frame = Frame(line.middle(), along.isZeroLength() ? user.x : along, user.z);
  return status;
}

ErrorStatus LoftInputs::moveGrips(const GripDrag& drag)
{
  // Without guides the dragged points move one by one, those of the path included. With guides all
  // inputs are shifted together by the offset.
  return guides.isEmpty() ? moveNetworkGrips(drag) : transformBy(VxGeMatrix3d::translation(drag.offset));
}

ErrorStatus LoftInputs::moveNetworkGrips(const GripDrag& drag)
{
  // The first error ends the loop, and grips handled before it stay moved.
  for (const ShPrimitiveAppData* const grip : drag.grips)
  {
    // For a grip of the path this refers to the sections but is not used, which is why isOfPath is
    // tested before each access.
    VxArray<OwnEntity>& profiles = grip->profile.kind == ProfileGrip::Guide ? guides : sections;
    const bool isOfPath = grip->profile.kind == ProfileGrip::LoftPath;
    if (!isOfPath && !entityAt(profiles, grip->profile.place))
      return Velt::InvalidInput;
    VxArray<int> point;
    point.append(grip->index);
    if (const ErrorStatus status = moveEntityGrips(isOfPath ? path : profiles[grip->profile.place], point, drag.offset))
      return status;
  }
  return Velt::Ok;
}
