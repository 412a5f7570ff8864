// The creators of extruded, revolved and swept surfaces, as new surfaces in no drawing or in the working drawing.

#include "assoc/dbAssocSurfaceActionFactory.h"
#include "assocGeomRef.h"
#include "dbCurves.h"
#include "dbExtrudedSurface.h"
#include "dbRevolvedSurface.h"
#include "dbSweptSurface.h"
#include "surfaces/dbImpSurface.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/surfacePosting.h"

#include <algorithm>

using Velt::ErrorStatus;
using ActionFactory = VxDbAssocSurfaceActionFactory;

namespace {

VxDbEntity* entityOf(const VxDb3dProfile* profile)
{
  return profile ? profile->entity() : nullptr;
}

template<class Surface, class Make>
ErrorStatus createFree(Surface*& surface, const Make& make)
{
  auto made = std::make_unique<Surface>();
  const ErrorStatus status = make(*made);
  surface = status ? nullptr : made.release();
  return status;
}

// Adds a new surface to the working drawing. An associative one needs all its inputs in a drawing. It only gets an action
// if all of them are curves.
template<class Surface, class Create, class CreateAction>
ErrorStatus createPosted(const std::vector<const VxDb3dProfile*>& inputs, bool associative, VxDbObjectId& id,
                         const Create& create, const CreateAction& createAction)
{
  id.setNull();
  const auto canFollow = [](const VxDb3dProfile* input) { return isReferenced(VxDb3dProfileData::profileData(input)); };
  if (associative && !std::all_of(inputs.begin(), inputs.end(), canFollow))
    return Velt::InvalidInput;
  Surface* surface = nullptr;
  ErrorStatus status = create(surface);
  if (!status)
    status = postToDatabaseAndClose(std::unique_ptr<VxDbEntity>(surface), id);
  if (status || !associative)
    return status;
  std::vector<VxDbPathRef> paths(inputs.size());
  for (size_t i = 0; i < inputs.size(); ++i)
    if (inputs[i]->getPathRef(paths[i]) || !paths[i].isReferencePath())
      return Velt::Ok;
  VxDbObjectId action;
  return evaluateOrErase(createAction(paths, action), action, id);
}

// Returns the axis through the ends of a curve.
ErrorStatus findAxis(const VxDb3dProfile* profile, bool isReversed, VxGePoint3d& point, VxGeVector3d& axis)
{
  const VxDbCurve* const curve = VxDbCurve::cast(entityOf(profile));
  VxGePoint3d start, end;
  if (!curve || curve->getStartPoint(start) || curve->getEndPoint(end) || start == end)
    return Velt::InvalidInput;
  point = isReversed ? end : start;
  axis = isReversed ? start - end : end - start;
  return Velt::Ok;
}

}   // namespace

// --- extruded

ErrorStatus VxDbImpSurface::createExtrudedSurfaceImp(VxDb3dProfile* profile, const VxGeVector3d& direction,
                                                     VxDbSweepOptions& options, VxDbExtrudedSurface*& surface)
{
  return createFree(surface, [&](VxDbExtrudedSurface& made) {
    return made.createExtrudedSurface(entityOf(profile), direction, options);
  });
}

ErrorStatus VxDbImpSurface::createExtrudedSurfaceImp(VxDb3dProfile* profile, const VxGeVector3d& direction,
                                                     VxDbSweepOptions& options, bool associative, VxDbObjectId& surface)
{
  return createPosted<VxDbExtrudedSurface>(
    {profile}, associative, surface,
    [&](VxDbExtrudedSurface*& made) { return createExtrudedSurfaceImp(profile, direction, options, made); },
    [&](const std::vector<VxDbPathRef>& paths, VxDbObjectId& action) {
      return ActionFactory::createExtrudedSurfaceAction(surface, paths[0], direction, options, associative, action);
    });
}

// --- revolved

ErrorStatus VxDbImpSurface::createRevolvedSurfaceImp(VxDb3dProfile* profile, const VxGePoint3d& axisPoint,
                                                     const VxGeVector3d& axis, double revolveAngle, double startAngle,
                                                     VxDbRevolveOptions& options, VxDbRevolvedSurface*& surface)
{
  return createFree(surface, [&](VxDbRevolvedSurface& made) {
    return made.createRevolvedSurface(entityOf(profile), axisPoint, axis, revolveAngle, startAngle, options);
  });
}

ErrorStatus VxDbImpSurface::createRevolvedSurfaceImp(VxDb3dProfile* profile, const VxGePoint3d& axisPoint,
                                                     const VxGeVector3d& axis, double revolveAngle, double startAngle,
                                                     VxDbRevolveOptions& options, bool associative,
                                                     VxDbObjectId& surface)
{
  return createPosted<VxDbRevolvedSurface>(
    {profile}, associative, surface,
    [&](VxDbRevolvedSurface*& made) {
      return createRevolvedSurfaceImp(profile, axisPoint, axis, revolveAngle, startAngle, options, made);
    },
    [&](const std::vector<VxDbPathRef>& paths, VxDbObjectId& action) {
      return ActionFactory::createRevolvedSurfaceAction(surface, paths[0], VxDbPathRef(), revolveAngle, startAngle,
                                                        options, false, associative, action);
    });
}

ErrorStatus VxDbImpSurface::createRevolvedSurfaceImp(VxDb3dProfile* profile, VxDb3dProfile* axisProfile,
                                                     bool reverseAxis, double revolveAngle, double startAngle,
                                                     VxDbRevolveOptions& options, VxDbRevolvedSurface*& surface)
{
  surface = nullptr;
  VxGePoint3d point;
  VxGeVector3d axis;
  const ErrorStatus status = findAxis(axisProfile, reverseAxis, point, axis);
  return status ? status : createRevolvedSurfaceImp(profile, point, axis, revolveAngle, startAngle, options, surface);
}

