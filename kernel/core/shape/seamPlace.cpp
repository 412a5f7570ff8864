#include "seamPlace.h"

#include "../alarm.h"
#include "../spans.h"
#include "../tolerances.h"
#include "bisection.h"
#include "disjointSets.h"
#include "pcurves.h"
#include "shapes.h"
#include "surfaceSeams.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <climits>
#include <cmath>
#include <memory>
#include <numeric>

namespace kel {

namespace {

constexpr double kTurn = 2 * M_PI;
constexpr double kSameAngle = 1e-6;   // radians; a vertex is slightly off on each of its faces

// The direction in which a face goes all around: u for a cylinder or ring, v for the tube of a bent pipe.
struct Round
{
  bool isTube = false;                // goes around in v, not in u
  double start = 0, length = kTurn;   // of the period, in parameters of the surface

  // Returns the angle from one place to another, from -π to π.
  double between(double one, double other) const { return std::remainder((other - one) / length * kTurn, kTurn); }

  double angleAt(const gp_Pnt2d& place) const { return isTube ? place.Y() : place.X(); }
  double heightAt(const gp_Pnt2d& place) const { return isTube ? place.X() : place.Y(); }
  gp_Pnt2d placeAt(double angle, double height) const
  {
    return isTube ? gp_Pnt2d(height, angle) : gp_Pnt2d(angle, height);
  }
};

class Border
{
public:
  struct Sample
  {
    double parameter, angle;
  };

  TopoDS_Edge edge;   // oriented as in the face when that is forward
  Handle(Geom2d_Curve) pcurve;
  Geom2dAdaptor_Curve course;   // the same pcurve, faster to evaluate
  double first = 0, last = 0;
  Round round;

  double angleAt(double parameter) const { return round.angleAt(course.Value(parameter)); }
  double heightAt(double parameter) const { return round.heightAt(course.Value(parameter)); }

  double from(double seam, double parameter) const { return round.between(seam, angleAt(parameter)); }

  // Returns samples along the whole border. They are computed only once, because many seams are tried.
  const std::vector<Sample>& samples() const
  {
    constexpr int kSamples = 16;   // in each span
    if (m_samples.empty())
    {
      for (const double parameter : eachDivided(spansOf(Geom2dAdaptor_Curve(pcurve, first, last)), kSamples))
        m_samples.push_back({parameter, angleAt(parameter)});
      const auto [least, most] =
        std::minmax_element(m_samples.begin(), m_samples.end(),
                            [](const Sample& one, const Sample& other) { return one.angle < other.angle; });
      m_middle = (least->angle + most->angle) / 2;
      m_reach = (most->angle - least->angle) / round.length * kTurn;
    }
    return m_samples;
  }

  // True if a seam at this place certainly does not meet the border.
  bool isBeside(double seam) const
  {
    samples();
    return m_reach < M_PI_4 && std::abs(round.between(seam, m_middle)) > m_reach + 2 * kSameAngle;
  }

