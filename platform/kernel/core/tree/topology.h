// The tree behind a body: nodes with fixed addresses over the engine's unchangeable shapes.
//
// A body owns its nodes. They never move and are freed only with it; one whose entity is gone is retired, so a pointer
// kept by a caller stays safe to ask. The order of faces and wires and the attributes are the only data of the tree:
// loops, coedges, edges and vertices follow from the faces by fixed rules (plan.h, faceLoops.h). Hence a copy, a restored
// body and one built again have the same tree.
//
// Shapes in a tree are frozen, for copies share them. Nothing may mesh, repair or loosen one in place.
//
// `create` and `commit` are the only code that makes or changes a tree. An exported operation looks like this:
//
//   ES VxModeler::VxApp::offsetFaces(FACE* const* faces, size_t count, double distance, bool, bool)
//   {
//     Body* body = kel::commonBody(faces, count);
//     if (!body || !std::isfinite(distance))
//       return Velt::InvalidInput;
//     return kel::commit(*body, kel::guarded("offsetFaces", [&] {
//       return kel::offsetFaces(kel::shapeOf(*body), kel::shapesOf(faces, count), distance); }));
//   }
#pragma once

#include "kelTypes.h"

#include "../outcome.h"
#include "../shape/boxRow.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>

#include <atomic>
#include <deque>
#include <tuple>

namespace kel {
struct Body;
}

struct KelAccess
{
  using Kind = ENTITY::Kind;
  static constexpr Kind kBody = ENTITY::kBody, kLump = ENTITY::kLump, kShell = ENTITY::kShell, kFace = ENTITY::kFace,
                        kLoop = ENTITY::kLoop, kCoedge = ENTITY::kCoedge, kEdge = ENTITY::kEdge,
                        kVertex = ENTITY::kVertex, kWire = ENTITY::kWire;

  static Kind kind(const ENTITY& e) { return e.kind; }
  static bool& retired(ENTITY& e) { return e.retired; }
  static bool retired(const ENTITY& e) { return e.retired; }
  static uint32_t& index(ENTITY& e) { return e.index; }
  static uint32_t index(const ENTITY& e) { return e.index; }
  static BODY*& body(ENTITY& e) { return e.body; }
  static BODY* body(const ENTITY& e) { return e.body; }
  static std::shared_ptr<const KelAttribs>& attribs(ENTITY& e) { return e.attribs; }
  static const std::shared_ptr<const KelAttribs>& attribs(const ENTITY& e) { return e.attribs; }
};

namespace kel {

struct Lump;
struct Shell;
struct Face;
struct Loop;
struct Coedge;
struct Edge;
struct Vertex;
struct Wire;

struct Lump : LUMP
{
  std::vector<Shell*> shells;
  bool solid = false;   // bounds a volume; else a sheet, even when it closes
};

struct Shell : SHELL
{
  Lump* lump = nullptr;
  std::vector<Face*> faces;
  bool closed = false;
};

struct Face : FACE
{
  TopoDS_Face shape;   // its normal points out of a solid
  Shell* shell = nullptr;
  std::vector<Loop*> loops;   // the outer one first
};

// One use of an edge, by a loop or by a wire. The coedges of a loop and of a closed wire form a ring.
struct Coedge : COEDGE
{
  Edge* edge = nullptr;
  Loop* loop = nullptr;
  Wire* wire = nullptr;
  Coedge* next = nullptr;
  Coedge* prev = nullptr;
  bool reversed = false;
};

// What a loop and a wire consist of: `for (Coedge* use : *loop)` goes along it once.
struct UseChain
{
  struct Place
  {
    Coedge *use, *first;

    Coedge* operator*() const { return use; }
    void operator++() { use = use->next == first ? nullptr : use->next; }
    bool operator!=(const Place& other) const { return use != other.use; }
  };
  Place begin() const { return {first, first}; }
  Place end() const { return {nullptr, first}; }

  Coedge* first = nullptr;
};

struct Loop : LOOP, UseChain
{
  Face* face = nullptr;
};

struct Wire : WIRE, UseChain
{};

struct Edge : EDGE
{
  TopoDS_Edge shape;   // oriented forward: the edge's own direction
  std::vector<Coedge*> uses;
  Vertex* start = nullptr;
  Vertex* end = nullptr;
};

struct Vertex : VERTEX
{
  TopoDS_Vertex shape;
  std::vector<Edge*> edges;   // a closed edge once
};

// The live nodes in body order. Sub-entity ids are positions in these lists.
struct Tree
{
  std::vector<Lump*> lumps;
  std::vector<Shell*> shells;
  std::vector<Face*> faces;
  std::vector<Loop*> loops;
  std::vector<Coedge*> coedges;
  std::vector<Edge*> edges;
  std::vector<Vertex*> vertices;
  std::vector<Wire*> wires;
};

// The same list of each tree at a time.
template<class F, class... Trees>
void forEachKind(F&& f, Trees&... trees)
{
  f(trees.lumps...);
  f(trees.shells...);
  f(trees.faces...);
  f(trees.loops...);
  f(trees.coedges...);
  f(trees.edges...);
  f(trees.vertices...);
  f(trees.wires...);
}

inline constexpr auto retire = [](const auto& nodes) {
  for (auto* node : nodes)
    KelAccess::retired(*node) = true;
};

// By their positions.
inline constexpr auto number = [](const auto& nodes) {
  for (size_t i = 0; i < nodes.size(); i++)
    KelAccess::index(*nodes[i]) = uint32_t(i);
};

struct PendingSewing;   // sheets stitched to a body whose seams nobody has needed yet, see pendingSewing.h

// What the latest blend put in the place of edges. The edges are retired nodes.
struct BlendRecord
{
  Face* face = nullptr;
  std::vector<Edge*> edges;
};

// What a union of solids that stand apart has found out about them all, for the next one. Every other change forgets it.
struct KnownSolids
{
  BoxRow boxes;            // of the lumps; none until a union has asked for them and seen that they are solids alone
  bool mayBeMade = true;   // by the latest operation, some of the entities
};

struct Body : BODY, Tree
{
  Body();
  ~Body();
  Body(const Body&) = delete;
  Body& operator=(const Body&) = delete;

