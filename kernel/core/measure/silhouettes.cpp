#include "silhouettes.h"

#include "../magnifier.h"
#include "../tolerances.h"
#include "../transformedBodies.h"
#include "bisection.h"
#include "mesh/steps.h"
#include "nearest.h"
#include "shape/shapes.h"
#include "spans.h"

#include <BRepAdaptor_Curve2d.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GC_MakeCircle.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Precision.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

namespace kel {
namespace {

constexpr int kSteps = 24, kHalvings = 5;
constexpr double kEdgeOn = 1e-8;   // cosine below which a face counts as seen from the side

// True if the parameters lie within the surface. A spline surface continues arbitrarily beyond its ends.
bool isOnSurface(const BRepAdaptor_Surface& surface, const gp_Pnt2d& at)
{
  return (surface.IsUPeriodic() || (at.X() >= surface.FirstUParameter() && at.X() <= surface.LastUParameter())) &&
         (surface.IsVPeriodic() || (at.Y() >= surface.FirstVParameter() && at.Y() <= surface.LastVParameter()));
}

// A face as the viewer sees it.
struct SeenFace
{
  const FacePatch& patch;
  const Viewer& viewer;

  gp_Pnt pointAt(const gp_Pnt2d& at) const { return patch.surface().Value(at.X(), at.Y()); }

  // Returns the cosine between the surface normal and the direction to the viewer. It is 0 on a silhouette.
  double facing(const gp_Pnt2d& at) const
  {
    const auto [point, du, dv] = tangentPlaneAt(patch.surface(), at);
    const gp_Vec normal = du.Crossed(dv), view = viewer.directionFrom(point);
    const double size = normal.Magnitude() * view.Magnitude();
    return size > gp::Resolution() ? normal.Dot(view) / size : 0;
  }
  bool isShown(const gp_Pnt2d& at) const { return facing(at) > kEdgeOn; }

  // Returns the place on the silhouette between a shown and a hidden place.
  gp_Pnt2d turningPlace(gp_Pnt2d shown, gp_Pnt2d hidden) const
  {
    for (int halving = 0; halving < 45; ++halving)
    {
      const gp_Pnt2d middle((shown.XY() + hidden.XY()) / 2);
      (isShown(middle) ? shown : hidden) = middle;
    }
    return gp_Pnt2d((shown.XY() + hidden.XY()) / 2);
  }

