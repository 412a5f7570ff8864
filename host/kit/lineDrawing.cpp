/*
 * Generates lines from solids as lists of new entities and hands each list to one helper, which
 * leaves every entity either in the sheet or deleted. Views are moved to their place while they
 * are flattened, sections afterwards. The caller gets the first failure, but the later lists still
 * go through the helper, because their entities would leak otherwise.
 */
#include "lineDrawing.h"

#include "dbConvert.h"
#include "gePlane.h"
#include "giViewport.h"
#include "kernel/gatewayFlatten.h"
#include "section/dbSection.h"
#include "solid/db3dSolid.h"

using Velt::ErrorStatus;

namespace {

using Entities = VxArray<VxDbEntity*>;
using Ids = VxArray<VxDbObjectId>;

// Adds the entities to the sheet, and deletes those that it does not take.
ErrorStatus add(VxDbDatabase& sheet, const Entities& entities, Ids* ids)
{
  ErrorStatus status = Velt::Ok;
  for (VxDbEntity* const entity : entities)
  {
    // After a failure nothing more is posted, so the remaining entities keep a null id and are
    // deleted below.
    if (!status)
      status = vxdbPostToDb(entity, &sheet);
    if (entity->objectId().isNull())
    {
      delete entity;
      continue;
    }
    if (ids)
      ids->append(entity->objectId());
    entity->close();
  }
  return status;
}

}   // namespace

ErrorStatus addView(VxDbDatabase& sheet, const std::vector<VxDb3dSolid*>& solids, const VxGiViewport& view,
                    const VxGePoint3d& place, Ids* lines)
{
  VxArray<const BODY*> bodies;
  VxArray<int> counts;
  VxArray<VxGeMatrix3d> transforms;
  for (VxDb3dSolid* const solid : solids)
  {
    // The body pointers are used until flattenAHL returns, so the solids are unlocked only after
    // it. No return lies between.
    bodies.append(solid->getLockedKELBody());
    counts.append(1);
    // The view is applied first, so `place` counts in the sheet's own directions: {0, -65, 0}
    // moves any view down by 65.
    transforms.append(VxGeMatrix3d::translation(place.asVector()) * view.viewTransform());
  }
  Entities visible, hidden;
  ErrorStatus status = VxDbKel::flattenAHL(&sheet, bodies, counts, transforms, VxGeVector3d::kZAxis, false, false,
                                           VxGePlane(), false, visible, hidden, nullptr);
  for (VxDb3dSolid* const solid : solids)
    solid->unlockKELBody();
  // Hidden lines go first, so that visible ones added later are painted over them where both
  // coincide.
  for (const auto& [entities, color] : {std::pair(&hidden, 9), std::pair(&visible, 7)})
  {
    for (VxDbEntity* const entity : *entities)
      entity->setColorIndex(color);
    if (const ErrorStatus added = add(sheet, *entities, lines); !status)
      status = added;
  }
  return status;
}

ErrorStatus addSection(VxDbDatabase& sheet, const VxDbSection& section, const std::vector<VxDb3dSolid*>& solids,
                       const VxGePoint3d& place, Ids* lines)
{
  Entities cut, boundary, fill, background, foreground, tangency;
  for (VxDb3dSolid* const solid : solids)
    cut.append(solid);
  ErrorStatus status = section.generateSectionGeometry(cut, boundary, fill, background, foreground, tangency);
  // The viewport wants the direction towards the viewer, the section gives the one away from it. A
  // section that looks along +y is thus drawn like a view along {0, -1, 0}.
  const VxGeMatrix3d toSheet =
    VxGeMatrix3d::translation(place.asVector()) *
    VxGiViewport::along(-section.viewingDirection(), section.verticalDirection()).viewTransform();
  // The boundary is last, because the background contains the outline of the cut, too.
  for (const Entities* const entities : {&fill, &background, &foreground, &tangency, &boundary})
  {
    for (VxDbEntity* const entity : *entities)
      entity->transformBy(toSheet);
    if (const ErrorStatus added = add(sheet, *entities, lines); !status)
      status = added;
  }
  return status;
}
