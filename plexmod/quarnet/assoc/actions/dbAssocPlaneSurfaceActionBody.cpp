/*
 * Rebuilds a planar surface from the one path that bounds it. The rebuild turns the edges of the
 * path into temporary curves, makes regions from these and hands the first region to the surface.
 * A second step then names the edges of the new shape after the same curves, so these must live
 * until both steps are done.
 */
#include "dbAssocPlaneSurfaceActionBody.h"

#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "body/entityFromKernel.h"
#include "dbImpAssocPlaneSurfaceActionBody.h"
#include "kernel/kelOwner.h"
#include "naming/openNamingManager.h"
#include "region/dbRegion.h"
#include "region/regionsFromCurves.h"
#include "surfaceListing.h"
#include "surfaces/dbImpPlaneSurface.h"
#include "surfaces/dbPlaneSurface.h"

using Velt::ErrorStatus;
using Body = VxDbAssocPlaneSurfaceActionBody;
using Imp = VxDbImpAssocPlaneSurfaceActionBody;
using Manager = VxDbAssocPersSubentManager;
using Surface = VxDbAssocEvaluationObjectPointer<VxDbPlaneSurface>;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocPlaneSurfaceActionBody, VxDbImpAssocPlaneSurfaceActionBody)

ErrorStatus Body::createInstance(const VxDbObjectId& surface, const VxDbPathRef& boundary, bool associative,
                                 VxDbObjectId& action)
{
  return VxDbAssocSurfaceActionFactory::createPlaneSurfaceAction(surface, boundary, action, associative);
}

ErrorStatus Imp::setSurfaceAndInputPath(const VxDbObjectId& surface, const VxDbPathRef& boundary)
{
  if (const ErrorStatus status = setResultingSurface(surface, true))
    return status;
  // The rebuild expects exactly one input, so the boundary goes in as the only element of the
  // array.
  VxArray<VxDbPathRef> paths;
  paths.append(boundary);
  return setInputPaths(paths);
}

std::optional<ErrorStatus> Imp::rebuild()
{
  VxArray<VxArray<VxDbPathRef>> inputs;
  if (const ErrorStatus status = getInputPaths(inputs))
    return status;
  if (inputs.length() != 1)
    return Velt::InvalidInput;
  // `curves` owns the temporary entities, while `boundary` lists bare pointers to them.
  // `nameParts` still reads these pointers at the end, so the owners must not go out of scope
  // earlier.
  std::vector<EntityOwner> curves;
  VxArray<VxDbEntity*> boundary;
  // An edge that yields no entity is left out without an error, and the regions are made from the
  // remaining curves.
  for (const VxDbPathRef& path : inputs[0])
    for (const VxDbEdgeRef& edge : path.edgeRefs())
      if (VxDbEntity* const curve = edge.createEntity())
      {
        curves.emplace_back(curve);
        boundary.append(curve);
      }
  RegionOwners regions;
  if (const ErrorStatus status = createRegionsFromCurves({boundary.begin(), boundary.end()}, regions))
    return status;
  // The surface has not been opened at this point, so returning no status leaves its shape
  // untouched.
  if (regions.empty())
    return std::nullopt;
  {
    // The block closes the surface before `nameParts` opens it for writing again.
    const Surface surface(resultingSurface(), VxDb::kForWrite);
    if (!surface)
      return surface.status();
    if (const ErrorStatus status = surface->createFromRegion(regions[0].get()))
      return status;
  }
  nameParts(boundary);
  return Velt::Ok;
}

// Names the edges of the surface after the curves on which they lie.
void Imp::nameParts(const VxArray<VxDbEntity*>& boundary)
{
  const OpenNamingManager manager(database());
  const Surface surface(resultingSurface(), VxDb::kForWrite);
  if (!manager || !surface)
    return;
  VxDbImpSurface& shape = *surface->imp<VxDbImpSurface>();
  shape.assertWriteEnabled();
  VxArray<ENTITY*> wires;
  Manager::makeWireBodyArrayFromVxDbEntityArray(boundary, wires);
  // Takes ownership of the wire bodies. `wires` keeps pointing to them and is valid until the
  // method returns.
  std::vector<KelOwner<ENTITY>> owned(wires.begin(), wires.end());
  numberEdges(wires);
  const VxDbKelBodyLockGuard lock(shape, false);
  manager->reevaluateSurfaceFromEdges(getActionStepId(true), lock.writableBody(), wires);
}

void Imp::list()
{
  listResultingSurface(resultingSurface());
}

void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocPathBasedSurfaceActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocPlaneSurfaceActionBody");
}
