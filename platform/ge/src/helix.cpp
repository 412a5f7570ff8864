#include "curveMeasure.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "tolerance.h"

namespace {
constexpr double kTurn = 6.283185307179586;
}

VxGeHelix::~VxGeHelix() = default;

bool VxGeHelix::set(const VxGePoint3d& axisPoint, const VxGeVector3d& axis, const VxGePoint3d& startPoint,
                    double topRadius, double height, double turns, bool counterClockwise)
{
  *this = VxGeHelix();
  const VxGeVector3d up = axis.normal();
  VxGeVector3d out = startPoint - axisPoint;
  out -= up * up.dotProduct(out);   // only its distance from the axis counts; rounding must not tilt the circles
  m_radius = out.length();
  const bool onAxis = m_radius <= vxge::pointTolerance(VxGeContext::gTol, axisPoint);
  if (onAxis)
    m_radius = 0.0;
  m_origin = axisPoint;
  m_rise = up * height;
  m_x = onAxis ? up.perpVector() : out / m_radius;
  m_y = up.crossProduct(m_x) * (counterClockwise ? 1.0 : -1.0);
  m_radiusGrowth = topRadius - m_radius;
  m_angle = kTurn * turns;
  m_valid = !up.isZeroLength() && topRadius >= 0.0 && turns >= 0.0 &&
            std::isfinite(m_radius + topRadius + height + m_angle + vxge::largestCoordinate(axisPoint));
  return m_valid;
}

bool VxGeHelix::setInterval(const VxGeInterval& interval)
{
  const double lower = std::max(interval.lowerBound(), 0.0);
  const double upper = std::min(interval.upperBound(), 1.0);
  if (!m_valid || !(lower < upper))
    return false;
  m_lower = lower;
  m_upper = upper;
  return true;
}

double VxGeHelix::turns() const
{
  return m_valid ? m_angle / kTurn * (m_upper - m_lower) : 0.0;
}

VxGeHelix* VxGeHelix::copy() const
{
  return new VxGeHelix(*this);
}

bool VxGeHelix::getInterval(VxGeInterval& interval) const
{
  if (!m_valid)
    return false;
  interval = VxGeInterval(m_lower, m_upper);
  return true;
}

int VxGeHelix::evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const
{
  if (!m_valid)
    return 0;
  const double c = std::cos(m_angle * t);
  const double s = std::sin(m_angle * t);
  const VxGeVector3d out = m_x * c + m_y * s;
  const VxGeVector3d along = m_y * c - m_x * s;
  const double radius = radiusAt(t);
  point = m_origin + m_rise * t + out * radius;
  // Derivative k of r(t) e(t), r being linear: r e(k) + k r' e(k-1). Every derivative of e turns it by a quarter.
  const auto turned = [&](int k) {
    return (k % 2 == 0 ? out : along) * ((k % 4 < 2 ? 1.0 : -1.0) * std::pow(m_angle, k));
  };
  for (int k = 1; k <= count; ++k)
    derivatives[k - 1] = turned(k) * radius + turned(k - 1) * (k * m_radiusGrowth) + (k == 1 ? m_rise : VxGeVector3d());
  return count;
}

void VxGeHelix::getSpans(VxArray<double>& bounds) const
{
  bounds.removeAll();
  if (!m_valid)
    return;
  // Limits the memory that an absurd number of turns would take.
  const int quarters = std::max(1, static_cast<int>(std::min(std::ceil(4.0 * turns() - 1e-9), 1e6)));
  for (int i = 0; i < quarters; ++i)
    bounds.append(m_lower + (m_upper - m_lower) * i / quarters);
  bounds.append(m_upper);
}

bool VxGeHelix::isLinear(VxGeLine3d& line, const VxGeTol& tol) const
{
  if (!m_valid)
    return false;
  const VxGePoint3d start = evalPoint(m_lower);
  const VxGeVector3d whole = evalPoint(m_upper) - start;
  const double widest = std::max(radiusAt(m_lower), radiusAt(m_upper));
  if ((m_angle * (m_upper - m_lower) * widest > tol.equalPoint()) || whole.length() <= tol.equalPoint())
    return false;
  line = VxGeLine3d(start, whole);
  return true;
}

bool VxGeHelix::isPlanar(VxGePlane& plane, const VxGeTol& tol) const
{
  if (m_valid && m_rise.length() * (m_upper - m_lower) <= tol.equalPoint())
  {
    plane.set(evalPoint(m_lower), m_x, m_y);
    return true;
  }
  return VxGeCurve3d::isPlanar(plane, tol);
}

bool VxGeHelix::transformBy(const VxGeMatrix3d& matrix)
{
  if (!m_valid || !matrix.isUniScaledOrtho())
    return false;
  const double scale = matrix.scale();
  m_origin = matrix * m_origin;
  m_rise = matrix * m_rise;
  m_x = (matrix * m_x) / scale;
  m_y = (matrix * m_y) / scale;
  m_radius *= scale;
  m_radiusGrowth *= scale;
  return true;
}

void VxGeHelix::reverseParam()
{
  // The reversed curve is C(lower + upper - t), written with the addition formulas for angles.
  const double sum = m_lower + m_upper;
  const double c = std::cos(m_angle * sum);
  const double s = std::sin(m_angle * sum);
  m_origin += m_rise * sum;
  m_rise.negate();
  m_radius = radiusAt(sum);
  m_radiusGrowth = -m_radiusGrowth;
  const VxGeVector3d x = m_x * c + m_y * s;
  m_y = m_x * s - m_y * c;
  m_x = x;
}

VxGeCurve3d* VxGeHelix::affineImage(const VxGeMatrix3d& matrix) const
{
  if (!m_valid)
    return nullptr;
  VxGeHelix same(*this);
  if (same.transformBy(matrix))
    return new VxGeHelix(same);
  const double size = m_rise.length() + std::max(radiusAt(0.0), radiusAt(1.0));
  return VxGeNurbCurve3d(*this, 1e-7 * size).affineImage(matrix);
}

VxGeCurve3d* VxGeHelix::subCurve(double from, double to) const
{
  if (!clampRange(from, to))
    return nullptr;
  auto* piece = new VxGeHelix(*this);
  piece->m_lower = from;
  piece->m_upper = to;
  return piece;
}

double VxGeHelix::lengthBetween(double from, double to, double tol) const
{
  // speed^2 = (angle r)^2 + growth^2 + rise^2 with r linear in t: with w = angle r it integrates to
  // (w sqrt(w^2 + k^2) + k^2 asinh(w / k)) / 2, over dw/dt.
  const double k = std::hypot(m_radiusGrowth, m_rise.length());
  const double w0 = m_angle * radiusAt(from);
  const double w1 = m_angle * radiusAt(to);
  const double change = w1 - w0;
  // If the radius hardly changes, the formula would divide one rounding error by another. The speed is almost constant
  // then, so quadrature is exact.
  if (std::fabs(change) <= 1e-4 * (std::fabs(w0) + std::fabs(w1) + k))
    return vxge::smoothLength(*this, from, to, tol);
  const auto integral = [k](double w) {
    return 0.5 * (w * std::hypot(w, k) + (k > 0.0 ? k * k * std::asinh(w / k) : 0.0));
  };
  return (integral(w1) - integral(w0)) / change * (to - from);
}
