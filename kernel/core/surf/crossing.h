// Where two spline curves come nearest to each other, and a smooth increasing function between parameters.
#pragma once

#include <Geom_BSplineCurve.hxx>
#include <TopoDS_Wire.hxx>

#include <vector>

namespace kel {

// Returns a wire as a single spline. Throws if it has gaps.
Handle(Geom_BSplineCurve) joinToSpline(const TopoDS_Wire& wire);

// The parameters at which two curves are nearest to each other, possibly at their ends, and the distance there.
struct Crossing
{
  double first, second, gap;
};
Crossing crossingOf(const Handle(Geom_BSplineCurve) & a, const Handle(Geom_BSplineCurve) & b);

// A smooth, strictly increasing function that maps from[i] to to[i]. Both lists must increase.
class IncreasingFunction
{
public:
  IncreasingFunction(std::vector<double> from, std::vector<double> to);
  double at(double x) const;

private:
  std::vector<double> m_from, m_to, m_speeds;
};

}   // namespace kel
