#include "guides.h"

#include "crossing.h"
#include "spans.h"
#include "tolerances.h"

#include <Precision.hxx>
#include <Standard_Failure.hxx>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace kel {

namespace {

constexpr int kRowsBetween = 12;                  // steps from one section to the next
constexpr int kLeastSpans = 8, kMostSpans = 64;   // in each ribbon, so that it can bend towards its guides
constexpr double kSpansToNext = 3;                // spans between neighbouring guides

// A guide curve, and where it passes each section. A place on a section is the index of the ribbon plus the share of its width.
struct Guide
{
  Handle(Geom_BSplineCurve) curve;
  std::vector<double> places;   // at each section
  std::vector<double> params;
};

Guide guideThrough(const TopoDS_Wire& wire, const std::vector<Ribbon>& ribbons)
{
  Guide guide;
  guide.curve = joinToSpline(wire);
  const double size =
    guide.curve->Value(guide.curve->FirstParameter()).Distance(guide.curve->Value(guide.curve->LastParameter()));
  for (size_t row = 0; row < ribbons.front().rows.size(); ++row)
  {
    double place = 0, param = 0, gap = std::numeric_limits<double>::infinity();
    for (size_t i = 0; i < ribbons.size(); ++i)
    {
      const Handle(Geom_BSplineCurve) section = rowCurve(ribbons[i], row);
      if (section.IsNull())
      {   // the section is a point: the guide gets its place there from the next section
        const gp_Pnt point(ribbons[i].rows[row].front().weighted / ribbons[i].rows[row].front().weight);
        for (const double end : {guide.curve->FirstParameter(), guide.curve->LastParameter()})
          if (const double distance = guide.curve->Value(end).Distance(point); distance < gap)
          {
            gap = distance;
            param = end;
            place = -1;
          }
        continue;
      }
      const Crossing crossing = crossingOf(section, guide.curve);
      if (crossing.gap < gap)
      {
        gap = crossing.gap;
        param = crossing.second;
        place = double(i) +
                (crossing.first - section->FirstParameter()) / (section->LastParameter() - section->FirstParameter());
      }
    }
    if (gap > kMeetingShare * size)
      throw Standard_Failure("a guide misses a section");
    guide.places.push_back(place);
    guide.params.push_back(param);
  }
  if (guide.places.front() < 0)
    guide.places.front() = guide.places[1];
  if (guide.places.back() < 0)
    guide.places.back() = guide.places[guide.places.size() - 2];
  if (guide.params.back() < guide.params.front())
  {
    guide.curve->Reverse();
    for (double& param : guide.params)
      param = guide.curve->ReversedParameter(param);
    // Reversing keeps the range of the parameters, so the guide's parameters now increase from section to section.
  }
  for (size_t i = 1; i < guide.params.size(); ++i)
    if (guide.params[i] - guide.params[i - 1] < Precision::PConfusion())
      throw Standard_Failure("a guide does not pass the sections in order");
  return guide;
}

// Returns the weight of each guide at a place: 1 at the guide itself, falling to 0 at the neighbouring guides. `around` is the
// number of ribbons if the section is closed, otherwise 0.
std::vector<double> sharesAt(double place, const std::vector<double>& guides, double around)
{
  std::vector<double> shares(guides.size(), 0);
  std::vector<size_t> order(guides.size());
  std::iota(order.begin(), order.end(), 0);
  std::sort(order.begin(), order.end(), [&](size_t a, size_t b) { return guides[a] < guides[b]; });
  const auto next = std::find_if(order.begin(), order.end(), [&](size_t guide) { return guides[guide] > place; });
  const bool beyondEnds = next == order.begin() || next == order.end();
  if (beyondEnds && (around == 0 || order.size() == 1))
  {
    shares[next == order.end() ? order.back() : order.front()] = 1;
    return shares;
  }
  const size_t after = next == order.end() ? order.front() : *next,
               before = next == order.begin() ? order.back() : *(next - 1);
  double gap = guides[after] - guides[before], step = place - guides[before];
  if (beyondEnds)
  {
    gap += around;
    step += step < 0 ? around : 0;
  }
  const double linear = gap > Precision::PConfusion() ? std::clamp(step / gap, 0.0, 1.0) : 0,
               share = linear * linear * (3 - 2 * linear);   // with zero slope at both ends
  shares[after] += share;
  shares[before] += 1 - share;
  return shares;
}

// A guide between two sections: where it crosses the row, and the point that the row should pass there.
struct Placed
{
  double place;
  gp_Pnt point;
};

gp_Pnt pointAt(double place, const std::vector<Ribbon>& ribbons, size_t row)
{
  const size_t ribbon = std::min(size_t(place), ribbons.size() - 1);
  const Handle(Geom_BSplineCurve) curve = rowCurve(ribbons[ribbon], row);
  const double share = place - double(ribbon);
  return curve->Value(curve->FirstParameter() * (1 - share) + curve->LastParameter() * share);
}

// Returns the outer product of two vectors.
gp_Mat products(const gp_XYZ& one, const gp_XYZ& other)
{
  return {one * other.X(), one * other.Y(), one * other.Z()};
}

// Applies to a whole row the affine map that brings it as near to the guides as possible, so that a circular row stays circular
// between the guides of a barrel. In directions that the guides hardly determine, the row grows by the same factor as the distances
// between the guides.
void stretchTo(const std::vector<Placed>& guides, std::vector<Ribbon>& ribbons, size_t row)
{
  constexpr double kLittle = 1e-2, kFlat = 1e-6;
  const double count = double(guides.size());
  std::vector<gp_XYZ> feet;
  gp_XYZ middle, wanted;
  for (const Placed& guide : guides)
  {
    feet.push_back(pointAt(guide.place, ribbons, row).XYZ());
    middle += feet.back() / count;
    wanted += guide.point.XYZ() / count;
  }
  gp_Mat reach;
  double poles = 0;
  for (const Ribbon& ribbon : ribbons)
    for (const Pole& pole : ribbon.rows[row])
    {
      const gp_XYZ there = pole.weighted / pole.weight - middle;
      reach += products(there, there);
      ++poles;
    }
  const double across = kFlat * (reach(1, 1) + reach(2, 2) + reach(3, 3));
  gp_Mat level;
  level.SetDiagonal(across, across, across);
  double apart = 0, wantedApart = 0;
  for (size_t i = 0; i < guides.size(); ++i)
  {
    apart += (feet[i] - middle).SquareModulus();
    wantedApart += (guides[i].point.XYZ() - wanted).SquareModulus();
  }
  const double growth = apart > across ? std::sqrt(wantedApart / apart) : 1;
  // Least squares of the distances to the guides, with a small weight on deviations from uniform scaling.
  gp_Mat before = (reach + level) * (kLittle * count / poles), after = before * growth;
  for (size_t i = 0; i < guides.size(); ++i)
  {
    const gp_XYZ from = feet[i] - middle;
    before += products(from, from);
    after += products(guides[i].point.XYZ() - wanted, from);
  }
  const gp_Mat stretch = after * before.Inverted();
  for (Ribbon& ribbon : ribbons)
    for (Pole& pole : ribbon.rows[row])
      pole.weighted = (pole.weighted - middle * pole.weight) * stretch + wanted * pole.weight;
}

// Moves the row onto the guides: by the full distance at each guide, fading out towards its neighbours.
void pullTo(const std::vector<Placed>& guides, std::vector<Ribbon>& ribbons, size_t row, double around)
{
  std::vector<double> places;
  std::vector<gp_Vec> misses;
  for (const Placed& guide : guides)
  {
    places.push_back(guide.place);
    misses.emplace_back(pointAt(guide.place, ribbons, row), guide.point);
  }
  for (size_t i = 0; i < ribbons.size(); ++i)
  {
    const RowDerivative shift = rowDerivative(ribbons[i], row, 0, [&](const RowPoint& point) {
      const std::vector<double> shares = sharesAt(double(i) + point.share, places, around);
      gp_Vec sum;
      for (size_t guide = 0; guide < guides.size(); ++guide)
        sum += misses[guide] * shares[guide];
      return sum;
    });
    for (size_t pole = 0; pole < shift.values.size(); ++pole)
      ribbons[i].rows[row][pole].weighted += shift.values[pole].weighted;
  }
}

}   // namespace

