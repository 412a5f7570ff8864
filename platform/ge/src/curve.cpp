/*
 * Measures, searches and compares curves in general, with little more to go on than evaluate,
 * which gives points and derivatives, and getInterval, which gives the parameter range. Arc length
 * runs from length through lengthBetween, which takes the spans one at a time, to smoothLength,
 * which integrates the speed. Questions about the nearest or outermost point go to paramOfMinimum,
 * with the bounds from getSpans and a probe of the curve. Those bounds must ascend, and
 * lengthBetween gives 0 for a curve that has none.
 */
#include "geCurveBase.h"

#include "curveMeasure.h"
#include "curveSearch.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geUtil.h"
#include "tolerance.h"

namespace vxge {
namespace {
// The length of the first derivative is the integrand of the arc length. If evaluate delivers no
// derivative, the speed counts as 0 and the point adds nothing to the sum.
double speedAt(const VxGeCurve3d& curve, double t)
{
  VxGePoint3d point;
  VxGeVector3d tangent;
  return curve.evaluate(t, point, &tangent, 1) > 0 ? tangent.length() : 0.0;
}

// Returns the arc length by Gauss-Legendre quadrature with eight points, which is exact up to degree 15.
double gauss(const VxGeCurve3d& curve, double from, double to)
{
  // Nodes and weights belong to the range -1 to 1 and are symmetric about 0, so one half of them
  // is stored and used on both sides. The four weights add up to 1: at a constant speed of 3 from
  // 2 to 6, `half` is 2, `sum` is 6 and the result is 12.
  static constexpr double kNode[] = {0.1834346424956498, 0.5255324099163290, 0.7966664774136267, 0.9602898564975363};
  static constexpr double kWeight[] = {0.3626837833783620, 0.3137066458778873, 0.2223810344533745, 0.1012285362903763};
  const double half = 0.5 * (to - from);
  const double middle = 0.5 * (to + from);
  double sum = 0.0;
  for (int i = 0; i < 4; ++i)
    sum += kWeight[i] * (speedAt(curve, middle - half * kNode[i]) + speedAt(curve, middle + half * kNode[i]));
  return half * sum;
}

// Halves the range until this changes the sum by no more than the tolerance, or by no more than `noise`, the error that
// rounded coordinates cause.
double refined(const VxGeCurve3d& curve, double from, double to, double whole, double tol, double noise, int depth)
{
  const double middle = 0.5 * (from + to);
  const double left = gauss(curve, from, middle);
  const double right = gauss(curve, middle, to);
  // The comparison is negated so that a difference that is not a number ends the recursion instead
  // of continuing it.
  if (depth == 0 || !(std::fabs(left + right - whole) > std::max(tol, noise)))
    return left + right;
  // Each half passes on its own sum as the new whole, which saves integrating it again, and half
  // the tolerance, so that both allowances together still make up `tol`. The noise is not halved,
  // because rounding does not shrink with the range.
  return refined(curve, from, middle, left, 0.5 * tol, noise, depth - 1) +
         refined(curve, middle, to, right, 0.5 * tol, noise, depth - 1);
}
}   // namespace

double smoothLength(const VxGeCurve3d& curve, double from, double to, double tol)
{
  const double whole = gauss(curve, from, to);
  // Far from the origin the coordinates limit the accuracy, not the length. If largestCoordinate
  // gives 1e6 for a curve of length 10, the noise is 1e-8, and a smaller tolerance has no effect.
  const double noise = 1e-14 * std::max(whole, largestCoordinate(curve.evalPoint(from)));
  // So many halvings are needed only if the speed of the curve becomes zero within the span.
  return refined(curve, from, to, whole, tol, noise, 24);
}

// If getPlaneFromPoints finds no plane, the points may still lie on a line, which is checked here.
// An empty list gives false. `plane` is set before the last test, so it may have changed even when
// the result is false.
bool planeThrough(const VxGePoint3dArray& points, double tol, VxGePlane& plane)
{
  if (VxGeUtil::getPlaneFromPoints(points, tol, plane))
    return true;
  if (points.isEmpty())
    return false;
  const VxGePoint3d first = points[0];
  const VxGePoint3d farthest = *std::max_element(points.begin(), points.end(), [&](const auto& a, const auto& b) {
    return first.distanceTo(a) < first.distanceTo(b);
  });
  const VxGeVector3d along = (farthest - first).normal();
  // `along` is meant to have unit length, so the length of the cross product is the distance of
  // the point from the line.
  for (const VxGePoint3d& point : points)
    if (!(along.crossProduct(point - first).length() <= tol))
      return false;
  plane.set(first, along.perpVector());
  return !along.isZeroLength();
}
}   // namespace vxge

