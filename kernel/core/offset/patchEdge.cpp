/*
 * Finds where points must go to have given distances from several faces, and from that how an edge
 * between offset faces moves. A MovingFace turns its distance into a direction and a length at the
 * foot it finds on its surface; leastSquaresMove merges such conditions into one move, and
 * pointAtDistances repeats both until the point settles. PatchEdge builds a starting estimate from
 * the moves of its ends and a sideways correction, then refines it with that loop. The end moves
 * must be set before the first moveAt, which keeps the sideways correction and its results.
 */
#include "patchEdge.h"

#include "../planar.h"
#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../surf/splineFaces.h"
#include "../tolerances.h"

#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopoDS.hxx>
#include <gp.hxx>
#include <gp_Mat.hxx>
#include <math_Gauss.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

MovingFace::MovingFace(const TopoDS_Face& of, double by) : face(of), distance(by), plane(planeOf(of))
{
  BRepTools::UVBounds(face, bounds[0], bounds[1], bounds[2], bounds[3]);
  // distanceConditionAt takes a null spline to mean that plane has a value, so a face that is not
  // flat needs a spline.
  if (!plane)
    spline = splineSurfaceOf(face);
}

bool MovingFace::findSideEdges()
{
  for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    const int side =
      BRep_Tool::Degenerated(edge) || BRep_Tool::IsClosed(edge, face) ? -1 : parameterBoundOf(edge, face);
    // A second edge on the same bound, as when a side is split in two, fails here; a bound without
    // an edge fails at the end. After false, sides may be partly filled.
    if (side < 0 || !sides[size_t(side)].IsNull())
      return false;
    sides[size_t(side)] = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
  }
  return std::none_of(sides.begin(), sides.end(), [](const TopoDS_Edge& edge) { return edge.IsNull(); });
}

gp_Pnt2d MovingFace::placeAlong(const TopoDS_Edge& edge, double at) const
{
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(edge, face, first, last);
  return pcurve.IsNull() ? gp_Pnt2d() : pcurve->Value(at);
}

MoveCondition MovingFace::distanceConditionAt(const gp_XYZ& point, gp_Pnt2d& foot) const
{
  if (spline.IsNull())
  {
    // The foot stays as it was. With distance 2 and a point 0.5 above the plane, the length is
    // 1.5.
    const gp_XYZ normal = plane->Axis().Direction().XYZ();
    return {normal, distance - (point - plane->Location().XYZ()).Dot(normal)};
  }
  // The last ten steps run only if the first thirty have neither arrived nor stopped.
  constexpr int kMostSteps = 30, kLastSteps = 10;
  gp_Pnt place;
  gp_Vec du, dv, duu, dvv, duv;
  for (int step = 0; step < kMostSteps + kLastSteps; ++step)
  {
    spline->D2(foot.X(), foot.Y(), place, du, dv, duu, dvv, duv);
    const gp_Vec gap(point - place.XYZ());
    // If the surface is curved around the point nearly as tightly as the point is far away, the search arrives only with the second
    // derivatives. From farther away these would lead it astray, so they count in the last steps alone.
    const double bends = step < kMostSteps ? 0 : 1;
    // These are the terms of a Newton step for the least squared distance between point and
    // surface, solved as a 2 by 2 system.
    const double uu = du.SquareMagnitude() - bends * gap.Dot(duu), vv = dv.SquareMagnitude() - bends * gap.Dot(dvv),
                 uv = du.Dot(dv) - bends * gap.Dot(duv), u = gap.Dot(du), v = gap.Dot(dv), whole = uu * vv - uv * uv;
    // Without a positive definite system the step could lead to a saddle or divide by zero. The
    // negated test also stops on NaN.
    if (!(uu > 0 && whole > 0))
      break;
    const gp_XY move((u * vv - v * uv) / whole, (v * uu - u * uv) / whole);
    foot.SetXY(foot.XY() + move);
    // Parameter steps times derivative lengths give a length in space, so kArrived does not depend
    // on the parametrisation.
    if (std::abs(move.X()) * du.Magnitude() + std::abs(move.Y()) * dv.Magnitude() < kArrived)
      break;
  }
  const gp_Vec across = du.Crossed(dv) * (face.Orientation() == TopAbs_REVERSED ? -1 : 1);
  // Where the derivatives are parallel the direction is zero, and the condition then adds nothing
  // to leastSquaresMove.
  const gp_XYZ normal = across.Magnitude() > gp::Resolution() ? across.Normalized().XYZ() : gp_XYZ();
  return {normal, distance - (point - place.XYZ()).Dot(normal)};
}