SurfaceGrid guidedSurfaces(const std::vector<Ribbon>& given, const std::vector<double>& params,
                           const std::vector<TopoDS_Wire>& wires, bool closed)
{
  std::vector<Guide> guides;
  for (const TopoDS_Wire& wire : wires)
    guides.push_back(guideThrough(wire, given));

  // A guide may pass the start of closed sections, where its place jumps by a whole round. Undo these jumps, so that places can be
  // interpolated between sections.
  const double around = closed ? double(given.size()) : 0;
  for (Guide& guide : guides)
    for (size_t i = 1; closed && i < guide.places.size(); ++i)
      guide.places[i] += around * std::round((guide.places[i - 1] - guide.places[i]) / around);

  // The nearer the guides, the more spans a row needs to follow each of them.
  double nearest = 1;
  for (size_t row = 0; row < params.size(); ++row)
    for (const Guide& one : guides)
      for (const Guide& other : guides)
        if (&one != &other)
          nearest = std::min(nearest, std::abs(one.places[row] - other.places[row]));
  const int spans = int(std::clamp(kSpansToNext / nearest, double(kLeastSpans), double(kMostSpans)));
  std::vector<Ribbon> ribbons;
  std::vector<PoleCurves> free;   // the surface without guides
  for (const Ribbon& ribbon : given)
  {
    ribbons.push_back(refined(ribbon, spans));
    free.push_back(curvesThrough(ribbons.back(), params));
    ribbons.back().rows.clear();
  }
  std::vector<IncreasingFunction> guideParams;   // for each guide, its parameter as a function of that of the loft
  for (const Guide& guide : guides)
    guideParams.emplace_back(params, guide.params);

  const std::vector<double> between = eachDivided(params, kRowsBetween);
  for (size_t row = 0; row < between.size(); ++row)
  {
    for (size_t i = 0; i < ribbons.size(); ++i)
      ribbons[i].rows.push_back(free[i].at(between[row]));
    const size_t section = row / kRowsBetween;
    const double share = double(row % kRowsBetween) / kRowsBetween;
    if (share == 0)
      continue;   // this row is a given section, which does not change

    std::vector<Placed> here;
    for (size_t g = 0; g < guides.size(); ++g)
    {
      const double place = guides[g].places[section] * (1 - share) + guides[g].places[section + 1] * share;
      here.push_back({closed ? place - around * std::floor(place / around) : place,
                      guides[g].curve->Value(guideParams[g].at(between[row]))});
    }
    // Neither step reaches the guides at once, so both are repeated.
    for (int round = 0; round < 2; ++round)
      stretchTo(here, ribbons, row);
    for (int round = 0; round < 3; ++round)
      pullTo(here, ribbons, row, around);
  }
  SurfaceGrid surfaces;
  for (const Ribbon& ribbon : ribbons)
    surfaces.push_back({surfaceThrough(ribbon, between)});
  return surfaces;
}

}   // namespace kel
