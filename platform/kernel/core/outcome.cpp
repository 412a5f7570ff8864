/*
 * Records in a history what a copying algorithm made of the faces, edges and vertices of its
 * input.
 */
#include "outcome.h"

#include <BRepBuilderAPI_ModifyShape.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

namespace kel {

Handle(BRepTools_History) historyOfCopies(const TopoDS_Shape& input, const BRepBuilderAPI_ModifyShape& algorithm)
{
  Handle(BRepTools_History) history = new BRepTools_History;
  TopTools_IndexedMapOfShape entities;
  for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    TopExp::MapShapes(input, kind, entities);
  for (int i = 1; i <= entities.Extent(); i++) {
    const TopoDS_Shape& old = entities(i);
    const TopoDS_Shape copy = algorithm.ModifiedShape(old);
    // Whatever the algorithm passed on as itself gets no entry, so the history holds real
    // replacements only.
    if (!copy.IsNull() && !copy.IsSame(old))
      history->AddModified(old, copy);
  }
  return history;
}

}  // namespace kel
