#include "geIntersect.h"

#include <algorithm>

#include "boxPairs.h"
#include "partIntersection.h"
#include "tolerance.h"

namespace vxge {
namespace {
// Sines of the angle between two curves. Up to the first they count as touching, above the second they certainly cross.
// Values in between also occur if the place where two curves touch is found slightly off.
constexpr double kTouching = 1e-6;
constexpr double kCrossing = 1e-2;

// A common point, in parameters of the whole curves.
struct Contact
{
  double t1, t2;
  double low1, high1;   // in this range the curves are within reach of each other
  double low2, high2;
  double distance;
  double sine;   // of the angle between them
};

// An overlap, in parameters of the whole curves. The second curve may run backwards.
struct CurveOverlap
{
  double from1, to1;
  double from2, to2;
};

// True if two parameter ranges of a curve overlap. On a closed curve they may also do so a period apart.
bool touching(double low, double high, double otherLow, double otherHigh, double period)
{
  for (int turn = period > 0 ? -1 : 0; turn <= (period > 0 ? 1 : 0); ++turn)
  {
    if (low + turn * period <= otherHigh && otherLow <= high + turn * period)
      return true;
  }
  return false;
}

class Intersection
{
public:
  Intersection(const VxGeCurve3d& curve1, const VxGeCurve3d& curve2, const VxGeTol& tol)
    : m_self(&curve1 == &curve2 || curve1.isEqualTo(curve2, tol)), m_pieces1(curve1),
      m_pieces2(m_self ? curve1 : curve2)
  {
    const double size1 = m_pieces1.size(), size2 = m_pieces2.size();
    const double size = size1 > 0 && size2 > 0 ? std::min(size1, size2) : std::max(size1, size2);
    m_size = size > 0 ? size : 1.0;
    m_reach = shapeTolerance(tol.equalPoint(), size);
    m_pieces1.closeWithin(m_reach);
    m_pieces2.closeWithin(m_reach);
    if (m_self)
      meetItself();
    else
      meetOther();
    joinOverlaps();
    mergeContacts();
  }

  const std::vector<Contact>& contacts() const { return m_contacts; }
  const std::vector<CurveOverlap>& overlaps() const { return m_overlaps; }
  const CurvePieces& pieces1() const { return m_pieces1; }
  const CurvePieces& pieces2() const { return m_pieces2; }
  double reach() const { return m_reach; }

private:
  void meetOther();
  void meetItself();
  void collect(const Part& a, const Part& b);
  Contact contactAt(const CurvePiece& a, const CurvePiece& b, const CommonPoint& place) const;
  void joinOverlaps();
  void mergeContacts();
  void dropJoints(std::vector<Contact>& contacts) const;
  bool isWithinOverlap(const Contact& contact) const;
  bool areOne(const Contact& a, const Contact& b) const;

