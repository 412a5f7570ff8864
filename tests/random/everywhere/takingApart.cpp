// Solids and regions are exploded, and solids are crossed by rays. The pieces together must have the measures of the
// whole.
#include "stage.h"

#include "solid/dbImp3dSolid.h"

#include <algorithm>
#include <cmath>

namespace {

using Entities = std::vector<std::unique_ptr<VxDbEntity>>;

Entities explode(Stage& on, VxDbEntity& entity)
{
  VxDbVoidPtrArray made;
  on.attempt({&entity}, [&] { return entity.explode(made); });
  Entities pieces;
  for (void* piece : made)
    pieces.emplace_back(static_cast<VxDbEntity*>(piece));
  return pieces;
}

double lengthOfCurves(Stage& on, const Entities& pieces)
{
  double length = 0;
  for (const auto& piece : pieces)
    length += on.measured(*piece).length;
  return length;
}

}   // namespace

// Explodes a solid down to curves, from which the regions are made again.
void explode(Stage& on)
{
  const auto solid = on.solid();
  const Entities faces = explode(on, *solid);
  double area = 0;
  for (const auto& face : faces)
  {
    area += on.areaOf(*face);
    on.keep(face.get());
    auto* const region = VxDbRegion::cast(face.get());
    constexpr double kCrumb = 1e-6;   // area between curves that just touch; in small drawings they coincide
    if (!region || on.status() || on.areaOf(*region) < kCrumb)
      continue;
    double perimeter = 0;
    region->getPerimeter(perimeter);
    const Entities border = explode(on, *region);
    if (std::any_of(border.begin(), border.end(), [](const auto& piece) { return !VxDbCurve::cast(piece.get()); }))
      continue;   // a region with several loops is exploded into one region for each loop first
    on.expect("length of a border", lengthOfCurves(on, border), perimeter / on.length(1));
    VxArray<VxDbEntity*> curves;
    for (const auto& curve : border)
      curves.append(curve.get());
    VxArray<VxDbRegion*> again;
    on.attempt({}, [&] { return VxDbRegion::createFromCurves(curves, again); });
    double within = 0, largest = 0;   // a hole becomes a region as well
    for (VxDbRegion* one : again)
      if (const std::unique_ptr<VxDbRegion> owner(one); one)
      {
        within += on.areaOf(*one);
        largest = std::max(largest, on.areaOf(*one));
      }
    on.expect("area within a border", 2 * largest - within, on.areaOf(*region));
  }
  on.expect("area of all faces", area, on.areaOf(*solid));
}

// Compares the volume with the lengths for which the rays of a grid run within the solid.
void castRays(Stage& on)
{
  const auto solid = on.solid();
  const VxGeVector3d view = on.direction();
  on.say("along %.2g %.2g %.2g", view.x, view.y, view.z);
  on.keep(solid.get());
  const VxGeVector3d right = view.perpVector(), above = view.crossProduct(right);
  VxDbExtents extents;
  solid->getGeomExtents(extents);
  const VxGePoint3d middle =
    on.place().inverse() * (extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2);
  const double reach = (extents.maxPoint() - extents.minPoint()).length() / on.length(2);
  constexpr int kRays = 30;   // to either side
  constexpr double kThin = 1e-6;
  const double step = reach / kRays;
  double within = 0;
  for (int i = -kRays; i < kRays; ++i)
    for (int k = -kRays; k < kRays; ++k)
    {
      const VxGePoint3d start = middle + right * ((i + 0.47) * step) + above * ((k + 0.53) * step) - view * (2 * reach);
      VxArray<VxDbSubentId> hits;
      VxArray<double> params;
      if (on.attempt({}, [&] {
            return solid->imp()->rayTest(on.at(start), on.along(view).normal(), on.length(kThin), hits, params);
          }))
        return;
      // Leave out rays with an odd number of hits, which touch an edge.
      for (int hit = 0; hit + 1 < params.length() && params.length() % 2 == 0; hit += 2)
        within += (params[hit + 1] - params[hit]) / on.length(1) * step * step;
    }
  if (std::abs(within - on.results().volume) > on.results().area * step)
    on.complain("rays are within it for " + std::to_string(within));
}
