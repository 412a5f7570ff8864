/*
 * Answers questions about a NURBS surface from its knots and control points: which rows lie beside
 * a parameter, how far two surfaces are apart, and whether knots permit a crease. The row queries
 * build a Rows, which fetches the definition once and keeps the two rows beside the parameter; its
 * status must be tested before the rows are used. The deviation compares two surfaces on a grid of
 * parameters taken from both.
 */
#include "nurbSurfaceTools.h"

#include "dbImpNurbSurface.h"
#include "geUtil.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <set>

using Velt::ErrorStatus;
using Points = VxArray<VxGePoint3d>;
using Direction = VxDbImpNurbSurface::Direction;

namespace {

// Largest difference at which the start or end parameters of two surfaces still count as equal.
constexpr double kParamTolerance = 1e-7;

// The two rows of control points on both sides of a parameter. They run perpendicular to the direction of the
// parameter.
class Rows
{
public:
  Rows(const VxDbNurbSurface* surface, Direction direction, double param) : m_direction(direction)
  {
    if (!surface)
      return;
    int uDegree = 0, vDegree = 0;
    VxGeKnotVector uKnots, vKnots;
    VxArray<double> weights;
    bool isRational = false;
    status = surface->get(uDegree, vDegree, isRational, m_counts[0], m_counts[1], m_points, weights, uKnots, vKnots);
    if (status)
      return;
    const int count = m_counts[direction];
    const bool inU = direction == VxDbImpNurbSurface::U;
    const auto beside = VxDbImpNurbSurface::rowsBeside(inU ? uKnots : vKnots, inU ? uDegree : vDegree, count, param);
    // An index at or past the row count wraps round to the first rows: with 5 rows, index 5
    // becomes row 0.
    low = beside.low % count;
    high = beside.high % count;
    share = beside.share;
  }

  // Stays InvalidInput for a null surface, since the constructor then returns before it assigns a
  // status.
  ErrorStatus status = Velt::InvalidInput;
  int low = 0, high = 0;
  double share = 0;   // position of the parameter between the rows: 0 at the low one, 1 at the high one

  // A tie goes to the low row: a share of 0.5 gives low, 0.6 gives high.
  int nearest() const { return share > 0.5 ? high : low; }
  // Returns a row between two others: `part` of the way from `from` to `to`.
  void collect(int from, int to, double part, Points& points) const
  {
    points.removeAll();
    // The direction doubles as an index into m_counts, so 1 - m_direction picks the count of the
    // other direction, which is the length of a row.
    for (int i = 0; i < m_counts[1 - m_direction]; ++i)
      points.append(at(from, i) + (at(to, i) - at(from, i)) * part);
  }

private:
  const VxGePoint3d& at(int row, int column) const
  {
    // All points lie in one array in which v runs fastest. With 4 by 3 points, row 2 in U starts
    // at 2 * 3 = 6, while row 2 in V consists of points 2, 5, 8 and 11.
    return m_points[m_direction == VxDbImpNurbSurface::U ? row * m_counts[1] + column : column * m_counts[1] + row];
  }

  Direction m_direction;
  int m_counts[2] = {0, 0};
  Points m_points;
};

ErrorStatus getClosestRow(const VxDbNurbSurface* surface, Direction direction, double param, int& row, Points& points)
{
  const Rows rows(surface, direction, param);
  if (rows.status)
    return rows.status;
  row = rows.nearest();
  // With the same row at both ends nothing is interpolated, so these are the control points
  // themselves.
  rows.collect(row, row, 0, points);
  return Velt::Ok;
}

ErrorStatus getHullPoints(const VxDbNurbSurface* surface, Direction direction, double param, Points& points)
{
  const Rows rows(surface, direction, param);
  // On failure the caller's array is left as it was.
  if (!rows.status)
    rows.collect(rows.low, rows.high, rows.share, points);
  return rows.status;
}

}   // namespace

ErrorStatus vxdbiGetClosestCtrlPtsOnNurbsSurfaceInU(const VxDbNurbSurface* surface, double v, int& row, Points& points)
{
  return getClosestRow(surface, VxDbImpNurbSurface::V, v, row, points);
}
ErrorStatus vxdbiGetClosestCtrlPtsOnNurbsSurfaceInV(const VxDbNurbSurface* surface, double u, int& row, Points& points)
{
  return getClosestRow(surface, VxDbImpNurbSurface::U, u, row, points);
}
ErrorStatus vxdbiGetHullPointsOnNurbsSurfaceInU(const VxDbNurbSurface* surface, double v, Points& points)
{
  return getHullPoints(surface, VxDbImpNurbSurface::V, v, points);
}
ErrorStatus vxdbiGetHullPointsOnNurbsSurfaceInV(const VxDbNurbSurface* surface, double u, Points& points)
{
  return getHullPoints(surface, VxDbImpNurbSurface::U, u, points);
}

bool vxdbiGetNurbsSurfaceCVHullDisplay(const VxDbNurbSurface* surface)
{
  return surface && surface->imp()->isCvHullShown();
}
void vxdbiSetNurbsSurfaceCVHullDisplay(VxDbNurbSurface* surface, bool on)
{
  if (surface)
    surface->imp()->setCvHullDisplay(on);
}

