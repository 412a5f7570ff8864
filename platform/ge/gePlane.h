// gePlane.h
//
// Planes. A plane is a point, a unit normal and two unit axes. If only a normal is given, the first axis is its
// `perpVector`. The position and the axes matter to callers that store coordinates on the plane, not to the tests. If
// the given directions span no plane, the normal is zero and all tests return false.
#pragma once

#include "geEntity.h"

class VxGeLine3d;
class VxGeLinearEnt3d;

class VxGeSurface : public VxGeEntity3d
{
public:
  ~VxGeSurface() override;
  VxGeSurface* copy() const override = 0;

protected:
  VxGeSurface() = default;
  VxGeSurface(const VxGeSurface&) = default;
  VxGeSurface& operator=(const VxGeSurface&) = default;
};

class VxGePlanarEnt : public VxGeSurface
{
public:
  ~VxGePlanarEnt() override;

  VxGePoint3d pointOnPlane() const { return m_origin; }
  VxGeVector3d normal() const { return m_normal; }
  void getCoordSystem(VxGePoint3d& origin, VxGeVector3d& axis1, VxGeVector3d& axis2) const;
  // a x + b y + c z + d = 0, with (a, b, c) the normal.
  void getCoefficients(double& a, double& b, double& c, double& d) const;

  bool transformBy(const VxGeMatrix3d& matrix) override;   // transforms the axes; the normal is perpendicular to them
  bool isOn(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const override;
  double signedDistanceTo(const VxGePoint3d& point) const { return (point - m_origin).dotProduct(m_normal); }
  VxGePoint3d closestPointTo(const VxGePoint3d& point) const { return point - m_normal * signedDistanceTo(point); }

  // Opposite normals count as parallel.
  bool isParallelTo(const VxGePlanarEnt& plane, const VxGeTol& tol = VxGeContext::gTol) const;
  bool isCoplanarTo(const VxGePlanarEnt& plane, const VxGeTol& tol = VxGeContext::gTol) const;

  // False when they are parallel, or a ray or segment ends before the plane.
  bool intersectWith(const VxGeLinearEnt3d& line, VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const;

protected:
  VxGePlanarEnt() = default;
  VxGePlanarEnt(const VxGePlanarEnt&) = default;
  VxGePlanarEnt& operator=(const VxGePlanarEnt&) = default;

  VxGePoint3d m_origin;
  VxGeVector3d m_normal{0, 0, 1};
  VxGeVector3d m_axis1{1, 0, 0};
};

class VxGePlane : public VxGePlanarEnt
{
public:
  VxGePlane() = default;   // the XY plane
  VxGePlane(const VxGePoint3d& point, const VxGeVector3d& normal) { set(point, normal); }
  VxGePlane(const VxGePoint3d& point, const VxGeVector3d& u, const VxGeVector3d& v) { set(point, u, v); }
  VxGePlane(const VxGePoint3d& p, const VxGePoint3d& q, const VxGePoint3d& r) { set(p, q, r); }
  ~VxGePlane() override;

  VxGePlane& set(const VxGePoint3d& point, const VxGeVector3d& normal);
  VxGePlane& set(const VxGePoint3d& point, const VxGeVector3d& u, const VxGeVector3d& v);   // normal: u x v
  VxGePlane& set(const VxGePoint3d& p, const VxGePoint3d& q, const VxGePoint3d& r) { return set(p, q - p, r - p); }

  VxGePlane* copy() const override { return new VxGePlane(*this); }
  VxGe::EntityId type() const override { return VxGe::kPlane; }

  using VxGePlanarEnt::intersectWith;
  bool intersectWith(const VxGePlane& plane, VxGeLine3d& line, const VxGeTol& tol = VxGeContext::gTol) const;
};
