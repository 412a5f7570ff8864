// Curves that cross each other somewhere on their way, and how their parameters follow.
#pragma once

#include <Geom_BSplineCurve.hxx>
#include <TopoDS_Wire.hxx>

#include <vector>

namespace kel {

// A wire as one spline. Throws where it has gaps.
Handle(Geom_BSplineCurve) oneCurve(const TopoDS_Wire& wire);

// Where two curves are nearest, also at their ends.
struct Crossing
{
  double first, second, gap;
};
Crossing crossingOf(const Handle(Geom_BSplineCurve) & a, const Handle(Geom_BSplineCurve) & b);

// A smooth function through pairs of rising numbers that rises all the way.
class Timetable
{
public:
  Timetable(std::vector<double> from, std::vector<double> to);
  double at(double x) const;

private:
  std::vector<double> m_from, m_to, m_speeds;
};

}   // namespace kel
