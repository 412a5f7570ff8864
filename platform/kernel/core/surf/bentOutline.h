// A closed wire in a plane as one curve that is to move aside, and where it bends too much for that.
//
// Places on it are lengths along it, roughly, from the start of its first edge. They may lie on another round. Edges that part
// at a corner when they move go on beyond it, so that their parallels meet again; there the outline jumps from the end of one
// to the start of the next.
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
    double first, last;   // places between which the wire itself lies
    size_t source;        // the edge of the wire
    bool isArc;
  };
  struct Place
  {
    gp_Pnt point;
    gp_Vec inward;   // of length 1
    double bend;     // towards there: one by the radius
    bool isOnArc;
  };

  struct Bend
  {
    double place, radius;
  };

  // It moves to its left as seen against `normal`, for a negative distance to its right. A smooth edge that closes begins at a
  // sharp bend, wherever it began.
  BentOutline(const TopoDS_Wire& wire, const gp_Dir& normal, double distance);

  const gp_Dir& up() const { return m_up; }   // against which it moves to its left
  double distance() const { return m_distance; }
  const std::vector<Edge>& edges() const { return m_edges; }
  double length() const { return m_edges.back().start + m_edges.back().length; }
  double paramAt(double place, size_t edge) const;
  double placeAt(double param, size_t edge) const;
  double onRoundOf(double place, double near) const;   // the same place, less than half a round from another

  // Where two edges meet, on the one that arrives there or on the one that leaves.
  Place at(double place, bool arriving) const;
  // Where it bends more than beside, and more than the distance allows. Arcs do not count: they bend everywhere.
  std::vector<Bend> sharpBends() const;
  bool hasCorners() const;

private:
  gp_Dir m_up;
  double m_distance;
  std::vector<Edge> m_edges;
};

}   // namespace kel
