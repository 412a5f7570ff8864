/*
 * Prepares copies of a shape's edges and faces for a sweep, and afterwards traces what the sweep
 * made back to the original edges. A profile holds either faces or wires, and its `indexOf` leads
 * from each copied edge to the position of its original in `sources`. appendMade() looks up the
 * edges of the swept shape there, so the sweep must start from the faces or wires of the same
 * profile. Failures are left in `state`, which has to be checked before the profile is used.
 */
#include "profile.h"

#include "region.h"

#include "../shape/shapes.h"
#include "../shape/wires.h"

#include <BRepBuilderAPI_Copy.hxx>
#include <BRep_Builder.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>

#include <algorithm>

namespace kel {

// False for a curve that was drawn on a face and ends inside it.
static bool isBorder(const TopoDS_Shape& wire)
{
  // The first edge decides for the whole wire, so the wire must have at least one.
  return TopExp_Explorer(wire, TopAbs_EDGE).Current().Orientation() != TopAbs_INTERNAL;
}

std::vector<TopoDS_Wire> outlinesOf(const TopoDS_Shape& shape)
{
  std::vector<TopoDS_Wire> wires = wiresOf(shape);
  for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
      if (wire.Value().ShapeType() == TopAbs_WIRE && isBorder(wire.Value()))
        wires.push_back(TopoDS::Wire(wire.Value()));
  return wires;
}

// Gives faces if `solid` is set and the shape has faces or only closed outlines, otherwise wires.
// A single open outline among closed ones is enough to get wires for all of them.
Profile profileOf(const TopoDS_Shape& shape, bool solid)
{
  Profile profile;
  profile.sources = entitiesOf(shape, TopAbs_EDGE);
  if (profile.sources.empty())
  {
    profile.state = failure("the profile has no edges", Velt::InvalidInput);
    return profile;
  }
  // Several copies may share a source: if edge 2 was divided in two, both pieces lead to 2.
  const auto remember = [&](const std::function<TopTools_ListOfShape(const TopoDS_Shape&)>& copiesOf) {
    for (size_t i = 0; i < profile.sources.size(); ++i)
      for (const TopoDS_Shape& copy : copiesOf(profile.sources[i]))
        profile.indexOf.Bind(copy, int(i));
  };

  if (solid && hasEntities(shape, TopAbs_FACE))
  {
    // With `false` the geometry is shared and only the topology is new. Wires can thus be removed
    // below without changing the caller's shape.
    BRepBuilderAPI_Copy copy(shape, false);
    remember([&](const TopoDS_Shape& edge) { return listOf({copy.ModifiedShape(edge)}); });
    for (TopoDS_Shape face : entitiesOf(copy.Shape(), TopAbs_FACE))
    {
      // A face that belongs to another shape is frozen, and the builder refuses to remove anything
      // from it until it is free.
      face.Free(true);
      for (const TopoDS_Shape& wire : entitiesOf(face, TopAbs_WIRE))
        if (!isBorder(wire))
          BRep_Builder().Remove(face, wire);
      profile.faces.push_back(TopoDS::Face(face));
    }
    return profile;
  }

  const std::vector<TopoDS_Wire> wires = outlinesOf(shape);
  if (solid && std::all_of(wires.begin(), wires.end(), isClosed))
  {
    profile.state = regionOf(wires);
    if (profile.state.status != Velt::Ok)
      return profile;
    remember([&](const TopoDS_Shape& edge) { return profile.state.history->Modified(edge); });
    for (const TopoDS_Shape& face : entitiesOf(profile.state.shape, TopAbs_FACE))
      profile.faces.push_back(TopoDS::Face(face));
    return profile;
  }
  // Wires copied before a failure remain in the profile, so `state` decides, not whether there are
  // wires.
  for (const TopoDS_Wire& wire : wires)
  {
    const Outcome copy = wireOf(edgesAlong(wire));
    if (copy.status != Velt::Ok)
    {
      profile.state = copy;
      return profile;
    }
    remember([&](const TopoDS_Shape& edge) { return copy.history->Modified(edge); });
    profile.wires.push_back(TopoDS::Wire(copy.shape));
  }
  return profile;
}

void appendMade(const SweepResult& swept, const Profile& profile, std::vector<Made>& made)
{
  // These maps ignore orientation, so an edge is recognized even if a side face uses it reversed.
  // For a face they stay empty, as its ends are recorded as whole faces.
  TopTools_MapOfShape firstEdges, lastEdges;
  const bool isFace = swept.from.ShapeType() == TopAbs_FACE;
  if (!isFace)
  {
    for (const TopoDS_Shape& edge : entitiesOf(swept.first, TopAbs_EDGE))
      firstEdges.Add(edge);
    for (const TopoDS_Shape& edge : entitiesOf(swept.last, TopAbs_EDGE))
      lastEdges.Add(edge);
  }

  std::vector<Made> borders;
  // Counted for each source, not for each copy: if a source was divided in two and each piece
  // makes one face, these get segments 0 and 1.
  std::vector<uint32_t> segments(profile.sources.size(), 0);
  for (const TopoDS_Shape& edge : entitiesOf(swept.from, TopAbs_EDGE))
  {
    const int* index = profile.indexOf.Seek(edge);
    if (!index)
      continue;
    for (const TopoDS_Shape& face : swept.generated(edge))
    {
      made.push_back({face, Role::side, uint32_t(*index), segments[*index]++, {profile.sources[*index]}});
      for (const TopoDS_Shape& border : entitiesOf(face, TopAbs_EDGE))
      {
        if (firstEdges.Contains(border))
          borders.push_back({border, Role::bottomEdge, uint32_t(*index), 0, {profile.sources[*index]}});
        if (lastEdges.Contains(border))
          borders.push_back({border, Role::topEdge, uint32_t(*index), 0, {profile.sources[*index]}});
      }
    }
  }
  if (isFace)
  {
    if (!swept.first.IsNull())
      made.push_back({swept.first, Role::bottom, 0, 0, {}, 1});
    if (!swept.last.IsNull())
      made.push_back({swept.last, Role::top, 0, 0, {}, 2});
    return;
  }

  const std::vector<TopoDS_Edge> chain = edgesAlong(swept.from);
  // `true` respects the orientation of the edges, so these are the ends in the direction of the
  // chain even where an edge is reversed.
  const TopoDS_Vertex start = TopExp::FirstVertex(chain.front(), true), end = TopExp::LastVertex(chain.back(), true);
  // A closed chain has no free ends and therefore no rails. Otherwise 0 stands for the start and 1
  // for the end, and each rail names the source of the edge beside it.
  if (!start.IsSame(end))
    for (uint32_t which : {0u, 1u})
    {
      uint32_t segment = 0;
      const TopoDS_Edge& beside = which ? chain.back() : chain.front();
      for (const TopoDS_Shape& rail : swept.generated(which ? end : start))
        borders.push_back({rail, Role::rail, which, segment++, {profile.sources[profile.indexOf(beside)]}});
    }
  // Edges come after all side faces, in the order in which they were found.
  made.insert(made.end(), borders.begin(), borders.end());
}

}   // namespace kel
