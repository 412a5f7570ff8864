#include "spotCheck.h"

#include "../shape/places.h"
#include "lines.h"
#include "measure/facePatch.h"

#include <Precision.hxx>
#include <TopoDS.hxx>
#include <gp_Pln.hxx>

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>

namespace kel {

namespace {

constexpr size_t kMostLines = 40;

bool isWrong(Combine operation, const Filled& filled)
{
  const bool blank = filled[0] != 0, tool = filled[1] != 0;
  const bool expected = operation == Combine::unite       ? blank || tool
                        : operation == Combine::intersect ? blank && tool
                                                          : blank && !tool;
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
  return distance > Precision::Confusion() ? std::optional<gp_XYZ>(out * (radius / distance - 1)) : std::nullopt;
}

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

// Where a round face bulges a little through another one.
struct Bulge
{
  gp_XYZ middle, out;
  double width;
};

std::optional<Bulge> bulgeThrough(const Side& round, const Side& other)
{
  const Box box = common(round.box, other.box);
  gp_XYZ point = (box.low + box.high) / 2, out;
  double radius = 0, depth = 0;
  for (int step = 0; step < 5; step++)
  {
    const std::optional<gp_XYZ> spine = spineOf(*round.surface, point, radius);
    const std::optional<gp_XYZ> way = spine ? wayTo(*other.surface, *spine) : std::nullopt;
    if (!way || radius < Precision::Confusion() || way->Modulus() < radius / 2 || way->Modulus() > radius)
      return {};
    out = way->Normalized();
    depth = radius - way->Modulus();
    point = *spine + out * (radius - depth / 2);
  }
  if (!(point.Modulus() < Precision::Infinite()))
    return {};
  // The faces may end before the middle is reached.
  gp_XYZ near = point;
  for (int i = 1; i <= 3; i++)
  {
    const double low = box.low.Coord(i), high = box.high.Coord(i), margin = 0.06 * (high - low);
    near.SetCoord(i, std::clamp(point.Coord(i), low + margin, high - margin));
  }
  if ((near - point).Modulus() > radius)
    return {};
  return Bulge{near, out, 0.3 * std::sqrt(radius * depth)};
}

// Lines square to both faces: no others would find so small a cap. They stand around its middle, for borders and seams tend
// to run through that.
void addBulge(const Side& round, const Side& other, std::vector<gp_Lin>& lines)
{
  const std::optional<Bulge> bulge = bulgeThrough(round, other);
  if (!bulge)
    return;
  const gp_Ax2 across(bulge->middle, bulge->out);
  for (double angle : {0.3, 2.5, 4.4})
    lines.emplace_back(bulge->middle +
                         (across.XDirection().XYZ() * std::cos(angle) + across.YDirection().XYZ() * std::sin(angle)) *
                           bulge->width,
                       gp_Dir(bulge->out + gp_XYZ(0.0123, 0.0171, 0.0149)));
}

// Evenly picked, so that large bodies do not cost more.
template<class Any>
void thin(std::vector<Any>& all, size_t most = kMostLines)
{
  if (all.size() <= most)
    return;
  for (size_t i = 0; i < most; i++)
    all[i] = all[i * all.size() / most];
  all.resize(most);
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
  const size_t rounds = std::clamp<size_t>(kMostLines / std::max<size_t>(1, meetings.size()), 1, 8);
  for (size_t round = 0; round < rounds; round++)
    for (const Box& box : meetings)
    {
      gp_XYZ place;
      for (int i = 0; i < 3; i++)
      {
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

bool isWrongSomewhere(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                      const TopoDS_Shape& result, const BOPAlgo_Builder& engine, double slack)
{
  Lines lines(blank, tool, engine);
  lines.addResult(result);
  const auto isWrongAt = [&](const gp_Pnt& place, const gp_Dir& direction) {
    for (const Stretch& stretch : lines.along({place, direction}))
      if (stretch.from < -slack && stretch.to > slack)
        return isWrong(operation, stretch.filled);
    return false;
  };

  // Beside the place: through a border all lines enter and leave at once.
  const auto hasFlapNear = [&](const gp_Pnt& place, size_t direction) {
    const gp_Vec aside(kDirections[(direction + 2) % std::size(kDirections)]);
    std::vector<double> flaps;
    lines.along({place.Translated(aside * slack), kDirections[direction % std::size(kDirections)]}, &flaps);
    return std::any_of(flaps.begin(), flaps.end(), [=](double at) { return std::abs(at) < 10 * slack; });
  };

  size_t next = 0;
  std::vector<double> flaps;
  for (const gp_Lin& line : linesToTry(lines.sides(), blank, tool, result))
  {
    next++;
    flaps.clear();
    const std::vector<Stretch> stretches = lines.along(line, &flaps);
    for (double at : flaps)
      if (const gp_Pnt suspect = line.Location().Translated(gp_Vec(line.Direction()) * at);
          hasFlapNear(suspect, next) && hasFlapNear(suspect, next + 1))
        return true;
    for (const Stretch& stretch : stretches)
    {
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

bool isWrongOnSheet(Combine operation, const TopoDS_Shape& sheet, const TopoDS_Shape& solid, const TopoDS_Shape& result,
                    BRepTools_History& history, double slack)
{
  constexpr size_t kMostFaces = 20, kPlaces = 12;
  constexpr double kSteps[] = {0.819, 0.671, 0.549};
  const Box ofSolid(boxOf(solid));
  std::vector<Side> sides;
  for (const TopoDS_Shape& side : entitiesOf(solid, TopAbs_FACE))
    sides.push_back({TopoDS::Face(side), Box(boxOf(side)), {}, nullptr, nullptr});
  std::vector<TopoDS_Face> near;
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    if (Box(boxOf(face)).meets(ofSolid))
      near.push_back(TopoDS::Face(face));
  const Locator locator(solid);
  const TopTools_MapOfShape left = mapOf(entitiesOf(result, TopAbs_FACE));
  for (size_t i = 0; i < near.size(); i += 1 + near.size() / kMostFaces)
  {
    const FacePatch face(near[i]);
    if (face.surface().GetType() > GeomAbs_Torus)
      continue;   // the foot of a point on any other surface is not found for certain
    // Where the sheet lies in a face of the solid, a piece may have that one's surface.
    std::deque<FacePatch> pieces;
    TopTools_ListOfShape heirs = history.Modified(near[i]);
    heirs.Append(near[i]);
    for (const TopoDS_Shape& heir : heirs)
      if (left.Contains(heir))
        pieces.emplace_back(TopoDS::Face(heir));
    const auto isWrongAt = [&](const gp_Pnt2d& at) {
      const gp_Pnt point = face.surface().Value(at.X(), at.Y());
      const TopAbs_State state = locator.locate(point);
      const bool isLeft = std::any_of(pieces.begin(), pieces.end(), [&](const FacePatch& piece) {
        const std::optional<gp_Pnt2d> there = piece.foot(point);
        return there && piece.contains(*there);
      });
      return face.contains(at) && state != TopAbs_ON &&
             isLeft != ((state == TopAbs_IN) == (operation == Combine::intersect));
    };
    // Spread over all that may be cut, and where a round face of the solid reaches just through the sheet.
    const Side own{near[i], Box(boxOf(near[i])), {}, std::make_shared<BRepAdaptor_Surface>(face.surface()), nullptr};
    std::vector<gp_XYZ> places;
    for (Side& side : sides)
      if (side.box.meets(own.box))
      {
        if (!side.surface)
          side.surface = std::make_shared<BRepAdaptor_Surface>(side.face, false);
        if (const std::optional<Bulge> bulge = bulgeThrough(side, own))
          places.push_back(bulge->middle);
      }
    thin(places, kPlaces);
    const Box box = common(own.box, ofSolid);
    for (size_t k = 0; k < kPlaces; k++)
    {
      gp_XYZ place;
      for (int c = 1; c <= 3; c++)
        place.SetCoord(c, box.low.Coord(c) +
                            std::fmod(0.48 + double(k) * kSteps[c - 1], 1) * (box.high.Coord(c) - box.low.Coord(c)));
      places.push_back(place);
    }
    for (const gp_XYZ& place : places)
    {
      const std::optional<gp_Pnt2d> foot = face.foot(place);
      if (!foot || !isWrongAt(*foot))
        continue;
      // Beside a border a place may count for either side.
      gp_Pnt point;
      gp_Vec du, dv;
      face.surface().D1(foot->X(), foot->Y(), point, du, dv);
      const double u = slack / std::max(du.Magnitude(), slack), v = slack / std::max(dv.Magnitude(), slack);
      if (isWrongAt({foot->X() + u, foot->Y() + v}) && isWrongAt({foot->X() - u, foot->Y() - v}) &&
          isWrongAt({foot->X() + u, foot->Y() - v}) && isWrongAt({foot->X() - u, foot->Y() + v}))
        return true;
    }
  }
  return false;
}

}   // namespace kel
