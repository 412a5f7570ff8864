#include "offsets.h"

#include "faceOffsetWays.h"
#include "faceOffsets.h"
#include "tolerances.h"

#include "../budget.h"
#include "../faceLoops.h"
#include "../magnifier.h"
#include "../rebuild/collisions.h"
#include "../rebuild/engineOffset.h"
#include "../rebuild/lengths.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/wires.h"
#include "../solid/sheets.h"
#include "../spans.h"
#include "../surf/patchwork.h"
#include "../surf/region.h"
#include "../surf/revolve.h"
#include "../surf/skin.h"
#include "../workpiece.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>
#include <utility>

namespace kel {

// True if a bounding box shows that no point inside keeps the distance from the skin: it would need twice the distance in every
// direction. A body may be too thin even if this is false.
static bool isThinner(const TopoDS_Shape& body, double distance)
{
  const Shapes solids = entitiesOf(body, TopAbs_SOLID);
  return std::all_of(solids.begin(), solids.end(), [&](const TopoDS_Shape& solid) {
    const Bnd_Box box = boxOf(solid);
    const gp_XYZ sides = box.CornerMax().XYZ() - box.CornerMin().XYZ();
    return std::min({sides.X(), sides.Y(), sides.Z()}) < 2 * distance;
  });
}

static bool hasFreeForms(const TopoDS_Shape& body)
{
  const Shapes faces = entitiesOf(body, TopAbs_FACE);
  return std::any_of(faces.begin(), faces.end(), [](const TopoDS_Shape& face) {
    return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() > GeomAbs_Torus;
  });
}

// True if a free edge of a sheet continues a fold in a straight line, as beside a flap. When the fold moves, such an edge cannot
// change its direction to follow it, so a step arises between them.
static bool goOnInFolds(const TopoDS_Shape& sheet)
{
  const EdgesAtVertices edgesAt = edgesAtVertices(sheet);
  const Shapes borders = bordersOf(sheet);
  return std::any_of(borders.begin(), borders.end(), [&](const TopoDS_Shape& border) {
    const Shapes corners = entitiesOf(border, TopAbs_VERTEX);
    return std::any_of(corners.begin(), corners.end(), [&](const TopoDS_Shape& corner) {
      const TopTools_ListOfShape& edges = edgesAt.FindFromKey(corner);
      const gp_Vec direction = tangentFromEnd(TopoDS::Edge(border), corner);
      return std::any_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) {
        return !contains(borders, edge) && !BRep_Tool::Degenerated(TopoDS::Edge(edge)) &&
               direction.IsOpposite(tangentFromEnd(TopoDS::Edge(edge), corner), kParallel);
      });
    });
  });
}

static bool hasFolds(const TopoDS_Shape& sheet)
{
  const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(sheet));
  return std::any_of(edges.begin(), edges.end(),
                     [](const EdgeWithFaces& edge) { return !meetSmoothly(edge.one, edge.other, edge.edge); });
}

namespace {
Outcome thickenInThisSize(const TopoDS_Shape& sheet, double thickness);
}

// Returns the offset sheet as the far side of the thickened one. There, a step may arise between a fold and a free edge that
// continues it.
static Outcome farSideOfWall(const TopoDS_Shape& sheet, double distance)
{
  const Outcome wall = thickenInThisSize(sheet, distance);
  if (wall.status != Velt::Ok)
    return wall;
  Outcome result;
  result.history = new BRepTools_History;
  const Shapes skin = entitiesOf(wall.shape, TopAbs_FACE);   // oriented out of the material
  Shapes faces;
  for (const Made& made : wall.made)
    if (made.role == Role::offset)
      for (const TopoDS_Shape& face : commonShapes(mapOf({made.what}), skin))
      {
        faces.push_back(distance < 0 ? face.Reversed() : face);
        result.history->AddModified(made.sources[0], faces.back());
      }
  const TopTools_MapOfShape edges = mapOf(entitiesOf(compoundOf(faces), TopAbs_EDGE));
  for (const Made& made : wall.made)
    if (made.role == Role::side && made.sources[0].ShapeType() == TopAbs_EDGE)
      for (const TopoDS_Shape& edge : commonShapes(edges, entitiesOf(made.what, TopAbs_EDGE)))
        result.history->AddModified(made.sources[0], edge);
  result.shape = bodyForm(compoundOf(shellsOf(faces)));
  return result;
}

