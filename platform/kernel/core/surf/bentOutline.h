// A closed wire in a plane as one curve, for what depends on how it bends.
//
// Places on it are lengths along it, roughly, from the start of its first edge. They may lie on another round.
#pragma once

#include <Geom_BSplineCurve.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <vector>

namespace kel {

class BentOutline
{
public:
  struct Edge
  {
    Handle(Geom_BSplineCurve) curve;
    double start, length;
    bool isArc;
  };
  struct Place
  {
    gp_Pnt point;
    gp_Vec inward;   // of length 1
    double bend;     // towards there: one by the radius
    bool isOnArc;
  };

  // Inward is to the left as seen against `up`. A smooth edge that closes begins where it bends most.
  BentOutline(const TopoDS_Wire& wire, const gp_Dir& up);

  const gp_Dir& up() const { return m_up; }
  const std::vector<Edge>& edges() const { return m_edges; }
  double length() const { return m_edges.back().start + m_edges.back().length; }
  double paramAt(double place, size_t edge) const;
  double placeAt(double param, size_t edge) const;
  double onRoundOf(double place, double near) const;   // the same place, less than half a round from another

  // Where two edges meet, on the one that arrives there or on the one that leaves.
  Place at(double place, bool arriving) const;
  // Where it bends inwards more than beside, but for arcs, which do everywhere. And how much: one by the radius.
  std::vector<double> sharpestPlaces() const;
  double bendAt(double place) const;

private:
  gp_Dir m_up;
  std::vector<Edge> m_edges;
};

}   // namespace kel
