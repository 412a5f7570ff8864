#include "curveSearch.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "tolerance.h"

namespace {
constexpr double kTurn = 6.283185307179586;

// Returns the part of a vector that is perpendicular to the unit vector, scaled to length 1; zero if there is none.
VxGeVector3d perpendicularPart(const VxGeVector3d& vector, const VxGeVector3d& unit)
{
  const VxGeVector3d direction = vector.normal();
  return (direction - unit * unit.dotProduct(direction)).normal();
}
}   // namespace

VxGeArcEnt3d::~VxGeArcEnt3d() = default;

bool VxGeArcEnt3d::isValid() const
{
  return m_majorRadius > 0.0 && m_minorRadius > 0.0 && std::isfinite(m_majorRadius) && std::isfinite(m_minorRadius) &&
         std::isfinite(m_start) && std::isfinite(m_end) && std::isfinite(vxge::largestCoordinate(m_centre)) &&
         m_major.lengthSqrd() > 0.5 && m_minor.lengthSqrd() > 0.5;
}

void VxGeArcEnt3d::setAngles(double start, double end)
{
  double sweep = end - start;
  // If the angles span at most one turn, keep the end exactly. The margin allows for the rounding of summed angles.
  if (!(sweep > 0.0 && sweep <= kTurn + 1e-12))
  {
    sweep = std::fmod(sweep, kTurn);
    if (sweep < 0.0)
      sweep += kTurn;
    if (sweep <= 1e-12)
      sweep = kTurn;
    end = start + sweep;
  }
  m_start = start;
  m_end = end;
  m_phase = 0.0;
}

bool VxGeArcEnt3d::getInterval(VxGeInterval& interval) const
{
  if (!isValid())
    return false;
  interval = VxGeInterval(m_start, m_end);
  return true;
}

int VxGeArcEnt3d::evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const
{
  if (!isValid())
    return 0;
  const VxGeVector3d a = m_major * m_majorRadius;
  const VxGeVector3d b = m_minor * m_minorRadius;
  const double c = std::cos(t + m_phase);
  const double s = std::sin(t + m_phase);
  point = m_centre + a * c + b * s;
  // Each derivative is the one before rotated by a quarter turn.
  const VxGeVector3d first = b * c - a * s;
  const VxGeVector3d second = -(a * c + b * s);
  for (int i = 0; i < count; ++i)
    derivatives[i] = (i % 2 == 0 ? first : second) * (i % 4 < 2 ? 1.0 : -1.0);
  return count;
}

void VxGeArcEnt3d::getSpans(VxArray<double>& bounds) const
{
  bounds.removeAll();
  if (!isValid())
    return;
  const int quarters = std::max(1, static_cast<int>(std::ceil((m_end - m_start) / (0.25 * kTurn) - 1e-9)));
  for (int i = 0; i < quarters; ++i)
    bounds.append(m_start + (m_end - m_start) * i / quarters);
  bounds.append(m_end);
}

bool VxGeArcEnt3d::bringInside(double& t) const
{
  double past = std::fmod(t - m_start, kTurn);
  if (past < 0.0)
    past += kTurn;
  if (kTurn - past < 1e-15 * (8.0 + std::fabs(m_start)))   // just before the start: rounding of the start itself
    past = 0.0;
  t = m_start + past;
  return t <= m_end;
}

double VxGeArcEnt3d::paramAtExtreme(const VxGeVector3d& direction) const
{
  const double a = m_majorRadius * m_major.dotProduct(direction);
  const double b = m_minorRadius * m_minor.dotProduct(direction);
  if (std::hypot(a, b) <= 1e-14 * std::max(m_majorRadius, m_minorRadius) * direction.length())
    return m_start;   // the plane of the arc is perpendicular to the direction
  double t = std::atan2(b, a) - m_phase;
  if (bringInside(t))
    return t;
  const auto reach = [&](double angle) { return a * std::cos(angle + m_phase) + b * std::sin(angle + m_phase); };
  return reach(m_start) >= reach(m_end) ? m_start : m_end;
}

bool VxGeArcEnt3d::isLinear(VxGeLine3d&, const VxGeTol&) const
{
  return false;
}

bool VxGeArcEnt3d::isPlanar(VxGePlane& plane, const VxGeTol&) const
{
  if (!isValid())
    return false;
  plane.set(m_centre, m_major, m_minor);
  return true;
}

bool VxGeArcEnt3d::transformBy(const VxGeMatrix3d& matrix)
{
  if (!isValid() || !matrix.isUniScaledOrtho())
    return false;
  // Both axes are transformed, so every point keeps its parameter, even if the matrix mirrors.
  const VxGeVector3d major = matrix * m_major;
  const VxGeVector3d minor = matrix * m_minor;
  m_centre = matrix * m_centre;
  m_major = major / major.length();
  m_minor = minor / minor.length();
  m_majorRadius *= major.length();
  m_minorRadius *= major.length();
  return true;
}

