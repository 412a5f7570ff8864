/*
 * Rebuilds a revolved surface from a profile path and an axis path, which are stored under
 * separate names. The rebuild starts from the inputs that the surface itself keeps, undoes the
 * moves made since, replaces the axis if there is an entity for it, and creates the shape again.
 * Angles and options come from the surface, so the paths supply only the geometry. If profile or
 * axis cannot be used, the rebuild ends before the shape is touched.
 */
#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "dbCurves.h"
#include "dbImpAssocRevolvedSurfaceActionBody.h"
#include "surfaces/profiles/db3dProfileData.h"
#include "surfaces/sweeps/dbImpRevolvedSurface.h"

using Velt::ErrorStatus;
using Body = VxDbAssocRevolvedSurfaceActionBody;
using Imp = VxDbImpAssocRevolvedSurfaceActionBody;
using Surface = VxDbAssocEvaluationObjectPointer<VxDbRevolvedSurface>;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocRevolvedSurfaceActionBody, VxDbImpAssocRevolvedSurfaceActionBody)

QUARNET_FORWARD(ErrorStatus Body::setRevolveAngle(double angle, const VxString& expression,
                                                  const VxString& evaluatorId),
                setNumber(ActionParam::kRevolveAngle, angle, expression, evaluatorId))
QUARNET_FORWARD(double Body::revolveAngle(VxString& expression, VxString& evaluatorId) const,
                number(ActionParam::kRevolveAngle, expression, evaluatorId))

ErrorStatus Body::createInstance(const VxDbObjectId& surface, const VxDbPathRef& profile, const VxDbPathRef& axis,
                                 double revolveAngle, double startAngle, const VxDbRevolveOptions& options,
                                 bool flipAxis, bool associative, VxDbObjectId& action)
{
  return VxDbAssocSurfaceActionFactory::createRevolvedSurfaceAction(surface, profile, axis, revolveAngle, startAngle,
                                                                    options, flipAxis, associative, action);
}

ErrorStatus Imp::setSurfaceAndInputOptions(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                           const VxDbPathRef& axis, bool flipAxis)
{
  if (const ErrorStatus status = setResultingSurface(surface, true))
    return status;
  // Removes the paths of an earlier call, so that each name again stands for one input.
  removeAllPathParams();
  if (const ErrorStatus status = addInputPath(profile, ActionParam::kRevolveProfile))
    return status;
  if (const ErrorStatus status = addInputPath(axis, ActionParam::kRevolvePath))
    return status;
  // The flag changes only after both paths were accepted.
  assertWriteEnabled();
  m_flipAxis = flipAxis;
  return Velt::Ok;
}

std::unique_ptr<VxDbEntity> Imp::axisEntity() const
{
  VxArray<VxDbPathRef> paths;
  VxArray<VxDbEntity*> entities;
  if (!getInputPath(paths, ActionParam::kRevolvePath, 0) && !paths.isEmpty())
    paths[0].getEntityArray(entities, true);
  // Only the first entity serves as the axis. The others belong to this method and are deleted: of
  // three, 1 and 2 go and 0 passes to the caller.
  for (int i = 1; i < entities.length(); ++i)
    delete entities[i];
  return std::unique_ptr<VxDbEntity>(entities.isEmpty() ? nullptr : entities[0]);
}

// The axis is the line between the ends of the curve, so a closed curve has none.
bool Imp::findAxis(const VxDbEntity& entity, VxGePoint3d& point, VxGeVector3d& axis) const
{
  const auto* const curve = VxDbCurve::cast(&entity);
  VxGePoint3d start, end;
  // The getters return zero on success. The output arguments are written only after all tests, so
  // after a failure the caller keeps its previous axis.
  if (!curve || curve->getStartPoint(start) || curve->getEndPoint(end) || start.isEqualTo(end))
    return false;
  // For a line from (0,0,0) to (0,0,5), the axis passes through the end with direction (0,0,5).
  // Flipped, it passes through the start with direction (0,0,-5). The direction keeps the length
  // of the line.
  point = m_flipAxis ? start : end;
  axis = m_flipAxis ? start - end : end - start;
  return true;
}

std::optional<ErrorStatus> Imp::rebuild()
{
  VxArray<VxDbPathRef> paths;
  const bool isThere = getInputPath(paths, ActionParam::kRevolveProfile, 0) == Velt::Ok;
  const std::unique_ptr<VxDb3dProfileData> profile(isThere ? VxDb3dProfileData::getProfileData(paths) : nullptr);
  if (!profile)
    return std::nullopt;
  const Surface surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  VxDbImpRevolvedSurface& shape = *surface->imp();
  // A copy, so the changes below do not reach the surface before it is created again.
  RevolvedSurfaceInputs inputs = shape.inputs();
  // If the surface was moved without its inputs, profile and axis are still where it was made.
  const bool isMovedAlone = isResultingSurfaceTransformed() && !areInputEntitiesTransformed(true);
  // A negative determinant means that the transformation contains a mirroring, as scaling x alone
  // by -1 does.
  const bool isInMirror = shape.transform().det() < 0;   // earlier, together with its inputs
  // Chooses the moves to undo. If the surface moved together with its inputs, these are the moves
  // since its creation. If it moved alone, they are its whole transformation, or with a mirroring
  // only those recorded by its dependency.
  const VxGeMatrix3d moved = !isMovedAlone ? transformAfterInitialCreation()
                             : isInMirror  ? movesOf(resultingSurfaceDep(false, false))
                                           : shape.transform();
  // If the surface alone was moved by 10 along x, a stored axis point at x = 12 returns to x = 2,
  // in line with a profile that stayed behind.
  if (!moved.isEqualTo(VxGeMatrix3d::kIdentity))
    if (const ErrorStatus status = inputs.transformBy(moved.inverse()))
      return status;
  const std::unique_ptr<VxDbEntity> axis = axisEntity();
  // Without an axis entity the stored axis remains in use. An entity that gives no line, such as a
  // closed curve, ends the rebuild without a new shape.
  if (axis && !findAxis(*axis, inputs.axisPoint, inputs.direction))
    return std::nullopt;
  takeStepIdOf(surface.object());
  // These are bare pointers. `profile` and `axis` keep the entities alive until `createAnew` has
  // returned.
  std::vector<VxDbEntity*> curves{profile->entity()};
  if (axis)
    curves.push_back(axis.get());
  return createAnew(shape, curves, [&](const VxGeMatrix3d& unmirror) {
    if (const ErrorStatus status = inputs.transformBy(unmirror))
      return status;
    // Reads the axis again from its entity, which was among the curves given to `createAnew`. This
    // replaces the point and direction that were just transformed.
    if (axis)
      findAxis(*axis, inputs.axisPoint, inputs.direction);
    return shape.createRevolvedSurface(profile->entity(), inputs.axisPoint, inputs.direction, inputs.angle,
                                       inputs.startAngle, inputs.options);
  });
}

ErrorStatus Imp::getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities)
{
  entities.removeAll();
  const Surface surface(resultingSurface());
  // The copy passes to the caller. If there is no profile to copy, the array stays empty and the
  // status is still that of the surface.
  if (VxDbEntity* const copy = surface ? makeProfileEntityCopy(surface->getRevolveEntity()) : nullptr)
    entities.append(copy);
  return surface.status();
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocLegacySurfaceActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocRevolvedSurfaceActionBody");
  fields.value(290, m_flipAxis);
}
