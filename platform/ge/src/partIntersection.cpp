#include "partIntersection.h"

#include <algorithm>

#include "curveSearch.h"
#include "linesAndCircles.h"
#include "tolerance.h"

namespace vxge {
namespace {
// Returns a point of the part and the tangent there. At the end of the part, the curve itself would give the tangent of
// what follows.
void evaluateWithin(const Part& part, double t, VxGePoint3d& point, VxGeVector3d& along)
{
  part.piece->curve->evaluate(t, point, &along, 1);
  if (t < part.to || part.to == part.piece->upper)
    return;
  VxGePoint3d before;
  part.piece->curve->evaluate(part.to - 1e-9 * (part.to - part.from), before, &along, 1);
}

// Collects what two parts have in common: by formulas for lines and circles, and by a search through Bezier spans for
// all other curves.
class PartIntersection
{
public:
  PartIntersection(const Part& a, const Part& b, double reach) : m_a(a), m_b(b), m_reach(reach) {}

  PartIntersections find()
  {
    findOverlaps();
    if (m_a.hasFormula() && m_b.hasFormula())
    {
      intersectByFormula();
      if (m_found.points.empty())
        findTouchingEnds();
    }
    else if (m_found.overlaps.empty())   // to meet elsewhere as well, a single span would have to loop
    {
      searchSpans();
    }
    return std::move(m_found);
  }

private:
  // A range of both parameters in which the parts are within reach of each other.
  struct Zone
  {
    double from1, to1;
    double from2, to2;
    double t1, t2;   // where they are closest
    double distance;
    double grain1, grain2;   // lengths of the spans in which it was found, in parameters
  };

  bool together(const VxGePoint3d& p, const VxGePoint3d& q) const { return p.isEqualTo(q, VxGeTol(m_reach)); }

  void findOverlaps();
  void addOverlap(double from, double to);

  void intersectByFormula();
  void findTouchingEnds();
  void offer(const VxGePoint3d& point);
  bool meetAt(const CommonPoint& place) const;

  void searchSpans();
  void search(const Bezier& a, const Bezier& b);
  void compareChords(const Bezier& a, const Bezier& b);
  void mergeZones();
  bool isOverlap(const Zone& zone) const;
  void refine(const Zone& zone);
  bool touchWithin(const Zone& zone, double& t1, double& t2) const;
  void cross(double& t1, double& t2) const;

