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
  for (int i = 1; i <= entities.Extent(); ++i)
  {
    const TopoDS_Shape& old = entities(i);
    const TopoDS_Shape copy = algorithm.ModifiedShape(old);
    if (!copy.IsNull() && !copy.IsSame(old))
      history->AddModified(old, copy);
  }
  return history;
}

TopTools_MapOfShape withHeirs(const std::vector<TopoDS_Shape>& entities, const Outcome& result)
{
  TopTools_MapOfShape all;
  for (const TopoDS_Shape& entity : entities)
  {
    all.Add(entity);
    if (!result.history.IsNull())
      for (const TopoDS_Shape& now : result.history->Modified(entity))
        all.Add(now);
  }
  return all;
}

Outcome then(Outcome first, Outcome next)
{
  if (first.status != Velt::Ok || next.status != Velt::Ok)
    return first.status != Velt::Ok ? first : next;
  next.sameEntities = next.sameEntities && first.sameEntities;
  if (next.history.IsNull())
  {
    next.history = first.history;
    next.made.insert(next.made.begin(), first.made.begin(), first.made.end());
    return next;
  }

  // What the earlier step made may have been replaced by the later one.
  std::vector<Made> made;
  for (const Made& entry : first.made)
  {
    const TopTools_ListOfShape& now = next.history->Modified(entry.what);
    if (now.IsEmpty())
      made.push_back(entry);
    for (const TopoDS_Shape& what : now)
    {
      made.push_back(entry);
      made.back().what = what;
    }
  }
  next.made.insert(next.made.begin(), made.begin(), made.end());

  if (!first.history.IsNull())
  {
    // A merged history marks a face as removed if the edges generated from it are removed, even if the face has heirs, and a
    // further merge would rely on that. A fresh copy has no such marks.
    const Handle(BRepTools_History) joined = new BRepTools_History, later = new BRepTools_History;
    later->Merge(next.history);
    joined->Merge(first.history);
    joined->Merge(later);
    next.history = joined;
  }
  return next;
}

}   // namespace kel
