// Makes splines from fit points, and fit points from splines.
#include <BSplCLib.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColgp_Array1OfPnt.hxx>

#include "cyclicBandedMatrix.h"
#include "geOcct.h"
#include "nurb.h"
#include "tolerance.h"

namespace {
using vxge::SplinePtr;

double spacing(VxGe::KnotParameterization kind, const VxGePoint3d& from, const VxGePoint3d& to)
{
  const double chord = from.distanceTo(to);
  return kind == VxGe::kUniform ? 1.0 : kind == VxGe::kSqrtChord ? std::sqrt(chord) : chord;
}

// Prepares points and parameters for the interpolation: drops repeated points and computes the parameters, unless these
// are given. A closed curve has one more parameter than points. False if the data are unusable.
bool prepare(VxGeFitData& data)
{
  const auto usable = [](const VxGePoint3d& p) { return std::isfinite(p.x + p.y + p.z); };
  if (!std::all_of(data.points.begin(), data.points.end(), usable))
    return false;
  if (data.knotParam != VxGe::kCustomParameterization)
  {
    VxGePoint3dArray apart;
    for (const VxGePoint3d& point : data.points)
      if (apart.isEmpty() || !point.isEqualTo(apart.last()))
        apart.append(point);
    if (data.periodic && apart.length() > 1 && apart.last().isEqualTo(apart[0]))
      apart.setLogicalLength(apart.length() - 1);
    data.points = apart;
    data.params.removeAll();
    double param = 0.0;
    for (int i = 0; i < apart.length(); ++i)
    {
      data.params.append(param);
      param += spacing(data.knotParam, apart[i], apart[(i + 1) % apart.length()]);
    }
    if (data.periodic)
      data.params.append(param);
  }
  const int count = data.points.length();
  if (count < (data.periodic ? 3 : 2) || data.params.length() != count + (data.periodic ? 1 : 0))
    return false;
  for (int i = 0; i < data.params.length(); ++i)
    if (!std::isfinite(data.params[i]) || (i > 0 && !(data.params[i] > data.params[i - 1])))
      return false;
  return true;
}

// Returns the derivative at the first point of the parabola through three points, or of the line if there are only two.
VxGeVector3d tangentOf(const VxGePoint3d* p, const double* t, int count, int step)
{
  const VxGeVector3d first = (p[step] - p[0]) / (t[step] - t[0]);
  if (count < 3)
    return first;
  const VxGeVector3d second = (p[2 * step] - p[step]) / (t[2 * step] - t[step]);
  return first - (second - first) * ((t[step] - t[0]) / (t[2 * step] - t[0]));
}

// Returns the derivative at an end of the curve. If the parameters are given, too, a given tangent is this derivative.
// Otherwise it is only a direction, and the speed is that along the nearest chord.
VxGeVector3d endDerivative(const VxGeFitData& data, const VxGeVector3d& given, bool atStart)
{
  const int last = data.points.length() - 1;
  const int step = atStart ? 1 : -1;
  const VxGePoint3d* p = data.points.asArrayPtr() + (atStart ? 0 : last);
  const double* t = data.params.asArrayPtr() + (atStart ? 0 : last);
  const VxGeVector3d direction = given.normal();
  if (!data.hasTangents || direction.isZeroLength() || !std::isfinite(given.length()))
    return tangentOf(p, t, last + 1, step);
  return data.knotParam == VxGe::kCustomParameterization
           ? given
           : direction * (p[step].distanceTo(p[0]) / std::fabs(t[step] - t[0]));
}

// Interpolates points, and the derivatives at both ends, by an open curve. The knots of a cubic lie at the parameters;
// for other degrees every knot is the mean of `degree` neighbouring parameters, which always gives a solution. If there
// are too few points for the degree, the curve has a lower one.
SplinePtr interpolateOpen(const VxGePoint3d* points, const double* params, int count, const VxGeVector3d& startTangent,
                          const VxGeVector3d& endTangent, int degree)
{
  const int conditions = count + 2;
  const int solved = std::min(degree, conditions - 1);
  TColStd_Array1OfReal sites(1, conditions);
  TColStd_Array1OfInteger orders(1, conditions);
  TColgp_Array1OfPnt poles(1, conditions);
  orders.Init(0);
  for (int i = 0; i < count; ++i)
  {
    const int place = i == 0 ? 1 : i + 1 == count ? conditions : i + 2;
    sites(place) = params[i];
    poles(place) = toGp(points[i]);
  }
  sites(2) = params[0];
  sites(conditions - 1) = params[count - 1];
  orders(2) = orders(conditions - 1) = 1;
  poles(2) = toGp(VxGePoint3d() + startTangent);
  poles(conditions - 1) = toGp(VxGePoint3d() + endTangent);

  VxGeKnotVector knots(0.0);
  for (int i = 0; i <= solved; ++i)
    knots.append(params[0]);
  for (int i = 1; i < conditions - solved; ++i)
  {
    double sum = 0.0;
    for (int k = 1; k <= solved; ++k)
      sum += sites(i + k);
    knots.append(solved == 3 ? sites(i + 2) : sum / solved);
  }
  for (int i = 0; i <= solved; ++i)
    knots.append(params[count - 1]);

  const TColStd_Array1OfReal flatKnots(*knots.asArrayPtr(), 1, knots.length());
  int problem = 0;
  BSplCLib::Interpolate(solved, flatKnots, sites, orders, poles, problem);
  if (problem != 0)
    return nullptr;
  VxGePoint3dArray controlPoints;
  for (int i = 1; i <= conditions; ++i)
    controlPoints.append(fromGp(poles(i)));
  return vxge::makeSpline(solved, knots, controlPoints, VxArray<double>());
}

SplinePtr polygon(const VxGeFitData& data)
{
  VxGeKnotVector knots(0.0);
  knots.append(data.params[0]);
  for (const double param : data.params)
    knots.append(param);
  knots.append(data.params.last());
  VxGePoint3dArray points = data.points;
  if (data.periodic)
    points.append(points[0]);
  return vxge::makeSpline(1, knots, points, VxArray<double>());
}

SplinePtr raised(const SplinePtr& spline, int degree)
{
  if (!spline || spline->curve->Degree() == degree)
    return spline;
  const Handle(Geom_BSplineCurve) curve = vxge::copyOf(spline->curve);
  curve->IncreaseDegree(degree);
  return std::make_shared<VxGeNurbCurve3d::Spline>(curve);
}

// Interpolates the points with a periodic curve. Odd degrees have their knots at the points. With an even degree that
// would leave the control points undetermined, so the knots lie midway between the points.
SplinePtr interpolateClosed(const VxGeFitData& data, int degree)
{
  const int count = data.points.length();
  const double period = data.params.last() - data.params[0];
  const auto paramAt = [&](int i) {   // also before the first and beyond the last point
    const int turn = i >= 0 ? i / count : -((count - 1 - i) / count);
    return data.params[i - turn * count] + turn * period;
  };
  const bool even = degree % 2 == 0;
  const auto knotAt = [&](int i) { return even ? 0.5 * (paramAt(i - 1) + paramAt(i)) : paramAt(i); };

  // At point i, the control points i to i + degree have influence. The middle one of them belongs on the diagonal.
  const int middle = degree / 2;
  vxge::CyclicBandedMatrix matrix(count, middle);
  std::vector<double> basis(static_cast<size_t>(degree) + 1);
  for (int i = 0; i < count; ++i)
  {
    const double t = paramAt(i);
    basis.assign(basis.size(), 0.0);
    basis[0] = 1.0;
    for (int order = 1; order <= degree; ++order)
      for (int k = order; k >= 0; --k)
      {
        // Function k of this order rises from knot i + k - order and falls to knot i + k + 1.
        const double low = knotAt(i + k - order);
        const double high = knotAt(i + k + 1);
        const double rising = k > 0 ? (t - low) / (knotAt(i + k) - low) * basis[static_cast<size_t>(k) - 1] : 0.0;
        const double falling =
          k < order ? (high - t) / (high - knotAt(i + k + 1 - order)) * basis[static_cast<size_t>(k)] : 0.0;
        basis[static_cast<size_t>(k)] = rising + falling;
      }
    for (int k = 0; k <= 2 * middle; ++k)
      matrix.add(i, i + k - middle, basis[static_cast<size_t>(k)]);
  }
  std::vector<double> solution[3];
  for (int axis = 0; axis < 3; ++axis)
    for (int i = 0; i < count; ++i)
      solution[axis].push_back(data.points[i][axis]);
  if (!matrix.solve(solution))
    return nullptr;

  VxGeKnotVector knots(0.0);
  for (int i = 0; i <= count; ++i)
    knots.append(knotAt(i));
  VxGePoint3dArray controlPoints;
  for (int i = 0; i < count; ++i)
  {
    const auto unknown = static_cast<size_t>(((i - middle) % count + count) % count);
    controlPoints.append(VxGePoint3d(solution[0][unknown], solution[1][unknown], solution[2][unknown]));
  }
  return vxge::makeSpline(degree, knots, controlPoints, VxArray<double>());
}
}   // namespace

