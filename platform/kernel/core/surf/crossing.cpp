/*
 * Joins a wire into one spline, finds where two splines come nearest, and maps rising numbers
 * smoothly to others. The three do not call each other; crossingOf() yields a parameter on each
 * curve, and Timetable can turn such pairs into a function.
 */
#include "crossing.h"

#include "wires.h"

#include <GeomAPI_ExtremaCurveCurve.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>

namespace kel {

Handle(Geom_BSplineCurve) oneCurve(const TopoDS_Wire& wire)
{
  GeomConvert_CompCurveToBSplineCurve joined;
  for (const TopoDS_Edge& edge : edgesAlong(wire))
    if (!joined.Add(Handle(Geom_BoundedCurve)::DownCast(curveAlong(edge)), kJoinGap, true))
      throw Standard_Failure("a curve has gaps");
  return joined.BSplineCurve();
}

Crossing crossingOf(const Handle(Geom_BSplineCurve) & a, const Handle(Geom_BSplineCurve) & b)
{
  Crossing best{0, 0, Precision::Infinite()};
  const auto consider = [&](double first, double second) {
    if (const double gap = a->Value(first).Distance(b->Value(second)); gap < best.gap)
      best = {first, second, gap};
  };
  // These extrema lie where the connecting line is square to both curves. An end may be nearer, so
  // the ends are tried below against the other curve and against each other.
  const GeomAPI_ExtremaCurveCurve meetings(a, b);
  for (int i = 1; i <= meetings.NbExtrema(); i++)
  {
    double first, second;
    meetings.Parameters(i, first, second);
    consider(first, second);
  }
  for (const double first : {a->FirstParameter(), a->LastParameter()})
  {
    const GeomAPI_ProjectPointOnCurve foot(a->Value(first), b);
    for (int i = 1; i <= foot.NbPoints(); i++)
      consider(first, foot.Parameter(i));
  }
  for (const double second : {b->FirstParameter(), b->LastParameter()})
  {
    const GeomAPI_ProjectPointOnCurve foot(b->Value(second), a);
    for (int i = 1; i <= foot.NbPoints(); i++)
      consider(foot.Parameter(i), second);
  }
  for (const double first : {a->FirstParameter(), a->LastParameter()})
    for (const double second : {b->FirstParameter(), b->LastParameter()})
      consider(first, second);
  return best;
}

// Needs at least two pairs, and both rows have to rise strictly, as the slopes are divided by.
Timetable::Timetable(std::vector<double> from, std::vector<double> to) : m_from(std::move(from)), m_to(std::move(to))
{
  const size_t count = m_from.size();
  std::vector<double> slopes;
  for (size_t i = 1; i < count; i++)
    slopes.push_back((m_to[i] - m_to[i - 1]) / (m_from[i] - m_from[i - 1]));
  m_speeds.push_back(slopes.front());
  // Slopes 1 and 3 give a speed of 1.5; however steep one side is, the speed stays below twice the
  // other slope.
  for (size_t i = 1; i + 1 < count; i++)
    m_speeds.push_back(2 / (1 / slopes[i - 1] + 1 / slopes[i]));   // the harmonic mean never overshoots
  m_speeds.push_back(slopes.back());
}

double Timetable::at(double x) const
{
  // Before the first number and beyond the last, the outermost cubic simply goes on.
  size_t i = 1;
  while (i + 1 < m_from.size() && x > m_from[i])
    i++;
  // t runs from 0 to 1 within the piece; the factor `width` below turns speeds over x into speeds
  // over t.
  const double width = m_from[i] - m_from[i - 1], t = (x - m_from[i - 1]) / width, r = 1 - t;
  return m_to[i - 1] * r * r * (1 + 2 * t) + m_to[i] * t * t * (1 + 2 * r) +
         width * t * r * (m_speeds[i - 1] * r - m_speeds[i] * t);
}

}   // namespace kel
