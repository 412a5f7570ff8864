// Where straight lines pass a surface that an outline leaves behind as it moves straight on or turns around an axis, and which of
// its places is the nearest to a point.
//
// One equation tells at which place of the outline that is. So a line or point costs a few products for each piece of the
// outline, and a search for each answer.
#pragma once

#include <GeomAdaptor_Surface.hxx>
#include <gp_Lin.hxx>
#include <gp_Pnt2d.hxx>

#include <optional>
#include <vector>

namespace kel {

struct LinePlace
{
  double t, u, v;   // along the line, and on the surface
};

class OutlineSearch
{
public:
  // `surface` is extruded or revolved. The spans are those in which the places have to lie.
  OutlineSearch(const GeomAdaptor_Surface& surface, const std::vector<double>& us, const std::vector<double>& vs);

  // None when the line runs almost as the outline moves, or almost square to the axis: the equation would say little.
  std::optional<std::vector<LinePlace>> along(const gp_Lin& line) const;

  // The nearest place from which the point stands square to the surface. None when the outline ends nearer by.
  std::optional<gp_Pnt2d> footOf(const gp_Pnt& point) const;

private:
  struct Station
  {
    double at;
    gp_XYZ point, step;   // of the outline
  };
  template<class Miss>
  std::vector<Station> where(const Miss& miss) const;
  std::optional<std::vector<LinePlace>> throughExtruded(const gp_Lin& line) const;
  std::optional<std::vector<LinePlace>> throughRevolved(const gp_Lin& line) const;

  Station stationAt(double at) const;
  gp_XYZ fromAxis(const gp_XYZ& point) const;
  gp_XYZ outwardsAt(const Station& station) const;
  std::optional<double> turnTo(const gp_XYZ& point, const Station& station) const;   // of the outline

  bool m_isRevolved;
  gp_XYZ m_start, m_way;   // of the axis; of an extruded surface only the way
  gp_XYZ m_side;           // of the axis, on which the outline lies; also where it begins or ends on the axis
  Handle(Adaptor3d_Curve) m_outline;
  std::vector<Station> m_stations;
  double m_from, m_to;   // how far it moves or turns
};

}   // namespace kel
