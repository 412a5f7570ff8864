#include "matchSections.h"
#include "patchWays.h"
#include "patchwork.h"
#include "pathFrames.h"
#include "skin.h"
#include "spans.h"
#include "tolerances.h"

#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../shape/wires.h"

#include <GeomAdaptor_Curve.hxx>
#include <TopoDS.hxx>

#include <algorithm>

namespace kel {

namespace {

// Divides the outline at its sharpest corners into four sides, or two. Empty if it has too few corners.
std::vector<std::vector<TopoDS_Edge>> sidesOf(const TopoDS_Wire& outline)
{
  constexpr double kCorner = 0.3;   // radians
  std::vector<TopoDS_Edge> edges = edgesAlong(outline);
  if (edges.size() == 1)
  {
    const Handle(Geom_Curve) whole = curveAlong(edges[0]);
    const double first = whole->FirstParameter(), last = whole->LastParameter(), middle = (first + last) / 2;
    return {{edgeAlong(whole, first, middle)}, {edgeAlong(whole, middle, last)}};
  }
  std::vector<std::pair<double, size_t>> corners;   // angle of the corner, and index of the edge that begins there
  for (size_t i = 0; i < edges.size(); i++)
    if (const double turn = turnBetween(edges[i ? i - 1 : edges.size() - 1], edges[i]); turn > kCorner)
      corners.emplace_back(turn, i);
  std::stable_sort(corners.begin(), corners.end(),
                   [](const auto& one, const auto& other) { return one.first > other.first + kParallel; });
  corners.resize(corners.size() < 4 ? std::min<size_t>(corners.size(), 2) : 4);
  if (corners.size() < 2)
    return edges.size() == 2 ? std::vector<std::vector<TopoDS_Edge>>{{edges[0]}, {edges[1]}}
                             : std::vector<std::vector<TopoDS_Edge>>{};
  std::sort(corners.begin(), corners.end(),
            [](const auto& one, const auto& other) { return one.second < other.second; });
  std::vector<std::vector<TopoDS_Edge>> sides;
  for (size_t i = 0; i < corners.size(); i++)
  {
    const size_t end = i + 1 < corners.size() ? corners[i + 1].second : corners[0].second + edges.size();
    std::vector<TopoDS_Edge>& side = sides.emplace_back();
    for (size_t k = corners[i].second; k < end; k++)
      side.push_back(edges[k % edges.size()]);
  }
  return sides;
}

bool isStraight(const std::vector<TopoDS_Edge>& side)
{
  return side.size() == 1 && GeomAdaptor_Curve(curveAlong(side[0])).GetType() == GeomAbs_Line;
}

// Two opposite sides, divided into the same number of pieces.
struct Pair
{
  std::vector<Handle(Geom_Curve)> sides[2];
  std::vector<double> places;   // where the pieces begin and end, from 0 to 1

  Pair(const std::vector<TopoDS_Edge>& one, const std::vector<TopoDS_Edge>& other)
  {
    const std::vector<MatchedSection> matched =
      matchSections({TopoDS::Wire(wireOf(one).shape), TopoDS::Wire(wireOf(other).shape)}, {false, false, false});
    sides[0] = matched[0].sides;
    sides[1] = matched[1].sides;
    places = {0};
    for (size_t i = 0; i < count(); i++)
      places.push_back(places.back() + lengthOf({edgeAlong(sides[0][i]), edgeAlong(sides[1][i])}));
    for (double& place : places)
      place /= places.back();   // places.back() itself is divided last
  }

  size_t count() const { return sides[0].size(); }
  gp_XYZ at(int side, size_t piece, double share) const
  {
    const Handle(Geom_Curve)& curve = sides[side][piece];
    return curve->Value(curve->FirstParameter() * (1 - share) + curve->LastParameter() * share).XYZ();
  }
  double placeOf(size_t piece, double share) const { return places[piece] * (1 - share) + places[piece + 1] * share; }

