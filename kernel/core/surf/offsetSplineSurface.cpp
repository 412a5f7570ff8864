/*
 * Makes a spline surface that lies at a constant distance from a given one. Points of the offset
 * are computed exactly, by moving points of the surface along its normals, and a surface of degree
 * 5 is then interpolated through such points. Before that, curves across the offset are sampled in
 * each direction to find out how densely knots must lie. The result is null if some curve cannot
 * be followed closely enough or if a normal is missing anywhere it was asked for.
 */
#include "../shape/splineSurfaces.h"
#include "../spans.h"

#include <GeomAdaptor_Surface.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>

#include <algorithm>

namespace kel {

namespace {

constexpr int kDegree = 5;
constexpr double kAccuracy = 1e-8;

using Curve = std::function<gp_XYZ(double)>;

// Returns how far a curve deviates, between two parameters, from the polynomial that passes through evenly spaced
// points of it.
double strayOf(const Curve& curve, double from, double to)
{
  const auto param = [&](double place) { return from + (to - from) * place / kDegree; };
  gp_XYZ met[kDegree + 1];
  for (int i = 0; i <= kDegree; ++i)
    met[i] = curve(param(i));
  double stray = 0;
  for (int i = 0; i < kDegree; ++i)
  {
    // Measured halfway between the sample points, because the polynomial agrees with the curve at
    // the points themselves. `sum` is its Lagrange form: at place 0.5 the first point has a share
    // of about 0.246.
    const double place = i + 0.5;
    gp_XYZ sum;
    for (int k = 0; k <= kDegree; ++k)
    {
      double share = 1;
      for (int other = 0; other <= kDegree; ++other)
        if (other != k)
          share *= (place - other) / (k - other);
      sum += met[k] * share;
    }
    stray = std::max(stray, (curve(param(place)) - sum).Modulus());
  }
  return stray;
}

// Appends knots between which polynomials can follow all curves to kAccuracy. False if a curve is not smooth enough.
bool appendKnots(const std::vector<Curve>& curves, double from, double to, int depth, std::vector<double>& knots)
{
  constexpr int kDeepest = 6;
  double stray = 0;
  for (const Curve& curve : curves)
    stray = std::max(stray, strayOf(curve, from, to));
  // Six halvings cut a span into at most 64 pieces. At that depth a hundredfold error is still
  // accepted; beyond it the curve counts as not smooth.
  if (stray < kAccuracy || depth == kDeepest)
    return stray < 100 * kAccuracy;
  const double middle = (from + to) / 2;
  if (!appendKnots(curves, from, middle, depth + 1, knots))
    return false;
  // Pushed between the two halves so that the knots come out ascending. The ends of the interval
  // are left to the caller.
  knots.push_back(middle);
  return appendKnots(curves, middle, to, depth + 1, knots);
}

}   // namespace

Handle(Geom_BSplineSurface) offsetSplineSurface(const Handle(Geom_BSplineSurface) & surface, double distance)
{
  std::array<double, 4> bounds;
  surface->Bounds(bounds[0], bounds[1], bounds[2], bounds[3]);
  return offsetSplineSurface(surface, distance, bounds);
}

Handle(Geom_BSplineSurface)
  offsetSplineSurface(const Handle(Geom_BSplineSurface) & surface, double distance, const std::array<double, 4>& bounds)
{
  bool hasNormals = true;
  const auto value = [&](double u, double v) {
    gp_Dir normal;
    // A result above 1 means that no normal was found. The point is still computed with the
    // default direction, and the flag discards the surface at the end.
    if (GeomLib::NormEstim(surface, {u, v}, Precision::Confusion(), normal) > 1)
      hasNormals = false;
    return surface->Value(u, v).Translated(gp_Vec(normal) * distance);
  };

  const std::array<bool, 2> isPeriodic = {bool(surface->IsUPeriodic()), bool(surface->IsVPeriodic())};
  const int degrees[2] = {kDegree, kDegree};
  std::vector<double> spans[2], knots[2];
  for (const int direction : {0, 1})
    spans[direction] = spansOf(GeomAdaptor_Surface(surface), direction == 0, bounds[size_t(2 * direction)],
                               bounds[size_t(2 * direction) + 1]);
  for (const int direction : {0, 1})
  {
    std::vector<Curve> curves;
    const std::vector<double>& across = spans[1 - direction];
    for (size_t i = 0; i + 1 < across.size(); ++i)
      for (const double share : {0.0, 0.37, 1.0})
        curves.push_back([&value, direction, at = across[i] + (across[i + 1] - across[i]) * share](double param) {
          return direction ? value(at, param).XYZ() : value(param, at).XYZ();
        });
    const std::vector<double>& own = spans[direction];
    for (size_t i = 0; i < own.size(); ++i)
    {
      const bool isEnd = i + 1 == own.size();
      // A knot repeated 5 times lets the surface have a kink where spans of the original meet.
      // Spans 0, 1, 2 give 6, 5 and 6 entries, or 5, 5 and 1 if periodic, where the end is the
      // start again.
      knots[direction].insert(knots[direction].end(),
                              isPeriodic[direction] ? (isEnd ? 1 : kDegree)
                              : i == 0 || isEnd     ? kDegree + 1
                                                    : kDegree,
                              own[i]);
      if (!isEnd && !appendKnots(curves, own[i], own[i + 1], 0, knots[direction]))
        return nullptr;
    }
  }
  const Handle(Geom_BSplineSurface) offset = interpolatingSurface(value, degrees, knots, isPeriodic);
  // Read only now, since the interpolation evaluates `value` too and may clear the flag.
  return hasNormals ? offset : nullptr;
}

}   // namespace kel
