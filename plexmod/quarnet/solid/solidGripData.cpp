/*
 * Defines the classes of the grip records, and copies a shape grip's geometry out of its record,
 * leaving the outputs unchanged if the data is of another class.
 */
#include "solidGripData.h"

QUARNET_DEFINE_CLASS(SolidGripAppData)
QUARNET_DEFINE_CLASS(ShPrimitiveAppData)

Velt::ErrorStatus vxdbiShPrimitiveGripAppData(const VxRxObject* data, VxGeVector3d& direction, VxGeVector3d& side,
                                              VxDbFullSubentPath& path, VxGePoint3d& point)
{
  const auto* const own = vxrxCast<ShPrimitiveAppData>(data);
  if (!own)
    return Velt::InvalidInput;
  direction = own->direction;
  side = own->side;
  path = own->path;
  point = own->point;
  return Velt::Ok;
}