  // Returns the parameter of the point that is farthest from the seam, out of three. It tells on which side the border lies, even
  // if it touches the seam elsewhere.
  double farthestFrom(double seam) const
  {
    const auto parameters = {(first + last) / 2, first + (last - first) / 4, first + (last - first) * 3 / 4};
    return *std::max_element(parameters.begin(), parameters.end(), [&](double one, double other) {
      return std::abs(from(seam, one)) < std::abs(from(seam, other));
    });
  }

private:
  mutable std::vector<Sample> m_samples;
  // Centre of the samples, and twice their distance from there, to cover what lies between them.
  mutable double m_middle = 0, m_reach = 0;
};

// An end of a border.
struct End
{
  TopoDS_Vertex corner;
  const Border* border;
  double parameter;
};

bool hasDegenerateEdge(const std::vector<TopoDS_Shape>& pieces)
{
  const std::vector<TopoDS_Shape> edges = entitiesOf(compoundOf(pieces), TopAbs_EDGE);
  return std::any_of(edges.begin(), edges.end(),
                     [](const TopoDS_Shape& edge) { return BRep_Tool::Degenerated(TopoDS::Edge(edge)); });
}

// Returns the direction in which the surface of the pieces closes; on a torus, the one in which the pieces go all around. Nothing
// if this holds for neither or both, and for a sphere.
std::optional<Round> roundOf(const std::vector<TopoDS_Shape>& pieces)
{
  const GeomAbs_SurfaceType kind = BRepAdaptor_Surface(TopoDS::Face(pieces[0]), false).GetType();
  if (kind < GeomAbs_Torus)
    return kind == GeomAbs_Cylinder || kind == GeomAbs_Cone ? std::optional<Round>(Round()) : std::nullopt;
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(pieces[0]));
  const ClosedDirections closed(surface);
  const bool isRing = closed.u && closed.v, isWall = closed.u && !(isRing && uncoveredU(pieces, surface)),
             isTube = closed.v && !(isRing && uncoveredV(pieces, surface));
  if (isWall == isTube)
    return {};
  double start[2], end[2];
  surface->Bounds(start[0], end[0], start[1], end[1]);
  return Round{isTube, start[isTube], end[isTube] - start[isTube]};
}

class RoundFace
{
public:
  RoundFace(const std::vector<TopoDS_Shape>& pieces, const SeamsAtVertices& seamsAt)
    : m_pieces(pieces), m_seamsAt(seamsAt)
  {
    TopTools_DataMapOfShapeInteger uses;
    for (const TopoDS_Shape& piece : pieces)
      for (TopExp_Explorer edge(piece, TopAbs_EDGE); edge.More(); edge.Next())
        if (int* const known = uses.ChangeSeek(edge.Current()))
          ++*known;
        else
          uses.Bind(edge.Current(), 1);
    const std::optional<Round> round = roundOf(pieces);
    m_hasMovableSeam = round.has_value();
    m_round = round.value_or(Round());
    for (const TopoDS_Shape& piece : pieces)
    {
      const TopoDS_Face face = TopoDS::Face(piece.Oriented(TopAbs_FORWARD));
      for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
      {
        Border border;
        border.edge = TopoDS::Edge(walk.Current());
        border.round = m_round;
        m_hasMovableSeam = m_hasMovableSeam && border.edge.Orientation() <= TopAbs_REVERSED;
        if (uses.Find(border.edge) > 1 || BRep_Tool::Degenerated(border.edge))
        {
          m_seams.Add(border.edge);
          continue;
        }
        border.pcurve = BRep_Tool::CurveOnSurface(border.edge, face, border.first, border.last);
        m_hasMovableSeam = m_hasMovableSeam && !border.pcurve.IsNull();
        if (!border.pcurve.IsNull())
          border.course.Load(border.pcurve);
        m_borders.push_back(border);
      }
    }
    const std::vector<TopoDS_Shape> apex = apexEdgesWithin(pieces);
    m_hasMovableSeam = m_hasMovableSeam && (!apex.empty() || !hasDegenerateEdge(pieces));
    if (!apex.empty())
      m_apex = TopExp::FirstVertex(TopoDS::Edge(apex[0]));
  }

  // True if the face has a seam, and no border at an apex or pole.
  bool hasMovableSeam() const { return m_hasMovableSeam && !m_seams.IsEmpty(); }
  const Round& round() const { return m_round; }
  const TopoDS_Vertex& apex() const { return m_apex; }   // apex of a cone, if it lies inside the face
  const std::vector<Border>& borders() const { return m_borders; }
  std::vector<TopoDS_Shape> seams() const { return {m_seams.cbegin(), m_seams.cend()}; }

  // True if the face covers more than a full turn. Its seam then follows a border of one of the parts from which it was joined.
  bool exceedsFullTurn() const
  {
    constexpr double kSlack = 1e-3;
    double least = HUGE_VAL, most = -HUGE_VAL;
    for (const Border& border : m_borders)
      for (const double end : {border.first, border.last})
      {
        least = std::min(least, border.angleAt(end));
        most = std::max(most, border.angleAt(end));
      }
    return m_pieces.size() == 1 && most - least > m_round.length + kSlack;
  }

