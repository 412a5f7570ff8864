#include "matchSections.h"

#include "arcLength.h"
#include "pathFrames.h"
#include "region.h"
#include "tolerances.h"

#include "../shape/splines.h"
#include "../shape/wires.h"

#include <Approx_CurvilinearParameter.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <gp_Quaternion.hxx>

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>

namespace kel {

namespace {

// A piece of a section between two corners.
struct Piece
{
  Handle(Geom_Curve) curve;   // trimmed
  int edge;                   // index in the section
  std::shared_ptr<const ArcLength> lengths = std::make_shared<ArcLength>(GeomAdaptor_Curve(curve));

  Handle(Geom_Curve) basis() const { return Handle(Geom_TrimmedCurve)::DownCast(curve)->BasisCurve(); }
};

// A section measured by its length: place 0 is its start, 1 its end.
class Course
{
public:
  explicit Course(const TopoDS_Wire& wire) : m_closed(kel::isClosed(wire))
  {
    const std::vector<TopoDS_Edge> edges = edgesAlong(wire);
    for (size_t i = 0; i < edges.size(); ++i)
      for (const TopoDS_Edge& piece : smoothPieces({edges[i]}))
        m_pieces.push_back({curveAlong(piece), int(i)});
    if (m_closed)
      m_normal = areaVector(wire);
    if (m_closed && m_pieces.size() == 1 && !hasCorners(edges, true))
      forgetStart();
    measure();
  }

  bool isClosed() const { return m_closed; }
  // Places where edges begin, and where an open section ends.
  std::vector<double> corners() const { return {m_places.begin(), m_places.end() - m_closed}; }
  int edges() const { return int(m_pieces.size()); }
  bool canStartAnywhere() const { return m_canStartAnywhere; }
  bool isCircle() const { return canStartAnywhere() && m_pieces[0].basis()->IsKind(STANDARD_TYPE(Geom_Circle)); }

  gp_Pnt pointAt(double place) const
  {
    const auto [edge, param] = locate(place);
    return m_pieces[edge].curve->Value(param);
  }
  gp_XYZ middle() const { return m_middle; }
  double radius() const { return m_radius; }
  // A closed section runs counter-clockwise around it; zero for an open one.
  const gp_Vec& normal() const { return m_normal; }

  void reverse()
  {
    std::reverse(m_pieces.begin(), m_pieces.end());
    for (Piece& piece : m_pieces)
      piece = {piece.curve->Reversed(), piece.edge};
    m_normal.Reverse();
    measure();
  }
  void startAtCorner(int corner)
  {
    std::rotate(m_pieces.begin(), m_pieces.begin() + corner, m_pieces.end());
    measure();
  }
  void startAt(double place)   // only for a section that can start anywhere
  {
    double param = locate(place).second;
    const Handle(Geom_Curve) ring = m_pieces[0].basis();
    const double period = ring->Period();
    // A start that is closer to a knot than this share of the period is moved onto the knot, so that no tiny piece remains between
    // them.
    constexpr double kCrumb = 1e-5;
    if (const auto spline = Handle(Geom_BSplineCurve)::DownCast(ring); !spline.IsNull())
      for (const double knot : spline->Knots())
        if (const double aside = std::remainder(knot - param, period); std::abs(aside) < kCrumb * period)
          param += aside;
    m_pieces[0] = {new Geom_TrimmedCurve(ring, param, param + period), m_pieces[0].edge};
    measure();
  }