VxGeCurve3d::~VxGeCurve3d() = default;

bool VxGeCurve3d::isValid() const
{
  return true;
}

bool VxGeCurve3d::hasStartPoint(VxGePoint3d& point) const
{
  VxGeInterval interval;
  if (!getInterval(interval) || !interval.isBoundedBelow())
    return false;
  point = evalPoint(interval.lowerBound());
  return true;
}

bool VxGeCurve3d::hasEndPoint(VxGePoint3d& point) const
{
  VxGeInterval interval;
  if (!getInterval(interval) || !interval.isBoundedAbove())
    return false;
  point = evalPoint(interval.upperBound());
  return true;
}

VxGePoint3d VxGeCurve3d::evalPoint(double t) const
{
  VxGePoint3d point;
  evaluate(t, point, nullptr, 0);
  return point;
}

VxGePoint3d VxGeCurve3d::evalPoint(double t, int count, VxArray<VxGeVector3d>& derivatives) const
{
  // No caller needs more than 25 derivatives, and an absurd count must not become an absurd allocation.
  count = std::clamp(count, 0, 25);
  VxGePoint3d point;
  // The array must have room for `count` vectors before evaluate writes into it. Afterwards it is
  // cut to the number that evaluate reports: if 3 are requested and 2 delivered, its length is 2.
  derivatives.setLogicalLength(count);
  derivatives.setLogicalLength(evaluate(t, point, derivatives.asArrayPtr(), count));
  return point;
}

// Gives the bounds of the spans, one more than there are spans. Here the whole range is a single
// span, and an unbounded curve leaves the list empty.
void VxGeCurve3d::getSpans(VxArray<double>& bounds) const
{
  bounds.removeAll();
  VxGeInterval interval;
  if (!getInterval(interval) || !interval.isBounded())
    return;
  bounds.append(interval.lowerBound());
  bounds.append(interval.upperBound());
}

bool VxGeCurve3d::getSamplePoints(int count, VxGePoint3dArray& points) const
{
  points.removeAll();
  VxGeInterval interval;
  // Two points are the minimum, since the range is divided by `count - 1`.
  if (count < 2 || !getInterval(interval) || !interval.isBounded())
    return false;
  points.setPhysicalLength(count);
  for (int i = 0; i + 1 < count; ++i)
    points.append(evalPoint(interval.lowerBound() + interval.length() * i / (count - 1)));
  // The last point is taken at the upper bound itself, so that rounding cannot move it off the
  // end. Five points on 0 to 10 lie at 0, 2.5, 5, 7.5 and 10.
  points.append(evalPoint(interval.upperBound()));
  return true;
}

double VxGeCurve3d::length(double from, double to, double tol) const
{
  if (from > to)
    std::swap(from, to);
  VxGeInterval interval;
  if (!getInterval(interval) || !(to > from))
    return 0.0;
  const double lower = interval.lowerBound();
  const double upper = interval.upperBound();
  // Cuts a stretch to the range of the curve. A stretch that lies outside has length 0.
  const auto between = [&](double a, double b) {
    a = std::max(a, lower);
    b = std::min(b, upper);
    return b > a ? lengthBetween(a, b, tol) : 0.0;
  };
  // What lies beyond the end of a closed curve is its beginning again.
  const double turn = interval.length();
  // On a closed curve from 0 to 10, the length from 8 to 13 is that from 8 to 10 plus that from 0
  // to 3. The ends are compared only if `to` exceeds the range, which spares the usual call that
  // work.
  const bool again = to > upper && isClosed(vxge::kJointTolerance);
  return between(from, to) + (again ? between(std::max(from, upper) - turn, to - turn) : 0.0);
}