bool MovingFace::isAtDistance(const gp_Pnt& point, gp_Pnt2d near, double tolerance) const
{
  return std::abs(distanceConditionAt(point.XYZ(), near).length) <= tolerance;
}

gp_XYZ leastSquaresMove(const std::vector<MoveCondition>& conditions, Damping damping)
{
  // The weight keeps the matrix invertible when fewer than three directions are independent, and
  // leaves the move near zero where no condition acts. One condition of length 1 gives about 0.999
  // with strong damping.
  const double weight = damping == Damping::weak ? 1e-6 : 1e-3;
  gp_Mat directions;
  directions.SetDiagonal(weight, weight, weight);
  gp_XYZ pull;
  for (const auto& [direction, length] : conditions)
  {
    directions += gp_Mat(direction * direction.X(), direction * direction.Y(), direction * direction.Z());
    pull += direction * length;
  }
  return pull * directions.Inverted();
}

gp_XYZ pointAtDistances(gp_XYZ point, std::vector<FootOnFace> feet, Damping damping)
{
  constexpr int kMostSteps = 60;
  // Misses are measured anew at each place, so damping slows the approach without shifting its
  // goal: 1 away from a single plane, 0.001 is left after one step. After sixty steps the point is
  // returned even if it has not settled.
  for (int step = 0; step < kMostSteps; ++step)
  {
    std::vector<MoveCondition> misses;
    for (FootOnFace& foot : feet)
      misses.push_back(foot.face->distanceConditionAt(point, foot.place));
    const gp_XYZ move = leastSquaresMove(misses, damping);
    point += move;
    if (move.Modulus() < kArrived)
      break;
  }
  return point;
}

struct PatchEdge::MovingPoint
{
  gp_XYZ point, along, sideways;   // unit vectors; `sideways` is perpendicular to the edge and lies between the faces
  std::vector<MoveCondition> conditions;
};

// The faces are kept as pointers and must outlive this object. At least one is needed, because
// front and back are read.
PatchEdge::PatchEdge(const TopoDS_Edge& edge, const std::vector<const MovingFace*>& faces)
  : m_edge(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD))), m_curve(m_edge), m_faces(faces)
{}

std::vector<MoveCondition> PatchEdge::conditionsAt(double at) const
{
  return movingPointAt(at).conditions;
}

std::vector<FootOnFace> PatchEdge::feetAt(double at) const
{
  std::vector<FootOnFace> feet;
  for (const MovingFace* face : m_faces)
    feet.push_back({face, face->placeAlong(m_edge, at)});
  return feet;
}

PatchEdge::MovingPoint PatchEdge::movingPointAt(double at) const
{
  // Compared with the sine of the angle between the normals, so about 11.5 degrees. Opposite
  // normals have a small sine too, hence the test of the dot product.
  constexpr double kAlmostSmooth = 0.2;
  const auto [point, tangent] = tangentAt(m_curve, at);
  const auto unit = [](const gp_XYZ& vector) {
    return vector.Modulus() > gp::Resolution() ? vector.Normalized() : gp_XYZ();
  };
  MovingPoint here{point.XYZ(), unit(tangent.XYZ()), {}, {}};
  for (FootOnFace& foot : feetAt(at))
    here.conditions.push_back(foot.face->distanceConditionAt(here.point, foot.place));
  // With a single face both are the same condition, and sideways lies in its tangent plane.
  const gp_XYZ one = here.conditions.front().direction, other = here.conditions.back().direction;
  here.sideways = unit(here.along.Crossed(one + other));
  // Almost tangent faces yield nearly the same condition twice. A third one keeps the move between their normals.
  if (one.CrossMagnitude(other) < kAlmostSmooth && one.Dot(other) > 0 &&
      m_faces.front()->distance == m_faces.back()->distance)
    here.conditions.push_back({here.sideways, 0});
  return here;
}

void PatchEdge::setEndMoves(const gp_XYZ& first, const gp_XYZ& last)
{
  const gp_XYZ moves[2] = {first, last};
  for (const size_t end : {0, 1})
  {
    MovingPoint here = movingPointAt(end == 0 ? m_curve.FirstParameter() : m_curve.LastParameter());
    m_endMovesAlong[end] = here.along.Dot(moves[end]);
    here.conditions.push_back({here.along, m_endMovesAlong[end]});
    // The rest that the conditions leave over is added back in estimatedPlaceAt, so the estimate
    // at each end is exactly the given move.
    m_unexplainedEndMoves[end] = moves[end] - leastSquaresMove(here.conditions);
  }
}

