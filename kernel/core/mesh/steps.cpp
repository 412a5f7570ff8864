/*
 * Chooses parameters by estimating how many steps a shape needs rather than by trial. Points are
 * sampled along a curve, or along several lines of a surface, and the turn at each inner sample is
 * converted to a local number of steps. These numbers are summed along the parameter, and the sum
 * is cut into equal shares, so steps crowd where the shape bends. Spline curves get one more check
 * against their true midpoints, while lines and straight directions need just their two ends.
 */
#include "steps.h"

#include "../spans.h"

#include <TColStd_Array1OfReal.hxx>
#include <gp_Vec.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr int kSamples = 16;   // samples on a span without knots, which makes no more than a full turn

// Updates for each sample how many steps the curve needs between it and the next one.
void addStepsNeeded(std::vector<double>& stepsNeeded, const std::vector<gp_Pnt>& points, const FacetSize& size)
{
  // The two end samples have no turn of their own and are filled in by evenlyDivided.
  for (size_t i = 1; i + 1 < points.size(); ++i)
  {
    const gp_Vec in(points[i - 1], points[i]), out(points[i], points[i + 1]);
    const double turn = std::atan2(in.CrossMagnitude(out), in.Dot(out));
    // Cutting an arc into n steps divides both its length and its turn by n, so the deviation
    // falls by n squared; hence the root below. Length 1, turn 0.08 and chord 0.0025 give
    // sqrt(0.01 / 0.0025) = 2 steps. Both tolerances are divisors and must be positive here.
    const double length = (in.Magnitude() + out.Magnitude()) / 2;
    // An arc that turns by this angle on this length deviates from its chord by their product / 8.
    stepsNeeded[i] = std::max({stepsNeeded[i], turn / size.angle, std::sqrt(length * turn / (8 * size.chord))});
  }
}

// Returns parameters that distribute the needed steps evenly.
std::vector<double> evenlyDivided(const std::vector<double>& samples, std::vector<double> stepsNeeded)
{
  stepsNeeded.front() = stepsNeeded[1];
  stepsNeeded.back() = stepsNeeded[stepsNeeded.size() - 2];
  // Running total of steps from the start to each sample, by the trapezoidal rule.
  std::vector<double> until = {0};
  for (size_t i = 1; i < stepsNeeded.size(); ++i)
    until.push_back(until.back() + (stepsNeeded[i - 1] + stepsNeeded[i]) / 2);
  constexpr double kHardly = 0.01;
  // A total of 4.005 still gives 4 steps. A straight run totals 0 and gives one step, which skips
  // the loop and its division.
  const int count = std::max(1, int(std::ceil(until.back() - kHardly)));
  std::vector<double> places = {samples.front()};
  size_t sample = 1;
  for (int i = 1; i < count; ++i)
  {
    // With samples 0, 1, 2 and totals 0, 1.5, 3, the shares 1 and 2 fall at 0.667 and 1.333.
    // Shares ascend, so the search never goes back, and it stops where the total has just passed
    // the share, which keeps the divisor positive.
    const double share = until.back() * i / count;
    while (until[sample] < share && sample + 1 < until.size())
      ++sample;
    places.push_back(samples[sample - 1] + (samples[sample] - samples[sample - 1]) * (share - until[sample - 1]) /
                                             (until[sample] - until[sample - 1]));
  }
  places.push_back(samples.back());
  return places;
}

// Halves steps that still deviate too much, for a spline may be curved between the samples.
std::vector<double> halvedWhereFar(const Adaptor3d_Curve& curve, const std::vector<double>& steps, double chord)
{
  constexpr double kAllowance = 1.1;
  std::vector<double> finer = {steps.front()};
  gp_Pnt from = curve.Value(steps.front());
  for (size_t i = 1; i < steps.size(); ++i)
  {
    const double middle = (steps[i - 1] + steps[i]) / 2;
    const gp_Pnt to = curve.Value(steps[i]);
    const gp_Vec way(from, to), aside(from, curve.Value(middle));
    // The cross product is the chord's length times the distance of the midpoint from it, so a
    // chord of no length needs no division. New halves are not tested again.
    if (way.CrossMagnitude(aside) > kAllowance * chord * way.Magnitude())
      finer.push_back(middle);
    finer.push_back(steps[i]);
    from = to;
  }
  return finer;
}

int samplesPerSpan(int degree)
{
  return std::max(4, degree + 1);
}