  // Returns knots for a spline that can follow a piece of both sides: the knots of both, for each curve is only smooth
  // between its own.
  std::vector<double> knotsOf(size_t piece, int degree) const
  {
    constexpr int kLeastSpans = 8, kAtKnot = 3;
    std::vector<double> breaks;
    for (const auto& side : sides)
    {
      const GeomAdaptor_Curve curve(side[piece]);
      for (const double param : spansOf(curve))
        breaks.push_back((param - curve.FirstParameter()) / (curve.LastParameter() - curve.FirstParameter()));
    }
    std::sort(breaks.begin(), breaks.end());
    breaks.erase(std::unique(breaks.begin(), breaks.end(), [](double a, double b) { return b - a < kSamePlace; }),
                 breaks.end());
    const int steps = std::max(1, kLeastSpans / int(breaks.size() - 1));
    std::vector<double> knots(degree + 1, 0);
    for (size_t i = 1; i < breaks.size(); i++)
    {
      for (int k = 1; k < steps; k++)
        knots.push_back(breaks[i - 1] + (breaks[i] - breaks[i - 1]) * k / steps);
      knots.insert(knots.end(), i + 1 < breaks.size() ? kAtKnot : degree + 1, i + 1 < breaks.size() ? breaks[i] : 1);
    }
    return knots;
  }
};

// Returns Coons patches: the ruled surface between one pair of sides, plus that between the other pair, minus the
// bilinear surface between the corners.
SurfaceGrid surfacesBetween(const Pair& across, const Pair& along)
{
  const int degrees[] = {5, 5};
  const auto corner = [&](int i, int j) { return across.at(j, i ? across.count() - 1 : 0, i); };
  SurfaceGrid surfaces;
  for (size_t i = 0; i < across.count(); i++)
  {
    surfaces.emplace_back();
    for (size_t j = 0; j < along.count(); j++)
    {
      const auto value = [&](double s, double t) {
        const double u = across.placeOf(i, s), v = along.placeOf(j, t);
        return gp_Pnt(across.at(0, i, s) * (1 - v) + across.at(1, i, s) * v + along.at(0, j, t) * (1 - u) +
                      along.at(1, j, t) * u - corner(0, 0) * ((1 - u) * (1 - v)) - corner(1, 0) * (u * (1 - v)) -
                      corner(0, 1) * ((1 - u) * v) - corner(1, 1) * (u * v));
      };
      const std::vector<double> knots[] = {across.knotsOf(i, degrees[0]), along.knotsOf(j, degrees[1])};
      surfaces.back().push_back(interpolatingSurface(value, degrees, knots));
    }
  }
  return surfaces;
}

// Returns the ruled surfaces from one side to the other.
SurfaceGrid surfacesBetween(const Pair& sides)
{
  SurfaceGrid surfaces;
  for (size_t i = 0; i < sides.count(); i++)
    surfaces.push_back({ruledSurfaces(ribbonOf({sides.sides[0][i], sides.sides[1][i]}))});
  return surfaces;
}

}   // namespace

Outcome patchBetweenSides(const TopoDS_Wire& outline)
{
  std::vector<std::vector<TopoDS_Edge>> sides = sidesOf(outline);
  if (sides.empty())
    return failure("the patch would reach far beyond its boundary");
  if (sides.size() == 4 && isStraight(sides[0]) && isStraight(sides[2]))
    std::rotate(sides.begin(), sides.begin() + 1, sides.end());
  const Pair across(sides[0], reversedPath(sides[sides.size() / 2]));
  const bool isRuled = sides.size() == 2 || (isStraight(sides[1]) && isStraight(sides[3]));
  const Patchwork patchwork =
    patchworkOf(isRuled ? surfacesBetween(across) : surfacesBetween(across, Pair(reversedPath(sides[3]), sides[1])));
  std::vector<TopoDS_Shape> faces;
  for (const std::vector<TopoDS_Face>& column : patchwork.faces)
    faces.insert(faces.end(), column.begin(), column.end());
  Outcome result;
  result.shape = bodyForm(compoundOf(faces));
  return result;
}

}   // namespace kel
