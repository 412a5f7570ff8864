#include "extents.h"

#include "bisection.h"
#include "mesh/steps.h"
#include "shape/shapes.h"
#include "spans.h"
#include "tolerances.h"

#include "../shape/facePatch.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBndLib.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace kel {
namespace {

constexpr int kSteps = 8;   // samples in each smooth piece; two extrema between neighbouring samples are overlooked

// How far a body reaches along one direction.
struct Stretch
{
  gp_Vec direction;
  double low = INFINITY, high = -INFINITY;

  double along(const gp_XYZ& point) const { return direction.XYZ().Dot(point); }
  void add(const gp_Pnt& point)
  {
    const double value = along(point.XYZ());
    low = std::min(low, value);
    high = std::max(high, value);
  }
};

void addConic(Stretch& reach, const gp_Ax2& axes, double major, double minor, const BRepAdaptor_Curve& curve)
{
  const double first = curve.FirstParameter(), last = curve.LastParameter();
  double t = std::atan2(minor * reach.direction.Dot(axes.YDirection()), major * reach.direction.Dot(axes.XDirection()));
  for (t += M_PI * std::ceil((first - t) / M_PI); t < last; t += M_PI)
    reach.add(curve.Value(t));
}

// Adds the extrema of a curve in the given direction. The derivative changes its sign at an extremum, which is then found by
// bisection. All points that are evaluated on the way are added too, so an extremum that coincides with a sample is not lost.
void addExtrema(Stretch& reach, const BRepAdaptor_Curve& curve)
{
  const auto slope = [&](double t) {
    const auto [point, tangent] = tangentAt(curve, t);
    reach.add(point);
    const double rise = reach.direction.Dot(tangent);
    // A curve perpendicular to the direction has no extrema.
    return std::abs(rise) > kRounding * tangent.Magnitude() ? rise : 0;
  };
  const std::vector<double> bounds = spansOf(curve);
  for (size_t piece = 1; piece < bounds.size(); ++piece)
  {
    const double from = bounds[piece - 1], step = (bounds[piece] - from) / kSteps;
    reach.add(curve.Value(from));
    double before = slope(from + step * kSameShare);
    for (int i = 1; i <= kSteps; ++i)
    {
      const double a = from + step * (i - 1), b = a + step;
      const double after = slope(i < kSteps ? b : b - step * kSameShare);
      if (before * after < 0)
        bisected(
          a, b, [&](double t) { return slope(t) * before > 0; }, 40);
      before = after;
    }
  }
}

void addEdge(std::vector<Stretch>& reaches, const TopoDS_Edge& edge)
{
  if (BRep_Tool::Degenerated(edge))
    return;   // its vertex has been added already
  const BRepAdaptor_Curve curve(edge);
  for (Stretch& reach : reaches)
  {
    reach.add(curve.Value(curve.FirstParameter()));
    reach.add(curve.Value(curve.LastParameter()));
    if (curve.GetType() == GeomAbs_Circle)
      addConic(reach, curve.Circle().Position(), curve.Circle().Radius(), curve.Circle().Radius(), curve);
    else if (curve.GetType() == GeomAbs_Ellipse)
      addConic(reach, curve.Ellipse().Position(), curve.Ellipse().MajorRadius(), curve.Ellipse().MinorRadius(), curve);
    else if (curve.GetType() != GeomAbs_Line)
      addExtrema(reach, curve);
  }
}

// Moves (u, v) to a local maximum (`side` 1) or minimum (-1) of the surface in the given direction.
void climb(const Stretch& reach, const FacePatch& patch, double side, double& u, double& v)
{
  const gp_Vec up = reach.direction * side;
  double damping = 0;
  gp_Pnt point;
  gp_Vec du, dv, duu, dvv, duv;
  patch.surface().D2(u, v, point, du, dv, duu, dvv, duv);
  double height = up.XYZ().Dot(point.XYZ());
  constexpr double kLeastDamping = 1e-3;   // relative to the second derivatives
  for (int step = 0; step < 50; ++step)
  {
    const double gu = up.Dot(du), gv = up.Dot(dv);
    const double scale = std::abs(up.Dot(duu)) + std::abs(up.Dot(dvv)) + std::abs(up.Dot(duv));
    // Take Newton's step, with as much damping as is needed to get higher.
    const double a = -up.Dot(duu) + damping, b = -up.Dot(duv), c = -up.Dot(dvv) + damping, det = a * c - b * b;
    if (!(a > 0 && det > kLeastPivot * scale * scale))
    {
      damping = std::max(damping * 4, kLeastDamping * scale + gp::Resolution());
      if (damping > 1e6 * scale + 1)
        return;
      continue;
    }
    const double nextU = std::clamp(u + (c * gu - b * gv) / det, patch.uFirst(), patch.uLast());
    const double nextV = std::clamp(v + (a * gv - b * gu) / det, patch.vFirst(), patch.vLast());
    patch.surface().D0(nextU, nextV, point);
    const double next = up.XYZ().Dot(point.XYZ());
    if (next < height)
    {
      damping = std::max(damping * 4, kLeastDamping * scale + gp::Resolution());
      continue;
    }
    const bool arrived = next - height <= 4 * std::numeric_limits<double>::epsilon() * (std::abs(height) + 1) ||
                         (nextU == u && nextV == v);
    u = nextU;
    v = nextV;
    height = next;
    if (arrived)
      return;
    damping /= 10;
    patch.surface().D2(u, v, point, du, dv, duu, dvv, duv);
  }
}

bool sticksOut(const Bnd_Box& box, const Stretch& reach)
{
  const gp_XYZ low = box.CornerMin().XYZ(), high = box.CornerMax().XYZ();
  const gp_XYZ middle = (low + high) / 2, half = (high - low) / 2;
  double across = 0;
  for (int i = 1; i <= 3; ++i)
    across += half.Coord(i) * std::abs(reach.direction.Coord(i));
  return reach.along(middle) + across > reach.high || reach.along(middle) - across < reach.low;
}

// Adds the extrema of a torus. Its normal is parallel to the direction at four places, two on each side of the axis.
void addExtrema(Stretch& reach, const FacePatch& patch, const gp_Ax3& axes)
{
  const double x = reach.direction.Dot(axes.XDirection()), y = reach.direction.Dot(axes.YDirection()),
               up = reach.direction.Dot(axes.Direction());
  for (const double side : {1.0, -1.0})
    for (const double end : {1.0, -1.0})
    {
      double u = std::atan2(side * y, side * x), v = std::atan2(end * up, end * side * std::hypot(x, y));
      const double value = reach.along(patch.surface().Value(u, v).XYZ());
      if ((value > reach.high || value < reach.low) && patch.wrap(u, v) && patch.contains({u, v}))
        reach.add(patch.surface().Value(u, v));
    }
}

// Adds the extrema that a face has within its loops.
void addSummits(std::vector<Stretch>& reaches, const TopoDS_Face& face)
{
  Bnd_Box box;
  BRepBndLib::Add(face, box, false);
  // The engine's box may be smaller than the face.
  constexpr double kBoxSlack = 0.05;
  if (!box.IsVoid() && !box.IsOpen())
    box.Enlarge(kBoxSlack * std::sqrt(box.SquareExtent()));
  std::vector<Stretch*> shorter;
  for (Stretch& reach : reaches)
    if (box.IsVoid() || box.IsOpen() || sticksOut(box, reach))
      shorter.push_back(&reach);
  if (shorter.empty())
    return;

  const FacePatch patch(face);
  const std::vector<double> us = patch.samples(true, kSteps), vs = patch.samples(false, kSteps);
  const int rows = int(us.size()), columns = int(vs.size());
  std::vector<gp_XYZ> points;
  for (double u : us)
    for (double v : vs)
      points.push_back(patch.surface().Value(u, v).XYZ());
  for (Stretch* const longest : shorter)
    for (double side : {1.0, -1.0})
    {
      Stretch& reach = *longest;
      const auto height = [&](int i, int j) { return side * reach.along(points[i * columns + j]); };
      // A ridge may run between the samples, so that its highest point lies beside a sample that is not the highest around. A
      // parabola through three evenly spaced samples rises above the middle one by at most an eighth of their second difference;
      // this allows for twice that.
      const auto mayRise = [&](int i, int j, int di, int dj) {
        const bool starts = i < di || j < dj, ends = i + di >= rows || j + dj >= columns;
        const double here = height(i, j), after = ends ? height(i - di, j - dj) : height(i + di, j + dj),
                     before = starts ? after : height(i - di, j - dj);
        return here >= before && here >= after &&
               here + (2 * here - before - after) / 4 > (side > 0 ? reach.high : -reach.low);
      };
      for (int i = 0; i < rows; ++i)
        for (int j = 0; j < columns; ++j)
        {
          bool top = true;
          for (int k = std::max(i - 1, 0); k <= std::min(i + 1, rows - 1) && top; ++k)
            for (int l = std::max(j - 1, 0); l <= std::min(j + 1, columns - 1) && top; ++l)
            {
              // Of neighbours that are equally high only the first is used. But all samples at a pole are used, because the search
              // leaves it in a different direction from each.
              const gp_XYZ &here = points[i * columns + j], &there = points[k * columns + l];
              top = height(k, l) < height(i, j) ||
                    (height(k, l) == height(i, j) && k * columns + l >= i * columns + j) ||
                    (here - there).Modulus() <= Precision::Confusion();
            }
          if (!top && !mayRise(i, j, 1, 0) && !mayRise(i, j, 0, 1))
            continue;
          double u = us[i], v = vs[j];
          climb(reach, patch, side, u, v);
          const auto [point, du, dv] = tangentPlaneAt(patch.surface(), u, v);
          // A place at the end of a parameter range counts only if the surface is level there. Otherwise the face rises further up
          // to its border, which has been added already. Within the range the derivative need not be zero, because the surface may
          // have a crease.
          const auto isTop = [&](const gp_Vec& way, double param, double first, double last) {
            return (param > first && param < last) ||
                   std::abs(reach.direction.Dot(way)) <= kSmoothAngle * way.Magnitude();
          };
          const double value = reach.along(point.XYZ());
          if ((value > reach.high || value < reach.low) && isTop(du, u, patch.uFirst(), patch.uLast()) &&
              isTop(dv, v, patch.vFirst(), patch.vLast()) && patch.contains({u, v}))
            reach.add(point);
        }
    }
}

void addFace(std::vector<Stretch>& reaches, const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face, false);
  if (isStraightAlong(surface, false))
    return;   // a ruled face reaches farthest on its edges
  if (surface.GetType() != GeomAbs_Torus)
    return addSummits(reaches, face);
  const FacePatch patch(face);   // the engine's box of a part of a torus may be far too small
  for (Stretch& reach : reaches)
    addExtrema(reach, patch, surface.Torus().Position());
}