Outcome offsetBody(const TopoDS_Shape& body, double distance)
{
  if (!isDistance(distance))
    return failure("the distance makes no sense", Velt::InvalidInput);
  const BodyKind kind = kindOf(body);
  if (kind != BodyKind::solid && kind != BodyKind::sheet)
    return failure("only solids and sheets have an offset", Velt::NotApplicable);
  return runInOwnPose(body, {}, [&](const Workpiece& piece) {
    if (kind == BodyKind::solid && isThinner(piece.body, -piece.length(distance)))
      return failure("the body is too thin for that");
    if (bordersOf(piece.body).empty())   // offsetAllFaces itself tries to move patches together
      return offsetAllFaces(piece.body, piece.length(distance));
    const auto byFaces = [&] {
      Outcome moved = offsetAllFaces(piece.body, piece.length(distance));
      return moved.status == Velt::Ok ? restoreOpenings(piece.body, std::move(moved), piece.length(distance)) : moved;
    };
    const auto together = [&] { return offsetSmoothBody(piece.body, piece.length(distance)); };
    const auto leaning = [&] {
      return hasFreeForms(piece.body) || goOnInFolds(piece.body)
               ? internalFailure("the borders cannot lean")
               : offsetAllFaces(piece.body, piece.length(distance), {}, FreeBorders::meetCorners);
    };
    const auto breakingOff = [&] {
      return hasFolds(piece.body) ? farSideOfWall(piece.body, piece.length(distance))
                                  : internalFailure("the sheet has no fold");
    };
    return tryWays({{"by faces", byFaces},
                    {"patches together", together},
                    {"borders that meet", leaning},
                    {"borders that break off", breakingOff}});
  });
}

Outcome offsetSheet(const TopoDS_Shape& sheet, double distance)
{
  Outcome moved = offsetBody(sheet, distance);
  if (moved.status != Velt::Ok)
    return moved;
  Outcome result;
  result.shape = moved.shape;
  const auto take = [&](const TopoDS_Shape& entity) {
    uint32_t part = 0;
    for (const TopoDS_Shape& now : heirsOf(moved.history, entity))
      result.made.push_back({now, Role::offset, 0, part++, {entity}});
  };
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    take(face);
  const FacesAtEdges faces = facesAtEdges(sheet);
  for (int i = 1; i <= faces.Extent(); ++i)
    if (faces(i).Extent() == 1)
      take(faces.FindKey(i));
  return result;
}

namespace {

// Returns the side face between an edge and its offset copy: a flat one between closed curves in one plane, otherwise a ruled one.
TopoDS_Face wallOver(const TopoDS_Shape& edge, const TopoDS_Shape& moved)
{
  const TopoDS_Edge from = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)),
                    to = TopoDS::Edge(moved.Oriented(TopAbs_FORWARD));
  if (BRep_Tool::IsClosed(from) && BRep_Tool::IsClosed(to))
  {
    const Outcome ring = regionOf({BRepBuilderAPI_MakeWire(from), BRepBuilderAPI_MakeWire(to)});
    const Shapes faces = ring.status == Velt::Ok ? entitiesOf(ring.shape, TopAbs_FACE) : Shapes();
    if (faces.size() == 1)
      return TopoDS::Face(faces[0]);
  }
  return patchworkOf({ruledSurfaces(ribbonOf({curveAlong(from), curveAlong(to)}))}).faces[0][0];
}

// Returns the offset sheet. Its faces and the side faces between both sheets are listed as made.
Outcome skinAndWalls(const TopoDS_Shape& sheet, const Outcome& moved)
{
  if (moved.status != Velt::Ok)
    return moved;
  Outcome result;
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    for (const TopoDS_Shape& now : heirsOf(moved.history, face))
      result.made.push_back({now, Role::offset, 0, 0, {face}});
  for (const TopoDS_Shape& edge : bordersOf(sheet))
  {
    const Shapes now = heirsOf(moved.history, edge);
    if (now.size() != 1)
      return failure("a border falls apart at this thickness");
    result.made.push_back({wallOver(edge, now[0]), Role::side, 0, 0, {edge}});
  }
  result.shape = moved.shape;
  return result;
}

