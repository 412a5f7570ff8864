#include "wrongSides.h"

#include "shape/facePatch.h"

#include "../shape/edgeSides.h"
#include "../shape/lineSearch.h"
#include "../shape/pieces.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"

#include <BOPTools_AlgoTools.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>

namespace kel {

namespace {

constexpr double kClearly = 0.02;   // radians; smaller angles may be due to inexact curves

// Returns the pieces into which the faces of a solid were divided, with their normals pointing out of the solid.
TopoDS_Shape skinOf(const TopoDS_Shape& solid, BOPAlgo_Builder& engine)
{
  std::vector<TopoDS_Shape> skin;
  for (const TopoDS_Shape& shape : entitiesOf(solid, TopAbs_FACE))
    for (const TopoDS_Shape& piece : piecesOf(shape, TopAbs_FACE, engine))
    {
      // A piece that both bodies have in common has the surface of only one of them.
      const TopoDS_Face &face = TopoDS::Face(shape), &part = TopoDS::Face(piece);
      const bool isOwn = BRep_Tool::Surface(face) == BRep_Tool::Surface(part);
      skin.push_back(isOwn ? part.Oriented(face.Orientation())
                     : BOPTools_AlgoTools::IsSplitToReverse(part, face, engine.Context()) ? part.Reversed()
                                                                                          : TopoDS_Shape(part));
    }
  return compoundOf(skin);
}

// True if a direction from an edge leads into the solid that two faces bound there. Nothing if it runs along one of the faces.
std::optional<bool> leadsInto(const gp_Dir& way, const EdgeSide& one, const EdgeSide& other)
{
  const auto turnTo = [&](const gp_Dir& to) {   // angle from the first face through the solid
    const double turn = std::atan2(-to.Dot(one.normal), to.Dot(one.into));
    return turn < 0 ? turn + 2 * M_PI : turn;
  };
  const double end = turnTo(other.into), at = turnTo(way);
  if (std::min({end, 2 * M_PI - end, at, 2 * M_PI - at, std::abs(at - end)}) < kClearly)
    return {};
  return at < end;
}

// True if two faces of one body pass through a face of the other body at an edge that does not divide this face. The engine leaves
// very small curves like that.
bool isUndivided(const TopoDS_Edge& edge, const TopTools_ListOfShape& faces, const TopTools_ListOfShape& across)
{
  if (faces.Extent() != 1 || across.Extent() != 2)
    return false;
  int uses = 0;   // a seam has two
  for (TopExp_Explorer use(faces.First(), TopAbs_EDGE); use.More(); use.Next())
    uses += use.Current().IsSame(edge) &&
            (use.Current().Orientation() == TopAbs_FORWARD || use.Current().Orientation() == TopAbs_REVERSED);
  const auto ground = sideAt(TopoDS::Face(faces.First()), edge), one = sideAt(TopoDS::Face(across.First()), edge),
             other = sideAt(TopoDS::Face(across.Last()), edge);
  if (uses > 1 || !ground || !one || !other)
    return false;
  const double up = one->into.Dot(ground->normal), down = other->into.Dot(ground->normal);
  return up * down < 0 && std::min(std::abs(up), std::abs(down)) > kClearly;
}

}   // namespace

bool hasPieceOnWrongSide(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                         BOPAlgo_Builder& engine)
{
  const TopTools_MapOfShape taken = mapOf(entitiesOf(engine.Shape(), TopAbs_FACE));
  const FacesAtEdges own = facesAtEdges(skinOf(blank, engine)), others = facesAtEdges(skinOf(tool, engine));
  const auto isWrong = [&](const TopoDS_Edge& edge, const TopTools_ListOfShape& pieces,
                           const TopTools_ListOfShape& across, bool wantsInside) {
    if (across.Extent() != 2)
      return false;
    const auto one = sideAt(TopoDS::Face(across.First()), edge), other = sideAt(TopoDS::Face(across.Last()), edge);
    return one && other && std::any_of(pieces.begin(), pieces.end(), [&](const TopoDS_Shape& piece) {
             const std::optional<EdgeSide> side = sideAt(TopoDS::Face(piece), edge);
             const std::optional<bool> isInside = side ? leadsInto(side->into, *one, *other) : std::nullopt;
             return isInside && taken.Contains(piece) != (*isInside == wantsInside);
           });
  };
  for (int i = 1; i <= own.Extent(); ++i)
  {
    const TopoDS_Edge& edge = TopoDS::Edge(own.FindKey(i));
    const TopTools_ListOfShape* const there = others.Seek(edge);
    if (there && !BRep_Tool::Degenerated(edge) &&
        (isUndivided(edge, own(i), *there) || isUndivided(edge, *there, own(i)) ||
         isWrong(edge, own(i), *there, operation == Combine::intersect) ||
         isWrong(edge, *there, own(i), operation != Combine::unite)))
      return true;
  }
  return false;
}

namespace {

struct Side
{
  explicit Side(const TopoDS_Shape& face) : box(boxOf(face)), surface(TopoDS::Face(face), false) {}

  Box box;
  BRepAdaptor_Surface surface;
};

// Returns the point around which a surface is curved: the centre of a sphere, or the nearest point on the axis of a cylinder or
// cone, or on the centre line of a torus. `radius` becomes its distance from the surface. Nothing for planes and free-form
// surfaces.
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
      return {};   // equally far from the whole centre line
    return torus.Location().XYZ() + out * (torus.MajorRadius() / out.Modulus());
  }
  default: return {};
  }
}

