#include "removal.h"

#include "../shape/edgeSides.h"
#include "cleanBeside.h"
#include "collisions.h"
#include "descent.h"
#include "flatJoin.h"
#include "gaps.h"
#include "rebuild.h"
#include "resurface.h"

#include "../alarm.h"
#include "../budget.h"
#include "../planar.h"
#include "../shape/cleaning.h"
#include "../shape/copied.h"
#include "../shape/edgeJoin.h"
#include "../shape/pieceJoin.h"
#include "../shape/places.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"

#include <BOPAlgo_RemoveFeatures.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <Message_ProgressScope.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>

namespace kel {

namespace {

// The engine's removal of features without its last step, which joins what it has divided on the way: on some bodies
// that never ends. What is left to join is done here with more care.
class Removal : public BOPAlgo_RemoveFeatures
{
public:
  void Perform(const Message_ProgressRange& range) override
  {
    Message_ProgressScope steps(range, "", 3);
    myHistory = new BRepTools_History;
    CheckData();
    if (!HasErrors())
      PrepareFeatures(steps.Next());
    if (!HasErrors())
      RemoveFeatures(steps.Next());
    if (!HasErrors())
      UpdateHistory(steps.Next());
    if (!HasErrors())
      PostTreat();
  }
};

// A hole or boss whose borders are whole loops inside other faces: without the loops those faces close over it.
Outcome withoutLoops(const TopoDS_Shape& body, const Shapes& faces)
{
  const TopTools_MapOfShape removed = mapOf(faces), borders = mapOf(entitiesOf(compoundOf(faces), TopAbs_EDGE));
  const BRep_Builder builder;
  Rebuild rebuild(body);
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    if (removed.Contains(face))
    {
      rebuild.exchangeFace(face, {});
      continue;
    }
    const TopoDS_Shape outline = BRepTools::OuterWire(TopoDS::Face(face));
    TopoDS_Shape whole = face.Oriented(TopAbs_FORWARD).EmptyCopied();
    bool isChanged = false;
    for (TopoDS_Iterator wire(face.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next())
    {
      const Shapes edges = entitiesOf(wire.Value(), TopAbs_EDGE);
      const auto gone =
        std::count_if(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) { return borders.Contains(edge); });
      if (gone == 0)
        builder.Add(whole, wire.Value());
      else if (size_t(gone) < edges.size() || wire.Value().IsSame(outline))
        return failure("the faces around cannot close the gap");
      isChanged |= gone > 0;
    }
    if (isChanged)
      rebuild.exchangeFace(face, {whole.Oriented(face.Orientation())});
  }
  return rebuild.build();
}

// Faces that were one before the feature came, as the two walls of a bore, have met and are one again.
Outcome joinedWhereTheyMet(const TopoDS_Shape& body, Outcome result)
{
  const TopTools_MapOfShape oldEdges = mapOf(heirsOfAll(result.history, entitiesOf(body, TopAbs_EDGE)));
  const FacesAtEdges facesAt = facesAtEdges(result.shape);
  Shapes seams;
  for (int i = 1; i <= facesAt.Extent(); i++)
    if (const TopTools_ListOfShape& both = facesAt(i);
        both.Extent() == 2 && !oldEdges.Contains(facesAt.FindKey(i)) &&
        lieOnOneSurface(TopoDS::Face(both.First()), TopoDS::Face(both.Last())))
      seams.push_back(facesAt.FindKey(i));
  if (seams.empty())
    return result;
  Outcome whole = joinOver(result.shape, seams);
  return then(std::move(result), std::move(whole));
}

// Extended surfaces also meet beyond the solid, and may bound what was outside.
bool isTurnedOver(const TopoDS_Shape& old, const TopoDS_Shape& now)
{
  const std::optional<FacePoint> place = innerPoint(TopoDS::Face(now));
  const std::optional<gp_Dir> before = place ? normalAt(TopoDS::Face(old), place->point) : std::nullopt;
  return before && before->Dot(place->normal) < 0;
}

// Joins the pieces of each old face that hang together. The borders between old faces stay.
Outcome withFacesWhole(const TopoDS_Shape& body, const TopTools_DataMapOfShapeShape& origins)
{
  std::vector<Shapes> flat, bent;
  for (Shapes& pieces : facesInOne(body, [&](const TopoDS_Edge&, const TopoDS_Face&one, const TopoDS_Face&other) {
         return origins.Find(one).IsSame(origins.Find(other));
       }))
    (planeOf(TopoDS::Face(pieces[0])) ? flat : bent).push_back(std::move(pieces));

  Outcome result;
  result.shape = body;
  const auto take = [&](Outcome joined) {
    if (joined.status == Velt::Ok)
      result = then(std::move(result), std::move(joined));
  };
  if (!flat.empty())
    take(accept(joinFlatFaces(body, flat), {body}));
  for (const Shapes& group : bent)
    take(joinPieces(result.shape, group));
  return result;
}

Outcome byEngine(const TopoDS_Shape& body, const Shapes& faces)
{
  Removal engine;
  engine.SetShape(body);
  engine.AddFacesToRemove(listOf(faces));
  {
    // It asks between its steps only, and may look for the crossing of two extended faces without end.
    const Handle(Patience) patience = new Patience(faces.size());
    const Alarm alarm(faces.size());
    engine.Perform(patience->Start());
  }
  // What it cannot close it leaves as it was, with a warning.
  if (engine.HasErrors() || engine.HasWarnings() || engine.Shape().IsNull())
    return failure("the faces around cannot close the gap");
  Outcome result;
  result.shape = bodyForm(engine.Shape());
  result.history = engine.History();
  result = accept(std::move(result), {body});
  if (result.status != Velt::Ok)
    return result;

  // Faces that were extended may have come out in pieces. Others than the old ones have no reason to be there: then the
  // engine has closed the gap with something else. Nor may it take away more than it was told.
  TopTools_DataMapOfShapeShape origins;
  const TopTools_MapOfShape after = mapOf(entitiesOf(result.shape, TopAbs_FACE)), removed = mapOf(faces);
  for (const TopoDS_Shape& old : entitiesOf(body, TopAbs_FACE))
  {
    for (const TopoDS_Shape& face : heirsOf(result.history, old))
      origins.Bind(face, old);
    if (!removed.Contains(old) && heirsAmong(after, result.history, old).empty())
      return failure("another face would go as well");
  }
  for (const TopoDS_Shape& face : entitiesOf(result.shape, TopAbs_FACE))
    if (const TopoDS_Shape* old = origins.Seek(face); !old || (!face.IsSame(*old) && isTurnedOver(*old, face)))
      return failure("the faces around cannot close the gap");
  Outcome joined = withFacesWhole(result.shape, origins);
  result = then(std::move(result), std::move(joined));

  // Edges that ended at a removed face now go on beyond its corners, and the engine has divided some on the way.
  TopTools_MapOfShape corners, keep;
  for (const TopoDS_Shape& face : faces)
    for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
      corners.Add(vertex);
  for (const TopoDS_Shape& vertex : entitiesOf(body, TopAbs_VERTEX))
    if (!corners.Contains(vertex))
      for (const TopoDS_Shape& now : heirsOf(result.history, vertex))
        keep.Add(now);
  Outcome straightened = joinEdges(result.shape, keep);
  result = then(std::move(result), std::move(straightened));
  return joinedWhereTheyMet(body, std::move(result));
}

// The engine writes into the edges that it extends.
Outcome byEngineOnCopy(const TopoDS_Shape& body, const Shapes& faces)
{
  Outcome copy = copied(body, true);
  Outcome removed = byEngine(copy.shape, heirsOfAll(copy.history, faces));
  return then(std::move(copy), std::move(removed));
}

}   // namespace

Outcome removeFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  if (faces.empty())
    return failure("no face to remove", Velt::InvalidInput);
  const Shapes left = without(entitiesOf(body, TopAbs_FACE), faces);
  if (left.empty())
    return failure("nothing would be left", Velt::InvalidInput);
  if (kindOf(body) == BodyKind::solid && !mayClose(body, faces))
    return failure("the faces around cannot close the gap");
  if (kindOf(body) != BodyKind::sheet)
    // Fillets that collapse do so in a fiftieth of the time that the engine takes to remove them.
    return tryWays({{"loops left out", [&] { return withoutLoops(body, faces); }},
                    {"strips collapsed", [&] { return collapse(body, faces); }},
                    {"shrunk to corners", [&] { return shrink(body, faces); }},
                    {"removed by the engine", [&] { return byEngineOnCopy(body, faces); }}},
                   soundEdit(body));

  Outcome result;
  result.shape = bodyForm(compoundOf(shellsOf(left)));
  return result;
}

}   // namespace kel
