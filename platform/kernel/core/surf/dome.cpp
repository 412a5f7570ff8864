#include "dome.h"

#include "region.h"
#include "spans.h"
#include "wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Standard_Failure.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <gp_Ax3.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr int kSteps = 16;

// An outline seen from above: its middle, and half of its length and width.
struct Plan
{
  gp_Ax3 axes;
  double length = 0, width = 0;

  // Where a place lies in it, in lengths and widths.
  gp_XY at(const gp_Pnt& point) const
  {
    const gp_Vec to(axes.Location(), point);
    return {to.Dot(axes.XDirection()) / length, to.Dot(axes.YDirection()) / width};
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
  Plan plan{gp_Ax3(sum / whole, gp_Dir(up)), 1, 1};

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

  // A part of a ball, laid out from its top so that it has neither seam nor pole, and stretched over the outline.
  constexpr double kSteepest = 2;
  const double lean = std::min(std::tan(std::atan2(std::abs(up), inward) / 2), kSteepest);
  const double height = (up < 0 ? -1 : 1) * (0.5 + bulge) * (plan.length + plan.width) / 2;
  double reach = 1.6;
  for (const auto& place : places)
    reach = std::max(reach, 1.3 * plan.at(place.first).Modulus());
  TColgp_Array2OfPnt points(1, kSteps + 1, 1, kSteps + 1);
  for (int i = 0; i <= kSteps; i++)
    for (int j = 0; j <= kSteps; j++)
    {
      const double x = reach * (2.0 * i / kSteps - 1), y = reach * (2.0 * j / kSteps - 1);
      const double far = x * x + y * y, shrink = 1 + lean * lean * far, wide = (1 + lean * lean) / shrink;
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
