/*
 * Keeps track of existing bodies, guards the access to entities, copies trees and builds shapes
 * from them. Each body enters a registry with a fresh serial when it is made and leaves it when
 * destroyed, so a pointer can be tested without being followed. Access through `living` and
 * `bodyOf` first adds pending sheets and then turns away retired nodes. A copied body gets its own
 * nodes but shares shapes and attribute sets with its source.
 */
#include "kelBase.h"
#include "pendingSewing.h"
#include "rollback.h"
#include "topology.h"

#include "../shape/shapes.h"

#include <BRep_Builder.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>

#include <memory>
#include <mutex>
#include <unordered_map>

namespace kel {
namespace {

// All existing bodies. They may be made and deleted on any thread.
struct Registry
{
  std::mutex mutex;
  std::unordered_map<const void*, uint64_t> bodies;
  uint64_t lastSerial = 0;
};

Registry& registry()
{
  static Registry& all = *new Registry;   // never destroyed, because bodies may outlive static objects
  return all;
}

// Adds pending sheets to the tree of an entity's body, so that callers always find it complete.
void complete(const ENTITY& entity)
{
  Body* body =
    static_cast<Body*>(KelAccess::kind(entity) == KelAccess::kBody ? static_cast<BODY*>(const_cast<ENTITY*>(&entity))
                                                                   : KelAccess::body(entity));
  if (body->hasPendingSheets.load(std::memory_order_acquire))
    sewPending(*body);
}

}   // namespace

Body::Body()
{
  Registry& all = registry();
  std::lock_guard lock(all.mutex);
  // Serials start at 1 and grow with each body. If a body with serial 5 is deleted and another is
  // made at the same address, that one has a higher serial, and `isAlive` with 5 gives false.
  serial = ++all.lastSerial;
  all.bodies.emplace(this, serial);
}

Body::~Body()
{
  unregisterBody(*this);
}

void unregisterBody(const Body& body)
{
  Registry& all = registry();
  std::lock_guard lock(all.mutex);
  all.bodies.erase(&body);
}

// Looks up the address without dereferencing it, so the pointer may be stale.
bool isAlive(const Body* body, uint64_t serial)
{
  Registry& all = registry();
  std::lock_guard lock(all.mutex);
  const auto found = all.bodies.find(body);
  return found != all.bodies.end() && found->second == serial;
}

ENTITY* living(const ENTITY* entity, KelAccess::Kind kind)
{
  if (!entity || KelAccess::kind(*entity) != kind)
    return nullptr;
  // Comes before the test for retirement, since adding sheets changes the tree.
  complete(*entity);
  return KelAccess::retired(*entity) ? nullptr : const_cast<ENTITY*>(entity);
}

// Returns null for null and for retired entities, so callers use it to test whether an entity
// still counts.
Body* bodyOf(const ENTITY* entity)
{
  if (entity)
    complete(*entity);
  if (!entity || KelAccess::retired(*entity))
    return nullptr;
  return KelAccess::kind(*entity) == KelAccess::kBody ? asBody(entity) : static_cast<Body*>(KelAccess::body(*entity));
}

TopoDS_Shape shapeOf(const Body& body)
{
  return body.shape;
}

TopoDS_Shape shapeOf(const ENTITY* entity)
{
  if (const Body* body = asBody(entity))
    return body->shape;
  if (const Face* face = asFace(entity))
    return face->shape;
  if (const Edge* edge = asEdge(entity))
    return edge->shape;
  if (const Vertex* vertex = asVertex(entity))
    return vertex->shape;
  return {};
}

// Copies every list of nodes as it is. Then the pointers between the nodes are redirected from the source to the copies
// at the same positions.
Tree copyTree(const Tree& source, Body& owner)
{
  Tree copy;
  forEachKind(
    [&](const auto& from, auto& to) {
      to.reserve(from.size());
      for (const auto* node : from)
      {
        // The assignment also copies the owner of the source node, which is why the owner is set
        // again afterwards.
        to.push_back(owner.make<std::decay_t<decltype(*node)>>());
        *to.back() = *node;
        KelAccess::body(*to.back()) = &owner;
      }
    },
    source, copy);

  // At this point `node` still points into the source, and its index gives the place in the copy:
  // a pointer to `vertices[4]` of the source becomes one to `vertices[4]` of the copy. So the
  // indices of the source must match its lists. Null stays null.
  const auto lead = [](auto*& node, const auto& list) {
    if (node)
      node = list[KelAccess::index(*node)];
  };
  const auto leadAll = [&](auto& nodes, const auto& list) {
    for (auto*& node : nodes)
      lead(node, list);
  };
  for (Lump* lump : copy.lumps)
    leadAll(lump->shells, copy.shells);
  for (Shell* shell : copy.shells)
  {
    lead(shell->lump, copy.lumps);
    leadAll(shell->faces, copy.faces);
  }
  for (Face* face : copy.faces)
  {
    lead(face->shell, copy.shells);
    leadAll(face->loops, copy.loops);
  }
  for (Loop* loop : copy.loops)
  {
    lead(loop->face, copy.faces);
    lead(loop->first, copy.coedges);
  }
  for (Coedge* coedge : copy.coedges)
  {
    lead(coedge->edge, copy.edges);
    lead(coedge->loop, copy.loops);
    lead(coedge->wire, copy.wires);
    lead(coedge->next, copy.coedges);
    lead(coedge->prev, copy.coedges);
  }
  for (Edge* edge : copy.edges)
  {
    leadAll(edge->uses, copy.coedges);
    lead(edge->start, copy.vertices);
    lead(edge->end, copy.vertices);
  }
  for (Vertex* vertex : copy.vertices)
    leadAll(vertex->edges, copy.edges);
  for (Wire* wire : copy.wires)
    lead(wire->first, copy.coedges);

  return copy;
}

Body* copyBody(const Body& source)
{
  // Held by a unique_ptr until the end, so that an exception on the way deletes the half-made
  // copy. Blend records are not copied.
  auto copy = std::make_unique<Body>();
  static_cast<Tree&>(*copy) = copyTree(source, *copy);
  copy->shape = source.shape;
  copy->isPiece = source.isPiece;
  KelAccess::attribs(*copy) = KelAccess::attribs(source);
  deleteOnRollback(*copy);
  return copy.release();
}

void deleteBody(Body* body)
{
  delete body;
}

// The pointer of the caller is cleared as well, so that it cannot be used after the deletion.
void consume(BODY*& body)
{
  deleteBody(asBody(body));
  body = nullptr;
}

// Builds solids from solid lumps, loose shells from the others, and then wires and single
// vertices.
TopoDS_Shape assemble(const Tree& tree)
{
  const BRep_Builder builder;
  std::vector<TopoDS_Shape> parts;
  for (const Lump* lump : tree.lumps)
  {
    TopoDS_Solid solid;
    if (lump->solid)
      builder.MakeSolid(solid);
    for (const Shell* shell : lump->shells)
    {
      TopoDS_Shell shape;
      builder.MakeShell(shape);
      for (const Face* face : shell->faces)
        builder.Add(shape, face->shape);
      // The builder does not work out whether a shell is closed, so the flag comes from the tree.
      shape.Closed(shell->closed);
      if (lump->solid)
        builder.Add(solid, shape);
      else
        parts.push_back(shape);
    }
    if (lump->solid)
      parts.push_back(solid);
  }
  for (const Wire* wire : tree.wires)
  {
    TopoDS_Wire shape;
    builder.MakeWire(shape);
    for (const Coedge* use : *wire)
      builder.Add(shape, use->edge->shape.Oriented(use->reversed ? TopAbs_REVERSED : TopAbs_FORWARD));
    // The first coedge has a predecessor only in a closed wire. `commit` leaves it null in an open
    // one.
    shape.Closed(wire->first->prev);
    parts.push_back(shape);
  }
  // Vertices with edges are already contained in the shapes of those edges.
  for (const Vertex* vertex : tree.vertices)
    if (vertex->edges.empty())
      parts.push_back(vertex->shape);

  // A single part is returned as it is, without a compound around it.
  return parts.size() == 1 ? parts[0] : compoundOf(parts);
}

}   // namespace kel

// Counts bodies, including those of pieces, but not their faces, edges or vertices.
size_t VxModeler::liveEntities()
{
  kel::Registry& all = kel::registry();
  std::lock_guard lock(all.mutex);
  return all.bodies.size();
}