int samplesPerSpan(const Adaptor3d_Surface& surface, bool u)
{
  const GeomAbs_SurfaceType type = surface.GetType();
  if (type == GeomAbs_BSplineSurface)
    return samplesPerSpan(u ? surface.UDegree() : surface.VDegree());
  // The profile runs along u on an extrusion but along v on a revolution; the other direction has
  // no knots.
  if (type == (u ? GeomAbs_SurfaceOfExtrusion : GeomAbs_SurfaceOfRevolution))
    if (const Handle(Adaptor3d_Curve) basis = surface.BasisCurve(); basis->GetType() == GeomAbs_BSplineCurve)
      return samplesPerSpan(basis->Degree());
  if (type == GeomAbs_OffsetSurface)
    return samplesPerSpan(*surface.BasisSurface(), u);
  return kSamples;
}

std::vector<double> smoothStepsAlong(const Adaptor3d_Curve& curve, const FacetSize& size, double first, double last)
{
  const bool isSpline = curve.GetType() == GeomAbs_BSplineCurve;
  std::vector<double> spans = {first};
  // Ends are added separately, so knots that coincide with them must be left out.
  if (isSpline)
    for (const double span : spansOf(curve))
      if (span > first && span < last)
        spans.push_back(span);
  spans.push_back(last);
  const std::vector<double> samples = eachDivided(spans, isSpline ? samplesPerSpan(curve.Degree()) : kSamples);
  std::vector<gp_Pnt> points;
  for (const double sample : samples)
    points.push_back(curve.Value(sample));
  std::vector<double> stepsNeeded(samples.size());
  addStepsNeeded(stepsNeeded, points, size);
  const std::vector<double> steps = evenlyDivided(samples, std::move(stepsNeeded));
  return isSpline ? halvedWhereFar(curve, steps, size.chord) : steps;
}

}   // namespace

bool isStraightAlong(const Adaptor3d_Surface& surface, bool u)
{
  switch (surface.GetType())
  {
  case GeomAbs_Plane: return true;
  case GeomAbs_Cylinder:
  case GeomAbs_Cone:
  case GeomAbs_SurfaceOfExtrusion: return !u;
  default: return false;
  }
}

std::vector<double> dividingParametersOf(const Adaptor3d_Curve& curve, FacetSize size)
{
  if (curve.GetType() == GeomAbs_Line)
    return {curve.FirstParameter(), curve.LastParameter()};
  // Corners of the curve are always among the parameters.
  TColStd_Array1OfReal corners(1, curve.NbIntervals(GeomAbs_C1) + 1);
  curve.Intervals(corners, GeomAbs_C1);
  std::vector<double> steps = {corners.First()};
  for (int i = 2; i <= corners.Upper(); ++i)
  {
    // Each smooth piece is sampled by itself, so the kink at a corner does not count as curvature.
    const std::vector<double> more = smoothStepsAlong(curve, size, corners(i - 1), corners(i));
    // The first parameter repeats the end of the previous piece.
    steps.insert(steps.end(), more.begin() + 1, more.end());
  }
  return steps;
}

std::vector<double> dividingParametersOf(const Adaptor3d_Surface& surface, const Bnd_Box2d& part, bool u,
                                         FacetSize size)
{
  double first, last, low, high;   // range of the divided parameter, and of the other one
  u ? part.Get(first, low, last, high) : part.Get(low, first, high, last);
  if (isStraightAlong(surface, u))
    return {first, last};
  const std::vector<double> samples = eachDivided(spansOf(surface, u, first, last), samplesPerSpan(surface, u));
  // Shared by all lines: the most demanding one decides at each sample.
  std::vector<double> stepsNeeded(samples.size());
  constexpr int kLines = 4;
  std::vector<gp_Pnt> lines[kLines + 1];
  double lengths[kLines + 1] = {};
  for (int line = 0; line <= kLines; ++line)
  {
    const double other = low + (high - low) * line / kLines;
    for (size_t i = 0; i < samples.size(); ++i)
    {
      lines[line].push_back(u ? surface.Value(samples[i], other) : surface.Value(other, samples[i]));
      if (i > 0)
        lengths[line] += lines[line][i].Distance(lines[line][i - 1]);
    }
  }
  // Ignore curves at a pole: they have hardly any length, and rounding alone makes them turn in all directions.
  constexpr double kPoleShare = 1e-3;
  // If all lines have no length, none passes the strict comparison, and a single step remains.
  const double longest = *std::max_element(std::begin(lengths), std::end(lengths));
  for (int line = 0; line <= kLines; ++line)
    if (lengths[line] > kPoleShare * longest)
      addStepsNeeded(stepsNeeded, lines[line], size);
  return evenlyDivided(samples, std::move(stepsNeeded));
}

}   // namespace kel
