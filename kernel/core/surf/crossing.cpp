/*
 * Finds where two splines come nearest by sampling both, comparing all pairs of samples and
 * refining the promising ones. crossingOf() selects the pairs and keeps the best result of
 * approach(), which improves both parameters together. joinToSpline() makes a single spline of a
 * wire, the kind of curve that this search takes. IncreasingFunction stands apart: it interpolates
 * between given values with cubic pieces.
 */
#include "crossing.h"

#include "spans.h"
#include "tolerances.h"

#include "../shape/wires.h"

#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// Points on a curve, so dense that approach() can start from the nearest pair of points on two curves.
struct Places
{
  explicit Places(const Handle(Geom_BSplineCurve) & curve) : params(sampleParams(GeomAdaptor_Curve(curve), 4))
  {
    for (const double param : params)
      points.push_back(curve->Value(param));
    for (size_t i = 1; i < points.size(); ++i)
      step = std::max(step, points[i].Distance(points[i - 1]));
  }

  std::vector<double> params;
  std::vector<gp_Pnt> points;
  double step = 0;   // the largest distance between consecutive points
};

// Returns where two curves are nearest to each other, searching from the given parameters.
Crossing approach(const Geom_BSplineCurve& a, double s, const Geom_BSplineCurve& b, double t)
{
  gp_Pnt here, there;
  gp_Vec along, other;
  for (int step = 0; step < 30; ++step)
  {
    a.D1(s, here, along);
    b.D1(t, there, other);
    const gp_Vec gap(here, there);
    const double aa = along.SquareMagnitude(), bb = other.SquareMagnitude(), ab = along.Dot(other);
    // Each step goes to the nearest points of the two tangent lines, by solving two linear
    // equations. With tangents (1, 0, 0) and (0, 1, 0) and a gap of (2, -3, 0), `s` grows by 2 and
    // `t` by 3.
    const double determinant = aa * bb - ab * ab, ga = gap.Dot(along), gb = gap.Dot(other);
    // The determinant is aa * bb times the squared sine of the angle between the tangents, so this
    // test does not depend on the parameters' scale. For parallel tangents it would be a division
    // by almost zero; then only `s` moves.
    const bool parallel = determinant < kNothing * aa * bb;
    const double nextS =
      std::clamp(s + (parallel ? ga / aa : (ga * bb - gb * ab) / determinant), a.FirstParameter(), a.LastParameter());
    double nextT = t + (parallel ? 0 : (ga * ab - gb * aa) / determinant);
    // `s` was clamped to an end of `a`: take the point of `b` that is nearest to this end.
    if (nextS == a.FirstParameter() || nextS == a.LastParameter())
      nextT = t + gp_Vec(there, a.Value(nextS)).Dot(other) / bb;
    nextT = std::clamp(nextT, b.FirstParameter(), b.LastParameter());
    // Multiplied by the speeds, the changes become lengths, comparable with kArrived whatever the
    // parametrization.
    const bool arrived = std::abs(nextS - s) * std::sqrt(aa) + std::abs(nextT - t) * std::sqrt(bb) < kArrived;
    s = nextS;
    t = nextT;
    if (arrived)
      break;
  }
  return {s, t, a.Value(s).Distance(b.Value(t))};
}

}   // namespace

Handle(Geom_BSplineCurve) joinToSpline(const TopoDS_Wire& wire)
{
  GeomConvert_CompCurveToBSplineCurve joined;
  // The final `true` has an edge appended at the end if it would fit at both ends, as the one that
  // closes a loop does.
  for (const TopoDS_Edge& edge : edgesAlong(wire))
    if (!joined.Add(Handle(Geom_BoundedCurve)::DownCast(curveAlong(edge)), kJoinGap, true))
      throw Standard_Failure("a curve has gaps");
  return joined.BSplineCurve();
}

Crossing crossingOf(const Handle(Geom_BSplineCurve) & a, const Handle(Geom_BSplineCurve) & b)
{
  const Places first(a), second(b);
  std::vector<double> gaps;
  for (const gp_Pnt& point : first.points)
    for (const gp_Pnt& other : second.points)
      gaps.push_back(point.Distance(other));
  const double least = *std::min_element(gaps.begin(), gaps.end());

  Crossing best{0, 0, Precision::Infinite()};
  const int rows = int(first.points.size()), columns = int(second.points.size());
  for (int i = 0; i < rows; ++i)
    for (int j = 0; j < columns; ++j)
    {
      const double gap = gaps[i * columns + j];
      // Between samples, the curves may be nearer than the samples by about one step each. With a
      // least gap of 2 and steps of 1 and 0.5, pairs more than 3.5 apart are skipped.
      bool lowest = gap <= least + first.step + second.step;
      // Only a pair no farther apart than its neighbours in the table starts a search. Equal
      // neighbours are allowed, so the pair with the least gap passes and at least one search
      // runs.
      for (int k = std::max(i - 1, 0); k <= std::min(i + 1, rows - 1) && lowest; ++k)
        for (int l = std::max(j - 1, 0); l <= std::min(j + 1, columns - 1) && lowest; ++l)
          lowest = gap <= gaps[k * columns + l];
      if (!lowest)
        continue;
      if (const Crossing here = approach(*a, first.params[i], *b, second.params[j]); here.gap < best.gap)
        best = here;
    }
  return best;
}

IncreasingFunction::IncreasingFunction(std::vector<double> from, std::vector<double> to)
  : m_from(std::move(from)), m_to(std::move(to))
{
  // There must be at least two values, and neighbours must differ in both lists, since the
  // differences and the slopes are divisors.
  const size_t count = m_from.size();
  std::vector<double> slopes;
  for (size_t i = 1; i < count; ++i)
    slopes.push_back((m_to[i] - m_to[i - 1]) / (m_from[i] - m_from[i - 1]));
  m_speeds.push_back(slopes.front());
  // Slopes of 1 and 3 give a speed of 1.5. The harmonic mean stays below twice the smaller slope,
  // however steep the other is.
  for (size_t i = 1; i + 1 < count; ++i)
    // With the harmonic mean, the function never overshoots.
    m_speeds.push_back(2 / (1 / slopes[i - 1] + 1 / slopes[i]));
  m_speeds.push_back(slopes.back());
}

double IncreasingFunction::at(double x) const
{
  size_t i = 1;
  while (i + 1 < m_from.size() && x > m_from[i])
    ++i;
  // `t` runs from 0 to 1 within the piece and `r` back from 1 to 0. The sum below is the cubic
  // that has the given values and speeds at both ends, so neighbouring pieces join smoothly. An
  // `x` outside the list continues the first or last piece and is not clamped.
  const double width = m_from[i] - m_from[i - 1], t = (x - m_from[i - 1]) / width, r = 1 - t;
  return m_to[i - 1] * r * r * (1 + 2 * t) + m_to[i] * t * t * (1 + 2 * r) +
         width * t * r * (m_speeds[i - 1] * r - m_speeds[i] * t);
}

}   // namespace kel