// Sews the sheet, its offset copy and the side faces into a solid.
Outcome sewnTogether(const TopoDS_Shape& sheet, Outcome result)
{
  BRepBuilderAPI_Sewing sewing(std::max(kJoinGap, 2 * largestTolerance(result.shape)));
  sewing.Add(sheet);
  for (const Made& made : result.made)
    sewing.Add(made.what);
  sewing.Perform();
  for (Made& made : result.made)
    made.what = sewing.Modified(made.what);
  result.history = historyOfSewing(sheet, sewing);
  // If the sheet is closed, it is one shell of the solid, and its offset copy is the other.
  std::vector<std::pair<double, TopoDS_Shape>> solids;   // with their volumes
  for (const TopoDS_Shape& shell : shellsOf(entitiesOf(sewing.SewedShape(), TopAbs_FACE)))
  {
    const TopoDS_Shape solid = BRepBuilderAPI_MakeSolid(TopoDS::Shell(shell)).Shape();
    const double volume = volumeOf(solid);
    solids.emplace_back(std::abs(volume), volume < 0 ? solid.Reversed() : solid);
  }
  if (solids.empty() || solids.size() > 2)
    return failure("the walls do not close");
  if (solids.size() == 2)
  {
    if (solids[0].first < solids[1].first)
      std::swap(solids[0], solids[1]);
    BRep_Builder().Add(solids[0].second, TopoDS_Iterator(solids[1].second.Reversed()).Value());
  }
  result.shape = bodyForm(solids[0].second);
  return result;
}

// True if faces meet at an angle that vanishes towards one end of their edge, as in a loft from a square to a circle. Once offset
// they are almost tangent there, and the engine may search for their intersection without end.
bool haveCornersThatRunOut(const TopoDS_Shape& sheet)
{
  const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(sheet));
  return std::any_of(edges.begin(), edges.end(), [](const EdgeWithFaces& edge) {
    const auto isSmoothAt = [&](double share) {
      const auto one = sideAt(edge.one, edge.edge, share), other = sideAt(edge.other, edge.edge, share);
      return one && other && one->normal.Angle(other->normal) < kPatchKink;
    };
    return isSmoothAt(0) != isSmoothAt(1);
  });
}

// True if the loop of a flat face runs along an edge twice, there and back. The engine leaves such a cut in the side face over a
// closed edge, and some operations then treat the face as open.
bool isCutOpen(const TopoDS_Shape& face)
{
  size_t uses = 0;
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
    ++uses;
  return uses > entitiesOf(face, TopAbs_EDGE).size() &&
         BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_Plane;
}

Outcome thickenInThisSize(const TopoDS_Shape& sheet, double thickness)
{
  if (!swallowedFaces(sheet, thickness).empty())
    return failure("the sheet bends too tightly for this thickness");
  const auto thickenByEngine = [&] {
    if (bordersOf(sheet).empty())
      return internalFailure("the sheet is closed");   // the engine would mistake it for a solid
    if (haveCornersThatRunOut(sheet))
      return internalFailure("walls meet at angles that run out");
    Outcome solid = thickenSkin(sheet, thickness);
    if (solid.status == Velt::Ok && kindOf(solid.shape) != BodyKind::solid)
      return internalFailure("the walls do not close");
    for (const Made& made : solid.made)
    {
      if (isCutOpen(made.what))
        return internalFailure("a wall is cut open");
      visibleLoopsOf(TopoDS::Face(made.what));   // throws if the engine left a gap in a side face beside a seam
    }
    return solid;
  };
  const auto withSkin = [&](FreeBorders borders) {
    return solidBetweenSkins(sheet, offsetAllFaces(sheet, thickness, {}, borders));
  };
  constexpr double kLoose = 0.05;   // largest gap, as a share of the thickness
  const double allowed = std::max(kLoose * std::abs(thickness), toleranceAllowedBy(sheet));
  const Check sound = editCheck(sheet);
  const auto check = [&](Outcome made) {
    Outcome solid = sound(std::move(made));
    if (solid.status == Velt::Ok && largestTolerance(solid.shape) > allowed)
      return internalFailure("edges or vertices lie too far from their faces");
    return solid.status == Velt::Ok && !isAtDistance(solid.shape, sheet, thickness)
             ? failure("the sheet would run into itself")
             : solid;
  };
  const auto leaning = [&] {
    return !hasFreeForms(sheet) && goOnInFolds(sheet) ? internalFailure("the borders cannot lean")
                                                      : withSkin(FreeBorders::meetCorners);
  };
  const std::vector<Way> ways = {{"turned anew", [&] { return thickenRevolved(sheet, thickness); }},
                                 {"by the engine", thickenByEngine},
                                 {"walls over the borders", [&] { return withSkin(FreeBorders::keepPlace); }},
                                 {"cells", [&] { return thickenByCells(sheet, thickness); }},
                                 {"leaning walls", leaning}};
  // This needs no check of the distance: offsetSmoothBody has made one.
  const auto together = [&] { return sound(solidBetweenSkins(sheet, offsetSmoothBody(sheet, thickness))); };
  return tryWays({{"by faces", [&] { return tryWays(ways, check); }}, {"patches together", together}});
}