VxGeCurve3d* VxGeArcEnt3d::affineImage(const VxGeMatrix3d& matrix) const
{
  if (!isValid())
    return nullptr;
  std::unique_ptr<VxGeCurve3d> same(static_cast<VxGeCurve3d*>(copy()));
  if (same->transformBy(matrix))
    return same.release();

  // The images of the axes are conjugate half diameters of the new ellipse; its own axes lie `turn` further on.
  const VxGeVector3d a = matrix * (m_major * m_majorRadius);
  const VxGeVector3d b = matrix * (m_minor * m_minorRadius);
  const double turn = 0.5 * std::atan2(2.0 * a.dotProduct(b), a.lengthSqrd() - b.lengthSqrd());
  const VxGeVector3d major = a * std::cos(turn) + b * std::sin(turn);
  const VxGeVector3d minor = b * std::cos(turn) - a * std::sin(turn);
  const double majorRadius = major.length();
  const double minorRadius = minor.length();
  const VxGePoint3d centre = matrix * m_centre;
  const double start = startAng() - turn;
  const double end = endAng() - turn;
  if (!(majorRadius > 0.0) || !std::isfinite(majorRadius))
    return nullptr;
  if (minorRadius > 1e-10 * majorRadius)
  {
    const VxGeVector3d x = major / majorRadius;
    const VxGeVector3d y = minor / minorRadius;
    if (majorRadius - minorRadius <= 1e-12 * majorRadius)
      return new VxGeCircArc3d(centre, x.crossProduct(y), x, majorRadius, start, end);
    return new VxGeEllipArc3d(centre, x, y, majorRadius, minorRadius, start, end);
  }
  // The matrix flattens the arc to a line: return the segment that it covers, in the direction in which the arc begins.
  const VxGeEllipArc3d flat(VxGePoint3d(), {1, 0, 0}, {0, 1, 0}, 1.0, 1.0, start, end);
  const double farthest = flat.paramAtExtreme({1, 0, 0});
  const double nearest = flat.paramAtExtreme({-1, 0, 0});
  const double from = std::cos(std::min(farthest, nearest));
  const double to = std::cos(std::max(farthest, nearest));
  return new VxGeLineSeg3d(centre + major * from, centre + major * to);
}

VxGeCurve3d* VxGeArcEnt3d::subCurve(double from, double to) const
{
  if (!clampRange(from, to))
    return nullptr;
  auto* piece = static_cast<VxGeArcEnt3d*>(copy());
  piece->m_start = from;
  piece->m_end = to;
  return piece;
}

VxGeCircArc3d::VxGeCircArc3d(const VxGePoint3d& centre, const VxGeVector3d& normal, double radius)
  : VxGeCircArc3d(centre, normal, normal.perpVector(), radius, 0.0, kTurn)
{}

VxGeCircArc3d::VxGeCircArc3d(const VxGePoint3d& centre, const VxGeVector3d& normal, const VxGeVector3d& refVec,
                             double radius, double startAng, double endAng)
{
  const VxGeVector3d up = normal.normal();
  m_centre = centre;
  m_major = perpendicularPart(refVec, up);
  m_minor = up.crossProduct(m_major);
  m_majorRadius = m_minorRadius = radius;
  setAngles(startAng, endAng);
}

VxGeCircArc3d::~VxGeCircArc3d() = default;

VxGeCircArc3d* VxGeCircArc3d::copy() const
{
  return new VxGeCircArc3d(*this);
}

void VxGeCircArc3d::reverseParam()
{
  // The reversed curve is C(start + end - t). By the addition formulas for angles, this is a circle about the opposite
  // normal whose angles count from another axis.
  const double c = std::cos(m_start + m_end);
  const double s = std::sin(m_start + m_end);
  const VxGeVector3d major = m_major * c + m_minor * s;
  m_minor = m_major * s - m_minor * c;
  m_major = major;
}

bool VxGeCircArc3d::set(const VxGePoint3d& p, const VxGePoint3d& q, const VxGePoint3d& r)
{
  const VxGeVector3d u = q - p;
  const VxGeVector3d v = r - p;
  const VxGeVector3d up = u.normal().crossProduct(v.normal()).normal();
  const VxGeVector3d n = u.crossProduct(v);
  const VxGeVector3d toCentre =
    (v.crossProduct(n) * u.lengthSqrd() + n.crossProduct(u) * v.lengthSqrd()) / (2.0 * n.lengthSqrd());
  *this = VxGeCircArc3d(p + toCentre, up, -toCentre, up.isZeroLength() ? 0.0 : toCentre.length(), 0.0, kTurn);
  if (!isValid())
    return false;
  setAngles(0.0, m_major.angleTo(r - m_centre, up));
  return true;
}

double VxGeCircArc3d::lengthBetween(double from, double to, double) const
{
  return radius() * (to - from);
}

double VxGeCircArc3d::nearestParam(const VxGePoint3d& point) const
{
  // On a circle the nearest point is the one farthest towards the given point.
  const VxGeVector3d towards = point - m_centre;
  if (towards.length() <= 1e-14 * (vxge::largestCoordinate(m_centre) + radius()))
    return m_start;
  return paramAtExtreme(towards);
}

bool VxGeCircArc3d::hasSameShape(const VxGeCurve3d& curve, const VxGeTol& tol) const
{
  const auto& arc = static_cast<const VxGeCircArc3d&>(curve);
  return center().isEqualTo(arc.center(), tol) &&
         std::fabs(radius() - arc.radius()) <= vxge::pointTolerance(tol, center());
}

VxGeEllipArc3d::VxGeEllipArc3d(const VxGePoint3d& centre, const VxGeVector3d& majorAxis, const VxGeVector3d& minorAxis,
                               double majorRadius, double minorRadius, double startAng, double endAng)
{
  m_centre = centre;
  m_major = majorAxis.normal();
  m_minor = perpendicularPart(minorAxis, m_major);
  m_majorRadius = majorRadius;
  m_minorRadius = minorRadius;
  setAngles(startAng, endAng);
}

VxGeEllipArc3d::~VxGeEllipArc3d() = default;

VxGeEllipArc3d* VxGeEllipArc3d::copy() const
{
  return new VxGeEllipArc3d(*this);
}

void VxGeEllipArc3d::reverseParam()
{
  // Unlike a circle, an ellipse cannot have its axes rotated. The phase changes instead, so that the interval stays the
  // same.
  m_minor.negate();
  m_phase = -(m_start + m_end) - m_phase;
}