  // Divides the section at the given places. These contain every corner, and follow each other around a closed section.
  MatchedSection cutAt(const std::vector<double>& places) const
  {
    MatchedSection result;
    const size_t sides = m_closed ? places.size() : places.size() - 1;
    for (size_t i = 0; i < sides; ++i)
    {
      const auto [edge, from] = locate(places[i]);
      const double next = places[(i + 1) % places.size()], end = next > places[i] ? next : 1;
      const double to =
        end >= m_places[edge + 1] - kRounding ? m_pieces[edge].curve->LastParameter() : locate(end).second;
      result.sides.push_back(new Geom_TrimmedCurve(m_pieces[edge].basis(), from, to));
      result.edges.push_back(m_pieces[edge].edge);
    }
    return result;
  }

private:
  // Makes a smoothly closed curve periodic if possible, so that it can start anywhere.
  void forgetStart()
  {
    Piece& whole = m_pieces.front();
    if (!whole.basis()->IsPeriodic() && whole.basis()->IsKind(STANDARD_TYPE(Geom_BSplineCurve)))
    {
      const Handle(Geom_BSplineCurve) ring = withEqualEndWeights(splineOf(whole.curve));
      ring->SetPeriodic();
      whole = {new Geom_TrimmedCurve(ring, ring->FirstParameter(), ring->LastParameter()), whole.edge};
    }
    m_canStartAnywhere = whole.basis()->IsPeriodic();
  }

  void measure()
  {
    m_places = {0};
    for (const Piece& piece : m_pieces)
      m_places.push_back(m_places.back() + piece.lengths->whole());
    const double length = m_places.back();
    if (length < Precision::Confusion())
      throw Standard_Failure("a section has no length");
    for (double& place : m_places)
      place /= length;
    m_length = length;

    constexpr int kSamples = 64;
    m_middle = {};
    for (int i = 0; i < kSamples; ++i)
      m_middle += pointAt((i + 0.5) / kSamples).XYZ() / kSamples;
    m_radius = length / (2 * M_PI);
  }

  std::pair<size_t, double> locate(double place) const
  {
    if (m_closed)
      place -= std::floor(place + kRounding);
    size_t edge = 0;
    while (edge + 1 < m_pieces.size() && place >= m_places[edge + 1] - kRounding)
      ++edge;
    const double along = std::max(0.0, place - m_places[edge]) * m_length;
    if (along < Precision::Confusion())
      return {edge, m_pieces[edge].curve->FirstParameter()};
    if (place >= m_places[edge + 1] - kRounding)
      return {edge, m_pieces[edge].curve->LastParameter()};
    return {edge, m_pieces[edge].lengths->paramAt(along)};
  }

