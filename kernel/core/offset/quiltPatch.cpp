/*
 * Answers geometric queries about one face, flat or spline, and interpolates a field of move
 * directions over its parameters. The constructor fixes the bounds and the box, and prepares a
 * search only for curved faces, so most queries branch on isFlat(). The directions form a grid
 * over m_bounds: at first the four corners, later all crossings of spans once setMoveDirections
 * has replaced them. They have to be set before moveDirectionAt or hasUsableDirections is asked.
 */
#include "quiltPatch.h"

#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../tolerances.h"

#include <ElSLib.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

QuiltPatch::QuiltPatch(const TopoDS_Face& face)
  : m_range(face), m_spline(splineSurfaceOf(face)), m_firstParameters{m_range.uFirst(), m_range.vFirst()},
    m_lastParameters{m_range.uLast(), m_range.vLast()}, m_bounds{{firstParameter(0), lastParameter(0)},
                                                                 {firstParameter(1), lastParameter(1)}}
{
  boxOf(face).Get(m_boxMin[0], m_boxMin[1], m_boxMin[2], m_boxMax[0], m_boxMax[1], m_boxMax[2]);
  // Without a search, a flat patch must not be asked for spans(), spanSize() or
  // setMoveDirections(), which all dereference it.
  if (!isFlat())
    m_search.emplace(m_spline, m_firstParameters, m_lastParameters);
}

gp_XY QuiltPatch::sharesOf(const gp_Pnt2d& place) const
{
  return {(place.X() - firstParameter(0)) / (lastParameter(0) - firstParameter(0)),
          (place.Y() - firstParameter(1)) / (lastParameter(1) - firstParameter(1))};
}

double QuiltPatch::extent() const
{
  return std::hypot(m_boxMax[0] - m_boxMin[0], m_boxMax[1] - m_boxMin[1], m_boxMax[2] - m_boxMin[2]);
}

double QuiltPatch::spanSize() const
{
  // Bounds number one more than spans, and the direction with fewer spans has the longer ones: 5
  // and 9 bounds give a quarter of the extent.
  return extent() / double(std::min(spans(0).size(), spans(1).size()) - 1);
}

gp_Vec QuiltPatch::normal(const gp_Pnt2d& place) const
{
  // A patch has no normal at a corner where its sides are tangent to each other. There the normal just inside is used.
  constexpr double kFlatCorner = 1e-2;
  const TangentPlane here = tangentPlaneAt(m_range.surface(), place);
  gp_XY at = place.XY();
  // Going 1% of the way to the middle leads from corner (0, 0) of a unit range to (0.005, 0.005).
  if (here.normal().Magnitude() < kFlatCorner * here.du.Magnitude() * here.dv.Magnitude())
    at += (gp_XY(firstParameter(0) + lastParameter(0), firstParameter(1) + lastParameter(1)) / 2 - at) * kFlatCorner;
  const std::optional<gp_Dir> normal = m_range.normal(at.X(), at.Y());
  return normal ? gp_Vec(*normal) : gp_Vec();
}

// --- the nearest point

double QuiltPatch::distanceToBox(const gp_XYZ& point) const
{
  gp_XYZ beside;
  // On each axis at most one difference is positive, and inside the box none is. A point 3 beside
  // it in x and 4 in y is 5 away.
  for (const int k : {0, 1, 2})
    beside.SetCoord(k + 1, std::max({m_boxMin[k] - point.Coord(k + 1), point.Coord(k + 1) - m_boxMax[k], 0.}));
  return beside.Modulus();
}

gp_Pnt2d QuiltPatch::placeOnPlane(const gp_Pnt& point) const
{
  double u = 0, v = 0;
  ElSLib::Parameters(m_range.surface().Plane(), point, u, v);
  return {u, v};
}

gp_Pnt2d QuiltPatch::placeOf(const gp_Pnt& point) const
{
  return isFlat() ? placeOnPlane(point) : m_search->footOf(point).value_or(SplineSearch::Foot()).place;
}