  std::vector<End> endsAt(const TopoDS_Shape& corner) const
  {
    std::vector<End> ends;
    for (const Border& border : m_borders)
    {
      if (TopExp::FirstVertex(border.edge).IsSame(corner))
        ends.push_back({TopoDS::Vertex(corner), &border, border.first});
      if (TopExp::LastVertex(border.edge).IsSame(corner))
        ends.push_back({TopoDS::Vertex(corner), &border, border.last});
    }
    return ends;
  }

  // True if a border of the face continues smoothly at this vertex, where only seams end, of this face or of neighbours.
  bool isNeedless(const TopoDS_Shape& corner) const
  {
    if (edgesAt(corner).Extent() < 3 || countBordersAt(corner) != 2)
      return false;
    const std::vector<End> ends = endsAt(corner);
    if (ends.size() != 2 || ends[0].border == ends[1].border)
      return false;
    gp_Vec tangents[2];
    for (const int i : {0, 1})
      tangents[i] = BRepAdaptor_Curve(ends[size_t(i)].border->edge).DN(ends[size_t(i)].parameter, 1);
    return tangents[0].CrossMagnitude(tangents[1]) < kSmoothAngle * tangents[0].Magnitude() * tangents[1].Magnitude();
  }

  // True if a closed edge starts and ends at this vertex, and no other border ends there.
  bool isBeginning(const TopoDS_Shape& corner) const
  {
    const std::vector<End> ends = endsAt(corner);
    return countBordersAt(corner) == 1 && ends.size() == 2 && ends[0].border == ends[1].border;
  }

  // Returns the cost of a vertex that divides a border. It is less if the neighbour has a movable seam too, which can end at the
  // same vertex.
  long costOn(const Border& border) const { return m_seamsAt.betweenMovable.Contains(border.edge) ? 1 : 2; }

  // A vertex that disappears if no seam ends there.
  struct Needless
  {
    double angle;
    long cost;
    bool isOwn;   // at the present seam of the face
  };
  std::vector<Needless> needless() const
  {
    std::vector<Needless> found;
    for (const TopoDS_Shape& corner : entitiesOf(compoundOf(m_pieces), TopAbs_VERTEX))
      if (isNeedless(corner))
      {
        const End end = endsAt(corner).front();
        found.push_back({end.border->angleAt(end.parameter), costOn(*end.border), isAtSeam(corner)});
      }
    return found;
  }

  // True if a seam at this angle passes through the face between the two heights, not outside it or along a border.
  bool isWithin(double angle, double low, double high) const
  {
    const gp_Pnt2d place = m_round.placeAt(angle, (low + high) / 2);
    return std::none_of(m_borders.begin(), m_borders.end(),
                        [&](const Border& border) {
                          const double middle = (border.first + border.last) / 2, height = border.heightAt(middle);
                          return low < height && height < high && std::abs(border.from(angle, middle)) < kSameAngle;
                        }) &&
           std::any_of(insides().begin(), insides().end(),
                       [&](const auto& inside) { return inside->Perform(place) != TopAbs_OUT; });
  }

private:
  using Inside = std::unique_ptr<BRepTopAdaptor_FClass2d>;

  // Returns a classifier for each piece. They are created only once, because that takes long and many places are tested.
  const std::vector<Inside>& insides() const
  {
    if (m_insides.empty())
      for (const TopoDS_Shape& piece : m_pieces)
      {
        const Alarm alarm;
        m_insides.push_back(std::make_unique<BRepTopAdaptor_FClass2d>(TopoDS::Face(piece.Oriented(TopAbs_FORWARD)),
                                                                      Precision::PConfusion()));
      }
    return m_insides;
  }
  const TopTools_ListOfShape& edgesAt(const TopoDS_Shape& corner) const { return m_seamsAt.edges.FindFromKey(corner); }
  bool isAtSeam(const TopoDS_Shape& corner) const
  {
    const TopTools_ListOfShape& edges = edgesAt(corner);
    return std::any_of(edges.begin(), edges.end(), [&](const auto& edge) { return m_seams.Contains(edge); });
  }
  int countBordersAt(const TopoDS_Shape& corner) const
  {
    const TopTools_ListOfShape& edges = edgesAt(corner);
    return int(std::count_if(edges.begin(), edges.end(), [&](const auto& edge) {
      return !m_seams.Contains(edge) && !m_seamsAt.movable.Contains(edge);
    }));
  }

