/*
 * Measures how far points are from where the moved faces should pass, and brings points to where
 * several faces agree. For a plane the miss follows directly; on a spline the nearest foot is
 * searched first. Each miss is a condition along a normal, `moveBy` joins such conditions into one
 * move by least squares, and `settled` repeats both until the point hardly moves.
 */
#include "patchEdge.h"

#include "../planar.h"
#include "../shape/shapes.h"
#include "../surf/splineFaces.h"
#include "../surf/splineSurfaces.h"
#include "../tolerances.h"

#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopoDS.hxx>
#include <gp_Mat.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

PatchGround::PatchGround(const TopoDS_Face& of, double moves) : face(of), distance(moves), spline(splineUnder(of))
{
  BRepTools::UVBounds(face, bounds[0], bounds[1], bounds[2], bounds[3]);
  if (spline.IsNull())
    plane = planeOf(face);
}

// To be called once: a side that is already taken counts as a second edge at the same bound and
// gives false. Seams and edges without length are refused too.
bool PatchGround::takeSides()
{
  for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    const int side = BRep_Tool::Degenerated(edge) || BRep_Tool::IsClosed(edge, face) ? -1 : boundOf(edge, face);
    if (side < 0 || !sides[size_t(side)].IsNull())
      return false;
    sides[size_t(side)] = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
  }
  return std::none_of(sides.begin(), sides.end(), [](const TopoDS_Edge& edge) { return edge.IsNull(); });
}

gp_Pnt2d PatchGround::placeOn(const TopoDS_Edge& edge, double at) const
{
  double first = 0, last = 0;
  const Handle(Geom2d_Curve) way = BRep_Tool::CurveOnSurface(edge, face, first, last);
  // Flat faces may have no curve in their parameters. The origin does for them, since the search
  // on a plane ignores the foot.
  return way.IsNull() ? gp_Pnt2d() : way->Value(at);
}

Condition PatchGround::missAt(const gp_XYZ& point, gp_Pnt2d& foot) const
{
  if (spline.IsNull())
  {
    const gp_XYZ normal = plane->Axis().Direction().XYZ();
    // A point 0.5 above the plane with a distance of 2 has 1.5 still to go.
    return {normal, distance - (point - plane->Location().XYZ()).Dot(normal)};
  }
  constexpr int kMostSteps = 30, kLastSteps = 10;
  gp_Pnt place;
  gp_Vec du, dv, duu, dvv, duv;
  for (int step = 0; step < kMostSteps + kLastSteps; step++)
  {
    spline->D2(foot.X(), foot.Y(), place, du, dv, duu, dvv, duv);
    const gp_Vec gap(point - place.XYZ());
    // Where the surface bends around the point nearly as tightly as that is far, it takes its bends to arrive. From farther away
    // they would lead astray.
    const double bends = step < kMostSteps ? 0 : 1;
    const double uu = du.SquareMagnitude() - bends * gap.Dot(duu), vv = dv.SquareMagnitude() - bends * gap.Dot(dvv),
                 uv = du.Dot(dv) - bends * gap.Dot(duv), u = gap.Dot(du), v = gap.Dot(dv), whole = uu * vv - uv * uv;
    // Without a clear minimum to step to, the foot stays at the last place reached.
    if (!(uu > 0 && whole > 0))
      break;
    const gp_XY move((u * vv - v * uv) / whole, (v * uu - u * uv) / whole);
    foot.SetXY(foot.XY() + move);
    if (std::abs(move.X()) * du.Magnitude() + std::abs(move.Y()) * dv.Magnitude() < kArrived)
      break;
  }
  const gp_Vec across = du.Crossed(dv) * (face.Orientation() == TopAbs_REVERSED ? -1 : 1);
  // Where the surface has no normal the direction is zero, and the condition pulls nowhere in
  // `moveBy`.
  const gp_XYZ normal = across.Magnitude() > gp::Resolution() ? across.Normalized().XYZ() : gp_XYZ();
  return {normal, distance - (point - place.XYZ()).Dot(normal)};
}

bool PatchGround::isAtDistance(const gp_Pnt& point, gp_Pnt2d near, double most) const
{
  return std::abs(missAt(point.XYZ(), near).length) <= most;
}

gp_XYZ moveBy(const std::vector<Condition>& conditions, Aside aside)
{
  // Keeps the matrix invertible even with no conditions, and leaves directions that none speaks of
  // unmoved. Two normals 0.01 to either side of each other's middle add only 0.0002 across it:
  // with 1e-3 a step goes a sixth of the way there, with 1e-6 nearly all of it.
  const double calm = aside == Aside::free ? 1e-6 : 1e-3;
  gp_Mat directions;
  directions.SetDiagonal(calm, calm, calm);
  gp_XYZ pull;
  for (const auto& [way, length] : conditions)
  {
    directions += gp_Mat(way * way.X(), way * way.Y(), way * way.Z());
    pull += way * length;
  }
  return pull * directions.Inverted();
}

gp_XYZ settled(gp_XYZ point, std::vector<PatchSeat> seats, Aside aside)
{
  constexpr int kMostSteps = 60;
  for (int step = 0; step < kMostSteps; step++)
  {
    std::vector<Condition> misses;
    // Each seat keeps its foot, so the next search starts where the last one ended. Running out of
    // steps is not reported; callers have to measure the result.
    for (PatchSeat& seat : seats)
      misses.push_back(seat.ground->missAt(point, seat.foot));
    const gp_XYZ move = moveBy(misses, aside);
    point += move;
    if (move.Modulus() < kArrived)
      break;
  }
  return point;
}

}   // namespace kel
