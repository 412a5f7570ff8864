/*
 * Unites bodies of solids whose boxes lie apart by listing the solids of one behind those of the
 * other, and takes such an addition off again, without a boolean operation. Shape, node lists and
 * box row keep one common order: solid i, lump i and box i belong together, and a node's index is
 * its place in its list. unitedApart goes by the boxes that standApart has filled in;
 * takenFromBehind cuts at a lump count, which works only while that order holds. Both save the
 * body before they change it.
 */
#include "sideBySide.h"

#include "attribs.h"
#include "guarded.h"
#include "rollback.h"
#include "shape/shapes.h"

#include <BRep_Builder.hxx>

#include <algorithm>
#include <utility>

namespace kel {

namespace {

// In body order, as the parts of its shape are. False when they cannot be found.
bool fillBoxes(Body& body)
{
  // An empty row means not yet found, so the boxes are worked out once and kept with the body.
  if (body.known.boxes.size() == 0)
    body.known.boxes = guarded("boxes", BoxRow(), [&] {
      BoxRow boxes;
      for (const TopoDS_Shape& solid : partsOf(body.shape))
        boxes.add(boxOf(solid));
      return boxes;
    });
  return body.known.boxes.size() > 0;
}

// An operation leaves no entity as one that it has just made.
void forgetOrigins(Tree& tree)
{
  const auto forget = [](auto& list) {
    for (auto* node : list)
      if (const auto& attribs = KelAccess::attribs(*node); attribs && attribs->origin)
        KelAccess::attribs(*node) = inherit({node}, false);
  };
  forget(tree.faces);
  forget(tree.edges);
  forget(tree.vertices);
}

// Shapes never change; but the compound that the last union has made may be nobody else's, and then changes where it is. One
// that was ever part of another shape cannot.
TopoDS_Shape ownCompound(const TopoDS_Shape& whole)
{
  // The reference count only says something because `whole` comes by reference: a copy would
  // itself count as a second holder. The library refuses to add to or remove from a shape that is
  // no longer Free.
  const bool isOwn = whole.ShapeType() == TopAbs_COMPOUND && whole.TShape()->GetRefCount() == 1 && whole.Free();
  return isOwn ? whole : compoundOf(partsOf(whole));
}

struct Divided
{
  TopoDS_Shape front, behind;
};

// Of five solids and a count of 2, the front keeps two and the other three go into a compound of
// their own; a lone solid on either side comes out bare. The count must be above 0 and below the
// number of solids.
Divided dividedBehind(size_t count, const TopoDS_Shape& whole)
{
  Divided parts{ownCompound(whole), {}};
  std::vector<TopoDS_Shape> solids = partsOf(parts.front);
  solids.erase(solids.begin(), solids.begin() + long(count));
  for (const TopoDS_Shape& solid : solids)
    BRep_Builder().Remove(parts.front, solid);
  if (count == 1)
    parts.front = partsOf(parts.front).front();
  parts.behind = solids.size() == 1 ? solids.front() : compoundOf(solids);
  return parts;
}

const Lump& lumpOf(const Lump& lump)
{
  return lump;
}
const Lump& lumpOf(const Shell& shell)
{
  return *shell.lump;
}
const Lump& lumpOf(const Face& face)
{
  return lumpOf(*face.shell);
}
const Lump& lumpOf(const Loop& loop)
{
  return lumpOf(*loop.face);
}
const Lump& lumpOf(const Coedge& coedge)
{
  return lumpOf(*coedge.loop);
}
// An edge is placed by its first use and a vertex by its first edge, so neither may be without
// one.
const Lump& lumpOf(const Edge& edge)
{
  return lumpOf(*edge.uses.front());
}
const Lump& lumpOf(const Vertex& vertex)
{
  return lumpOf(*vertex.edges.front());
}

}   // namespace

bool isOnlySolids(const Body& body)
{
  return body.known.boxes.size() > 0 ||
         (body.wires.empty() && !body.lumps.empty() &&
          std::all_of(body.lumps.begin(), body.lumps.end(), [](const Lump* lump) { return lump->solid; }));
}

bool standApart(Body& one, Body& other)
{
  if (!isOnlySolids(one) || !isOnlySolids(other) || !fillBoxes(one) || !fillBoxes(other))
    return false;
  // Each box of the shorter row is held against the longer row: 3 solids beside 500 take 3
  // questions, not 500.
  const bool isLess = one.lumps.size() < other.lumps.size();
  const BoxRow &few = (isLess ? one : other).known.boxes, &many = (isLess ? other : one).known.boxes;
  for (size_t i = 0; i < few.size(); i++)
    if (!many.isOut(few[i]))
      return false;
  return true;
}

bool unitedApart(Body& blank, Body& tool)
{
  if (!standApart(blank, tool))
    return false;
  saveForRollback(blank);
  const TopoDS_Shape united = guarded("side by side", TopoDS_Shape(), [&] {
    TopoDS_Shape all = ownCompound(blank.shape);
    for (const TopoDS_Shape& solid : partsOf(tool.shape))
      BRep_Builder().Add(all, solid);
    return all;
  });
  if (united.IsNull())
    return false;
  blank.shape = united;
  Tree added = copyTree(tool, blank);
  forgetOrigins(added);
  // Clearing the flag spares the next union the walk through the whole blank.
  if (std::exchange(blank.known.mayBeMade, false))
    forgetOrigins(blank);
  const auto append = [](auto& list, const auto& more) {
    for (auto* node : more)
    {
      // In a list of 12 faces the first added one gets index 12, which is its place after
      // push_back.
      KelAccess::index(*node) = uint32_t(list.size());
      list.push_back(node);
    }
  };
  append(blank.lumps, added.lumps);
  append(blank.shells, added.shells);
  append(blank.faces, added.faces);
  append(blank.loops, added.loops);
  append(blank.coedges, added.coedges);
  append(blank.edges, added.edges);
  append(blank.vertices, added.vertices);
  for (size_t i = 0; i < tool.known.boxes.size(); i++)
    blank.known.boxes.add(tool.known.boxes[i]);
  return true;
}

Body* takenFromBehind(Body& body, size_t count)
{
  if (count == 0 || count >= body.lumps.size() || !isOnlySolids(body))
    return nullptr;
  // Everything is listed in the order of the faces, and theirs must be the last ones.
  const auto isBehind = [=](const auto* node) { return KelAccess::index(lumpOf(*node)) >= count; };
  size_t faces = 0;
  for (size_t i = count; i < body.lumps.size(); i++)
    for (const Shell* shell : body.lumps[i]->shells)
      faces += shell->faces.size();
  // With 7 faces behind, the last 7 must all be theirs; then none of theirs lies further forward,
  // and cutting off the tails is enough.
  if (!std::all_of(body.faces.end() - long(faces), body.faces.end(), isBehind))
    return nullptr;

  saveForRollback(body);
  const Divided parts = guarded("from behind", Divided(), [&] { return dividedBehind(count, body.shape); });
  if (parts.front.IsNull())
    return nullptr;
  body.shape = parts.front;
  Tree rest;
  const auto cut = [&](auto& list, auto& behind) {
    size_t first = list.size();
    while (first > 0 && isBehind(list[first - 1]))
      first--;
    behind.assign(list.begin() + long(first), list.end());
    list.resize(first);
  };
  cut(body.vertices, rest.vertices);
  cut(body.edges, rest.edges);
  cut(body.coedges, rest.coedges);
  cut(body.loops, rest.loops);
  cut(body.faces, rest.faces);
  cut(body.shells, rest.shells);
  cut(body.lumps, rest.lumps);
  // Renumbering waits until all lists are cut, as isBehind compares the old lump index with the
  // count.
  rest.forEachKind([](auto& list) {
    for (size_t i = 0; i < list.size(); i++)
      KelAccess::index(*list[i]) = uint32_t(i);
  });
  if (body.known.boxes.size() > 0)
    body.known.boxes.leaveFirst(count);

  Body* const taken = new Body;
  static_cast<Tree&>(*taken) = copyTree(rest, *taken);
  rest.forEachKind([](auto& list) {
    for (auto* node : list)
      KelAccess::retired(*node) = true;
  });
  taken->shape = parts.behind;
  noteForRollback(*taken);
  return taken;
}

}   // namespace kel