// Both parameters are changed even if nothing remains. With the range 0 to 5, 3 to 9 becomes 3 to
// 5, whereas 6 to 9 becomes 6 to 5 and gives false.
bool VxGeCurve3d::clampRange(double& from, double& to) const
{
  VxGeInterval interval;
  if (!getInterval(interval))
    return false;
  from = std::max(from, interval.lowerBound());
  to = std::min(to, interval.upperBound());
  return from < to;
}

double VxGeCurve3d::lengthBetween(double from, double to, double tol) const
{
  VxArray<double> bounds;
  getSpans(bounds);
  double sum = 0.0;
  for (int i = 0; i + 1 < bounds.length(); ++i)
  {
    const double low = std::max(from, bounds[i]);
    const double high = std::min(to, bounds[i + 1]);
    // Quadrature needs a smooth stretch, so it never crosses a bound. The tolerance is shared
    // equally among all spans: with five bounds and 1e-6, each span gets 2.5e-7.
    if (low < high)
      sum += vxge::smoothLength(*this, low, high, tol / (bounds.length() - 1));
  }
  return sum;
}

VxGePoint3d VxGeCurve3d::closestPointTo(const VxGePoint3d& point, double* t) const
{
  const double nearest = isValid() ? nearestParam(point) : 0.0;
  if (t)
    *t = nearest;
  return evalPoint(nearest);
}

double VxGeCurve3d::nearestParam(const VxGePoint3d& point) const
{
  VxArray<double> bounds;
  getSpans(bounds);
  return vxge::paramOfMinimum(bounds, vxge::distanceRounding(*this, point),
                              [&](double t) { return vxge::distanceProbe(*this, t, point); });
}

double VxGeCurve3d::paramOf(const VxGePoint3d& point, const VxGeTol& tol) const
{
  VxGeInterval interval;
  VxGePoint3d end;
  if (!getInterval(interval))
    return 0.0;
  // The ends come first, so that a point within tolerance of one gets the exact bound and not a
  // parameter found by search. If both ends match, as on a closed curve, the lower bound wins.
  if (hasStartPoint(end) && end.isEqualTo(point, tol))
    return interval.lowerBound();
  if (hasEndPoint(end) && end.isEqualTo(point, tol))
    return interval.upperBound();
  return nearestParam(point);
}

bool VxGeCurve3d::isOn(const VxGePoint3d& point, const VxGeTol& tol) const
{
  return isValid() && closestPointTo(point).isEqualTo(point, tol);
}

double VxGeCurve3d::paramAtExtreme(const VxGeVector3d& direction) const
{
  VxArray<double> bounds;
  getSpans(bounds);
  return vxge::paramOfMinimum(bounds, vxge::distanceRounding(*this, VxGePoint3d()) * direction.length(),
                              [&](double t) { return vxge::extremeProbe(*this, t, direction); });
}

VxGeBoundBlock3d VxGeCurve3d::boundBlock() const
{
  VxGeBoundBlock3d block;
  if (!isValid())
    return block;
  for (const VxGeVector3d& axis : {VxGeVector3d(1, 0, 0), VxGeVector3d(0, 1, 0), VxGeVector3d(0, 0, 1)})
  {
    // The two opposite directions yield the outermost points on both sides of an axis, so six
    // points of the curve span the block.
    block.extend(evalPoint(paramAtExtreme(axis)));
    block.extend(evalPoint(paramAtExtreme(-axis)));
  }
  return block;
}

bool VxGeCurve3d::isClosed(const VxGeTol& tol) const
{
  VxGePoint3d start, end;
  if (!hasStartPoint(start) || !hasEndPoint(end))
    return false;
  // The centres of very flat arcs are far away, which makes their ends inexact. Such a difference is no gap in a chain.
  double allowed = tol.equalPoint();
  const auto* const chain = dynamic_cast<const VxGeCompositeCurve3d*>(this);
  // Only circular arcs that are direct pieces of the chain can widen the tolerance, and the
  // largest value counts. For other curves `chain` is null and the loop does not run.
  for (int i = 0; chain && i < chain->count(); ++i)
    if (const auto* const arc = dynamic_cast<const VxGeCircArc3d*>(chain->at(i)))
      allowed = std::max(allowed, vxge::pointTolerance(tol, arc->center()));
  return start.isEqualTo(end, VxGeTol(allowed));
}

