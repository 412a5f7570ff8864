/*
 * Keeps the profile, axis and angles of a revolved surface, and builds its body from them. New
 * values are put into a set of inputs of their own, which make or remake takes over. The profile
 * is stored already turned by the start angle, so building needs only the revolve angle.
 */
#include "dbImpRevolvedSurface.h"

#include "assoc/actionParamNames.h"
#include "dbConvert.h"
#include "hostHelpers.h"
#include "surfaces/fromProfiles/drivingAction.h"
#include "surfaces/fromProfiles/profileBodies.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/profiles/dbRevolveProfileData.h"
#include "surfaces/profiles/profileChecks.h"

using Velt::ErrorStatus;

ErrorStatus RevolvedSurfaceInputs::transformBy(const VxGeMatrix3d& matrix)
{
  const ErrorStatus status = RevolveInputs::transformBy(matrix);
  // A negative determinant means a mirroring: the one at the XY plane has -1, while rotations and
  // moves have +1 and leave the axis to the base class alone.
  if (matrix.det() < 0)
    direction.negate();
  return status;
}

ErrorStatus RevolvedSurfaceInputs::build(KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile)
{
  options.solid = false;
  RevolveProfileShape shape;
  // Checks profile and axis before the kernel is called. Only the status counts here; the details
  // in shape are not used.
  const ErrorStatus status = options.checkRevolveCurve(profile.get(), axisPoint, direction, shape, false);
  return status ? status
                : createRevolvedBody(options, profile.get(), axisPoint, direction, angle, body, numberedProfile);
}

ErrorStatus VxDbImpRevolvedSurface::createRevolvedSurface(const VxDbEntity* profile, const VxGePoint3d& axisPoint,
                                                          const VxGeVector3d& axis, double angle, double startAngle,
                                                          const VxDbImpRevolveOptions& options)
{
  RevolvedSurfaceInputs next;
  next.profile = OwnEntity(makeProfileEntityCopy(profile));
  if (!next.profile)
    return Velt::InvalidInput;
  // Any point of the axis describes the same axis; the one near the profile is stored. This needs
  // the copied profile, hence the null test before it.
  next.axisPoint = getAxisPointNearProfile(*next.profile.get(), axisPoint, axis);
  next.direction = axis;
  next.angle = angle;
  next.startAngle = startAngle;
  next.options = options;
  next.options.solid = false;
  // With a start angle of 30 degrees and an angle of 90, the profile is stored at 30 and the
  // surface reaches from there to 120. If turning fails, nothing has been handed to make yet.
  if (startAngle != 0)
    if (const ErrorStatus status = next.profile.transformBy(VxGeMatrix3d::rotation(startAngle, axis, next.axisPoint)))
      return status;
  return make(std::move(next));
}

VxDb3dProfile* VxDbImpRevolvedSurface::revolveProfile() const
{
  std::unique_ptr<VxDb3dProfile> profile(newProfile(*self(), 0, inputs().profile.get()));
  if (!profile)
    return nullptr;
  auto data = std::make_unique<VxDbRevolveProfileData>(*VxDb3dProfileData::profileData(profile.get()));
  RevolveProfileShape shape;
  // Called for what it writes to shape: whether the ends of the profile lie on the axis.
  VxDbImpRevolveOptions::checkRevolveCurve(data->entity(), inputs().axisPoint, inputs().direction, shape, false);
  data->setAreEndPointsOnAxis(shape.endsOnAxis);
  data.release()->assignTo(profile.get());
  return profile.release();
}

ErrorStatus VxDbImpRevolvedSurface::setRevolve(const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                                               const VxDbImpRevolveOptions& options)
{
  // Point, axis, angle and options change in a single rebuild. The profile and its start angle
  // stay.
  RevolvedSurfaceInputs next = inputs();
  next.axisPoint = axisPoint;
  next.direction = axis;
  next.angle = angle;
  next.options = options;
  next.options.solid = false;
  return remake(std::move(next));
}

ErrorStatus VxDbImpRevolvedSurface::setRevolveAngle(double angle, bool updatesAction)
{
  const ErrorStatus status = remakeWith(&RevolveInputs::angle, angle);
  if (!status && updatesAction)
    passSizesToAction();
  return status;
}

void VxDbImpRevolvedSurface::passSizesToAction()
{
  setDrivingValue(*self(), ActionParam::kRevolveAngle, inputs().angle);
}

// Binary and tagged data have the same fields in different order.
void VxDbImpRevolvedSurface::listInputs(VxDbFields& fields)
{
  RevolvedSurfaceInputs& inputs = listedInputs();
  // As binary data has no group codes, its fields are recognized by their order alone, which must
  // not change.
  const bool isTagged = fields.dxfFiler() != nullptr;
  if (isTagged)
    inputs.profile.listOptional(fields, 90);
  else
    inputs.options.listFields(fields);
  fields.value(10, inputs.axisPoint);
  fields.value(11, inputs.direction);
  fields.value(40, inputs.angle);
  fields.value(41, inputs.startAngle);
  listTransform(fields, 42);
  if (isTagged)
    inputs.options.listFields(fields);
  else
    inputs.profile.listFields(fields, 90);
}

void VxDbImpRevolvedSurface::list()
{
  enum TextId { AngleLine = 9583, VectorLine = 9537, StartLabel = 9570, AngleLabel = 9571, AxisLabel = 9572 };
  listSurfaceCommon();
  printLabelled(AngleLine, StartLabel, inputs().startAngle);
  printLabelled(AngleLine, AngleLabel, inputs().angle);
  // The axis is listed in the user's coordinate system and with length 1: (0,0,5) appears as 0, 0,
  // 1 while that system is the world system.
  const VxGeVector3d axis = getWcsToUcsMatrix() * inputs().direction.normal();
  printLabelled(VectorLine, AxisLabel, axis.x, axis.y, axis.z);
  listAssociativity();
}
