#include "dome.h"

#include "region.h"
#include "spans.h"
#include "wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <gp_Ax3.hxx>

#include <algorithm>
#include <cmath>
#include <map>

namespace kel {

namespace {

constexpr int kSteps = 16;

// An outline seen from above: its middle, about half of its length and width, and how far out a smooth one runs in each
// direction.
struct Plan
{
  gp_Ax3 axes;
  double length = 1, width = 1;
  std::map<double, double> reaches;   // by angle, as parts of the ellipse of that size

  // Where a place lies in it, in lengths and widths.
  gp_XY at(const gp_Pnt& point) const
  {
    const gp_Vec to(axes.Location(), point);
    return {to.Dot(axes.XDirection()) / length, to.Dot(axes.YDirection()) / width};
  }
  double reachAt(double angle) const
  {
    if (reaches.empty())
      return 1;
    const auto next = reaches.lower_bound(angle);
    const auto& [to, last] = next == reaches.end() ? *reaches.begin() : *next;
    const auto& [from, first] = next == reaches.begin() ? *reaches.rbegin() : *std::prev(next);
    const auto turn = [](double by) { return by < 0 ? by + 2 * M_PI : by; };
    const double whole = turn(to - from);
    return first + (whole > 0 ? turn(angle - from) / whole : 0) * (last - first);
  }
};

// Points with the length of outline that each stands for.
std::vector<std::pair<gp_Pnt, double>> along(const TopoDS_Wire& outline)
{
  std::vector<std::pair<gp_Pnt, double>> places;
  for (const TopoDS_Edge& edge : edgesAlong(outline))
  {
    const BRepAdaptor_Curve curve(edge);
    const std::vector<double> params = alongSpans(curve, kSteps);
    for (size_t i = 1; i < params.size(); i++)
    {
      const gp_Pnt from = curve.Value(params[i - 1]), to = curve.Value(params[i]);
      const double length = from.Distance(to);
      places.emplace_back(from, length / 6);
      places.emplace_back(curve.Value((params[i - 1] + params[i]) / 2), length * 2 / 3);
      places.emplace_back(to, length / 6);
    }
  }
  return places;
}

Plan planOf(const TopoDS_Wire& outline, const std::vector<std::pair<gp_Pnt, double>>& places)
{
  const gp_Vec up = areaVector(outline);
  gp_XYZ sum;
  double whole = 0;
  for (const auto& [point, length] : places)
  {
    sum += point.XYZ() * length;
    whole += length;
  }
  if (!(whole > 0) || up.Magnitude() < gp::Resolution())
    throw Standard_Failure("the boundary encloses nothing");
  Plan plan;
  plan.axes = gp_Ax3(sum / whole, gp_Dir(up));

  double xx = 0, xy = 0, yy = 0;
  for (const auto& [point, length] : places)
  {
    const gp_XY at = plan.at(point);
    xx += at.X() * at.X() * length / whole;
    xy += at.X() * at.Y() * length / whole;
    yy += at.Y() * at.Y() * length / whole;
  }
  const double middle = (xx + yy) / 2, apart = std::hypot((xx - yy) / 2, xy);
  if (!(middle - apart > 1e-9 * middle))
    throw Standard_Failure("the boundary encloses nothing");
  plan.axes.Rotate(plan.axes.Axis(), std::atan2(2 * xy, xx - yy) / 2);
  plan.length = std::sqrt(2 * (middle + apart));   // exact for a circle
  plan.width = std::sqrt(2 * (middle - apart));

  // Corners, and places behind one another as seen from the middle, leave only the ellipse.
  constexpr double kCorner = 0.8;   // radians
  bool turns[2] = {}, hasCorners = false;
  gp_XY last = plan.at(places.back().first);
  gp_Vec way;
  for (size_t i = 0; i <= places.size(); i++)
  {
    const gp_Pnt& point = places[i % places.size()].first;
    const gp_Vec step(places[(i + places.size() - 1) % places.size()].first, point);
    const gp_XY at = plan.at(point);
    if (step.Magnitude() > Precision::Confusion())
    {
      turns[(last ^ at) > 0] = true;
      hasCorners = hasCorners || (way.Magnitude() > 0 && way.Angle(step) > kCorner);
      way = step;
    }
    plan.reaches[std::atan2(at.Y(), at.X())] = at.Modulus();
    last = at;
  }
  if (hasCorners || (turns[0] && turns[1]))
    plan.reaches.clear();
  return plan;
}

}   // namespace

Handle(Geom_Surface) domeOver(const TopoDS_Wire& outline, const std::vector<PatchBorder>& borders, double bulge)
{
  const std::vector<std::pair<gp_Pnt, double>> places = along(outline);
  const Plan plan = planOf(outline, places);

  // How steeply the neighbours are left, on an average: 0 inward, a right angle straight up.
  double up = 0, inward = 0;
  for (const PatchBorder& border : borders)
  {
    if (border.neighbours.empty())
      continue;
    const BRepAdaptor_Curve curve(border.edge);
    const std::vector<double> params = alongSpans(curve, kSteps);
    for (size_t i = 1; i < params.size(); i++)
    {
      const gp_Pnt from = curve.Value(params[i - 1]), to = curve.Value(params[i]),
                   point = curve.Value((params[i - 1] + params[i]) / 2);
      const gp_Vec way = beyond(border.neighbours, point).direction * from.Distance(to);
      const gp_XY at = plan.at(point);
      const gp_Vec outward =
        gp_Vec(plan.axes.XDirection()) * at.X() * plan.width + gp_Vec(plan.axes.YDirection()) * at.Y() * plan.length;
      up += way.Dot(plan.axes.Direction());
      if (outward.Magnitude() > gp::Resolution())
        inward -= way.Dot(outward.Normalized());
    }
  }

  // A part of a ball, laid out from its top so that it has neither seam nor pole, and stretched over the outline: not at
  // the top, and fully where it meets the neighbours, so that it leaves them as steeply as before.
  constexpr double kSteepest = 2;
  const double lean = std::min(std::tan(std::atan2(std::abs(up), inward) / 2), kSteepest);
  const double height = (up < 0 ? -1 : 1) * (0.5 + bulge) * (plan.length + plan.width) / 2;
  double reach = 1.6;
  if (plan.reaches.empty())
    for (const auto& place : places)
      reach = std::max(reach, 1.3 * plan.at(place.first).Modulus());
  TColgp_Array2OfPnt points(1, kSteps + 1, 1, kSteps + 1);
  for (int i = 0; i <= kSteps; i++)
    for (int j = 0; j <= kSteps; j++)
    {
      const double x = reach * (2.0 * i / kSteps - 1), y = reach * (2.0 * j / kSteps - 1);
      const double far = x * x + y * y, shrink = 1 + lean * lean * far, out = std::min(std::sqrt(far), 1.),
                   stretch = 1 + (plan.reachAt(std::atan2(y, x)) - 1) * out * out * (3 - 2 * out),
                   wide = stretch * (1 + lean * lean) / shrink;
      points(i + 1, j + 1) =
        plan.axes.Location().Translated(gp_Vec(plan.axes.XDirection()) * (x * wide * plan.length) +
                                        gp_Vec(plan.axes.YDirection()) * (y * wide * plan.width) +
                                        gp_Vec(plan.axes.Direction()) * (lean * (1 - far) / shrink * height));
    }
  GeomAPI_PointsToBSplineSurface through;
  through.Interpolate(points);
  return Handle(Geom_Surface)(through.Surface());
}

}   // namespace kel
