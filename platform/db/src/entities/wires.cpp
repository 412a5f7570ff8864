/*
 * Computes outlines, intersections and snap points of curves and appends them to an array of the
 * caller. vxdbPiecesOf() splits chains where their pieces must be handled one by one.
 * Intersections seen along a direction are found between flattened images of the curves, and
 * addPointsBehind() leads each place back to the first curve; the nearest point is found in a
 * similar way. Other snap modes go to snapToPiece(), which uses addZeros() to search for
 * perpendiculars and tangents on curves.
 */
#include "wires.h"

#include "geEntities.h"
#include "geIntersect.h"
#include "geMatrix.h"
#include "geUtil.h"

#include <algorithm>
#include <functional>
#include <vector>

VxGeMatrix3d vxdbProjectionOnto(const VxGePlane& plane)
{
  // Removes the part along the normal, which must have length 1, and adds the distance of the
  // plane. It relies on a new matrix being the identity. For the plane z = 5 the row of z becomes
  // (0, 0, 0, 5), so (3, 4, 9) goes to (3, 4, 5).
  const VxGeVector3d n = plane.normal();
  const VxGePoint3d origin = plane.pointOnPlane();
  VxGeMatrix3d matrix;
  for (int row = 0; row < 3; ++row)
  {
    for (int column = 0; column < 3; ++column)
      matrix(row, column) -= n[row] * n[column];
    matrix(row, 3) = n[row] * n.dotProduct(origin.asVector());
  }
  return matrix;
}

VxArray<const VxGeCurve3d*> vxdbPiecesOf(const VxGeCurve3d& curve)
{
  VxArray<const VxGeCurve3d*> pieces;
  // One level is opened: a chain inside a chain stays one piece.
  if (!curve.isKindOf(VxGe::kCompositeCurve3d))
    pieces.append(&curve);
  else
    for (int i = 0; i < static_cast<const VxGeCompositeCurve3d&>(curve).count(); ++i)
      pieces.append(static_cast<const VxGeCompositeCurve3d&>(curve).at(i));
  return pieces;
}

std::unique_ptr<VxGeCompositeCurve3d> vxdbChainOf(const VxArray<VxGeCurve3d*>& pieces)
{
  VxArray<int> owned(pieces.length());
  for (int i = 0; i < pieces.length(); ++i)
    owned.append(1);
  return std::make_unique<VxGeCompositeCurve3d>(pieces, owned);
}

void vxdbAppendOutline(const VxGeCurve3d& curve, VxGePoint3dArray& points)
{
  constexpr int kStepsOfSpan = 16;   // a quarter of a circle, or the part between two knots
  // Leaves out a point equal to the last one, so the joint of two pieces is not doubled.
  const auto add = [&](const VxGePoint3d& point) {
    if (points.isEmpty() || !points.last().isEqualTo(point))
      points.append(point);
  };
  for (const VxGeCurve3d* piece : vxdbPiecesOf(curve))
  {
    VxArray<double> bounds;
    piece->getSpans(bounds);
    if (bounds.isEmpty())
      continue;
    add(piece->evalPoint(bounds[0]));
    const int steps = piece->isKindOf(VxGe::kLinearEnt3d) ? 1 : kStepsOfSpan;
    // The last step takes the bound itself, free of rounding. Between 0 and 1.6, step 4 of 16 is
    // at 0.4.
    for (int i = 0; i + 1 < bounds.length(); ++i)
      for (int k = 1; k <= steps; ++k)
        add(piece->evalPoint(k == steps ? bounds[i + 1] : bounds[i] + (bounds[i + 1] - bounds[i]) * k / steps));
  }
}

void vxdbRemoveDuplicates(VxGePoint3dArray& points)
{
  std::vector<std::pair<double, int>> order;
  for (int i = 0; i < points.length(); ++i)
    order.emplace_back(vxdbSortKey(points[i]), i);
  std::sort(order.begin(), order.end());
  std::vector<bool> repeated(order.size());
  // Equal points have similar keys, so a point is compared with those that follow within the
  // tolerance instead of with all. The later index is marked: of equal points at 2 and 4, the one
  // at 2 stays.
  for (auto one = order.begin(); one != order.end(); ++one)
    for (auto next = one + 1; next != order.end() && next->first <= one->first + kSortKeyTolerance; ++next)
      if (fuzzeqpt(points[one->second], points[next->second]))
        repeated[size_t(std::max(one->second, next->second))] = true;
  int kept = 0;
  for (int i = 0; i < points.length(); ++i)
    if (!repeated[size_t(i)])
      points[kept++] = points[i];
  points.setLogicalLength(kept);
}

// --- intersections

