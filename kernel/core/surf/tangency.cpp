#include "tangency.h"

#include "region.h"

#include "../shape/wires.h"
#include "../tolerances.h"

#include <Standard_Failure.hxx>

#include <cmath>

namespace kel {

namespace {

constexpr double kLargestKink = 0.01;   // radians, between faces that count as tangent

gp_Vec unit(const gp_Vec& vector)
{
  const double length = vector.Magnitude();
  if (length < gp::Resolution())
    throw Standard_Failure("a direction cannot be told");
  return vector / length;
}

// Returns the normal of the section's plane that points ahead. If the section has no plane, the direction from the
// section before it to the one after it.
gp_Vec axisOf(const SectionRow& row)
{
  const std::optional<gp_Pln> plane = row.wire.IsNull() ? std::nullopt : planeOf(row.wire);
  if (!plane)
    return unit(row.ahead);
  const gp_Vec normal(plane->Axis().Direction());
  return normal.Dot(row.ahead) < 0 ? -normal : normal;
}

// How the direction of a side is changed at one of its ends to agree with the next side: made longer by the factor
// `pace`, turned along the section by `slide`, and corrected by a very small `shift`.
struct Turn
{
  double pace = 1, slide = 0;
  gp_Vec shift;
};

struct Side
{
  DerivativeAcrossRow direction;
  Turn start, end;

