/*
 * Implements NURBS curves on top of Open CASCADE's Geom_BSplineCurve. The engine curve sits in a
 * shared, constant Spline that also caches its range and whether it is closed; a null pointer
 * means an empty curve. Changes are therefore made on a copy, which is wrapped in a new Spline and
 * swapped in only when complete. Fit data, if present, must be moved, reversed or purged along
 * with the curve. Searches for the nearest or extreme point split the curve with getSpans and give
 * each span a lower bound from its control points.
 */
#include "nurb.h"

#include "curveMeasure.h"
#include "curveSearch.h"
#include "geEntities.h"
#include "geOcct.h"
#include "tolerance.h"

// The range and the closed flag are read once here, so the engine curve must be finished before it
// is wrapped; a later change would leave them stale.
VxGeNurbCurve3d::Spline::Spline(const Handle(Geom_BSplineCurve) & engineCurve)
  : curve(engineCurve), first(engineCurve->FirstParameter()), last(engineCurve->LastParameter()),
    closed(engineCurve->IsPeriodic() ||
           fromGp(engineCurve->StartPoint()).isEqualTo(fromGp(engineCurve->EndPoint()), vxge::kJointTolerance))
{}

VxGeSplineEnt3d::~VxGeSplineEnt3d() = default;

bool VxGeSplineEnt3d::getFitData(VxGeFitData& data) const
{
  // Without fit data the argument stays untouched.
  if (!m_fitData)
    return false;
  data = *m_fitData;
  return true;
}

VxGeNurbCurve3d::VxGeNurbCurve3d() = default;

VxGeNurbCurve3d::VxGeNurbCurve3d(std::shared_ptr<const Spline> spline) : m_spline(std::move(spline))
{}

VxGeNurbCurve3d::VxGeNurbCurve3d(int degree, const VxGeKnotVector& knots, const VxGePoint3dArray& points, bool periodic)
  : VxGeNurbCurve3d(degree, knots, points, VxArray<double>(), periodic)
{}

VxGeNurbCurve3d::VxGeNurbCurve3d(int degree, const VxGeKnotVector& knots, const VxGePoint3dArray& points,
                                 const VxArray<double>& weights, bool periodic)
  : m_spline(vxge::makeSpline(degree, knots, points, weights))
{
  if (periodic)
    makePeriodic();   // has no effect on an open curve
}

VxGeNurbCurve3d::~VxGeNurbCurve3d() = default;

VxGeNurbCurve3d* VxGeNurbCurve3d::copy() const
{
  return new VxGeNurbCurve3d(*this);
}

int VxGeNurbCurve3d::degree() const
{
  return m_spline ? m_spline->curve->Degree() : 0;
}

VxGeKnotVector VxGeNurbCurve3d::knots() const
{
  VxGeKnotVector knots;
  if (!m_spline)
    return knots;
  const Geom_BSplineCurve& curve = *m_spline->curve;
  // Writes each knot as often as its multiplicity: a cubic with the knots 0 and 1, both fourfold,
  // gives four zeros and four ones. On a periodic curve the last knot repeats the first one, so it
  // is listed once, just to close the period.
  for (int i = 1; i <= curve.NbKnots(); ++i)
    for (int k = curve.IsPeriodic() && i == curve.NbKnots() ? 1 : curve.Multiplicity(i); k > 0; --k)
      knots.append(curve.Knot(i));
  return knots;
}

int VxGeNurbCurve3d::numControlPoints() const
{
  return m_spline ? m_spline->curve->NbPoles() : 0;
}

VxGePoint3d VxGeNurbCurve3d::controlPointAt(int i) const
{
  // The engine counts poles from 1, hence the shift. An index out of range gives a default point.
  return i >= 0 && i < numControlPoints() ? fromGp(m_spline->curve->Pole(i + 1)) : VxGePoint3d();
}