// True if one solid lies in the material of another without touching its faces.
bool lieInEachOther(const Shapes& solids)
{
  return std::any_of(solids.begin(), solids.end(), [&](const TopoDS_Shape& solid) {
    const PointClassifier material(solid);
    const Bnd_Box box = boxOf(solid);
    const auto isWithin = [&](const TopoDS_Shape& skin) {
      return mayLieWithin(skin, box) &&
             material.classify(BRep_Tool::Pnt(TopoDS::Vertex(entitiesOf(skin, TopAbs_VERTEX)[0]))) == TopAbs_IN;
    };
    return std::any_of(solids.begin(), solids.end(), [&](const TopoDS_Shape& other) {
      const Shapes skins = entitiesOf(other, TopAbs_SHELL);
      return !other.IsSame(solid) && std::any_of(skins.begin(), skins.end(), isWithin);
    });
  });
}

// Thickens each connected sheet into a solid of its own, such as the inner and the outer skin of a pipe.
Outcome thickenEach(const TopoDS_Shape& sheets, double thickness)
{
  Budget::ofOperation().allowFor(countSpansPassed(sheets), Budget::kStepsPerFace);
  Outcome result;
  result.history = new BRepTools_History;
  Shapes solids;
  for (const TopoDS_Shape& part : partsOf(sheets))
  {
    Outcome solid = thickenInThisSize(part, thickness);
    if (solid.status != Velt::Ok)
      return solid;
    solids.push_back(solid.shape);
    result.made.insert(result.made.end(), solid.made.begin(), solid.made.end());
    if (!solid.history.IsNull())
      result.history->Merge(solid.history);
  }
  result.shape = bodyForm(compoundOf(solids));
  return crossesItself(result.shape) || lieInEachOther(solids) ? failure("the sheet would run into itself") : result;
}

// Thickens several sheets together if possible: then a sheet that stands on another without a common edge, such as a rib on a wall,
// becomes one solid with it.
Outcome thickenAll(const TopoDS_Shape& sheets, double thickness)
{
  const auto together = [&] { return thickenInThisSize(sheets, thickness); };
  const auto each = [&] { return thickenEach(sheets, thickness); };
  return partsOf(sheets).size() == 1 ? together() : tryWays({{"together", together}, {"each by itself", each}});
}

}   // namespace

Outcome solidBetweenSkins(const TopoDS_Shape& sheet, const Outcome& moved)
{
  if (partsOf(sheet).size() != 1)
    return internalFailure("there are several sheets");
  Outcome skin = skinAndWalls(sheet, moved);
  return skin.status == Velt::Ok ? sewnTogether(sheet, std::move(skin)) : skin;
}

Outcome thickenSheet(const TopoDS_Shape& sheet, double thickness)
{
  if (!isDistance(thickness))
    return failure("the thickness makes no sense", Velt::InvalidInput);
  if (kindOf(sheet) != BodyKind::sheet)
    return failure("only sheets can be thickened", Velt::NotApplicable);
  return runInOwnPose(sheet, {}, [&](const Workpiece& piece) {
    const double here = piece.length(thickness);
    const Magnifier lens = Magnifier::forDetail(piece.body, std::abs(here));
    return lens.mapBack(thickenAll(lens(piece.body), here * lens.factor()));
  });
}

}   // namespace kel
