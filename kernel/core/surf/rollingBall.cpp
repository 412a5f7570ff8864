#include "rollingBall.h"

#include "neighbour.h"
#include "pathFrames.h"
#include "skin.h"

#include "../shape/pcurves.h"
#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../shape/splines.h"
#include "../shape/wires.h"
#include "../tolerances.h"

#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>
#include <math_Gauss.hxx>
#include <math_Matrix.hxx>

#include <algorithm>

namespace kel {

namespace {

constexpr size_t kSteps = 120;   // least number of positions of the ball on its way around

// Where the ball touches both faces, by their parameters.
struct Touch
{
  gp_Pnt2d at[2];
};

// Makes a smoothly closed surface periodic, so that the ball can roll across its seam.
Handle(Geom_Surface) asPeriodic(const Handle(Geom_Surface) & surface)
{
  auto spline = Handle(Geom_BSplineSurface)::DownCast(surface);
  for (const int direction : {0, 1})
    if (!spline.IsNull() && !(direction ? spline->IsVPeriodic() : spline->IsUPeriodic()) &&
        closesSmoothly(spline, direction))
    {
      spline = Handle(Geom_BSplineSurface)::DownCast(spline->Copy());
      direction ? spline->SetVPeriodic() : spline->SetUPeriodic();
    }
  return spline.IsNull() ? surface : spline;
}

class Ball
{
public:
  explicit Ball(const IntersectionLoop& loop)
  {
    const TopoDS_Edge& edge = loop.edges.front();
    double first, last;
    const Handle(Geom_Curve) line = BRep_Tool::Curve(edge, first, last);
    const double middle = (first + last) / 2;
    gp_Vec into[2];
    for (const int side : {0, 1})
    {
      m_surfaces[side] = asPeriodic(BRep_Tool::Surface(loop.faces[side]));
      m_start.at[side] = BRep_Tool::CurveOnSurface(edge, loop.faces[side], first, last)->Value(middle);
      for (const TopoDS_Shape& use : entitiesOf(loop.faces[side], TopAbs_EDGE))
        if (use.IsSame(edge))
          into[side] = -continuationAt({{TopoDS::Edge(use), loop.faces[side]}}, line->Value(middle)).direction;
    }
    for (const int side : {0, 1})   // the ball lies on the side of the other face
      m_sides[side] = normalAt(side, m_start.at[side]).Dot(into[1 - side]) < 0 ? -1 : 1;
  }

  // Enlarges the ball from nothing to its radius in the middle of the first edge, and returns where it touches the
  // faces there.
  Touch grow(double radius)
  {
    constexpr int kSteps = 30;
    Touch touch = m_start;
    for (int i = 1; i <= kSteps; ++i)
    {
      for (const int side : {0, 1})
        m_offsets[side] = new Geom_OffsetSurface(m_surfaces[side], m_sides[side] * radius * i / kSteps);
      settle(touch);
    }
    return touch;
  }
  // Rolls the ball on by a length, and returns the direction in which it moves.
  gp_Vec roll(Touch& touch, double length) const
  {
    const TangentPlane planes[] = {tangentPlaneAt(*m_offsets[0], touch.at[0]),
                                   tangentPlaneAt(*m_offsets[1], touch.at[1])};
    const gp_Vec direction = planes[0].normal().Crossed(planes[1].normal());
    if (direction.Magnitude() < gp::Resolution())
      throw Standard_Failure("the surfaces do not hold the ball");
    const gp_Vec step = direction.Normalized() * length;
    for (const int side : {0, 1})
    {
      const auto& [centre, u, v] = planes[side];
      const double uu = u.Dot(u), uv = u.Dot(v), vv = v.Dot(v), along = step.Dot(u), across = step.Dot(v),
                   determinant = uu * vv - uv * uv;
      touch.at[side].SetX(touch.at[side].X() + (along * vv - across * uv) / determinant);
      touch.at[side].SetY(touch.at[side].Y() + (across * uu - along * uv) / determinant);
    }
    settle(touch);
    return direction.Normalized();
  }

  gp_Pnt centreAt(const Touch& touch) const { return m_offsets[0]->Value(touch.at[0].X(), touch.at[0].Y()); }
  gp_Pnt placeOf(const Touch& touch, int side) const
  {
    return m_surfaces[side]->Value(touch.at[side].X(), touch.at[side].Y());
  }
  // Returns `place`, shifted by whole periods of the surface to lie near `other`.
  gp_Pnt2d shiftToPeriodNear(int side, const gp_Pnt2d& place, const gp_Pnt2d& other) const
  {
    return place.Translated(periodsBetween(m_surfaces[side], place, other));
  }
  // Returns a face on the whole surface on which the ball rolls.
  TopoDS_Face ground(int side) const
  {
    TopoDS_Face face;
    BRep_Builder().MakeFace(face, m_surfaces[side], Precision::Confusion());
    return face;
  }

private:
  gp_Vec normalAt(int side, const gp_Pnt2d& at) const { return tangentPlaneAt(*m_surfaces[side], at).normal(); }

