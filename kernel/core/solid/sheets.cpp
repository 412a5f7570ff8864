#include "sheets.h"

#include "attempts.h"
#include "budget.h"
#include "planar.h"
#include "relocation.h"

#include "../alarm.h"
#include "../boolean/bodyIntersection.h"
#include "../boolean/healing.h"
#include "../join/pieceJoin.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../tolerances.h"

#include <BOPAlgo_MakerVolume.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Plane.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Solid.hxx>

#include <algorithm>

namespace kel {

namespace {

// Returns in which direction the boundary of a face uses an edge: 1 or -1, or 0 if it uses the edge both ways.
int senseOf(const TopoDS_Shape& face, const TopoDS_Shape& edge)
{
  int sense = 0;
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
    if (walk.Current().IsSame(edge))
      sense += (walk.Current().Orientation() == TopAbs_FORWARD) - (walk.Current().Orientation() == TopAbs_REVERSED);
  return sense;
}

bool isClosed(const TopoDS_Shape& sheet)
{
  TopTools_MapOfShape open;   // edges that are used an odd number of times
  for (const TopoDS_Shape& face : entitiesOf(sheet, TopAbs_FACE))
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
      if (!BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())) && !open.Add(edge.Current()))
        open.Remove(edge.Current());
  return open.IsEmpty() && hasEntities(sheet, TopAbs_FACE);
}

struct Skin
{
  TopoDS_Shape shell;
  TopoDS_Solid solid;   // without its voids
  int depth = 0;        // number of skins around it
  int around = -1;      // index of the closest of them
  double volume = 0;
};

// Returns every shell of a closed sheet as a solid of its own, oriented outwards.
std::vector<Skin> skinsWithin(const TopoDS_Shape& sheet)
{
  std::vector<Skin> skins;
  const auto shells = shellsOf(entitiesOf(sheet, TopAbs_FACE));
  for (const TopoDS_Shape& shell : shells)
  {
    Skin skin;
    skin.shell = hasPositiveVolume(shell) ? shell : shell.Reversed();
    skin.volume = shells.size() > 1 ? std::abs(volumeOf(shell)) : 0;
    skin.solid = BRepBuilderAPI_MakeSolid(TopoDS::Shell(skin.shell));
    skins.push_back(skin);
  }
  // A skin is inside another when a point of it is; closed skins do not cross.
  if (skins.size() > 1)
    for (size_t outer = 0; outer < skins.size(); ++outer)
    {
      const PointClassifier classifier(skins[outer].solid);
      for (size_t inner = 0; inner < skins.size(); ++inner)
      {
        if (skins[inner].volume >= skins[outer].volume)
          continue;
        const TopExp_Explorer face(skins[inner].shell, TopAbs_FACE);
        const auto place = innerPoint(TopoDS::Face(face.Current()));
        if (!place || classifier.classify(place->point) != TopAbs_IN)
          continue;
        ++skins[inner].depth;
        if (skins[inner].around < 0 || skins[skins[inner].around].volume > skins[outer].volume)
          skins[inner].around = int(outer);
      }
    }
  return skins;
}

}   // namespace

Outcome orientFaces(const TopoDS_Shape& sheet)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(sheet, TopAbs_FACE);
  TopTools_DataMapOfShapeInteger places;
  for (size_t i = 0; i < faces.size(); ++i)
    places.Bind(faces[i], int(i));
  const FacesAtEdges facesAt = facesAtEdges(sheet);

  std::vector<int> turn(faces.size(), 0);   // 1 stays, -1 turns, 0 not reached yet
  std::vector<int> reached;
  for (size_t start = 0; start < faces.size(); ++start)
  {
    if (turn[start])
      continue;
    turn[start] = 1;
    reached.push_back(int(start));
    while (!reached.empty())
    {
      const int place = reached.back();
      reached.pop_back();
      for (TopExp_Explorer edge(faces[place], TopAbs_EDGE); edge.More(); edge.Next())
      {
        const TopTools_ListOfShape& beside = facesAt.FindFromKey(edge.Current());
        if (beside.Extent() != 2 || beside.First().IsSame(beside.Last()))
          continue;   // a border, a seam, or a place where sheets branch
        const int other = places.Find(beside.First().IsSame(faces[place]) ? beside.Last() : beside.First());
        const int senses = senseOf(faces[place], edge.Current()) * senseOf(faces[other], edge.Current());
        if (senses == 0)
          continue;
        const int wanted = -turn[place] * senses;
        if (turn[other] == 0)
        {
          turn[other] = wanted;
          reached.push_back(other);
        }
        else if (turn[other] != wanted)
          return failure("the sheet has only one side");
      }
    }
  }

  std::vector<TopoDS_Shape> turned;
  for (size_t i = 0; i < faces.size(); ++i)
    turned.push_back(turn[i] < 0 ? faces[i].Reversed() : faces[i]);
  return sameEntities(bodyForm(compoundOf(turned)));
}

