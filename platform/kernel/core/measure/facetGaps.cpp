/*
 * Fills the holes in the triangles of one face so that its outline matches the given border. Sides
 * of the border and of the triangles are set against each other; what is left over are directed
 * sides that new triangles must supply. These are chained into loops, and each loop is cut into
 * triangles that are added to the facets. Border and loops name points by their index in `points`,
 * while triangles use positions within the face.
 */
#include "facetGaps.h"

#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>

#include <algorithm>
#include <limits>
#include <map>

namespace kel {

namespace {

using Chain = std::vector<int>;

// Sides that still need a triangle, chained. Each is there as often as it is needed.
std::vector<Chain> chainsOf(std::multimap<int, int> sides)
{
  std::vector<Chain> loops;
  while (!sides.empty())
  {
    Chain loop = {sides.begin()->first};
    for (auto side = sides.begin(); side != sides.end(); side = sides.find(loop.back()))
    {
      // A repeated point cuts off its loop: with 1, 2, 3, 4 walked and 2 next, {2, 3, 4} is closed
      // and {1, 2} goes on. A walk that ends without coming back is dropped.
      const int next = side->second;
      sides.erase(side);
      // Loops that meet in a point are closed one by one.
      const auto back = std::find(loop.begin(), loop.end(), next);
      if (back != loop.end())
      {
        loops.emplace_back(back, loop.end());
        loop.erase(back + 1, loop.end());
      }
      else
        loop.push_back(next);
    }
  }
  return loops;
}

}   // namespace

void closeGaps(FaceFacets& facets, const std::vector<std::pair<int, int>>& border, const std::vector<gp_Pnt>& points,
               const TopoDS_Face& face)
{
  // The count of each side is kept under its smaller point first, positive in that direction.
  // Triangles count against the border, so a side inside the face, run both ways, comes to zero.
  std::map<std::pair<int, int>, int> open;
  const auto count = [&](int from, int to, int times) {
    if (from != to)
      from < to ? open[{from, to}] += times : open[{to, from}] -= times;
  };
  for (const auto& [from, to] : border)
    count(from, to, 1);
  for (const auto& triangle : facets.triangles)
    for (size_t i = 0; i < 3; i++)
      count(facets.points[size_t(triangle[i])], facets.points[size_t(triangle[(i + 1) % 3])], -1);
  std::multimap<int, int> sides;
  // The sign gives back the direction: a border side 5 to 3 without a triangle counts -1 under {3,
  // 5} and becomes 5 to 3.
  for (const auto& [side, times] : open)
    for (int i = 0; i < std::abs(times); i++)
      times > 0 ? sides.emplace(side.first, side.second) : sides.emplace(side.second, side.first);
  if (sides.empty())
    return;

  std::map<int, int> positions;
  for (size_t i = 0; i < facets.points.size(); i++)
    positions.emplace(facets.points[i], int(i));
  ShapeAnalysis_Surface surface(BRep_Tool::Surface(face));
  const auto cornerAt = [&](int point) {
    const auto [known, isNew] = positions.emplace(point, int(facets.points.size()));
    if (isNew)
    {
      facets.points.push_back(point);
      facets.places.push_back(surface.ValueOfUV(points[size_t(point)], Precision::Confusion()));
    }
    return known->second;
  };
  // Ear by ear, each time across the shortest way.
  for (Chain& loop : chainsOf(std::move(sides)))
    while (loop.size() > 2)
    {
      // A loop of n points gives n - 2 triangles, which keep its direction.
      const size_t size = loop.size();
      size_t ear = 0;
      double shortest = std::numeric_limits<double>::max();
      for (size_t i = 0; i < size; i++)
        if (const double way = points[size_t(loop[i])].SquareDistance(points[size_t(loop[(i + 2) % size])]);
            way < shortest)
        {
          shortest = way;
          ear = i;
        }
      facets.triangles.push_back(
        {cornerAt(loop[ear]), cornerAt(loop[(ear + 1) % size]), cornerAt(loop[(ear + 2) % size])});
      loop.erase(loop.begin() + long((ear + 1) % size));
    }
}

}   // namespace kel
