/*
 * Rebuilds an extruded surface from its profile and offers the grips of the profile. The profile
 * is stored as one path parameter, height and taper angle as named numbers, while the vector and
 * the sweep options are read from the surface. An evaluation turns the path into profile data,
 * opens the surface and passes createAnew a function that makes the shape. Grip records live in
 * the action from getGripPoints until gripStatus says that the grips are to be deleted.
 */
#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "dbImpAssocExtrudedSurfaceActionBody.h"
#include "surfaces/profiles/db3dProfileData.h"
#include "surfaces/sweeps/dbImpExtrudedSurface.h"

using Velt::ErrorStatus;
using Body = VxDbAssocExtrudedSurfaceActionBody;
using Imp = VxDbImpAssocExtrudedSurfaceActionBody;
using Surface = VxDbAssocEvaluationObjectPointer<VxDbExtrudedSurface>;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocExtrudedSurfaceActionBody, VxDbImpAssocExtrudedSurfaceActionBody)

QUARNET_FORWARD(ErrorStatus Body::setHeight(double height, const VxString& expression, const VxString& evaluatorId),
                setNumber(ActionParam::kExtrusionHeight, height, expression, evaluatorId))
QUARNET_FORWARD(double Body::height(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kExtrusionHeight, expression, evaluatorId))
QUARNET_FORWARD(ErrorStatus Body::setTaperAngle(double angle, const VxString& expression, const VxString& evaluatorId),
                setNumber(ActionParam::kExtrusionTaperAngle, angle, expression, evaluatorId))
QUARNET_FORWARD(double Body::taperAngle(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kExtrusionTaperAngle, expression, evaluatorId))

ErrorStatus Body::createInstance(const VxDbObjectId& surface, const VxDbPathRef& profile, const VxGeVector3d& direction,
                                 const VxDbSweepOptions& options, bool associative, VxDbObjectId& action)
{
  return VxDbAssocSurfaceActionFactory::createExtrudedSurfaceAction(surface, profile, direction, options, associative,
                                                                    action);
}

ErrorStatus Imp::setSurfaceAndInputPath(const VxDbObjectId& surface, const VxDbPathRef& profile)
{
  if (const ErrorStatus status = setResultingSurface(surface, true))
    return status;
  // The former profile must go first, since the action works with a single one.
  removeAllPathParams();
  return addInputPath(profile, ActionParam::kExtrudeProfile);
}

std::optional<ErrorStatus> Imp::rebuild()
{
  VxArray<VxDbPathRef> paths;
  if (const ErrorStatus status = getInputPath(paths, ActionParam::kExtrudeProfile, 0))
    return status;
  const std::unique_ptr<VxDb3dProfileData> profile(VxDb3dProfileData::getProfileData(paths));
  // Checked before the surface is opened for writing, so a profile that cannot be read leaves the
  // surface untouched.
  if (!profile)
    return Velt::NullOutput;
  const Surface surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  takeStepIdOf(surface.object());
  VxDbImpExtrudedSurface& shape = *surface->imp();
  return createAnew(shape, {profile->entity()}, [&](const VxGeMatrix3d&) {
    // A copy, so that the surface keeps its own options until createExtrudedSurface takes the
    // changed ones.
    VxDbImpSweepOptions options = shape.options();
    if (surface->database())
      options.setSweepEntityTransform(profile->entity(), false);   // the profile may have moved
    // The inverse transformation may also change the length, so only its direction is used. On a
    // surface scaled by 2, a vector (0, 0, 10) goes back to (0, 0, 5), and normal() times the old
    // length makes it (0, 0, 10) again.
    VxGeVector3d vector = shape.vector();
    // Undo the move of the surface, but keep the length, which is a value of the action.
    if (hasTransformAfterInitialCreation())
      vector = (transformAfterInitialCreation().inverse() * vector).normal() * vector.length();
    return shape.createExtrudedSurface(profile->entity(), vector, options);
  });
}

ErrorStatus Imp::getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities)
{
  entities.removeAll();
  const Surface surface(resultingSurface());
  // Hands out a copy, because the sweep entity belongs to the surface, which is closed on return.
  // If the surface opens but gives no copy, the result is Ok with an empty array.
  if (VxDbEntity* const copy = surface ? makeProfileEntityCopy(surface->getSweepEntity()) : nullptr)
    entities.append(copy);
  return surface.status();
}

ErrorStatus Imp::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                               const VxGeVector3d& viewDir, int flags)
{
  const Surface surface(resultingSurface());
  if (!surface)
    return surface.status();
  GripRecords records;
  if (const ErrorStatus status =
        surface->imp()->gripsOfProfiles().getGrips({viewUnit * gripSize, viewDir, {}}, records))
    return status;
  appendGrips(records, false, flags & VxDbGripData::kWithDimensions, grips);
  // The records move into the action so that they outlive this call. They are added to those of
  // earlier calls.
  std::move(records.begin(), records.end(), std::back_inserter(m_grips));
  return Velt::Ok;
}

void Imp::gripStatus(VxDb::GripStat status)
{
  if (status == VxDb::kGripsToBeDeleted)
    m_grips.clear();
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocLegacySurfaceActionBody::listFields(fields);
  // This level has no values of its own but is still listed, after the levels of the base classes.
  listLevel(fields, L"VxDbAssocExtrudedSurfaceActionBody");
}
