// What blends may do to a body: take its convex edges off and fill the concave ones, no farther than they are wide. The engine at
// times loses a piece of the body, or takes two curves for one that lie as far apart as the blend is wide.
#pragma once

#include "../outcome.h"
#include "../shape/edgeSides.h"

#include <Bnd_Box.hxx>
#include <TopoDS_Edge.hxx>

#include <cmath>
#include <vector>

namespace kel {

class BlendLimits
{
public:
  explicit BlendLimits(const TopoDS_Shape& body);
  void add(const TopoDS_Edge& edge, const FacesAtEdges& facesAt, double width);

  double width() const { return m_width; }
  // Whether all edges are of one kind.
  bool areEven() const { return m_takesAway != m_adds; }

  bool areKept(const TopoDS_Shape& before, const TopoDS_Shape& after) const;

  // Whether a blend of convex edges stays within the old body, one of concave edges outside it, and only what it reaches is used
  // up. The engine lets some go on past the end of their edge, and drops dents and bumps that the blend only cuts short or touches.
  bool isOnItsSide(const TopoDS_Shape& before, const Outcome& after) const;

  // Of a face or an edge that is used up nothing may stay. Where the last digits say that a blend just does not reach its
  // border, it leaves a strip as wide as their square root.
  bool leavesSliver(const TopoDS_Shape& before, const TopoDS_Shape& after) const;

private:
  struct Surroundings;
  bool isBeyond(const Surroundings& around, const gp_Pnt& point, TopAbs_State side) const;

  std::vector<Bnd_Box> m_edges;
  double m_gap;   // as it was: the engine widens corners of the body itself
  double m_volume = 0, m_width = HUGE_VAL, m_reach = 0;
  bool m_takesAway = false, m_adds = false;
};

// The place at a share of the edge's parameters.
gp_Pnt pointAlong(const TopoDS_Edge& edge, double share);

}   // namespace kel