  std::vector<TopoDS_Shape> m_pieces;
  mutable std::vector<Inside> m_insides;
  const SeamsAtVertices& m_seamsAt;
  std::vector<Border> m_borders;
  TopTools_MapOfShape m_seams;
  TopoDS_Vertex m_apex;
  Round m_round;
  bool m_hasMovableSeam = false;
};

// Returns the parameters of a border at which a seam would cross it, without its ends.
std::vector<double> crossingsOf(const Border& border, double seam)
{
  const auto from = [&](double parameter) { return border.from(seam, parameter); };
  std::vector<double> crossings;
  if (border.isBeside(seam))
    return crossings;
  double before = 0, at = border.first;   // angle and parameter of the last sample that is clearly beside the seam
  for (const auto& [parameter, place] : border.samples())
  {
    const double angle = border.round.between(seam, place);
    if (std::abs(angle) < kSameAngle)
      continue;
    if (before * angle < 0 && std::abs(before) < M_PI_2 && std::abs(angle) < M_PI_2)
      crossings.push_back(bisected(at, parameter, [&](double middle) { return from(middle) * before > 0; }).second);
    before = angle;
    at = parameter;
  }
  return crossings;
}

// True if a seam would touch a border between its ends without crossing it.
bool touches(const Border& border, double seam)
{
  constexpr int kSteps = 60;
  if (border.isBeside(seam))
    return false;
  const auto from = [&](double parameter) { return border.from(seam, parameter); };
  const auto nearest = [&](double low, double high) {
    for (int step = 0; step < kSteps; ++step)
    {
      const double third = (high - low) / 3;
      std::abs(from(low + third)) < std::abs(from(high - third)) ? high -= third : low += third;
    }
    return from(low);
  };
  const std::vector<Border::Sample>& places = border.samples();
  const auto angleAt = [&](size_t i) { return border.round.between(seam, places[i].angle); };
  double before = 0;   // angle of the last sample that is clearly beside the seam
  bool isNear = false;
  for (size_t i = 0; i < places.size(); ++i)
  {
    double angle = angleAt(i);
    if (i > 0 && i + 1 < places.size() && std::abs(angle) < std::abs(angleAt(i - 1)) &&
        std::abs(angle) < std::abs(angleAt(i + 1)))
      angle = nearest(places[i - 1].parameter, places[i + 1].parameter);
    if (std::abs(angle) < kSameAngle)
    {
      isNear = before != 0;
      continue;
    }
    if (isNear && before * angle > 0)
      return true;
    before = angle;
    isNear = false;
  }
  return false;
}

// A place where a seam meets a border, either at a vertex or in between.
struct Stop
{
  double height;
  size_t border;
  double parameter;
  TopoDS_Vertex corner;   // null if the seam would divide the border
};

// Returns the places where a seam at this angle meets borders, sorted by height.
std::vector<Stop> stopsAt(const RoundFace& face, double angle)
{
  std::vector<Stop> stops;
  TopTools_MapOfShape met;
  for (size_t i = 0; i < face.borders().size(); ++i)
  {
    const Border& border = face.borders()[i];
    for (const double parameter : crossingsOf(border, angle))
      stops.push_back({border.heightAt(parameter), i, parameter, {}});
    for (const auto& [corner, parameter] : {std::pair(TopExp::FirstVertex(border.edge), border.first),
                                            std::pair(TopExp::LastVertex(border.edge), border.last)})
      if (std::abs(border.from(angle, parameter)) < kSameAngle && met.Add(corner))
        stops.push_back({border.heightAt(parameter), i, parameter, corner});
  }
  std::sort(stops.begin(), stops.end(), [](const Stop& one, const Stop& other) { return one.height < other.height; });
  return stops;
}

// True if a seam at this angle would touch a border, or lead from a loop back to the same loop and so cut off a part of the face.
bool cutsOff(const RoundFace& face, double angle, const std::vector<Stop>& stops)
{
  const std::vector<Border>& borders = face.borders();
  if (std::any_of(borders.begin(), borders.end(), [=](const Border& border) { return touches(border, angle); }))
    return true;
  DisjointSets loops(borders.size());   // sets of connected borders
  TopTools_DataMapOfShapeInteger met;
  for (size_t i = 0; i < borders.size(); ++i)
    for (const TopoDS_Shape& corner : entitiesOf(borders[i].edge, TopAbs_VERTEX))
      if (const int* const other = met.Seek(corner))
        loops.join(int(i), *other);
      else
        met.Bind(corner, int(i));
  for (size_t i = 1; i < stops.size(); ++i)
  {
    if (!face.isWithin(angle, stops[i - 1].height, stops[i].height))
      continue;
    const int one = int(stops[i - 1].border), other = int(stops[i].border);
    if (loops.setOf(one) == loops.setOf(other))
      return true;
    loops.join(one, other);
  }
  return false;
}

// Corrects the angle of a seam to the middle between the vertices at which it ends, because their angles differ slightly.
double betweenEnds(const RoundFace& face, double angle)
{
  const std::vector<Stop> stops = stopsAt(face, angle);
  std::vector<double> distances;
  for (size_t i = 1; i < stops.size(); ++i)
    if (!(stops[i - 1].corner.IsNull() && stops[i].corner.IsNull()) &&
        face.isWithin(angle, stops[i - 1].height, stops[i].height))
      for (const Stop* const stop : {&stops[i - 1], &stops[i]})
        if (!stop->corner.IsNull())
          distances.push_back(face.borders()[stop->border].from(angle, stop->parameter));
  if (distances.empty())
    return angle;
  const auto [least, most] = std::minmax_element(distances.begin(), distances.end());
  return angle + (*least + *most) / 2 / kTurn * face.round().length;
}

double heightOfApex(const Handle(Geom_Surface) & surface)
{
  const gp_Cone cone = GeomAdaptor_Surface(surface).Cone();
  return -cone.RefRadius() / std::sin(cone.SemiAngle());
}

// Returns where the parameter range of the surface starts after its seam was moved. A torus can start anywhere around its tube. Its
// start is chosen within the first period, because the engine loses parts of faces that lie beyond the second.
double beginOf(const Handle(Geom_Surface) & surface, const Round& round, double angle)
{
  double start[2], end[2];
  surface->Bounds(start[0], end[0], start[1], end[1]);
  const bool isRing = round.isTube && surface->IsVPeriodic();
  return isRing ? angle - round.length * std::floor(angle / round.length) : start[round.isTube];
}

// Returns the cost of the needless vertices that a seam at this angle would keep.
long costOfKept(double angle, const std::vector<RoundFace::Needless>& needless, const Round& round)
{
  long cost = 0;
  for (const RoundFace::Needless& corner : needless)
    if (std::abs(round.between(angle, corner.angle)) < kSameAngle)
      cost += corner.cost;
  return cost;
}

// Returns the angles of the vertices through which a seam may lead, the best first.
std::vector<double> anglesOfCorners(const RoundFace& face)
{
  std::vector<double> angles;
  TopTools_MapOfShape met;
  for (const Border& border : face.borders())
    for (const TopoDS_Shape& corner : entitiesOf(border.edge, TopAbs_VERTEX))
      if (met.Add(corner) && !face.isNeedless(corner))
      {
        const End end = face.endsAt(corner).front();
        angles.push_back(end.border->angleAt(end.parameter));
      }
  const std::vector<RoundFace::Needless> needless = face.needless();
  std::stable_partition(angles.begin(), angles.end(),
                        [&](double angle) { return costOfKept(angle, needless, face.round()) == 0; });
  return angles;
}

}   // namespace

