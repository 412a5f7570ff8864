// The curves of a drawing as they appear in a parallel projection, and where they intersect there.
#pragma once

#include "occluders.h"

#include <GeomAdaptor_Curve.hxx>

#include <optional>
#include <vector>

namespace kel {

// Largest distance between a projected curve and its polyline, in a view about 100 in size.
inline constexpr double kDeflection = 0.01;

// A curve in space, and its projection as a polyline.
struct PictureLine
{
  struct Node
  {
    double t;
    gp_Pnt2d at;
  };

  PictureLine(const View&, const GeomAdaptor_Curve&);

  gp_Pnt2d at(double t) const { return view->project(curve.Value(t)); }
  gp_Vec2d derivative(double t) const;           // the derivative of `at`
  bool isPoint() const;                          // true if the curve is seen end on
  double length(double from, double to) const;   // approximate, in the projection
  size_t nodeAfter(double t) const;              // index of the first node with a larger parameter, but never 0

  // Returns the parameter between nodes i - 1 and i at which the projected curve is nearest to a point. Nothing if the straight
  // line between the nodes is farther than `farthest` from the point.
  std::optional<double> nearestParameter(size_t i, const gp_Pnt2d& point, double farthest) const;

  const View* view;
  GeomAdaptor_Curve curve;
  std::vector<Node> nodes;
  // Parameters at which the projected curve reverses its direction, in ascending order; each is also a node. The projection of a
  // circle seen edge-on has two. A silhouette has one wherever it runs along the line of sight.
  std::vector<double> reversals;
  Bnd_Box2d box;
};

// Returns the pairs of boxes that overlap, by index.
std::vector<std::pair<size_t, size_t>> overlappingPairs(const std::vector<Bnd_Box2d>&);

// Returns for each line the parameters at which it crosses itself or another line, at which another line ends on it, and at which
// it reverses its direction. They are unsorted, and may include places that are none of these.
std::vector<std::vector<double>> crossingParametersOf(const std::vector<PictureLine>&);

}   // namespace kel