  // Finds the silhouette near the midpoint between two of its points. Returns the place, and about how far it is from the midpoint,
  // as a share of the distance between the two points: 0 if there is no silhouette nearby.
  std::pair<gp_Pnt2d, double> turnBetween(const gp_Pnt2d& a, const gp_Pnt2d& b) const
  {
    constexpr double kNearest = 0.02, kFarthest = 0.5;
    const gp_Pnt2d middle((a.XY() + b.XY()) / 2);
    const auto [point, du, dv] = tangentPlaneAt(patch.surface(), middle);
    const gp_Vec normal = du.Crossed(dv), along = du * (b.X() - a.X()) + dv * (b.Y() - a.Y());
    const std::optional<gp_Vec2d> aside = parameterStep(du, dv, normal.Crossed(along));
    if (!aside)
      return {middle, 0};
    const bool shown = isShown(middle);
    for (double share = kNearest; share <= kFarthest; share *= 2)
      for (const double side : {share, -share})
        if (const gp_Pnt2d other = middle.Translated(*aside * (side / normal.Magnitude()));
            isOnSurface(patch.surface(), other) && isShown(other) != shown)
          return {turningPlace(shown ? middle : other, shown ? other : middle), share};
    return {middle, 0};
  }
};

// Adds samples where the surface turns away from the viewer and back again within a single step.
std::vector<double> withShortTurns(const SeenFace& face, double v, const std::vector<double>& us)
{
  constexpr int kHalvings = 20;
  const auto at = [&](double u) { return face.facing(gp_Pnt2d(u, v)); };
  std::vector<double> all = us;
  for (size_t i = 0; i < us.size(); ++i)
  {
    double low = us[i > 0 ? i - 1 : i], middle = us[i], high = us[std::min(i + 1, us.size() - 1)];
    const double here = at(middle), side = here > kEdgeOn ? 1 : -1;
    const auto isNearer = [&](double u) { return side * at(u) < side * here; };
    if (isNearer(low) || isNearer(high))
      continue;
    double least = here;
    for (int halving = 0; halving < kHalvings && (least > kEdgeOn) == (here > kEdgeOn); ++halving)
      for (const bool isLeft : {true, false})
      {
        double& end = isLeft ? low : high;
        const double between = (end + middle) / 2, there = at(between);
        if (side * there < side * least)
        {
          (isLeft ? high : low) = middle;
          middle = between;
          least = there;
        }
        else
          end = between;
      }
    if ((least > kEdgeOn) != (here > kEdgeOn))
      all.push_back(middle);
  }
  std::sort(all.begin(), all.end());
  return all;
}

// Returns the silhouettes of a surface that is straight along v. They are whole rulings, so a search along one curve across these
// is enough.
std::vector<CurvePiece> alongRulings(const SeenFace& face)
{
  const double middle = (face.patch.uFirst() + face.patch.uLast()) / 2, low = face.patch.vFirst(),
               high = face.patch.vLast();
  const auto widthAt = [&](double v) { return face.patch.surface().DN(middle, v, 1, 0).Magnitude(); };
  const double v = widthAt(low) > widthAt(high) ? low : high;   // not the apex of a cone

  std::vector<CurvePiece> pieces;
  const std::vector<double> us = withShortTurns(face, v, face.patch.samples(true, kSteps));
  for (size_t i = 1; i < us.size(); ++i)
  {
    const gp_Pnt2d a(us[i - 1], v), b(us[i], v);
    const bool shown = face.isShown(a);
    if (shown == face.isShown(b))
      continue;
    const double u = face.turningPlace(shown ? a : b, shown ? b : a).X();
    for (const CurvePiece& piece : trimmedIsoCurve(face.patch, true, u))
      pieces.push_back(piece);
  }
  return pieces;
}

using Chain = std::vector<gp_Pnt2d>;

// Follows the silhouettes, which separate shown from hidden places, through a grid of samples from cell to cell.
class Follower
{
public:
  explicit Follower(const SeenFace& face)
    : m_face(face), m_us(face.patch.samples(true, kSteps)), m_vs(face.patch.samples(false, kSteps))
  {
    // The silhouette of a regular surface may run exactly along a row of samples, as that of a spring seen along its axis. With
    // this tolerance all samples of the row count as hidden, otherwise the line would zigzag about the row.
    for (double u : m_us)
      for (double v : m_vs)
        m_shown.push_back(face.facing(gp_Pnt2d(u, v)) > kParallel);
  }

  std::vector<Chain> chains()
  {
    for (int i = 0; i + 1 < int(m_us.size()); ++i)
      for (int j = 0; j + 1 < int(m_vs.size()); ++j)
        cross(i, j);
    std::vector<Chain> all;
    // Follow open chains first, from their ends. The remaining ones are closed.
    for (bool open : {true, false})
      for (const auto& [side, neighbours] : m_next)
        if (!m_done[side] && (!open || neighbours.size() == 1))
          all.push_back(follow(side));
    return all;
  }

private:
  using Side = std::array<int, 3>;   // column, row, and 0 for the side along u or 1 along v

  bool shown(int i, int j) const { return m_shown[size_t(i) * m_vs.size() + size_t(j)]; }
  gp_Pnt2d node(int i, int j) const { return {m_us[i], m_vs[j]}; }

  void join(const Side& a, const Side& b)
  {
    m_next[a].push_back(b);
    m_next[b].push_back(a);
  }

  void cross(int i, int j)
  {
    const Side low{i, j, 0}, right{i + 1, j, 1}, high{i, j + 1, 0}, left{i, j, 1};
    std::vector<Side> crossed;
    for (const Side& side : {low, right, high, left})
      if (const auto [column, row, isV] = side; shown(column, row) != shown(column + !isV, row + isV))
        crossed.push_back(side);
    if (crossed.size() == 2)
      join(crossed[0], crossed[1]);
    else if (crossed.size() == 4)
    {
      // Two silhouettes pass through the cell. Its middle tells which of its corners are connected.
      const gp_Pnt2d middle((node(i, j).XY() + node(i + 1, j + 1).XY()) / 2);
      const bool likeFirst = m_face.isShown(middle) == shown(i, j);
      join(low, likeFirst ? right : left);
      join(high, likeFirst ? left : right);
    }
  }

