#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "dbImpAssocSweptSurfaceActionBody.h"
#include "surfaces/profiles/db3dProfileData.h"
#include "surfaces/sweeps/dbImpExtrudedSurface.h"

using Velt::ErrorStatus;
using Body = VxDbAssocSweptSurfaceActionBody;
using Imp = VxDbImpAssocSweptSurfaceActionBody;
using Surface = VxDbAssocEvaluationObjectPointer<VxDbSweptSurface>;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocSweptSurfaceActionBody, VxDbImpAssocSweptSurfaceActionBody)

#define SWEEP_VALUE(read, write, name)                                                                                 \
  QUARNET_FORWARD(double Body::read(VxString& expression, VxString& evaluatorId) const,                                \
                  number(ActionParam::name, expression, evaluatorId))                                                  \
  QUARNET_FORWARD(ErrorStatus Body::write(double value, const VxString& expression, const VxString& evaluatorId),      \
                  setNumber(ActionParam::name, value, expression, evaluatorId))
SWEEP_VALUE(scaleFactor, setScaleFactor, kScaleFactor)
SWEEP_VALUE(alignAngle, setAlignAngle, kRotationAngle)
SWEEP_VALUE(twistAngle, setTwistAngle, kTwistAngle)

ErrorStatus Body::createInstance(const VxDbObjectId& surface, const VxDbPathRef& profile, const VxDbPathRef& path,
                                 const VxDbSweepOptions& options, bool associative, VxDbObjectId& action)
{
  return VxDbAssocSurfaceActionFactory::createSweptSurfaceAction(surface, profile, path, options, associative, action);
}

ErrorStatus Imp::setSurfaceAndInputPath(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                        const VxDbPathRef& path)
{
  if (const ErrorStatus status = setResultingSurface(surface, true))
    return status;
  removeAllPathParams();
  const ErrorStatus status = addInputPath(profile, ActionParam::kSweepProfile);
  return status ? status : addInputPath(path, ActionParam::kSweepPath);
}

std::optional<ErrorStatus> Imp::rebuild()
{
  std::unique_ptr<VxDb3dProfileData> inputs[2];   // profile and path
  for (const bool isProfile : {true, false})
  {
    VxArray<VxDbPathRef> paths;
    if (const ErrorStatus status =
          getInputPath(paths, isProfile ? ActionParam::kSweepProfile : ActionParam::kSweepPath, 0))
      return status;
    auto& input = inputs[isProfile ? 0 : 1];
    input.reset(VxDb3dProfileData::getProfileData(paths));
    if (!input)
      return Velt::NullOutput;
  }
  const Surface surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  takeStepIdOf(surface.object());
  VxDbImpSweptSurface& shape = *surface->imp();
  return createAnew(shape, {inputs[0]->entity(), inputs[1]->entity()}, [&](const VxGeMatrix3d&) {
    return shape.createSweptSurface(inputs[0]->entity(), inputs[1]->entity(),
                                    VxDbImpSweepOptions(shape.inputs().options), true);
  });
}

ErrorStatus Imp::getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities)
{
  entities.removeAll();
  const Surface surface(resultingSurface());
  if (!surface)
    return surface.status();
  for (const VxDbEntity* const input : {surface->getSweepEntity(), surface->getPathEntity()})
    if (VxDbEntity* const copy = makeProfileEntityCopy(input))
      entities.append(copy);
  return Velt::Ok;
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocLegacySurfaceActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocSweptSurfaceActionBody");
}
