/*
 * Collects the Gaussian curvature at facet vertices into one running total that all threads and
 * bodies share. Drawing with an analysis adds values, the exported functions read the extremes or
 * the deviation, and a reset starts a new analysis. Only count, sum, sum of squares and extremes
 * are kept, so single values cannot be taken out again. Every access to the total holds the one
 * mutex.
 */
#include "curvature.h"

#include "kelDraw.h"

#include "guarded.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepLProp_SLProps.hxx>
#include <Precision.hxx>

#include <algorithm>
#include <mutex>

namespace kel {
namespace {

struct Statistics
{
  size_t count = 0;
  double sum = 0, squares = 0, smallest = 0, largest = 0;

  void add(double value)
  {
    // The first value sets both extremes; the initial zeros must not take part.
    smallest = count ? std::min(smallest, value) : value;
    largest = count ? std::max(largest, value) : value;
    sum += value;
    squares += value * value;
    ++count;
  }
};

struct Shared
{
  std::mutex mutex;   // several threads draw
  Statistics all;
};

Shared& shared()
{
  // Never deleted, so it outlives static objects that are destroyed at exit.
  static Shared& state = *new Shared;
  return state;
}

}   // namespace

void addToCurvatureStatistics(const Body& body, const Facets& facets)
{
  // Computed before the lock is taken, so slow evaluation does not hold up other threads. If the
  // engine fails, the list is empty and the body adds nothing at all.
  const std::vector<double> values = guarded("curvature", std::vector<double>(), [&] {
    std::vector<double> found;
    for (size_t face = 0; face < facets.faces.size(); ++face)
    {
      BRepLProp_SLProps properties(BRepAdaptor_Surface(body.faces[face]->shape, false), 2, Precision::Confusion());
      for (const gp_Pnt2d& place : facets.faces[face].places)
      {
        properties.SetParameters(place.X(), place.Y());
        if (properties.IsCurvatureDefined())
          found.push_back(properties.GaussianCurvature());
      }
    }
    return found;
  });
  std::lock_guard lock(shared().mutex);
  for (double value : values)
    shared().all.add(value);
}

}   // namespace kel

namespace VxModeler {

bool modelerSurfaceAnalysisGetMaxMinCurvature(double& maximum, double& minimum)
{
  std::lock_guard lock(kel::shared().mutex);
  const kel::Statistics& all = kel::shared().all;
  if (!all.count)
    return false;
  maximum = all.largest;
  minimum = all.smallest;
  return true;
}

bool modelerSurfaceAnalysisGetStandardDeviation(double& deviation, double& mean)
{
  std::lock_guard lock(kel::shared().mutex);
  const kel::Statistics& all = kel::shared().all;
  if (!all.count)
    return false;
  mean = all.sum / double(all.count);
  // Mean of the squares minus square of the mean: 1 and 3 give 5 - 4 = 1. Rounding can push nearly
  // equal values just below zero, hence the maximum.
  deviation = std::sqrt(std::max(0.0, all.squares / double(all.count) - mean * mean));
  return true;
}

void modelerSurfaceAnalysisResetCurvCalculation()
{
  std::lock_guard lock(kel::shared().mutex);
  kel::shared().all = {};
}

}   // namespace VxModeler