  gp_Pnt2d placeOn(const Side& side) const
  {
    const auto [column, row, isV] = side;
    const gp_Pnt2d from = node(column, row), to = node(column + !isV, row + isV);
    return shown(column, row) ? m_face.turningPlace(from, to) : m_face.turningPlace(to, from);
  }

  Chain follow(Side side)
  {
    Chain chain;
    const Side start = side;
    while (!m_done[side])
    {
      m_done[side] = true;
      chain.push_back(placeOn(side));
      const std::vector<Side>& next = m_next[side];
      if (const auto open = std::find_if(next.begin(), next.end(), [&](const Side& one) { return !m_done[one]; });
          open != next.end())
        side = *open;
    }
    if (chain.size() > 2 && m_next[start].size() == 2)
      chain.push_back(chain.front());
    for (size_t i = 1; i < chain.size(); ++i)
      if (const auto corner = cornerBetween(chain[i - 1], chain[i]))
        chain.insert(chain.begin() + i++, *corner);
    SampledCurve sampled{{chain.front()}, {}};
    for (size_t i = 1; i < chain.size(); ++i)
      append(sampled, chain[i], kHalvings);
    return refined(std::move(sampled)).places;
  }

  // Points of a silhouette, and a point of it halfway between each and the next.
  struct SampledCurve
  {
    Chain places, between;
  };

  // Appends a point, with others before it if the silhouette is curved there: a spline through too few points would leave the
  // surface.
  void append(SampledCurve& sampled, const gp_Pnt2d& next, int halvings) const
  {
    constexpr double kStraight = 0.02;
    const auto [between, aside] = m_face.turnBetween(sampled.places.back(), next);
    if (halvings > 0 && aside > kStraight)
    {
      append(sampled, between, halvings - 1);
      append(sampled, next, halvings - 1);
      return;
    }
    sampled.places.push_back(next);
    sampled.between.push_back(between);
  }

  // Adds points wherever the silhouette deviates from the cubic through the neighbouring ones.
  SampledCurve refined(SampledCurve sampled) const
  {
    constexpr double kExact = 1e-6;   // relative to the size of the silhouette
    constexpr int kRounds = 4;
    for (int round = 0; round < kRounds && sampled.places.size() > 3; ++round)
    {
      std::vector<gp_Pnt> points;
      double reach = 0;
      for (const gp_Pnt2d& place : sampled.places)
      {
        points.push_back(m_face.pointAt(place));
        reach = std::max(reach, points.front().Distance(points.back()));
      }
      SampledCurve finer{{sampled.places.front()}, {}};
      for (size_t i = 1; i < points.size(); ++i)
      {
        const gp_Pnt2d &between = sampled.between[i - 1], &next = sampled.places[i];
        const size_t first = std::min(i < 2 ? 0 : i - 2, points.size() - 4);
        if (missOf(&points[first], i - 1 - first, m_face.pointAt(between)) > kExact * reach)
        {
          finer.between.push_back(m_face.turnBetween(finer.places.back(), between).first);
          finer.places.push_back(between);
          finer.between.push_back(m_face.turnBetween(between, next).first);
        }
        else
          finer.between.push_back(between);
        finer.places.push_back(next);
      }
      const bool isDone = finer.places.size() == sampled.places.size();
      sampled = std::move(finer);
      if (isDone)
        break;
    }
    return sampled;
  }

  // Returns the distance of a point from the cubic through four others. `before` is the index of the one before it.
  static double missOf(const gp_Pnt* four, size_t before, const gp_Pnt& point)
  {
    double at[4] = {};
    for (int i = 1; i < 4; ++i)
      at[i] = at[i - 1] + four[i].Distance(four[i - 1]);
    const gp_Pnt &from = four[before], &to = four[before + 1];
    const double share = from.Distance(point) / (from.Distance(point) + to.Distance(point)),
                 t = at[before] + share * (at[before + 1] - at[before]);
    gp_XYZ expected;
    for (int i = 0; i < 4; ++i)
    {
      double weight = 1;
      for (int k = 0; k < 4; ++k)
        weight *= k == i ? 1 : (t - at[k]) / (at[i] - at[k]);
      expected += four[i].XYZ() * weight;
    }
    return gp_Vec(gp_Pnt(expected), point).Crossed(gp_Vec(from, to)).Magnitude() / from.Distance(to);
  }