  bool m_self;
  CurvePieces m_pieces1;
  CurvePieces m_pieces2;
  double m_size = 1.0;
  double m_reach = 0.0;
  std::vector<Contact> m_contacts;
  std::vector<CurveOverlap> m_overlaps;
};

void Intersection::meetOther()
{
  const std::vector<Part>& parts1 = m_pieces1.parts();
  const std::vector<Part>& parts2 = m_pieces2.parts();
  forEachBoxPair(parts1, parts2, m_reach, [&](int i, int j) { collect(parts1[size_t(i)], parts2[size_t(j)]); });
}

void Intersection::meetItself()
{
  std::vector<Part> parts = m_pieces1.partsRunningForward(m_reach);
  // Drop parts no larger than the reach: they would only meet their neighbours.
  parts.erase(std::remove_if(parts.begin(), parts.end(), [&](const Part& part) { return part.box.size() <= m_reach; }),
              parts.end());
  const int count = static_cast<int>(parts.size());
  const auto runOn = [](const Part& a, const Part& b) {
    if (a.hasFormula() || b.hasFormula())
      return false;
    const VxGeVector3d chord = b.span.end() - a.span.start();
    return a.span.runsForward(chord) && b.span.runsForward(chord);
  };
  forEachBoxPair(parts, parts, m_reach, [&](int i, int j) {
    const Part &a = parts[size_t(i)], &b = parts[size_t(j)];
    const bool neighbours = j == i + 1 && runOn(a, b);
    const bool acrossTheStart = m_pieces1.period() > 0 && i == 0 && j == count - 1 && runOn(b, a);
    if (i < j && !neighbours && !acrossTheStart)
      collect(a, b);
  });
}

void Intersection::collect(const Part& a, const Part& b)
{
  const PartIntersections found = intersectParts(a, b, m_reach);
  for (const CommonPoint& place : found.points)
    m_contacts.push_back(contactAt(*a.piece, *b.piece, place));
  for (const Overlap& overlap : found.overlaps)
  {
    m_overlaps.push_back({a.piece->toWhole(overlap.from.t1), a.piece->toWhole(overlap.to.t1),
                          b.piece->toWhole(overlap.from.t2), b.piece->toWhole(overlap.to.t2)});
  }
}

// How far along the curves they stay within reach follows from the angle between them and, where that is small, from
// the difference of their curvatures.
Contact Intersection::contactAt(const CurvePiece& a, const CurvePiece& b, const CommonPoint& place) const
{
  struct Course
  {
    VxGePoint3d point;
    VxGeVector3d along;
    VxGeVector3d curvature;
    double speed;
  };
  const auto courseOf = [](const CurvePiece& piece, double t) {
    Course course;
    VxGeVector3d d[2];
    piece.curve->evaluate(t, course.point, d, 2);
    course.speed = d[0].length();
    if (course.speed > 0)
    {
      course.along = d[0] / course.speed;
      course.curvature = d[1].orthoProject(course.along) / (course.speed * course.speed);
    }
    return course;
  };
  const Course course1 = courseOf(a, place.t1), course2 = courseOf(b, place.t2);
  const double sine = course1.along.crossProduct(course2.along).length();
  const double difference = (course1.curvature - course2.curvature).length();
  double width = std::cbrt(m_reach * m_size * m_size);
  if (sine > 0)
    width = std::min(width, m_reach / sine);
  if (difference > 0)
    width = std::min(width, std::sqrt(2 * m_reach / difference));
  width = 2 * std::max(width, m_reach);

  const auto halfRange = [&](const CurvePiece& piece, double speed) {
    const double most = std::isfinite(piece.upper - piece.lower) ? 0.01 * (piece.upper - piece.lower) : INFINITY;
    return piece.rate * std::min(most, width / speed);
  };
  const double whole1 = a.toWhole(place.t1), whole2 = b.toWhole(place.t2);
  const double half1 = halfRange(a, course1.speed), half2 = halfRange(b, course2.speed);
  return {whole1,
          whole2,
          whole1 - std::max(half1, a.rate * place.before1),
          whole1 + std::max(half1, a.rate * place.after1),
          whole2 - std::max(half2, b.rate * place.before2),
          whole2 + std::max(half2, b.rate * place.after2),
          course1.point.distanceTo(course2.point),
          sine};
}

// Joins overlaps that follow each other on both curves, also across the start of a closed curve.
void Intersection::joinOverlaps()
{
  const auto follows = [](double end, double start, double period, const CurvePieces& pieces, double& shift) {
    const double range = pieces.upper() - pieces.lower();
    const double slack = 1e-7 * (std::isfinite(range) ? range : 1 + std::fabs(end));
    for (double turn : {0.0, period, -period})
    {
      shift = turn;
      if (std::fabs(end - start - turn) <= slack)
        return true;
    }
    return false;
  };
  const auto join = [&](CurveOverlap& overlap, const CurveOverlap& next) {
    double shift1 = 0, shift2 = 0;
    const bool sameWay = (overlap.to2 > overlap.from2) == (next.to2 > next.from2);
    if (!sameWay || !follows(overlap.to1, next.from1, m_pieces1.period(), m_pieces1, shift1) ||
        !follows(overlap.to2, next.from2, m_pieces2.period(), m_pieces2, shift2))
      return false;
    overlap.to1 = next.to1 + shift1;
    overlap.to2 = next.to2 + shift2;
    return true;
  };

  std::sort(m_overlaps.begin(), m_overlaps.end(),
            [](const CurveOverlap& a, const CurveOverlap& b) { return a.from1 < b.from1; });
  std::vector<CurveOverlap> joined;
  for (const CurveOverlap& overlap : m_overlaps)
  {
    if (std::none_of(joined.rbegin(), joined.rend(), [&](CurveOverlap& known) { return join(known, overlap); }))
      joined.push_back(overlap);
  }
  // Join an overlap that ends at the end of a closed curve with one that begins at its start.
  for (size_t i = 0; i < joined.size();)
  {
    const auto next = std::find_if(joined.begin(), joined.end(), [&](const CurveOverlap& other) {
      return &other != &joined[i] && join(joined[i], other);
    });
    if (next == joined.end())
    {
      ++i;
      continue;
    }
    joined.erase(next);
    i = 0;
  }
  for (CurveOverlap& overlap : joined)
  {
    if (std::min(overlap.from2, overlap.to2) < m_pieces2.lower() - 1e-7 * m_pieces2.period())
    {
      overlap.from2 += m_pieces2.period();
      overlap.to2 += m_pieces2.period();
    }
  }
  m_overlaps = std::move(joined);
}

bool Intersection::isWithinOverlap(const Contact& contact) const
{
  return std::any_of(m_overlaps.begin(), m_overlaps.end(), [&](const CurveOverlap& overlap) {
    return touching(contact.low1, contact.high1, overlap.from1, overlap.to1, m_pieces1.period()) &&
           touching(contact.low2, contact.high2, std::min(overlap.from2, overlap.to2),
                    std::max(overlap.from2, overlap.to2), m_pieces2.period());
  });
}

bool Intersection::areOne(const Contact& a, const Contact& b) const
{
  return touching(a.low1, a.high1, b.low1, b.high1, m_pieces1.period()) &&
         touching(a.low2, a.high2, b.low2, b.high2, m_pieces2.period());
}

// Drops the joints of the curve, at which it always meets itself.
void Intersection::dropJoints(std::vector<Contact>& contacts) const
{
  const auto isJoint = [&](const Contact& contact) {
    return touching(contact.low1, contact.high1, contact.low2, contact.high2, m_pieces1.period());
  };
  if (m_self)
    contacts.erase(std::remove_if(contacts.begin(), contacts.end(), isJoint), contacts.end());
}

// Merges contacts that describe the same place, as neighbouring parts report at their joint.
void Intersection::mergeContacts()
{
  const auto move = [](double& t, double& low, double& high, const CurvePieces& pieces) {
    if (pieces.period() > 0 && high >= pieces.upper())
    {
      t -= pieces.period();
      low -= pieces.period();
      high -= pieces.period();
    }
  };
  for (Contact& contact : m_contacts)
  {
    move(contact.t1, contact.low1, contact.high1, m_pieces1);
    move(contact.t2, contact.low2, contact.high2, m_pieces2);
    if (m_self && contact.t1 > contact.t2)
    {
      std::swap(contact.t1, contact.t2);
      std::swap(contact.low1, contact.low2);
      std::swap(contact.high1, contact.high2);
    }
  }
  dropJoints(m_contacts);   // before merging: at the end of a narrow loop a joint would be merged with the crossing
  std::sort(m_contacts.begin(), m_contacts.end(), [](const Contact& a, const Contact& b) { return a.low1 < b.low1; });

  std::vector<Contact> merged;
  std::vector<size_t> open;   // indices of merged contacts that later ones may still touch
  for (const Contact& contact : m_contacts)
  {
    if (isWithinOverlap(contact))
      continue;
    open.erase(std::remove_if(open.begin(), open.end(), [&](size_t i) { return merged[i].high1 < contact.low1; }),
               open.end());
    const auto place = std::find_if(open.begin(), open.end(), [&](size_t i) { return areOne(contact, merged[i]); });
    if (place == open.end())
    {
      open.push_back(merged.size());
      merged.push_back(contact);
      continue;
    }
    Contact* known = &merged[*place];
    // Keep the place where the curves are closer to each other. If these distances are equal, keep the larger angle if
    // one of them is a clear crossing, otherwise the smaller one.
    const bool asNear = std::fabs(contact.distance - known->distance) <= 0.01 * m_reach;
    const bool crosses = std::max(contact.sine, known->sine) > kCrossing;
    if (asNear ? (contact.sine > known->sine) == crosses : contact.distance < known->distance)
    {
      known->t1 = contact.t1;
      known->t2 = contact.t2;
      known->distance = contact.distance;
      known->sine = contact.sine;
    }
    known->low1 = std::min(known->low1, contact.low1);
    known->high1 = std::max(known->high1, contact.high1);
    known->low2 = std::min(known->low2, contact.low2);
    known->high2 = std::max(known->high2, contact.high2);
  }
  dropJoints(merged);
  m_contacts = std::move(merged);
}

// Moves a parameter of a closed curve back into the interval.
double inside(double t, const CurvePieces& pieces)
{
  const double slack = 1e-12 * pieces.period();
  if (pieces.period() > 0 && t < pieces.lower() - slack)
    t += pieces.period();
  if (pieces.period() > 0 && t >= pieces.upper() - slack)
    t -= pieces.period();
  return std::min(std::max(t, pieces.lower()), pieces.upper());
}

// Returns on which side of the other curve this one lies before an overlap that begins at `t`, or after an overlap that
// ends there: 1 for left, -1 for right, 0 if the curve itself begins or ends there.
int sideAt(const CurvePieces& pieces, double t, bool begins, const VxGeCurve3d& other, const VxGeVector3d& normal,
           double reach)
{
  const double range = pieces.upper() - pieces.lower();
  const double scale = std::isfinite(range) ? range : 1.0;
  const double outward = begins ? -1.0 : 1.0;
  const auto at = [&](double u) { return pieces.period() > 0 ? inside(u, pieces) : u; };

  VxGePoint3d point;
  VxGeVector3d travel;
  pieces.curve().evaluate(at(t - outward * 1e-7 * scale), point, &travel, 1);
  for (double step = 1e-6; step < 0.5; step *= 2)
  {
    const double probe = t + outward * step * scale;
    if (!(pieces.period() > 0) && !(probe >= pieces.lower() && probe <= pieces.upper()))
      return 0;
    pieces.curve().evaluate(at(probe), point, nullptr, 0);
    double nearest = 0;
    const VxGeVector3d aside = point - other.closestPointTo(point, &nearest);
    if (!(aside.length() > 20 * reach))
      continue;
    // The other curve may be curved, so take left and right from its direction at the nearest point.
    VxGePoint3d foot;
    VxGeVector3d along;
    other.evaluate(nearest, foot, &along, 1);
    if (along.dotProduct(travel) < 0)
      along.negate();
    return along.crossProduct(aside).dotProduct(normal) > 0 ? 1 : -1;
  }
  return 0;
}
}   // namespace
}   // namespace vxge