SeamsAtVertices::SeamsAtVertices(const TopoDS_Shape& body, const TopTools_MapOfShape& settled)
  : edges(edgesAtVertices(body))
{
  TopTools_MapOfShape borders;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    if (settled.Contains(face))
      continue;
    std::vector<TopoDS_Shape> own = entitiesOf(face, TopAbs_EDGE);
    const bool isSphere = BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_Sphere;
    const auto others = std::stable_partition(own.begin(), own.end(), [&](const TopoDS_Shape& edge) {
      return BRepTools::IsReallyClosed(TopoDS::Edge(edge), TopoDS::Face(face)) ||
             (isSphere && BRep_Tool::Degenerated(TopoDS::Edge(edge)));
    });
    if (others == own.begin() || !(isSphere || roundOf({face})))
      continue;
    movable.Unite(mapOf({own.begin(), others}));
    for (auto edge = others; edge != own.end(); ++edge)
      if (!borders.Add(*edge))
        betweenMovable.Add(*edge);
  }
}

std::vector<TopoDS_Shape> apexEdgesWithin(const std::vector<TopoDS_Shape>& pieces)
{
  double around = 0;
  std::vector<TopoDS_Shape> apex;
  for (const TopoDS_Shape& piece : pieces)
    for (const TopoDS_Shape& edge : entitiesOf(piece, TopAbs_EDGE))
      if (double first = 0, last = 0; BRep_Tool::Degenerated(TopoDS::Edge(edge)))
      {
        BRep_Tool::Range(TopoDS::Edge(edge), TopoDS::Face(piece), first, last);
        around += last - first;
        apex.push_back(edge);
      }
  const bool isCone = BRepAdaptor_Surface(TopoDS::Face(pieces[0]), false).GetType() == GeomAbs_Cone;
  return isCone && std::abs(around - kTurn) < kSameAngle ? apex : std::vector<TopoDS_Shape>();
}

