// geEntities.h
//
// Points, boxes, lines, rays, segments and faces as entities; planes stand in gePlane.h, the other curves in geCurve.h.
#pragma once

#include <memory>

#include "geCurveBase.h"
#include "gePlane.h"

class VxGePointEnt3d : public VxGeEntity3d
{
public:
  explicit VxGePointEnt3d(const VxGePoint3d& point = VxGePoint3d()) : m_point(point) {}
  ~VxGePointEnt3d() override;

  VxGePoint3d point3d() const { return m_point; }

  VxGePointEnt3d* copy() const override { return new VxGePointEnt3d(*this); }
  VxGe::EntityId type() const override { return VxGe::kPointEnt3d; }
  bool transformBy(const VxGeMatrix3d& matrix) override;
  bool isOn(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const override;

private:
  VxGePoint3d m_point;
};

// A box with edges parallel to the world's axes. Points on its faces lie inside. The minimum of an empty box exceeds
// its maximum.
class VxGeBoundBlock3d : public VxGeEntity3d
{
public:
  VxGeBoundBlock3d() = default;   // empty
  VxGeBoundBlock3d(const VxGePoint3d& min, const VxGePoint3d& max) : m_min(min), m_max(max) {}
  VxGeBoundBlock3d(const VxGeBoundBlock3d&) = default;
  VxGeBoundBlock3d& operator=(const VxGeBoundBlock3d&) = default;
  ~VxGeBoundBlock3d() override;

  VxGeBoundBlock3d& set(const VxGePoint3d& min, const VxGePoint3d& max) { return *this = {min, max}; }
  VxGeBoundBlock3d& extend(const VxGePoint3d& point);
  VxGeBoundBlock3d& extend(const VxGeBoundBlock3d& block);
  void getMinMaxPoints(VxGePoint3d& min, VxGePoint3d& max) const;
  bool isEmpty() const;
  bool contains(const VxGePoint3d& point) const;
  // Returns the point of the box that is nearest to the given one, or the given point itself if the box is empty.
  VxGePoint3d clamp(const VxGePoint3d& point) const;

  VxGeBoundBlock3d* copy() const override { return new VxGeBoundBlock3d(*this); }
  VxGe::EntityId type() const override { return VxGe::kBoundBlock3d; }
  bool transformBy(const VxGeMatrix3d& matrix) override;   // becomes the box around the moved box
  // True inside the box, too.
  bool isOn(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const override;

private:
  VxGePoint3d m_min{INFINITY, INFINITY, INFINITY};
  VxGePoint3d m_max{-INFINITY, -INFINITY, -INFINITY};
};

// Base class of lines, rays and segments: a point, and the vector along which the parameter runs. The vector is kept as
// given, so that a parameter found on one line is valid on another one made from the same vector.
class VxGeLinearEnt3d : public VxGeCurve3d
{
public:
  ~VxGeLinearEnt3d() override;
  VxGeLinearEnt3d* copy() const override = 0;

  VxGePoint3d pointOnLine() const { return m_point; }
  VxGeVector3d direction() const { return m_vector.normal(); }   // unit vector

  bool isParallelTo(const VxGeLinearEnt3d& line, const VxGeTol& tol = VxGeContext::gTol) const;
  bool isColinearTo(const VxGeLinearEnt3d& line, const VxGeTol& tol = VxGeContext::gTol) const;
  // Returns the single common point. False if there is none within both extents, or if the directions are parallel,
  // even if the entities touch or overlap.
  bool intersectWith(const VxGeLinearEnt3d& line, VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const;

  bool isValid() const override;
  int evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const override;
  bool transformBy(const VxGeMatrix3d& matrix) override;   // false when the direction would vanish
  bool isLinear(VxGeLine3d& line, const VxGeTol& tol = VxGeContext::gTol) const override;
  bool isPlanar(VxGePlane& plane, const VxGeTol& tol = VxGeContext::gTol) const override;
  double paramAtExtreme(const VxGeVector3d& direction) const override;
  VxGeBoundBlock3d boundBlock() const override;   // infinite where the line is
  VxGeCurve3d* affineImage(const VxGeMatrix3d& matrix) const override;
  // Returns a segment, or a ray if one bound is infinite. A ray starts at its finite end, so a part of a line that had
  // no beginning is reversed.
  VxGeCurve3d* subCurve(double from, double to) const override;

protected:
  VxGeLinearEnt3d(const VxGePoint3d& point, const VxGeVector3d& vector) : m_point(point), m_vector(vector) {}
  VxGeLinearEnt3d(const VxGeLinearEnt3d&) = default;
  VxGeLinearEnt3d& operator=(const VxGeLinearEnt3d&) = default;

  double lengthBetween(double from, double to, double tol) const override;
  double nearestParam(const VxGePoint3d& point) const override;

  VxGePoint3d m_point;
  VxGeVector3d m_vector;
};

// An infinite line.
class VxGeLine3d : public VxGeLinearEnt3d
{
public:
  VxGeLine3d() : VxGeLine3d(VxGePoint3d(), VxGeVector3d(1, 0, 0)) {}
  VxGeLine3d(const VxGePoint3d& point, const VxGeVector3d& vector) : VxGeLinearEnt3d(point, vector) {}
  VxGeLine3d(const VxGePoint3d& p, const VxGePoint3d& q) : VxGeLine3d(p, q - p) {}
  ~VxGeLine3d() override;

