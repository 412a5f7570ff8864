/*
 * Turns each span of a polynomial surface into Taylor terms about its middle, once, when it is
 * built, and answers later questions for place, slopes and bends from these by nested sums.
 * Rational surfaces get no terms, and their questions go to the engine.
 */
#include "quickSpline.h"

#include <algorithm>

namespace kel {

namespace {

// A polynomial with its first two derivatives, the last one halved. Terms are added from the highest power on.
struct Sum
{
  gp_XYZ value, first, half;

  void add(const gp_XYZ& term, double x)
  {
    // From the highest derivative down, since each line needs the next one's number as it was
    // before this term.
    half = half * x + first;
    first = first * x + value;
    value = value * x + term;
  }
};

}   // namespace

QuickSpline::QuickSpline(const Handle(Geom_BSplineSurface) & surface, const std::vector<double> (&bounds)[2])
  : m_bounds{bounds[0], bounds[1]}, m_degrees{surface->UDegree(), surface->VDegree()}
{
  if (surface->IsURational() || surface->IsVRational())
  {
    m_weighted = surface;
    return;
  }
  // Spans by u, then by v, then powers of u, then of v: at() finds its terms by this order.
  for (size_t i = 0; i + 1 < bounds[0].size(); i++)
    for (size_t k = 0; k + 1 < bounds[1].size(); k++)
    {
      const double u = (bounds[0][i] + bounds[0][i + 1]) / 2, v = (bounds[1][k] + bounds[1][k + 1]) / 2;
      double ofU = 1;
      for (int a = 0; a <= m_degrees[0]; ofU *= ++a)
      {
        double ofV = 1;
        for (int b = 0; b <= m_degrees[1]; ofV *= ++b)
          m_terms.push_back((a + b == 0 ? surface->Value(u, v).XYZ() : surface->DN(u, v, a, b).XYZ()) / (ofU * ofV));
      }
    }
}

QuickSpline::Bend QuickSpline::at(double u, double v) const
{
  if (!m_weighted.IsNull())
  {
    gp_Pnt point;
    gp_Vec along[2], bend[2], twist;
    m_weighted->D2(u, v, point, along[0], along[1], bend[0], bend[1], twist);
    return {point.XYZ(), {along[0].XYZ(), along[1].XYZ()}, {bend[0].XYZ(), bend[1].XYZ()}, twist.XYZ()};
  }
  size_t span[2];
  double beside[2];
  for (const int k : {0, 1})
  {
    const std::vector<double>& bounds = m_bounds[k];
    const double place = k == 0 ? u : v;
    // A place on an inner bound belongs to the span after it, and one outside to the span at that
    // end: with bounds 0, 1, 2 a place of 1 or 5 gives span 1, and -1 gives 0.
    span[k] = size_t(std::upper_bound(bounds.begin() + 1, bounds.end() - 1, place) - bounds.begin()) - 1;
    beside[k] = place - (bounds[span[k]] + bounds[span[k] + 1]) / 2;
  }
  const size_t row = size_t(m_degrees[1]) + 1, all = row * (size_t(m_degrees[0]) + 1);
  const gp_XYZ* const terms = &m_terms[(span[0] * (m_bounds[1].size() - 1) + span[1]) * all];
  Sum byU, slopesByU;   // of the values by v, and of their slopes
  gp_XYZ bendV;
  for (int a = m_degrees[0]; a >= 0; a--)
  {
    Sum byV;
    for (int b = m_degrees[1]; b >= 0; b--)
      byV.add(terms[size_t(a) * row + size_t(b)], beside[1]);
    byU.add(byV.value, beside[0]);
    slopesByU.add(byV.first, beside[0]);
    bendV = bendV * beside[0] + byV.half;
  }
  return {byU.value, {byU.first, slopesByU.value}, {byU.half * 2, bendV * 2}, slopesByU.first};
}

}   // namespace kel
