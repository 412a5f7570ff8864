/*
 * Evaluates a B-spline surface quickly by turning each span between two bounds into a polynomial
 * in powers of the distance from the span's middle. The constructor multiplies the poles out into
 * these coefficients once. stripAt() then fixes v and leaves polynomials in u alone, which
 * Strip::at() evaluates for points and first derivatives; derivativesAt() also gives the second
 * ones. Surfaces with weights keep a second set of coefficients for the denominator.
 */
#include "quickSpline.h"

#include <BSplCLib.hxx>
#include <math_Matrix.hxx>

#include <algorithm>

namespace kel {

namespace {

// A polynomial with its first two derivatives, the last one halved. Terms are added from the highest power on.
struct Sum
{
  gp_XYZ value, first, half;

  void add(const gp_XYZ& term, double x)
  {
    // Each line needs the old value of the next, so the order matters. For x² at x = 3, the terms
    // 1, 0, 0 give value 9, first 6 and half 1.
    half = half * x + first;
    first = first * x + value;
    value = value * x + term;
  }
};

// How much each pole contributes to each coefficient of a span's polynomial.
struct Shares
{
  int first;   // index of the first pole
  math_Matrix terms;
};

// Row n + 1 holds the n-th derivatives of the basis functions at the span's middle, divided by n!
// as in a Taylor series: for degree 3, by 1, 2 and 6. This is exact only if no knot lies strictly
// between two neighbouring bounds.
std::vector<Shares> sharesIn(const TColStd_Array1OfReal& knots, int degree, const std::vector<double>& bounds)
{
  std::vector<Shares> all;
  for (size_t i = 1; i < bounds.size(); ++i)
  {
    Shares& shares = all.emplace_back(Shares{0, math_Matrix(1, degree + 1, 1, degree + 1)});
    BSplCLib::EvalBsplineBasis(degree, degree + 1, knots, (bounds[i - 1] + bounds[i]) / 2, shares.first, shares.terms);
    double factorial = 1;
    for (int power = 1; power <= degree; ++power)
    {
      factorial *= power;
      for (int k = 1; k <= degree + 1; ++k)
        shares.terms(power + 1, k) /= factorial;
    }
  }
  return all;
}

}   // namespace

QuickSpline::QuickSpline(const Handle(Geom_BSplineSurface) & surface, const std::array<std::vector<double>, 2>& bounds)
  : m_bounds(bounds), m_degrees{surface->UDegree(), surface->VDegree()}
{
  const bool hasWeights = surface->IsURational() || surface->IsVRational(),
             isHard =
               surface->IsUPeriodic() || surface->IsVPeriodic() || std::max(m_degrees[0], m_degrees[1]) >= kMostTerms;
  if (hasWeights || isHard)
    m_surface = surface;
  // No coefficients exist from here on, so only derivativesAt() can serve such a surface, through
  // m_surface.
  if (isHard)
    return;
  const std::vector<Shares> ofU = sharesIn(surface->UKnotSequence(), m_degrees[0], bounds[0]),
                            ofV = sharesIn(surface->VKnotSequence(), m_degrees[1], bounds[1]);
  const TColgp_Array2OfPnt& poles = surface->Poles();
  for (const Shares& us : ofU)
    for (const Shares& vs : ofV)
      for (int a = 1; a <= m_degrees[0] + 1; ++a)
        for (int b = 1; b <= m_degrees[1] + 1; ++b)
        {
          gp_XYZ term;
          double weight = 0;
          for (int i = 0; i <= m_degrees[0]; ++i)
            for (int k = 0; k <= m_degrees[1]; ++k)
            {
              double share = us.terms(a, i + 1) * vs.terms(b, k + 1);
              if (hasWeights)
                share *= surface->Weight(us.first + i, vs.first + k);
              // With weights, this sums the numerator, poles times weights, while `weight` sums
              // the denominator.
              term += poles(us.first + i, vs.first + k).XYZ() * share;
              weight += share;
            }
          // Powers of v run fastest, then powers of u, spans of v and spans of u. firstTermOf()
          // and both evaluations rely on this order.
          m_terms.push_back(term);
          if (hasWeights)
            m_weights.push_back(weight);
        }
}

QuickSpline::SpanPosition QuickSpline::spanPositionOf(size_t direction, double parameter) const
{
  const std::vector<double>& bounds = m_bounds[direction];
  // Only inner bounds are searched, so parameters outside fall into the first or last span. With
  // bounds 0, 1, 3, parameter 1 belongs to span 1, at -1 from its middle 2.
  const auto end = std::upper_bound(bounds.begin() + 1, bounds.end() - 1, parameter);
  return {size_t(end - bounds.begin()) - 1, parameter - (*(end - 1) + *end) / 2};
}

size_t QuickSpline::firstTermOf(size_t spanU, size_t spanV) const
{
  return (spanU * (m_bounds[1].size() - 1) + spanV) * size_t((m_degrees[0] + 1) * (m_degrees[1] + 1));
}

QuickSpline::Strip QuickSpline::stripAt(double u, double v) const
{
  const SpanPosition inU = spanPositionOf(0, u), inV = spanPositionOf(1, v);
  size_t terms = firstTermOf(inU.span, inV.span);
  Strip strip;
  // The strip holds for this span of u only; beyond it, at() would continue the same polynomial.
  strip.m_middle = u - inU.fromMiddle;
  strip.m_degree = m_degrees[0];
  strip.m_hasWeights = !m_weights.empty();
  for (int a = 0; a <= m_degrees[0]; ++a, terms += size_t(m_degrees[1]) + 1)
  {
    gp_XYZ point, slope;
    for (int b = m_degrees[1]; b >= 0; --b)
    {
      // Takes the point from before this step, as the derivative by v requires.
      slope = slope * inV.fromMiddle + point;
      point = point * inV.fromMiddle + m_terms[terms + size_t(b)];
    }
    strip.m_points[size_t(a)] = point;
    strip.m_slopes[size_t(a)] = slope;
    if (!strip.m_hasWeights)
      continue;
    double weight = 0, change = 0;
    for (int b = m_degrees[1]; b >= 0; --b)
    {
      change = change * inV.fromMiddle + weight;
      weight = weight * inV.fromMiddle + m_weights[terms + size_t(b)];
    }
    strip.m_weights[size_t(a)] = weight;
    strip.m_changes[size_t(a)] = change;
  }
  return strip;
}

void QuickSpline::Strip::at(double u, gp_Pnt& point, gp_Vec& alongU, gp_Vec& alongV) const
{
  const double fromMiddle = u - m_middle;
  gp_XYZ value, first, slope;
  for (size_t a = size_t(m_degree) + 1; a-- > 0;)
  {
    first = first * fromMiddle + value;
    value = value * fromMiddle + m_points[a];
    slope = slope * fromMiddle + m_slopes[a];
  }
  if (m_hasWeights)
  {
    double weight = 0, alongWeight = 0, change = 0;
    for (size_t a = size_t(m_degree) + 1; a-- > 0;)
    {
      alongWeight = alongWeight * fromMiddle + weight;
      weight = weight * fromMiddle + m_weights[a];
      change = change * fromMiddle + m_changes[a];
    }
    // The quotient rule in terms of the finished point, which must therefore be divided first.
    // With value 6, weight 2 and derivatives 5 and 1, the point is 3 and its derivative (5 - 3 *
    // 1) / 2 = 1.
    value /= weight;
    first = (first - value * alongWeight) / weight;
    slope = (slope - value * change) / weight;
  }
  point = value;
  alongU = first;
  alongV = slope;
}

QuickSpline::Derivatives QuickSpline::derivativesAt(double u, double v) const
{
  // Surfaces with weights come here too, since the sums below do not divide by a weight.
  if (!m_surface.IsNull())
  {
    gp_Pnt point;
    gp_Vec first[2], second[2], mixed;
    m_surface->D2(u, v, point, first[0], first[1], second[0], second[1], mixed);
    return {point.XYZ(), {first[0].XYZ(), first[1].XYZ()}, {second[0].XYZ(), second[1].XYZ()}, mixed.XYZ()};
  }
  const SpanPosition inU = spanPositionOf(0, u), inV = spanPositionOf(1, v);
  const gp_XYZ* const terms = &m_terms[firstTermOf(inU.span, inV.span)];
  Sum byU, slopesByU;   // in powers of u: the points, and their derivatives by v
  gp_XYZ bendV;
  for (int a = m_degrees[0]; a >= 0; --a)
  {
    // Sums up one row in powers of v; its results are the next coefficients of the polynomials in
    // u.
    Sum byV;
    for (int b = m_degrees[1]; b >= 0; --b)
      byV.add(terms[a * (m_degrees[1] + 1) + b], inV.fromMiddle);
    byU.add(byV.value, inU.fromMiddle);
    slopesByU.add(byV.first, inU.fromMiddle);
    bendV = bendV * inU.fromMiddle + byV.half;
  }
  // Doubling undoes the halving in Sum. The mixed derivative is that of the v slopes by u.
  return {byU.value, {byU.first, slopesByU.value}, {byU.half * 2, bendV * 2}, slopesByU.first};
}

}   // namespace kel
