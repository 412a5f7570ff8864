/*
 * Finds the solids among the entities of a drawing's model space and measures the volume of one.
 */
#include "solids.h"

#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "solid/db3dSolid.h"

#include <memory>

std::vector<VxDbObjectId> solidsIn(VxDbDatabase& drawing)
{
  std::vector<VxDbObjectId> solids;
  const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId());
  VxDbBlockTableRecordIterator* entities = nullptr;
  if (!space || space->newIterator(entities))
    return solids;
  // The iterator belongs to the caller, so the unique_ptr deletes it.
  for (const std::unique_ptr<VxDbBlockTableRecordIterator> each(entities); !each->done(); each->step())
  {
    VxDbObjectId id;
    each->getEntityId(id);
    // The class is asked of the id, so no entity has to be opened.
    if (const VxRxClass* const kind = id.objectClass(); kind && kind->isDerivedFrom(VxDb3dSolid::desc()))
      solids.push_back(id);
  }
  return solids;
}

double volumeOf(const VxDb3dSolid& solid)
{
  // getMassProp fills in all properties at once; the others are dropped.
  double volume = 0, moments[3], products[3], principalMoments[3], radii[3];
  VxGePoint3d centroid;
  VxGeVector3d axes[3];
  VxDbExtents extents;
  solid.getMassProp(volume, centroid, moments, products, principalMoments, axes, radii, extents);
  return volume;
}
