/*
 * Tests the result of a boolean by sending lines through the bodies and counting, stretch by
 * stretch, whether a line is inside blank, tool and result. `Lines` gathers the faces of all
 * three, and a face they share is stored once, so that one crossing changes their counts together.
 * `linesToTry` picks lines where faces of the operands may meet, and `isWrongSomewhere` compares
 * the stretches with what the operation asks for. A suspicion counts once lines in two directions
 * through or near the same place confirm it.
 */
#include "spotCheck.h"

#include "shapes.h"

#include <BOPDS_DS.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <ElSLib.hxx>
#include <IntAna_IntConicQuad.hxx>
#include <IntAna_IntLinTorus.hxx>
#include <IntAna_Quadric.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <IntTools_Context.hxx>
#include <IntTools_FClass2d.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <memory>
#include <optional>

namespace kel {

namespace {

// Holds for lines through meetings, for bulges and for lumps separately, so at most 120 lines are
// tried.
constexpr size_t kMostLines = 40;

// Along no axis and no diagonal.
const gp_Dir kDirections[] = {{0.227, 0.391, 0.892},
                              {0.871, -0.263, 0.415},
                              {-0.337, 0.879, 0.338},
                              {0.619, 0.533, -0.577},
                              {-0.741, -0.189, 0.644}};

using Filled = std::array<int, 3>;   // how often blank, tool and result have a place inside

struct Box
{
  gp_XYZ low, high;

  explicit Box(const Bnd_Box& box) : low(box.CornerMin().XYZ()), high(box.CornerMax().XYZ()) {}

  // Boxes that merely touch count as meeting, for faces may meet just there.
  bool meets(const Box& other) const
  {
    for (int i = 1; i <= 3; i++)
      if (low.Coord(i) > other.high.Coord(i) || high.Coord(i) < other.low.Coord(i))
        return false;
    return true;
  }

  bool meets(const gp_Lin& line) const
  {
    // Between the two planes across an axis the line has a range of parameters; it meets the box
    // when all three ranges overlap. From 4 with step 0.5, a box from 0 to 10 gives -8 to 12. A
    // negative step swaps a and b, hence min and max.
    double from = -1e100, to = 1e100;
    for (int i = 1; i <= 3; i++)
    {
      const double start = line.Location().Coord(i), step = line.Direction().Coord(i);
      const double a = (low.Coord(i) - start) / step, b = (high.Coord(i) - start) / step;
      from = std::max(from, std::min(a, b));
      to = std::min(to, std::max(a, b));
    }
    return from <= to;
  }
};

// A face as the lines see it, one for all bodies that have it. A face bounding blank and result
// has a change like {1, 0, 1}. `surface` and `search` stay null until they are first needed.
struct Side
{
  TopoDS_Face face;   // forward
  Box box;
  Filled change;   // for who comes in against the normal
  std::shared_ptr<BRepAdaptor_Surface> surface;
  std::shared_ptr<IntCurvesFace_Intersector> search;   // for surfaces without a formula
};

// Part of a line between two neighbouring crossings. Directions are of unit length, so `from` and
// `to` are distances from the start of the line.
struct Stretch
{
  double from, to;
  Filled filled;
};

class Lines
{
public:
  // The operands go first: a face that the result shares with one of them is then found with its
  // box, and just gets its third count. The engine is kept by reference and must outlive this
  // object.
  Lines(const TopoDS_Shape& blank, const TopoDS_Shape& tool, const TopoDS_Shape& result, const BOPAlgo_Builder& engine)
    : m_engine(engine)
  {
    add(blank, 0);
    add(tool, 1);
    add(result, 2);
  }

  std::deque<Side>& sides() { return m_sides; }

