/*
 * Checks results of solid and surface operations against facet meshes, which serve as a second,
 * coarser picture of the same shapes. Curves and planes are first taken back through the inverse
 * of the stage's place, so that the fixed distances here mean the same wherever the input lies.
 * The checks sample points and ask the mesh for distance, inside or outside, section area or
 * crossing length. Points too close to a boundary are mostly left undecided, since the mesh
 * deviates from the true shape. A contradiction is passed to the stage as a complaint, and
 * checking goes on.
 */
#include "facetChecks.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kClear = 1.5 * Facets::kDeviation;   // distance at which a point certainly does not lie on a face

// Samples lie in the middle of equal steps of the parameter, so the ends are never among them:
// with count 4 they are at 1/8, 3/8, 5/8 and 7/8 of the range.
std::vector<VxGePoint3d> placesAlong(Stage& on, const VxDbCurve& curve, int count)
{
  double start = 0, end = 0;
  curve.getStartParam(start);
  curve.getEndParam(end);
  std::vector<VxGePoint3d> places(static_cast<size_t>(count));
  for (int i = 0; i < count; ++i)
  {
    VxGePoint3d& place = places[size_t(i)];
    curve.getPointAtParam(start + (end - start) * (i + 0.5) / count, place);
    place = on.place().inverse() * place;
  }
  return places;
}

// Returns the distance between a point and a closed line as seen along z, negative inside the line.
double besideInPlan(const std::vector<VxGePoint3d>& line, const VxGePoint3d& place)
{
  bool isWithin = false;
  double nearest = INFINITY;
  for (size_t i = 0; i < line.size(); ++i)
  {
    // The last point joins the first, so an open curve is closed by a straight piece.
    const VxGePoint3d &from = line[i], &to = line[(i + 1) % line.size()];
    // Distance is measured to the points of the line, not to the pieces between them, so it comes
    // out too large by up to about half their spacing. Callers must sample densely.
    nearest = std::min(nearest, std::hypot(from.x - place.x, from.y - place.y));
    // Counts crossings of a ray towards greater x. Using > for both ends counts a corner at
    // exactly this height once, not twice, where the line passes through it.
    if ((from.y > place.y) != (to.y > place.y) &&
        place.x < from.x + (to.x - from.x) * (place.y - from.y) / (to.y - from.y))
      isWithin = !isWithin;
  }
  return isWithin ? -nearest : nearest;
}

}   // namespace

// Gives 1 inside, -1 outside and 0 where the mesh is too near to tell. The result refers to the
// solid without copying it, so the facets must outlive it.
Side within(const Facets& solid)
{
  return [&solid](const VxGePoint3d& place) {
    return solid.distanceTo(place) < kClear ? 0 : solid.surrounds(place) ? 1 : -1;
  };
}

// Negation leaves 0 as it is, so undecided places stay undecided. The facets must outlive this
// result too.
Side outside(const Facets& solid)
{
  return [isWithin = within(solid)](const VxGePoint3d& place) { return -isWithin(place); };
}

// The places are spread over the space that the extents of both solids share, and a little around it.
void expectCombined(Stage& on, VxDb::BoolOperType operation, const Facets& blank, const Facets& tool,
                    const Facets& result)
{
  constexpr int kPlaces = 60;
  constexpr double kSteps[] = {0.819173, 0.671044, 0.549701};
  const VxDbExtents one = blank.extents(), other = tool.extents();
  const auto between = [](double low, double otherLow, double high, double otherHigh, double share) {
    // If the extents lie apart by more than the margins, from exceeds to and the places fall into
    // the gap between them.
    const double from = std::max(low, otherLow) - 1, to = std::min(high, otherHigh) + 1;
    return from + (to - from) * std::fmod(0.5 + share, 1);
  };
  const VxGePoint3d low = one.minPoint(), high = one.maxPoint(), otherLow = other.minPoint(),
                    otherHigh = other.maxPoint();
  const Side own = within(blank), theirs = within(tool), now = within(result);
  for (int i = 0; i < kPlaces; ++i)
  {
    // Fixed steps give the same places in every run. Place 0 is the centre; for place 1, x has 0.5
    // + 0.819173, less 1, so it lies at 0.319 of the range.
    const VxGePoint3d place(between(low.x, otherLow.x, high.x, otherHigh.x, i * kSteps[0]),
                            between(low.y, otherLow.y, high.y, otherHigh.y, i * kSteps[1]),
                            between(low.z, otherLow.z, high.z, otherHigh.z, i * kSteps[2]));
    const int isOwn = own(place), isTheirs = theirs(place), is = now(place);
    // With 1 for inside and -1 for outside, max is the union, min the intersection, and negating
    // the tool's side gives the difference. A place inside both solids gives min(1, -1) = -1 for
    // subtraction, so it must be empty.
    const int wanted = operation == VxDb::kBoolUnite       ? std::max(isOwn, isTheirs)
                       : operation == VxDb::kBoolIntersect ? std::min(isOwn, isTheirs)
                                                           : std::min(isOwn, -isTheirs);
    // Only the exact opposite counts. A place near the skin of the result has 0 and passes.
    if (isOwn != 0 && isTheirs != 0 && is == -wanted)
      on.complain(wanted > 0 ? "a piece is missing" : "a piece is too much");
  }
}

