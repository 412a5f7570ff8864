#include "pathFrames.h"

#include "arcLength.h"
#include "spans.h"
#include "tolerances.h"

#include "../measure/nearest.h"
#include "../shape/splines.h"
#include "../shape/wires.h"

#include <BRepAdaptor_Curve.hxx>
#include <Bnd_Box.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Precision.hxx>
#include <Standard_Failure.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <gp_Mat.hxx>

#include <algorithm>
#include <cmath>
#include <limits>

namespace kel {

namespace {

constexpr double kStep = M_PI / 9;     // largest turn or twist between two stations
constexpr double kLeastStray = 5e-6;   // lower limit of the tolerance: the splines of helices are no more accurate
constexpr int kMostRounds = 5;
constexpr double kUpright = 0.15;   // sine of the smallest angle between the path and the upright direction

struct Place
{
  gp_Pnt point;
  gp_Vec tangent, curvature;   // unit tangent; curvature vector
  double length = 0;
  gp_Vec x{}, y{};   // the frame that rolls least
  double roll = 0;   // of the section in that frame
};

gp_Vec unit(const gp_Vec& vector)
{
  const double length = vector.Magnitude();
  return length > gp::Resolution() ? vector / length : gp_Vec();
}

// Returns the direction of a curve. At a doubled control point the first derivative is zero; there the next one that is not zero
// counts. Zero if there is none.
gp_Vec directionAt(const Adaptor3d_Curve& curve, double param)
{
  constexpr int kHighest = 5;
  const bool arriving = param >= curve.LastParameter() - Precision::PConfusion();
  for (int order = 1; order <= kHighest; ++order)
    if (const gp_Vec derivative = curve.DN(param, order); derivative.Magnitude() > Precision::Confusion())
      return arriving && order % 2 == 0 ? -derivative : derivative;
  return {};
}

Place placeOn(const BRepAdaptor_Curve& curve, double param, bool reversed)
{
  const auto [point, along, curvature] = curvePointAt(curve, param);
  Place place{point, along * (reversed ? -1 : 1), curvature};
  if (along.Magnitude() < 0.5)
  {
    place.tangent = unit(directionAt(curve, param)) * (reversed ? -1 : 1);
    const double before = param - kStepAside * (curve.LastParameter() - curve.FirstParameter());
    const bool turnsBack = before > curve.FirstParameter() &&
                           gp_Vec(curve.Value(before), place.point).Dot(place.tangent) * (reversed ? -1 : 1) < 0;
    if (turnsBack || place.tangent.Magnitude() < 0.5)
      throw Standard_Failure("the path has a cusp");
  }
  return place;
}

// Returns evenly spaced places, with two more in the first and in the last step: an interpolating spline is least accurate at its
// ends.
std::vector<Place> placesBy(int steps, const BRepAdaptor_Curve& curve, const ArcLength& lengths, bool reversed)
{
  std::vector<double> marks;
  for (int i = 0; i <= steps; ++i)
    marks.push_back(i);
  if (steps > 1)
    for (const double extra : {0.15, 0.5})
    {
      marks.push_back(extra);
      marks.push_back(steps - extra);
    }
  std::sort(marks.begin(), marks.end());
  std::vector<Place> places;
  for (const double mark : marks)
  {
    const double length = lengths.whole() * mark / steps;
    places.push_back(placeOn(curve, lengths.paramAt(reversed ? lengths.whole() - length : length), reversed));
    places.back().length = length;
  }
  return places;
}

// True if a spline through the places also follows the path between them.
bool areDenseEnough(const std::vector<Place>& places, const BRepAdaptor_Curve& curve, const ArcLength& lengths,
                    bool reversed)
{
  Ribbon ribbon;
  std::vector<double> params;
  Bnd_Box box;
  for (const Place& place : places)
  {
    ribbon.rows.push_back({{place.point.XYZ(), 1}});
    params.push_back(place.length);
    box.Add(place.point);
  }
  const double allowed = std::max(kSameShare * std::sqrt(box.SquareExtent()), kLeastStray);
  const PoleCurves drawn = curvesThrough(ribbon, params, kMotionDegree);
  for (size_t i = 1; i < params.size(); ++i)
  {
    const double length = (params[i - 1] + params[i]) / 2;
    const gp_Pnt point = curve.Value(lengths.paramAt(reversed ? lengths.whole() - length : length));
    if (point.Distance(drawn.at(length).front().weighted) > allowed)
      return false;
  }
  return true;
}

// Returns evenly spaced places on an edge, as many as its shape and the twist along it need.
std::vector<Place> placesOn(const TopoDS_Edge& edge, double twist)
{
  const BRepAdaptor_Curve curve(edge);
  const bool reversed = edge.Orientation() == TopAbs_REVERSED;
  const ArcLength lengths(curve);

  double turning = 0;
  gp_Vec last = placeOn(curve, curve.FirstParameter(), reversed).tangent;
  for (const double param : sampleParams(curve, 16))
  {
    const gp_Vec tangent = placeOn(curve, param, reversed).tangent;
    turning += last.Angle(tangent);
    last = tangent;
  }
  int steps = int(std::ceil((turning + std::abs(twist)) / kStep));
  if (steps == 0)
    return placesBy(1, curve, lengths, reversed);
  steps = std::max(steps, 6);
  for (int round = 0;; ++round, steps *= 2)
    if (std::vector<Place> places = placesBy(steps, curve, lengths, reversed);
        round == kMostRounds || areDenseEnough(places, curve, lengths, reversed))
      return places;
}

gp_Vec mirrored(const gp_Vec& vector, const gp_Vec& normal)
{
  return vector - normal * (2 * vector.Dot(normal) / normal.SquareMagnitude());
}

// Carries the frame on by two reflections. The first exchanges the points, the second aligns the tangent.
void carryFrame(const Place& from, Place& to)
{
  const gp_Vec step(from.point, to.point);
  if (step.Magnitude() < Precision::Confusion())
  {   // the same point, on the next piece of the path
    const gp_Vec half = from.tangent + to.tangent;
    if (half.Magnitude() < kSmoothAngle)
      throw Standard_Failure("the path folds back");
    to.x = mirrored(from.x, half);
  }
  else
  {
    const gp_Vec x = mirrored(from.x, step), tangent = mirrored(from.tangent, step);
    const gp_Vec turn = to.tangent - tangent;
    to.x = turn.Magnitude() > kNothing ? mirrored(x, turn) : x;
  }
  to.x = unit(to.x - to.tangent * to.x.Dot(to.tangent));
  to.y = to.tangent.Crossed(to.x);
}

double angleIn(const Place& place, const gp_Vec& direction)
{
  return std::atan2(direction.Dot(place.y), direction.Dot(place.x));
}

// The value of `angle` plus a multiple of `period` that lies nearest to `to`.
double nearest(double angle, double to, double period)
{
  return angle + period * std::round((to - angle) / period);
}

using Strips = std::vector<std::vector<Place>>;

template<class F>
void forEachPlace(Strips& strips, F&& f)
{
  for (std::vector<Place>& strip : strips)
    for (Place& place : strip)
      f(place);
}

void keepUpright(Strips& strips, const gp_Vec& up)
{
  bool usable = up.Magnitude() > Precision::Confusion();
  forEachPlace(strips,
               [&](Place& place) { usable = usable && place.tangent.Crossed(unit(up)).Magnitude() > kUpright; });
  if (!usable)
    return;
  const double start = angleIn(strips[0][0], up);
  double last = 0;
  forEachPlace(strips, [&](Place& place) { last = place.roll = nearest(angleIn(place, up) - start, last, 2 * M_PI); });
}

// Returns the direction with which the whole path makes the same angle, as a helix does with its axis. Zero if there is none.
gp_Vec axisOfSlope(Strips& strips)
{
  constexpr double kSpread = 0.01, kSameSlope = 1e-3;   // distances between the end points of unit tangents
  const gp_Vec first = strips[0][0].tangent;
  gp_Vec farthest, axis;
  forEachPlace(strips, [&](Place& place) {
    if (const gp_Vec step = place.tangent - first; step.Magnitude() > farthest.Magnitude())
      farthest = step;
  });
  forEachPlace(strips, [&](Place& place) {
    if (const gp_Vec normal = farthest.Crossed(place.tangent - first); normal.Magnitude() > axis.Magnitude())
      axis = normal;
  });
  if (axis.Magnitude() < kSpread)
    return {};
  axis.Normalize();
  bool same = true;
  forEachPlace(strips, [&](Place& place) { same = same && std::abs((place.tangent - first).Dot(axis)) < kSameSlope; });
  return same ? axis : gp_Vec();
}

// Rolls the section into the bends of the path. On straight parts the roll changes evenly from the last bend to the next. Where the
// path bends to the other side, the section does not flip over.
void bank(Strips& strips)
{
  std::vector<Place*> places;
  forEachPlace(strips, [&](Place& place) { places.push_back(&place); });
  double sharpest = 0;
  for (const Place* place : places)
    sharpest = std::max(sharpest, place->curvature.Magnitude());
  const auto isCurved = [&](const Place* place) { return place->curvature.Magnitude() > 0.02 * sharpest; };
  const auto first = std::find_if(places.begin(), places.end(), isCurved);
  if (first == places.end() || sharpest < Precision::Confusion())
    return;
  const double start = angleIn(**first, (*first)->curvature);
  double last = 0;
  auto from = first;
  for (auto place = first; place != places.end(); ++place)
  {
    if (!isCurved(*place))
      continue;
    const double roll = nearest(angleIn(**place, (*place)->curvature) - start, last, M_PI);
    for (auto between = from; between != place; ++between)
      if (const double stretch = (*place)->length - (*from)->length; stretch > 0 && between != from)
        (*between)->roll = last + (roll - last) * ((*between)->length - (*from)->length) / stretch;
    (*place)->roll = last = roll;
    from = place;
  }
  for (auto place = from; place != places.end(); ++place)
    (*place)->roll = last;
}

// Makes the roll continuous where two pieces of the path meet. Each piece takes half of the difference, which fades out towards its
// other end.
void joinRolls(Strips& strips)
{
  std::vector<double> jumps;
  for (size_t i = 1; i < strips.size(); ++i)
    jumps.push_back(strips[i].front().roll - strips[i - 1].back().roll);
  for (size_t i = 0; i < strips.size(); ++i)
  {
    const double atStart = i ? -jumps[i - 1] / 2 : 0, atEnd = i < jumps.size() ? jumps[i] / 2 : 0;
    const double from = strips[i].front().length, to = strips[i].back().length;
    for (Place& place : strips[i])
    {
      const double share = (place.length - from) / (to - from);
      place.roll += atStart * (1 - share) + atEnd * share;
    }
  }
}

// How the section is deformed where two pieces of the path meet, so that it lies in the plane that bisects their corner. In the
// coordinates of the frame there.
struct CornerShear
{
  gp_XY shear;   // displacement of a point along the path for each unit of its x and y
  // Image of the unit vector along the path: zero at a corner, where a section that is not flat is projected into the plane.
  gp_XYZ ahead{0, 0, 1};
};

CornerShear shearAt(const Place& place, const gp_Vec& otherTangent)
{
  const gp_Vec normal = unit(place.tangent + otherTangent);
  const gp_XYZ ahead(place.x.Dot(normal), place.y.Dot(normal), place.tangent.Dot(normal));
  return {gp_XY(ahead.X(), ahead.Y()) / -ahead.Z(),
          place.tangent.Angle(otherTangent) > kCornerAngle ? gp_XYZ() : ahead};
}

}   // namespace

double lengthOf(const std::vector<TopoDS_Edge>& path)
{
  double length = 0;
  for (const TopoDS_Edge& edge : path)
    length += ArcLength(BRepAdaptor_Curve(edge)).whole();
  return length;
}

static gp_Vec tangentAt(const TopoDS_Edge& edge, bool end)
{
  const BRepAdaptor_Curve curve(edge);
  const bool reversed = edge.Orientation() == TopAbs_REVERSED;
  return placeOn(curve, end != reversed ? curve.LastParameter() : curve.FirstParameter(), reversed).tangent;
}

gp_Vec tangentAtStart(const std::vector<TopoDS_Edge>& path)
{
  return tangentAt(path.front(), false);
}

double turnBetween(const TopoDS_Edge& edge, const TopoDS_Edge& next)
{
  return tangentAt(edge, true).Angle(tangentAt(next, false));
}

bool hasCorners(const std::vector<TopoDS_Edge>& path, bool closed)
{
  for (size_t i = closed ? 0 : 1; i < path.size(); ++i)
    if (turnBetween(path[i ? i - 1 : path.size() - 1], path[i]) > kCornerAngle)
      return true;
  return false;
}

// Returns a piece of a curve as a line or an arc if it has that shape, whatever its type. Null for other shapes, and for an arc that
// turns by less than about `leastTurn`.
static TopoDS_Edge lineOrArc(const GeomAdaptor_Curve& piece, double leastTurn = kSameShare)
{
  const double first = piece.FirstParameter(), last = piece.LastParameter();
  const gp_Pnt start = piece.Value(first), end = piece.Value(last);
  const auto [middle, along, curvature] = curvePointAt(piece, (first + last) / 2);
  const auto isAllOn = [&](const auto& form) {
    const std::vector<double> places = sampleParams(piece, 16);
    return std::all_of(places.begin(), places.end(),
                       [&](double at) { return form.Distance(piece.Value(at)) < Precision::Confusion(); });
  };
  if (start.Distance(end) > Precision::Confusion())
    if (const gp_Lin line(start, gp_Vec(start, end)); isAllOn(line))
      return edgeAlong(new Geom_Line(line), 0, start.Distance(end));
  // A spline without weights is never an arc, however close to one a short piece of it may be.
  if (!piece.IsRational() || curvature.Magnitude() * start.Distance(middle) < leastTurn)
    return {};
  const gp_Pnt centre = middle.Translated(curvature / curvature.SquareMagnitude());
  const gp_Vec from(centre, start), axis = along.Crossed(curvature);
  const gp_Circ circle(gp_Ax2(centre, axis, from), 1 / curvature.Magnitude());
  const double turn = from.AngleWithRef(gp_Vec(centre, end), axis);
  return isAllOn(circle) ? edgeAlong(new Geom_Circle(circle), 0, turn > Precision::Angular() ? turn : turn + 2 * M_PI)
                         : TopoDS_Edge();
}

std::vector<TopoDS_Edge> smoothPieces(const std::vector<TopoDS_Edge>& path)
{
  std::vector<TopoDS_Edge> pieces;
  for (const TopoDS_Edge& edge : path)
  {
    const GeomAdaptor_Curve curve(curveAlong(edge));
    // Where its speed is zero, a curve may have a corner although its knots are smooth.
    TColStd_Array1OfReal bounds(1, curve.NbIntervals(GeomAbs_C3) + 1);
    curve.Intervals(bounds, GeomAbs_C3);
    const auto pieceBetween = [&](double from, double to) {
      constexpr double kFlattest = 1e-3;   // an arc with a farther centre stays a spline, as in wireAlong
      const TopoDS_Edge plain = lineOrArc(GeomAdaptor_Curve(curve.Curve(), from, to), kFlattest);
      return plain.IsNull() ? edgeAlong(splineOf(curve.Curve(), from, to)) : plain;
    };
    const size_t before = pieces.size();
    double from = bounds.First();
    for (int i = 2; i < bounds.Length(); ++i)
    {
      const gp_Vec arriving = directionAt(GeomAdaptor_Curve(curve.Curve(), bounds(i - 1), bounds(i)), bounds(i));
      const gp_Vec leaving = directionAt(GeomAdaptor_Curve(curve.Curve(), bounds(i), bounds(i + 1)), bounds(i));
      if (arriving.Magnitude() < gp::Resolution() || leaving.Magnitude() < gp::Resolution() ||
          arriving.Angle(leaving) < kCornerAngle)
        continue;
      pieces.push_back(pieceBetween(from, bounds(i)));
      from = bounds(i);
    }
    pieces.push_back(pieces.size() == before ? edge : pieceBetween(from, bounds.Last()));
  }
  return pieces;
}

std::vector<TopoDS_Edge> linesAndArcs(const std::vector<TopoDS_Edge>& path)
{
  std::vector<TopoDS_Edge> pieces;
  for (const TopoDS_Edge& edge : path)
  {
    if (BRepAdaptor_Curve(edge).GetType() <= GeomAbs_Circle)
    {
      pieces.push_back(edge);
      continue;
    }
    const GeomAdaptor_Curve curve(curveAlong(edge));
    // Lines and arcs end where the curvature jumps.
    TColStd_Array1OfReal bounds(1, curve.NbIntervals(GeomAbs_C2) + 1);
    curve.Intervals(bounds, GeomAbs_C2);
    double from = bounds.First();
    bool goesOn = false;
    for (int i = 2; i <= bounds.Length(); ++i)
    {
      TopoDS_Edge piece = lineOrArc(GeomAdaptor_Curve(curve.Curve(), from, bounds(i)));
      if (goesOn && !piece.IsNull())
        pieces.pop_back();   // replaced by the longer piece: arcs of more than a right angle consist of several spans
      else if (from = bounds(i - 1); piece.IsNull() && goesOn)
        piece = lineOrArc(GeomAdaptor_Curve(curve.Curve(), from, bounds(i)));
      if (piece.IsNull())
        return {};
      pieces.push_back(piece);
      goesOn = true;
    }
  }
  return pieces;
}

bool hasRollAboutPath(const std::vector<std::vector<PathStation>>& strips, const gp_Vec& startTangent)
{
  for (const std::vector<PathStation>& strip : strips)
    for (size_t i = 1; i < strip.size(); ++i)
    {
      const gp_Mat before = strip[i - 1].motion.VectorialPart(),
                   turn = strip[i].motion.VectorialPart() * before.Transposed();
      const gp_XYZ axis(turn(3, 2) - turn(2, 3), turn(1, 3) - turn(3, 1), turn(2, 1) - turn(1, 2));
      if (std::abs(axis * (before * startTangent.XYZ())) > kParallel)
        return true;
    }
  return false;
}

double nearestLength(const std::vector<TopoDS_Edge>& path, const gp_Pnt& point)
{
  double nearest = 0, least = std::numeric_limits<double>::infinity(), done = 0;
  for (const TopoDS_Edge& edge : path)
  {
    const BRepAdaptor_Curve curve(edgeAlong(curveAlong(edge)));   // in the direction of the edge
    const ArcLength lengths(curve);
    if (const CurvePlace foot = nearestOn(curve, point); foot.distance < least - Precision::Confusion())
    {
      least = foot.distance;
      nearest = done + lengths.at(foot.t);
    }
    done += lengths.whole();
  }
  return nearest;
}

std::vector<TopoDS_Edge> cutAt(const std::vector<TopoDS_Edge>& path, const std::vector<double>& lengths)
{
  std::vector<TopoDS_Edge> pieces;
  double done = 0;
  for (const TopoDS_Edge& edge : path)
  {
    const GeomAdaptor_Curve curve(curveAlong(edge));
    const ArcLength lengthsOn(curve);
    const double length = lengthsOn.whole();
    std::vector<double> cuts = {std::max(lengths.front() - done, 0.0)};
    for (const double cut : lengths)
      if (cut - done > cuts.back() + Precision::Confusion() && cut - done < length - Precision::Confusion())
        cuts.push_back(cut - done);
    if (lengths.back() - done > length - Precision::Confusion())
      cuts.push_back(length);
    for (size_t i = 1; i < cuts.size(); ++i)
      if (cuts[i] - cuts[i - 1] > Precision::Confusion())
        pieces.push_back(edgeAlong(curve.Curve(), lengthsOn.paramAt(cuts[i - 1]), lengthsOn.paramAt(cuts[i])));
    done += length;
  }
  return pieces;
}

bool mayMeetItself(const std::vector<TopoDS_Edge>& path, bool closed, double reach)
{
  if (hasCorners(path, closed))
    return true;
  std::vector<Place> places;
  double done = 0;
  for (const TopoDS_Edge& edge : path)
  {
    const size_t start = places.size();
    for (Place place : placesOn(edge, M_PI))
    {
      place.length += done;
      places.push_back(place);
    }
    if (std::any_of(places.begin() + start, places.end(),
                    [&](const Place& place) { return place.curvature.Magnitude() * reach > 0.9; }))
      return true;
    done = places.back().length;
  }
  // Places that are farther apart along the path than half a turn of the tightest bend must also be apart in space.
  for (size_t i = 0; i < places.size(); ++i)
    for (size_t j = i + 1; j < places.size(); ++j)
    {
      const double along = places[j].length - places[i].length;
      if ((closed ? std::min(along, done - along) : along) > M_PI * reach &&
          places[i].point.Distance(places[j].point) < 2.2 * reach)
        return true;
    }
  return false;
}

// A frame (x, y, tangent) is carried along the path. `roll` is the angle of the section in this frame.
std::vector<std::vector<PathStation>> stationsAlong(const std::vector<TopoDS_Edge>& path, bool closed,
                                                    const PathMotion& motion)
{
  const double whole = lengthOf(path);
  // A section that does not just follow the path may have to roll by up to half a turn.
  const double turning = std::abs(motion.twist) + (closed || motion.roll != PathMotion::Roll::least ? M_PI : 0);
  Strips strips;
  double done = 0;
  for (const TopoDS_Edge& edge : path)
  {
    const double length = lengthOf({edge});
    strips.push_back(placesOn(edge, turning * length / whole));
    for (Place& place : strips.back())
      place.length += done;
    done += length;
  }

  // Carry a frame along the path. The first one is arbitrary.
  Place& start = strips[0][0];
  start.x = unit(gp_Vec(gp_Ax2(start.point, gp_Dir(start.tangent)).XDirection()));
  start.y = start.tangent.Crossed(start.x);
  const Place* last = nullptr;
  forEachPlace(strips, [&](Place& place) {
    if (last)
      carryFrame(*last, place);
    last = &place;
  });

  // Set the roll of the section in these frames.
  if (motion.roll == PathMotion::Roll::upright)
    keepUpright(strips, motion.up);
  else if (motion.roll == PathMotion::Roll::bank)
    bank(strips);
  else if (!hasCorners(path, closed))
    keepUpright(strips, axisOfSlope(strips));
  joinRolls(strips);
  if (closed)
  {
    if (std::abs(std::remainder(motion.twist, 2 * M_PI)) > kRounding || motion.scale != 1)
      throw Standard_Failure("on a closed path the section must come back as it started");
    Place again = start;
    carryFrame(*last, again);
    // The angle by which the section misses its start is spread over the whole path.
    const double rest = nearest(angleIn(again, start.x) - last->roll, 0, 2 * M_PI);
    forEachPlace(strips, [&](Place& place) { place.roll += rest * place.length / whole; });
  }

  // Combine frame, roll, twist, scale and the shear towards the corners into one motion from the start of the path.
  std::vector<std::vector<PathStation>> stations;
  for (size_t i = 0; i < strips.size(); ++i)
  {
    const size_t count = strips.size();
    const Place &from = strips[i].front(), &to = strips[i].back();
    CornerShear before, after;
    if (closed || i > 0)
      before = shearAt(from, strips[(i + count - 1) % count].back().tangent);
    if (closed || i + 1 < count)
      after = shearAt(to, strips[(i + 1) % count].front().tangent);
    std::vector<PathStation>& strip = stations.emplace_back();
    for (const Place& place : strips[i])
    {
      const double share = (place.length - from.length) / (to.length - from.length);
      const gp_XY shear = before.shear * (1 - share) + after.shear * share;
      const gp_XYZ ahead = before.ahead * (1 - share) + after.ahead * share;

      const double angle = place.roll + motion.twist * place.length / whole;
      const double size = 1 + (motion.scale - 1) * place.length / whole;
      const double c = size * std::cos(angle), s = size * std::sin(angle);
      // The columns are the images of the section's axes, first in the frame of this place, then in space.
      const gp_Mat turn(c, -s, ahead.X() * size, s, c, ahead.Y() * size, shear.X() * c + shear.Y() * s,
                        -shear.X() * s + shear.Y() * c, ahead.Z() * size);
      const gp_Mat frame(place.x.XYZ(), place.y.XYZ(), place.tangent.XYZ());
      const gp_Mat home(start.x.XYZ(), start.y.XYZ(), start.tangent.XYZ());
      const gp_Mat linear = frame * turn * home.Transposed();
      strip.push_back({place.length, gp_GTrsf(linear, place.point.XYZ() - linear * start.point.XYZ())});
    }
  }
  return stations;
}

std::vector<Pole> moved(const std::vector<Pole>& row, const gp_GTrsf& motion)
{
  std::vector<Pole> result = row;
  for (Pole& pole : result)
    pole.weighted = motion.VectorialPart() * pole.weighted + motion.TranslationPart() * pole.weight;
  return result;
}

SurfaceGrid sweptSurfaces(const std::vector<Ribbon>& sections, const std::vector<double>& lengths,
                          const std::vector<std::vector<PathStation>>& strips)
{
  SurfaceGrid surfaces;
  for (const Ribbon& side : sections)
  {
    const PoleCurves change = curvesThrough(side, lengths);
    std::vector<Handle(Geom_BSplineSurface)>& column = surfaces.emplace_back();
    for (const std::vector<PathStation>& strip : strips)
    {
      Ribbon ribbon = side;
      ribbon.rows.clear();
      std::vector<double> params;
      for (const PathStation& station : strip)
      {
        ribbon.rows.push_back(moved(change.at(station.length), station.motion));
        params.push_back(station.length);
      }
      column.push_back(surfaceThrough(ribbon, params, {}, false, kMotionDegree));
    }
  }
  return surfaces;
}

}   // namespace kel