  // Moves the ball to where it touches both surfaces, with the smallest change of the parameters: its centre must lie
  // on the offsets of both.
  void settle(Touch& touch) const
  {
    for (int round = 0; round < 20; ++round)
    {
      const TangentPlane one = tangentPlaneAt(*m_offsets[0], touch.at[0]),
                         other = tangentPlaneAt(*m_offsets[1], touch.at[1]);
      const gp_Vec gap(one.point, other.point);
      if (gap.Magnitude() < kArrived)
        return;
      const gp_Vec columns[] = {one.du, one.dv, -other.du, -other.dv};
      math_Matrix squares(1, 3, 1, 3, 0);
      math_Vector wanted(1, 3), solved(1, 3);
      for (int i = 1; i <= 3; ++i)
      {
        wanted(i) = gap.Coord(i);
        for (int j = 1; j <= 3; ++j)
          for (const gp_Vec& column : columns)
            squares(i, j) += column.Coord(i) * column.Coord(j);
      }
      const math_Gauss solver(squares, kLeastPivot);
      if (!solver.IsDone())
        break;
      solver.Solve(wanted, solved);
      const gp_Vec weights(solved(1), solved(2), solved(3));
      for (const int side : {0, 1})
        touch.at[side].Translate({columns[2 * side].Dot(weights), columns[2 * side + 1].Dot(weights)});
    }
    throw Standard_Failure("the ball does not touch both surfaces");
  }

  Handle(Geom_Surface) m_surfaces[2], m_offsets[2];
  int m_sides[2] = {1, 1};
  Touch m_start;
};

// Returns the positions of the ball on its way along the intersection. The first one is repeated at the end.
std::vector<Touch> pathOf(const Ball& ball, const Touch& first, double step)
{
  std::vector<Touch> touches = {first};
  const gp_Pnt start = ball.centreAt(first);
  Touch next = first;
  while (touches.size() < 20 * kSteps)
  {
    const gp_Vec direction = ball.roll(next, step);
    const gp_Pnt centre = ball.centreAt(next);
    if (touches.size() > 2 && centre.Distance(start) < 1.2 * step && gp_Vec(centre, start).Dot(direction) < 0.5 * step)
    {
      Touch& last = touches.emplace_back(first);
      for (const int side : {0, 1})
        last.at[side] = ball.shiftToPeriodNear(side, last.at[side], next.at[side]);
      return touches;
    }
    touches.push_back(next);
  }
  throw Standard_Failure("the ball does not come back to where it started");
}

}   // namespace

RolledFillet makeRolledFillet(const IntersectionLoop& loop, double radius)
{
  Ball ball(loop);
  const Touch first = ball.grow(radius);
  const double step = lengthOf(loop.edges) / kSteps;
  std::vector<Touch> touches = pathOf(ball, first, step);
  if (touches.size() < kSteps)   // the path of the ball is shorter than the intersection
    touches = pathOf(ball, first, step * double(touches.size()) / kSteps);
  if (touches.size() < kSteps / 4)   // the ball has turned back in a narrow bend
    throw Standard_Failure("the radius does not fit between the surfaces");
  for (const int side : {0, 1})
  {
    BRepTopAdaptor_FClass2d inside(loop.faces[side], Precision::Confusion());
    double low[2], high[2];
    BRepTools::UVBounds(loop.faces[side], low[0], high[0], low[1], high[1]);
    const gp_Pnt2d middle((low[0] + high[0]) / 2, (low[1] + high[1]) / 2);
    if (std::any_of(touches.begin(), touches.end(), [&](const Touch& touch) {
          return inside.Perform(ball.shiftToPeriodNear(side, touch.at[side], middle)) != TopAbs_IN;
        }))
      throw Standard_Failure("the radius does not fit between the surfaces");
  }

  RolledFillet result;
  Ribbon arcs{2, clampedKnots({0, 1}, 2), {}};
  std::vector<double> lengths = {0};
  for (size_t i = 0; i < touches.size(); ++i)
  {
    const gp_Pnt centre = ball.centreAt(touches[i]),
                 ends[] = {ball.placeOf(touches[i], 0), ball.placeOf(touches[i], 1)};
    const gp_XYZ half = (ends[0].XYZ() + ends[1].XYZ()) / 2 - centre.XYZ();
    const double weight = half.Modulus() / radius;   // the cosine of half the angle
    constexpr double kHalfTurn = 1e-3;
    if (!(weight > kHalfTurn))
      throw Standard_Failure("the ball touches the surfaces on opposite sides");
    const gp_XYZ tip = centre.XYZ() + half / (weight * weight);
    arcs.rows.push_back({{ends[0].XYZ(), 1}, {tip * weight, weight}, {ends[1].XYZ(), 1}});
    if (i > 0)
      lengths.push_back(lengths.back() + centre.Distance(ball.centreAt(touches[i - 1])));
    else
      for (const int side : {0, 1})
        result.below[side] = ends[side].Translated(gp_Vec(ends[side], tip).Normalized() * (0.01 * radius));
  }
  result.surface = surfaceThrough(arcs, lengths, {}, true);
  result.surface->ExchangeUV();
  for (const int side : {0, 1})
  {
    std::vector<gp_Pnt2d> places;
    for (const Touch& touch : touches)
      places.push_back(touch.at[side]);
    result.rails[side] = edgeOnFace(ball.ground(side), places);
    if (result.rails[side].IsNull())
      throw Standard_Failure("the ball leaves no line on a surface");
  }
  return result;
}

}   // namespace kel