void addAll(std::vector<Stretch>& reaches, const TopoDS_Shape& shape)
{
  for (const TopoDS_Shape& vertex : entitiesOf(shape, TopAbs_VERTEX))
    for (Stretch& reach : reaches)
      reach.add(BRep_Tool::Pnt(TopoDS::Vertex(vertex)));
  for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE))
    addEdge(reaches, TopoDS::Edge(edge));
  for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
    addFace(reaches, TopoDS::Face(face));
}

}   // namespace

Extents extentsOf(const TopoDS_Shape& shape, const gp_GTrsf& frame)
{
  std::vector<Stretch> reaches;
  for (int axis = 1; axis <= 3; ++axis)
    reaches.push_back({gp_Vec(frame.Value(axis, 1), frame.Value(axis, 2), frame.Value(axis, 3))});
  addAll(reaches, shape);
  Extents extents;
  for (int axis = 1; axis <= 3; ++axis)
  {
    extents.low.SetCoord(axis, reaches[size_t(axis) - 1].low + frame.Value(axis, 4));
    extents.high.SetCoord(axis, reaches[size_t(axis) - 1].high + frame.Value(axis, 4));
  }
  return extents;
}

Reach reachFromPlane(const gp_Pln& plane, const TopoDS_Shape& shape)
{
  std::vector<Stretch> stretch = {{plane.Axis().Direction()}};
  addAll(stretch, shape);
  const double height = stretch[0].along(plane.Location().XYZ());
  return {stretch[0].high - height, height - stretch[0].low};
}

}   // namespace kel
