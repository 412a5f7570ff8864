/*
 * Traces faces, edges and vertices through modelling steps by reading BRepTools histories.
 * heirsOf() is the basic lookup; other functions filter or merge its results, or use them to
 * rewrite the list of made shapes in an Outcome. Shapes are compared by IsSame() or in maps that
 * use it, so orientation plays no part in finding them.
 */
#include "descent.h"

#include "shapes.h"

#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopTools_MapOfShape.hxx>

#include <algorithm>

namespace kel {

bool contains(const Shapes& shapes, const TopoDS_Shape& shape)
{
  return std::any_of(shapes.begin(), shapes.end(), [&](const TopoDS_Shape& one) { return one.IsSame(shape); });
}

Shapes without(Shapes shapes, const Shapes& others)
{
  shapes.erase(
    std::remove_if(shapes.begin(), shapes.end(), [&](const TopoDS_Shape& shape) { return contains(others, shape); }),
    shapes.end());
  return shapes;
}

Shapes commonShapes(const TopTools_MapOfShape& these, Shapes shapes)
{
  shapes.erase(
    std::remove_if(shapes.begin(), shapes.end(), [&](const TopoDS_Shape& shape) { return !these.Contains(shape); }),
    shapes.end());
  return shapes;
}

Shapes withAnyVertexOf(const TopTools_MapOfShape& vertices, Shapes shapes)
{
  // A shape without vertices has nothing to intersect and is dropped too.
  const auto hasNone = [&](const TopoDS_Shape& shape) {
    return !vertices.HasIntersection(mapOf(entitiesOf(shape, TopAbs_VERTEX)));
  };
  shapes.erase(std::remove_if(shapes.begin(), shapes.end(), hasNone), shapes.end());
  return shapes;
}

Shapes heirsOf(const Handle(BRepTools_History) & history, const TopoDS_Shape& entity)
{
  if (history.IsNull())
    return {entity};
  // Modified() comes first, because merged histories also report an entity as removed if all that was once generated
  // from it is gone.
  if (const TopTools_ListOfShape& now = history->Modified(entity); !now.IsEmpty())
    return Shapes(now.begin(), now.end());
  return history->IsRemoved(entity) ? Shapes() : Shapes{entity};
}

Shapes heirsAmong(const TopTools_MapOfShape& there, const Handle(BRepTools_History) & history,
                  const TopoDS_Shape& entity)
{
  return commonShapes(there, heirsOf(history, entity));
}

// Heirs keep the order in which they first turn up. If two faces have merged, both lead to the
// same heir, and Add() returns false the second time.
Shapes heirsOfAll(const Handle(BRepTools_History) & history, const Shapes& entities)
{
  Shapes all;
  TopTools_MapOfShape known;
  for (const TopoDS_Shape& entity : entities)
    for (const TopoDS_Shape& now : heirsOf(history, entity))
      if (known.Add(now))
        all.push_back(now);
  return all;
}

Outcome withSourcesIn(const TopoDS_Shape& body, const Outcome& first, Outcome edited)
{
  // If several parts have merged into one heir, the last one bound counts as its source.
  TopTools_DataMapOfShapeShape own;
  for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& part : entitiesOf(body, kind))
      for (const TopoDS_Shape& heir : heirsOf(first.history, part))
        own.Bind(heir, part);
  TopTools_DataMapOfShapeInteger madeBefore;
  for (size_t i = 0; i < first.made.size(); ++i)
    madeBefore.Bind(first.made[i].what, int(i));
  for (Made& made : edited.made)
  {
    // If `first` made face F from edge E and the edit made G from F, G gets E as its source. A
    // source found in neither map stays as it is.
    Shapes sources;
    for (const TopoDS_Shape& source : made.sources)
      if (const int* const entry = madeBefore.Seek(source))
        sources.insert(sources.end(), first.made[size_t(*entry)].sources.begin(),
                       first.made[size_t(*entry)].sources.end());
      else
        sources.push_back(own.IsBound(source) ? own.Find(source) : source);
    made.sources = std::move(sources);
  }
  return edited;
}

Shapes orientedAsIn(const TopoDS_Shape& body, const Shapes& faces)
{
  // A face that the body lacks is added here and comes back unchanged.
  TopTools_MapOfShape all = mapOf(entitiesOf(body, TopAbs_FACE));
  Shapes standing = faces;
  for (TopoDS_Shape& face : standing)
    face = all.Added(face);   // Added() returns the face of the body, if it has this one
  return standing;
}

void carryOverMadeFaces(Outcome& outcome, const TopoDS_Shape& before, const std::vector<Made>& added)
{
  const TopTools_MapOfShape there = mapOf(entitiesOf(outcome.shape, TopAbs_FACE));
  // Starting with the heirs of the old faces keeps out an added face that has merged into one of
  // them.
  TopTools_MapOfShape known = mapOf(heirsOfAll(outcome.history, entitiesOf(before, TopAbs_FACE)));
  for (const Made& made : outcome.made)
    known.Add(made.what);
  for (const Made& face : added)
    for (const TopoDS_Shape& now : heirsOf(outcome.history, face.what))
      if (there.Contains(now) && known.Add(now))
      {
        outcome.made.push_back(face);
        outcome.made.back().what = now;
      }
}

// Each made entry needs at least one source, because sources[0] decides how it is treated. Entries
// made from faces are held back from then() and go into the history afterwards.
Outcome thenRestoringFaces(Outcome first, Outcome edited)
{
  const auto again = std::stable_partition(edited.made.begin(), edited.made.end(),
                                           [](const Made& made) { return made.sources[0].ShapeType() != TopAbs_FACE; });
  const std::vector<Made> old(again, edited.made.end());
  edited.made.erase(again, edited.made.end());
  Outcome result = then(std::move(first), std::move(edited));
  for (const Made& made : old)
    result.history->AddModified(made.sources[0], made.what);
  // The number is the count of earlier entries with the same first source: sources A, A, B, A give
  // 0, 1, 0, 2.
  for (size_t i = 0; i < result.made.size(); ++i)
    result.made[i].part =
      uint32_t(std::count_if(result.made.begin(), result.made.begin() + std::ptrdiff_t(i),
                             [&](const Made& other) { return other.sources[0].IsSame(result.made[i].sources[0]); }));
  return result;
}

}   // namespace kel
