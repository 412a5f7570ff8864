#include "geIntersect.h"

#include <algorithm>

#include "encounter.h"
#include "sweep.h"
#include "tolerance.h"

namespace vxge {
namespace {
// Sines of the angle between two curves. Up to the first they count as touching, above the second they certainly cross.
// Values in between also occur if the place where two curves touch is found slightly off.
constexpr double kTouching = 1e-6;
constexpr double kCrossing = 1e-2;

// A place where two parts meet, in parameters of the whole curves.

struct Contact
{
  double t1, t2;
  double low1, high1;   // in this range the curves are within reach of each other
  double low2, high2;
  double distance;
  double sine;   // of the angle between them
};

struct Run   // a stretch that both curves share; the second may run backwards
{
  double from1, to1;
  double from2, to2;
};

// Whether two ranges of the parameter of a curve share a place; on a closed one they may do so a period apart.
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
    : m_self(&curve1 == &curve2 || curve1.isEqualTo(curve2, tol)), m_legs1(curve1), m_legs2(m_self ? curve1 : curve2)
  {
    const double size1 = m_legs1.size(), size2 = m_legs2.size();
    const double size = size1 > 0 && size2 > 0 ? std::min(size1, size2) : std::max(size1, size2);
    m_size = size > 0 ? size : 1.0;
    m_reach = shapeTolerance(tol.equalPoint(), size);
    m_legs1.closeWithin(m_reach);
    m_legs2.closeWithin(m_reach);
    if (m_self)
      meetItself();
    else
      meetOther();
    joinRuns();
    mergeContacts();
  }

  const std::vector<Contact>& contacts() const { return m_contacts; }
  const std::vector<Run>& runs() const { return m_runs; }
  const Legs& legs1() const { return m_legs1; }
  const Legs& legs2() const { return m_legs2; }
  double reach() const { return m_reach; }

private:
  void meetOther();
  void meetItself();
  void collect(const Part& a, const Part& b);
  Contact contactAt(const Leg& a, const Leg& b, const Place& place) const;
  void joinRuns();
  void mergeContacts();
  void dropJoints(std::vector<Contact>& contacts) const;
  bool isWithinRun(const Contact& contact) const;
  bool areOne(const Contact& a, const Contact& b) const;