std::optional<gp_Pnt> QuiltPatch::nearestPointTo(const gp_Pnt& point, double nearerThan) const
{
  // The box encloses the patch, so its distance is a lower bound that can spare the search.
  if (distanceToBox(point.XYZ()) >= nearerThan)
    return {};
  if (!isFlat())
  {
    const std::optional<SplineSearch::Foot> foot = m_search->footOf(point, nearerThan);
    return foot ? std::optional(foot->point) : std::nullopt;
  }
  const gp_Pnt2d place = placeOnPlane(point);
  const gp_Pnt foot = m_range.surface().Value(place.X(), place.Y());
  return foot.Distance(point) < nearerThan && m_range.contains(place) ? std::optional(foot) : std::nullopt;
}

// --- directions in which points move

void QuiltPatch::addPieces(std::vector<MoveDirections::Piece>& to, double size) const
{
  constexpr int kFewest = 2, kMost = 8;
  // Clamping before the cast keeps a huge quotient from overflowing int. Extent 10 and size 3 give
  // 4 steps, thus up to 16 pieces.
  const int steps = int(std::clamp(std::ceil(extent() / size), double(kFewest), double(kMost)));
  const double sides[2] = {(lastParameter(0) - firstParameter(0)) / steps,
                           (lastParameter(1) - firstParameter(1)) / steps};
  for (int i = 0; i < steps; ++i)
    for (int k = 0; k < steps; ++k)
      if (const gp_Pnt2d place(firstParameter(0) + (i + 0.5) * sides[0], firstParameter(1) + (k + 0.5) * sides[1]);
          !isFlat() || m_range.contains(place))
      {
        const TangentPlane here = tangentPlaneAt(m_range.surface(), place);
        to.push_back({here.point.XYZ(), normal(place).XYZ(), here.normal().Magnitude() * sides[0] * sides[1]});
      }
}

void QuiltPatch::setMoveDirections(const std::function<gp_Vec(const gp_Pnt&)>& directionFrom)
{
  m_moveDirections.clear();
  for (const int k : {0, 1})
    m_bounds[k] = spans(k);
  // With u outermost, the direction at bounds (i, k) has index i * m_bounds[1].size() + k, on
  // which moveDirectionAt relies.
  for (const double u : m_bounds[0])
    for (const double v : m_bounds[1])
      m_moveDirections.push_back(directionFrom(m_search->spline().derivativesAt(u, v).point));
}

gp_Vec QuiltPatch::moveDirectionAt(const gp_Pnt2d& place) const
{
  size_t cell[2];
  double share[2];
  for (const int k : {0, 1})
  {
    const std::vector<double>& bounds = m_bounds[k];
    const double at = place.Coord(k + 1);
    // Leaving out the outer bounds keeps the cell valid even beyond the ends, where the share
    // extrapolates. With bounds 0, 1, 2, 3, place 1.5 falls in cell 1 with share 0.5, and place 3
    // in cell 2 with share 1.
    cell[k] = size_t(std::upper_bound(bounds.begin() + 1, bounds.end() - 1, at) - bounds.begin()) - 1;
    share[k] = (at - bounds[cell[k]]) / (bounds[cell[k] + 1] - bounds[cell[k]]);
  }
  const gp_Vec* const start = &m_moveDirections[cell[0] * m_bounds[1].size() + cell[1]];
  const gp_Vec* const end = start + m_bounds[1].size();
  return (start[0] * (1 - share[1]) + start[1] * share[1]) * (1 - share[0]) +
         (end[0] * (1 - share[1]) + end[1] * share[1]) * share[0];
}

bool QuiltPatch::hasUsableDirections() const
{
  constexpr int kSteps = 16;
  constexpr double kAlike = 0.5;   // least cosine of the angle to the normal
  // The negated comparison also rejects a zero direction or a missing normal, since 0 > 0 is
  // false.
  for (const double u : m_range.samples(true, kSteps))
    for (const double v : m_range.samples(false, kSteps))
      if (const gp_Vec direction = moveDirectionAt({u, v});
          !(direction.Dot(normal({u, v})) > kAlike * direction.Magnitude()))
        return false;
  return true;
}

}   // namespace kel
