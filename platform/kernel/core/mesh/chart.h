// The plane in which a face is cut up into triangles, as a map of its surface: straight lines on it run nearly straight over
// the surface, and one step across the surface is about 1 long.
//
// Mostly these are the parameters of the surface. Those of a ball crowd at its poles, which may lie anywhere beside a border:
// it is seen from a point of it that does not belong to the face, so that a circle stays a circle and no place is special.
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
  // Of a ball. The face lies between polygons of its parameters, given by their sides. None when it leaves no room to look
  // from.
  static std::optional<Chart> ofBall(double radius, FacetSize, const std::vector<std::pair<gp_XY, gp_XY>>& sides);

  gp_XY at(const gp_XY& place) const;   // where a place on the surface lies
  gp_XY placeOf(const gp_XY& point) const;
  double step(const gp_XY& point) const;   // how long one is there

  bool isOfBall() const { return m_isOfBall; }
  // Places all over a ball, about a step from each other.
  std::vector<gp_XY> spread() const;

private:
  bool m_isOfBall = false;
  gp_XY m_scale{1, 1};
  gp_XYZ m_x, m_y,
    m_middle;   // of a ball with radius 1: the point that is farthest from where it is seen, and the ways there
  double m_perTurn = 1;   // steps in a turn by 1
};

}   // namespace kel