  bool m_self;
  Legs m_legs1;
  Legs m_legs2;
  double m_size = 1.0;
  double m_reach = 0.0;
  std::vector<Contact> m_contacts;
  std::vector<Run> m_runs;
};

void Intersection::meetOther()
{
  const std::vector<Part>& parts1 = m_legs1.parts();
  const std::vector<Part>& parts2 = m_legs2.parts();
  sweep(parts1, parts2, m_reach, [&](int i, int j) { collect(parts1[size_t(i)], parts2[size_t(j)]); });
}

void Intersection::meetItself()
{
  std::vector<Part> parts = m_legs1.partsRunningForward(m_reach);
  // Parts without extent are mere joints.
  parts.erase(std::remove_if(parts.begin(), parts.end(), [&](const Part& part) { return part.box.size() <= m_reach; }),
              parts.end());
  const int count = static_cast<int>(parts.size());
  const auto runOn = [](const Part& a, const Part& b) {
    if (a.hasFormula() || b.hasFormula())
      return false;
    const VxGeVector3d chord = b.span.end() - a.span.start();
    return a.span.runsForward(chord) && b.span.runsForward(chord);
  };
  sweep(parts, parts, m_reach, [&](int i, int j) {
    const Part &a = parts[size_t(i)], &b = parts[size_t(j)];
    const bool neighbours = j == i + 1 && runOn(a, b);
    const bool acrossTheStart = m_legs1.period() > 0 && i == 0 && j == count - 1 && runOn(b, a);
    if (i < j && !neighbours && !acrossTheStart)
      collect(a, b);
  });
}

void Intersection::collect(const Part& a, const Part& b)
{
  const Encounters found = encounters(a, b, m_reach);
  for (const Place& place : found.places)
    m_contacts.push_back(contactAt(*a.leg, *b.leg, place));
  for (const Stretch& stretch : found.stretches)
  {
    m_runs.push_back({a.leg->toWhole(stretch.from.t1), a.leg->toWhole(stretch.to.t1), b.leg->toWhole(stretch.from.t2),
                      b.leg->toWhole(stretch.to.t2)});
  }
}

// How far along the curves they stay within reach follows from the angle between them and, where that is small, from
// how differently they bend.
Contact Intersection::contactAt(const Leg& a, const Leg& b, const Place& place) const
{
  struct Course
  {
    VxGePoint3d point;
    VxGeVector3d along;
    VxGeVector3d bend;
    double speed;
  };
  const auto courseOf = [](const Leg& leg, double t) {
    Course course;
    VxGeVector3d d[2];
    leg.curve->evaluate(t, course.point, d, 2);
    course.speed = d[0].length();
    if (course.speed > 0)
    {
      course.along = d[0] / course.speed;
      course.bend = d[1].orthoProject(course.along) / (course.speed * course.speed);
    }
    return course;
  };
  const Course course1 = courseOf(a, place.t1), course2 = courseOf(b, place.t2);
  const double sine = course1.along.crossProduct(course2.along).length();
  const double bend = (course1.bend - course2.bend).length();
  double width = std::cbrt(m_reach * m_size * m_size);
  if (sine > 0)
    width = std::min(width, m_reach / sine);
  if (bend > 0)
    width = std::min(width, std::sqrt(2 * m_reach / bend));
  width = 2 * std::max(width, m_reach);

  const auto halfRange = [&](const Leg& leg, double speed) {
    const double most = std::isfinite(leg.upper - leg.lower) ? 0.01 * (leg.upper - leg.lower) : INFINITY;
    return leg.rate * std::min(most, width / speed);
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

// Pieces of one overlap that follow each other on both curves become one, also across the start of a closed curve.
void Intersection::joinRuns()
{
  const auto follows = [](double end, double start, double period, const Legs& legs, double& shift) {
    const double range = legs.upper() - legs.lower();
    const double slack = 1e-7 * (std::isfinite(range) ? range : 1 + std::fabs(end));
    for (double turn : {0.0, period, -period})
    {
      shift = turn;
      if (std::fabs(end - start - turn) <= slack)
        return true;
    }
    return false;
  };
  const auto join = [&](Run& run, const Run& next) {
    double shift1 = 0, shift2 = 0;
    const bool sameWay = (run.to2 > run.from2) == (next.to2 > next.from2);
    if (!sameWay || !follows(run.to1, next.from1, m_legs1.period(), m_legs1, shift1) ||
        !follows(run.to2, next.from2, m_legs2.period(), m_legs2, shift2))
      return false;
    run.to1 = next.to1 + shift1;
    run.to2 = next.to2 + shift2;
    return true;
  };

  std::sort(m_runs.begin(), m_runs.end(), [](const Run& a, const Run& b) { return a.from1 < b.from1; });
  std::vector<Run> joined;
  for (const Run& run : m_runs)
  {
    if (std::none_of(joined.rbegin(), joined.rend(), [&](Run& known) { return join(known, run); }))
      joined.push_back(run);
  }
  // Join an overlap that ends at the end of a closed curve with one that begins at its start.
  for (size_t i = 0; i < joined.size();)
  {
    const auto next = std::find_if(joined.begin(), joined.end(),
                                   [&](const Run& other) { return &other != &joined[i] && join(joined[i], other); });
    if (next == joined.end())
    {
      ++i;
      continue;
    }
    joined.erase(next);
    i = 0;
  }
  for (Run& run : joined)
  {
    if (std::min(run.from2, run.to2) < m_legs2.lower() - 1e-7 * m_legs2.period())
    {
      run.from2 += m_legs2.period();
      run.to2 += m_legs2.period();
    }
  }
  m_runs = std::move(joined);
}

bool Intersection::isWithinRun(const Contact& contact) const
{
  return std::any_of(m_runs.begin(), m_runs.end(), [&](const Run& run) {
    return touching(contact.low1, contact.high1, run.from1, run.to1, m_legs1.period()) &&
           touching(contact.low2, contact.high2, std::min(run.from2, run.to2), std::max(run.from2, run.to2),
                    m_legs2.period());
  });
}

bool Intersection::areOne(const Contact& a, const Contact& b) const
{
  return touching(a.low1, a.high1, b.low1, b.high1, m_legs1.period()) &&
         touching(a.low2, a.high2, b.low2, b.high2, m_legs2.period());
}

// Drops the joints of the curve, at which it always meets itself.
void Intersection::dropJoints(std::vector<Contact>& contacts) const
{
  const auto isJoint = [&](const Contact& contact) {
    return touching(contact.low1, contact.high1, contact.low2, contact.high2, m_legs1.period());
  };
  if (m_self)
    contacts.erase(std::remove_if(contacts.begin(), contacts.end(), isJoint), contacts.end());
}

// Merges contacts that describe the same place, as neighbouring parts report at their joint.
void Intersection::mergeContacts()
{
  const auto move = [](double& t, double& low, double& high, const Legs& legs) {
    if (legs.period() > 0 && high >= legs.upper())
    {
      t -= legs.period();
      low -= legs.period();
      high -= legs.period();
    }
  };
  for (Contact& contact : m_contacts)
  {
    move(contact.t1, contact.low1, contact.high1, m_legs1);
    move(contact.t2, contact.low2, contact.high2, m_legs2);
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
    if (isWithinRun(contact))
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
    // The nearer place is the true one; of equally near ones that where the curves clearly cross, or else touch.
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
double inside(double t, const Legs& legs)
{
  const double slack = 1e-12 * legs.period();
  if (legs.period() > 0 && t < legs.lower() - slack)
    t += legs.period();
  if (legs.period() > 0 && t >= legs.upper() - slack)
    t -= legs.period();
  return std::min(std::max(t, legs.lower()), legs.upper());
}

// From which side a curve comes to an overlap that begins at `t`, or to which it leaves one that ends there: the left
// is positive, 0 means it does neither because it has its own end there.
int sideAt(const Legs& legs, double t, bool begins, const VxGeCurve3d& other, const VxGeVector3d& normal, double reach)
{
  const double range = legs.upper() - legs.lower();
  const double scale = std::isfinite(range) ? range : 1.0;
  const double outward = begins ? -1.0 : 1.0;
  const auto at = [&](double u) { return legs.period() > 0 ? inside(u, legs) : u; };

  VxGePoint3d point;
  VxGeVector3d travel;
  legs.curve().evaluate(at(t - outward * 1e-7 * scale), point, &travel, 1);
  for (double step = 1e-6; step < 0.5; step *= 2)
  {
    const double probe = t + outward * step * scale;
    if (!(legs.period() > 0) && !(probe >= legs.lower() && probe <= legs.upper()))
      return 0;
    legs.curve().evaluate(at(probe), point, nullptr, 0);
    double nearest = 0;
    const VxGeVector3d aside = point - other.closestPointTo(point, &nearest);
    if (!(aside.length() > 20 * reach))
      continue;
    // Where the other curve bends, its own direction is the better measure.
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
  const vxge::Legs &legs1 = found.legs1(), &legs2 = found.legs2();

  for (const vxge::Contact& contact : found.contacts())
  {
    Meeting meeting;
    meeting.t1 = vxge::inside(contact.t1, legs1);
    meeting.t2 = vxge::inside(contact.t2, legs2);
    meeting.tangential = contact.sine <= vxge::kTouching;
    m_points.push_back(meeting);
  }

  const auto configOf = [&](const vxge::Legs& legs, double t, bool begins, const VxGeCurve3d& other) {
    const int side = planeNormal.isZeroLength() ? 0 : vxge::sideAt(legs, t, begins, other, planeNormal, found.reach());
    if (side == 0)
      return kNone;
    return side > 0 ? (begins ? kLeftOverlap : kOverlapLeft) : (begins ? kRightOverlap : kOverlapRight);
  };
  for (const vxge::Run& run : found.runs())
  {
    const bool sameWay = run.to2 > run.from2;
    m_overlaps.push_back(
      {VxGeInterval(run.from1, run.to1), VxGeInterval(std::min(run.from2, run.to2), std::max(run.from2, run.to2))});
    const bool allRound = legs1.period() > 0 && run.to1 - run.from1 > (1 - 1e-7) * legs1.period();
    for (const bool begins : {true, false})
    {
      const double t1 = begins ? run.from1 : run.to1, t2 = begins ? run.from2 : run.to2;
      if (!std::isfinite(t1) || (allRound && !begins))
        continue;
      Meeting meeting;
      meeting.t1 = vxge::inside(t1, legs1);
      meeting.t2 = vxge::inside(t2, legs2);
      if (!allRound)
      {
        meeting.config1 = configOf(legs1, t1, begins, curve2);
        meeting.config2 = configOf(legs2, t2, begins == sameWay, curve1);
      }
      m_points.push_back(meeting);
    }
  }

  for (Meeting& meeting : m_points)
    meeting.point = curve1.evalPoint(meeting.t1);
  std::stable_sort(m_points.begin(), m_points.end(), [](const Meeting& a, const Meeting& b) { return a.t1 < b.t1; });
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