std::optional<SeamPlace> betterSeam(const std::vector<TopoDS_Shape>& pieces, const SeamsAtVertices& seamsAt)
{
  const RoundFace face(pieces, seamsAt);
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(pieces[0]));
  const Round& round = face.round();
  if (!face.hasMovableSeam() || (round.isTube ? uncoveredV : uncoveredU)(pieces, surface))
    return {};
  // Also try places away from all vertices: there may be room beside the openings, also in the neighbouring faces, whose seams are
  // moved to the same place later.
  const std::vector<double> corners = anglesOfCorners(face);
  std::vector<double> angles;
  for (const int eighth : {4, 3, 5, 2, 6, 1, 7})
    if (const double angle = round.start + round.length * eighth / 8;
        std::none_of(corners.begin(), corners.end(),
                     [&](double corner) { return std::abs(round.between(angle, corner)) < kSameAngle; }))
      angles.push_back(angle);
  angles.insert(angles.end(), corners.begin(), corners.end());
  const std::vector<RoundFace::Needless> needless = face.needless();
  long least = LONG_MAX;
  if (pieces.size() == 1 && !face.exceedsFullTurn())
    least = std::accumulate(needless.begin(), needless.end(), 0L,
                            [](long sum, const auto& corner) { return sum + (corner.isOwn ? corner.cost : 0); });
  std::optional<double> best;
  for (const double angle : angles)
  {
    const std::vector<Stop> stops = stopsAt(face, angle);
    long cost = costOfKept(angle, needless, round);
    TopTools_MapOfShape begun;
    for (const Stop& stop : stops)
    {
      if (!stop.corner.IsNull())
        continue;
      const Border& border = face.borders()[stop.border];
      // A closed edge needs a vertex somewhere, so its first crossing is free.
      if (!begun.Add(border.edge) || !face.isBeginning(TopExp::FirstVertex(border.edge)))
        cost += face.costOn(border);
    }
    if (cost >= least || cutsOff(face, angle, stops))
      continue;
    least = cost;
    best = angle;
  }
  if (!best)
    return {};
  SeamPlace place{betweenEnds(face, *best), {}};
  for (const Stop& stop : stopsAt(face, place.parameter))
    if (stop.corner.IsNull())
      place.crossings.push_back({face.borders()[stop.border].edge, stop.parameter});
  return place;
}

bool exceedsFullTurn(const TopoDS_Face& face)
{
  const SeamsAtVertices none;
  const RoundFace wall({face}, none);
  return wall.hasMovableSeam() && wall.exceedsFullTurn();
}