  template<class Node>
  Node* make()
  {
    Node& node = std::get<std::deque<Node>>(m_pools).emplace_back();
    KelAccess::body(node) = this;
    return &node;
  }

  uint64_t serial;      // tells a body from a later one at the same address
  bool loose = false;   // stands only behind a loose face, edge or vertex
  std::vector<BlendRecord> blends;
  KnownSolids known;

  TopoDS_Shape shape;   // put together from the nodes, in their order

  std::shared_ptr<PendingSewing> pending;   // they join the tree when somebody next asks for the body or a part of it
  std::atomic<bool> awaits{false};

private:
  std::tuple<std::deque<Lump>, std::deque<Shell>, std::deque<Face>, std::deque<Loop>, std::deque<Coedge>,
             std::deque<Edge>, std::deque<Vertex>, std::deque<Wire>>
    m_pools;
};

// --- from what a caller hands in; null for null, another kind and retired nodes ---

ENTITY* living(const ENTITY*, KelAccess::Kind);

template<class Node, KelAccess::Kind kind>
Node* as(const ENTITY* entity)
{
  return static_cast<Node*>(living(entity, kind));
}

inline constexpr auto asBody = as<Body, KelAccess::kBody>;
inline constexpr auto asLump = as<Lump, KelAccess::kLump>;
inline constexpr auto asFace = as<Face, KelAccess::kFace>;
inline constexpr auto asLoop = as<Loop, KelAccess::kLoop>;
inline constexpr auto asCoedge = as<Coedge, KelAccess::kCoedge>;
inline constexpr auto asEdge = as<Edge, KelAccess::kEdge>;
inline constexpr auto asVertex = as<Vertex, KelAccess::kVertex>;
inline constexpr auto asWire = as<Wire, KelAccess::kWire>;

Body* bodyOf(const ENTITY*);   // the body itself, or the one a live part belongs to, also a loose piece's

// The body that all these parts belong to; null when one is null, retired or elsewhere, or there is none.
template<class Part>
Body* commonBody(Part* const* parts, size_t count)
{
  Body* body = count ? bodyOf(parts[0]) : nullptr;
  for (size_t i = 1; i < count && body; i++)
    if (bodyOf(parts[i]) != body)
      body = nullptr;
  return body;
}

// --- shapes ---

// The whole body: one solid, shell, wire or vertex when that is all there is, else a compound.
TopoDS_Shape shapeOf(const Body&);
TopoDS_Shape shapeOf(const ENTITY*);   // of a body, face, edge or vertex; null for anything else

template<class Part>
std::vector<TopoDS_Shape> shapesOf(Part* const* parts, size_t count)
{
  std::vector<TopoDS_Shape> shapes(count);
  for (size_t i = 0; i < count; i++)
    shapes[i] = shapeOf(parts[i]);
  return shapes;
}

TopoDS_Shape assemble(const Tree&);   // what a body keeps as its shape

// --- bodies ---

// Puts an outcome into the tree of `blank`. What still exists keeps its address; attributes come from the old entities
// of the blank and of the tools. The tools stay as they are: who consumes them deletes them. A failure is reported and
// returned, and nothing has changed. An empty result leaves a body without parts, for the caller to delete.
Status commit(Body& blank, Outcome&&, const std::vector<const Body*>& tools = {});

// A new body, null when the result is empty. `sources` are the bodies whose entities it was made from.
Status create(BODY*& body, Outcome&&, const std::vector<const Body*>& sources = {});

// A face, edge or vertex on its own.
ENTITY* createPiece(const TopoDS_Shape&);

Body* copyBody(const Body&);
Tree copyTree(const Tree&, Body& owner);   // nodes that belong to the owner, in lists of their own
void deleteBody(Body*);
bool isAlive(const Body*, uint64_t serial);   // without looking at the address

void forget(const Body&);   // it no longer counts as a body of a caller

// Deletes a consumed body and clears the caller's reference.
void consume(BODY*& body);

// What is wrong with a tree, empty when nothing is. Debug builds ask at the end of every commit and stop the program; they
// also stop when a changed body has new faces that its operation does not account for.
std::string treeFault(const Body&);

}   // namespace kel