  const Part& m_a;
  const Part& m_b;
  const double m_reach;
  double m_near = 0.0;     // for spans: the reach and how far they may lie from the curves
  double m_range1 = 0.0;   // how much of the parameters the spans cover
  double m_range2 = 0.0;
  std::vector<Zone> m_zones;
  PartIntersections m_found;
};

// ---- overlaps ----

// Smooth curves that overlap do so up to the end of one of them. So an overlap can begin and end only at these ends,
// and a few points between two of them tell whether there is one.
void PartIntersection::findOverlaps()
{
  std::vector<double> marks;
  for (double t : {m_a.from, m_a.to})
  {
    if (!std::isfinite(t))
      marks.push_back(t);
    else if (const VxGePoint3d end = m_a.piece->pointAt(t);
             m_b.box.contains(end, m_reach) && together(end, m_b.piece->pointAt(m_b.nearestTo(end))))
      marks.push_back(t);
  }
  for (double t : {m_b.from, m_b.to})
  {
    if (!std::isfinite(t))
      continue;
    const VxGePoint3d end = m_b.piece->pointAt(t);
    if (!m_a.box.contains(end, m_reach))
      continue;
    const double mark = m_a.nearestTo(end);
    if (together(end, m_a.piece->pointAt(mark)))
      marks.push_back(mark);
  }
  std::sort(marks.begin(), marks.end());
  for (size_t i = 1; i < marks.size(); ++i)
    addOverlap(marks[i - 1], marks[i]);
}

void PartIntersection::addOverlap(double from, double to)
{
  if (!(from < to))
    return;
  // Only lines are unbounded, and any two points of a line will do.
  const double low = std::isfinite(from) ? from : std::isfinite(to) ? to - 1 : 0.0;
  const double high = std::isfinite(to) ? to : low + 1;
  constexpr int kSteps = 10;
  double first = 0.0, last = 0.0;
  for (int i = 1; i < kSteps; ++i)
  {
    // The middle first: it settles most pairs.
    const int step = i == 1 ? kSteps / 2 : i <= kSteps / 2 ? i - 1 : i;
    const VxGePoint3d point = m_a.piece->pointAt(low + (high - low) * step / kSteps);
    if (i == 1 && together(point, m_a.piece->pointAt(low)))
      return;   // the parts only touch at their ends
    const double other = m_b.nearestTo(point);
    if (!together(point, m_b.piece->pointAt(other)))
      return;
    (step == 1 ? first : last) = other;
  }
  const bool sameWay = last > first;
  const auto endOnB = [&](double t, bool upper) {
    if (!std::isfinite(t))
      return upper ? m_b.to : m_b.from;
    const VxGePoint3d point = m_a.piece->pointAt(t);
    const double bound = upper ? m_b.to : m_b.from;
    // The two ends of a closed part are one place; the direction of the overlap tells which is meant.
    return std::isfinite(bound) && together(point, m_b.piece->pointAt(bound)) ? bound : m_b.nearestTo(point);
  };
  m_found.overlaps.push_back({{from, endOnB(from, !sameWay)}, {to, endOnB(to, sameWay)}});
}

// ---- lines and circles ----

void PartIntersection::intersectByFormula()
{
  const auto* lineA =
    m_a.piece->curve->isKindOf(VxGe::kLinearEnt3d) ? static_cast<const VxGeLinearEnt3d*>(m_a.piece->curve) : nullptr;
  const auto* lineB =
    m_b.piece->curve->isKindOf(VxGe::kLinearEnt3d) ? static_cast<const VxGeLinearEnt3d*>(m_b.piece->curve) : nullptr;
  if (lineA && lineB)
  {
    const VxGeVector3d a = lineA->direction(), b = lineB->direction(), across = a.crossProduct(b);
    if (across.length() > 1e-14)
    {
      const VxGeVector3d between = lineB->pointOnLine() - lineA->pointOnLine();
      offer(lineA->pointOnLine() + a * (between.crossProduct(b).dotProduct(across) / across.lengthSqrd()));
    }
    return;
  }

  // In the plane of a circle, the other curve is a line or a circle, or crosses the plane at one or two points.
  constexpr double kTilt = 1e-6;
  const auto* circle = static_cast<const VxGeCircArc3d*>(lineA ? m_b.piece->curve : m_a.piece->curve);
  const VxGePlane plane(circle->center(), circle->normal());
  const PlaneCoordinates coordinates(plane);
  const LineOrCircle own = lineOrCircleOf(*circle, coordinates);
  LineOrCircle other;
  if (const auto* line = lineA ? lineA : lineB)
  {
    const double rise = line->direction().dotProduct(plane.normal());
    if (std::fabs(rise) > kTilt)
    {
      offer(line->pointOnLine() - line->direction() * (plane.signedDistanceTo(line->pointOnLine()) / rise));
      return;
    }
    other = lineOrCircleOf(*line, coordinates);
  }
  else
  {
    const auto* second = static_cast<const VxGeCircArc3d*>(m_b.piece->curve);
    const VxGePlane secondPlane(second->center(), second->normal());
    VxGeLine3d common;
    const bool crosses = plane.intersectWith(secondPlane, common, VxGeTol(1e-10, kTilt));
    other = crosses ? lineOrCircleOf(common, coordinates) : lineOrCircleOf(*second, coordinates);
  }
  VxGePoint2d points[2];
  const int count = intersect(own, other, m_reach, points);
  for (int i = 0; i < count; ++i)
    offer(coordinates.toSpace(points[i]));
}

// Finds common ends of collinear lines, or of arcs on one circle: the formulas return no point for these.
void PartIntersection::findTouchingEnds()
{
  for (double t : {m_a.from, m_a.to})
  {
    if (std::isfinite(t))
      offer(m_a.piece->pointAt(t));
  }
}

// Adds a common point of the infinite lines or whole circles, if both parts contain it.
void PartIntersection::offer(const VxGePoint3d& point)
{
  double t1 = m_a.nearestTo(point);
  const double t2 = m_b.nearestTo(m_a.piece->pointAt(t1));
  t1 = m_a.nearestTo(m_b.piece->pointAt(t2));
  const CommonPoint place{t1, t2};
  if (meetAt(place))
    m_found.points.push_back(place);
}

bool PartIntersection::meetAt(const CommonPoint& place) const
{
  return together(m_a.piece->pointAt(place.t1), m_b.piece->pointAt(place.t2));
}

// ---- everything else ----

void PartIntersection::searchSpans()
{
  m_near = m_reach + m_a.slack + m_b.slack;
  const std::vector<Bezier> spansA = m_a.spans(m_b.box), spansB = m_b.spans(m_a.box);
  if (spansA.empty() || spansB.empty())
    return;
  m_range1 = spansA.back().to() - spansA.front().from();
  m_range2 = spansB.back().to() - spansB.front().from();
  for (const Bezier& a : spansA)
  {
    for (const Bezier& b : spansB)
      search(a, b);
  }
  mergeZones();
  for (const Zone& zone : m_zones)
  {
    if (isOverlap(zone))
      m_found.overlaps.push_back({{zone.from1, zone.from2}, {zone.to1, zone.to2}});
    else
      refine(zone);
  }
}

// Halves the spans, the larger one first, until both are nearly straight. Then it compares their chords.
void PartIntersection::search(const Bezier& a, const Bezier& b)
{
  if (!mayMeet(a, b, m_near))
    return;
  const auto straight = [&](const Bezier& span) {
    return span.sag() <= 0.25 * m_near || !(span.box().size() > m_near) ||
           !(span.middle() > span.from() && span.middle() < span.to());
  };
  const bool straightA = straight(a), straightB = straight(b);
  if (straightA && straightB)
  {
    compareChords(a, b);
  }
  else if (straightB || (!straightA && a.box().size() >= b.box().size()))
  {
    const auto halves = a.halves();
    search(halves.first, b);
    search(halves.second, b);
  }
  else
  {
    const auto halves = b.halves();
    search(a, halves.first);
    search(a, halves.second);
  }
}

// Adds the range in which two chords run within reach of each other.
void PartIntersection::compareChords(const Bezier& a, const Bezier& b)
{
  const double near = m_near + std::min(a.sag(), m_near) + std::min(b.sag(), m_near);
  const VxGeVector3d chordA = a.end() - a.start(), chordB = b.end() - b.start();
  const double lengthA = chordA.length(), lengthB = chordB.length();
  const VxGeVector3d alongA = lengthA > 0 ? chordA / lengthA : chordA;
  const VxGeVector3d alongB = lengthB > 0 ? chordB / lengthB : chordB;

  // At the length x along the first chord, the distance from the line of the second chord is |offset + x drift|.
  const VxGeVector3d between = a.start() - b.start();
  const VxGeVector3d offset = between - alongB * between.dotProduct(alongB);
  const VxGeVector3d drift = alongA - alongB * alongA.dotProduct(alongB);
  double low = 0, high = lengthA, closest = 0.5 * lengthA;
  const double drift2 = drift.lengthSqrd();
  if (drift2 > 1e-24)
  {
    closest = -offset.dotProduct(drift) / drift2;
    const double room = near * near - (offset + drift * closest).lengthSqrd();
    if (room < 0)
      return;
    low = std::max(low, closest - std::sqrt(room / drift2));
    high = std::min(high, closest + std::sqrt(room / drift2));
  }
  else if (offset.length() > near)
  {
    return;
  }
  // The position along the second chord is start + x slope, which must lie on that chord.
  const double start = between.dotProduct(alongB), slope = alongA.dotProduct(alongB);
  if (std::fabs(slope) > 1e-12)
  {
    const double atStart = (-near - start) / slope, atEnd = (lengthB + near - start) / slope;
    low = std::max(low, std::min(atStart, atEnd));
    high = std::min(high, std::max(atStart, atEnd));
  }
  else if (start < -near || start > lengthB + near)
  {
    return;
  }
  if (low > high + near)
    return;

  const auto onA = [&](double x) {
    const double share = lengthA > 0 ? std::clamp(x / lengthA, 0.0, 1.0) : 0.5;
    return share == 1 ? a.to() : a.from() + share * (a.to() - a.from());
  };
  const auto onB = [&](double x) {
    const double share = lengthB > 0 ? std::clamp((start + x * slope) / lengthB, 0.0, 1.0) : 0.5;
    return share == 1 ? b.to() : b.from() + share * (b.to() - b.from());
  };
  closest = std::clamp(closest, std::min(low, high), std::max(low, high));
  m_zones.push_back({onA(low), onA(high), onB(low), onB(high), onA(closest), onB(closest),
                     (offset + drift * closest).length(), a.to() - a.from(), b.to() - b.from()});
}

// Merges the parts of one zone that neighbouring spans have found. Where the curves are only just within reach, a span
// may be missing in between, so zones one span apart are merged, too. Two places where nearly straight spans cross are
// never that close.
void PartIntersection::mergeZones()
{
  std::sort(m_zones.begin(), m_zones.end(), [](const Zone& x, const Zone& y) { return x.from1 < y.from1; });
  std::vector<Zone> merged;
  for (const Zone& zone : m_zones)
  {
    const auto touches = [&](const Zone& known) {
      const double grain = std::max(zone.grain2, known.grain2);
      return zone.from1 <= known.to1 + std::max(zone.grain1, known.grain1) &&
             std::min(zone.from2, zone.to2) <= std::max(known.from2, known.to2) + grain &&
             std::min(known.from2, known.to2) <= std::max(zone.from2, zone.to2) + grain;
    };
    const auto known = std::find_if(merged.rbegin(), merged.rend(), touches);
    if (known == merged.rend())
    {
      merged.push_back(zone);
      continue;
    }
    if (zone.to1 > known->to1)
    {
      known->to1 = zone.to1;
      known->to2 = zone.to2;
    }
    if (zone.distance < known->distance)
    {
      known->distance = zone.distance;
      known->t1 = zone.t1;
      known->t2 = zone.t2;
    }
  }
  m_zones = std::move(merged);
}

// True if the curves stay within reach of each other along a long zone. Such an overlap need not end at the end of a
// curve, for instance if a spline was fitted to an arc.
bool PartIntersection::isOverlap(const Zone& zone) const
{
  if (!(zone.to1 - zone.from1 > 0.02 * m_range1))
    return false;
  for (int i = 0; i <= 10; ++i)
  {
    const VxGePoint3d point = m_a.piece->pointAt(zone.from1 + (zone.to1 - zone.from1) * i / 10);
    if (!together(point, m_b.piece->pointAt(m_b.nearestTo(point))))
      return false;
  }
  return true;
}

void PartIntersection::refine(const Zone& zone)
{
  CommonPoint best{zone.t1, zone.t2};
  if (!touchWithin(zone, best.t1, best.t2) || !meetAt(best))
  {
    // If the curves cross at a small angle, the zone is long. So search from both of its ends, too.
    double least = INFINITY;
    for (CommonPoint place :
         {CommonPoint{zone.t1, zone.t2}, CommonPoint{zone.from1, zone.from2}, CommonPoint{zone.to1, zone.to2}})
    {
      cross(place.t1, place.t2);
      const double distance = m_a.piece->pointAt(place.t1).distanceTo(m_b.piece->pointAt(place.t2));
      if (distance < least)
      {
        least = distance;
        best = place;
      }
      if (zone.to1 - zone.from1 < 1e-5 * m_range1)
        break;
    }
  }
  if (!meetAt(best))
    return;
  best.before1 = std::max(0.0, best.t1 - zone.from1);
  best.after1 = std::max(0.0, zone.to1 - best.t1);
  best.before2 = std::max(0.0, best.t2 - std::min(zone.from2, zone.to2));
  best.after2 = std::max(0.0, std::max(zone.from2, zone.to2) - best.t2);
  m_found.points.push_back(best);
}

// Finds where the curves run parallel within the zone: there they touch, if they meet at all.
bool PartIntersection::touchWithin(const Zone& zone, double& t1, double& t2) const
{
  const double margin = zone.to1 - zone.from1;
  double low = std::max(m_a.from, zone.from1 - margin), high = std::min(m_a.to, zone.to1 + margin);
  const double low2 = std::max(m_b.from, std::min(zone.from2, zone.to2) - std::fabs(zone.to2 - zone.from2));
  const double high2 = std::min(m_b.to, std::max(zone.from2, zone.to2) + std::fabs(zone.to2 - zone.from2));
  const auto sineAt = [&](double t) {
    VxGePoint3d point, other;
    VxGeVector3d along, otherAlong;
    evaluateWithin(m_a, t, point, along);
    t2 =
      descend(low2, 0.5 * (low2 + high2), high2, [&](double s) { return distanceProbe(*m_b.piece->curve, s, point); });
    evaluateWithin(m_b, t2, other, otherAlong);
    return along.normal(VxGeTol(0, 0)).crossProduct(otherAlong.normal(VxGeTol(0, 0)));
  };
  // Check the ends first: if the curves touch at the joint of two parts, the sine changes its sign within neither of
  // them.
  for (double end : {low, high})
  {
    t1 = end;
    if (sineAt(end).length() <= 1e-8)
      return true;
  }
  const VxGeVector3d atLow = sineAt(low), atHigh = sineAt(high);
  if (!(atLow.dotProduct(atHigh) < 0))
    return false;
  const VxGeVector3d axis = (atHigh - atLow).normal(VxGeTol(0, 0));
  for (int i = 0; i < 60 && high - low > 1e-15 * (std::fabs(low) + std::fabs(high)); ++i)
  {
    t1 = 0.5 * (low + high);
    (sineAt(t1).dotProduct(axis) < 0 ? low : high) = t1;
  }
  return true;
}

// Moves the parameters to the nearest points of both curves by Newton's method, within the parts.
void PartIntersection::cross(double& t1, double& t2) const
{
  for (int i = 0; i < 30; ++i)
  {
    VxGePoint3d p, q;
    VxGeVector3d u, v;
    evaluateWithin(m_a, t1, p, u);
    evaluateWithin(m_b, t2, q, v);
    const VxGeVector3d gap = q - p;
    const double uu = u.lengthSqrd(), vv = v.lengthSqrd(), uv = u.dotProduct(v);
    const double det = uu * vv - uv * uv;
    if (!(det > 1e-20 * uu * vv))
      break;
    const double step1 = (gap.dotProduct(u) * vv - gap.dotProduct(v) * uv) / det;
    const double step2 = (gap.dotProduct(u) * uv - gap.dotProduct(v) * uu) / det;
    const double next1 = std::clamp(t1 + step1, m_a.from, m_a.to), next2 = std::clamp(t2 + step2, m_b.from, m_b.to);
    const bool settled = std::fabs(next1 - t1) <= 1e-15 * (std::fabs(t1) + 1e-3 * m_range1) &&
                         std::fabs(next2 - t2) <= 1e-15 * (std::fabs(t2) + 1e-3 * m_range2);
    t1 = next1;
    t2 = next2;
    if (settled)
      break;
  }
  // At the end of a part Newton's method may have stopped beside the nearest point.
  const auto approach = [](const Part& part, double range, double t, const VxGePoint3d& point) {
    return descend(std::max(part.from, t - 1e-4 * range), t, std::min(part.to, t + 1e-4 * range),
                   [&](double u) { return distanceProbe(*part.piece->curve, u, point); });
  };
  t2 = approach(m_b, m_range2, t2, m_a.piece->pointAt(t1));
  t1 = approach(m_a, m_range1, t1, m_b.piece->pointAt(t2));
}
}   // namespace

PartIntersections intersectParts(const Part& a, const Part& b, double reach)
{
  return PartIntersection(a, b, reach).find();
}
}   // namespace vxge