void combineAll(Stage& on, const VxDb3dSolid& blank, const VxDb3dSolid& tool)
{
  const double own = on.volumeOf(blank), other = on.volumeOf(tool);
  const Facets ownSkin = on.facetsOf(blank), otherFacets = on.facetsOf(tool);
  double volumes[3] = {};
  for (const auto operation : {VxDb::kBoolUnite, VxDb::kBoolIntersect, VxDb::kBoolSubtract})
  {
    // Each operation works on fresh copies, because the result replaces the first operand and the
    // originals are needed again in the next round.
    VxDb3dSolid made, used;
    made.copyFrom(&blank);
    used.copyFrom(&tool);
    if (on.attempt({&made, &used}, [&] { return made.booleanOper(operation, &used); }))
      return;
    on.keep(&made);
    // The operation itself is the index, so the three enumerators must have the values 0 to 2.
    volumes[operation] = on.volumeOf(made);
    expectCombined(on, operation, ownSkin, otherFacets, on.facetsOf(made));
  }
  // Two volumes of 8 that share 1 give a union of 15 and 15 + 1 = 8 + 8; the difference is 7 and 7
  // + 1 = 8.
  on.expect("union and common volume", volumes[VxDb::kBoolUnite] + volumes[VxDb::kBoolIntersect], own + other);
  on.expect("difference and common volume", volumes[VxDb::kBoolSubtract] + volumes[VxDb::kBoolIntersect], own);
}

// The area must lie between those just above and just below the plane, which differ if a face lies in the plane.
void expectSection(Stage& on, const VxDb3dSolid& solid, const VxGePlane& plane, const VxDbRegion* section)
{
  constexpr double kAside = 1e-4, kShare = 0.03, kLeast = 0.3;
  const VxGeMatrix3d back = on.place().inverse();
  const Facets facets = on.fineFacetsOf(solid);
  // Made a unit vector again because the inverse of a scaled place changes its length, and heights
  // are measured along it.
  const VxGeVector3d normal = (back * plane.normal()).normal();
  const auto areaAt = [&](double height) {
    return facets.sectionArea({back * plane.pointOnPlane() + normal * height, normal});
  };
  // No section counts as area 0. For a box standing on the plane with a base of 4, the cuts give 4
  // and 0, so anything up to 4 * 1.03 + 0.3 = 4.42 passes.
  const double area = section ? on.areaOf(*section) : 0, above = areaAt(kAside), below = areaAt(-kAside);
  if (area < std::min(above, below) * (1 - kShare) - kLeast || area > std::max(above, below) * (1 + kShare) + kLeast)
    on.complain("section has another area than the cut through the picture");
}

// Where belongs gives 1 the sheet must still be there, where it gives -1 it must be gone, and 0
// leaves the spot untested. The limits differ: a spot is missing beyond the full deviation, but
// too much only within a quarter of it.
void expectCovered(Stage& on, const Facets& sheet, const VxDbEntity& result, const Side& belongs)
{
  const Facets left = on.facetsOf(result);
  for (const Facets::Spot& spot : sheet.spots(80))
  {
    const int wanted = belongs(spot.place);
    const double away = wanted != 0 ? left.distanceTo(spot.place) : 0;
    if (wanted > 0 ? away > Facets::kDeviation : wanted < 0 && away < Facets::kDeviation / 4)
      on.complain(wanted > 0 ? "a piece of the sheet is missing" : "a piece of the sheet is too much");
  }
}

// If surfaces touch, rounding errors decide how long the line is that they have in common. So one mesh is shifted a little in
// several directions. The meshes are fine enough to deviate less than that: at a tiny angle, a coarse mesh shows the end of the
// line elsewhere.
void expectCrossing(Stage& on, const VxDbEntity& one, const VxDbEntity& other, double length)
{
  const Facets facets = on.fineFacetsOf(one), otherFacets = on.fineFacetsOf(other);
  constexpr VxGeVector3d kAside[] = {
    {0.013, 0.007, 0.005}, {-0.011, 0.005, -0.009}, {0.003, -0.013, 0.008}, {-0.007, -0.005, 0.012}};
  double least = INFINITY, most = 0;
  for (const VxGeVector3d& aside : kAside)
  {
    const double found = facets.crossingLength(otherFacets.moved(aside));
    least = std::min(least, found);
    most = std::max(most, found);
  }
  constexpr double kShare = 0.05, kEnds = 0.3;
  // If the shifted meshes cross over 9.8 to 10.2, lengths from 9.01 to 11.01 pass. If they never
  // cross, up to 0.3 is still accepted.
  if (length < least * (1 - kShare) - kEnds || length > most * (1 + kShare) + kEnds)
    on.complain("lines of another length than where the pictures cross");
}

