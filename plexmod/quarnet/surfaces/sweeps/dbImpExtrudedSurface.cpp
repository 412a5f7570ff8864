/*
 * Keeps the inputs of extruded and swept surfaces, and turns changes of them into new bodies. Both
 * kinds share one set of inputs, in which a missing path means an extrusion. A change is prepared
 * in a copy of the inputs, which make or remake then takes over. Only after a successful remake
 * are the sizes passed on to the driving action, so it does not get values from which no shape
 * could be built.
 */
#include "dbImpExtrudedSurface.h"

#include "assoc/actionParamNames.h"
#include "dbCurves.h"
#include "hostHelpers.h"
#include "plainNumbers.h"
#include "surfaces/fromProfiles/drivingAction.h"
#include "surfaces/fromProfiles/profileBodies.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/profiles/dbSweepProfileData.h"
#include "surfaces/profiles/profileChecks.h"

using Velt::ErrorStatus;

namespace {

// Numbers of resource strings, which must agree with the resources. The Line entries select the
// form of a printed line, the Label entries the name of the value in it.
enum TextId {
  SizeLine = 9534,
  AngleLine = 9549,
  HeightLabel = 9566,
  TaperLabel = 9567,
  LengthLabel = 9574,
  TwistLabel = 9575,
  BankLabel = 9576,
  BankOn = 9577,
  BankOff = 9578,
  AlignLabel = 9584,
  ScaleLabel = 9585,
  BankLine = 15934
};

}   // namespace

// --- common to extruded and swept surfaces

ErrorStatus SweptSurfaceInputs::transformBy(const VxGeMatrix3d& matrix)
{
  // Draft distances are lengths and grow with the surface: scaling by 2 turns a distance of 3 into
  // 6. The angles in the options stay as they are.
  options.startDraftDist *= matrix.scale();
  options.endDraftDist *= matrix.scale();
  return SweepInputs::transformBy(matrix);
}

ErrorStatus SweptSurfaceInputs::build(KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile)
{
  // The align angle is applied to a copy. If the stored profile were turned, every rebuild would
  // add the angle again: with 30 degrees, the second shape would be built at 60.
  OwnEntity turned = profile;
  options.solid = false;
  const ErrorStatus status = options.turnProfile(*turned.get(), options.alignAngle);
  return status ? status : createSweptBody(options, turned.get(), path.get(), direction, body, numberedProfile);
}

VxDb3dProfile* VxDbImpSweepSurface::sweepProfile() const
{
  if (!inputs().profile)
    return nullptr;
  // The profile known to the driving action is preferred. Without one, the profile data is made
  // from the stored entity.
  const std::unique_ptr<VxDb3dProfileData> driving = drivingProfile(*self(), 0);
  auto data =
    std::make_unique<VxDbSweepProfileData>(driving ? *driving : VxDb3dProfileData(inputs().profile.get(), true));
  data->setBasePoint(inputs().options.basePoint());
  // Only an extrusion has a sweep vector; with a path, the direction is not used.
  if (!inputs().path)
    data->setSweepVector(inputs().direction);
  auto profile = std::make_unique<VxDb3dProfile>();
  data.release()->assignTo(profile.get());
  return profile.release();
}

ErrorStatus VxDbImpSweepSurface::setSweepOptions(const VxDbImpSweepOptions& options, bool updatesAction)
{
  SweptSurfaceInputs next = inputs();
  next.options = options;
  next.options.solid = false;
  // The caller's options may lack frames that the surface already has. These are taken over from
  // the current inputs, which are still unchanged here.
  next.options.copyMissingFrames(inputs().options);
  if (next.path)
    next.options.dropNeedlessBank(*next.path.get());
  const ErrorStatus status = remake(std::move(next));
  if (!status && updatesAction)
    passSizesToAction();
  return status;
}

ErrorStatus VxDbImpSweepSurface::decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                                  VxDbObjectId& replacementId, bool& exchangeXData)
{
  VxDbImpSweepOptions::markForRelease(*self(), version);
  return VxDbImpProfileSurface::decomposeForSave(version, replacement, replacementId, exchangeXData);
}

// --- extruded

ErrorStatus VxDbImpExtrudedSurface::createExtrudedSurface(const VxDbEntity* profile, const VxGeVector3d& vector,
                                                          const VxDbImpSweepOptions& options)
{
  SweptSurfaceInputs next;
  next.profile = OwnEntity(makeProfileEntityCopy(profile));
  next.direction = vector;
  next.options = options;
  next.options.solid = false;
  // The null test must come first, because the other tests use the profile. In a profile that is
  // not flat, a straight segment along the vector would only slide along itself and make a face
  // without area, such as a segment from (0,0,0) to (0,0,5) with the vector (0,0,10).
  if (!next.profile || (!isFlat(next.profile.get()) && hasSegmentAlong(*next.profile.get(), vector)))
    return Velt::InvalidInput;
  const ErrorStatus status = next.options.prepareSweepEntities(next.profile.get(), nullptr);
  return status ? status : make(std::move(next));
}

ErrorStatus VxDbImpExtrudedSurface::setExtrude(const VxGeVector3d& vector, const VxDbImpSweepOptions& options,
                                               bool updatesAction)
{
  SweptSurfaceInputs next = inputs();
  next.direction = vector;
  next.options = options;
  next.options.solid = false;
  next.options.copyMissingFrames(inputs().options);
  const ErrorStatus status = remake(std::move(next));
  if (!status && updatesAction)
    passSizesToAction();
  return status;
}

