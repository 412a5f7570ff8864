/*
 * Keeps a plane as an origin, a normal and a first axis. The second axis is not stored but derived
 * as normal × first axis, so the system stays right-handed. Both `set` overloads must leave the
 * first axis perpendicular to the normal, because the coordinate system and `transformBy` rely on
 * it.
 */
#include "gePlane.h"

#include "geMatrix.h"
#include "tolerance.h"

VxGeSurface::~VxGeSurface() = default;
VxGePlanarEnt::~VxGePlanarEnt() = default;
VxGePlane::~VxGePlane() = default;

void VxGePlanarEnt::getCoordSystem(VxGePoint3d& origin, VxGeVector3d& axis1, VxGeVector3d& axis2) const
{
  origin = m_origin;
  axis1 = m_axis1;
  axis2 = m_normal.crossProduct(m_axis1);
}

void VxGePlanarEnt::getCoefficients(double& a, double& b, double& c, double& d) const
{
  a = m_normal.x;
  b = m_normal.y;
  c = m_normal.z;
  d = -m_normal.dotProduct(m_origin.asVector());
}

// Transforms the two axes instead of the normal, since under uneven scaling a transformed normal
// would no longer be perpendicular to the plane. If the axes collapse, returns false before
// anything is changed.
bool VxGePlanarEnt::transformBy(const VxGeMatrix3d& matrix)
{
  const VxGeVector3d u = (matrix * m_axis1).normal();
  const VxGeVector3d v = (matrix * m_normal.crossProduct(m_axis1)).normal();
  const VxGeVector3d normal = u.crossProduct(v).normal();
  if (normal.isZeroLength())
    return false;
  m_origin.transformBy(matrix);
  m_normal = normal;
  m_axis1 = u;
  return true;
}

bool VxGePlanarEnt::isOn(const VxGePoint3d& point, const VxGeTol& tol) const
{
  return !m_normal.isZeroLength() && std::fabs(signedDistanceTo(point)) <= vxge::pointTolerance(tol, point);
}

bool VxGePlanarEnt::isParallelTo(const VxGePlanarEnt& plane, const VxGeTol& tol) const
{
  return m_normal.isParallelTo(plane.m_normal, tol);
}

bool VxGePlanarEnt::isCoplanarTo(const VxGePlanarEnt& plane, const VxGeTol& tol) const
{
  return isParallelTo(plane, tol) && isOn(plane.m_origin, tol);
}

VxGePlane& VxGePlane::set(const VxGePoint3d& point, const VxGeVector3d& normal)
{
  m_origin = point;
  m_normal = normal.normal();
  m_axis1 = m_normal.perpVector();
  return *this;
}

// `v` only fixes the plane and its side. The second axis is perpendicular to `u` even if `v` is
// not.
VxGePlane& VxGePlane::set(const VxGePoint3d& point, const VxGeVector3d& u, const VxGeVector3d& v)
{
  m_origin = point;
  m_axis1 = u.normal();
  m_normal = m_axis1.crossProduct(v.normal()).normal();
  return *this;
}
