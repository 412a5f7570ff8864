// Checks that edges lie where their vertices and faces are.
//
// An edge is refused if it is off by more than its tolerance and another thousandth of the body's size: such a boundary
// encloses nothing. Smaller gaps are accepted, because they occur in bodies that are in use.
#pragma once

#include "geometryFormat.h"

#include <Bnd_Box.hxx>

namespace kel {

class EdgeCheck
{
public:
  void addVertex(const gp_Pnt&, double tolerance);

  // Begins an edge. `tolerance` is the largest one of the edge and its vertices. The curve is null if the edge is
  // degenerate.
  void beginEdge(const Handle(Geom_Curve) &, const Range&, const gp_Pnt& start, const gp_Pnt& end, double tolerance,
                 bool sameParameter);

  // True if a pcurve ends where the present edge does. Only used for planes, where a pcurve that does not fit can be
  // omitted.
  bool pcurveFits(const Handle(Geom2d_Curve) &, const Range&, const Handle(Geom_Surface) &) const;

  // Checks a pcurve of the present edge.
  void checkPcurve(const Handle(Geom2d_Curve) &, const Range&, const Handle(Geom_Surface) &);

  // To be called after the last edge. Throws if one of them was too far off. beginEdge() and checkPcurve() throw if a curve is
  // shorter than its edge, or if the edge lies so many periods away that it would take forever to evaluate.
  void finish() const;

private:
  static constexpr int kSamples = 9;

  // Returns by how much the distance exceeds twice the tolerance.
  double recordGap(const gp_Pnt& one, const gp_Pnt& other);

  gp_Pnt m_samples[kSamples];
  double m_edgeSize = 0;
  double m_tolerance = 0;
  bool m_sameParameter = true;
  Bnd_Box m_extent;
  double m_worstGap = 0;
  double m_worstTolerance = 0;
};

}   // namespace kel
