// A plane, cylinder, cone, sphere or torus as an implicit function: the signed distance of points from it.
//
// It needs no parameters, so seams and poles are no special cases.
#pragma once

#include <BRepAdaptor_Surface.hxx>
#include <gp_Ax3.hxx>

#include <optional>
#include <vector>

namespace kel {

// Surfaces that overlap by less than this count as touching: half the distance within which the engine takes two points for one.
inline constexpr double kTouchDistance = 5e-8;

class ImplicitSurface
{
public:
  // Nothing for other surfaces, for tori that cross themselves, and for faces beyond the apex of their cone.
  static std::optional<ImplicitSurface> of(const BRepAdaptor_Surface&);

  struct SignedDistance
  {
    double value;
    gp_XYZ normal;   // direction in which `value` grows
  };

  SignedDistance distanceTo(const gp_XYZ& place) const;

  gp_XYZ pointAt(const gp_Pnt2d& parameters) const;
  // Returns the parameters of a point, shifted by whole periods to lie nearest to `near`.
  gp_Pnt2d parametersNear(const gp_XYZ& place, const gp_Pnt2d& near) const;

  // Returns the periods of u and v; 0 if a parameter is not periodic.
  gp_XY periods() const;

  // Returns the poles of a sphere or the apex of a cone, where one side of the parameter range is a single point.
  const std::vector<gp_XYZ>& poles() const { return m_poles; }

private:
  ImplicitSurface() = default;

  GeomAbs_SurfaceType m_type = GeomAbs_Plane;
  gp_Ax3 m_axes;
  double m_radius = 0, m_tube = 0;
  double m_sine = 0, m_cosine = 1;   // of a cone's angle
  std::vector<gp_XYZ> m_poles;
};

// Returns the point near `start` where both surfaces meet the plane through `point` perpendicular to `across`. Nothing if the
// surfaces touch there.
std::optional<gp_XYZ> commonPointInPlane(const ImplicitSurface& one, const ImplicitSurface& other, const gp_XYZ& start,
                                         const gp_XYZ& point, const gp_XYZ& across);

}   // namespace kel
