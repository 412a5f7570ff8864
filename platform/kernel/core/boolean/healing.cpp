/*
 * Mends what a boolean leaves behind: parts in faces that bound nothing, solids turned inside out
 * that should be hollows, bodies that meet in doubled faces, and vertices that neither operand
 * had. It also divides the faces of a body where it touches itself. The functions share no state.
 * Those that return a bool change their argument only when they return true, while dropTouches
 * edits the faces of the result in place.
 */
#include "healing.h"

#include "../shape/cleaning.h"
#include "../shape/pieces.h"
#include "../shape/places.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../solid/sheets.h"
#include "../tolerances.h"

#include <BRepAlgoAPI_BuilderAlgo.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Surface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

namespace kel {

namespace {

// A vertex directly within a face, or an internal edge, which has the same face on both sides.
bool boundsNothing(const TopoDS_Shape& part)
{
  return part.ShapeType() == TopAbs_VERTEX || part.Orientation() == TopAbs_INTERNAL;
}

}   // namespace

void dropTouches(const TopoDS_Shape& result, const std::vector<TopoDS_Shape>& operands, BRepTools_History& history)
{
  TopTools_MapOfShape drawn, old;
  for (const TopoDS_Shape& operand : operands)
  {
    for (const TopoDS_Shape& face : entitiesOf(operand, TopAbs_FACE))
      old.Add(face);
    // The explorer gives every occurrence of an edge with its own orientation, so an edge counts
    // as drawn if it is internal in just one place. What it has become in the result counts, too.
    for (TopExp_Explorer edge(operand, TopAbs_EDGE); edge.More(); edge.Next())
      if (boundsNothing(edge.Current()) && drawn.Add(edge.Current()))
        for (const TopoDS_Shape& part : history.Modified(edge.Current()))
          drawn.Add(part);
  }

  const BRep_Builder builder;
  const std::function<void(TopoDS_Shape)> strip = [&](TopoDS_Shape holder) {
    // The copy still shares its contents with the result, so edits arrive there. Without
    // orientation and location, the iterator gives the parts just as they are stored.
    holder = holder.Oriented(TopAbs_FORWARD).Located({});
    std::vector<TopoDS_Shape> needless;
    for (TopoDS_Iterator part(holder); part.More(); part.Next())
      if (part.Value().ShapeType() == TopAbs_WIRE)
      {
        strip(part.Value());
        // A wire is stripped first, since it may only then turn out to be empty and needless
        // itself.
        if (!hasEntities(part.Value(), TopAbs_EDGE))
          needless.push_back(part.Value());
      }
      else if (boundsNothing(part.Value()) && !drawn.Contains(part.Value()))
        needless.push_back(part.Value());
    if (needless.empty())
      return;
    // A shape that is part of another is frozen, and the builder refuses to remove anything from
    // it. The flag is put back afterwards.
    const bool free = holder.Free();
    holder.Free(true);
    for (const TopoDS_Shape& part : needless)
      builder.Remove(holder, part);
    holder.Free(free);
  };
  // Faces taken over unchanged from an operand are shared with it, so they are left alone.
  for (const TopoDS_Shape& face : entitiesOf(result, TopAbs_FACE))
    if (!old.Contains(face))
      strip(face);
}

Outcome withTouches(const TopoDS_Shape& body)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  BRepAlgoAPI_BuilderAlgo engine;
  // The engine intersects arguments with each other, not the faces within one, so the faces go in
  // one by one.
  engine.SetArguments(listOf(faces));
  engine.SetNonDestructive(true);
  engine.Build();
  if (engine.HasErrors())
    return noWay("the faces could not be intersected");
  Outcome result;
  result.history = engine.History();
  result.sameEntities = true;
  if (std::none_of(faces.begin(), faces.end(),
                   [&](const auto& face) { return !result.history->Modified(face).IsEmpty(); }))
    return noWay("the body touches itself nowhere");

  result.shape = withFaces(body, [&](const TopoDS_Shape& face) -> std::vector<TopoDS_Shape> {
    std::vector<TopoDS_Shape> pieces;
    for (const TopoDS_Shape& piece : result.history->Modified(face.Oriented(TopAbs_FORWARD)))
      pieces.push_back(piece.Oriented(face.Orientation()));
    return pieces.empty() ? std::vector<TopoDS_Shape>{face} : pieces;
  });
  // Dividing faces at a touch leaves the volume as it was. A change beyond a small share of the
  // box's volume shows that more than a touch was found.
  return std::abs(volumeChange(body, result.shape)) < kSameVolume * boxVolumeOf(body)
           ? accept(std::move(result), {body})
           : noWay("the body runs through itself");
}

