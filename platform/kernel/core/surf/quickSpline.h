// A spline surface that is asked all over, thousands of times. The engine works out anew what a span looks like whenever the next
// place lies in another one.
#pragma once

#include <Geom_BSplineSurface.hxx>
#include <gp_XYZ.hxx>

#include <vector>

namespace kel {

class QuickSpline
{
public:
  struct Bend
  {
    gp_XYZ point;
    gp_XYZ along[2];   // derivatives by u and by v
    gp_XYZ bend[2];    // the second ones
    gp_XYZ twist;      // by both
  };

  // Between these places of u and of v, which are where its spans meet.
  QuickSpline(const Handle(Geom_BSplineSurface) &, const std::vector<double> (&bounds)[2]);

  Bend at(double u, double v) const;

private:
  Handle(Geom_BSplineSurface) m_weighted;   // is no polynomial, and left to the engine
  std::vector<double> m_bounds[2];
  int m_degrees[2];
  std::vector<gp_XYZ> m_terms;   // of each span's polynomial about its middle; powers of v lie together
};

}   // namespace kel