namespace vxge {
SplinePtr interpolateCubic(const std::vector<VxGePoint3d>& points, const std::vector<double>& params,
                           const VxGeVector3d& startTangent, const VxGeVector3d& endTangent)
{
  return interpolateOpen(points.data(), params.data(), static_cast<int>(points.size()), startTangent, endTangent, 3);
}
}   // namespace vxge

VxGeNurbCurve3d::VxGeNurbCurve3d(const VxGeFitData& fitData, int degree)
{
  VxGeFitData data = fitData;
  if (degree < 1 || degree > Geom_BSplineCurve::MaxDegree() || !prepare(data))
    return;
  m_spline = vxge::guarded<SplinePtr>(nullptr, [&] {
    if (degree == 1)
      return polygon(data);
    const int count = data.points.length();
    if (data.periodic)
      return raised(interpolateClosed(data, std::min(degree, count)), degree);
    return raised(interpolateOpen(data.points.asArrayPtr(), data.params.asArrayPtr(), count,
                                  endDerivative(data, data.startTangent, true),
                                  endDerivative(data, data.endTangent, false), degree),
                  degree);
  });
  if (!m_spline)
    return;
  if (degree == 1 && data.periodic)
    makePeriodic();
  m_fitData = std::make_shared<VxGeFitData>(std::move(data));
}

bool VxGeNurbCurve3d::buildFitData(VxGe::KnotParameterization knotParam)
{
  if (!m_spline)
    return false;
  const Geom_BSplineCurve& curve = *m_spline->curve;
  auto data = std::make_shared<VxGeFitData>();
  data->knotParam = knotParam;
  data->periodic = curve.IsPeriodic();
  const bool between = data->periodic && curve.Degree() % 2 == 0;
  for (int i = 1; i <= curve.NbKnots(); ++i)
  {
    if (i < curve.NbKnots())
      data->params.append(between ? 0.5 * (curve.Knot(i) + curve.Knot(i + 1)) : curve.Knot(i));
    else
      data->params.append(data->periodic ? data->params[0] + (m_spline->last - m_spline->first) : curve.Knot(i));
    if (i < curve.NbKnots() || !data->periodic)
      data->points.append(evalPoint(data->params.last()));
  }
  if (!data->periodic)
  {
    VxGePoint3d point;
    data->hasTangents = true;
    evaluate(m_spline->first, point, &data->startTangent, 1);
    evaluate(m_spline->last, point, &data->endTangent, 1);
  }
  m_fitData = std::move(data);
  return true;
}