bool VxGeNurbCurve3d::setControlPointAt(int i, const VxGePoint3d& point)
{
  // An empty curve has no control points, so this also protects m_spline below. One test of the
  // sum finds any coordinate that is infinite or not a number.
  if (i < 0 || i >= numControlPoints() || !std::isfinite(point.x + point.y + point.z))
    return false;
  const Handle(Geom_BSplineCurve) curve = vxge::copyOf(m_spline->curve);
  curve->SetPole(i + 1, toGp(point));
  m_spline = std::make_shared<Spline>(curve);
  // The moved control point changes the shape, so the curve no longer follows its fit points.
  purgeFitData();
  return true;
}

bool VxGeNurbCurve3d::isRational() const
{
  return m_spline && m_spline->curve->IsRational();
}

VxArray<double> VxGeNurbCurve3d::weights() const
{
  VxArray<double> weights;
  if (isRational())
    for (int i = 1; i <= m_spline->curve->NbPoles(); ++i)
      weights.append(m_spline->curve->Weight(i));
  return weights;
}

bool VxGeNurbCurve3d::isPeriodic() const
{
  return m_spline && m_spline->curve->IsPeriodic();
}

bool VxGeNurbCurve3d::makePeriodic()
{
  // An already periodic curve counts as success, an empty one as failure.
  if (!m_spline || isPeriodic())
    return m_spline != nullptr;
  const auto periodic = vxge::guarded<vxge::SplinePtr>(nullptr, [&]() -> vxge::SplinePtr {
    const Handle(Geom_BSplineCurve) curve = vxge::copyOf(m_spline->curve);
    // The conversion works on the copy, so a failure leaves this curve as it was.
    return vxge::makePeriodic(curve) ? std::make_shared<Spline>(curve) : nullptr;
  });
  if (!periodic)
    return false;
  *this = VxGeNurbCurve3d(periodic);
  return true;
}

bool VxGeNurbCurve3d::makeNonPeriodic()
{
  // A curve that is already open counts as success, an empty one as failure.
  if (!isPeriodic())
    return m_spline != nullptr;
  const auto open = vxge::guarded<vxge::SplinePtr>(nullptr, [&] {
    const Handle(Geom_BSplineCurve) curve = vxge::copyOf(m_spline->curve);
    curve->SetNotPeriodic();
    vxge::clampEnds(curve);
    return std::make_shared<Spline>(curve);
  });
  if (!open)
    return false;
  *this = VxGeNurbCurve3d(open);
  return true;
}

namespace {
// Collects the knots at which the derivatives from both sides do not agree.
template<class Agree>
bool collectKinks(const VxGeNurbCurve3d::Spline* spline, VxArray<double>& params, const Agree& agree)
{
  params.removeAll();
  if (!spline)
    return false;
  const Geom_BSplineCurve& curve = *spline->curve;
  const int last = curve.NbKnots();
  // LocalD1 evaluates the polynomial of the given knot span even at its border, which yields the
  // derivative from one chosen side of the knot.
  const auto derivative = [&](int knot, int from, int to) {
    gp_Pnt point;
    gp_Vec tangent;
    curve.LocalD1(curve.Knot(knot), from, to, point, tangent);
    return fromGp(tangent);
  };
  // On a periodic curve the joint is a knot like any other, so the loop starts at 1 and takes the
  // derivative before it from the last span. The ends of an open curve are skipped.
  for (int i = curve.IsPeriodic() ? 1 : 2; i < last; ++i)
    if (curve.Multiplicity(i) >= curve.Degree() &&
        !agree(i == 1 ? derivative(last, last - 1, last) : derivative(i, i - 1, i), derivative(i, i, i + 1)))
      params.append(curve.Knot(i));
  return !params.isEmpty();
}
}   // namespace