  gp_Vec directionAt(const RowPoint& at) const
  {
    const double from = 1 - at.share, to = at.share, slide = start.slide * from + end.slide * to;
    const gp_Vec own = direction(at) * (start.pace * from + end.pace * to) + start.shift * from + end.shift * to;
    return slide == 0 ? own : own + unit(at.along) * slide;
  }
};

RowPoint endOf(const Ribbon& ribbon, size_t row, double share)
{
  const Handle(Geom_BSplineCurve) curve = rowCurve(ribbon, row);
  RowPoint end{{}, {}, share};
  curve->D1(share == 0 ? curve->FirstParameter() : curve->LastParameter(), end.point, end.along);
  return end;
}

// Returns the area vector of a row, in the sense in which the ribbons run around it. The section may have been drawn
// the other way round.
gp_Vec areaWithin(const std::vector<Ribbon>& ribbons, size_t row)
{
  constexpr int kPlaces = 24;
  std::vector<gp_Pnt> points;
  for (const Ribbon& ribbon : ribbons)
  {
    const Handle(Geom_BSplineCurve) curve = rowCurve(ribbon, row);
    const double start = curve->FirstParameter(), length = curve->LastParameter() - start;
    for (int i = 0; i < kPlaces; ++i)
      points.push_back(curve->Value(start + length * i / kPlaces));
  }
  return areaVector(points);
}

// Makes two sides leave their common corner in the same direction. True if they did not do so before.
bool joinAtCorner(Side& before, const RowPoint& end, Side& after, const RowPoint& start)
{
  const gp_Vec one = before.direction(end), other = after.direction(start), apart = other - one;
  const double size = one.Magnitude() + other.Magnitude();
  const gp_Vec along = unit(end.along), onward = unit(start.along);
  const double cosine = along.Dot(onward), sine = 1 - cosine * cosine;
  if (sine < kParallel || apart.Magnitude() < kParallel * size)
  {
    if (apart.Magnitude() > kLargestKink * size)
      throw Standard_Failure("two sides leave a section in different ways where it has no corner");
    before.end.shift = apart / 2;
    after.start.shift = -apart / 2;
    return false;
  }
  // one + a along = other + b onward
  const double a = (apart.Dot(along) - cosine * apart.Dot(onward)) / sine,
               b = (cosine * apart.Dot(along) - apart.Dot(onward)) / sine;
  if ((one + along * a).IsEqual(other + onward * b, kRounding * size, kRounding))
  {
    before.end.slide = a;
    after.start.slide = b;
    return true;
  }
  // The direction of the line in which both surfaces intersect, with a length between those of the two directions.
  const gp_Vec normal = along.Crossed(one), next = onward.Crossed(other);
  gp_Vec common = unit(normal.Crossed(next));
  if (common.Dot(one + other) < 0)
    common.Reverse();
  const auto turnOf = [&](const gp_Vec& direction, const gp_Vec& line) {
    const gp_Vec across = direction - line * direction.Dot(line);
    Turn turn;
    turn.pace = common.Dot(across) / across.SquareMagnitude();
    turn.slide = common.Dot(line) - turn.pace * direction.Dot(line);
    return turn;
  };
  before.end = turnOf(one, along);
  after.start = turnOf(other, onward);
  const double whole = (before.end.pace + after.start.pace) / 2;
  if (!(before.end.pace > 0.05 * whole && after.start.pace > 0.05 * whole))
    throw Standard_Failure("the faces beside a section part at a corner");
  for (Turn* turn : {&before.end, &after.start})
  {
    turn->pace /= whole;
    turn->slide /= whole;
  }
  return true;
}

// Returns the directions in which a loft leaves a section that is a point: at the required angle, towards each point of
// the neighbouring section.
RowDerivative derivativeAtPoint(const Ribbon& ribbon, size_t index, const SectionRow& row, const gp_Vec& axis,
                                const gp_Vec& straight, double aside)
{
  RowDerivative derivative = rowDerivative(ribbon, index ? index - 1 : 1, 1, [&](const RowPoint& at) {
    const gp_Vec to(row.middle, at.point);
    return straight + unit(to - axis * to.Dot(axis)) * aside;
  });
  derivative.row = index;
  return derivative;
}

// Returns the derivatives of all sides, with the same direction on both sides of each corner, and whether any direction
// had to change for that.
std::pair<std::vector<RowDerivative>, bool> joinedDirections(const std::vector<Ribbon>& ribbons, size_t row,
                                                             std::vector<Side>& sides, const std::vector<Joint>& joints)
{
  bool turned = false;
  for (const auto& [before, after] : joints)
    if (joinAtCorner(sides[before], endOf(ribbons[before], row, 1), sides[after], endOf(ribbons[after], row, 0)))
      turned = true;
  std::vector<RowDerivative> derivatives;
  for (size_t i = 0; i < ribbons.size(); ++i)
    derivatives.push_back(
      rowDerivative(ribbons[i], row, 1, [&](const RowPoint& at) { return sides[i].directionAt(at); }));
  return {derivatives, turned};
}

}   // namespace

std::vector<std::vector<RowDerivative>> tangencyDerivatives(const std::vector<Ribbon>& ribbons, size_t index,
                                                            const SectionRow& row, double sign)
{
  const Tangency& tangency = *row.tangency;
  const double speed = tangency.strength;
  std::vector<std::vector<RowDerivative>> derivatives(ribbons.size());
  if (tangency.kind == Tangency::free)
    return derivatives;

  std::vector<Side> sides(ribbons.size());
  std::vector<std::vector<Neighbour>> beside(ribbons.size());
  if (tangency.kind == Tangency::smooth)
    for (size_t i = 0; i < ribbons.size(); ++i)
    {   // at a corner only the face beside this very side counts
      const Handle(Geom_BSplineCurve) curve = rowCurve(ribbons[i], index);
      const gp_Pnt middle =
        curve.IsNull() ? row.middle : curve->Value((curve->FirstParameter() + curve->LastParameter()) / 2);
      beside[i] = {nearestTo(tangency.neighbours, middle)};
      sides[i].direction = [=, &beside](const RowPoint& at) {
        return continuationAt(beside[i], at.point, at.along).direction * (sign * speed);
      };
    }
  else
  {
    const gp_Vec axis = axisOf(row);
    const double angle = tangency.kind == Tangency::perpendicular ? M_PI_2 : tangency.radians;
    const gp_Vec straight = axis * (std::sin(angle) * speed);
    const double aside = sign * std::cos(angle) * speed;
    if (row.wire.IsNull())
    {
      for (size_t i = 0; i < ribbons.size(); ++i)
        derivatives[i] = {derivativeAtPoint(ribbons[i], index, row, axis, straight, aside)};
      return derivatives;
    }
    const double side = isClosed(row.wire) && areaWithin(ribbons, index).Dot(axis) < 0 ? -1 : 1;
    for (Side& one : sides)
      one.direction = [=](const RowPoint& at) { return straight + unit(at.along.Crossed(axis)) * (side * aside); };
  }

  if (row.wire.IsNull())
  {   // a point has no corners at which directions could differ
    for (size_t i = 0; i < ribbons.size(); ++i)
      derivatives[i] = {rowDerivative(ribbons[i], index, 1, sides[i].direction)};
    return derivatives;
  }
  std::vector<Joint> joints;
  for (size_t i = isClosed(row.wire) ? 0 : 1; i < ribbons.size(); ++i)
    joints.emplace_back(i ? i - 1 : ribbons.size() - 1, i);
  const auto [joined, turned] = joinedDirections(ribbons, index, sides, joints);
  for (size_t i = 0; i < ribbons.size(); ++i)
  {
    derivatives[i].push_back(joined[i]);
    // At a corner there is no curvature that suits both neighbours.
    if (tangency.kind == Tangency::smooth && tangency.withCurvature && !turned)
      derivatives[i].push_back(rowDerivative(ribbons[i], index, 2, [&](const RowPoint& at) {
        const Continuation next = continuationAt(beside[i], at.point, at.along);
        return next.secondDerivativeAlong(next.direction * speed);
      }));
  }
  return derivatives;
}

std::vector<RowDerivative> extensionVectors(const std::vector<Ribbon>& ribbons,
                                            const std::vector<Neighbour>& neighbours, const std::vector<Joint>& joints,
                                            double distance)
{
  std::vector<Side> sides;
  for (const Neighbour& neighbour : neighbours)
    sides.push_back(
      {[=](const RowPoint& at) { return continuationAt({neighbour}, at.point, at.along).direction * distance; },
       {},
       {}});
  return joinedDirections(ribbons, 0, sides, joints).first;
}

}   // namespace kel
