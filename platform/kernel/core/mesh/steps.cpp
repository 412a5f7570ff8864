#include "steps.h"

#include "../spans.h"

#include <TColStd_Array1OfReal.hxx>
#include <gp_Vec.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr int kLooks = 16;   // samples on a span without knots, which makes no more than a full turn

// Updates for each sample how many steps the curve needs between it and the next one.
void addNeeds(std::vector<double>& needs, const std::vector<gp_Pnt>& points, const FacetSize& size)
{
  for (size_t i = 1; i + 1 < points.size(); i++)
  {
    const gp_Vec in(points[i - 1], points[i]), out(points[i], points[i + 1]);
    const double turn = std::atan2(in.CrossMagnitude(out), in.Dot(out));
    const double length = (in.Magnitude() + out.Magnitude()) / 2;
    // An arc that turns by this angle on this length deviates from its chord by their product / 8.
    needs[i] = std::max({needs[i], turn / size.angle, std::sqrt(length * turn / (8 * size.chord))});
  }
}

// Returns parameters that distribute the needed steps evenly.
std::vector<double> shared(const std::vector<double>& looks, std::vector<double> needs)
{
  needs.front() = needs[1];
  needs.back() = needs[needs.size() - 2];
  std::vector<double> until = {0};
  for (size_t i = 1; i < needs.size(); i++)
    until.push_back(until.back() + (needs[i - 1] + needs[i]) / 2);
  constexpr double kHardly = 0.01;
  const int count = std::max(1, int(std::ceil(until.back() - kHardly)));
  std::vector<double> places = {looks.front()};
  size_t look = 1;
  for (int i = 1; i < count; i++)
  {
    const double share = until.back() * i / count;
    while (until[look] < share && look + 1 < until.size())
      look++;
    places.push_back(looks[look - 1] +
                     (looks[look] - looks[look - 1]) * (share - until[look - 1]) / (until[look] - until[look - 1]));
  }
  places.push_back(looks.back());
  return places;
}

// Halves steps that still deviate too much, for a spline may be curved between the samples.
std::vector<double> halvedWhereFar(const Adaptor3d_Curve& curve, const std::vector<double>& steps, double chord)
{
  constexpr double kAllowance = 1.1;
  std::vector<double> finer = {steps.front()};
  gp_Pnt from = curve.Value(steps.front());
  for (size_t i = 1; i < steps.size(); i++)
  {
    const double middle = (steps[i - 1] + steps[i]) / 2;
    const gp_Pnt to = curve.Value(steps[i]);
    const gp_Vec way(from, to), aside(from, curve.Value(middle));
    if (way.CrossMagnitude(aside) > kAllowance * chord * way.Magnitude())
      finer.push_back(middle);
    finer.push_back(steps[i]);
    from = to;
  }
  return finer;
}

int looksPerSpan(int degree)
{
  return std::max(4, degree + 1);
}

int looksPerSpan(const Adaptor3d_Surface& surface, bool u)
{
  const GeomAbs_SurfaceType type = surface.GetType();
  if (type == GeomAbs_BSplineSurface)
    return looksPerSpan(u ? surface.UDegree() : surface.VDegree());
  if (type == (u ? GeomAbs_SurfaceOfExtrusion : GeomAbs_SurfaceOfRevolution))
    if (const Handle(Adaptor3d_Curve) basis = surface.BasisCurve(); basis->GetType() == GeomAbs_BSplineCurve)
      return looksPerSpan(basis->Degree());
  if (type == GeomAbs_OffsetSurface)
    return looksPerSpan(*surface.BasisSurface(), u);
  return kLooks;
}

std::vector<double> smoothStepsAlong(const Adaptor3d_Curve& curve, const FacetSize& size, double first, double last)
{
  const bool isSpline = curve.GetType() == GeomAbs_BSplineCurve;
  std::vector<double> spans = {first};
  if (isSpline)
    for (const double span : spansOf(curve))
      if (span > first && span < last)
        spans.push_back(span);
  spans.push_back(last);
  const std::vector<double> looks = eachDivided(spans, isSpline ? looksPerSpan(curve.Degree()) : kLooks);
  std::vector<gp_Pnt> points;
  for (const double look : looks)
    points.push_back(curve.Value(look));
  std::vector<double> needs(looks.size());
  addNeeds(needs, points, size);
  const std::vector<double> steps = shared(looks, std::move(needs));
  return isSpline ? halvedWhereFar(curve, steps, size.chord) : steps;
}

}   // namespace

bool isStraight(const Adaptor3d_Surface& surface, bool u)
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

std::vector<double> stepsAlong(const Adaptor3d_Curve& curve, FacetSize size)
{
  if (curve.GetType() == GeomAbs_Line)
    return {curve.FirstParameter(), curve.LastParameter()};
  // Corners of the curve are always among the parameters.
  TColStd_Array1OfReal corners(1, curve.NbIntervals(GeomAbs_C1) + 1);
  curve.Intervals(corners, GeomAbs_C1);
  std::vector<double> steps = {corners.First()};
  for (int i = 2; i <= corners.Upper(); i++)
  {
    const std::vector<double> more = smoothStepsAlong(curve, size, corners(i - 1), corners(i));
    steps.insert(steps.end(), more.begin() + 1, more.end());
  }
  return steps;
}

std::vector<double> stepsAcross(const Adaptor3d_Surface& surface, const Bnd_Box2d& part, bool u, FacetSize size)
{
  double first, last, low, high;   // range of the divided parameter, and of the other one
  u ? part.Get(first, low, last, high) : part.Get(low, first, high, last);
  if (isStraight(surface, u))
    return {first, last};
  const std::vector<double> looks = eachDivided(spansOf(surface, u, first, last), looksPerSpan(surface, u));
  std::vector<double> needs(looks.size());
  constexpr int kLines = 4;
  std::vector<gp_Pnt> lines[kLines + 1];
  double lengths[kLines + 1] = {};
  for (int line = 0; line <= kLines; line++)
  {
    const double other = low + (high - low) * line / kLines;
    for (size_t i = 0; i < looks.size(); i++)
    {
      lines[line].push_back(u ? surface.Value(looks[i], other) : surface.Value(other, looks[i]));
      if (i > 0)
        lengths[line] += lines[line][i].Distance(lines[line][i - 1]);
    }
  }
  // Ignore curves at a pole: they have hardly any length, and rounding alone makes them turn in all directions.
  constexpr double kPoleShare = 1e-3;
  const double longest = *std::max_element(std::begin(lengths), std::end(lengths));
  for (int line = 0; line <= kLines; line++)
    if (lengths[line] > kPoleShare * longest)
      addNeeds(needs, lines[line], size);
  return shared(looks, std::move(needs));
}

}   // namespace kel
