/*
 * Spans a patch between the sides of a closed outline. The outline is cut at its sharpest corners
 * into two or four sides, opposite sides are paired and divided into matching pieces, and these
 * pieces define a grid of spline surfaces. Two sides, or four with a straight opposite pair, get
 * ruled surfaces; four undivided sides get a plate that bends little, and the rest get Coons
 * patches. The formulas need opposite sides to run the same way, so one side of each pair is
 * reversed first. The surfaces are tested for folds before they become faces.
 */
#include "matchSections.h"
#include "patchWays.h"
#include "patchwork.h"
#include "pathFrames.h"
#include "plate.h"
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

// About 17 degrees. Cutting an outline and recognising one with four sides both use it, so they
// agree on what a corner is.
constexpr double kCorner = 0.3;   // least angle between two sides, in radians

// Divides the outline at its sharpest corners into four sides, or two. Empty if it has too few corners.
std::vector<std::vector<TopoDS_Edge>> sidesOf(const TopoDS_Wire& outline)
{
  std::vector<TopoDS_Edge> edges = edgesAlong(outline);
  // A single closed edge has nothing to be paired with, so it is cut at the middle of its
  // parameter range and the halves face each other.
  if (edges.size() == 1)
  {
    const Handle(Geom_Curve) whole = curveAlong(edges[0]);
    const double first = whole->FirstParameter(), last = whole->LastParameter(), middle = (first + last) / 2;
    return {{edgeAlong(whole, first, middle)}, {edgeAlong(whole, middle, last)}};
  }
  std::vector<std::pair<double, size_t>> corners;   // angle of the corner, and index of the edge that begins there
  for (size_t i = 0; i < edges.size(); ++i)
    if (const double turn = turnBetween(edges[i ? i - 1 : edges.size() - 1], edges[i]); turn > kCorner)
      corners.emplace_back(turn, i);
  // Angles within kParallel of each other count as equal and stay in outline order, so rounding
  // does not choose between the corners of a regular outline.
  std::stable_sort(corners.begin(), corners.end(),
                   [](const auto& one, const auto& other) { return one.first > other.first + kParallel; });
  // Sides are needed in opposite pairs, so three corners are cut down to two. A triangle that
  // turns by 2.5, 2.0 and 1.78 keeps the first two corners, and the third ends up inside a side.
  corners.resize(corners.size() < 4 ? std::min<size_t>(corners.size(), 2) : 4);
  if (corners.size() < 2)
    return edges.size() == 2 ? std::vector<std::vector<TopoDS_Edge>>{{edges[0]}, {edges[1]}}
                             : std::vector<std::vector<TopoDS_Edge>>{};
  // Back to outline order, since the loop below lets each side run from one corner to the next.
  std::sort(corners.begin(), corners.end(),
            [](const auto& one, const auto& other) { return one.second < other.second; });
  std::vector<std::vector<TopoDS_Edge>> sides;
  for (size_t i = 0; i < corners.size(); ++i)
  {
    // The last side wraps round the end of the list. With 5 edges and corners at 1 and 3, it runs
    // from 3 up to 1 + 5 = 6 and takes the edges 3, 4 and 0.
    const size_t end = i + 1 < corners.size() ? corners[i + 1].second : corners[0].second + edges.size();
    std::vector<TopoDS_Edge>& side = sides.emplace_back();
    for (size_t k = corners[i].second; k < end; ++k)
      side.push_back(edges[k % edges.size()]);
  }
  return sides;
}