// Returns the estimated new place of a point of the edge, moved sideways as found by findSidewaysMoves().
gp_XYZ PatchEdge::estimatedPlaceAt(double at) const
{
  const double share = (at - m_curve.FirstParameter()) / (m_curve.LastParameter() - m_curve.FirstParameter());
  MovingPoint here = movingPointAt(at);
  here.conditions.push_back({here.along, m_endMovesAlong[0] * (1 - share) + m_endMovesAlong[1] * share});
  return here.point + leastSquaresMove(here.conditions) + m_unexplainedEndMoves[0] * (1 - share) +
         m_unexplainedEndMoves[1] * share + here.sideways * sidewaysMoveAt(share);
}

// Interpolates the sideways move by a cubic through the four stations around.
double PatchEdge::sidewaysMoveAt(double share) const
{
  const double place = share * kStations;
  // Share 0.5 gives place 16 and stations 15 to 18; share 1 gives stations 29 to 32. At a station
  // its own weight is 1 and the others vanish.
  const int before = std::clamp(int(place) - 1, 0, kStations - 3);
  double move = 0;
  for (int i = before; i < before + 4; ++i)
  {
    double weight = 1;
    for (int k = before; k < before + 4; ++k)
      if (k != i)
        weight *= (place - k) / (i - k);
    move += weight * m_sidewaysMoves[size_t(i)];
  }
  return move;
}

// Finds how far the stations move sideways: so that both faces have their distances there or, if these hardly depend on it, so that
// the moves change evenly.
void PatchEdge::findSidewaysMoves()
{
  constexpr int kRounds = 5;
  constexpr double kEven = 1e-4, kBend[] = {1, -2, 1};
  m_sidewaysMoves.assign(kStations + 1, 0);
  // The distances are not linear in the sideways moves, so each round solves for corrections to
  // the current ones.
  for (int round = 0; round < kRounds; ++round)
  {
    // Minimise the sum of squares of the differences between what both faces miss, and of the second differences of the sideways
    // moves.
    math_Matrix equations(0, kStations, 0, kStations, 0.);
    math_Vector pull(0, kStations, 0.), more(0, kStations, 0.);
    equations(0, 0) = equations(kStations, kStations) = 1;   // the ends stay
    // Corrections at the ends are zero, so their rows and columns are left out and the identity
    // entries remain.
    const auto add = [&](int row, int column, double value) {
      if (row > 0 && row < kStations && column > 0 && column < kStations)
        equations(row, column) += value;
    };
    for (int i = 1; i < kStations; ++i)
    {
      const double at = m_curve.FirstParameter() + (m_curve.LastParameter() - m_curve.FirstParameter()) * i / kStations;
      std::vector<FootOnFace> feet = feetAt(at);
      const gp_XYZ point = estimatedPlaceAt(at);
      const MoveCondition one = feet.front().face->distanceConditionAt(point, feet.front().place),
                          other = feet.back().face->distanceConditionAt(point, feet.back().place);
      // A sideways move s changes the difference of the two lengths by about -s * slope. At a
      // slope of 0.01 its square equals kEven; below that, evenness prevails.
      const double slope = (one.direction - other.direction).Dot(movingPointAt(at).sideways);
      add(i, i, slope * slope);
      pull(i) += slope * (one.length - other.length);
      // The bend already present goes to the right side, since the unknowns are corrections and
      // the total moves should be even.
      const double bend =
        m_sidewaysMoves[size_t(i) - 1] - 2 * m_sidewaysMoves[size_t(i)] + m_sidewaysMoves[size_t(i) + 1];
      for (const int k : {0, 1, 2})
      {
        pull(i + k - 1) -= kEven * kBend[k] * bend;
        for (const int l : {0, 1, 2})
          add(i + k - 1, i + l - 1, kEven * kBend[k] * kBend[l]);
      }
    }
    // Stations next to the ends have also written here; zero keeps the ends in place.
    pull(0) = pull(kStations) = 0;
    const math_Gauss solver(equations);
    // If the system cannot be solved, the moves of the earlier rounds stay.
    if (!solver.IsDone())
      return;
    solver.Solve(pull, more);
    for (int i = 1; i < kStations; ++i)
      m_sidewaysMoves[size_t(i)] += more(i);
  }
}

gp_XYZ PatchEdge::moveAt(double at)
{
  if (m_sidewaysMoves.empty())
    findSidewaysMoves();
  // Results are kept by exact parameter, so both faces get the identical move at the same place.
  const auto [known, isNew] = m_known.try_emplace(at);
  if (isNew)
    known->second = pointAtDistances(estimatedPlaceAt(at), feetAt(at), Damping::strong) - m_curve.Value(at).XYZ();
  return known->second;
}

}   // namespace kel
