// A closed planar wire that is to be offset, seen as one curve, and the places where it is curved too tightly for that.
//
// Places on the outline are numbers from 0 to length(), roughly the arc length from the start of the first edge. Numbers beyond
// these go round the outline again. Where the offsets of two edges would separate at a corner, both edges are extended beyond it so
// that their offsets meet. There the outline jumps from the end of one edge to the start of the next.
#pragma once

#include <Geom_BSplineCurve.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <vector>

namespace kel {

class OutlineCurve
{
public:
  struct Edge
  {
    Handle(Geom_BSplineCurve) curve;
    double start, length;
    double first, last;   // places where the edge of the wire begins and ends, without extensions
    size_t source;        // index of the edge in the wire
    bool isArc;
  };
  struct LocalGeometry
  {
    gp_Pnt point;
    gp_Vec inward;      // unit vector to the side of the offset
    double curvature;   // curvature towards that side: 1 / radius, negative if the curve bends away
    bool isOnArc;
  };

  struct Bend
  {
    double place, radius;
  };

  // The offset lies to the left of the wire as seen against `normal`, for a negative distance to the right. If the wire is one
  // smooth closed edge, its start is moved to a sharp bend.
  OutlineCurve(const TopoDS_Wire& wire, const gp_Dir& normal, double distance);

  const gp_Dir& up() const { return m_up; }   // seen against this direction, the offset lies to the left of the wire
  double distance() const { return m_distance; }
  const std::vector<Edge>& edges() const { return m_edges; }
  double length() const { return m_edges.back().start + m_edges.back().length; }
  double paramAt(double place, size_t edge) const;
  double placeAt(double param, size_t edge) const;
  double shiftToPeriodNear(double place,
                           double near) const;   // `place`, shifted by whole rounds to lie nearest to `near`

  // Returns point, normal and curvature at a place. Where two edges meet, `arriving` selects the one that ends there, otherwise the
  // one that begins there counts.
  LocalGeometry at(double place, bool arriving) const;
  // Returns where the curvature has a maximum whose radius is smaller than the offset distance. Arcs are left out: their curvature
  // is the same everywhere.
  std::vector<Bend> sharpBends() const;
  bool hasCorners() const;

private:
  gp_Dir m_up;
  double m_distance;
  std::vector<Edge> m_edges;
};

}   // namespace kel