Outcome orientedOnPlane(const gp_Pln& plane, const TopoDS_Shape& sheet)
{
  const BRep_Builder builder;
  const Handle(Geom_Plane) surface = new Geom_Plane(plane);
  const double near = kSamePlace * std::max(1.0, sizeOf(sheet));
  const Handle(BRepTools_History) history = new BRepTools_History;
  std::vector<TopoDS_Shape> faces;
  for (const TopoDS_Shape& old : entitiesOf(sheet, TopAbs_FACE))
  {
    // The wires of a face are oriented by the normal of its surface, not by that of the face.
    const TopoDS_Face forward = TopoDS::Face(old.Oriented(TopAbs_FORWARD));
    const std::optional<gp_Pln> own = planeOf(forward);
    const TopExp_Explorer vertex(old, TopAbs_VERTEX);
    if (!own || !own->Axis().IsParallel(plane.Axis(), kParallel) ||
        (vertex.More() && plane.Distance(BRep_Tool::Pnt(TopoDS::Vertex(vertex.Current()))) > near))
      return failure("the regions lie in different planes", Velt::NotApplicable);
    const bool opposite = own->Axis().Direction() * plane.Axis().Direction() < 0;
    TopoDS_Face face;
    builder.MakeFace(face, surface, BRep_Tool::Tolerance(forward));
    for (TopoDS_Iterator wire(forward); wire.More(); wire.Next())
      builder.Add(face, opposite ? wire.Value().Reversed() : wire.Value());
    faces.push_back(face);
    history->AddModified(old, face);
  }
  return sameEntities(bodyForm(compoundOf(faces)), history);
}

Handle(BRepTools_History) historyOfSewing(const TopoDS_Shape& input, const BRepBuilderAPI_Sewing& engine)
{
  Handle(BRepTools_History) history = new BRepTools_History;
  TopTools_IndexedMapOfShape left;
  TopExp::MapShapes(engine.SewedShape(), left);
  for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& old : entitiesOf(input, kind))
    {
      TopoDS_Shape now = kind == TopAbs_FACE ? engine.Modified(old) : engine.ModifiedSubShape(old);
      if (!now.IsNull() && !left.Contains(now))   // a face may change again when its neighbours do
        now = engine.ModifiedSubShape(now);
      if (!now.IsNull() && !now.IsSame(old) && now.ShapeType() == kind)
        history->AddModified(old, now);
    }
  return history;
}

Outcome sew(const TopoDS_Shape& sheets, double distance)
{
  // Sewing writes into what it is given.
  Outcome copy = copied(sheets);

  BRepBuilderAPI_Sewing engine(distance);
  engine.Add(copy.shape);
  engine.Perform();
  Outcome sewn(bodyForm(engine.SewedShape()), historyOfSewing(copy.shape, engine));
  return acceptIfSound(then(std::move(copy), std::move(sewn)));
}

// Sews the sheet if it is open, orients its shells outwards and sorts them: a shell inside an odd number of others is a
// void of the smallest one around it.
Outcome solidOf(const TopoDS_Shape& sheet)
{
  if (!isClosed(sheet))
  {
    Outcome sewn = sew(sheet, std::max(10 * Precision::Confusion(), kSamePlace * sizeOf(sheet)));
    if (sewn.status != Velt::Ok || !isClosed(sewn.shape))
      return failure("the sheet does not close", Velt::NotApplicable);
    Outcome solid = solidOf(sewn.shape);
    return then(std::move(sewn), std::move(solid));
  }

  const Outcome oriented = orientFaces(sheet);
  if (oriented.status != Velt::Ok)
    return oriented;
  std::vector<Skin> skins = skinsWithin(oriented.shape);
  const BRep_Builder builder;
  for (const Skin& skin : skins)
    if (skin.depth % 2 == 1)
      builder.Add(skins[skin.around].solid, skin.shell.Reversed());
  std::vector<TopoDS_Shape> solids;
  for (const Skin& skin : skins)
    if (skin.depth % 2 == 0)
      solids.push_back(skin.solid);

  return acceptIfSound(sameEntities(bodyForm(compoundOf(solids))), {sheet});
}

Outcome sheetOf(const TopoDS_Shape& body)
{
  return sameEntities(bodyForm(compoundOf(entitiesOf(body, TopAbs_FACE))));
}

Outcome cellsBetween(const std::vector<TopoDS_Shape>& sheets)
{
  const Handle(StepLimit) stepLimit = new StepLimit(sheets.size());
  const BodyIntersection filler(sheets, stepLimit->Start());
  if (filler.HasErrors())
    return failure("the sheets could not be intersected");
  BOPAlgo_MakerVolume engine;
  engine.SetArguments(listOf(sheets));
  engine.SetIntersect(true);
  engine.SetAvoidInternalShapes(true);   // ends of sheets within a cell do not divide it
  {
    // The engine may go round the boundary of a face without end.
    const Alarm alarm(entitiesOf(compoundOf(sheets), TopAbs_FACE).size());
    engine.PerformWithFiller(filler);
  }
  if (engine.HasErrors())
    return failure("the sheets could not be intersected");
  Outcome result(compoundOf(entitiesOf(engine.Shape(), TopAbs_SOLID)), new BRepTools_History(listOf(sheets), engine));
  // Remove edges that a sheet has left in the faces of a cell in which it ends.
  removeContactEdges(result.shape, sheets, *result.history);
  return result;
}

