/*
 * Turns the input paths of an action into objects, either one profile for each path or one flat
 * list of the entities of all paths.
 */
#include "dbImpAssocLegacySurfaceActionBody.h"

#include "surfaces/profiles/db3dProfileData.h"

using Velt::ErrorStatus;

ErrorStatus VxDbImpAssocLegacySurfaceActionBody::getReferenceEntities(VxArray<VxDb3dProfileData*>& profiles) const
{
  profiles.removeAll();
  VxArray<VxArray<VxDbPathRef>> paths;
  if (const ErrorStatus status = getInputPaths(paths))
    return status;
  // Paths that are empty or give no profile are left out, so positions in `profiles` can differ
  // from the path indices.
  for (const auto& path : paths)
    if (VxDb3dProfileData* const profile = path.isEmpty() ? nullptr : VxDb3dProfileData::getProfileData(path))
      profiles.append(profile);
  return Velt::Ok;
}

ErrorStatus VxDbImpAssocLegacySurfaceActionBody::getReferenceEntities(VxArray<VxDbEntity*>& entities) const
{
  entities.removeAll();
  VxArray<VxArray<VxDbPathRef>> paths;
  getInputPaths(paths);
  for (const auto& groups : paths)
    for (const VxDbPathRef& path : groups)
    {
      VxArray<VxDbEntity*> present;
      path.getEntityArray(present, true);
      for (VxDbEntity* const entity : present)
        entities.append(entity);
    }
  return Velt::Ok;
}