// --- deviation

namespace {

// Returns the knots with full multiplicity at both ends, as they are in a direction that is not periodic.
VxGeKnotVector withFullEnds(VxGeKnotVector knots, int degree, bool isPeriodic)
{
  const double start = knots.startParam(), end = knots.endParam();
  // Adds `degree` knots at each end. In degree 3, the periodic knots 0, 1, 2 become 0, 0, 0, 0, 1,
  // 2, 2, 2, 2.
  for (int i = 0; isPeriodic && i < degree; ++i)
  {
    knots.insertAt(0, start);
    knots.append(end);
  }
  return knots;
}

// Returns the parameters where control points of either surface have most effect, except the end of the range.
std::set<double> samplesOf(const VxGeKnotVector& first, int firstDegree, const VxGeKnotVector& second, int secondDegree)
{
  VxArray<double> places, others;
  vxgeiGetBlossomAverage(first, firstDegree, places);
  vxgeiGetBlossomAverage(second, secondDegree, others);
  std::set<double> samples(places.begin(), places.end());
  // The ends of the two ranges may differ within the tolerance. Leaving out the last place of the
  // second surface keeps a second, almost equal end out of the set, as the erase below removes
  // just one value.
  for (int i = 0; i + 1 < others.length(); ++i)
    samples.insert(others[i]);
  if (!samples.empty())
    samples.erase(std::prev(samples.end()));
  return samples;
}

}   // namespace

// Keeps the largest distance found on the grid of samples. Between samples the surfaces may lie
// further apart, so the result is a lower bound.
ErrorStatus vxdbiGetNurbsSurfaceMaximumDeviation(const VxDbNurbSurface* first, const VxDbNurbSurface* second, double& u,
                                                 double& v, double& deviation)
{
  if (!first || !second)
    return Velt::InvalidInput;
  const VxDbNurbSurface* const surfaces[] = {first, second};
  VxGeKnotVector knots[2][2];   // by surface, then direction
  int degrees[2][2] = {};
  for (const int i : {0, 1})
  {
    bool isPeriodic[2] = {};
    const VxDbNurbSurface& surface = *surfaces[i];
    // The list is built before the loop starts, so all six getters run before the first status is
    // tested.
    for (const ErrorStatus status : {surface.getUKnots(knots[i][0]), surface.getVKnots(knots[i][1]),
                                     surface.getDegreeInU(degrees[i][0]), surface.getDegreeInV(degrees[i][1]),
                                     surface.isPeriodicInU(isPeriodic[0]), surface.isPeriodicInV(isPeriodic[1])})
      if (status)
        return status;
    for (const int direction : {0, 1})   // clamped surfaces already have full multiplicity at both ends
      knots[i][direction] = withFullEnds(knots[i][direction], degrees[i][direction],
                                         isPeriodic[direction] && !surface.imp()->returnsClamped());
  }
  // Points are compared at equal parameters, so the ranges must agree in both directions. Equal
  // shapes with differently scaled parameters are refused.
  for (const int direction : {0, 1})
    if (std::abs(knots[0][direction].startParam() - knots[1][direction].startParam()) > kParamTolerance ||
        std::abs(knots[0][direction].endParam() - knots[1][direction].endParam()) > kParamTolerance)
      return Velt::InvalidInput;

  const auto samples = [&](int direction) {
    return samplesOf(knots[0][direction], degrees[0][direction], knots[1][direction], degrees[1][direction]);
  };
  const std::set<double> uSamples = samples(0), vSamples = samples(1);
  deviation = 0;
  for (const double atU : uSamples)
    for (const double atV : vSamples)
    {
      VxGePoint3d one, other;
      // A sample that either surface cannot evaluate is skipped and does not make the call fail.
      if (first->evaluate(atU, atV, one) || second->evaluate(atU, atV, other))
        continue;
      // Surfaces that agree at all samples give a deviation of 0 and leave the caller's u and v
      // unassigned.
      if (const double distance = one.distanceTo(other); distance > deviation)
      {
        deviation = distance;
        u = atU;
        v = atV;
      }
    }
  return Velt::Ok;
}

// --- creases

static bool hasDenseKnot(const VxGeKnotVector& knots, int degree)
{
  // Steps from one distinct knot to the next; max keeps the loop moving if a multiplicity is 0. In
  // degree 3 a knot that occurs 3 times matches, but an end knot that occurs 4 times does not.
  // Degree 1 is left out because there every simple knot would match.
  for (int i = 0; degree > 1 && i < knots.length(); i += std::max(1, knots.multiplicityAt(i)))
    if (knots.multiplicityAt(i) == degree)
      return true;
  return false;
}

bool vxdbiHasPotentialG1Discontinuity(const VxDbNurbSurface* surface)
{
  VxGeKnotVector uKnots, vKnots;
  int uDegree = 0, vDegree = 0;
  // Knots or degrees that cannot be read count as no crease, so pickUp then lets the grip go on.
  if (!surface || surface->getUKnots(uKnots) || surface->getVKnots(vKnots) || surface->getDegreeInU(uDegree) ||
      surface->getDegreeInV(vDegree))
    return false;
  return hasDenseKnot(uKnots, uDegree) || hasDenseKnot(vKnots, vDegree);
}
