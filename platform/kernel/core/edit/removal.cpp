#include "removal.h"

#include "cleanBeside.h"
#include "descent.h"

#include "../solid/cleaning.h"
#include "../solid/shapes.h"
#include "../solid/soundness.h"

#include <BOPAlgo_RemoveFeatures.hxx>
#include <TopTools_MapOfShape.hxx>

namespace kel {

namespace {

// The engine's removal of features without its last step, which joins what it has divided on the way: on some bodies
// that never ends. What is left to join is done here with more care.
class Removal : public BOPAlgo_RemoveFeatures
{
public:
  void Perform(const Message_ProgressRange&) override
  {
    myHistory = new BRepTools_History;
    CheckData();
    if (!HasErrors())
      PrepareFeatures({});
    if (!HasErrors())
      RemoveFeatures({});
    if (!HasErrors())
      UpdateHistory({});
    if (!HasErrors())
      PostTreat();
  }
};

}  // namespace

Outcome removeFaces(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  if (faces.empty())
    return failure("no face to remove", Velt::InvalidInput);

  Outcome result;
  TopTools_MapOfShape removed;
  for (const TopoDS_Shape& face : faces)
    removed.Add(face);
  if (kindOf(body) == BodyKind::sheet) {
    std::vector<TopoDS_Shape> left;
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      if (!removed.Contains(face))
        left.push_back(face);
    if (left.empty())
      return failure("nothing would be left", Velt::InvalidInput);
    result.shape = bodyForm(compoundOf(shellsOf(left)));
    return result;
  }

  Removal engine;
  engine.SetShape(body);
  engine.AddFacesToRemove(listOf(faces));
  engine.Perform({});
  // What it cannot close it leaves as it was, with a warning.
  if (engine.HasErrors() || engine.HasWarnings() || engine.Shape().IsNull())
    return failure("the faces around do not close the gap");
  result.shape = bodyForm(engine.Shape());
  result.history = engine.History();
  result = accept(std::move(result), {body});
  if (result.status != Velt::Ok)
    return result;

  // Faces that were extended may have come out in pieces.
  std::vector<TopoDS_Shape> pieces;
  for (const TopoDS_Shape& old : entitiesOf(body, TopAbs_FACE)) {
    const std::vector<TopoDS_Shape> now = heirsOf(result.history, old);
    if (now.size() > 1)
      pieces.insert(pieces.end(), now.begin() + 1, now.end());
  }
  Outcome joined = cleanBeside(result.shape, pieces);
  return then(std::move(result), std::move(joined));
}

}  // namespace kel