bool VxGeCurve3d::isLinear(VxGeLine3d&, const VxGeTol&) const
{
  return false;
}

// A straight curve lies in many planes, and this picks one that contains it. Where isLinear gives
// false, so does this, and `plane` stays as it was.
bool VxGeCurve3d::isPlanar(VxGePlane& plane, const VxGeTol& tol) const
{
  VxGeLine3d line;
  if (!isLinear(line, tol))
    return false;
  plane.set(line.pointOnLine(), line.direction().perpVector());
  return true;
}

bool VxGeCurve3d::isEqualTo(const VxGeCurve3d& curve, const VxGeTol& tol) const
{
  if (&curve == this)
    return isValid();
  VxGeInterval mine, other;
  if (curve.type() != type() || !getInterval(mine) || !curve.getInterval(other) ||
      mine.isBoundedBelow() != other.isBoundedBelow() || mine.isBoundedAbove() != other.isBoundedAbove())
    return false;
  if (mine.isBounded())
  {
    constexpr int kFractions = 16;
    for (int i = 0; i <= kFractions; ++i)
    {
      // Points are compared at equal shares of each curve's own range, so the ranges may differ:
      // at a share of 0.25, 0 to 1 gives 0.25 and 0 to 10 gives 2.5. The direction counts, since
      // start is compared with start.
      const double share = double(i) / kFractions;
      if (!evalPoint(mine.lowerBound() + share * mine.length())
             .isEqualTo(curve.evalPoint(other.lowerBound() + share * other.length()), tol))
        return false;
    }
    return hasSameShape(curve, tol);
  }
  // Only lines and rays are unbounded: compare one point and the direction.
  const auto startOf = [](const VxGeInterval& interval) {
    return interval.isBoundedBelow() ? interval.lowerBound() : interval.isBoundedAbove() ? interval.upperBound() : 0.0;
  };
  VxGePoint3d here, there;
  VxGeVector3d along, alongOther;
  evaluate(startOf(mine), here, &along, 1);
  curve.evaluate(startOf(other), there, &alongOther, 1);
  const bool endless = !mine.isBoundedBelow() && !mine.isBoundedAbove();
  // A ray must begin at the same point, but an endless line can have its parameter 0 anywhere, so
  // there it is enough that the point lies on the other line.
  return along.isCodirectionalTo(alongOther, tol) && (endless ? curve.isOn(here, tol) : here.isEqualTo(there, tol));
}

bool VxGeCurve3d::hasSameShape(const VxGeCurve3d&, const VxGeTol&) const
{
  return true;
}

bool VxGeCurve3d::explode(VxArray<VxGeCurve3d*>&) const
{
  return false;
}

// Returns a new chain that the caller owns, or null if one of the curves lacks an end or the gap
// exceeds the tolerance. Curves that explode contribute their pieces, others a copy, so neither
// operand is put into the chain itself.
VxGeCompositeCurve3d* VxGeCurve3d::joinWith(const VxGeCurve3d& next, const VxGeTol& tol) const
{
  VxGePoint3d end, start, unused;
  if (!hasEndPoint(end) || !next.hasStartPoint(start) || !hasStartPoint(unused) || !next.hasEndPoint(unused) ||
      !end.isEqualTo(start, tol))
    return nullptr;
  VxArray<VxGeCurve3d*> pieces;
  for (const VxGeCurve3d* curve : {this, &next})
  {
    VxArray<VxGeCurve3d*> own;
    if (!curve->explode(own))
      own.append(curve->copy());
    pieces.append(own);
  }
  VxArray<int> flags;
  for (int i = 0; i < pieces.length(); ++i)
    flags.append(1);
  return new VxGeCompositeCurve3d(pieces, flags);
}