ErrorStatus VxDbImpSurface::createRevolvedSurfaceImp(VxDb3dProfile* profile, VxDb3dProfile* axisProfile,
                                                     bool reverseAxis, double revolveAngle, double startAngle,
                                                     VxDbRevolveOptions& options, bool associative,
                                                     VxDbObjectId& surface)
{
  return createPosted<VxDbRevolvedSurface>(
    {profile, axisProfile}, associative, surface,
    [&](VxDbRevolvedSurface*& made) {
      return createRevolvedSurfaceImp(profile, axisProfile, reverseAxis, revolveAngle, startAngle, options, made);
    },
    [&](const std::vector<VxDbPathRef>& paths, VxDbObjectId& action) {
      return ActionFactory::createRevolvedSurfaceAction(surface, paths[0], paths[1], revolveAngle, startAngle, options,
                                                        reverseAxis, associative, action);
    });
}

// --- swept

ErrorStatus VxDbImpSurface::createSweptSurfaceImp(VxDb3dProfile* profile, VxDb3dProfile* path,
                                                  VxDbSweepOptions& options, VxDbSweptSurface*& surface)
{
  return createFree(surface, [&](VxDbSweptSurface& made) {
    return made.createSweptSurface(entityOf(profile), entityOf(path), options);
  });
}

ErrorStatus VxDbImpSurface::createSweptSurfaceImp(VxDb3dProfile* profile, VxDb3dProfile* path,
                                                  VxDbSweepOptions& options, bool associative, VxDbObjectId& surface)
{
  return createPosted<VxDbSweptSurface>(
    {profile, path}, associative, surface,
    [&](VxDbSweptSurface*& made) { return createSweptSurfaceImp(profile, path, options, made); },
    [&](const std::vector<VxDbPathRef>& paths, VxDbObjectId& action) {
      return ActionFactory::createSweptSurfaceAction(surface, paths[0], paths[1], options, associative, action);
    });
}

// --- functions of the public class

ErrorStatus VxDbSurface::createExtrudedSurface(VxDb3dProfile* profile, const VxGeVector3d& direction,
                                               VxDbSweepOptions& options, VxDbExtrudedSurface*& surface)
{
  return vxStatusOf([&] { return VxDbImpSurface::createExtrudedSurfaceImp(profile, direction, options, surface); });
}
ErrorStatus VxDbSurface::createExtrudedSurface(VxDb3dProfile* profile, const VxGeVector3d& direction,
                                               VxDbSweepOptions& options, bool associative, VxDbObjectId& surface)
{
  return vxStatusOf(
    [&] { return VxDbImpSurface::createExtrudedSurfaceImp(profile, direction, options, associative, surface); });
}

ErrorStatus VxDbSurface::createRevolvedSurface(VxDb3dProfile* profile, const VxGePoint3d& axisPoint,
                                               const VxGeVector3d& axis, double revolveAngle, double startAngle,
                                               VxDbRevolveOptions& options, VxDbRevolvedSurface*& surface)
{
  return vxStatusOf([&] {
    return VxDbImpSurface::createRevolvedSurfaceImp(profile, axisPoint, axis, revolveAngle, startAngle, options,
                                                    surface);
  });
}
ErrorStatus VxDbSurface::createRevolvedSurface(VxDb3dProfile* profile, const VxGePoint3d& axisPoint,
                                               const VxGeVector3d& axis, double revolveAngle, double startAngle,
                                               VxDbRevolveOptions& options, bool associative, VxDbObjectId& surface)
{
  return vxStatusOf([&] {
    return VxDbImpSurface::createRevolvedSurfaceImp(profile, axisPoint, axis, revolveAngle, startAngle, options,
                                                    associative, surface);
  });
}
ErrorStatus VxDbSurface::createRevolvedSurface(VxDb3dProfile* profile, VxDb3dProfile* axisProfile, bool reverseAxis,
                                               double revolveAngle, double startAngle, VxDbRevolveOptions& options,
                                               VxDbRevolvedSurface*& surface)
{
  return vxStatusOf([&] {
    return VxDbImpSurface::createRevolvedSurfaceImp(profile, axisProfile, reverseAxis, revolveAngle, startAngle,
                                                    options, surface);
  });
}
ErrorStatus VxDbSurface::createRevolvedSurface(VxDb3dProfile* profile, VxDb3dProfile* axisProfile, bool reverseAxis,
                                               double revolveAngle, double startAngle, VxDbRevolveOptions& options,
                                               bool associative, VxDbObjectId& surface)
{
  return vxStatusOf([&] {
    return VxDbImpSurface::createRevolvedSurfaceImp(profile, axisProfile, reverseAxis, revolveAngle, startAngle,
                                                    options, associative, surface);
  });
}

ErrorStatus VxDbSurface::createSweptSurface(VxDb3dProfile* profile, VxDb3dProfile* path, VxDbSweepOptions& options,
                                            VxDbSweptSurface*& surface)
{
  return vxStatusOf([&] { return VxDbImpSurface::createSweptSurfaceImp(profile, path, options, surface); });
}
ErrorStatus VxDbSurface::createSweptSurface(VxDb3dProfile* profile, VxDb3dProfile* path, VxDbSweepOptions& options,
                                            bool associative, VxDbObjectId& surface)
{
  return vxStatusOf(
    [&] { return VxDbImpSurface::createSweptSurfaceImp(profile, path, options, associative, surface); });
}
