// A plane, cylinder, cone, ball or ring by its formula alone: how far places lie from it.
//
// That takes no parameters, so seams and poles are places like any other.
#pragma once

#include <BRepAdaptor_Surface.hxx>
#include <gp_Ax3.hxx>

#include <optional>
#include <vector>

namespace kel {

// Surfaces that pass each other by less only touch: half of what the engine takes for one point.
inline constexpr double kDeepestTouch = 5e-8;

class Form
{
public:
  // None for other surfaces, and for those that cross themselves.
  static std::optional<Form> of(const BRepAdaptor_Surface&);

  struct Height
  {
    double value;
    gp_XYZ normal;   // where it grows
  };

  Height over(const gp_XYZ& place) const;

  gp_XYZ at(const gp_Pnt2d& parameters) const;
  gp_Pnt2d parametersNear(const gp_XYZ& place, const gp_Pnt2d& near) const;   // of all turns the nearest

  // How far parameters reach before they come again; 0 where they never do.
  gp_XY periods() const;

  // Poles and tips: all parameters along one side of the surface stand for one place.
  const std::vector<gp_XYZ>& tips() const { return m_tips; }

private:
  Form() = default;

  GeomAbs_SurfaceType m_type = GeomAbs_Plane;
  gp_Ax3 m_axes;
  double m_radius = 0, m_tube = 0;
  double m_sine = 0, m_cosine = 1;   // of a cone's angle
  std::vector<gp_XYZ> m_tips;
};

// The place that two forms have in common in the plane through a point across a direction, sought from `start`. None where
// they touch.
std::optional<gp_XYZ> placeOnBoth(const Form& one, const Form& other, const gp_XYZ& start, const gp_XYZ& point,
                                  const gp_XYZ& across);

}   // namespace kel
