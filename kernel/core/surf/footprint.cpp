/*
 * Fits an ellipse to a closed outline and shapes a dome over it. footprintOf samples the wire and
 * takes the centre and main directions from length-weighted first and second moments.
 * domeShapeOver averages the directions in which the neighbours continue into a slope and a
 * height. domePointAt turns these into points, and domePlaceAbove inverts its horizontal part.
 * They share the footprint's units, in which the fitted ellipse is the unit circle.
 */
#include "footprint.h"

#include "pathFrames.h"
#include "region.h"
#include "spans.h"
#include "tolerances.h"

#include "../shape/wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <Standard_Failure.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr int kSteps = 16;

// Returns points on the outline, each with the length that it represents by Simpson's rule.
std::vector<std::pair<gp_Pnt, double>> along(const TopoDS_Wire& outline)
{
  std::vector<std::pair<gp_Pnt, double>> places;
  for (const TopoDS_Edge& edge : edgesAlong(outline))
  {
    const BRepAdaptor_Curve curve(edge);
    const std::vector<double> params = sampleParams(curve, kSteps);
    for (size_t i = 1; i < params.size(); ++i)
    {
      const gp_Pnt from = curve.Value(params[i - 1]), to = curve.Value(params[i]);
      const double length = from.Distance(to);
      // The weights 1/6, 2/3, 1/6 integrate squares exactly on straight pieces: x² from 0 to 1
      // gives 0 + 1/6 + 1/6 = 1/3.
      places.emplace_back(from, length / 6);
      places.emplace_back(curve.Value((params[i - 1] + params[i]) / 2), length * 2 / 3);
      places.emplace_back(to, length / 6);
    }
  }
  return places;
}

bool isRound(const Footprint& footprint, const TopoDS_Wire& outline,
             const std::vector<std::pair<gp_Pnt, double>>& places)
{
  if (hasCorners(edgesAlong(outline), true))
    return false;
  bool turns[2] = {};
  // Starting from the last point includes the step that closes the outline.
  gp_XY last = footprint.project(places.back().first);
  for (const auto& place : places)
  {
    const gp_XY at = footprint.project(place.first);
    // Neighbouring pieces repeat their common point; such a step has no direction to count.
    if ((at - last).Modulus() > kRounding)
      turns[(last ^ at) > 0] = true;
    last = at;
  }
  // Seen from the centre, the outline must turn in one direction only.
  return turns[0] != turns[1];
}

}   // namespace

Footprint footprintOf(const TopoDS_Wire& outline)
{
  const std::vector<std::pair<gp_Pnt, double>> places = along(outline);
  const gp_Vec up = areaVector(outline);
  gp_XYZ sum;
  double whole = 0;
  for (const auto& [point, length] : places)
  {
    sum += point.XYZ() * length;
    whole += length;
  }
  // The negated comparison also rejects NaN.
  if (!(whole > 0) || up.Magnitude() < gp::Resolution())
    throw Standard_Failure("the boundary encloses nothing");
  Footprint footprint;
  footprint.axes = gp_Ax3(sum / whole, gp_Dir(up));

  double xx = 0, xy = 0, yy = 0;
  for (const auto& [point, length] : places)
  {
    // Both half sizes are still 1 here, so project() returns plain lengths. They must not be set
    // before the moments and the start point are taken.
    const gp_XY at = footprint.project(point);
    xx += at.X() * at.X() * length / whole;
    xy += at.X() * at.Y() * length / whole;
    yy += at.Y() * at.Y() * length / whole;
  }
  // The principal moments are middle + apart and middle - apart; the smaller one vanishes if the
  // outline is nearly a line.
  const double middle = (xx + yy) / 2, apart = std::hypot((xx - yy) / 2, xy);
  if (!(middle - apart > kRounding * middle))
    throw Standard_Failure("the boundary encloses nothing");
  // An outline as long as it is wide has no main direction: x then points to where the outline begins.
  const gp_XY start = footprint.project(places.front().first);
  footprint.axes.Rotate(footprint.axes.Axis(), apart > kSamePlace * middle ? std::atan2(2 * xy, xx - yy) / 2
                                                                           : std::atan2(start.Y(), start.X()));
  footprint.halfLength = std::sqrt(2 * (middle + apart));   // exact for a circle
  // A square of side 2 has moments of 2/3, which gives 1.15 instead of 1.
  footprint.halfWidth = std::sqrt(2 * (middle - apart));
  footprint.isRound = isRound(footprint, outline, places);
  return footprint;
}

