// Intersections of straight lines with an extruded or revolved surface, and its nearest place to a point.
//
// A single equation gives the parameter of the outline at that place. So a line or point costs a few multiplications for each piece
// of the outline, and a root search for each result.
#pragma once

#include <GeomAdaptor_Surface.hxx>
#include <gp_Lin.hxx>
#include <gp_Pnt2d.hxx>

#include <optional>
#include <vector>

namespace kel {

struct LineIntersection
{
  double t, u, v;   // along the line, and on the surface
};

class OutlineSearch
{
public:
  // `surface` is extruded or revolved. Only intersections within the spans `us` and `vs` are found.
  OutlineSearch(const GeomAdaptor_Surface& surface, const std::vector<double>& us, const std::vector<double>& vs);

  // Returns the intersections with a line. Nothing if the line is almost parallel to the extrusion, or almost perpendicular to the
  // axis: the equation is ill-conditioned there.
  std::optional<std::vector<LineIntersection>> intersectionsWith(const gp_Lin& line) const;

  // Returns the nearest place on the surface whose normal leads to the point. On an extruded surface it may lie beyond the ends.
  // Nothing if an end of the outline is nearer.
  std::optional<gp_Pnt2d> footOf(const gp_Pnt& point) const;

private:
  struct Station
  {
    double parameter;
    gp_XYZ point, derivative;   // of the outline
  };
  template<class Miss>
  std::vector<Station> zerosOf(const Miss& miss) const;
  std::optional<std::vector<LineIntersection>> intersectExtruded(const gp_Lin& line) const;
  std::optional<std::vector<LineIntersection>> intersectRevolved(const gp_Lin& line) const;

  Station stationAt(double parameter) const;
  gp_XYZ offsetFromAxis(const gp_XYZ& point) const;
  gp_XYZ outwardsAt(const Station& station) const;
  // Returns the angle by which the outline turns to the point. Nothing if it is out of range.
  std::optional<double> rotationTo(const gp_XYZ& point, const Station& station) const;

  bool m_isRevolved;
  gp_XYZ m_start, m_direction;   // point and direction of the axis; an extruded surface only has the direction
  gp_XYZ m_side;   // unit vector from the axis to the outline, for places where the outline touches the axis
  Handle(Adaptor3d_Curve) m_outline;
  std::vector<Station> m_stations;
  double m_from, m_to;   // range of the extrusion or rotation
};

}   // namespace kel