static Outcome united(const std::vector<TopoDS_Shape>& cells)
{
  const TopoDS_Shape all = compoundOf(cells);
  if (cells.empty())
    return sameEntities(all);
  // Faces between cells occur twice and are dropped. The others are the skin of the union.
  TopTools_MapOfShape skin;
  for (TopExp_Explorer face(all, TopAbs_FACE); face.More(); face.Next())
    if (!skin.Add(face.Current()))
      skin.Remove(face.Current());
  std::vector<TopoDS_Shape> faces;
  for (const TopoDS_Shape& face : entitiesOf(all, TopAbs_FACE))
    if (skin.Contains(face))
      faces.push_back(face);
  return solidOf(compoundOf(faces));
}

Outcome unitedCells(const std::vector<TopoDS_Shape>& sheets, const std::function<bool(const TopoDS_Shape&)>& belongs)
{
  Outcome cells = cellsBetween(sheets);
  if (cells.status != Velt::Ok)
    return internalFailure(cells.why);
  std::vector<TopoDS_Shape> chosen;
  for (const TopoDS_Shape& cell : entitiesOf(cells.shape, TopAbs_SOLID))
  {
    if (Budget::ofOperation().isSpent())
      return outOfTimeFailure();
    if (belongs(cell))
      chosen.push_back(cell);
  }
  Outcome body = united(chosen);
  return body.status == Velt::Ok ? then(std::move(cells), std::move(body)) : internalFailure(body.why);
}

// Returns the solids that the sheets enclose if they meet at their edges all around, and nowhere else. A solid inside
// another one adds nothing.
static Outcome skinsOf(const std::vector<TopoDS_Shape>& sheets)
{
  Outcome solids = solidOf(compoundOf(sheets));
  if (solids.status != Velt::Ok)
    return solids;
  if (crossesItself(solids.shape))
    return internalFailure("the sheets also meet elsewhere");
  std::vector<TopoDS_Shape> outermost;
  const std::vector<Skin> skins = skinsWithin(solids.shape);
  for (const Skin& skin : skins)
    if (skin.depth == 0)
      outermost.push_back(skin.solid);
  return outermost.size() == skins.size() ? solids
                                          : then(std::move(solids), sameEntities(bodyForm(compoundOf(outermost))));
}

static Outcome unitedBetween(const std::vector<TopoDS_Shape>& sheets)
{
  Outcome cells = cellsBetween(sheets);
  if (cells.status != Velt::Ok)
    return cells;
  Outcome whole = united(entitiesOf(cells.shape, TopAbs_SOLID));
  whole = then(std::move(cells), std::move(whole));
  if (whole.status != Velt::Ok)
    return whole;
  // Sheets that extend into the volume have divided others. Join these again, except along edges that the sheets had
  // before.
  const TopTools_MapOfShape drawn = withHeirs(entitiesOf(compoundOf(sheets), TopAbs_EDGE), whole);
  Outcome joined = joinFacesOnOneSurface(whole.shape, drawn);
  return joined.status == Velt::Ok ? then(std::move(whole), std::move(joined)) : whole;
}

// Sews sheets that miss each other by little compared with the narrowest face.
static Outcome skinsAcrossGaps(const std::vector<TopoDS_Shape>& sheets)
{
  constexpr double kWidestGap = 0.1;   // relative to the width of a face
  const TopoDS_Shape all = compoundOf(sheets);
  double gap = kBorderShare * sizeOf(all);
  for (const TopoDS_Shape& face : entitiesOf(all, TopAbs_FACE))
    gap = std::min(gap, kWidestGap * roughAreaOf(face) / sizeOf(face));
  Outcome sewn = sew(all, gap);
  if (sewn.status != Velt::Ok || !isClosed(sewn.shape))
    return internalFailure("the sheets do not close");
  Outcome solids = skinsOf({sewn.shape});
  if (solids.status == Velt::Ok && volumeOf(solids.shape) < gap * areaOf(solids.shape))
    return internalFailure("only the two sides of a thin plate were sewn together");
  return then(std::move(sewn), std::move(solids));
}

Outcome enclosedVolume(const std::vector<TopoDS_Shape>& sheets)
{
  Outcome volume =
    tryWays({{"skins", [&] { return skinsOf(sheets); }}, {"cells", [&] { return unitedBetween(sheets); }}});
  if (volume.status == Velt::Ok && hasEntities(volume.shape, TopAbs_SOLID))
    return volume;
  // Surfaces from other programs have wider gaps between them than ours. Try this last, because the ways above cut sheets exactly if
  // they overlap slightly.
  Outcome closed = tryWays({{"skins across gaps", [&] { return skinsAcrossGaps(sheets); }}});
  return closed.status == Velt::Ok ? closed : volume;
}

}   // namespace kel