DomeShape domeShapeOver(const Footprint& footprint, const std::vector<PatchBorder>& borders, double bulge)
{
  constexpr double kSteepest = 2;
  double up = 0, inward = 0, whole = 0;
  for (const PatchBorder& border : borders)
  {
    if (border.neighbours.empty())
      continue;
    const BRepAdaptor_Curve curve(border.edge);
    const std::vector<double> params = sampleParams(curve, kSteps);
    for (size_t i = 1; i < params.size(); ++i)
    {
      const gp_Pnt from = curve.Value(params[i - 1]), to = curve.Value(params[i]),
                   point = curve.Value((params[i - 1] + params[i]) / 2);
      const gp_Vec direction = continuationAt(border.neighbours, point).direction * from.Distance(to);
      const gp_XY at = footprint.project(point);
      // Normal of the fitted ellipse: its gradient (x / length, y / width), multiplied by length
      // times width.
      const gp_Vec outward = gp_Vec(footprint.axes.XDirection()) * at.X() * footprint.halfWidth +
                             gp_Vec(footprint.axes.YDirection()) * at.Y() * footprint.halfLength;
      whole += direction.Magnitude();
      up += direction.Dot(footprint.axes.Direction());
      if (outward.Magnitude() > gp::Resolution())
        inward -= direction.Dot(outward.Normalized());
    }
  }
  // If the neighbours continue upward as much as downward, the dome rises: rounding errors must not decide that.
  const bool isDown = up < -kSamePlace * whole;
  // A cap that meets its rim at an angle has the tangent of half that angle as its relative
  // height: 90° gives 1, a hemisphere. The limit of 2 corresponds to about 127°.
  return {std::min(std::tan(std::atan2(std::abs(up), inward) / 2), kSteepest),
          (isDown ? -1 : 1) * (0.5 + bulge) * (footprint.halfLength + footprint.halfWidth) / 2,
          2 / (1 + inward / std::max(std::hypot(up, inward), gp::Resolution()))};
}

gp_Pnt domePointAt(const Footprint& footprint, const DomeShape& dome, const gp_XY& place)
{
  const double steepness = dome.steepness, far = place.SquareModulus();
  // Stereographic projection of a cap: with steepness 1, distance 0.5 goes to 0.5 · 2 / 1.25 = 0.8
  // at height 0.75 / 1.25 = 0.6, on the unit sphere. At distance 1 the factor is 1 and the height
  // 0.
  const double shrink = 1 + steepness * steepness * far, wide = (1 + steepness * steepness) / shrink;
  return footprint.pointAt(place * wide)
    .Translated(gp_Vec(footprint.axes.Direction()) * (steepness * (1 - far) / shrink * dome.unitHeight));
}

gp_XY domePlaceAbove(const DomeShape& dome, const gp_XY& inFootprint)
{
  // Inverts the formula of domePointAt: with steepness s, distance r on the dome lies above r (1 + s²) / (1 + s² r²).
  const double square = dome.steepness * dome.steepness, far = inFootprint.Modulus(), whole = 1 + square;
  // Clamped, because beyond the widest part of the dome the square root has no real value.
  const double root = std::sqrt(std::max(whole * whole - 4 * square * far * far, 0.));
  // This form of the smaller root, the one nearer the top, needs no division by the steepness, so
  // a flat dome returns the place unchanged. With steepness 1, 0.8 gives 0.8 · 2 / (2 + 1.2) =
  // 0.5.
  return inFootprint * (2 / (whole + root));
}

}   // namespace kel