// The curve must lie on the skin of the result or, for a solid only, inside it.
void expectAlong(Stage& on, const VxDbEntity& made, const VxDbCurve& curve)
{
  const Facets facets = on.facetsOf(made);
  const Side isWithin = within(facets);
  for (const VxGePoint3d& place : placesAlong(on, curve, 40))
    if (facets.distanceTo(place) > Facets::kDeviation && !(VxDb3dSolid::cast(&made) && isWithin(place) > 0))
      on.complain("does not run through what it was made of");
}

void expectThickened(Stage& on, const Facets& sheet, double thickness, const VxDb3dSolid& solid)
{
  const Facets facets = on.facetsOf(solid);
  // Tests halfway through the thickness; a negative thickness goes against the normal. With
  // thickness 2 the place is 1 away from the sheet and may lie outside the solid by up to 2.
  for (const auto& [place, normal] : sheet.spots(40))
    if (const VxGePoint3d beside = place + normal * (thickness / 2);
        !facets.surrounds(beside) && facets.distanceTo(beside) > std::abs(thickness))
      on.complain("a place beside the sheet is empty");
}

void expectProjected(Stage& on, const VxDbCurve& curve, const VxDbEntity& body, const VxArray<VxDbEntity*>& lines)
{
  const Facets facets = on.facetsOf(body);
  const std::vector<VxGePoint3d> line = placesAlong(on, curve, 1000);
  std::vector<VxGePoint3d> laid;
  for (const VxDbEntity* const entity : lines)
    if (const VxDbCurve* const one = VxDbCurve::cast(entity))
      for (const VxGePoint3d& place : placesAlong(on, *one, 200))
      {
        laid.push_back(place);
        // The count runs on across the lines, and every tenth place is tested. The sign from
        // besideInPlan is dropped, as only the distance from the curve matters here.
        if (laid.size() % 10 == 0 &&
            (std::abs(besideInPlan(line, place)) > Facets::kDeviation || facets.distanceTo(place) > Facets::kDeviation))
          on.complain("a line lies beside its curve or the body");
      }

  // If the facets have nearly the same height on all sides of a place, a line must lie there.
  constexpr double kAside = 0.2, kSteep = 0.4, kNear = 0.5;
  // Looks both up and down from 50 places of the curve. A curve at height 8 over a box from 0 to 5
  // finds a way of 3 downwards, so a line is expected at height 5; upwards the way stays infinite
  // and nothing is expected.
  for (size_t i = 0; i < line.size(); i += 20)
    for (const int side : {-1, 1})
    {
      const VxGePoint3d& from = line[i];
      const auto nearestAt = [&](double x, double y) {
        double nearest = INFINITY;
        for (const double height : facets.heightsAt(x, y))
          if (const double way = (height - from.z) * side; way > 0)
            nearest = std::min(nearest, way);
        return nearest;
      };
      const double way = nearestAt(from.x, from.y);
      // A face closer than this is skipped. The infinite case must be excluded first, because the
      // difference of two infinities below would not be a number.
      bool isSure = way < INFINITY && way > kSteep;
      for (const auto& [x, y] : {std::pair(kAside, 0.), {-kAside, 0.}, {0., kAside}, {0., -kAside}})
        isSure = isSure && std::abs(nearestAt(from.x + x, from.y + y) - way) < kSteep;
      const VxGePoint3d place = from + VxGeVector3d(0, 0, way * side);
      if (isSure && std::none_of(laid.begin(), laid.end(),
                                 [&](const VxGePoint3d& other) { return other.distanceTo(place) < kNear; }))
        on.complain("a piece of a line is missing");
    }
}

// Seen along z, what lies on the other side of the curve from the pick must be gone. Places on the
// pick's own side, or within kBeside of the curve, are not tested.
void expectTrimmed(Stage& on, const Facets& sheet, const VxDbCurve& curve, const VxGePoint3d& pick,
                   const VxDbEntity& left)
{
  constexpr double kBeside = 0.5;
  const std::vector<VxGePoint3d> line = placesAlong(on, curve, 200);
  const bool isPickWithin = besideInPlan(line, on.place().inverse() * pick) < 0;
  expectCovered(on, sheet, left, [&](const VxGePoint3d& place) {
    const double beside = besideInPlan(line, place);
    return std::abs(beside) > kBeside && (beside < 0) != isPickWithin ? -1 : 0;
  });
}

// Straight lines give infinity. Both ends are sampled, but a sharper bend between two samples goes
// unnoticed.
double smallestRadius(const Stage& on, const VxDbCurve& line)
{
  double start = 0, end = 0, least = INFINITY;
  line.getStartParam(start);
  line.getEndParam(end);
  constexpr int kPlaces = 1000;
  for (int i = 0; i <= kPlaces; ++i)
  {
    VxGeVector3d along, bend;
    const double at = start + (end - start) * i / kPlaces;
    if (line.getFirstDeriv(at, along) || line.getSecondDeriv(at, bend))
      continue;
    const double speed = along.length(), turn = along.crossProduct(bend).length();
    // The radius of curvature is |c'|³ / |c' × c''|, whatever the parameter. A circle of radius 5
    // over its angle has speed 5 and turn 25, so 125 / 25 = 5.
    if (turn > 0)
      least = std::min(least, speed * speed * speed / turn);
  }
  return least / on.length(1);
}