// Returns the vector from a point to the surface, away from its axis or centre if it has one. Nothing for free-form surfaces.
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
  for (int i = 1; i <= 3; ++i)
  {
    box.low.SetCoord(i, std::max(one.low.Coord(i), other.low.Coord(i)));
    box.high.SetCoord(i, std::min(one.high.Coord(i), other.high.Coord(i)));
  }
  return box;
}

// Returns a point in the middle of the area in which a round face bulges slightly through another one; nothing if there is none.
std::optional<gp_XYZ> bulgeThrough(const Side& round, const Side& other)
{
  const Box box = common(round.box, other.box);
  gp_XYZ point = (box.low + box.high) / 2;
  double radius = 0;
  for (int step = 0; step < 5; ++step)
  {
    const std::optional<gp_XYZ> spine = spineOf(round.surface, point, radius);
    const std::optional<gp_XYZ> way = spine ? wayTo(other.surface, *spine) : std::nullopt;
    if (!way || radius < Precision::Confusion() || way->Modulus() < radius / 2 || way->Modulus() > radius)
      return {};
    point = *spine + way->Normalized() * ((radius + way->Modulus()) / 2);
  }
  if (!(point.Modulus() < Precision::Infinite()))
    return {};
  // The faces may end before that point, so move it into the box that both have in common.
  gp_XYZ near = point;
  for (int i = 1; i <= 3; ++i)
  {
    const double low = box.low.Coord(i), high = box.high.Coord(i), margin = 0.06 * (high - low);
    near.SetCoord(i, std::clamp(point.Coord(i), low + margin, high - margin));
  }
  return (near - point).Modulus() > radius ? std::nullopt : std::optional<gp_XYZ>(near);
}

}   // namespace

bool isSheetCutWrongly(Combine operation, const TopoDS_Shape& sheet, const TopoDS_Shape& solid,
                       const TopoDS_Shape& result, BRepTools_History& history, double slack)
{
  constexpr size_t kMostFaces = 20, kPlaces = 12;
  constexpr double kSteps[] = {0.819, 0.671, 0.549};
  const Box ofSolid(boxOf(solid));
  std::vector<Side> sides;
  for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
    sides.emplace_back(face);
  std::vector<TopoDS_Face> near;
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    if (Box(boxOf(face)).meets(ofSolid))
      near.push_back(TopoDS::Face(face));
  const PointClassifier classifier(solid);
  const TopTools_MapOfShape left = mapOf(entitiesOf(result, TopAbs_FACE));
  for (size_t i = 0; i < near.size(); i += 1 + near.size() / kMostFaces)
  {
    const FacePatch face(near[i]);
    if (face.surface().GetType() > GeomAbs_Torus)
      continue;   // the foot of a point on any other surface is not found for certain
    // If the sheet lies on a face of the solid, a piece may have the surface of that face.
    std::deque<FacePatch> pieces;
    TopTools_ListOfShape heirs = history.Modified(near[i]);
    heirs.Append(near[i]);
    for (const TopoDS_Shape& heir : heirs)
      if (left.Contains(heir))
        pieces.emplace_back(TopoDS::Face(heir));
    const auto isWrongAt = [&](const gp_Pnt2d& at) {
      const gp_Pnt point = face.surface().Value(at.X(), at.Y());
      const TopAbs_State state = classifier.classify(point);
      const bool isLeft = std::any_of(pieces.begin(), pieces.end(), [&](const FacePatch& piece) {
        const std::optional<gp_Pnt2d> there = piece.foot(point);
        return there && piece.contains(*there);
      });
      return face.contains(at) && state != TopAbs_ON &&
             isLeft != ((state == TopAbs_IN) == (operation == Combine::intersect));
    };
    // Test points all over the part that may be cut, and where a round face of the solid just bulges through the sheet.
    const Side own(near[i]);
    std::vector<gp_XYZ> places;
    for (const Side& side : sides)
      if (side.box.meets(own.box))
        if (const std::optional<gp_XYZ> bulge = bulgeThrough(side, own))
          places.push_back(*bulge);
    // Pick a few of them evenly, so that large bodies do not cost more.
    for (size_t k = 0; k < kPlaces && places.size() > kPlaces; ++k)
      places[k] = places[k * places.size() / kPlaces];
    places.resize(std::min(places.size(), kPlaces));
    const Box box = common(own.box, ofSolid);
    for (size_t k = 0; k < kPlaces; ++k)
    {
      gp_XYZ place;
      for (int c = 1; c <= 3; ++c)
        place.SetCoord(c, box.low.Coord(c) +
                            std::fmod(0.48 + double(k) * kSteps[c - 1], 1) * (box.high.Coord(c) - box.low.Coord(c)));
      places.push_back(place);
    }
    for (const gp_XYZ& place : places)
    {
      const std::optional<gp_Pnt2d> foot = face.foot(place);
      if (!foot || !isWrongAt(*foot))
        continue;
      // Close to a border a point may be classified either way, so four points around it have to be wrong as well.
      const auto [point, du, dv] = tangentPlaneAt(face.surface(), *foot);
      const double u = slack / std::max(du.Magnitude(), slack), v = slack / std::max(dv.Magnitude(), slack);
      if (isWrongAt({foot->X() + u, foot->Y() + v}) && isWrongAt({foot->X() - u, foot->Y() - v}) &&
          isWrongAt({foot->X() + u, foot->Y() - v}) && isWrongAt({foot->X() - u, foot->Y() + v}))
        return true;
    }
  }
  return false;
}

}   // namespace kel
