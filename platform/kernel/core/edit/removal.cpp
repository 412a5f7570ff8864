#include "removal.h"

#include "../solid/shapes.h"
#include "../solid/soundness.h"

#include <BRepAlgoAPI_Defeaturing.hxx>
#include <TopTools_MapOfShape.hxx>

namespace kel {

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

  BRepAlgoAPI_Defeaturing engine;
  engine.SetShape(body);
  engine.AddFacesToRemove(listOf(faces));
  engine.Build();
  // What it cannot close it leaves as it was, with a warning.
  if (engine.HasErrors() || engine.HasWarnings() || engine.Shape().IsNull())
    return failure("the faces around do not close the gap");
  result.shape = bodyForm(engine.Shape());
  result.history = historyOf({body}, engine);
  for (const TopoDS_Shape& face : entitiesOf(result.shape, TopAbs_FACE))
    if (removed.Contains(face))
      return failure("the faces around do not close the gap");
  return accept(std::move(result), {body});
}

}  // namespace kel
