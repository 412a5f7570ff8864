#include "splineFoot.h"

#include "tolerances.h"

#include <BRep_Tool.hxx>
#include <gp_Vec.hxx>

#include <algorithm>
#include <list>
#include <memory>
#include <mutex>

namespace kel {

namespace {

constexpr size_t kMostCells = 40000;   // of all searches that are kept: about 50 MB

struct Prepared
{
  Handle(Geom_BSplineSurface) surface;
  std::shared_ptr<const SplineSearch> search;
};

struct Memory
{
  std::mutex mutex;
  std::list<Prepared> latest;   // the latest first
};

Memory& memory()
{
  static Memory& all = *new Memory;   // never destroyed: at the end of the process the engine may be gone already
  return all;
}

std::shared_ptr<const SplineSearch> searchOn(const Handle(Geom_BSplineSurface) & surface)
{
  constexpr int kCells = 16;   // at least, in each direction, so that both sides of a sharp bend are in different cells
  Memory& all = memory();
  {
    const std::lock_guard lock(all.mutex);
    const auto found = std::find_if(all.latest.begin(), all.latest.end(),
                                    [&](const Prepared& known) { return known.surface == surface; });
    if (found != all.latest.end())
    {
      all.latest.splice(all.latest.begin(), all.latest, found);
      return found->search;
    }
  }
  std::array<double, 2> low, high;
  surface->Bounds(low[0], high[0], low[1], high[1]);
  const auto search = std::make_shared<const SplineSearch>(surface, low, high, kCells);
  std::list<Prepared> added = {{surface, search}}, forgotten;   // freed without the lock
  const std::lock_guard lock(all.mutex);
  all.latest.splice(all.latest.begin(), added);
  size_t cells = 0;
  const auto beyond = std::find_if(all.latest.begin(), all.latest.end(), [&](const Prepared& known) {
    return (cells += known.search->countCells()) > kMostCells;
  });
  forgotten.splice(forgotten.begin(), all.latest, beyond, all.latest.end());
  return search;
}

// True if the line from the foot to the point is perpendicular to the surface, except at its ends.
bool isFoot(const SplineSearch& search, const SplineSearch::Foot& foot, const gp_Pnt& point)
{
  const QuickSpline::Derivatives there = search.spline().derivativesAt(foot.place.X(), foot.place.Y());
  for (const int k : {0, 1})
  {
    const double speed = there.first[k].Modulus(), pull = (point.XYZ() - there.point).Dot(there.first[k]),
                 place = foot.place.Coord(k + 1);
    const bool isAtEnd = pull < 0 ? place <= search.spans(k).front() : place >= search.spans(k).back();
    if (!isAtEnd && std::abs(pull) > kSamePlace * speed)
      return false;
  }
  return true;
}

}   // namespace

std::optional<SplineSearch::Foot> splineFootOf(const TopoDS_Face& face, const gp_Pnt& point)
{
  TopLoc_Location location;
  const auto surface = Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(face, location));
  if (surface.IsNull() || size_t(surface->NbUKnots()) * size_t(surface->NbVKnots()) > kMostCells)
    return {};
  const std::shared_ptr<const SplineSearch> search = searchOn(surface);
  const gp_Pnt there = point.Transformed(location.Transformation().Inverted());
  std::optional<SplineSearch::Foot> foot = search->footOf(there);
  if (!foot || !isFoot(*search, *foot, there))
    return {};
  foot->point.Transform(location.Transformation());
  return foot;
}

void clearSplineFeet()
{
  std::list<Prepared> forgotten;   // freed without the lock
  const std::lock_guard lock(memory().mutex);
  forgotten.swap(memory().latest);
}

}   // namespace kel