  std::vector<Piece> m_pieces;
  std::vector<double> m_places;   // of the corners, with both ends
  double m_length = 0, m_radius = 0;
  gp_XYZ m_middle;
  gp_Vec m_normal;
  bool m_closed, m_canStartAnywhere = false;
};

// Returns points of a section relative to its centre and size, and rotated. Sections in different planes can then be compared.
std::vector<gp_Vec> shapeOf(const Course& course, const std::vector<double>& places, const gp_Quaternion& tilt)
{
  std::vector<gp_Vec> shape;
  for (const double place : places)
    shape.push_back(tilt.Multiply(gp_Vec((course.pointAt(place).XYZ() - course.middle()) / course.radius())));
  return shape;
}

gp_Quaternion tiltBetween(const Course& from, const Course& to)
{
  gp_Quaternion tilt;
  if (from.normal().Magnitude() > Precision::Confusion() && to.normal().Magnitude() > Precision::Confusion())
    tilt.SetRotation(from.normal(), to.normal());
  return tilt;
}

// Returns the sum of the squared distances between corresponding points of two sections.
double twistBetween(const Course& a, const std::vector<double>& placesInA, const Course& b,
                    const std::vector<double>& placesInB)
{
  const std::vector<gp_Vec> one = shapeOf(a, placesInA, {}), other = shapeOf(b, placesInB, tiltBetween(b, a));
  double sum = 0;
  for (size_t i = 0; i < one.size(); ++i)
    sum += (one[i] - other[i]).SquareMagnitude();
  return sum;
}

// Returns where a section that can start anywhere must start to be least twisted against its neighbour.
double straightestStart(const Course& neighbour, const Course& course)
{
  constexpr int kSamples = 360;
  std::vector<double> places;
  for (int i = 0; i < kSamples; ++i)
    places.push_back(double(i) / kSamples);
  const std::vector<gp_Vec> one = shapeOf(neighbour, places, {}),
                            other = shapeOf(course, places, tiltBetween(course, neighbour));
  std::vector<double> twists(kSamples);
  for (int start = 0; start < kSamples; ++start)
    for (int i = 0; i < kSamples; ++i)
      twists[start] += (one[i] - other[(i + start) % kSamples]).SquareMagnitude() / kSamples;
  int best = 0;
  // Take the first of equally good starts, so that rounding errors do not decide.
  for (int start = 1; start < kSamples; ++start)
    if (twists[start] < twists[best] - kSamePlace)
      best = start;
  // The minimum of the parabola through the best start and those beside it.
  const double before = twists[(best + kSamples - 1) % kSamples], after = twists[(best + 1) % kSamples],
               bend = before + after - 2 * twists[best];
  const double beside = bend > kSamePlace ? std::clamp((before - after) / (2 * bend), -1.0, 1.0) : 0;
  return (best + beside) / kSamples;
}

// Assigns each corner of a section to one of the neighbour's places: in order, as near as possible, and the first to the first.
// Returns where the section is to be divided for each of these places; those without a corner lie between the corners in
// proportion.
std::vector<double> placesBeside(const Course& course, const std::vector<double>& neighbour)
{
  const std::vector<double> corners = course.corners();
  const int count = int(neighbour.size()), last = int(corners.size());
  // best[i][k]: the least cost with corner i at place k. Of equally near places the first is taken.
  const double infinite = std::numeric_limits<double>::infinity();
  std::vector<std::vector<double>> best(last, std::vector<double>(count, infinite));
  std::vector<std::vector<int>> from(last, std::vector<int>(count, 0));
  best[0][0] = 0;
  for (int i = 1; i < last; ++i)
    for (int k = i, before = i - 1; k < count; ++k)
    {
      if (best[i - 1][k - 1] < best[i - 1][before] - kRounding)
        before = k - 1;
      const double off = corners[i] - neighbour[k];
      best[i][k] = best[i - 1][before] + off * off;
      from[i][k] = before;
    }
  int at = count - 1;
  if (course.isClosed())
  {
    const double least = *std::min_element(best.back().begin(), best.back().end());
    at =
      int(std::find_if(best.back().begin(), best.back().end(), [&](double cost) { return cost <= least + kRounding; }) -
          best.back().begin());
  }
  std::vector<int> taken(last);
  for (int i = last - 1; i >= 0; --i)
  {
    taken[i] = at;
    at = from[i][at];
  }

  std::vector<double> places(count);
  for (int i = 0; i < last; ++i)
  {
    const int here = taken[i], next = i + 1 < last ? taken[i + 1] : count;
    const double start = corners[i], end = i + 1 < last ? corners[i + 1] : 1;
    const double from = neighbour[here], to = next < count ? neighbour[next] : 1;
    for (int k = here; k < next; ++k)
      places[k] = k == here ? start : start + (end - start) * (neighbour[k] - from) / (to - from);
  }
  return places;
}

// Returns the places of a closed section relative to one of them, which becomes the first and 0.
std::vector<double> startingAt(std::vector<double> places, size_t start)
{
  std::rotate(places.begin(), places.begin() + long(start), places.end());
  const double first = places.front();
  for (double& place : places)
    place += place < first ? 1 - first : -first;
  return places;
}

// Starts a section where it is least twisted against its neighbour, and returns the places at which it is to be divided.
std::vector<double> fitTo(const Course& neighbour, const std::vector<double>& places, Course& course, bool turn)
{
  if (!course.isClosed() || !turn)
    return placesBeside(course, places);
  if (course.canStartAnywhere())
  {
    const double best = straightestStart(neighbour, course);
    if (std::abs(std::remainder(best, 1)) > kSameShare)
      course.startAt(best);
    return places;
  }
  // Every corner is tried at every place of the neighbour. With the neighbour's start alone, a section with few corners would be
  // twisted to have a corner there.
  int best = 0;
  std::vector<double> taken;
  double least = std::numeric_limits<double>::infinity();
  for (size_t start = 0; start < places.size(); ++start)
    for (int corner = 0; corner < course.edges(); ++corner)
    {
      Course turned = course;
      turned.startAtCorner(corner);
      std::vector<double> beside = placesBeside(turned, startingAt(places, start));
      std::rotate(beside.begin(), beside.end() - long(start), beside.end());
      const double twist = twistBetween(neighbour, places, turned, beside);
      if (twist < least - kRounding)
      {
        least = twist;
        best = corner;
        taken = beside;
      }
    }
  course.startAtCorner(best);
  return taken;
}

// Returns 1 or -1 for the sense in which a closed section runs, seen along the loft; 0 if its plane is nearly parallel to the loft.
int senseOf(const std::vector<Course>& courses, size_t i)
{
  const gp_Vec ahead(courses[std::min(i + 1, courses.size() - 1)].middle() - courses[i ? i - 1 : 0].middle());
  const double across = courses[i].normal().Dot(ahead);
  return std::abs(across) < 0.1 * courses[i].normal().Magnitude() * ahead.Magnitude() ? 0 : across > 0 ? 1 : -1;
}

bool runsAgainst(const std::vector<Course>& courses, size_t i, size_t neighbour)
{
  const Course &course = courses[i], &other = courses[neighbour];
  if (course.isClosed())
  {
    const int sense = senseOf(courses, i) * senseOf(courses, neighbour);
    return sense ? sense < 0 : course.normal().Dot(other.normal()) < 0;
  }
  const gp_Pnt start = other.pointAt(0), end = other.pointAt(1);
  return start.Distance(course.pointAt(1)) + end.Distance(course.pointAt(0)) <
         start.Distance(course.pointAt(0)) + end.Distance(course.pointAt(1));
}

// Returns the curve parametrised by arc length.
Handle(Geom_Curve) paced(const Handle(Geom_Curve) & side)
{
  constexpr double kExactness = 1e-7;
  const Handle(GeomAdaptor_Curve) curve = new GeomAdaptor_Curve(side);
  if (curve->GetType() == GeomAbs_Line || curve->GetType() == GeomAbs_Circle)
    return side;
  const Approx_CurvilinearParameter engine(curve, kExactness, GeomAbs_C2, 8, 200);
  if (!engine.IsDone() || engine.MaxError3d() > 10 * kExactness)
    throw Standard_Failure("a section is too irregular to measure it");
  const Handle(Geom_BSplineCurve) even = engine.Curve3d();
  even->SetPole(1, side->Value(side->FirstParameter()));
  even->SetPole(even->NbPoles(), side->Value(side->LastParameter()));
  return Handle(Geom_Curve)(even);
}

}   // namespace

std::vector<MatchedSection> matchSections(const std::vector<TopoDS_Wire>& sections, const MatchingOptions& allowed)
{
  std::vector<Course> courses(sections.begin(), sections.end());
  // Matching starts at the section with the most corners; of several at the first, whose edges then stay undivided. A circle is
  // only taken if there is nothing else: its start depends on how it was placed in space, and the surface must not depend on that.
  const auto richest = std::max_element(courses.begin(), courses.end(), [](const Course& a, const Course& b) {
    return a.edges() != b.edges() ? a.edges() < b.edges() : a.isCircle() && !b.isCircle();
  });
  const int lead = int(richest - courses.begin()), count = int(courses.size());

  std::vector<std::vector<double>> places(count);
  places[lead] = courses[lead].corners();
  for (const int step : {1, -1})
    for (int i = lead + step; i >= 0 && i < count; i += step)
    {
      const int neighbour = i - step;
      if (allowed.mayReverse && runsAgainst(courses, i, neighbour))
        courses[i].reverse();
      places[i] = fitTo(courses[neighbour], places[neighbour], courses[i], allowed.mayChangeStart);
    }

  std::vector<MatchedSection> result;
  for (int i = 0; i < count; ++i)
    result.push_back(courses[i].cutAt(places[i]));
  if (allowed.byLength)
    for (MatchedSection& section : result)
      std::transform(section.sides.begin(), section.sides.end(), section.sides.begin(), paced);
  return result;
}

}   // namespace kel