  // Returns the point at which two silhouettes meet within a cell, where a line from side to side would cut the corner. Nothing if
  // they do not.
  std::optional<gp_Pnt2d> cornerBetween(const gp_Pnt2d& a, const gp_Pnt2d& b) const
  {
    constexpr double kBend = 0.1;      // relative to the distance of a and b; curvature within a cell causes much less
    constexpr double kOnLine = 1e-4;   // relative to the value of facing() in the middle
    const gp_Pnt2d middle((a.XY() + b.XY()) / 2);
    const bool shown = m_face.isShown(middle);
    for (const gp_Pnt2d& aside : {gp_Pnt2d(a.X(), b.Y()), gp_Pnt2d(b.X(), a.Y())})
      if (const bool isOnBoth = std::abs(m_face.facing(aside)) < kOnLine * std::abs(m_face.facing(middle));
          isOnBoth || m_face.isShown(aside) != shown)
      {
        const gp_Pnt2d turn = isOnBoth ? aside : m_face.turningPlace(shown ? middle : aside, shown ? aside : middle);
        if (m_face.pointAt(turn).Distance(m_face.pointAt(middle)) >
            kBend * m_face.pointAt(a).Distance(m_face.pointAt(b)))
          return turn;
      }
    return {};
  }

  const SeenFace& m_face;
  std::vector<double> m_us, m_vs;
  std::vector<bool> m_shown;
  std::map<Side, std::vector<Side>> m_next;
  std::map<Side, bool> m_done;
};

// Returns the places where edges of the face cross its silhouettes or end on them.
Chain bordersAcross(const SeenFace& face)
{
  constexpr int kPerSpan = 4;
  Chain places;
  for (TopExp_Explorer edge(face.patch.face(), TopAbs_EDGE); edge.More(); edge.Next())
  {
    const BRepAdaptor_Curve2d border(TopoDS::Edge(edge.Current()), face.patch.face());
    const auto isShown = [&](double at) { return face.isShown(border.Value(at)); };
    const std::vector<double> spans = spansOf(border);
    const std::vector<double> steps = eachDivided(spans, std::max(kPerSpan, kSteps / int(spans.size() - 1)));
    for (const double end : {steps.front(), steps.back()})
      if (std::abs(face.facing(border.Value(end))) < kParallel)
        places.push_back(border.Value(end));
    for (size_t i = 1; i < steps.size(); ++i)
    {
      const bool before = isShown(steps[i - 1]);
      const auto isSame = [&](double param) { return isShown(param) == before; };
      if (!isSame(steps[i]))
        places.push_back(border.Value(bisected(steps[i - 1], steps[i], isSame, 30).first));
    }
  }
  return places;
}

// Returns the crossings with edges between two places of a chain, by the share of the way from the first to the second.
std::map<double, gp_Pnt2d> metBetween(const gp_Pnt2d& from, const gp_Pnt2d& to, const Chain& crossings)
{
  constexpr double kBesideChain = 0.25;   // as a share of the way
  const gp_Vec2d way(from, to);
  const double square = way.SquareMagnitude();
  std::map<double, gp_Pnt2d> met;
  for (const gp_Pnt2d& crossing : crossings)
    if (const gp_Vec2d there(from, crossing);
        there.Dot(way) > 0 && there.Dot(way) < square && there.CrossMagnitude(way) < kBesideChain * square)
      met.emplace(there.Dot(way) / square, crossing);
  return met;
}

// Adds a place to the chain between each two crossings with edges. Otherwise a hole between two places of the chain would be
// overlooked, and so would a narrow strip between holes.
Chain withPlacesBetween(const Chain& crossings, const SeenFace& face, const Chain& chain)
{
  constexpr double kApart = 1e-3;   // as a share of the way from place to place
  Chain finer = {chain.front()};
  for (size_t i = 1; i < chain.size(); ++i)
  {
    const std::map<double, gp_Pnt2d> met = metBetween(chain[i - 1], chain[i], crossings);
    for (auto one = met.begin(), next = one; one != met.end() && ++next != met.end(); one = next)
      if (next->first - one->first > kApart)
        finer.push_back(face.turnBetween(one->second, next->second).first);
    finer.push_back(chain[i]);
  }
  return finer;
}

// Returns the parts of a chain that lie inside the loops. They end at crossings with edges.
std::vector<Chain> trimmed(const SeenFace& face, const Chain& crossings, const Chain& chain)
{
  std::vector<Chain> parts;
  Chain part;
  const auto finish = [&] {
    // Through two points any silhouette would become a straight line, and three do not prove a circle.
    while (part.size() > 1 && part.size() < 4)
      for (size_t i = part.size() - 1; i > 0; --i)
        part.insert(part.begin() + i, face.turnBetween(part[i - 1], part[i]).first);
    if (part.size() > 1)
      parts.push_back(part);
    part.clear();
  };
  for (size_t i = 0; i < chain.size(); ++i)
  {
    const bool inside = face.patch.contains(chain[i]);
    if (i > 0 && inside != !part.empty())
    {
      gp_Pnt2d in = chain[inside ? i : i - 1], out = chain[inside ? i - 1 : i];
      if (const std::map<double, gp_Pnt2d> met = metBetween(in, out, crossings); met.size() == 1)
        in = met.begin()->second;
      else
        for (int halving = 0; halving < 30; ++halving)
        {
          const gp_Pnt2d middle = face.turnBetween(in, out).first;
          (face.patch.contains(middle) ? in : out) = middle;
        }
      part.push_back(in);
      if (!inside)
        finish();
    }
    if (inside)
      part.push_back(chain[i]);
  }
  finish();
  return parts;
}

bool coincide(const gp_Pnt& a, const gp_Pnt& b)
{
  return a.Distance(b) <= kSamePlace;
}

// Divides a line at its corners, which it has where silhouettes cross. First removes points that are very close to another one:
// they give no reliable direction, and a spline through them would oscillate.
std::vector<std::vector<gp_Pnt>> smoothParts(const std::vector<gp_Pnt>& line)
{
  constexpr double kCorner = 0.7, kTooNear = 1e-3;
  double length = 0;
  for (size_t i = 1; i < line.size(); ++i)
    length += line[i].Distance(line[i - 1]);
  // Of two points that are too close, remove the one where the line is straighter.
  std::vector<gp_Pnt> points = line;
  const auto bendAt = [&](size_t i) {
    if (i == 0 || i + 1 == points.size())
      return double(INFINITY);   // the ends stay
    const gp_Vec before(points[i - 1], points[i]), after(points[i], points[i + 1]);
    return before.Crossed(after).Magnitude() / std::max((before + after).Magnitude(), gp::Resolution());
  };
  for (size_t i = 1; i < points.size() && points.size() > 2;)
    if (points[i].Distance(points[i - 1]) > kTooNear * length)
      ++i;
    else
    {
      points.erase(points.begin() + (bendAt(i) < bendAt(i - 1) ? i : i - 1));
      i = std::max<size_t>(i - 1, 1);
    }

  const auto isCorner = [&](const gp_Pnt& before, const gp_Pnt& at, const gp_Pnt& after) {
    return gp_Vec(before, at).Angle(gp_Vec(at, after)) > kCorner;
  };
  std::vector<std::vector<gp_Pnt>> parts{{points.front()}};
  for (size_t i = 1; i < points.size(); ++i)
  {
    parts.back().push_back(points[i]);
    if (i + 1 < points.size() && isCorner(points[i - 1], points[i], points[i + 1]))
      parts.push_back({points[i]});
  }
  const bool isClosed = points.size() > 3 && coincide(points.front(), points.back());
  if (isClosed && parts.size() > 1 && !isCorner(points[points.size() - 2], points[0], points[1]))
  {
    parts.back().insert(parts.back().end(), parts[0].begin() + 1, parts[0].end());
    parts.erase(parts.begin());
  }
  return parts;
}

// Returns a line, circle or spline through the points.
CurvePiece curveThrough(const std::vector<gp_Pnt>& points)
{
  const gp_Pnt &first = points.front(), &last = points.back(), &middle = points[points.size() / 2];
  const bool closed = first.Distance(last) <= Precision::Confusion() * 10;
  if (!closed)
  {
    const gp_Lin line(first, gp_Vec(first, last));
    const auto isOn = [&](const gp_Pnt& point) { return line.Distance(point) <= Precision::Confusion(); };
    if (std::all_of(points.begin(), points.end(), isOn))
      return {new Geom_Line(line), 0, first.Distance(last)};
  }
  const gp_Pnt &second = closed ? points[points.size() / 3] : middle,
               &third = closed ? points[points.size() * 2 / 3] : last;
  // The three points of a nearly straight line may be exactly collinear. The engine would throw.
  const gp_Vec on(first, second), further(second, third);
  const bool isBent = on.Crossed(further).Magnitude() > kNothing * on.Magnitude() * further.Magnitude();
  if (points.size() > 3 && isBent)
  {
    const GC_MakeCircle circle(first, second, third);
    if (circle.IsDone())
    {
      const gp_Circ& round = circle.Value()->Circ();
      // Relative to the size of the silhouette, not to the radius: three nearly collinear points define a huge circle, and all
      // other points would seem to lie on it.
      constexpr double kSamePlaces = 1e-7;
      double size = 0;
      for (const gp_Pnt& point : points)
        size = std::max(size, first.Distance(point));
      const double tolerance = std::max(Precision::Confusion(), kSamePlaces * size);
      if (std::all_of(points.begin(), points.end(), [&](const gp_Pnt& p) { return round.Distance(p) <= tolerance; }))
      {
        // The circle through three points starts at the first and runs by way of the second.
        const gp_Vec x(round.Location(), first), to(round.Location(), last);
        const double angle = closed ? 2 * M_PI : x.AngleWithRef(to, gp_Vec(round.Axis().Direction()));
        const gp_Circ turned(gp_Ax2(round.Location(), round.Axis().Direction(), gp_Dir(x)), round.Radius());
        return {new Geom_Circle(turned), 0, angle > 0 ? angle : angle + 2 * M_PI};
      }
    }
  }
  const int count = int(points.size()) - (closed ? 1 : 0);
  Handle(TColgp_HArray1OfPnt) nodes = new TColgp_HArray1OfPnt(1, count);
  for (int i = 0; i < count; ++i)
    nodes->SetValue(i + 1, points[i]);
  GeomAPI_Interpolate spline(nodes, closed, Precision::Confusion());
  spline.Perform();
  const Handle(Geom_Curve) curve(spline.Curve());
  return {curve, curve->FirstParameter(), curve->LastParameter()};
}

// The edges of a face that are drawn anyway: all but seams and degenerate edges.
class Borders
{
public:
  explicit Borders(const SeenFace& face) : m_face(face)
  {
    for (const TopoDS_Shape& shape : entitiesOf(face.patch.face(), TopAbs_EDGE))
      if (const TopoDS_Edge& edge = TopoDS::Edge(shape);
          !BRep_Tool::Degenerated(edge) && !BRep_Tool::IsClosed(edge, face.patch.face()))
      {
        // Divide long edges, such as those of threads, because only pieces near a point have to be searched.
        constexpr size_t kSpans = 8;
        const std::vector<double> spans = spansOf(BRepAdaptor_Curve(edge));
        for (size_t i = 0; i + 1 < spans.size(); i += kSpans)
        {
          const TopoDS_Edge piece = TopoDS::Edge(edge.EmptyCopied());
          BRep_Builder().Range(piece, spans[i], spans[std::min(i + kSpans, spans.size() - 1)]);
          m_edges.push_back({BRepAdaptor_Curve(piece), BRepAdaptor_Curve2d(piece, face.patch.face()), boxOf(piece)});
        }
      }
    for (const TopoDS_Shape& corner : entitiesOf(face.patch.face(), TopAbs_VERTEX))
      m_corners.push_back(BRep_Tool::Pnt(TopoDS::Vertex(corner)));
  }

