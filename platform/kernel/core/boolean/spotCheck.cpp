#include "spotCheck.h"

#include "../shape/places.h"
#include "lines.h"
#include "measure/facePatch.h"

#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>

namespace kel {

namespace {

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

// The middle of where a round face bulges a little through another one.
std::optional<gp_XYZ> bulgeThrough(const Side& round, const Side& other)
{
  const Box box = common(round.box, other.box);
  gp_XYZ point = (box.low + box.high) / 2;
  double radius = 0;
  for (int step = 0; step < 5; step++)
  {
    const std::optional<gp_XYZ> spine = spineOf(*round.surface, point, radius);
    const std::optional<gp_XYZ> way = spine ? wayTo(*other.surface, *spine) : std::nullopt;
    if (!way || radius < Precision::Confusion() || way->Modulus() < radius / 2 || way->Modulus() > radius)
      return {};
    point = *spine + way->Normalized() * ((radius + way->Modulus()) / 2);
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
  return (near - point).Modulus() > radius ? std::nullopt : std::optional<gp_XYZ>(near);
}

// Evenly picked, so that large bodies do not cost more.
template<class Any>
void thin(std::vector<Any>& all, size_t most)
{
  if (all.size() <= most)
    return;
  for (size_t i = 0; i < most; i++)
    all[i] = all[i * all.size() / most];
  all.resize(most);
}

}   // namespace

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
        if (const std::optional<gp_XYZ> bulge = bulgeThrough(side, own))
          places.push_back(*bulge);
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
