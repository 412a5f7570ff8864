#include "gripHelixAppData.h"

#include "gePlane.h"

QUARNET_DEFINE_CLASS(VxGripHelixAppData)

VxGePoint3d VxGripHelixAppData::startDraggedBy(const VxGeVector3d& offset, const VxGePoint3d& from,
                                               const VxGePoint3d& axisPoint, const VxGeVector3d& axis) const
{
  const VxGeVector3d dragged = (from + offset).orthoProject(VxGePlane(axisPoint, axis)) - axisPoint;
  VxGeVector3d out = dragged.normal();
  if (angleTyped)
    out = VxGeVector3d(direction).rotateBy(typedAngle, axis);
  return axisPoint + out * (radiusTyped ? typedRadius : dragged.length());
}
