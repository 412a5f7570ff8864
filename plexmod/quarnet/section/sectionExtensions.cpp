/*
 * Hands out the plane of a section as a coordinate system, and refuses entities of other classes
 * as well as sections without a vertex or a direction.
 */
#include "sectionExtensions.h"

#include "dbImpSection.h"

QUARNET_DEFINE_CLASS(SectionCoordinateSystemPE)

Velt::ErrorStatus SectionCoordinateSystemPE::getPlaneCoordinateSystem(VxDbEntity* entity, VxGeMatrix3d& system)
{
  const VxDbSection* const section = VxDbSection::cast(entity);
  if (!section)
    return Velt::WrongClass;
  const VxGeVector3d viewing = section->viewingDirection(), vertical = section->verticalDirection();
  if (section->numVertices() == 0 || viewing.isZeroLength() || vertical.isZeroLength())
    return Velt::InvalidInput;
  // Viewing along +Y with the vertical +Z gives x = +X and z = -Y.
  const VxGeVector3d x = viewing.crossProduct(vertical);
  system.setCoordSystem(section->imp()->vertices()[0], x, vertical, x.crossProduct(vertical));
  return Velt::Ok;
}