  // Empty when the line cannot be trusted: it passed a border of an operand. `flaps` are the places where the line enters
  // and leaves the result at once: a skin around nothing.
  std::vector<Stretch> along(const gp_Lin& line, std::vector<double>* flaps = nullptr)
  {
    std::vector<std::pair<double, Filled>> crossings;
    for (Side& side : m_sides)
      if (side.box.meets(line))
        cross(side, line, crossings);
    std::sort(crossings.begin(), crossings.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

    std::vector<Stretch> stretches;
    Filled filled{};
    // Both gather over crossings that lie within Precision::Confusion of their neighbours and
    // count as one place. If the result is entered and left at 3.0, that place is a flap.
    bool enters = false, leaves = false;
    for (size_t i = 0; i < crossings.size(); i++)
    {
      enters |= crossings[i].second[2] > 0;
      leaves |= crossings[i].second[2] < 0;
      if (i + 1 == crossings.size() || crossings[i + 1].first - crossings[i].first > Precision::Confusion())
      {
        if (flaps && enters && leaves)
          flaps->push_back(crossings[i].first);
        enters = leaves = false;
      }
      for (size_t body = 0; body < filled.size(); body++)
        filled[body] += crossings[i].second[body];
      if (i + 1 < crossings.size() && crossings[i + 1].first - crossings[i].first > Precision::Confusion())
      {
        // Crossings at one place come in no certain order, so the counts are tested only where a
        // real gap follows. An operand can be there once or not at all; anything else means a
        // crossing was missed or counted twice. The count of the result is left to `isWrong`.
        if (filled[0] < 0 || filled[0] > 1 || filled[1] < 0 || filled[1] > 1)
          return {};
        stretches.push_back({crossings[i].first, crossings[i + 1].first, filled});
      }
    }
    // Beyond the last crossing the line must have left both operands. Flaps already noted stay
    // with the caller even when no stretches are answered.
    return filled[0] == 0 && filled[1] == 0 ? stretches : std::vector<Stretch>();
  }

private:
  void add(const TopoDS_Shape& body, size_t which)
  {
    // The cast is needed to call PDS; the data are only read.
    const BOPDS_DS& known = *const_cast<BOPAlgo_Builder&>(m_engine).PDS();
    for (TopExp_Explorer walk(body, TopAbs_FACE); walk.More(); walk.Next())
    {
      const TopAbs_Orientation orientation = walk.Current().Orientation();
      // Internal and external faces have no inside and outside to pass between.
      if (orientation != TopAbs_FORWARD && orientation != TopAbs_REVERSED)
        continue;
      int* position = m_positions.ChangeSeek(walk.Current());
      if (!position)
      {
        // Faces of the result are not looked up, and those the engine does not know give a
        // negative index; both get their box from `boxOf`.
        const int index = which < 2 ? known.Index(walk.Current()) : -1;
        position = m_positions.Bound(walk.Current(), int(m_sides.size()));
        m_sides.push_back({TopoDS::Face(walk.Current().Oriented(TopAbs_FORWARD)),
                           Box(index >= 0 ? known.ShapeInfo(index).Box() : boxOf(walk.Current())),
                           {},
                           nullptr,
                           nullptr});
      }
      // A face that a body has in both directions, as between two of its solids, comes to 0:
      // passing it changes nothing.
      m_sides[size_t(*position)].change[which] += orientation == TopAbs_FORWARD ? 1 : -1;
    }
  }

  // Planes, quadrics and tori are met by formula, which knows no borders, so `meet` checks each
  // point against the face. The intersector for other surfaces does that itself, and its points go
  // straight to `pass`.
  void cross(Side& side, const gp_Lin& line, std::vector<std::pair<double, Filled>>& crossings)
  {
    if (!side.surface)
      side.surface = std::make_shared<BRepAdaptor_Surface>(side.face, false);
    const BRepAdaptor_Surface& surface = *side.surface;
    const auto pass = [&](double t, double u, double v) {
      gp_Pnt point;
      gp_Vec du, dv;
      surface.D1(u, v, point, du, dv);
      // Against the normal means going in. A line upwards through a bottom face, whose normal
      // points down, gets 1 and adds `change` as it stands; through the top face it gets -1.
      const int sign = du.Crossed(dv).Dot(line.Direction()) < 0 ? 1 : -1;
      Filled change = side.change;
      for (int& one : change)
        one *= sign;
      crossings.emplace_back(t, change);
    };
    const auto meet = [&](double t) {
      const gp_Pnt point = line.Location().Translated(gp_Vec(line.Direction()) * t);
      double u = 0, v = 0;
      switch (surface.GetType())
      {
      case GeomAbs_Plane: ElSLib::Parameters(surface.Plane(), point, u, v); break;
      case GeomAbs_Cylinder: ElSLib::Parameters(surface.Cylinder(), point, u, v); break;
      case GeomAbs_Cone: ElSLib::Parameters(surface.Cone(), point, u, v); break;
      case GeomAbs_Sphere: ElSLib::Parameters(surface.Sphere(), point, u, v); break;
      default: ElSLib::Parameters(surface.Torus(), point, u, v);
      }
      // A hit on the border is dropped rather than guessed at. The counts of an operand may then
      // no longer add up, by which `along` notices that the line is of no use.
      if (m_engine.Context()->FClass2d(side.face).Perform({u, v}) == TopAbs_IN)
        pass(t, u, v);
    };
    const auto meetQuadric = [&](const IntAna_Quadric& quadric) {
      const IntAna_IntConicQuad meeting(line, quadric);
      if (meeting.IsDone() && !meeting.IsInQuadric() && !meeting.IsParallel())
        for (int i = 1; i <= meeting.NbPoints(); i++)
          meet(meeting.ParamOnConic(i));
    };
    switch (surface.GetType())
    {
    case GeomAbs_Plane: {
      const gp_Pln plane = surface.Plane();
      const gp_Dir normal = plane.Axis().Direction();
      // From the origin along (0.6, 0, 0.8) to the plane z = 4: 4 / 0.8 = 5, at the point (3, 0,
      // 4). A line parallel to the plane has speed 0 and no crossing.
      if (const double speed = normal.Dot(line.Direction()); speed != 0)
        meet(gp_Vec(line.Location(), plane.Location()).Dot(normal) / speed);
      break;
    }
    case GeomAbs_Cylinder: meetQuadric(surface.Cylinder()); break;
    case GeomAbs_Cone: meetQuadric(surface.Cone()); break;
    case GeomAbs_Sphere: meetQuadric(surface.Sphere()); break;
    case GeomAbs_Torus: {
      const IntAna_IntLinTorus meeting(line, surface.Torus());
      for (int i = 1; meeting.IsDone() && i <= meeting.NbPoints(); i++)
        meet(meeting.ParamOnLine(i));
      break;
    }
    default:
      // Kept with the side, so that later lines need not prepare the surface again.
      if (!side.search)
        side.search = std::make_shared<IntCurvesFace_Intersector>(side.face, Precision::Confusion());
      side.search->Perform(line, -Precision::Infinite(), Precision::Infinite());
      for (int i = 1; side.search->IsDone() && i <= side.search->NbPnt(); i++)
        pass(side.search->WParameter(i), side.search->UParameter(i), side.search->VParameter(i));
    }
  }

  const BOPAlgo_Builder& m_engine;
  std::deque<Side> m_sides;
  TopTools_DataMapOfShapeInteger m_positions;
};

bool isWrong(Combine operation, const Filled& filled)
{
  const bool blank = filled[0] != 0, tool = filled[1] != 0;
  const bool expected = operation == Combine::unite       ? blank || tool
                        : operation == Combine::intersect ? blank && tool
                                                          : blank && !tool;
  // Compared as a number, so a place that the result fills twice or -1 times is wrong for every
  // operation. {1, 1, 1} is right for unite and intersect, but wrong for a cut.
  return filled[2] != int(expected);
}

// What a round surface runs around at a constant distance; none for planes and surfaces without a formula.
std::optional<gp_XYZ> spineOf(const BRepAdaptor_Surface& surface, const gp_XYZ& point, double& radius)
{
  const auto alongAxis = [&](const gp_Ax3& place) {
    const gp_XYZ axis = place.Direction().XYZ(), start = place.Location().XYZ();
    return start + axis * axis.Dot(point - start);
  };
  switch (surface.GetType())
  {
  case GeomAbs_Sphere: radius = surface.Sphere().Radius(); return surface.Sphere().Location().XYZ();
  case GeomAbs_Cylinder: radius = surface.Cylinder().Radius(); return alongAxis(surface.Cylinder().Position());
  case GeomAbs_Cone: {
    const gp_Cone cone = surface.Cone();
    const gp_XYZ foot = alongAxis(cone.Position());
    // The radius at the height of the point: with 5 at the reference and a half angle of 45
    // degrees, it is 7 at 2 further along the axis.
    radius = std::abs(cone.RefRadius() +
                      std::tan(cone.SemiAngle()) * (foot - cone.Location().XYZ()).Dot(cone.Axis().Direction().XYZ()));
    return foot;
  }
  case GeomAbs_Torus: {
    const gp_Torus torus = surface.Torus();
    radius = torus.MinorRadius();
    const gp_XYZ out = point - alongAxis(torus.Position());
    if (out.Modulus() < Precision::Confusion())
      return {};   // as far from all around
    // The nearest point on the circle in the middle of the tube. For a major radius of 10 around z
    // at the origin, (3, 0, 2) gives (10, 0, 0).
    return torus.Location().XYZ() + out * (torus.MajorRadius() / out.Modulus());
  }
  default: return {};
  }
}

// The way from a point to the surface, square to it; none when the surface has no formula.
std::optional<gp_XYZ> wayTo(const BRepAdaptor_Surface& surface, const gp_XYZ& point)
{
  if (surface.GetType() == GeomAbs_Plane)
  {
    const gp_XYZ normal = surface.Plane().Axis().Direction().XYZ();
    return normal * normal.Dot(surface.Plane().Location().XYZ() - point);
  }
  double radius = 0;
  const std::optional<gp_XYZ> spine = spineOf(surface, point, radius);
  const gp_XYZ out = spine ? point - *spine : gp_XYZ();
  const double distance = out.Modulus();
  // With radius 5, a point 2 from the spine gets the factor 1.5 and goes 3 outwards; one at 8 gets
  // -0.375 and goes 3 back. On the spine itself no way out is the nearest.
  return distance > Precision::Confusion() ? std::optional<gp_XYZ>(out * (radius / distance - 1)) : std::nullopt;
}

// The boxes must meet; otherwise `low` would lie above `high`.
Box common(const Box& one, const Box& other)
{
  Box box = one;
  for (int i = 1; i <= 3; i++)
  {
    box.low.SetCoord(i, std::max(one.low.Coord(i), other.low.Coord(i)));
    box.high.SetCoord(i, std::min(one.high.Coord(i), other.high.Coord(i)));
  }
  return box;
}

// Where a round face bulges a little through another one, lines square to both: no others would find so small a cap.
// They stand around its middle, for borders and seams tend to run through that.
void addBulge(const Side& round, const Side& other, std::vector<gp_Lin>& lines)
{
  const Box box = common(round.box, other.box);
  gp_XYZ point = (box.low + box.high) / 2, out;
  double radius = 0, depth = 0;
  // The spine point depends on where we stand, and the new place on the spine point, so a few
  // rounds bring both to rest. With radius 10 and the other surface 9.8 from the spine, the cap is
  // 0.2 deep and the point settles at 9.9.
  for (int step = 0; step < 5; step++)
  {
    const std::optional<gp_XYZ> spine = spineOf(*round.surface, point, radius);
    const std::optional<gp_XYZ> way = spine ? wayTo(*other.surface, *spine) : std::nullopt;
    // Beyond the radius the face does not reach through; below half of it the cap is no longer
    // small, and no lines are added here.
    if (!way || radius < Precision::Confusion() || way->Modulus() < radius / 2 || way->Modulus() > radius)
      return;
    out = way->Normalized();
    depth = radius - way->Modulus();
    point = *spine + out * (radius - depth / 2);
  }
  // Written as a negation so that a point that is not a number is refused too.
  if (!(point.Modulus() < Precision::Infinite()))
    return;
  // The faces may end before the middle is reached.
  gp_XYZ near = point;
  for (int i = 1; i <= 3; i++)
  {
    const double low = box.low.Coord(i), high = box.high.Coord(i), margin = 0.06 * (high - low);
    near.SetCoord(i, std::clamp(point.Coord(i), low + margin, high - margin));
  }
  if ((near - point).Modulus() > radius)
    return;
  point = near;
  const gp_Ax2 across(point, out);
  // Well inside the cap: with radius 10 and depth 0.2 the lines stand 0.42 from its middle, while
  // a plane cuts it about 2 from there.
  const double width = 0.3 * std::sqrt(radius * depth);
  // The small addition tilts the line. A way along an axis, such as (0, 0, 1), would otherwise
  // leave zeros in the direction, by which `Box::meets` divides.
  for (double angle : {0.3, 2.5, 4.4})
    lines.emplace_back(
      point + (across.XDirection().XYZ() * std::cos(angle) + across.YDirection().XYZ() * std::sin(angle)) * width,
      gp_Dir(out + gp_XYZ(0.0123, 0.0171, 0.0149)));
}

// Evenly picked, so that large bodies do not cost more.
void thin(std::vector<gp_Lin>& lines)
{
  if (lines.size() <= kMostLines)
    return;
  // Safe in place, for the index read is never below the one written: of 100 lines it takes 0, 2,
  // 5, 7 and so on.
  for (size_t i = 0; i < kMostLines; i++)
    lines[i] = lines[i * lines.size() / kMostLines];
  lines.resize(kMostLines);
}

// Lines through the places where a face of the one body may meet one of the other, and through each lump of the result:
// it may lie where nothing meets.
std::vector<gp_Lin> linesToTry(std::deque<Side>& sides, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                               const TopoDS_Shape& result)
{
  const Box ofBlank(boxOf(blank)), ofTool(boxOf(tool));
  std::vector<Side*> own, others;
  for (Side& side : sides)
  {
    // A face that both bodies share may stand in both lists; it is not paired with itself below.
    if (side.change[0] != 0 && side.box.meets(ofTool))
      own.push_back(&side);
    if (side.change[1] != 0 && side.box.meets(ofBlank))
      others.push_back(&side);
  }
  std::vector<Box> meetings;
  std::vector<gp_Lin> lines, bulges;
  for (Side* one : own)
    for (Side* other : others)
      if (one != other && one->box.meets(other->box))
      {
        meetings.push_back(common(one->box, other->box));
        for (Side* side : {one, other})
          if (!side->surface)
            side->surface = std::make_shared<BRepAdaptor_Surface>(side->face, false);
        addBulge(*one, *other, bulges);
        addBulge(*other, *one, bulges);
      }

  // Spread over each box, but not in its middle first: things are built symmetrically.
  constexpr double kStart[] = {0.48, 0.59, 0.70}, kStep[] = {0.819, 0.671, 0.549};
  // Few meetings get several lines each: 3 get 8 rounds, 10 get 4. From 40 on there is one round,
  // and `thin` cuts the rest. The inner max keeps the division valid when nothing meets.
  const size_t rounds = std::clamp<size_t>(kMostLines / std::max<size_t>(1, meetings.size()), 1, 8);
  for (size_t round = 0; round < rounds; round++)
    for (const Box& box : meetings)
    {
      gp_XYZ place;
      for (int i = 0; i < 3; i++)
      {
        // Steps differ by axis, so the places do not line up: 0.48, 0.59, 0.70 in the first round,
        // then 0.299, 0.261, 0.249.
        const double share = std::fmod(kStart[i] + double(round) * kStep[i], 1);
        place.SetCoord(i + 1, (1 - share) * box.low.Coord(i + 1) + share * box.high.Coord(i + 1));
      }
      lines.emplace_back(place, kDirections[lines.size() % std::size(kDirections)]);
    }
  thin(lines);
  thin(bulges);
  lines.insert(lines.end(), bulges.begin(), bulges.end());
  if (const std::vector<TopoDS_Shape> lumps = entitiesOf(result, TopAbs_SOLID); lumps.size() > 1)
  {
    std::vector<gp_Lin> through;
    for (const TopoDS_Shape& lump : lumps)
    {
      const Box box(boxOf(lump));
      through.emplace_back((box.low + box.high) / 2, kDirections[through.size() % std::size(kDirections)]);
    }
    thin(through);
    lines.insert(lines.end(), through.begin(), through.end());
  }
  return lines;
}

}   // namespace

// Stops at the first confirmed fault. False means that none of the lines tried has shown one.
// `slack` is a length here, measured along the lines.
bool isWrongSomewhere(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                      const TopoDS_Shape& result, const BOPAlgo_Builder& engine, double slack)
{
  Lines lines(blank, tool, result, engine);
  const auto isWrongAt = [&](const gp_Pnt& place, const gp_Dir& direction) {
    // The line starts at the place, so the place is at 0. It must lie deeper than `slack` within a
    // stretch; if there is none such, or the line is of no use, nothing is confirmed.
    for (const Stretch& stretch : lines.along({place, direction}))
      if (stretch.from < -slack && stretch.to > slack)
        return isWrong(operation, stretch.filled);
    return false;
  };

  // Beside the place: through a border all lines enter and leave at once.
  const auto hasFlapNear = [&](const gp_Pnt& place, size_t direction) {
    // Moved aside along another direction than the line's own. A slanting skin is then met a
    // little before or after 0, hence the wider limit of 10 * slack.
    const gp_Vec aside(kDirections[(direction + 2) % std::size(kDirections)]);
    std::vector<double> flaps;
    lines.along({place.Translated(aside * slack), kDirections[direction % std::size(kDirections)]}, &flaps);
    return std::any_of(flaps.begin(), flaps.end(), [=](double at) { return std::abs(at) < 10 * slack; });
  };

  size_t next = 0;
  std::vector<double> flaps;
  for (const gp_Lin& line : linesToTry(lines.sides(), blank, tool, result))
  {
    // Raised before use, so that the first line, along direction 0, is checked along 1 and 2.
    next++;
    flaps.clear();
    const std::vector<Stretch> stretches = lines.along(line, &flaps);
    for (double at : flaps)
      if (const gp_Pnt suspect = line.Location().Translated(gp_Vec(line.Direction()) * at);
          hasFlapNear(suspect, next) && hasFlapNear(suspect, next + 1))
        return true;
    for (const Stretch& stretch : stretches)
    {
      // In a shorter stretch even the middle would not have `slack` on both sides, as `isWrongAt`
      // demands.
      if (stretch.to - stretch.from < 2 * slack || !isWrong(operation, stretch.filled))
        continue;
      // A single line may have slipped through between two faces.
      const gp_Pnt suspect = line.Location().Translated(gp_Vec(line.Direction()) * ((stretch.from + stretch.to) / 2));
      if (isWrongAt(suspect, kDirections[next % std::size(kDirections)]) &&
          isWrongAt(suspect, kDirections[(next + 1) % std::size(kDirections)]))
        return true;
    }
  }
  return false;
}

}   // namespace kel
