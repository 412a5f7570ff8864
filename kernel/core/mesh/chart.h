// The plane in which a face is divided into triangles: a map of its surface. Straight lines in it are nearly straight on the
// surface, and a distance of 1 is about the longest step that FacetSize allows.
//
// For most surfaces the map consists of their scaled parameters. Those of a sphere are distorted near its poles, which may lie
// anywhere beside a border. So a sphere is mapped by a stereographic projection from a point outside the face: circles remain
// circles, and no place of the face is special.
#pragma once

#include "steps.h"

#include <gp_XY.hxx>
#include <gp_XYZ.hxx>

#include <optional>
#include <utility>
#include <vector>

namespace kel {

class Chart
{
public:
  Chart() = default;
  explicit Chart(const gp_XY& scale) : m_scale(scale) {}
  // Returns the chart of a spherical face. `sides` are the sides of the polygons that bound it, in parameters of the sphere.
  // Nothing if the face leaves no room for the centre of projection.
  static std::optional<Chart> ofSphere(double radius, FacetSize, const std::vector<std::pair<gp_XY, gp_XY>>& sides);

  // Convert between parameters of the surface and points of the chart.
  gp_XY fromSurface(const gp_XY& place) const;
  gp_XY toSurface(const gp_XY& point) const;
  double step(const gp_XY& point) const;   // length of a step at this point, in the chart

  bool isStereographic() const { return m_isStereographic; }
  // Returns points of the chart that cover a whole sphere evenly, about one step from each other.
  std::vector<gp_XY> pointsCoveringSphere() const;

private:
  bool m_isStereographic = false;
  gp_XY m_scale{1, 1};
  gp_XYZ m_x, m_y, m_middle;   // of a unit sphere: chart axes, and the point opposite the centre of projection
  double m_stepsPerRadian = 1;
};

}   // namespace kel
