/*
 * Answers geometric queries on lines, rays and segments, which share one form: a point plus a
 * vector times a parameter. What tells them apart is the range from getInterval, so the common
 * methods compute on the endless line and then clamp the parameter into that range. A segment also
 * keeps its end point and overrides validity, evaluation and transformation to respect it. The
 * last two methods intersect a planar entity with such a line and a plane with another plane.
 */
#include "geEntities.h"
#include "geMatrix.h"
#include "tolerance.h"

namespace {
bool isFinite(const VxGeVector3d& v)
{
  return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

VxGeInterval intervalOf(const VxGeCurve3d& curve)
{
  VxGeInterval interval;
  curve.getInterval(interval);
  return interval;
}

double clampInto(const VxGeInterval& interval, double t)
{
  // A parameter that is not a number fails both comparisons and comes out unchanged.
  return std::min(std::max(t, interval.lowerBound()), interval.upperBound());
}
}   // namespace

VxGeLinearEnt3d::~VxGeLinearEnt3d() = default;
VxGeLine3d::~VxGeLine3d() = default;
VxGeRay3d::~VxGeRay3d() = default;
VxGeLineSeg3d::~VxGeLineSeg3d() = default;

bool VxGeLinearEnt3d::isParallelTo(const VxGeLinearEnt3d& line, const VxGeTol& tol) const
{
  return m_vector.isParallelTo(line.m_vector, tol);
}

bool VxGeLinearEnt3d::isColinearTo(const VxGeLinearEnt3d& line, const VxGeTol& tol) const
{
  // Only the part of the offset at right angles to the vector counts, so it does not matter where
  // along its line the other point sits.
  const VxGeVector3d across = (line.m_point - m_point).orthoProject(m_vector);
  return isParallelTo(line, tol) && across.length() <= vxge::pointTolerance(tol, line.m_point);
}

bool VxGeLinearEnt3d::intersectWith(const VxGeLinearEnt3d& line, VxGePoint3d& point, const VxGeTol& tol) const
{
  if (m_vector.isZeroLength(tol) || line.m_vector.isZeroLength(tol) || isParallelTo(line, tol))
    return false;
  // Find where the infinite lines are closest, then the nearest points within the extents of both.
  const VxGeVector3d across = m_vector.crossProduct(line.m_vector);
  // With point (0,0,0) and vector (2,0,0) here, and point (4,-1,0) and vector (0,1,0) there, this
  // gives 8 / 4 = 2, the point (4,0,0). The parallel test above keeps the divisor away from zero.
  const double closest = (line.m_point - m_point).crossProduct(line.m_vector).dotProduct(across) / across.lengthSqrd();
  VxGePoint3d own, other;
  evaluate(clampInto(intervalOf(*this), closest), own, nullptr, 0);
  line.evaluate(line.nearestParam(own), other, nullptr, 0);
  // Clamping may have moved either point, so each is projected onto the other curve in turn. They
  // coincide only if the extents meet.
  evaluate(nearestParam(other), own, nullptr, 0);
  if (!own.isEqualTo(other, tol))
    return false;
  point = own;
  return true;
}

bool VxGeLinearEnt3d::isValid() const
{
  return isFinite(m_point.asVector()) && isFinite(m_vector) && !m_vector.isZeroLength();
}

int VxGeLinearEnt3d::evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const
{
  point = m_point + m_vector * t;
  for (int i = 0; i < count; ++i)
    derivatives[i] = i == 0 ? m_vector : VxGeVector3d();
  return count;
}

bool VxGeLinearEnt3d::transformBy(const VxGeMatrix3d& matrix)
{
  const VxGeVector3d vector = matrix * m_vector;
  // Checked before any member changes, so a refused matrix leaves the line as it was.
  if (vector.isZeroLength())
    return false;
  m_point.transformBy(matrix);
  m_vector = vector;
  return true;
}

bool VxGeLinearEnt3d::isLinear(VxGeLine3d& line, const VxGeTol& tol) const
{
  if (!isValid() || m_vector.isZeroLength(tol))
    return false;
  line = VxGeLine3d(m_point, m_vector);
  return true;
}

bool VxGeLinearEnt3d::isPlanar(VxGePlane& plane, const VxGeTol& tol) const
{
  if (!isValid() || m_vector.isZeroLength(tol))
    return false;
  plane.set(m_point, m_vector.perpVector());
  return true;
}

double VxGeLinearEnt3d::paramAtExtreme(const VxGeVector3d& direction) const
{
  const VxGeInterval interval = intervalOf(*this);
  // For a perpendicular direction all points are equally far, so rounding noise in the product
  // must not pick an end; the lower bound is taken.
  const bool rises = m_vector.dotProduct(direction) > 0 && !m_vector.isPerpendicularTo(direction);
  return rises ? interval.upperBound() : interval.lowerBound();
}

VxGeBoundBlock3d VxGeLinearEnt3d::boundBlock() const
{
  VxGeBoundBlock3d block;
  if (!isValid())
    return block;
  const VxGeInterval interval = intervalOf(*this);
  // A ray from (1,2,3) along (1,0,0) contributes the ends (1,2,3) and (infinity,2,3).
  for (double t : {interval.lowerBound(), interval.upperBound()})
  {
    VxGePoint3d end = m_point;
    if (std::isfinite(t))
      evaluate(t, end, nullptr, 0);
    else
      for (int i = 0; i < 3; ++i)
        end[i] += m_vector[i] == 0 ? 0 : m_vector[i] * t;   // 0 times infinity is no number
    block.extend(end);
  }
  return block;
}

VxGeCurve3d* VxGeLinearEnt3d::affineImage(const VxGeMatrix3d& matrix) const
{
  std::unique_ptr<VxGeLinearEnt3d> image(copy());
  // The extra length test matters for a segment, whose own isValid and transformBy accept
  // coinciding ends.
  const bool stands = isValid() && image->transformBy(matrix) && image->isValid() && !image->m_vector.isZeroLength();
  return stands ? image.release() : nullptr;   // null if the matrix reduces the line to a point
}

VxGeCurve3d* VxGeLinearEnt3d::subCurve(double from, double to) const
{
  const VxGeInterval interval = intervalOf(*this);
  from = std::max(from, interval.lowerBound());
  to = std::min(to, interval.upperBound());
  // Written as a negation so that a bound that is not a number is refused too.
  if (!isValid() || !(from < to))
    return nullptr;
  VxGePoint3d start, end;
  evaluate(from, start, nullptr, 0);
  evaluate(to, end, nullptr, 0);
  if (std::isfinite(from) && std::isfinite(to))
    return new VxGeLineSeg3d(start, end);
  if (std::isfinite(from))
    return new VxGeRay3d(start, m_vector);
  // Only the upper end is finite, so the ray starts there and runs against this line's direction.
  if (std::isfinite(to))
    return new VxGeRay3d(end, -m_vector);
  return copy();
}

double VxGeLinearEnt3d::lengthBetween(double from, double to, double) const
{
  return (to - from) * m_vector.length();
}

double VxGeLinearEnt3d::nearestParam(const VxGePoint3d& point) const
{
  const double squared = m_vector.lengthSqrd();
  // For vector (10,0,0) from the origin and point (12,3,0) the foot is 120 / 100 = 1.2, which a
  // segment clamps to 1. A zero vector has no foot, so 0 is used.
  const double foot = squared > 0 ? (point - m_point).dotProduct(m_vector) / squared : 0.0;
  return clampInto(intervalOf(*this), foot);
}

bool VxGeLine3d::orthoProject(const VxGePlane& plane, VxGeLine3d& projection) const
{
  const VxGeVector3d vector = m_vector.orthoProject(plane.normal());
  if (!isValid() || plane.normal().isZeroLength() || m_vector.isParallelTo(plane.normal()))
    return false;
  projection = VxGeLine3d(m_point.orthoProject(plane), vector);
  return true;
}

bool VxGeLine3d::getInterval(VxGeInterval& interval) const
{
  interval = VxGeInterval();
  return isValid();
}

bool VxGeRay3d::getInterval(VxGeInterval& interval) const
{
  interval = VxGeInterval(0, INFINITY);
  return isValid();
}

// Unlike the base class, this accepts a segment of zero length. Code that needs a direction must
// therefore test m_vector as well.
bool VxGeLineSeg3d::isValid() const
{
  return isFinite(m_point.asVector()) && isFinite(m_end.asVector());
}

bool VxGeLineSeg3d::getInterval(VxGeInterval& interval) const
{
  interval = VxGeInterval(0, 1);
  return isValid();
}

int VxGeLineSeg3d::evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const
{
  const int written = VxGeLinearEnt3d::evaluate(t, point, derivatives, count);
  // m_point plus m_vector can miss m_end by rounding, so the far end is returned exactly.
  if (t == 1)
    point = m_end;
  return written;
}

bool VxGeLineSeg3d::transformBy(const VxGeMatrix3d& matrix)
{
  // Both ends are transformed and the segment rebuilt, which keeps m_end and m_vector in step.
  const VxGeLineSeg3d moved(matrix * m_point, matrix * m_end);
  if (!moved.isValid())
    return false;
  *this = moved;
  return true;
}

bool VxGePlanarEnt::intersectWith(const VxGeLinearEnt3d& line, VxGePoint3d& point, const VxGeTol& tol) const
{
  VxGeLine3d endless;
  if (!line.isLinear(endless, tol) || m_normal.isZeroLength() || line.direction().isPerpendicularTo(m_normal, tol))
    return false;
  VxGeVector3d vector;
  VxGePoint3d meeting;
  line.evaluate(0, meeting, &vector, 1);
  // From (0,0,1) with vector (0,0,4) to the plane z = 3 with normal (0,0,1): the signed distance
  // is -2, so t = 2 / 4 = 0.5.
  const double t = -signedDistanceTo(meeting) / vector.dotProduct(m_normal);
  line.evaluate(clampInto(intervalOf(line), t), meeting, nullptr, 0);
  // Fails if the clamp had to move the point off the plane, that is, if the ray or segment stops
  // short of it.
  if (!isOn(meeting, tol))
    return false;
  point = meeting;
  return true;
}

bool VxGePlane::intersectWith(const VxGePlane& plane, VxGeLine3d& line, const VxGeTol& tol) const
{
  if (m_normal.isZeroLength() || plane.m_normal.isZeroLength() || isParallelTo(plane, tol))
    return false;
  const VxGeVector3d direction = m_normal.crossProduct(plane.m_normal).normal();
  // Start from this plane's own point, perpendicular to the common line: that is exact even far from the world's
  // origin.
  const VxGeVector3d across = direction.crossProduct(m_normal);
  // For this plane z = 0 through the origin and the other plane x = 5 with normal (1,0,0), across
  // is (1,0,0) and the signed distance -5, so the line starts at (5,0,0) and runs along y.
  const double distance = -plane.signedDistanceTo(m_origin) / across.dotProduct(plane.m_normal);
  line = VxGeLine3d(m_origin + across * distance, direction);
  return true;
}