  // Returns the orthogonal projection onto the plane. False if the line is perpendicular to it.
  bool orthoProject(const VxGePlane& plane, VxGeLine3d& projection) const;

  VxGeLine3d* copy() const override { return new VxGeLine3d(*this); }
  VxGe::EntityId type() const override { return VxGe::kLine3d; }
  bool getInterval(VxGeInterval& interval) const override;
  void reverseParam() override { m_vector.negate(); }
};

// A half line that begins at its point.
class VxGeRay3d : public VxGeLinearEnt3d
{
public:
  VxGeRay3d() : VxGeRay3d(VxGePoint3d(), VxGeVector3d(1, 0, 0)) {}
  VxGeRay3d(const VxGePoint3d& point, const VxGeVector3d& vector) : VxGeLinearEnt3d(point, vector) {}
  VxGeRay3d(const VxGePoint3d& p, const VxGePoint3d& q) : VxGeRay3d(p, q - p) {}
  ~VxGeRay3d() override;

  VxGeRay3d* copy() const override { return new VxGeRay3d(*this); }
  VxGe::EntityId type() const override { return VxGe::kRay3d; }
  bool getInterval(VxGeInterval& interval) const override;
  void reverseParam() override {}   // a ray always starts at its point
};

// From p at parameter 0 to q at 1. A segment without length is valid.
class VxGeLineSeg3d : public VxGeLinearEnt3d
{
public:
  VxGeLineSeg3d() : VxGeLineSeg3d(VxGePoint3d(), VxGePoint3d(1, 0, 0)) {}
  VxGeLineSeg3d(const VxGePoint3d& p, const VxGePoint3d& q) : VxGeLinearEnt3d(p, q - p), m_end(q) {}
  ~VxGeLineSeg3d() override;

  VxGeLineSeg3d& set(const VxGePoint3d& p, const VxGePoint3d& q) { return *this = VxGeLineSeg3d(p, q); }
  VxGePoint3d startPoint() const { return m_point; }
  VxGePoint3d endPoint() const { return m_end; }

  VxGeLineSeg3d* copy() const override { return new VxGeLineSeg3d(*this); }
  VxGe::EntityId type() const override { return VxGe::kLineSeg3d; }
  bool isValid() const override;
  bool getInterval(VxGeInterval& interval) const override;
  int evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const override;
  bool transformBy(const VxGeMatrix3d& matrix) override;
  void reverseParam() override { set(m_end, m_point); }

private:
  VxGePoint3d m_end;   // exactly as given: far from the origin start plus vector would miss it
};

// The surface of a body's face. Only the modelling kernel makes one; other code merely passes it on.
class VxGeFaceSurface : public VxGeSurface
{
public:
  struct Shape;   // the engine's surface

  explicit VxGeFaceSurface(std::shared_ptr<const Shape> shape) : m_shape(std::move(shape)) {}
  ~VxGeFaceSurface() override;
  const Shape* shape() const { return m_shape.get(); }

  VxGeFaceSurface* copy() const override { return new VxGeFaceSurface(*this); }
  VxGe::EntityId type() const override { return VxGe::kFaceSurface; }
  bool transformBy(const VxGeMatrix3d& matrix) override;   // uniformly scaled orthogonal matrices only
  bool isOn(const VxGePoint3d& point, const VxGeTol& tol = VxGeContext::gTol) const override;

private:
  std::shared_ptr<const Shape> m_shape;
};
