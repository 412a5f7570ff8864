// Arc lengths along a curve. All spans are measured once in advance, so later queries are fast even on a helix of
// hundreds of turns.
#pragma once

#include <Adaptor3d_Curve.hxx>

#include <vector>

namespace kel {

class ArcLength
{
public:
  explicit ArcLength(const Adaptor3d_Curve& curve);

  double whole() const { return m_lengths.back(); }
  double at(double param) const;         // arc length from the curve's start
  double paramAt(double length) const;   // clamped to the ends of the curve

private:
  double between(double from, double to) const;   // one integration, exact enough only for a short piece

  Handle(Adaptor3d_Curve) m_curve;
  std::vector<double> m_params, m_lengths;
};

}   // namespace kel