  // True if a point of a silhouette lies on an edge. The full tolerance applies only where the edge itself is a silhouette of the
  // face. Elsewhere a silhouette close to the edge is a line of its own, and must be nearer than kJoinGap to count. Distances refer
  // to the pcurve, because the curve of a blend's edge may be farther from the face.
  bool contain(const gp_Pnt& point, double tolerance) const
  {
    return std::any_of(m_edges.begin(), m_edges.end(), [&](const Border& border) {
      Bnd_Box around = border.box;
      around.Enlarge(tolerance + border.curve.Tolerance());
      if (around.IsOut(point))
        return false;
      const gp_Pnt2d nearest = border.place.Value(nearestOn(border.curve, point).t);
      const double distance = m_face.pointAt(nearest).Distance(point);
      return distance <= kJoinGap || (distance <= tolerance && std::abs(m_face.facing(nearest)) <= kParallel);
    });
  }

  // Returns the parts of a silhouette that do not run along an edge. A silhouette may follow an edge for a part of its length, up
  // to a vertex.
  std::vector<CurvePiece> leftOf(const CurvePiece& line) const
  {
    std::vector<double> ends{line.last};
    for (const gp_Pnt& corner : m_corners)
    {
      const GeomAPI_ProjectPointOnCurve feet(corner, line.curve, line.first, line.last);
      if (feet.NbPoints() > 0 && feet.LowerDistance() <= kJoinGap)
        ends.push_back(feet.LowerDistanceParameter());
    }
    std::sort(ends.begin(), ends.end());
    std::vector<CurvePiece> parts;
    double from = line.first;
    for (const double to : ends)
    {
      const CurvePiece part{line.curve, from, to};
      if (line.curve->Value(from).Distance(line.curve->Value(to)) <= kSamePlace && to != line.last)
        continue;
      if (!contain(part))
        !parts.empty() && parts.back().last == from ? void(parts.back().last = to) : parts.push_back(part);
      from = to;
    }
    return parts;
  }

private:
  bool contain(const CurvePiece& piece) const
  {
    const auto isOn = [&](double share) {
      return contain(piece.curve->Value(piece.first + (piece.last - piece.first) * share), kJoinGap);
    };
    return isOn(0.5) && isOn(0.2) && isOn(0.8);
  }

