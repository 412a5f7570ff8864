#include "facetMesh.h"
#include "../tolerances.h"

#include <algorithm>
#include <map>
#include <queue>

namespace kel {
namespace {

constexpr size_t kMostTriangles = 2000000;   // no rule may divide a mesh beyond that
constexpr double kLeastRatio = 2;            // lower ratios cannot be reached by halving triangles

struct Triangle
{
  std::array<int, 3> corners;
  int face;
  double detail = 0;   // the largest "shortest side" of this triangle and those it was cut from
};

using Side = std::pair<int, int>;

template<class Corners>
Side sideOf(const Corners& corners, int i)
{
  return std::minmax(corners[i], corners[(i + 1) % 3]);
}

// Halves sides that are too long, the longest first. Each is then the longest side of all triangles that share it, so these do not
// become narrower. But some stay narrow however small they get. So their longest side is compared with `detail` rather than with
// their present shortest side, and the division ends.
void divide(std::vector<Triangle>& triangles, std::vector<gp_Pnt>& points, const MeshRules& rules)
{
  const double ratio = rules.longestToShort > 0 ? std::max(rules.longestToShort, kLeastRatio) : 0;
  const auto length = [&](const Side& side) { return points[side.first].Distance(points[side.second]); };
  std::map<Side, std::vector<size_t>> users;
  std::priority_queue<std::pair<double, Side>> tooLong;
  const auto enter = [&](size_t i) {
    double longest = 0, shortest = INFINITY;
    Side worst;
    for (int k = 0; k < 3; ++k)
    {
      const Side side = sideOf(triangles[i].corners, k);
      users[side].push_back(i);
      shortest = std::min(shortest, length(side));
      if (length(side) > longest)
      {
        longest = length(side);
        worst = side;
      }
    }
    triangles[i].detail = std::max(triangles[i].detail, shortest);
    if ((rules.longestEdge > 0 && longest > rules.longestEdge) || (ratio > 0 && longest > ratio * triangles[i].detail))
      tooLong.push({longest, worst});
  };
  for (size_t i = 0; i < triangles.size(); ++i)
    enter(i);

  while (!tooLong.empty() && triangles.size() < kMostTriangles)
  {
    const Side side = tooLong.top().second;
    tooLong.pop();
    const auto found = users.find(side);
    if (found == users.end())
      continue;
    const std::vector<size_t> sharing = std::move(found->second);
    users.erase(found);
    const int middle = int(points.size());
    points.push_back(gp_Pnt((points[side.first].XYZ() + points[side.second].XYZ()) / 2));
    for (size_t i : sharing)
    {
      Triangle& triangle = triangles[i];
      for (int k = 0; k < 3; ++k)
        if (const auto user = users.find(sideOf(triangle.corners, k)); user != users.end())
          user->second.erase(std::remove(user->second.begin(), user->second.end(), i), user->second.end());
      Triangle half = triangle;
      std::replace(triangle.corners.begin(), triangle.corners.end(), side.first, middle);
      std::replace(half.corners.begin(), half.corners.end(), side.second, middle);
      triangles.push_back(half);
      enter(i);
      enter(triangles.size() - 1);
    }
  }
}

// Returns how far the corners of a quadrangle are from right angles, as the largest cosine: 0 for a rectangle. Returns 2 if the
// quadrangle is not flat or not convex.
double rectangleError(const std::array<gp_Pnt, 4>& corners, double chord)
{
  gp_Vec normal = gp_Vec(corners[0], corners[2]).Crossed(gp_Vec(corners[1], corners[3]));
  if (normal.Magnitude() < gp::Resolution())
    return 2;
  normal.Normalize();
  if (std::abs(gp_Vec(corners[0], corners[1]).Dot(normal)) > chord)
    return 2;
  double worst = 0;
  for (size_t i = 0; i < 4; ++i)
  {
    const gp_Vec in(corners[(i + 3) % 4], corners[i]), out(corners[i], corners[(i + 1) % 4]);
    const double product = in.Magnitude() * out.Magnitude();
    if (product < gp::Resolution() || in.Crossed(out).Dot(normal) <= 0.1 * product)
      return 2;
    worst = std::max(worst, std::abs(in.Dot(out)) / product);
  }
  return worst;
}

// Joins pairs of triangles of the same face into polygons if they form a good rectangle, the best pairs first.
void pairUp(FacetMesh& mesh, double chord)
{
  std::vector<FacetMesh::Polygon>& polygons = mesh.polygons;
  struct Pair
  {
    double error;
    size_t one, other;
    std::array<int, 4> corners;
  };
  std::map<Side, std::vector<std::pair<size_t, int>>> sides;
  for (size_t i = 0; i < polygons.size(); ++i)
    for (int k = 0; k < 3; ++k)
      sides[sideOf(polygons[i].corners, k)].push_back({i, k});
  std::vector<Pair> pairs;
  for (const auto& [side, users] : sides)
  {
    if (users.size() != 2 || polygons[users[0].first].face != polygons[users[1].first].face)
      continue;
    const auto corner = [&](int user, int step) {
      return polygons[users[user].first].corners[(users[user].second + step) % 3];
    };
    // The corners of the first triangle, from the end of the common side to its start, then the opposite corner of the other one.
    const std::array<int, 4> corners{corner(0, 1), corner(0, 2), corner(0, 0), corner(1, 2)};
    std::array<gp_Pnt, 4> places;
    std::transform(corners.begin(), corners.end(), places.begin(), [&](int i) { return mesh.points[i]; });
    if (const double error = rectangleError(places, chord); error < 0.8)
      pairs.push_back({error, users[0].first, users[1].first, corners});
  }
  std::stable_sort(pairs.begin(), pairs.end(),
                   [](const Pair& a, const Pair& b) { return a.error < b.error - kRounding; });

  for (const Pair& pair : pairs)
  {
    std::vector<int>&first = polygons[pair.one].corners, &second = polygons[pair.other].corners;
    if (first.size() == 3 && second.size() == 3)
    {
      first.assign(pair.corners.begin(), pair.corners.end());
      second.clear();
    }
  }
  polygons.erase(std::remove_if(polygons.begin(), polygons.end(), [](const auto& p) { return p.corners.empty(); }),
                 polygons.end());
}

}   // namespace

FacetMesh meshOf(Facets facets, const MeshRules& rules)
{
  std::vector<Triangle> triangles;
  for (size_t face = 0; face < facets.faces.size(); ++face)
    for (const std::array<int, 3>& corners : facets.faces[face].triangles)
    {
      Triangle triangle{{}, int(face)};
      for (size_t i = 0; i < 3; ++i)
        triangle.corners[i] = facets.faces[face].points[corners[i]];
      triangles.push_back(triangle);
    }

  FacetMesh mesh;
  mesh.points = std::move(facets.points);
  if (rules.longestEdge > 0 || rules.longestToShort > 0)
    divide(triangles, mesh.points, rules);
  for (const Triangle& triangle : triangles)
    mesh.polygons.push_back({{triangle.corners.begin(), triangle.corners.end()}, triangle.face});
  if (rules.quads)
    pairUp(mesh, facets.chord);

  // Remove points that no polygon uses, such as those of wires.
  std::vector<int> places(mesh.points.size(), -1);
  std::vector<gp_Pnt> used;
  for (FacetMesh::Polygon& polygon : mesh.polygons)
    for (int& corner : polygon.corners)
    {
      int& place = places[corner];
      if (place < 0)
      {
        place = int(used.size());
        used.push_back(mesh.points[corner]);
      }
      corner = place;
    }
  mesh.points = std::move(used);
  return mesh;
}

}   // namespace kel
