/*
 * Measures arc lengths by integrating the speed of a curve numerically. The constructor cuts the
 * curve into short pieces and adds up their lengths in a table that runs parallel to the
 * parameters. Later queries find their piece by binary search and integrate only inside it.
 */
#include "arcLength.h"

#include "../tolerances.h"
#include "shape/shapes.h"
#include "spans.h"

#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>
#include <math_Function.hxx>
#include <math_GaussSingleIntegration.hxx>

#include <algorithm>
#include <cmath>
#include <limits>

namespace kel {

namespace {

constexpr int kStepsInSpan = 8;

class Speed : public math_Function
{
public:
  explicit Speed(const Adaptor3d_Curve& curve) : m_curve(curve) {}
  Standard_Boolean Value(const double param, double& speed) override
  {
    speed = tangentAt(m_curve, param).derivative.Magnitude();
    return true;
  }

private:
  const Adaptor3d_Curve& m_curve;
};

}   // namespace

ArcLength::ArcLength(const Adaptor3d_Curve& curve)
  : m_curve(curve.ShallowCopy()), m_params(sampleParams(curve, kStepsInSpan))
{
  m_lengths.push_back(0);
  for (size_t i = 1; i < m_params.size(); ++i)
    m_lengths.push_back(m_lengths.back() + between(m_params[i - 1], m_params[i]));
}

double ArcLength::between(double from, double to) const
{
  constexpr int kOrder = 8;
  Speed speed(*m_curve);
  return math_GaussSingleIntegration(speed, from, to, kOrder).Value();
}

double ArcLength::at(double param) const
{
  // Leaving the first and last entries out of the search keeps `before` at the start of an
  // existing piece, even for a parameter at or beyond an end of the curve.
  const auto next = std::upper_bound(m_params.begin() + 1, m_params.end() - 1, param);
  const size_t before = size_t(next - m_params.begin()) - 1;
  return m_lengths[before] + between(m_params[before], param);
}

double ArcLength::paramAt(double length) const
{
  if (length <= 0)
    return m_params.front();
  if (length >= whole())
    return m_params.back();
  // Since 0 < length < whole(), `next` is neither the first index nor past the last, and the
  // lengths on either side of it differ, so the division below is by a positive number.
  const size_t next = size_t(std::upper_bound(m_lengths.begin(), m_lengths.end(), length) - m_lengths.begin());
  double low = m_params[next - 1], high = m_params[next], done = m_lengths[next - 1];
  double param = low + (high - low) * (length - done) / (m_lengths[next] - done);
  // Newton's method, with bisection where a step would leave the bounds.
  for (int step = 0; step < 30; ++step)
  {
    // A positive miss means that `param` lies too low, so it becomes the lower bound; otherwise it
    // becomes the upper one.
    const double miss = length - m_lengths[next - 1] - between(m_params[next - 1], param);
    (miss > 0 ? low : high) = param;
    double speed = 0;
    Speed(*m_curve).Value(param, speed);
    if (std::abs(miss) < kArrived || high - low < 4 * std::numeric_limits<double>::epsilon() * std::abs(high))
      break;
    // Arc length grows at the rate of the speed, hence miss / speed. Where the speed vanishes,
    // `low` fails the strict comparison below, which forces a bisection.
    const double better = speed > gp::Resolution() ? param + miss / speed : low;
    param = better > low && better < high ? better : (low + high) / 2;
  }
  return param;
}

}   // namespace kel
