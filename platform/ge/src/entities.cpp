/*
 * Points and axis-parallel boxes are moved, grown and tested here. A box whose minimum exceeds its
 * maximum on some axis is empty, and the box methods rely on that state, while a box of zero
 * thickness still holds points.
 */
#include "geEntities.h"

#include "geMatrix.h"
#include "tolerance.h"

VxGePointEnt3d::~VxGePointEnt3d() = default;
VxGeBoundBlock3d::~VxGeBoundBlock3d() = default;

bool VxGePointEnt3d::transformBy(const VxGeMatrix3d& matrix)
{
  m_point.transformBy(matrix);
  return true;
}

bool VxGePointEnt3d::isOn(const VxGePoint3d& point, const VxGeTol& tol) const
{
  return m_point.isEqualTo(point, tol);
}

VxGeBoundBlock3d& VxGeBoundBlock3d::extend(const VxGePoint3d& point)
{
  for (int i = 0; i < 3; ++i)
  {
    m_min[i] = std::min(m_min[i], point[i]);
    m_max[i] = std::max(m_max[i], point[i]);
  }
  return *this;
}

VxGeBoundBlock3d& VxGeBoundBlock3d::extend(const VxGeBoundBlock3d& block)
{
  // The corners of an empty block are not real points and would spoil this one.
  return block.isEmpty() ? *this : extend(block.m_min).extend(block.m_max);
}

void VxGeBoundBlock3d::getMinMaxPoints(VxGePoint3d& min, VxGePoint3d& max) const
{
  min = m_min;
  max = m_max;
}

bool VxGeBoundBlock3d::isEmpty() const
{
  return !(m_min.x <= m_max.x && m_min.y <= m_max.y && m_min.z <= m_max.z);
}

bool VxGeBoundBlock3d::contains(const VxGePoint3d& point) const
{
  for (int i = 0; i < 3; ++i)
  {
    if (!(point[i] >= m_min[i] && point[i] <= m_max[i]))
      return false;
  }
  return true;
}

VxGePoint3d VxGeBoundBlock3d::clamp(const VxGePoint3d& point) const
{
  // An empty block returns the point itself, so isOn has to test for emptiness first.
  if (isEmpty())
    return point;
  VxGePoint3d nearest;
  for (int i = 0; i < 3; ++i)
    nearest[i] = std::min(std::max(point[i], m_min[i]), m_max[i]);
  return nearest;
}

bool VxGeBoundBlock3d::transformBy(const VxGeMatrix3d& matrix)
{
  if (isEmpty())
    return true;
  // Growing from the moved corners relies on a new block being empty. The result is again parallel
  // to the axes, so a unit square turned by 45 degrees gets sides of about 1.41.
  VxGeBoundBlock3d moved;
  for (int corner = 0; corner < 8; ++corner)
  {
    moved.extend(matrix * VxGePoint3d((corner & 1 ? m_max : m_min).x, (corner & 2 ? m_max : m_min).y,
                                      (corner & 4 ? m_max : m_min).z));
  }
  *this = moved;
  return true;
}

bool VxGeBoundBlock3d::isOn(const VxGePoint3d& point, const VxGeTol& tol) const
{
  // Points inside count as on the block, since clamping leaves them unchanged.
  return !isEmpty() && clamp(point).isEqualTo(point, tol);
}
