/*
 * Sorts positions, not the points themselves: parameters are first brought into one period, then
 * sorted by u, cut into groups wherever u jumps, and each group is sorted by v.
 */
#include "placeOrder.h"

#include <GeomAdaptor_Surface.hxx>
#include <Precision.hxx>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace kel {
namespace {

constexpr double kShareOfPeriod = 1e-4;
constexpr double kShareOfExtent = 1e-3;

double wrapped(double value, double period)
{
  // Values just short of the seam land below 0, beside those just past it: with a period of 1,
  // 0.99995 becomes -0.00005, but 0.9998 stays.
  return value - std::floor(value / period + kShareOfPeriod) * period;
}

// Across an extruded curve the places count as the curve does, and along it they are lengths. 0 for other surfaces.
double curveRange(const Handle(Geom_Surface) & surface)
{
  const GeomAdaptor_Surface ground(surface);
  const double range = ground.LastUParameter() - ground.FirstUParameter();
  return ground.GetType() == GeomAbs_SurfaceOfExtrusion && !Precision::IsInfinite(range) ? range : 0;
}

}   // namespace

std::vector<int> orderOf(std::vector<gp_Pnt2d> places, const Handle(Geom_Surface) & surface)
{
  std::vector<int> order(places.size());
  std::iota(order.begin(), order.end(), 0);
  if (places.size() < 2)
    return order;

  const double uPeriod = surface->IsUPeriodic() ? surface->UPeriod() : 0;
  const double vPeriod = surface->IsVPeriodic() ? surface->VPeriod() : 0;
  gp_Pnt2d low(INFINITY, INFINITY), high(-INFINITY, -INFINITY);
  for (gp_Pnt2d& place : places)
  {
    place.SetCoord(uPeriod ? wrapped(place.X(), uPeriod) : place.X(),
                   vPeriod ? wrapped(place.Y(), vPeriod) : place.Y());
    low.SetCoord(std::min(low.X(), place.X()), std::min(low.Y(), place.Y()));
    high.SetCoord(std::max(high.X(), place.X()), std::max(high.Y(), place.Y()));
  }
  // Without a finite extruded curve, the wider spread of the places themselves sets the scale.
  const double range = curveRange(surface),
               extent = range > 0 ? range : std::max(high.X() - low.X(), high.Y() - low.Y()),
               near = uPeriod ? uPeriod * kShareOfPeriod : extent * kShareOfExtent;

  std::sort(order.begin(), order.end(), [&](int a, int b) { return places[a].X() < places[b].X(); });
  for (auto first = order.begin(); first != order.end();)
  {
    auto last = first + 1;
    // Each u is compared with its neighbour's, so a group may be wider than the tolerance: at
    // 0.01, 0, 0.008 and 0.016 stand together. A tolerance inside the comparison would give
    // std::sort no consistent order.
    while (last != order.end() && places[*last].X() - places[last[-1]].X() <= near)
      ++last;
    std::sort(first, last, [&](int a, int b) { return places[a].Y() < places[b].Y(); });
    first = last;
  }
  return order;
}

}   // namespace kel
