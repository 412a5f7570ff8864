#include "removal.h"

#include "attempts.h"
#include "cleanBeside.h"
#include "descent.h"
#include "edgeSides.h"
#include "patience.h"
#include "rebuild.h"

#include "../solid/cleaning.h"
#include "../solid/shapes.h"
#include "../solid/soundness.h"

#include <BOPAlgo_RemoveFeatures.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <Message_ProgressScope.hxx>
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
Outcome withoutLoops(const TopoDS_Shape& body, const TopTools_MapOfShape& removed)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const auto isBorder = [&](const TopoDS_Shape& edge) {
    const TopTools_ListOfShape& faces = facesAt.FindFromKey(edge);
    return std::any_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) { return removed.Contains(face); });
  };

  Rebuild rebuild(body);
  BRep_Builder builder;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    if (removed.Contains(face))
    {
      rebuild.exchangeFace(face, {});
      continue;
    }
    const TopoDS_Shape outline = BRepTools::OuterWire(TopoDS::Face(face));
    TopoDS_Shape whole = face.Oriented(TopAbs_FORWARD).EmptyCopied();
    bool changed = false;
    for (TopoDS_Iterator wire(face.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next())
    {
      const Shapes edges = entitiesOf(wire.Value(), TopAbs_EDGE);
      const auto borders = std::count_if(edges.begin(), edges.end(), isBorder);
      if (borders == 0)
        builder.Add(whole, wire.Value());
      else if (size_t(borders) != edges.size() || wire.Value().IsSame(outline))
        return failure("the faces around do not close the gap");
      else
        changed = true;
    }
    if (changed)
      rebuild.exchangeFace(face, {whole.Oriented(face.Orientation())});
  }
  return rebuild.build();
}

Outcome byEngine(const TopoDS_Shape& body, const Shapes& faces)
{
  Removal engine;
  engine.SetShape(body);
  engine.AddFacesToRemove(listOf(faces));
  const Handle(Patience) patience = Patience::forFaces(faces.size());
  engine.Perform(patience->Start());
  // What it cannot close it leaves as it was, with a warning.
  if (engine.HasErrors() || engine.HasWarnings() || engine.Shape().IsNull())
    return failure("the faces around do not close the gap");
  Outcome result;
  result.shape = bodyForm(engine.Shape());
  result.history = engine.History();
  result = accept(std::move(result), {body});
  if (result.status != Velt::Ok)
    return result;

  // Faces that were extended may have come out in pieces. Others than the old ones have no reason to be there: then the
  // engine has closed the gap with something else. Nor may it take away more than it was told.
  std::vector<TopoDS_Shape> pieces;
  TopTools_MapOfShape known;
  const TopTools_MapOfShape after = mapOf(entitiesOf(result.shape, TopAbs_FACE)), removed = mapOf(faces);
  for (const TopoDS_Shape& old : entitiesOf(body, TopAbs_FACE))
  {
    const std::vector<TopoDS_Shape> now = heirsOf(result.history, old);
    if (now.size() > 1)
      pieces.insert(pieces.end(), now.begin() + 1, now.end());
    for (const TopoDS_Shape& face : now)
      known.Add(face);
    if (!removed.Contains(old) &&
        std::none_of(now.begin(), now.end(), [&](const TopoDS_Shape& face) { return after.Contains(face); }))
      return failure("another face would go as well");
  }
  for (const TopoDS_Shape& face : entitiesOf(result.shape, TopAbs_FACE))
    if (!known.Contains(face))
      return failure("the faces around do not close the gap");
  Outcome joined = cleanBeside(result.shape, pieces);
  result = then(std::move(result), std::move(joined));

  // Edges that ended at a removed face now go on beyond its corners.
  TopTools_MapOfShape corners, keep;
  for (const TopoDS_Shape& face : faces)
    for (const TopoDS_Shape& vertex : entitiesOf(face, TopAbs_VERTEX))
      for (const TopoDS_Shape& now : heirsOf(result.history, vertex))
        corners.Add(now);
  for (const TopoDS_Shape& vertex : entitiesOf(result.shape, TopAbs_VERTEX))
    if (!corners.Contains(vertex))
      keep.Add(vertex);
  Outcome straightened = joinEdges(result.shape, keep);
  return then(std::move(result), std::move(straightened));
}

}   // namespace

Outcome removeFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  if (faces.empty())
    return failure("no face to remove", Velt::InvalidInput);
  TopTools_MapOfShape removed;
  for (const TopoDS_Shape& face : faces)
    removed.Add(face);
  if (kindOf(body) != BodyKind::sheet)
    return firstSound(body, {[&] { return withoutLoops(body, removed); }, [&] { return byEngine(body, faces); }});

  Shapes left;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (!removed.Contains(face))
      left.push_back(face);
  if (left.empty())
    return failure("nothing would be left", Velt::InvalidInput);
  Outcome result;
  result.shape = bodyForm(compoundOf(shellsOf(left)));
  return result;
}

}   // namespace kel