std::vector<TopoDS_Shape> misplacedSeam(const TopoDS_Face& face, const SeamsAtVertices& seamsAt)
{
  const RoundFace wall({face}, seamsAt);
  if (!wall.hasMovableSeam())
    return {};
  const std::vector<RoundFace::Needless> needless = wall.needless();
  return wall.exceedsFullTurn() ||
             std::any_of(needless.begin(), needless.end(), [](const auto& corner) { return corner.isOwn; })
           ? wall.seams()
           : std::vector<TopoDS_Shape>();
}

TopoDS_Shape joinWithSeamAtCorner(
  const std::vector<TopoDS_Shape>& pieces, const SeamsAtVertices& seamsAt,
  const std::function<TopoDS_Shape(const TopoDS_Face& ground, const std::vector<TopoDS_Shape>& borders)>& enclosedOn)
{
  const RoundFace face(pieces, seamsAt);
  if (!face.hasMovableSeam())
    return {};
  const BRep_Builder builder;
  const Round& round = face.round();
  const Handle(Geom_Surface) old = BRep_Tool::Surface(TopoDS::Face(pieces[0]));
  for (const double corner : anglesOfCorners(face))
  {
    const double angle = betweenEnds(face, corner);
    const std::vector<Stop> stops = stopsAt(face, angle);
    if (std::any_of(stops.begin(), stops.end(), [](const Stop& stop) { return stop.corner.IsNull(); }) ||
        cutsOff(face, angle, stops))
      continue;
    const Handle(Geom_Surface) surface = (round.isTube ? withSeamAtV : withSeamAtU)(old, angle);
    if (surface.IsNull())
      return {};
    const double origin = beginOf(surface, round, angle);
    TopoDS_Face ground;
    builder.MakeFace(ground, surface, BRep_Tool::Tolerance(TopoDS::Face(pieces[0])));
    std::vector<TopoDS_Shape> borders;
    std::vector<std::pair<double, TopoDS_Vertex>> ends;   // on the seam, by their heights
    for (const Stop& stop : stops)
      ends.emplace_back(stop.height, stop.corner);
    for (const Border& border : face.borders())
    {
      const double beside = border.farthestFrom(angle);
      double place = border.from(angle, beside);
      // A border along the new seam lies either at its start or a full period later: where the face is to the left of the border.
      const bool isAlongSeam = std::abs(place) < kSameAngle,
                 runsUp = (border.heightAt(border.last) > border.heightAt(border.first)) ==
                          (border.edge.Orientation() == TopAbs_FORWARD);
      if (isAlongSeam ? runsUp != round.isTube : place < 0)
        place += kTurn;
      const double shift = origin + place / kTurn * round.length - border.angleAt(beside);
      builder.UpdateEdge(border.edge,
                         Handle(Geom2d_Curve)::DownCast(border.pcurve->Translated({0, 0}, round.placeAt(shift, 0))),
                         surface, {}, BRep_Tool::Tolerance(border.edge));
      borders.push_back(border.edge);
    }
    if (!face.apex().IsNull())
      ends.emplace_back(heightOfApex(old), face.apex());
    std::sort(ends.begin(), ends.end(), [](const auto& one, const auto& other) { return one.first < other.first; });
    for (size_t i = 1; i < ends.size(); ++i)
    {
      const auto& [low, start] = ends[i - 1];
      const auto& [high, end] = ends[i];
      if (!face.isWithin(angle, low, high))
        continue;
      const TopoDS_Edge seam = makeSeam(ground, round.isTube, origin, {low, start}, {high, end});
      borders.push_back(seam.Oriented(TopAbs_FORWARD));
      borders.push_back(seam.Oriented(TopAbs_REVERSED));
    }
    if (const TopoDS_Vertex& apex = face.apex(); !apex.IsNull())
    {
      const TopoDS_Edge edge = makeDegenerateEdge(ground, apex, heightOfApex(old), 0, kTurn);
      borders.push_back(edge.Oriented(ends.back().second.IsSame(apex) ? TopAbs_REVERSED : TopAbs_FORWARD));
    }
    if (const TopoDS_Shape whole = enclosedOn(ground, borders); !whole.IsNull())
      return whole;
  }
  return {};
}

}   // namespace kel