  struct Border
  {
    BRepAdaptor_Curve curve;
    BRepAdaptor_Curve2d place;
    Bnd_Box box;
  };
  const SeenFace& m_face;
  std::vector<Border> m_edges;
  std::vector<gp_Pnt> m_corners;
};

// Returns the points of a chain in space, without those parts that run along edges of the face.
std::vector<std::vector<gp_Pnt>> besideBorders(const SeenFace& face, const Chain& chain, const Borders& borders)
{
  std::vector<gp_Pnt> points;
  for (const gp_Pnt2d& at : chain)
    points.push_back(face.pointAt(at));
  double length = 0;
  for (size_t i = 1; i < points.size(); ++i)
    length += points[i].Distance(points[i - 1]);
  // Relative to the length: silhouettes are less exact near a crossing, where the surface hardly turns.
  constexpr double kAstray = 1e-4;
  const double tolerance = std::max(kJoinGap, kAstray * length);

  const auto isBeside = [&](const gp_Pnt2d& at, double least) { return !borders.contain(face.pointAt(at), least); };
  // Returns the point at which a line reaches an edge to run along it, because the next place of the chain may lie far beyond.
  // Nothing if the line only ends at the edge.
  const auto arrival = [&](gp_Pnt2d beside, gp_Pnt2d on) -> std::optional<gp_Pnt> {
    constexpr int kHalvings = 25;
    constexpr double kAlong = 10;   // in tolerances
    const gp_Pnt end = face.pointAt(on);
    const double least = isBeside(on, kJoinGap) ? tolerance : kJoinGap;
    for (int halving = 0; halving < kHalvings; ++halving)
    {
      const gp_Pnt2d middle = face.turnBetween(beside, on).first;
      (isBeside(middle, least) ? beside : on) = middle;
    }
    const gp_Pnt place = face.pointAt(on);
    return place.Distance(end) > kAlong * tolerance ? std::optional(place) : std::nullopt;
  };

  std::vector<std::vector<gp_Pnt>> lines(1);
  const auto add = [&](const gp_Pnt& point) {
    if (lines.back().empty() || lines.back().back().Distance(point) > Precision::Confusion())
      lines.back().push_back(point);
  };
  bool wasOn = false;
  for (size_t i = 0; i < points.size(); ++i)
  {
    const bool isOn = borders.contain(points[i], tolerance);
    if (i > 0 && isOn && wasOn && !isBeside(face.turnBetween(chain[i - 1], chain[i]).first, tolerance))
      lines.emplace_back();
    else if (i > 0 && isOn != wasOn)
      if (const auto place = arrival(chain[isOn ? i - 1 : i], chain[isOn ? i : i - 1]))
      {
        if (isOn)
          add(*place);
        lines.emplace_back();
        if (!isOn)
          add(*place);
      }
    add(points[i]);
    wasOn = isOn;
  }
  // Remove lines without length, which may be left over where seams cross.
  const auto isCrumb = [](const std::vector<gp_Pnt>& line) {
    return std::all_of(line.begin(), line.end(), [&](const gp_Pnt& point) { return coincide(point, line[0]); });
  };
  lines.erase(std::remove_if(lines.begin(), lines.end(), isCrumb), lines.end());
  return lines;
}

// Returns the silhouettes of a face. The tolerances are lengths, and do not suit faces much smaller than 1.
std::vector<CurvePiece> outlinesOf(const SeenFace& face)
{
  const Borders borders(face);
  std::vector<CurvePiece> pieces;
  if (isStraightAlong(face.patch.surface(), false))
    pieces = alongRulings(face);
  else
  {
    std::vector<std::vector<gp_Pnt>> lines;
    const std::vector<Chain> chains = Follower(face).chains();
    const Chain crossings = chains.empty() ? Chain() : bordersAcross(face);
    for (const Chain& chain : chains)
      for (const Chain& part : trimmed(face, crossings, withPlacesBetween(crossings, face, chain)))
        for (std::vector<gp_Pnt>& line : besideBorders(face, part, borders))
          lines.push_back(std::move(line));
    // Join lines that were followed in two parts because they cross a seam.
    for (size_t i = 0; i < lines.size(); ++i)
      for (size_t j = i + 1; j < lines.size(); ++j)
      {
        std::vector<gp_Pnt>&one = lines[i], &other = lines[j];
        if (coincide(one.front(), one.back()))
          break;
        if (coincide(one.front(), other.front()) || coincide(one.front(), other.back()))
          std::reverse(one.begin(), one.end());
        if (coincide(one.back(), other.back()))
          std::reverse(other.begin(), other.end());
        if (!coincide(one.back(), other.front()))
          continue;
        one.insert(one.end(), other.begin() + 1, other.end());
        lines.erase(lines.begin() + j);
        j = i;
      }
    for (const std::vector<gp_Pnt>& line : lines)
      for (const std::vector<gp_Pnt>& part : smoothParts(line))
        pieces.push_back(curveThrough(part));
  }
  std::vector<CurvePiece> outlines;
  for (const CurvePiece& piece : pieces)
    for (const CurvePiece& part : borders.leftOf(piece))
      outlines.push_back(part);
  return outlines;
}

}   // namespace

std::vector<CurvePiece> silhouettesOf(const FacePatch& patch, const Viewer& viewer)
{
  constexpr double kSmall = 0.1;   // size below which a face is enlarged
  if (patch.surface().GetType() == GeomAbs_Plane)
    return {};
  if (!isSmaller(patch.face(), kSmall))
    return outlinesOf({patch, viewer});
  gp_Trsf larger;
  larger.SetScale(boxOf(patch.face()).CornerMin(), 1 / std::max(sizeOf(patch.face()), kShortestLength));
  const TransformedBodies enlarged({patch.face()}, larger);
  const FacePatch there(TopoDS::Face(enlarged(patch.face())));
  const Viewer from{viewer.direction, viewer.eye ? std::optional(viewer.eye->Transformed(larger)) : std::nullopt};
  std::vector<CurvePiece> outlines = outlinesOf({there, from});
  for (CurvePiece& piece : outlines)
    piece = piece.transformed(larger.Inverted());
  return outlines;
}

}   // namespace kel
