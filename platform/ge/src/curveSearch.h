// curveSearch.h
//
// Finds the parameter at which a measure is least along a curve. The functions for nearest points, extreme points and
// bounding boxes use this search.
//
// Every span of the curve is sampled, more densely where it turns sharply. From each sample that is lower than its
// neighbours, the search descends to the local minimum. Slopes are evaluated only inside spans, so kinks between them
// do no harm. A span whose floor (a value that the measure cannot go below) lies above the least value so far is
// skipped, which makes long splines cheap.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "geCurveBase.h"
#include "tolerance.h"
#include "vxArray.h"

namespace vxge {
// The measure at one parameter. The derivatives may be those of another function with the same minima, such as the
// square of the measure. A slope up to `noise` is rounding.
struct Probe
{
  double measure = 0.0;
  double slope = 0.0;
  double secondDerivative = 0.0;
  double noise = 0.0;
  VxGeVector3d tangent;   // of the curve, of any length
};

// Follows the measure down from `t`, which lies in [low, high].
template<class ProbeAt>
double descend(double low, double t, double high, const ProbeAt& probeAt)
{
  for (int step = 0; step < 80; ++step)
  {
    const Probe here = probeAt(t);
    if (!(std::fabs(here.slope) > here.noise))
      break;
    (here.slope > 0.0 ? high : low) = t;
    double next = here.secondDerivative > 0.0 ? t - here.slope / here.secondDerivative : low;
    if (!(next > low && next < high))
      next = 0.5 * (low + high);
    if (std::fabs(next - t) <= 1e-16 * (std::fabs(low) + std::fabs(high)))
      return next;
    t = next;
  }
  return t;
}

struct Sample
{
  double t = 0.0;
  Probe probe;
};

// Appends samples after `from`, up to and including `to`. Where the curve turns sharply the steps are halved, because a
// wide step could miss a minimum.
template<class ProbeAt>
void addSamples(std::vector<Sample>& samples, const Sample& from, const Sample& to, const ProbeAt& probeAt,
                int mostHalvings = 12)
{
  const VxGeVector3d &a = from.probe.tangent, &b = to.probe.tangent;
  const double cosine = a.dotProduct(b), sharp = 0.7;
  if (mostHalvings > 0 && (cosine < 0.0 || cosine * cosine < sharp * sharp * a.lengthSqrd() * b.lengthSqrd()))
  {
    const double t = 0.5 * (from.t + to.t);
    const Sample middle{t, probeAt(t)};
    addSamples(samples, from, middle, probeAt, mostHalvings - 1);
    addSamples(samples, middle, to, probeAt, mostHalvings - 1);
  }
  else
    samples.push_back(to);
}

// Returns the parameter of the least measure. If several values differ by no more than `tie`, the smallest of their
// parameters.
template<class ProbeAt>
double paramOfMinimum(const VxArray<double>& bounds, double tie, const ProbeAt& probeAt,
                      const std::vector<double>& floors = {})
{
  const int spans = bounds.length() - 1;
  std::vector<int> order(static_cast<size_t>(std::max(spans, 0)));
  for (int i = 0; i < spans; ++i)
    order[static_cast<size_t>(i)] = i;
  const auto floorOf = [&](int span) { return floors[static_cast<size_t>(span)]; };
  if (!floors.empty())
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return floorOf(a) < floorOf(b); });

  double best = bounds.isEmpty() ? 0.0 : bounds[0];
  double least = std::numeric_limits<double>::infinity();
  const auto offer = [&](double t, double measure) {
    if (measure < least - tie || (measure <= least + tie && t < best))
    {
      best = t;
      least = measure;
    }
  };

  constexpr int kSteps = 8;
  std::vector<Sample> samples;
  for (const int span : order)
  {
    if (!floors.empty() && floorOf(span) > least + tie)
      break;
    const double from = bounds[span];
    const double to = bounds[span + 1];
    samples.assign(1, {from, probeAt(from)});
    for (int k = 1; k <= kSteps; ++k)
    {
      const double t = k == kSteps ? to : from + (to - from) * k / kSteps;
      Sample next{t, probeAt(t)};
      if (k == kSteps)   // the tangent there may belong to the next span
        next.probe.tangent = probeAt(to - 1e-3 * (to - from)).tangent;
      addSamples(samples, Sample(samples.back()), next, probeAt);
    }
    const size_t last = samples.size() - 1;
    for (size_t k = 0; k <= last; ++k)
    {
      const double measure = samples[k].probe.measure;
      if ((k > 0 && measure > samples[k - 1].probe.measure) || (k < last && measure > samples[k + 1].probe.measure))
        continue;
      // The slope at the end of a span may belong to the next one, so an end is approached from inside.
      const double low = samples[k > 0 ? k - 1 : k].t;
      const double high = samples[k < last ? k + 1 : k].t;
      const double bottom = descend(low, k == last ? 0.5 * (low + high) : samples[k].t, high, probeAt);
      const double found = probeAt(bottom).measure;
      if (found < measure)
        offer(bottom, found);
      else
        offer(samples[k].t, measure);
    }
  }
  return best;
}

// Returns by how much distances may differ only because coordinates are rounded.
inline double distanceRounding(const VxGeCurve3d& curve, const VxGePoint3d& point)
{
  VxGePoint3d start;
  curve.hasStartPoint(start);
  return 1e-14 * std::max(largestCoordinate(start), largestCoordinate(point));
}

// Measures for `paramOfMinimum`: the distance from a point, and the negative coordinate along a direction.
inline Probe distanceProbe(const VxGeCurve3d& curve, double t, const VxGePoint3d& point)
{
  VxGePoint3d at;
  VxGeVector3d d[2];
  curve.evaluate(t, at, d, 2);
  const VxGeVector3d away = at - point;
  const double speed = d[0].length();
  const double coordinates = std::fabs(at.x) + std::fabs(at.y) + std::fabs(at.z);
  return {away.length(), away.dotProduct(d[0]), d[0].lengthSqrd() + away.dotProduct(d[1]), 2e-16 * coordinates * speed,
          d[0]};
}

inline Probe extremeProbe(const VxGeCurve3d& curve, double t, const VxGeVector3d& direction)
{
  VxGePoint3d at;
  VxGeVector3d d[2];
  curve.evaluate(t, at, d, 2);
  return {-at.asVector().dotProduct(direction), -d[0].dotProduct(direction), -d[1].dotProduct(direction),
          1e-15 * d[0].length() * direction.length(), d[0]};
}
}   // namespace vxge