ErrorStatus VxDbImpExtrudedSurface::setHeight(double height, bool updatesAction)
{
  // Keeps the line of the vector and replaces its length: (0,0,10) with a height of -5 becomes
  // (0,0,-5), whose height is then reported as 5. The options passed here are the surface's own;
  // setExtrude copies them before the inputs are replaced.
  return setExtrude(vector().normal() * height, options(), updatesAction);
}

void VxDbImpExtrudedSurface::passSizesToAction()
{
  setDrivingValue(*self(), ActionParam::kExtrusionHeight, vector().length());
  setDrivingValue(*self(), ActionParam::kExtrusionTaperAngle, options().draftAngle);
}

// Binary and tagged data have the same fields in different order.
void VxDbImpExtrudedSurface::listInputs(VxDbFields& fields)
{
  SweptSurfaceInputs& inputs = listedInputs();
  // Binary data has no group codes, so there the order of the calls is the format itself. Moving
  // or inserting a field would make existing drawings unreadable.
  const bool isTagged = fields.dxfFiler() != nullptr;
  if (isTagged)
    inputs.profile.listOptional(fields, 90);
  else
    inputs.options.listFields(fields, *self());
  fields.value(10, inputs.direction);
  listTransform(fields, 40);
  if (isTagged)
    inputs.options.listFields(fields, *self());
  else
    inputs.profile.listFields(fields, 90);
}

void VxDbImpExtrudedSurface::list()
{
  listSurfaceCommon();
  printLabelled(SizeLine, HeightLabel, inputs().direction.length());
  printLabelled(AngleLine, TaperLabel, inputs().options.draftAngle);
  listAssociativity();
}

// --- swept

ErrorStatus VxDbImpSweptSurface::createSweptSurface(const VxDbEntity* profile, const VxDbEntity* path,
                                                    const VxDbImpSweepOptions& options, bool isUpdate)
{
  SweptSurfaceInputs next;
  next.profile = OwnEntity(makeProfileEntityCopy(profile));
  next.path = OwnEntity(makeProfileEntityCopy(path));
  if (!next.profile || !next.path)
    return Velt::InvalidInput;
  next.options = options;
  next.options.solid = false;
  ErrorStatus status = Velt::Ok;
  if (isUpdate && inputs().profile && inputs().path)
  {
    // Taken from the caller's options, because the next call gives next.options a new path frame.
    // The profile is transferred after the path, as it needs both the new path and this former
    // frame.
    const VxGeMatrix3d oldPathFrame =
      options.pathEntityTransformSet ? options.pathEntityTransform : VxGeMatrix3d::kIdentity;
    status = next.options.transferPathEntityTransform(*inputs().path.get(), *next.path.get());
    if (!status)
      status = next.options.transferSweepEntityTransform(*inputs().profile.get(), *next.profile.get(), *next.path.get(),
                                                         oldPathFrame);
  }
  // Must run before the following test, which reads the planarity of the path and the profile as
  // they are after this step.
  if (!status)
    status = next.options.prepareSweepEntities(next.profile.get(), next.path.get());
  if (status)
    return status;
  VxGePoint3d start, end;
  // Null if the path is no curve, so it is used only after the path has been found to be linear.
  // Such a path acts like the vector of an extrusion: from (0,0,2) to (0,0,10) it is (0,0,8), and
  // the same kind of segment is refused.
  const VxDbCurve* const line = VxDbCurve::cast(next.path.get());
  if (next.options.pathPlanarity == VxDb::kLinear && !isFlat(next.profile.get()) && !line->getStartPoint(start) &&
      !line->getEndPoint(end) && hasSegmentAlong(*next.profile.get(), end - start))
    return Velt::InvalidInput;
  next.options.dropNeedlessBank(*next.path.get());
  return make(std::move(next));
}

void VxDbImpSweptSurface::passSizesToAction()
{
  setDrivingValue(*self(), ActionParam::kRotationAngle, options().alignAngle);
  setDrivingValue(*self(), ActionParam::kScaleFactor, options().scaleFactor);
  setDrivingValue(*self(), ActionParam::kTwistAngle, options().twistAngle);
}

// Binary and tagged data have the same fields in different order.
void VxDbImpSweptSurface::listInputs(VxDbFields& fields)
{
  SweptSurfaceInputs& inputs = listedInputs();
  const bool isTagged = fields.dxfFiler() != nullptr;
  if (isTagged)
  {
    inputs.profile.listOptional(fields, 90);
    inputs.path.listOptional(fields, 91);
  }
  else
    inputs.options.listFields(fields, *self());
  listTransform(fields, 40);
  listTransform(fields, 41);
  if (isTagged)
    return inputs.options.listFields(fields, *self());
  inputs.profile.listFields(fields, 90);
  inputs.path.listFields(fields, 91);
}

void VxDbImpSweptSurface::list()
{
  const VxDbImpSweepOptions& options = inputs().options;
  listSurfaceCommon();
  // If the length cannot be determined, its line is left out and the listing goes on.
  if (double length = 0; !getSweepPathLength(inputs().path.get(), length))
    printLabelled(SizeLine, LengthLabel, length);
  printLabelled(AngleLine, AlignLabel, options.alignAngle);
  {
    // The scale factor is a ratio, not a length. The block ends the plain format before the twist
    // angle is printed.
    const PlainNumbers plain(*this);
    printLabelled(SizeLine, ScaleLabel, options.scaleFactor);
  }
  printLabelled(AngleLine, TwistLabel, options.twistAngle);
  printLabelled(BankLine, BankLabel, loadResourceString(options.bank ? BankOn : BankOff).c_str());
  listAssociativity();
}
