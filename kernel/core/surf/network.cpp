#include "network.h"

#include "crossing.h"
#include "skin.h"
#include "spans.h"
#include "splineFaces.h"
#include "tolerances.h"

#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../shape/splines.h"
#include "../shape/wires.h"

#include <Geom_BSplineCurve.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <iomanip>
#include <sstream>

namespace kel {

namespace {

// Blending functions for Gordon's formula: for each place, a smooth function that is 1 there and 0 at the other places.
class Shares
{
public:
  explicit Shares(const std::vector<double>& places)
  {
    Ribbon unit;
    for (size_t row = 0; row < places.size(); ++row)
    {
      std::vector<Pole>& poles = unit.rows.emplace_back();
      for (size_t i = 0; i < places.size(); ++i)
        poles.push_back({gp_XYZ(row == i, 0, 0), 1});
    }
    m_curves = curvesThrough(unit, places);
  }
  std::vector<double> at(double place) const
  {
    std::vector<double> shares;
    for (const Pole& pole : m_curves.at(place))
      shares.push_back(pole.weighted.X());
    return shares;
  }

private:
  PoleCurves m_curves;
};

using Table = std::vector<std::vector<double>>;   // [curve][crossing] parameters

// Returns common parameters for the crossings, from 0 to 1: the mean over all curves.
std::vector<double> meanPlaces(const Table& params)
{
  std::vector<double> places(params.front().size(), 0);
  for (const std::vector<double>& row : params)
    for (size_t i = 0; i < row.size(); ++i)
      places[i] += (row[i] - row.front()) / (row.back() - row.front()) / double(params.size());
  places.front() = 0;
  places.back() = 1;
  return places;
}

void requireRising(const Table& params)
{
  for (const std::vector<double>& row : params)
    for (size_t i = 1; i < row.size(); ++i)
      if (row[i] - row[i - 1] < Precision::PConfusion())
        throw Standard_Failure("the curves do not cross each other in one order");
}

// Returns a spline surface with the values of a function between 0 and 1. Each of the given stretches is divided into as few spans as
// the tolerance allows, but never into more than 16.
Handle(Geom_BSplineSurface)
  surfaceNear(const std::function<gp_Pnt(double u, double v)>& value, int stretchesU, int stretchesV, double tolerance)
{
  constexpr int kMostSpans = 16;
  struct Sample
  {
    double u, v;
    gp_Pnt point;
  };
  std::vector<Sample> samples;
  for (double u = 0.5 / (kMostSpans * stretchesU); u < 1; u += 1.0 / (kMostSpans * stretchesU))
    for (double v = 0.5 / (kMostSpans * stretchesV); v < 1; v += 1.0 / (kMostSpans * stretchesV))
      samples.push_back({u, v, value(u, v)});

  const int degrees[] = {3, 3};
  for (int spans = 1;; spans *= 2)
  {
    const std::vector<double> knots[] = {clampedKnots(eachDivided({0, 1}, spans * stretchesU), 3),
                                         clampedKnots(eachDivided({0, 1}, spans * stretchesV), 3)};
    const Handle(Geom_BSplineSurface) surface = interpolatingSurface(value, degrees, knots);
    if (spans == kMostSpans || std::all_of(samples.begin(), samples.end(), [&](const Sample& sample) {
          return surface->Value(sample.u, sample.v).Distance(sample.point) <= tolerance;
        }))
      return surface;
  }
}

}   // namespace

// Returns the surface through two families of curves by Gordon's formula: the surface through the u curves, plus that through the v
// curves, minus that through the crossings alone. The formula requires that the curves of each family are in order, run the same
// way, and have their crossings at equal parameters. An increasing function for each curve maps the common parameters to its own.
Outcome surfaceThroughGrid(const std::vector<TopoDS_Wire>& uWires, const std::vector<TopoDS_Wire>& vWires)
{
  if (uWires.size() < 2 || vWires.size() < 2)
    return failure("a grid needs two curves each way", Velt::InvalidInput);
  std::vector<Handle(Geom_BSplineCurve)> us, vs;
  std::transform(uWires.begin(), uWires.end(), std::back_inserter(us), joinToSpline);
  std::transform(vWires.begin(), vWires.end(), std::back_inserter(vs), joinToSpline);

  // Sort each family by where its curves cross the first one of the other family, beginning with the first u curve if that is an
  // outer one. Then reverse curves that run against their family.
  const Handle(Geom_BSplineCurve) first = us.front();
  std::sort(vs.begin(), vs.end(),
            [&](const auto& a, const auto& b) { return crossingOf(first, a).first < crossingOf(first, b).first; });
  std::sort(us.begin(), us.end(), [&](const auto& a, const auto& b) {
    return crossingOf(a, vs.front()).second < crossingOf(b, vs.front()).second;
  });
  if (us.back() == first)
    std::reverse(us.begin(), us.end());
  for (const auto& u : us)
    if (crossingOf(u, vs.front()).first > crossingOf(u, vs.back()).first)
      u->Reverse();
  for (const auto& v : vs)
    if (crossingOf(us.front(), v).second > crossingOf(us.back(), v).second)
      v->Reverse();

  const double size =
    sizeOf(compoundOf({uWires.begin(), uWires.end()})) + sizeOf(compoundOf({vWires.begin(), vWires.end()}));
  Table onU(us.size()), onV(vs.size());
  std::vector<std::vector<gp_XYZ>> crossings(us.size());
  for (size_t i = 0; i < us.size(); ++i)
    for (size_t j = 0; j < vs.size(); ++j)
    {
      const Crossing crossing = crossingOf(us[i], vs[j]);
      if (crossing.gap > kMeetingShare * size)
      {
        const double unit = std::pow(10, std::floor(std::log10(crossing.gap)) - 1);
        const auto rounded = [unit](double length) { return std::round(length / unit) * unit + 0.0; };   // never -0
        const gp_Pnt place = us[i]->Value(crossing.first);
        std::ostringstream why;
        why << std::setprecision(12) << "two curves miss each other by " << rounded(crossing.gap) << " near ("
            << rounded(place.X()) << ", " << rounded(place.Y()) << ", " << rounded(place.Z()) << ")";
        return failure(why.str());
      }
      onU[i].push_back(crossing.first);
      onV[j].push_back(crossing.second);
      crossings[i].push_back((us[i]->Value(crossing.first).XYZ() + vs[j]->Value(crossing.second).XYZ()) / 2);
    }
  requireRising(onU);
  requireRising(onV);
  const std::vector<double> placesU = meanPlaces(onU), placesV = meanPlaces(onV);
  std::vector<IncreasingFunction> paramsU, paramsV;
  for (const std::vector<double>& row : onU)
    paramsU.emplace_back(placesU, row);
  for (const std::vector<double>& row : onV)
    paramsV.emplace_back(placesV, row);

  // Interpolate the values of Gordon's formula by a spline surface.
  const Shares sharesU(placesU), sharesV(placesV);
  const auto value = [&](double u, double v) {
    const std::vector<double> ofV = sharesU.at(u), ofU = sharesV.at(v);
    gp_XYZ sum;
    for (size_t i = 0; i < us.size(); ++i)
      sum += us[i]->Value(paramsU[i].at(u)).XYZ() * ofU[i];
    for (size_t j = 0; j < vs.size(); ++j)
      sum += vs[j]->Value(paramsV[j].at(v)).XYZ() * ofV[j];
    for (size_t i = 0; i < us.size(); ++i)
      for (size_t j = 0; j < vs.size(); ++j)
        sum -= crossings[i][j] * (ofU[i] * ofV[j]);
    return gp_Pnt(sum);
  };
  return wholeFace(surfaceNear(value, int(vs.size() - 1), int(us.size() - 1), kSameShare * size / 2));
}

}   // namespace kel