namespace {
// A curve projected onto a plane. A line perpendicular to the plane becomes a point.
struct ProjectedCurve
{
  // All points of a perpendicular line land on the same place, so the one closest to the plane's
  // origin will do. For other curves this point is not used.
  ProjectedCurve(const VxGeCurve3d& curve, const VxGePlane& plane)
    : image(curve.affineImage(vxdbProjectionOnto(plane))),
      point(plane.closestPointTo(curve.closestPointTo(plane.pointOnPlane())))
  {}
  bool isPoint() const { return !image; }

  std::unique_ptr<VxGeCurve3d> image;   // null if it is a point
  VxGePoint3d point;
};

// Adds the points of the curve that are projected to a place on the plane.
void addPointsBehind(const VxGeCurve3d& curve, const VxGePoint3d& place, const VxGeVector3d& direction,
                     VxGePoint3dArray& points)
{
  constexpr double kLooseness = 1e-7;   // the place itself has an error, because it is the result of a search
  // A line through the place along the view can hit the curve more than once, as with a circle
  // seen from its edge.
  const VxGeCurveCurveInt3d sight(curve, VxGeLine3d(place, direction), VxGeVector3d(), VxGeTol(kLooseness));
  for (int i = 0; i < sight.numIntPoints(); ++i)
    points.append(sight.intPoint(i));
  // This way at least one point is appended for a place; addNearest() relies on it.
  if (sight.numIntPoints() == 0)
    points.append(curve.closestPointTo(place));
}
}   // namespace

void vxdbIntersectCurves(const VxGeCurve3d& own, const VxGeCurve3d& other, const VxGePlane* plane,
                         VxGePoint3dArray& points)
{
  if (!plane)
  {
    const VxGeCurveCurveInt3d meetings(own, other);
    for (int i = 0; i < meetings.numIntPoints(); ++i)
      points.append(meetings.intPoint(i));
    return;
  }

  const ProjectedCurve mine(own, *plane), theirs(other, *plane);
  VxGePoint3dArray places;
  constexpr double kLooseness = 1e-7;
  if (mine.isPoint() && theirs.isPoint())
  {
    if (fuzzeqpt(mine.point, theirs.point))
      places.append(mine.point);
  }
  else if (mine.isPoint() || theirs.isPoint())
  {
    const VxGePoint3d& point = mine.isPoint() ? mine.point : theirs.point;
    const ProjectedCurve& line = mine.isPoint() ? theirs : mine;
    if (line.image->isOn(point, VxGeTol(kLooseness)))
      places.append(point);
  }
  else
    vxdbIntersectCurves(*mine.image, *theirs.image, nullptr, places);
  // The places lie on the plane and are led back to the first curve. With a normal along z, the x
  // axis and a line parallel to y through (0, 0, 10) give (0, 0, 0), whatever the height of the
  // plane.
  for (const VxGePoint3d& place : places)
    addPointsBehind(own, place, plane->normal(), points);
}

// --- snapping