bool VxGeNurbCurve3d::getParamsOfC1Discontinuity(VxArray<double>& params, const VxGeTol& tol) const
{
  const double allowed = vxge::shapeTolerance(tol.equalVector(), 1.0);
  return collectKinks(m_spline.get(), params, [&](const VxGeVector3d& before, const VxGeVector3d& after) {
    // Compares length as well as direction: (1,0,0) before and (2,0,0) after is a break here, but
    // not for getParamsOfG1Discontinuity. The limit is relative to the longer derivative.
    return (after - before).length() <= allowed * std::max(before.length(), after.length());
  });
}

bool VxGeNurbCurve3d::getParamsOfG1Discontinuity(VxArray<double>& params, const VxGeTol& tol) const
{
  const VxGeTol allowed(tol.equalPoint(), vxge::shapeTolerance(tol.equalVector(), 1.0));
  return collectKinks(m_spline.get(), params, [&](const VxGeVector3d& before, const VxGeVector3d& after) {
    return before.isCodirectionalTo(after, allowed);
  });
}

bool VxGeNurbCurve3d::getInterval(VxGeInterval& interval) const
{
  if (!m_spline)
    return false;
  interval = VxGeInterval(m_spline->first, m_spline->last);
  return true;
}

int VxGeNurbCurve3d::evaluate(double t, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const
{
  if (!m_spline)
    return 0;
  const Geom_BSplineCurve& curve = *m_spline->curve;
  t = m_spline->bringInside(t);
  gp_Pnt at;
  gp_Vec d[3];
  // Asks the engine for no more derivatives than needed. With a count of zero the derivatives
  // pointer is not used and may be null.
  if (count <= 0)
    curve.D0(t, at);
  else if (count == 1)
    curve.D1(t, at, d[0]);
  else if (count == 2)
    curve.D2(t, at, d[0], d[1]);
  else
    curve.D3(t, at, d[0], d[1], d[2]);
  point = fromGp(at);
  for (int i = 0; i < std::min(count, 3); ++i)
    derivatives[i] = fromGp(d[i]);
  // D3 delivers at most three derivatives, so higher orders are fetched one by one: a count of 5
  // adds orders 4 and 5.
  for (int i = 3; i < count; ++i)
    derivatives[i] = fromGp(curve.DN(t, i + 1));
  return std::max(count, 0);
}

void VxGeNurbCurve3d::getSpans(VxArray<double>& bounds) const
{
  bounds.removeAll();
  if (!m_spline)
    return;
  const Geom_BSplineCurve& curve = *m_spline->curve;
  // A cubic turns at most twice between two knots; higher degrees turn more often.
  const int parts = (curve.Degree() + 2) / 3;
  // Degree 5 gives (5 + 2) / 3 = 2 parts, so the knots 0, 3, 4 become the bounds 0, 1.5, 3, 3.5,
  // 4.
  for (int i = 1; i < curve.NbKnots(); ++i)
    for (int k = 0; k < parts; ++k)
      bounds.append(curve.Knot(i) + (curve.Knot(i + 1) - curve.Knot(i)) * k / parts);
  bounds.append(m_spline->last);
}

namespace {
// Returns a lower bound of the measure for every span of `getSpans`: there the curve stays within the box of the
// control points that shape it.
template<class FloorOf>
std::vector<double> floorsOf(const Geom_BSplineCurve& curve, int spans, const FloorOf& floorOf)
{
  const int knotSpans = curve.NbKnots() - 1;
  std::vector<double> floors;
  floors.reserve(static_cast<size_t>(spans));
  int firstPole = 0;
  for (int i = 1; i <= knotSpans; ++i)
  {
    VxGeBoundBlock3d hull;
    // A span is shaped by degree + 1 consecutive poles. The remainder wraps the index round on a
    // periodic curve.
    for (int k = 0; k <= curve.Degree(); ++k)
      hull.extend(fromGp(curve.Pole((firstPole + k) % curve.NbPoles() + 1)));
    // getSpans cuts every knot span into the same number of parts, and all of them share the floor
    // of the whole knot span. This must stay in step with getSpans, or floors and bounds no longer
    // match.
    floors.insert(floors.end(), static_cast<size_t>(spans / knotSpans), floorOf(hull));
    // Passing a knot drops as many poles as its multiplicity: in a cubic, a simple knot moves from
    // poles 1-4 to 2-5, a triple one to 4-7.
    firstPole += curve.Multiplicity(i + 1);
  }
  return floors;
}
}   // namespace

double VxGeNurbCurve3d::nearestParam(const VxGePoint3d& point) const
{
  VxArray<double> bounds;
  getSpans(bounds);
  const auto floors = floorsOf(*m_spline->curve, bounds.length() - 1,
                               [&](const VxGeBoundBlock3d& hull) { return hull.clamp(point).distanceTo(point); });
  return vxge::paramOfMinimum(
    bounds, vxge::distanceRounding(*this, point), [&](double t) { return vxge::distanceProbe(*this, t, point); },
    floors);
}

double VxGeNurbCurve3d::paramAtExtreme(const VxGeVector3d& direction) const
{
  if (!m_spline)
    return 0.0;
  VxArray<double> bounds;
  getSpans(bounds);
  const auto floors = floorsOf(*m_spline->curve, bounds.length() - 1, [&](const VxGeBoundBlock3d& hull) {
    VxGePoint3d low, high;
    hull.getMinMaxPoints(low, high);
    double farthest = 0.0;
    for (int i = 0; i < 3; ++i)
      farthest += std::max(low[i] * direction[i], high[i] * direction[i]);
    // The search looks for a minimum, so the farthest reach is negated to serve as a lower bound.
    return -farthest;
  });
  return vxge::paramOfMinimum(
    bounds, vxge::distanceRounding(*this, VxGePoint3d()) * direction.length(),
    [&](double t) { return vxge::extremeProbe(*this, t, direction); }, floors);
}

bool VxGeNurbCurve3d::isLinear(VxGeLine3d& line, const VxGeTol& tol) const
{
  VxGePoint3d start, end;
  // A curve whose ends coincide is refused, since they define no line.
  if (!hasStartPoint(start) || !hasEndPoint(end) || start.isEqualTo(end, tol))
    return false;
  // The curve is straight if its control points lie on the line from end to end and never run back along it.
  const VxGeLine3d whole(start, end);
  const double allowed = vxge::shapeTolerance(tol.equalPoint(), start.distanceTo(end));
  double reached = -allowed;
  for (int i = 0; i < numControlPoints(); ++i)
  {
    const VxGeVector3d fromStart = controlPointAt(i) - start;
    const double along = fromStart.dotProduct(whole.direction());
    // Measured against the farthest point so far, so many small steps back cannot add up
    // unnoticed. With 0.01 allowed, the positions 0, 5, 4.98 fail because 4.98 is below 4.99.
    if ((fromStart - whole.direction() * along).length() > allowed || along < reached - allowed)
      return false;
    reached = std::max(reached, along);
  }
  line = whole;
  return true;
}

bool VxGeNurbCurve3d::isPlanar(VxGePlane& plane, const VxGeTol& tol) const
{
  if (VxGeCurve3d::isPlanar(plane, tol))
    return true;
  if (!m_spline)
    return false;
  VxGePoint3dArray points;
  for (int i = 0; i < numControlPoints(); ++i)
    points.append(controlPointAt(i));
  // If the control points lie in a plane, so does the curve, because it is a weighted mean of
  // them.
  return vxge::planeThrough(points, vxge::shapeTolerance(tol.equalPoint(), vxge::sizeOf(*m_spline->curve)), plane);
}

bool VxGeNurbCurve3d::transformBy(const VxGeMatrix3d& matrix)
{
  // A singular matrix is refused here, although affineImage itself does not test for one.
  if (!m_spline || matrix.isSingular())
    return false;
  std::unique_ptr<VxGeCurve3d> image(affineImage(matrix));
  if (!image)
    return false;
  m_spline = static_cast<VxGeNurbCurve3d&>(*image).m_spline;
  if (m_fitData)
  {
    // The fit data is copied before it is changed, since other curves may share it. Its parameters
    // stay valid because the transformation leaves the knots alone.
    auto moved = std::make_shared<VxGeFitData>(*m_fitData);
    for (VxGePoint3d& point : moved->points)
      point.transformBy(matrix);
    moved->startTangent.transformBy(matrix);
    moved->endTangent.transformBy(matrix);
    m_fitData = std::move(moved);
  }
  return true;
}

VxGeCurve3d* VxGeNurbCurve3d::affineImage(const VxGeMatrix3d& matrix) const
{
  if (!m_spline)
    return nullptr;
  const Handle(Geom_BSplineCurve) curve = vxge::copyOf(m_spline->curve);
  for (int i = 1; i <= curve->NbPoles(); ++i)
  {
    const VxGePoint3d point = matrix * fromGp(curve->Pole(i));
    if (!std::isfinite(point.x + point.y + point.z))
      return nullptr;
    // Moving the poles is enough: an affine map of a B-spline keeps its knots and weights.
    curve->SetPole(i, toGp(point));
  }
  // The caller owns the new curve, which carries no fit data.
  return new VxGeNurbCurve3d(std::make_shared<Spline>(curve));
}

void VxGeNurbCurve3d::reverseParam()
{
  if (!m_spline)
    return;
  const Handle(Geom_BSplineCurve) curve = vxge::copyOf(m_spline->curve);
  curve->Reverse();
  // Reversal keeps the range and sends a parameter t to first + last - t: in the range 0 to 10, 3
  // becomes 7.
  const double sum = m_spline->first + m_spline->last;
  m_spline = std::make_shared<Spline>(curve);
  if (!m_fitData)
    return;
  auto reversed = std::make_shared<VxGeFitData>(*m_fitData);
  VxArray<double>& params = reversed->params;
  if (reversed->periodic)
    // Drop the last one, which only tells the length of the period.
    params.setLogicalLength(reversed->points.length());
  std::reverse(reversed->points.begin(), reversed->points.end());
  std::reverse(params.begin(), params.end());
  // Reversing the order and then subtracting from the sum leaves the parameters ascending again.
  for (double& param : params)
    param = sum - param;
  std::swap(reversed->startTangent, reversed->endTangent);
  // The tangents change places and also sign, because the curve now runs the other way.
  reversed->startTangent.negate();
  reversed->endTangent.negate();
  if (reversed->periodic)
  {
    const double period = m_spline->last - m_spline->first;
    // With period 10 and points at 0, 4, 7, reversal gives 3, 6, 10. The point at 10 is the joint,
    // so it moves to the front as 0, and the list becomes 0, 3, 6 and the closing 10.
    if (params.last() >= m_spline->last - 1e-12 * period)   // the point at the joint must come first
    {
      std::rotate(reversed->points.begin(), reversed->points.end() - 1, reversed->points.end());
      std::rotate(params.begin(), params.end() - 1, params.end());
      params[0] -= period;
    }
    params.append(params[0] + period);
  }
  m_fitData = std::move(reversed);
}

VxGeCurve3d* VxGeNurbCurve3d::subCurve(double from, double to) const
{
  // clampRange may adjust both bounds before they are used; if it refuses them, there is no
  // sub-curve.
  if (!clampRange(from, to))
    return nullptr;
  return vxge::guarded<VxGeCurve3d*>(nullptr, [&]() -> VxGeCurve3d* {
    const Handle(Geom_BSplineCurve) curve = vxge::copyOf(m_spline->curve);
    // Segment cuts the curve in place, hence the copy. The tolerance is relative to the parameter
    // range, so a curve with a very short range is cut as precisely as one with a long range.
    curve->Segment(from, to, 1e-12 * (m_spline->last - m_spline->first));
    return new VxGeNurbCurve3d(std::make_shared<Spline>(curve));
  });
}
