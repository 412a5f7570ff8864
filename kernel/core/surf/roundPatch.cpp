#include "patchWays.h"
#include "patchwork.h"
#include "skin.h"

#include "../shape/shapes.h"
#include "../shape/wires.h"

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

constexpr int kSpans = 8;   // on each edge, to follow the changing directions of the neighbours

// Returns how far the inner poles of a cubic Bezier curve are from its ends if it approximates an arc, relative to how far the arc
// leads inward. `halfTurn` is the tangent of half the angle by which the arc turns.
double handleOf(double halfTurn)
{
  const double half = std::atan(halfTurn);
  return 4. / 3 * std::tan(half / 2) / std::sin(2 * half);
}

// Returns the speed with which a curve to the top leaves its start. The curve is like an arc that was stretched to the right
// height.
double speedFrom(const gp_Vec& direction, const gp_Vec& inward, const gp_Dir& up, double height)
{
  constexpr double kFlattest = 0.05;
  const double far = inward.Magnitude(), ahead = direction.Dot(inward) / far, rising = direction.Dot(up);
  const double halfTurn =
    std::sqrt(std::max(std::abs(rising) > gp::Resolution() ? 1 - 2 * height * ahead / (far * rising) : 0, kFlattest));
  const double stretch = halfTurn * far / std::max(std::abs(height), kFlattest * far);
  return 3 * handleOf(halfTurn) * far / std::hypot(ahead, rising * stretch);
}

}   // namespace

Outcome roundPatchOver(const TopoDS_Wire& outline, const Footprint& footprint, const std::vector<PatchBorder>& borders,
                       const DomeShape& dome, bool withCurvature)
{
  std::vector<Neighbour> neighbours;
  for (const PatchBorder& border : borders)
    neighbours.insert(neighbours.end(), border.neighbours.begin(), border.neighbours.end());
  const gp_Dir up = footprint.axes.Direction();
  const gp_Pnt middle = footprint.axes.Location(), summit = middle.Translated(gp_Vec(up) * dome.height());
  const auto level = [&](const gp_Vec& vector) { return vector - gp_Vec(up) * vector.Dot(up); };
  // If the neighbours lead away from the summit, no arc reaches it. The speed is limited to that of a half circle.
  const auto speedAt = [&](const gp_Pnt& point, const gp_Vec& direction) {
    return std::min(speedFrom(direction, level({point, middle}), up, gp_Vec(point, summit).Dot(up)),
                    2 * point.Distance(summit));
  };

  SurfaceGrid surfaces;
  for (const TopoDS_Edge& edge : edgesAlong(outline))
  {
    Ribbon ribbon = refined(ribbonOf({curveAlong(edge)}), kSpans);
    RowDerivative arriving{1, 1, {}};   // all curves arrive at the top horizontally
    ribbon.rows.push_back(ribbon.rows.front());
    for (Pole& pole : ribbon.rows.back())
    {
      const gp_Vec inward = level({gp_Pnt(pole.weighted / pole.weight), middle});
      arriving.values.push_back({(inward * (3 * handleOf(std::max(dome.steepness, 0.1)) * pole.weight)).XYZ(), 0});
      pole.weighted = summit.XYZ() * pole.weight;
    }
    std::vector<RowDerivative> derivatives = {arriving, rowDerivative(ribbon, 0, 1, [&](const RowPoint& at) {
                                                const gp_Vec direction =
                                                  continuationAt(neighbours, at.point, at.along).direction;
                                                return direction * speedAt(at.point, direction);
                                              })};
    if (withCurvature)
      derivatives.push_back(rowDerivative(ribbon, 0, 2, [&](const RowPoint& at) {
        const Continuation next = continuationAt(neighbours, at.point, at.along);
        return next.secondDerivativeAlong(next.direction * speedAt(at.point, next.direction));
      }));
    surfaces.push_back({surfaceThrough(ribbon, {0, 1}, derivatives)});
  }

  const Patchwork patchwork = patchworkOf(surfaces, false);
  Outcome result;
  std::vector<TopoDS_Shape> faces;
  for (const std::vector<TopoDS_Face>& side : patchwork.faces)
    faces.push_back(side[0]);
  for (uint32_t i = 0; i < patchwork.across.size(); ++i)
    result.made.push_back({patchwork.across[i][0], Role::border, i, 0, {}});
  result.shape = bodyForm(compoundOf(faces));
  return result;
}

}   // namespace kel
