#include "sideBySide.h"

#include "attribs.h"
#include "rollback.h"
#include "shape/shapes.h"

#include <BRep_Builder.hxx>

#include <algorithm>

namespace kel {

namespace {

bool isOnlySolids(const Body& body)
{
  return body.wires.empty() && !body.lumps.empty() &&
         std::all_of(body.lumps.begin(), body.lumps.end(), [](const Lump* lump) { return lump->solid; });
}

// In body order, as the parts of its shape are.
void fillBoxes(Body& body)
{
  if (std::none_of(body.lumps.begin(), body.lumps.end(), [](const Lump* lump) { return lump->box.IsVoid(); }))
    return;
  const std::vector<TopoDS_Shape> solids = partsOf(body.shape);
  for (size_t i = 0; i < body.lumps.size(); i++)
    if (body.lumps[i]->box.IsVoid())
      body.lumps[i]->box = boxOf(solids[i]);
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
const Lump& lumpOf(const Edge& edge)
{
  return lumpOf(*edge.uses.front());
}
const Lump& lumpOf(const Vertex& vertex)
{
  return lumpOf(*vertex.edges.front());
}

}   // namespace

bool standApart(Body& one, Body& other)
{
  if (!isOnlySolids(one) || !isOnlySolids(other))
    return false;
  fillBoxes(one);
  fillBoxes(other);
  return std::none_of(one.lumps.begin(), one.lumps.end(), [&](const Lump* own) {
    return std::any_of(other.lumps.begin(), other.lumps.end(),
                       [&](const Lump* theirs) { return !own->box.IsOut(theirs->box); });
  });
}

bool unitedApart(Body& blank, Body& tool)
{
  if (!standApart(blank, tool))
    return false;
  saveForRollback(blank);
  Tree added = copyTree(tool, blank);
  const auto append = [](auto& list, const auto& more) {
    for (auto* node : more)
    {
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
  forgetOrigins(blank);

  // Shapes never change; but the compound that the last union has made may be nobody else's, and grows where it is.
  if (blank.shape.ShapeType() != TopAbs_COMPOUND || blank.shape.TShape()->GetRefCount() > 1)
    blank.shape = compoundOf(partsOf(blank.shape));
  for (const TopoDS_Shape& solid : partsOf(tool.shape))
    BRep_Builder().Add(blank.shape, solid);
  return true;
}

bool leaveFirstLumps(Body& body, size_t count)
{
  if (count == 0 || count > body.lumps.size() || !isOnlySolids(body))
    return false;
  saveForRollback(body);
  const std::vector<TopoDS_Shape> solids = partsOf(body.shape);
  const auto shorten = [=](auto& list) {
    const auto rest = std::stable_partition(list.begin(), list.end(),
                                            [=](const auto* node) { return KelAccess::index(lumpOf(*node)) < count; });
    std::for_each(rest, list.end(), [](auto* node) { KelAccess::retired(*node) = true; });
    list.erase(rest, list.end());
    for (size_t i = 0; i < list.size(); i++)
      KelAccess::index(*list[i]) = uint32_t(i);
  };
  // From below, for each node knows its lump by those above.
  shorten(body.vertices);
  shorten(body.edges);
  shorten(body.coedges);
  shorten(body.loops);
  shorten(body.faces);
  shorten(body.shells);
  shorten(body.lumps);
  body.shape = count == 1 ? solids.front() : compoundOf({solids.begin(), solids.begin() + long(count)});
  return true;
}

}   // namespace kel