// Two lines in a row do not count as straight, even if they are collinear.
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
    // A piece gets a share of the range by the length of both its curves. If these add up to 4 for
    // the first piece and 12 for the second, the places become 0, 0.25 and 1.
    for (size_t i = 0; i < count(); ++i)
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
    // Two lines give only the breaks 0 and 1, so their one span is cut into 8 steps. With a
    // further break at 0.5, each of the two spans gets 4.
    const int steps = std::max(1, kLeastSpans / int(breaks.size() - 1));
    std::vector<double> knots(degree + 1, 0);
    for (size_t i = 1; i < breaks.size(); ++i)
    {
      for (int k = 1; k < steps; ++k)
        knots.push_back(breaks[i - 1] + (breaks[i] - breaks[i - 1]) * k / steps);
      // At degree 5 a triple knot leaves two continuous derivatives and lets the third one jump.
      // The end is written as 1 because the last break may have been merged into one slightly
      // below it.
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
  for (size_t i = 0; i < across.count(); ++i)
  {
    surfaces.emplace_back();
    for (size_t j = 0; j < along.count(); ++j)
    {
      // At v = 0 the sides of along contribute their starting points, weighted by 1 - u and u. The
      // corner terms cancel these, so exactly the first side of across remains, provided that the
      // sides meet at the corners. The other borders work alike. As u and v run over the whole
      // grid, neighbouring surfaces agree where they meet.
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

// Returns the surface between two pairs of single edges that bends as little as possible. A Coons patch would rise as high as both
// pairs together.
SurfaceGrid calmSurfaceBetween(const Pair& across, const Pair& along)
{
  constexpr int kCells = 16, kPerCell = 3;
  // Valid only on the border: u or v must be exactly 0 or 1, for the other sides are chosen by
  // comparing v and by cutting u to an integer.
  const auto border = [&](double u, double v) {
    return v == 0 || v == 1 ? across.at(int(v), 0, u) : along.at(int(u), 0, v);
  };
  const auto share = [](int end, double place) { return end ? place : 1 - place; };
  const auto lengthsOf = [](const Pair& pair) {
    return lengthOf({edgeAlong(pair.sides[0][0]), edgeAlong(pair.sides[1][0])});
  };
  const Plate plate(
    kCells, kCells, 2, [](int, int) { return true; }, lengthsOf(along) / lengthsOf(across));
  const Handle(Geom_BSplineSurface) ground = plate.interpolate([&](double x, double y) {
    gp_XYZ sum;
    for (const int i : {0, 1})
      for (const int j : {0, 1})
        sum += border(i, j) * (share(i, x / kCells) * share(j, y / kCells));
    return gp_Pnt(sum);
  });
  std::vector<PlateCondition> conditions;
  // Each border gets 16 * 3 + 1 = 49 points. The last place is 48 / 48, exactly 1, as border
  // requires.
  for (const int end : {0, 1})
    for (int i = 0; i <= kCells * kPerCell; ++i)
    {
      const double place = double(i) / (kCells * kPerCell);
      conditions.push_back({gp_XY(place, end) * kCells, {}, 0, border(place, end)});
      conditions.push_back({gp_XY(end, place) * kCells, {}, 0, border(end, place)});
    }
  const Handle(Geom_BSplineSurface) bent = plate.solve(ground, conditions);

  // Add a Coons patch between the small gaps at the borders.
  const auto gap = [&](double u, double v) { return border(u, v) - bent->Value(u * kCells, v * kCells).XYZ(); };
  // At v = 0 the corner gaps cancel and bent plus gap(u, 0) is left, which is border(u, 0). So the
  // result meets the sides even where the plate only comes close to them.
  const auto value = [&](double u, double v) {
    gp_XYZ sum = bent->Value(u * kCells, v * kCells).XYZ();
    for (const int i : {0, 1})
    {
      sum += gap(u, i) * share(i, v) + gap(i, v) * share(i, u);
      for (const int j : {0, 1})
        sum -= gap(i, j) * (share(i, u) * share(j, v));
    }
    return gp_Pnt(sum);
  };
  const int degrees[] = {5, 5};
  const std::vector<double> knots[] = {across.knotsOf(0, degrees[0]), along.knotsOf(0, degrees[1])};
  return {{interpolatingSurface(value, degrees, knots)}};
}

// Returns the ruled surfaces from one side to the other.
SurfaceGrid surfacesBetween(const Pair& sides)
{
  SurfaceGrid surfaces;
  for (size_t i = 0; i < sides.count(); ++i)
    surfaces.push_back({ruledSurfaces(ribbonOf({sides.sides[0][i], sides.sides[1][i]}))});
  return surfaces;
}

// True if the surface turns back on itself: its normal reverses from one place to the next.
bool foldsBack(const Handle(Geom_BSplineSurface) & surface)
{
  constexpr int kSteps = 32;
  double first[2], last[2];
  surface->Bounds(first[0], last[0], first[1], last[1]);
  std::vector<gp_Vec> before(kSteps + 1);   // normals of the previous row
  for (int i = 0; i <= kSteps; ++i)
    for (int j = 0; j <= kSteps; ++j)
    {
      gp_Pnt point;
      gp_Vec u, v;
      surface->D1(first[0] + (last[0] - first[0]) * i / kSteps, first[1] + (last[1] - first[1]) * j / kSteps, point, u,
                  v);
      const gp_Vec normal = u.Crossed(v);
      // before[j] still belongs to the previous row and before[j - 1] already to this one, so one
      // array serves both comparisons. A normal of zero length, as where a side shrinks to a
      // point, gives 0 and does not count as a fold.
      if ((i > 0 && normal.Dot(before[j]) < 0) || (j > 0 && normal.Dot(before[j - 1]) < 0))
        return true;
      before[j] = normal;
    }
  return false;
}

}   // namespace

Outcome patchBetweenSides(const TopoDS_Wire& outline, bool mayFold)
{
  std::vector<std::vector<TopoDS_Edge>> sides = sidesOf(outline);
  if (sides.empty())
    return failure("the patch would reach far beyond its boundary");
  // The ruled case expects the straight sides at 1 and 3, where its rulings replace them. Turning
  // the list by one brings them there from 0 and 2.
  if (sides.size() == 4 && isStraight(sides[0]) && isStraight(sides[2]))
    std::rotate(sides.begin(), sides.begin() + 1, sides.end());
  // Sides follow each other round the outline. With corners A, B, C and D, side AB faces CD, which
  // is reversed to DC so that A lies opposite D. With two sides, the index is 1.
  const Pair across(sides[0], reversedPath(sides[sides.size() / 2]));
  const bool isRuled = sides.size() == 2 || (isStraight(sides[1]) && isStraight(sides[3]));
  const auto bentBothWays = [&] {
    // DA becomes AD and BC stays as it is, so both start on the first side of across, as the
    // corner terms assume.
    const Pair along(reversedPath(sides[3]), sides[1]);
    return across.count() == 1 && along.count() == 1 ? calmSurfaceBetween(across, along)
                                                     : surfacesBetween(across, along);
  };
  const SurfaceGrid surfaces = isRuled ? surfacesBetween(across) : bentBothWays();
  for (const auto& column : surfaces)
    if (!mayFold && std::any_of(column.begin(), column.end(), foldsBack))
      return failure("the patch would fold back on itself");
  const Patchwork patchwork = patchworkOf(surfaces);
  std::vector<TopoDS_Shape> faces;
  for (const std::vector<TopoDS_Face>& column : patchwork.faces)
    faces.insert(faces.end(), column.begin(), column.end());
  Outcome result;
  result.shape = bodyForm(compoundOf(faces));
  return result;
}

// Stricter than cutting into sides, since each edge has to be a side of its own: four sharp
// corners with a fifth edge that joins smoothly give false.
bool hasFourSides(const TopoDS_Wire& outline)
{
  const std::vector<TopoDS_Edge> edges = edgesAlong(outline);
  for (size_t i = 0; i < edges.size(); ++i)
    if (turnBetween(edges[i ? i - 1 : edges.size() - 1], edges[i]) <= kCorner)
      return false;
  return edges.size() == 4;
}

}   // namespace kel
