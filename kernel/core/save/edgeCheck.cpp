#include "edgeCheck.h"

#include <BndLib_Add2dCurve.hxx>
#include <Bnd_Box2d.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom_UndefinedValue.hxx>

namespace kel {
namespace {

constexpr double kGap = 1e-3;   // largest gap, as a share of the size

// Throws if a range lies very many periods away. The engine evaluates a periodic spline by going round once for each
// period, also if the spline is only the profile of a surface.
void checkRounds(double first, double last, double from, double to)
{
  constexpr double kMostRounds = 1e3, kShortest = 1e-9;
  const double most = kMostRounds * (to - from);
  if (!(to - from > kShortest) || !(std::abs(first - from) < most) || !(std::abs(last - from) < most))
    throw Standard_Failure("a curve leads too far around");
}

template<class Curve>
void checkRange(const Curve& curve, const Range& range)
{
  // Harmless excess of an edge's range over the curve, as a share of the curve's range.
  constexpr double kBeyond = 0.01;
  const double from = curve.FirstParameter(), to = curve.LastParameter();
  if (!(range.first < range.last))
    throw Standard_Failure("an edge has no range");
  if (curve.IsPeriodic())
    checkRounds(range.first, range.last, from, to);
  else if (!(range.first >= from - kBeyond * (to - from)) || !(range.last <= to + kBeyond * (to - from)))
    throw Standard_Failure("a curve is shorter than its edge");
}

// Throws if a pcurve extends far beyond its samples. A spline may do so between two samples, and would send the engine
// around the surface any number of times.
void checkReach(const Bnd_Box2d& reach, const Bnd_Box2d& sampled, const Geom_Surface& surface)
{
  constexpr double kSwing = 100;
  double u1, v1, u2, v2, uLow, vLow, uHigh, vHigh;
  reach.Get(u1, v1, u2, v2);
  sampled.Get(uLow, vLow, uHigh, vHigh);
  const double most = kSwing * std::max(uHigh - uLow, vHigh - vLow);
  if (!(uLow - u1 <= most) || !(u2 - uHigh <= most) || !(vLow - v1 <= most) || !(v2 - vHigh <= most))
    throw Standard_Failure("a curve swings out too far");
  double uFrom, uTo, vFrom, vTo;
  surface.Bounds(uFrom, uTo, vFrom, vTo);
  checkRounds(u1, u2, uFrom, uTo);
  checkRounds(v1, v2, vFrom, vTo);
}

double at(const Range& range, int sample, int samples)
{
  const double share = double(sample) / (samples - 1);
  return range.first * (1 - share) + range.last * share;
}

}   // namespace

void EdgeCheck::addVertex(const gp_Pnt& point, double tolerance)
{
  m_extent.Add(point);
  m_worstTolerance = std::max(m_worstTolerance, tolerance);
}

void EdgeCheck::beginEdge(const Handle(Geom_Curve) & curve, const Range& range, const gp_Pnt& start, const gp_Pnt& end,
                          double tolerance, bool sameParameter)
{
  m_tolerance = tolerance;
  m_worstTolerance = std::max(m_worstTolerance, tolerance);
  m_sameParameter = sameParameter;
  if (!curve.IsNull())
    checkRange(*curve, range);
  Bnd_Box extent;
  for (int i = 0; i < kSamples; ++i)
  {
    m_samples[i] = curve.IsNull() ? start : curve->Value(at(range, i, kSamples));
    extent.Add(m_samples[i]);
  }
  m_edgeSize = std::sqrt(extent.SquareExtent());
  const double gap = std::max(recordGap(m_samples[0], start), recordGap(m_samples[kSamples - 1], end));
  // An edge that misses its vertices must not enlarge the size that gaps are compared with.
  if (gap <= kGap * m_edgeSize)
    m_extent.Add(extent);
}

bool EdgeCheck::pcurveFits(const Handle(Geom2d_Curve) & curve, const Range& range,
                           const Handle(Geom_Surface) & surface) const
{
  for (const int i : {0, kSamples - 1})
  {
    const gp_Pnt2d place = curve->Value(at(range, i, kSamples));
    if (!(surface->Value(place.X(), place.Y()).Distance(m_samples[i]) <= kGap * m_edgeSize + 2 * m_tolerance))
      return false;
  }
  return true;
}

void EdgeCheck::checkPcurve(const Handle(Geom2d_Curve) & curve, const Range& range,
                            const Handle(Geom_Surface) & surface)
{
  checkRange(*curve, range);
  Bnd_Box2d reach, sampled;
  BndLib_Add2dCurve::Add(Geom2dAdaptor_Curve(curve, range.first, range.last), 0, reach);
  gp_Pnt2d places[kSamples];
  for (int i = 0; i < kSamples; ++i)
  {
    places[i] = curve->Value(at(range, i, kSamples));
    sampled.Add(places[i]);
  }
  checkReach(reach, sampled, *surface);
  for (int i = 0; i < kSamples; i += m_sameParameter ? 1 : kSamples - 1)
    try
    {
      recordGap(surface->Value(places[i].X(), places[i].Y()), m_samples[i]);
    }
    catch (const Geom_UndefinedValue&)
    {
      // An offset surface has no value at the apex of a cone.
    }
}

double EdgeCheck::recordGap(const gp_Pnt& one, const gp_Pnt& other)
{
  const double distance = one.Distance(other);
  if (!std::isfinite(distance))
    throw Standard_Failure("an edge leads out of all bounds");
  const double gap = distance - 2 * m_tolerance;
  m_worstGap = std::max(m_worstGap, gap);
  return gap;
}

void EdgeCheck::finish() const
{
  constexpr double kLeastSize = 1e-3;
  const double size = m_extent.IsVoid() ? kLeastSize : std::max(kLeastSize, std::sqrt(m_extent.SquareExtent()));
  if (m_worstGap > kGap * size || m_worstTolerance > size)
    throw Standard_Failure("edges, vertices and faces lie apart");
}

}   // namespace kel