VxGeCurveCurveInt3d::VxGeCurveCurveInt3d(const VxGeCurve3d& curve1, const VxGeCurve3d& curve2,
                                         const VxGeVector3d& planeNormal, const VxGeTol& tol)
{
  if (!curve1.isValid() || !curve2.isValid())
    return;
  const vxge::Intersection found(curve1, curve2, tol);
  const vxge::CurvePieces &pieces1 = found.pieces1(), &pieces2 = found.pieces2();

  for (const vxge::Contact& contact : found.contacts())
  {
    IntersectionPoint result;
    result.t1 = vxge::inside(contact.t1, pieces1);
    result.t2 = vxge::inside(contact.t2, pieces2);
    result.tangential = contact.sine <= vxge::kTouching;
    m_points.push_back(result);
  }

  const auto configOf = [&](const vxge::CurvePieces& pieces, double t, bool begins, const VxGeCurve3d& other) {
    const int side =
      planeNormal.isZeroLength() ? 0 : vxge::sideAt(pieces, t, begins, other, planeNormal, found.reach());
    if (side == 0)
      return kNone;
    return side > 0 ? (begins ? kLeftOverlap : kOverlapLeft) : (begins ? kRightOverlap : kOverlapRight);
  };
  for (const vxge::CurveOverlap& overlap : found.overlaps())
  {
    const bool sameWay = overlap.to2 > overlap.from2;
    m_overlaps.push_back({VxGeInterval(overlap.from1, overlap.to1),
                          VxGeInterval(std::min(overlap.from2, overlap.to2), std::max(overlap.from2, overlap.to2))});
    const bool allRound = pieces1.period() > 0 && overlap.to1 - overlap.from1 > (1 - 1e-7) * pieces1.period();
    for (const bool begins : {true, false})
    {
      const double t1 = begins ? overlap.from1 : overlap.to1, t2 = begins ? overlap.from2 : overlap.to2;
      if (!std::isfinite(t1) || (allRound && !begins))
        continue;
      IntersectionPoint result;
      result.t1 = vxge::inside(t1, pieces1);
      result.t2 = vxge::inside(t2, pieces2);
      if (!allRound)
      {
        result.config1 = configOf(pieces1, t1, begins, curve2);
        result.config2 = configOf(pieces2, t2, begins == sameWay, curve1);
      }
      m_points.push_back(result);
    }
  }

  for (IntersectionPoint& result : m_points)
    result.point = curve1.evalPoint(result.t1);
  std::stable_sort(m_points.begin(), m_points.end(),
                   [](const IntersectionPoint& a, const IntersectionPoint& b) { return a.t1 < b.t1; });
}

