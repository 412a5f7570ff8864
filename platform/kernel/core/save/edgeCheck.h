// Whether edges lie where their vertices and faces are.
//
// An edge that is off by more than a thousandth of the body's size, beyond the tolerance that it states, is refused:
// such a boundary encloses nothing. Smaller gaps pass, since bodies in use have them.
#pragma once

#include "geometryForm.h"

#include <Bnd_Box.hxx>

namespace kel {

class EdgeCheck
{
public:
  void addVertex(const gp_Pnt&, double tolerance);

  // An edge and its ends, with the greatest tolerance of them; the curve is null when it has no length.
  void begin(const Handle(Geom_Curve) &, const Range&, const gp_Pnt& start, const gp_Pnt& end, double tolerance,
             bool sameParameter);

  // Whether the edge at hand is there on a surface. A curve on a plane can be done without.
  bool fits(const Handle(Geom2d_Curve) &, const Range&, const Handle(Geom_Surface) &) const;

  // The edge at hand on a surface.
  void add(const Handle(Geom2d_Curve) &, const Range&, const Handle(Geom_Surface) &);

  // After the last edge. Throws when one was off; the others do when a curve does not reach as far as its edge, or
  // winds round so often that evaluating it would take forever.
  void finish() const;

private:
  static constexpr int kSamples = 9;

  double compare(const gp_Pnt& one, const gp_Pnt& other);   // the gap that the tolerance leaves

  gp_Pnt m_samples[kSamples];
  double m_edgeSize = 0;
  double m_tolerance = 0;
  bool m_sameParameter = true;
  Bnd_Box m_extent;
  double m_worstGap = 0;
  double m_worstTolerance = 0;
};

}   // namespace kel
