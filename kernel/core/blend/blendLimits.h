// The changes to a body that its blends can explain: they remove material at convex edges and add it at concave ones, no farther
// away than they are wide. Results are checked against them, because the engine sometimes loses a piece of the body, or mistakes
// two curves for one although they are as far apart as the blend is wide.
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
  // True if the edges are all convex, or all concave.
  bool edgesHaveSameConvexity() const { return m_hasConvexEdges != m_hasConcaveEdges; }

  // True if the volume has changed no more than the blends can explain, and no gap has become too wide.
  bool allowAmountOfChange(const TopoDS_Shape& before, const TopoDS_Shape& after) const;

  // True if blends of convex edges stay inside the old body and those of concave edges outside it, and if only faces within their
  // reach have disappeared. The engine lets some blends continue past the end of their edge, and drops dents and bumps that a blend
  // only shortens or touches.
  bool allowPlaceOfChange(const TopoDS_Shape& before, const Outcome& after) const;

  // True if tiny edges or faces are left. If a blend uses up a face exactly, rounding may have it end just before the border. Then
  // it leaves a strip about as wide as the square root of the rounding error.
  bool leavesSliver(const TopoDS_Shape& before, const TopoDS_Shape& after) const;

private:
  struct Surroundings;
  bool isClearlyOnSide(const Surroundings& around, const gp_Pnt& point, TopAbs_State side) const;

  std::vector<Bnd_Box> m_edgeBoxes;
  double m_oldTolerance;   // largest tolerance before the blend; the engine increases those of the body itself
  double m_volume = 0, m_width = HUGE_VAL, m_reach = 0;
  bool m_hasConvexEdges = false, m_hasConcaveEdges = false;
};

// Returns the point at a share of the edge's parameter range.
gp_Pnt pointAlong(const TopoDS_Edge& edge, double share);

}   // namespace kel