VxGePoint3d VxGeCurveCurveInt3d::intPoint(int i) const
{
  return i >= 0 && i < numIntPoints() ? m_points[static_cast<size_t>(i)].point : VxGePoint3d();
}

bool VxGeCurveCurveInt3d::getIntParams(int i, double& t1, double& t2) const
{
  if (i < 0 || i >= numIntPoints())
    return false;
  t1 = m_points[static_cast<size_t>(i)].t1;
  t2 = m_points[static_cast<size_t>(i)].t2;
  return true;
}

bool VxGeCurveCurveInt3d::isTangential(int i) const
{
  return i >= 0 && i < numIntPoints() && m_points[static_cast<size_t>(i)].tangential;
}

bool VxGeCurveCurveInt3d::getIntConfigs(int i, int& config1, int& config2) const
{
  if (i < 0 || i >= numIntPoints())
    return false;
  config1 = m_points[static_cast<size_t>(i)].config1;
  config2 = m_points[static_cast<size_t>(i)].config2;
  return true;
}

bool VxGeCurveCurveInt3d::getOverlapRanges(int i, VxGeInterval& range1, VxGeInterval& range2) const
{
  if (i < 0 || i >= overlapCount())
    return false;
  range1 = m_overlaps[static_cast<size_t>(i)].range1;
  range2 = m_overlaps[static_cast<size_t>(i)].range2;
  return true;
}