bool returnHollows(TopoDS_Shape& result)
{
  std::vector<TopoDS_Shape> solids, hollows;
  // A solid whose faces look inwards has a negative volume. A cube of 1000 around a hollow of -8
  // becomes one solid of 992.
  for (const TopoDS_Shape& part : partsOf(result))
    (part.ShapeType() == TopAbs_SOLID && volumeOf(part) < 0 ? hollows : solids).push_back(part);
  if (hollows.empty())
    return false;
  const BRep_Builder builder;
  for (const TopoDS_Shape& hollow : hollows)
  {
    // One point on the hollow's border decides which solid holds it. Without such a point, or a
    // solid around it, nothing is changed.
    const std::optional<FacePoint> place = innerPoint(TopoDS::Face(entitiesOf(hollow, TopAbs_FACE).front()));
    const auto around = std::find_if(solids.begin(), solids.end(), [&](const TopoDS_Shape& solid) {
      return place && solid.ShapeType() == TopAbs_SOLID && Locator(solid).locate(place->point) == TopAbs_IN;
    });
    if (around == solids.end())
      return false;
    TopoDS_Shape whole = around->EmptyCopied();
    // The solid is replaced in the list, so a further hollow in it is added to the ones before.
    for (const TopoDS_Shape& solid : {*around, hollow})
      for (TopoDS_Iterator shell(solid); shell.More(); shell.Next())
        builder.Add(whole, shell.Value());
    *around = whole;
  }
  result = bodyForm(compoundOf(solids));
  return true;
}

bool joinAtDoubledFaces(Outcome& united)
{
  if (partsOf(united.shape).size() < 2)
    return false;
  // Faces on each other have the same edges.
  std::map<std::vector<const void*>, TopoDS_Shape> known;
  TopTools_MapOfShape doubled;
  const std::vector<TopoDS_Shape> faces = entitiesOf(united.shape, TopAbs_FACE);
  for (const TopoDS_Shape& face : faces)
  {
    // Sorted, the edges make a key that does not depend on their order in the face.
    std::vector<const void*> edges;
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      edges.push_back(edge.TShape().get());
    std::sort(edges.begin(), edges.end());
    const auto [twin, isNew] = known.emplace(std::move(edges), face);
    if (isNew)
      continue;
    // The same edges are not enough: a disc and a dome may share one circle. So a point within one
    // face must also lie on the surface of the other, to within 1e-6.
    const std::optional<FacePoint> place = innerPoint(TopoDS::Face(face));
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(twin->second));
    ShapeAnalysis_Surface finder(surface);
    if (!place || finder.Value(finder.ValueOfUV(place->point, Precision::Confusion())).Distance(place->point) >
                    10 * Precision::Confusion())
      continue;
    // Both go, as the two bodies become one across them.
    doubled.Add(face);
    doubled.Add(twin->second);
  }
  if (doubled.IsEmpty())
    return false;
  std::vector<TopoDS_Shape> rest;
  std::copy_if(faces.begin(), faces.end(), std::back_inserter(rest),
               [&](const TopoDS_Shape& face) { return !doubled.Contains(face); });
  // The remaining faces have to close to a solid again. If they do not, the bodies stay apart as
  // they were.
  Outcome joined = solidOf(compoundOf(rest));
  if (joined.status != Velt::Ok)
    return false;
  united = then(std::move(united), std::move(joined));
  return true;
}

Outcome withoutNeedlessVertices(Outcome result, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  // Corners of the operands stay even where they divide a smooth edge, and so does what they have
  // become. Only vertices that the operation added may go.
  TopTools_MapOfShape keep;
  for (const TopoDS_Shape* operand : {&blank, &tool})
    for (const TopoDS_Shape& vertex : entitiesOf(*operand, TopAbs_VERTEX))
    {
      keep.Add(vertex);
      for (const TopoDS_Shape& now : result.history->Modified(vertex))
        keep.Add(now);
    }
  const auto vertices = entitiesOf(result.shape, TopAbs_VERTEX);
  if (std::all_of(vertices.begin(), vertices.end(), [&](const TopoDS_Shape& vertex) { return keep.Contains(vertex); }))
    return result;
  Outcome joined = joinEdges(result.shape, keep);
  return then(std::move(result), std::move(joined));
}

}   // namespace kel
