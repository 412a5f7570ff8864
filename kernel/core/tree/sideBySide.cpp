#include "sideBySide.h"

#include "attribs.h"
#include "rollback.h"

#include "../guarded.h"
#include "../shape/shapes.h"

#include <BRep_Builder.hxx>

#include <algorithm>
#include <iterator>
#include <memory>

namespace kel {

namespace {

// Computes the bounding boxes of the body's solids in body order, if they are not known yet. False if this fails.
bool fillBoxes(Body& body)
{
  if (body.known.boxes.size() == 0)
    body.known.boxes = guarded("boxes", BoxRow(), [&] {
      BoxRow boxes;
      for (const TopoDS_Shape& solid : partsOf(body.shape))
        boxes.add(boxOf(solid));
      return boxes;
    });
  return body.known.boxes.size() > 0;
}

// Removes the origins of all entities. They only tell what the latest operation has made, and such a union makes no new entities.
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

// Returns a compound of the same parts that may be modified. Shapes are never modified, but a compound is an exception if only this
// body refers to it and it was never a part of another shape. Any other compound is copied.
TopoDS_Shape ownCompound(const TopoDS_Shape& whole)
{
  const bool isOwn = whole.ShapeType() == TopAbs_COMPOUND && whole.TShape()->GetRefCount() == 1 && whole.Free();
  return isOwn ? whole : compoundOf(partsOf(whole));
}

// Adds solids to a compound: all of them or, if memory runs out, none.
TopoDS_Shape withParts(const TopoDS_Shape& whole, const std::vector<TopoDS_Shape>& solids)
{
  TopoDS_Shape all = ownCompound(whole);
  auto next = solids.begin();
  try
  {
    for (; next != solids.end(); ++next)
      BRep_Builder().Add(all, *next);
  }
  catch (...)
  {
    while (next != solids.begin())
      BRep_Builder().Remove(all, *--next);
    throw;
  }
  return all;
}

struct Divided
{
  TopoDS_Shape front, behind;
};

Divided dividedBehind(size_t count, const TopoDS_Shape& whole)
{
  const std::vector<TopoDS_Shape> solids = partsOf(whole), rest(solids.begin() + long(count), solids.end());
  Divided parts{count == 1 ? solids.front() : ownCompound(whole), rest.size() == 1 ? rest.front() : compoundOf(rest)};
  if (count > 1)
    for (const TopoDS_Shape& solid : rest)
      BRep_Builder().Remove(parts.front, solid);   // cannot fail for lack of memory
  return parts;
}

// Returns the lump to which a node belongs. Wires are only accepted to make this compile for all kinds: bodies of solids have none.
template<class Node>
const Lump& lumpOf(const Node& node)
{
  if constexpr (std::is_same_v<Node, Lump>)
    return node;
  else if constexpr (std::is_same_v<Node, Shell>)
    return *node.lump;
  else if constexpr (std::is_same_v<Node, Face>)
    return lumpOf(*node.shell);
  else if constexpr (std::is_same_v<Node, Loop>)
    return lumpOf(*node.face);
  else if constexpr (std::is_same_v<Node, Coedge>)
    return lumpOf(*node.loop);
  else if constexpr (std::is_same_v<Node, Edge>)
    return lumpOf(*node.uses.front());
  else if constexpr (std::is_same_v<Node, Vertex>)
    return lumpOf(*node.edges.front());
  else
    return lumpOf(*node.first);
}

}   // namespace

bool isOnlySolids(const Body& body)
{
  return body.known.boxes.size() > 0 ||
         (body.wires.empty() && !body.lumps.empty() &&
          std::all_of(body.lumps.begin(), body.lumps.end(), [](const Lump* lump) { return lump->solid; }));
}

bool haveDisjointBoxes(Body& one, Body& other)
{
  if (!isOnlySolids(one) || !isOnlySolids(other) || !fillBoxes(one) || !fillBoxes(other))
    return false;
  const bool isLess = one.lumps.size() < other.lumps.size();
  const BoxRow &few = (isLess ? one : other).known.boxes, &many = (isLess ? other : one).known.boxes;
  for (size_t i = 0; i < few.size(); ++i)
    if (!many.isOut(few[i]))
      return false;
  return true;
}

bool uniteIfApart(Body& blank, Body& tool)
{
  if (!haveDisjointBoxes(blank, tool))
    return false;
  saveForRollback(blank);
  // Do first what needs memory, so that nothing has changed if it runs out.
  Tree added = copyTree(tool, blank);
  forgetOrigins(added);
  if (blank.known.mayHaveOrigins)
    forgetOrigins(blank);
  forEachKind(
    [](auto& list, const auto& more) {
      if (const size_t size = list.size() + more.size(); size > list.capacity())
        list.reserve(2 * size);
    },
    blank, added);
  const TopoDS_Shape united = guarded("side by side", TopoDS_Shape(), [&] {
    for (size_t i = 0; i < tool.known.boxes.size(); ++i)
      blank.known.boxes.add(tool.known.boxes[i]);
    return withParts(blank.shape, partsOf(tool.shape));
  });
  blank.known.mayHaveOrigins = false;
  if (united.IsNull())
  {
    blank.known = {};
    return false;
  }
  blank.shape = united;
  forEachKind(
    [](auto& list, const auto& more) {
      for (auto* node : more)
      {
        KelAccess::index(*node) = uint32_t(list.size());
        list.push_back(node);
      }
    },
    blank, added);
  return true;
}

Body* splitOffSolidsAfter(Body& body, size_t count)
{
  if (count == 0 || count >= body.lumps.size() || !isOnlySolids(body))
    return nullptr;
  // All lists follow the order of the faces, so the solids can only be cut off if their faces are the last ones.
  const auto isBehind = [=](const auto* node) { return KelAccess::index(lumpOf(*node)) >= count; };
  size_t faces = 0;
  for (size_t i = count; i < body.lumps.size(); ++i)
    for (const Shell* shell : body.lumps[i]->shells)
      faces += shell->faces.size();
  if (!std::all_of(body.faces.end() - long(faces), body.faces.end(), isBehind))
    return nullptr;

  saveForRollback(body);
  // Do first what needs memory, so that nothing has changed if it runs out.
  Tree rest;
  forEachKind(
    [&](const auto& list, auto& behind) {
      auto first = list.end();
      while (first != list.begin() && isBehind(*std::prev(first)))
        --first;
      behind.assign(first, list.end());
    },
    body, rest);
  auto taken = std::make_unique<Body>();
  deleteOnRollback(*taken);
  forEachKind(number, rest);
  const Divided parts = guarded("from behind", Divided(), [&] {
    static_cast<Tree&>(*taken) = copyTree(rest, *taken);
    return dividedBehind(count, body.shape);
  });
  if (parts.front.IsNull())
  {
    forEachKind(number, body);
    return nullptr;
  }
  body.shape = parts.front;
  taken->shape = parts.behind;
  forEachKind([](auto& list, const auto& behind) { list.resize(list.size() - behind.size()); }, body, rest);
  if (body.known.boxes.size() > 0)
    body.known.boxes.keepFirst(count);
  forEachKind(retire, rest);
  return taken.release();
}

}   // namespace kel