namespace {
// Appends the points at which a function of the curve's point and derivative is zero. Nothing if it is zero everywhere,
// as it is for perpendiculars from the centre of a circle.
void addZeros(const VxGeCurve3d& curve, const std::function<double(const VxGePoint3d&, const VxGeVector3d&)>& measure,
              VxGePoint3dArray& points)
{
  constexpr int kStepsOfSpan = 8;
  constexpr int kHalvings = 60;
  VxArray<double> bounds, places, values;
  curve.getSpans(bounds);
  for (int i = 0; i + 1 < bounds.length(); ++i)
    for (int k = 0; k < kStepsOfSpan; ++k)
      places.append(bounds[i] + (bounds[i + 1] - bounds[i]) * k / kStepsOfSpan);
  if (!bounds.isEmpty())
    places.append(bounds.last());

  double largest = 0.0, noise = 0.0;
  const auto at = [&](double t) {
    VxGePoint3d point;
    VxGeVector3d derivative;
    curve.evaluate(t, point, &derivative, 1);
    // The rounding error to expect grows with the distance from the origin and the length of the
    // derivative: at 1e6 with length 10 it is about 1e-6.
    noise = std::max(noise, 1e-13 * (1.0 + point.asVector().length()) * derivative.length());
    return measure(point, derivative);
  };
  for (const double t : places)
  {
    values.append(at(t));
    largest = std::max(largest, std::fabs(values.last()));
  }
  // A curve without spans also ends here, because both numbers are then 0.
  if (largest <= noise)
    return;
  for (int i = 0; i < places.length(); ++i)
  {
    const bool isZero = std::fabs(values[i]) <= noise;
    if (isZero)
      points.append(curve.evalPoint(places[i]));
    // A step next to a zero sample is skipped, so that the same zero is not found twice.
    if (isZero || i + 1 == places.length() || std::fabs(values[i + 1]) <= noise || values[i] * values[i + 1] > 0)
      continue;
    // The sign at low stays that of the first sample. Sixty halvings shrink the step by a factor
    // of about 1e18, beyond the precision of a double.
    double low = places[i], high = places[i + 1];
    for (int k = 0; k < kHalvings; ++k)
    {
      const double middle = 0.5 * (low + high);
      (at(middle) * values[i] > 0 ? low : high) = middle;
    }
    points.append(curve.evalPoint(low));
  }
}

void addNearest(const VxGeCurve3d& curve, const VxDbSnap& snap, VxGePoint3dArray& points)
{
  const VxGePlane screen(snap.pick, snap.viewDir);
  const ProjectedCurve seen(curve, screen);
  if (snap.viewDir.isZeroLength() || seen.isPoint())
  {
    points.append(curve.closestPointTo(snap.pick));
    return;
  }
  VxGePoint3dArray behind;
  addPointsBehind(curve, seen.image->closestPointTo(snap.pick), screen.normal(), behind);
  // More distance along the view direction means closer to the viewer: of -2 and 3, the point at 3
  // wins.
  const VxGePoint3d* front = &behind[0];   // the point closest to the viewer
  for (const VxGePoint3d& point : behind)
    if (screen.signedDistanceTo(point) > screen.signedDistanceTo(*front))
      front = &point;
  points.append(*front);
}

void snapToPiece(const VxGeCurve3d& piece, const VxDbSnap& snap, bool inChain, VxGePoint3dArray& points)
{
  const bool isLinear = piece.isKindOf(VxGe::kLinearEnt3d);
  const auto* arc = dynamic_cast<const VxGeArcEnt3d*>(&piece);
  VxGeInterval range;
  piece.getInterval(range);
  const bool isWhole = arc && piece.isClosed();

  switch (snap.mode)
  {
  case VxDbSnap::kEnd: {
    VxGePoint3d end;
    if (!isWhole && piece.hasStartPoint(end))
      points.append(end);
    if (!isWhole && piece.hasEndPoint(end))
      points.append(end);
    break;
  }
  case VxDbSnap::kMiddle:
    if ((isLinear || arc) && !isWhole && range.isBounded())
      points.append(piece.evalPoint(0.5 * (range.lowerBound() + range.upperBound())));
    break;
  case VxDbSnap::kCenter:
    if (arc)
      points.append(arc->center());
    break;
  // Starts at the first multiple of a quarter turn in the range, with 1e-9 to spare at both ends;
  // the clamp keeps the parameter inside. A range from 1.0 to 4.0 gives 1.57 and 3.14.
  case VxDbSnap::kQuadrant:
    if (arc && !inChain)
      for (double angle = std::ceil(range.lowerBound() / M_PI_2 - 1e-9) * M_PI_2; angle < range.upperBound() + 1e-9;
           angle += M_PI_2)
        points.append(piece.evalPoint(std::min(std::max(angle, range.lowerBound()), range.upperBound())));
    break;
  case VxDbSnap::kPerpendicular:
    if (isLinear)
    {
      // The closest point may be an end of the segment instead of a foot. On the segment from (0,
      // 0) to (10, 0), the point (4, 3) finds (4, 0), which is accepted; (12, 3) finds (10, 0),
      // and the way there, (-2, -3), is not perpendicular, so nothing is added.
      const VxGePoint3d foot = piece.closestPointTo(snap.last);
      const VxGeVector3d away = foot - snap.last;
      if (away.isZeroLength() || away.isPerpendicularTo(static_cast<const VxGeLinearEnt3d&>(piece).direction()))
        points.append(foot);
    }
    else
      addZeros(
        piece, [&](const VxGePoint3d& p, const VxGeVector3d& d) { return (p - snap.last).dotProduct(d); }, points);
    break;
  // The cross product vanishes where the line from the last point runs along the curve. Its part
  // along the normal has a sign, which addZeros() needs. From (2, 0) to the unit circle this
  // happens at 60 and 300 degrees.
  case VxDbSnap::kTangent:
    if (arc && !inChain)
      addZeros(
        piece,
        [&](const VxGePoint3d& p, const VxGeVector3d& d) {
          return (p - snap.last).crossProduct(d).dotProduct(arc->normal());
        },
        points);
    break;
  default: break;
  }
}
}   // namespace

void vxdbSnapTo(const VxGeCurve3d& curve, const VxDbSnap& snap, VxGePoint3dArray& points)
{
  if (snap.mode == VxDbSnap::kNearest)
    return addNearest(curve, snap, points);
  // In a chain, the end of one piece and the start of the next are both offered, so joints come
  // twice.
  const auto pieces = vxdbPiecesOf(curve);
  for (const VxGeCurve3d* piece : pieces)
    snapToPiece(*piece, snap, curve.isKindOf(VxGe::kCompositeCurve3d), points);
}
